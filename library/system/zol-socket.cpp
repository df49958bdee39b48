#include "library/system/zol-socket.h"

#include <sys/socket.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-ignoredexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

using Lock = ZOL_LockGuard<ZOL_Mutex>;

namespace {

constexpr char SOURCE[] = "zol-socket";

}  // namespace

ZOL_Socket::ZOL_Socket(int descriptor, ZOL_InetSocketAddr* peerAddress)
    : mPeerAddress(peerAddress) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    setSocket(descriptor);
    setState(DUPLEX);
    if (ZOL_DefaultTrace::isTraced(COMM_MIN | SYSCALL_MIN)) {
        const int result = traceOptions();
        ZOL_TRACE(COMM_MIN | SYSCALL_MIN, "traceOptions()=" << result);
    }
}

// A shutdown that fails leaves the descriptor open; the waiter closes it then.
ZOL_Socket::~ZOL_Socket() {
    const ZOL_StackTraceMark::Ignorator ignorator;
    const KeepThread keepThread;
    try {
        ZOL_Socket::closeSocket();
    } catch (...) {
        ZOL_traceIgnoredException(SOURCE, __LINE__);
    }
}

ZOL_Portal::State ZOL_Socket::getState() const {
    const Lock lock(mStateMutex);
    return mState;
}

void ZOL_Socket::setState(State state) {
    ZOL_TRACE(COMM_MAX, "Parameters: " << state);
    const Lock lock(mStateMutex);
    mState = state;
}

int ZOL_Socket::getError() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    const Lock lock(mErrorMutex);
    int error = 0;
    if (!getOption(SOL_SOCKET, SO_ERROR, &error, sizeof(error)))
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
    return error;
}

bool ZOL_Socket::getOption(int level, int option, void* value, unsigned int size) {
    return getsockopt(getSocket(), level, option, value, &size) == 0;
}

void ZOL_Socket::stop(State directions) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    ZOL_TRACE(COMM_MIN, "stop( " << directions << ")");
    if (!(directions & DUPLEX))
        throw ZOL_IllegalParameterException(ZOL_System::toCString(directions),
                                            "CAN_READ, CAN_WRITE, or DUPLEX", SOURCE, __LINE__);
    if (!stopDirections(directions))
        return;
    const KeepThread keepThread;
    try {
        closeSocket();
    } catch (...) {
        ZOL_traceIgnoredException(SOURCE, __LINE__);
    }
}

// Whether this stopped the last open direction.
bool ZOL_Socket::stopDirections(State directions) {
    const Lock lock(mStateMutex);
    if (!(mState & directions & DUPLEX))
        return false;
    mState = State(mState & ~directions);
    mWaiter.shutdownSocket(directions == CAN_READ    ? SHUT_RD
                           : directions == CAN_WRITE ? SHUT_WR
                                                     : SHUT_RDWR);
    return !(mState & DUPLEX);
}

void ZOL_Socket::closeSocket() {
    ZOL_OPERATION(COMM_MIN);
    if (getState() == CLOSED)
        return;
    // Ends the transfers that are going on, whose locks are needed below.
    stop(DUPLEX);
    const Lock readLock(mReadMutex);
    const Lock writeLock(mWriteMutex);
    const Lock stateLock(mStateMutex);
    if (mState == CLOSED)
        return;
    if (mState != STOPPED)
        throw ZOL_IllegalStateException(L"closing a socket that is not yet stopped", SOURCE,
                                        __LINE__);
    mState = CLOSED;
    mWaiter.closeSocket();
}
