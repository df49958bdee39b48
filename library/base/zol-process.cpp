#include "library/base/zol-process.h"

#include <sys/wait.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <memory>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-reporter.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-process";

// Writing to a command that has ended is to fail, not to kill this process. Commands inherit an
// ignored signal, but no handler.
void surviveBrokenPipes() {
    struct sigaction current;
    sigaction(SIGPIPE, nullptr, &current);
    if (current.sa_handler == SIG_DFL)
        std::signal(SIGPIPE, [](int) {});
}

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
    if (mode == PROCESS_WRITE)
        surviveBrokenPipes();
    // Later commands must not inherit the pipe: one that holds its writing end keeps this command
    // waiting for more.
    mHandle = popen(command.data(), mode == PROCESS_READ ? "re" : "we");
    ZOL_TRACE_VALUE(ALL, mHandle);
    if (!mHandle)
        fail(errno, __LINE__);
}

ZOL_Process::~ZOL_Process() {
    if (mHandle)
        close();
}

ZOL_CString ZOL_Process::getLine() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    ZOL_TRACE(APPLICATION_MAX, "getLine()");
    requireOpen(PROCESS_READ);
    char* buffer = nullptr;
    size_t capacity = 0;
    errno = 0;
    const ssize_t length = ::getline(&buffer, &capacity, mHandle);
    const int errorNumber = errno;
    const std::unique_ptr<char, decltype(&std::free)> bufferOwner(buffer, std::free);

    if (length < 0 && !std::feof(mHandle) && errorNumber != EAGAIN)
        fail(errorNumber, __LINE__);
    if (std::feof(mHandle)) {
        ZOL_TRACE(APPLICATION_MAX, "eof reached -> close pipe");
        close();
        if (mRc == -1)
            fail(errno, __LINE__);
        ZOL_TRACE_VALUE(APPLICATION_MAX, mRc);
    }
    return ZOL_CString(buffer, std::max<ssize_t>(length, 0));
}

void ZOL_Process::putLine(const ZOL_CString& line) {
    ZOL_OPERATION(APPLICATION_MIN);
    requireOpen(PROCESS_WRITE);
    const ZOL_CString text = line + "\n";
    if (std::fwrite(text.data(), 1, text.length(), mHandle) != text.length())
        fail(errno, __LINE__);
}

int ZOL_Process::getRc() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "getRc()");
    if (mMode == PROCESS_WRITE) {
        if (mHandle)
            close();
        return mRc;
    }
    if (mHandle)
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mRc);
    if (WIFSIGNALED(mRc)) {
        ZOL_TRACE(APPLICATION_MIN, "terminated with signal = " << WTERMSIG(mRc));
        return WTERMSIG(mRc);
    }
    ZOL_TRACE(APPLICATION_MIN, "terminated with rc = " << WEXITSTATUS(mRc));
    return WEXITSTATUS(mRc);
}

void ZOL_Process::requireOpen(Mode mode) const {
    if (mMode != mode || !mHandle)
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
}

void ZOL_Process::close() {
    mRc = pclose(mHandle);
    mHandle = nullptr;
}

void ZOL_Process::fail(int errorNumber, int line) const {
    throw Exception(mCommand, ZOL_ErrnoException(SOURCE, line, errorNumber));
}
