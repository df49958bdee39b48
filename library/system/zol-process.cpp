/*
 * Starts a shell command on one end of a pipe and follows it until its wait status is in mRc. The
 * validity of mHandle is the state: isRunning stays true after the command has died, until getLine
 * has handed out the buffered text. Reading goes through readMore into mText, from which getLine
 * cuts lines; putLine writes straight to the pipe. The last getLine, getRc in write mode and the
 * destructor all end in close.
 */
#include "library/system/zol-process.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <csignal>
#include <utility>

#include "cu/errno-guard.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-reporter.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-childshell.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-process";

// While it lives, a broken pipe is an error of this thread's write and no signal. What the process
// does about the signal elsewhere stays as it is.
class PipeSignalBlock {
public:
    PipeSignalBlock() {
        sigemptyset(&mSignal);
        sigaddset(&mSignal, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &mSignal, &mFormerMask);
    }
    ~PipeSignalBlock() {
        const ErrnoGuard keepErrno;
        const timespec now = {};
        // A write to a broken pipe leaves SIGPIPE pending while it is blocked. It must be taken
        // away here, without waiting, or restoring the mask would deliver it.
        sigtimedwait(&mSignal, nullptr, &now);
        pthread_sigmask(SIG_SETMASK, &mFormerMask, nullptr);
    }
    PipeSignalBlock(const PipeSignalBlock&) = delete;
    PipeSignalBlock& operator=(const PipeSignalBlock&) = delete;

private:
    sigset_t mSignal;
    sigset_t mFormerMask;
};

}  // namespace

ZOL_Process::Exception::Exception(const ZOL_CString& command, const ZOL_ErrnoException& cause)
    : ZOL_Exception(ZOL_NlsWrapper_getMessage(7535, "HVT7535W", cause.getErrno().mNumber,
                                              cause.getErrnoText().toAscii().data()) +
                        ZOL_WString(command + "\n", ZOL_WString::ascii),
                    LOG_WITH_STACKTRACE) {}

ZOL_Process::ZOL_Process(const ZOL_CString& command, Mode mode, bool reportStart, bool traceCmd)
    : mCommand(command), mMode(mode) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_Process(mode=" << mode << ")");
    if (traceCmd)
        ZOL_TRACE(APPLICATION_MIN, "cmd='" << command << "'");
    if (reportStart)
        ZOL_Reporter::writeInfo(ZOL_NlsWrapper_getMessage(7536, "HVT7536I", command.data()));
    if (mode != PROCESS_READ && mode != PROCESS_WRITE)
        throw ZOL_IllegalParameterException(ZOL_System::toCString(mode), "PROCESS_READ", SOURCE,
                                            __LINE__);
    start();
    ZOL_TRACE_VALUE(ALL, mHandle.get());
}

ZOL_Process::~ZOL_Process() {
    if (isRunning())
        close();
}

void ZOL_Process::start() {
    // Later commands must not inherit the pipe: one that holds its writing end keeps this command
    // waiting for more.
    int pipe[2];
    if (::pipe2(pipe, O_CLOEXEC) != 0)
        fail(errno, __LINE__);
    // pipe[0] is the reading end. In read mode we keep it, and pipe[1] becomes the command's
    // descriptor 1; in write mode we keep pipe[1], and pipe[0] becomes its descriptor 0.
    const int ourEnd = mMode == PROCESS_READ ? 0 : 1;
    ZOL_Descriptor ours(pipe[ourEnd]);
    const ZOL_Descriptor theirs(pipe[1 - ourEnd]);

    std::array<int, 3> descriptors = {-1, -1, -1};
    descriptors[1 - ourEnd] = theirs.get();
    const int error = ZOL_startShell(mCommand, descriptors, mPid);
    if (error != 0)
        fail(error, __LINE__);
    mHandle = std::move(ours);
}

