#include "library/system/zol-waits4data.h"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-ignoredexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

using Lock = ZOL_LockGuard<ZOL_Mutex>;

namespace {

constexpr char SOURCE[] = "zol-waits4data";

struct Wait {
    int mode;
    short events;
    int microseconds;
};

constexpr Wait WAITS[] = {{ZOL_Waits4Data::READ, POLLIN | POLLHUP | POLLERR, 500000},
                          {ZOL_Waits4Data::WRITE, POLLOUT | POLLERR, 500000},
                          {ZOL_Waits4Data::EXCEPTION, POLLPRI, 500}};

const Wait& findWait(int mode) {
    for (const Wait& wait : WAITS)
        if (wait.mode == mode)
            return wait;
    throw ZOL_IllegalParameterException(ZOL_System::toCString(mode), "READ, WRITE, or EXCEPTION",
                                        SOURCE, __LINE__);
}

}  // namespace

ZOL_Waits4Data::~ZOL_Waits4Data() {
    const ZOL_StackTraceMark::Ignorator ignorator;
    const KeepThread keepThread;
    try {
        closeSocket();
    } catch (...) {
        ZOL_traceIgnoredException(SOURCE, __LINE__);
    }
}

void ZOL_Waits4Data::setSocket(int descriptor) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    ZOL_TRACE(COMM_MIN, "ZOL_Waits4Data::setSocket(" << descriptor << ")");
    const Lock lock(mMutex);
    mDescriptor = descriptor;
    mValid = descriptor != -1;
}

bool ZOL_Waits4Data::dataWaiting(int mode) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    ZOL_TRACE(COMM_MAX, "ZOL_Waits4Data::dataWaiting(" << mode << ")");
    const Wait& wait = findWait(mode);
    if (!mValid)
        throw ZOL_IllegalStateException(
            L"\nZOL_Waits4Data::dataWaiting called for uninitialized object. No socket available.",
            SOURCE, __LINE__);
    ZOL_TRACE(COMM_MAX, "ZOL_Waits4Data::dataWaiting( " << mDescriptor << ",...)");

    timeval timeout;
    setTimeout(timeout, 0, wait.microseconds);
    timespec limit;
    TIMEVAL_TO_TIMESPEC(&timeout, &limit);
    pollfd descriptor = {mDescriptor, wait.events, 0};
    int select_error = ppoll(&descriptor, 1, &limit, nullptr) < 0 ? errno : 0;
    if (descriptor.revents & POLLNVAL)
        select_error = EBADF;
    if (select_error != 0) {
        ZOL_TRACE_VALUE(ALL, select_error);
        if (select_error != EINTR)
            throw ZOL_ErrnoException(SOURCE, __LINE__, select_error);
    }
    return (descriptor.revents & wait.events) != 0;
}

void ZOL_Waits4Data::setTimeout(timeval& limit, long seconds, int microseconds) {
    limit.tv_sec = seconds;
    limit.tv_usec = microseconds;
}

void ZOL_Waits4Data::shutdownSocket(int how) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    const Lock lock(mMutex);
    if (!mValid)
        return;
    ZOL_TRACE(COMM_MAX | SYSCALL_MIN, "shutdown( " << mDescriptor << ", " << how << " )");
    if (::shutdown(mDescriptor, how) != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
}

void ZOL_Waits4Data::closeSocket() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    const Lock lock(mMutex);
    if (!mValid)
        return;
    // Also a close that fails frees the descriptor: a second one could hit somebody else's.
    mValid = false;
    ZOL_TRACE(COMM_MAX | SYSCALL_MIN, "close( " << mDescriptor << " )");
    if (::close(mDescriptor) != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
    mDescriptor = -1;
}
