#include "library/system/zol-usercommand.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <regex>
#include <set>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-mutex.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-childshell.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-systemextended.h"
#include "library/system/zol-temporaryfile.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-usercommand";
constexpr unsigned int UNKNOWN = -1;
constexpr long MEGABYTE = 1024 * 1024;
constexpr long LARGEST_OUTPUT = 64 * MEGABYTE;

void require(bool isDone) {
    if (!isDone)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
}

struct stat statusOf(const ZOL_Descriptor& file) {
    struct stat status;
    require(::fstat(file.get(), &status) == 0);
    return status;
}

// What goes on without this process must not lose its answers when the disk gets full. They go to
// the end, as in a nameless file, wherever in its input a login has left off.
ZOL_Descriptor openFileInMemory() {
    ZOL_Descriptor file(::memfd_create("command", MFD_CLOEXEC));
    require(file.isValid() && ::fcntl(file.get(), F_SETFL, O_APPEND) == 0);
    return file;
}

// The user of a prefix like "/bin/su - grid -c "; no name for any other one.
ZOL_CString userOf(const ZOL_CString& prefix) {
    // Never destroyed: threads may still run commands when the process ends.
    static const auto& su = *new std::regex("/bin/su - '?([^' ]+)'? -c \"?");
    std::cmatch parts;
    return std::regex_match(prefix.data(), parts, su) ? parts[1].str().c_str() : "";
}

ZOL_Mutex inputMutex;

// Our ends of all open inputs.
std::set<int>& openInputs() {
    static auto& ends = *new std::set<int>;
    return ends;
}

// The commands would go on as long as a process that was forked and never became another program.
// The numbers stay taken: its copies of our objects close them.
void dropInputs() {
    const ZOL_Descriptor nothing(::open("/dev/null", O_RDONLY | O_CLOEXEC));
    for (const int end : openInputs())
        ::dup3(nothing.get(), end, O_CLOEXEC);
    openInputs().clear();
    inputMutex.release();
}

[[maybe_unused]] const int AT_FORK =
    ::pthread_atfork([] { inputMutex.acquire(); }, [] { inputMutex.release(); }, dropInputs);

// Behind it stands a text in the shell's own form, whatever the text holds.
ZOL_CString hereDocument(const ZOL_CString& text) {
    ZOL_CString end = "END_OF_INPUT";
    while (text.contains(end))
        end += "_";
    return " <<'" + end + "'\n" + text + "\n" + end;
}

}  // namespace

// Each shell on the way gives its place to the next one: a signal then reaches the command itself.
ZOL_UserCommand::ZOL_UserCommand(const ZOL_CString& command, const ZOL_CString& user, int options)
    : ZOL_UserCommand("exec " + ZOL_System::getSysCmdPrefix(user), user,
                      user.isNull() ? ZOL_System::getuid() : ZOL_System::getUserID(user), command,
                      options) {}

ZOL_UserCommand ZOL_UserCommand::behind(const ZOL_CString& prefix, const ZOL_CString& command,
                                        int options) {
    const ZOL_CString user = userOf(prefix);
    return ZOL_UserCommand(
        prefix.isNull() ? "/bin/sh -c " : prefix.strip(ZOL_CString::trailing, '"'), user,
        ZOL_System::getUserID(user), command, options);
}

ZOL_UserCommand::ZOL_UserCommand(const ZOL_CString& prefix, const ZOL_CString& user,
                                 unsigned int userId, const ZOL_CString& command, int options)
    : mPrefix(prefix), mUser(user), mUserId(userId), mCommand(command), mOptions(options) {}

ZOL_UserCommand::~ZOL_UserCommand() {
    const KeepThread keepThread;
    closeInput();
    if (mShell != -1)
        (void)TEMP_FAILURE_RETRY(::waitpid(mShell, nullptr, 0));
}

void ZOL_UserCommand::start() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "Command is: " << mPrefix << commandToTell());
    if (has(PAUSE))
        ZOL_System::sleepDependentOnEnvVar(1000,
                                           ZOL_SystemExtended::WAITING_TIME_FOR_PARALLEL_EXECUTION);
    const ZOL_UidGuard guard = ZOL_UidGuard::rootIfPossible();
    writeFile();
    mLoginFile = ZOL_openNamelessFile();
    startShell();
}