ZOL_CString ZOL_Process::getLine() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    ZOL_TRACE(APPLICATION_MAX, "getLine()");
    requireOpen(PROCESS_READ);
    std::size_t searched = 0;
    std::size_t end;
    while ((end = mText.find('\n', searched)) == mText.npos) {
        // The next search begins at the new text, so a long line that comes in pieces is not
        // scanned from its start each time.
        searched = mText.size();
        if (readMore())
            continue;
        ZOL_TRACE(APPLICATION_MAX, "eof reached -> close pipe");
        close();
        // mRc still has its initial -1 only when waitpid has failed, and errno is from that call.
        if (mRc == -1)
            fail(errno, __LINE__);
        ZOL_TRACE_VALUE(APPLICATION_MAX, mRc);
        return ZOL_CString(mText.data(), mText.size());
    }
    const ZOL_CString line(mText.data(), end + 1);
    mText.erase(0, end + 1);
    return line;
}

// Waits up to 50 ms for output, then takes what the pipe holds. Bytes mean that there may be more.
// No bytes although poll reported something means that all writing ends are closed. No bytes after
// a quiet wait is the end only if the command has ended; otherwise getLine asks again. This is how
// a background process that holds the pipe open cannot delay the end.
bool ZOL_Process::readMore() {
    constexpr int PATIENCE = 50;
    if (mHasEnded)
        return false;
    pollfd output = {mHandle.get(), POLLIN, 0};
    const bool isReady = ::poll(&output, 1, PATIENCE) > 0;
    // Asked first: what the command has written is in the pipe then.
    mHasEnded = ::waitpid(mPid, &mRc, WNOHANG) == mPid;
    int size = 0;
    ::ioctl(mHandle.get(), FIONREAD, &size);
    const std::size_t known = mText.size();
    mText.resize(known + size);
    // FIONREAD has told how many bytes are there, so this read does not block.
    if (::read(mHandle.get(), &mText[known], size) != size)
        fail(errno, __LINE__);
    return size > 0 || (!isReady && !mHasEnded);
}

void ZOL_Process::putLine(const ZOL_CString& line) {
    ZOL_OPERATION(APPLICATION_MIN);
    requireOpen(PROCESS_WRITE);
    const PipeSignalBlock block;
    const ZOL_CString text = line + "\n";
    // A write may take only part of a long text; the loop goes on behind that part.
    for (unsigned long written = 0; written < text.length();) {
        const ssize_t count = TEMP_FAILURE_RETRY(
            ::write(mHandle.get(), text.data() + written, text.length() - written));
        if (count < 0)
            fail(errno, __LINE__);
        written += count;
    }
}

int ZOL_Process::getRc() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "getRc()");
    // Closing is what tells a command that reads to the end of its input to finish. For an exit
    // code of 3 this branch returns the wait status 768, the one for reading returns 3.
    if (mMode == PROCESS_WRITE) {
        if (isRunning())
            close();
        return mRc;
    }
    if (isRunning())
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mRc);
    ZOL_TRACE(APPLICATION_MIN, "terminated with " << (WIFSIGNALED(mRc) ? "signal = " : "rc = ")
                                                  << ZOL_returnCodeOf(mRc));
    return ZOL_returnCodeOf(mRc);
}

void ZOL_Process::requireOpen(Mode mode) const {
    if (mMode != mode || !isRunning())
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
}

void ZOL_Process::close() {
    // The pipe goes before the wait: a command that still reads would wait for more input, and one
    // that still writes could block on a full pipe, while we wait for it.
    mHandle = ZOL_Descriptor();
    // After readMore has reaped the command, its status is in mRc and there is nothing left to
    // wait for.
    if (!mHasEnded)
        (void)TEMP_FAILURE_RETRY(::waitpid(mPid, &mRc, 0));
    mHasEnded = true;
}

void ZOL_Process::fail(int errorNumber, int line) const {
    throw Exception(mCommand, ZOL_ErrnoException(SOURCE, line, errorNumber));
}