ZOL_CString ZOL_UserCommand::commandToTell() const {
    return has(SECRET) ? "********" : mCommand;
}

// Only three descriptors pass through every login shell, and what the login itself reads and prints
// must neither meet the command's input nor its output. So the file stands in the place of the
// input, and an open input in that of the errors. The login may redirect either: the first line
// that the script prints tells that it has got both.
ZOL_CString ZOL_UserCommand::script() const {
    ZOL_CString script = has(OPEN_INPUT)
                             ? "[ -S /proc/self/fd/2 ] || exit\nexec 3>&0 <&2 >&3 2>&3 3>&-\n"
                             : "exec >&0 2>&1 </dev/null\n";
    script += "echo || exit\n";
    if (has(LANG_C))
        script += "export LANG=C LC_ALL=C\n";
    script += "{\n" + mCommand + "\n}";
    if (!mInput.isNull())
        script += hereDocument(mInput);
    // The shell must not go on with the output.
    return script + "\nexit\n";
}

void ZOL_UserCommand::writeFile() {
    const ZOL_CString text = script();
    if (!has(SECRET))
        ZOL_TRACE(APPLICATION_MIN, text);
    mFile = has(OPEN_INPUT) ? openFileInMemory() : ZOL_openNamelessFile();
    mScriptSize = text.length();
    if (::write(mFile.get(), text.data(), mScriptSize) != mScriptSize)
        throw diskFull(ENOSPC);
    if (ZOL_System::geteuid() == 0)
        lendFile();
}

// The name that the file has lost still tells the directory.
ZOL_FileIOException ZOL_UserCommand::diskFull(int error) const {
    return ZOL_FileIOException(ZOL_File::symLink(mFile.path()), error,
                               ZOL_FileIOException::WRITE_FAILED);
}

void ZOL_UserCommand::lendFile() const {
    if (mUserId != UNKNOWN)
        return require(::fchown(mFile.get(), mUserId, -1) == 0);
    // This is how su would fail, but in its own words.
    if (!mUser.isNull())
        throw ZOL_CmdlineException(ZOL_NlsWrapper_getMessage(6576, "UNKNOWN_USER", mUser.data()),
                                   "su", 1, "", SOURCE, __LINE__);
    require(::fchmod(mFile.get(), 0444) == 0);
}

void ZOL_UserCommand::startShell() {
    ZOL_Descriptor input;
    if (has(OPEN_INPUT)) {
        const ZOL_LockGuard<ZOL_Mutex> lock(inputMutex);
        // The login may write to it.
        int ends[2];
        require(::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) == 0);
        mInputEnd = ZOL_Descriptor(ends[0]);
        input = ZOL_Descriptor(ends[1]);
        openInputs().insert(ends[0]);
    }
    const int login = mLoginFile.get();
    const bool isApart = input.isValid() || ZOL_EndedOnSignal::isOurWork();
    const int error = ZOL_startShell(mPrefix + "'exec /bin/sh /proc/self/fd/0'",
                                     {mFile.get(), login, input.isValid() ? input.get() : login},
                                     mShell, isApart);
    if (error != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, error);
    if (!input.isValid())
        mEnd.emplace(mShell);
}

// The command sees the end of its input at once. Its login may still be printing there, and a
// closed socket would end it.
void ZOL_UserCommand::closeInput() {
    if (!mInputEnd.isValid())
        return;
    letGo();
    while (isRunning())
        ZOL_System::sleep(10);
    forgetInput();
}

void ZOL_UserCommand::letGo() {
    (void)::shutdown(mInputEnd.get(), SHUT_WR);
}

void ZOL_UserCommand::leave() {
    forgetInput();
    if (mShell != -1)
        (void)::waitpid(mShell, nullptr, WNOHANG);
    mShell = -1;
}

void ZOL_UserCommand::forgetInput() {
    const ZOL_LockGuard<ZOL_Mutex> lock(inputMutex);
    openInputs().erase(mInputEnd.get());
    mInputEnd = ZOL_Descriptor();
}

// A login that prints to an open input waits until somebody reads it.
bool ZOL_UserCommand::isRunning() const {
    char text[65536];
    if (mInputEnd.isValid())
        (void)::recv(mInputEnd.get(), text, sizeof text, MSG_DONTWAIT);
    siginfo_t end = {};
    return ::waitid(P_PID, mShell, &end, WEXITED | WNOHANG | WNOWAIT) == 0 && end.si_pid == 0;
}

ZOL_CString ZOL_UserCommand::outputSoFar() const {
    const bool isOver = !isRunning();
    requireRoom();
    if (isOver)
        requireBeginning();
    return textOf(mFile, mScriptSize + 1);
}

// Many callers take a return code for an answer, and that of a login is none.
void ZOL_UserCommand::requireBeginning() const {
    if (statusOf(mFile).st_size != mScriptSize)
        return;
    const ZOL_CString user = mUserId == UNKNOWN ? mPrefix : ZOL_System::getUserNameC(mUserId);
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9133, "LOGIN_RAN_NO_COMMAND", user.data(),
                                                  textOf(mLoginFile, 0).data()));
}

int ZOL_UserCommand::run() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mShell == -1)
        start();
    const int returnCode = waitForEnd();
    ZOL_TRACE_VALUE(APPLICATION_MIN, returnCode);
    mLoginOutput = textOf(mLoginFile, 0);
    mOutput = outputSoFar();
    if (!has(SECRET_OUTPUT))
        ZOL_TRACE(APPLICATION_MIN, mLoginOutput << mOutput);
    return returnCode;
}

int ZOL_UserCommand::waitForEnd() {
    closeInput();
    int status;
    require(TEMP_FAILURE_RETRY(::waitpid(mShell, &status, 0)) == mShell);
    mEnd.reset();
    mShell = -1;
    return ZOL_returnCodeOf(status);
}

// Many tools do not notice that the disk is full. It is where the file would need its next block,
// which its owner does not get. A thread that is the owner already stays so: callers ask many times
// a second, and a directory service may tell his groups slowly.
void ZOL_UserCommand::requireRoom() const {
    const struct stat status = statusOf(mFile);
    const unsigned int uid = ZOL_System::geteuid();
    const ZOL_UidGuard root =
        uid == status.st_uid ? ZOL_UidGuard::effective(uid) : ZOL_UidGuard::rootIfPossible();
    const ZOL_UidGuard owner = ZOL_UidGuard::effective(status.st_uid);
    if (::fallocate(mFile.get(), FALLOC_FL_KEEP_SIZE, status.st_size, 1) != 0 &&
        (errno == ENOSPC || errno == EDQUOT))
        throw diskFull(errno);
}

ZOL_CString ZOL_UserCommand::textOf(const ZOL_Descriptor& file, long begin) const {
    const long size = std::max(0L, statusOf(file).st_size - begin);
    if (size > LARGEST_OUTPUT)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6833, "OUTPUT_TOO_LARGE", 1 + size / MEGABYTE,
                                                      LARGEST_OUTPUT / MEGABYTE,
                                                      commandToTell().data()));
    ZOL_CString text(static_cast<unsigned long>(size));
    char buffer[65536];
    while (true) {
        const long count = std::min<long>(sizeof buffer, size - text.length());
        const ssize_t read = ::pread(file.get(), buffer, count, begin + text.length());
        require(read >= 0);
        if (read == 0)
            return text;
        text.append(buffer, read);
    }
}

// Opened first: a command that changes something must not run when its answer has no place.
int ZOL_UserCommand::runInto(const ZOL_CString& outputFile) {
    ZOL_File file;
    file.take(ZOL_openOutput(outputFile, O_TRUNC), outputFile, "w");
    const int returnCode = run();
    file.write(mOutput);
    file.close();
    return returnCode;
}

const ZOL_CString& ZOL_UserCommand::answer(int highestCode) {
    const int returnCode = run();
    ZOL_SystemExtended::checkForMaxRc(returnCode, highestCode, commandToTell(), mLoginOutput,
                                      mOutput);
    return mOutput;
}

ZOL_CString ZOL_UserCommand::outputBehind(const ZOL_CString& marker) const {
    const long position = marker.isNull() ? -1 : mOutput.index(marker);
    if (position < 0)
        return mOutput;
    const ZOL_CString outputFromCmd = mOutput(position + marker.length() + 1);
    ZOL_TRACE_VALUE(APPLICATION_MIN, outputFromCmd.data());
    return outputFromCmd;
}
