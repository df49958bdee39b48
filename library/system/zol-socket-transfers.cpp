#include <sys/socket.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-socket.h"
#include "library/system/zol-sockettimeoutexception.h"
#include "library/system/zol-system.h"
#include "library/system/zol-timelimit.h"

using Lock = ZOL_LockGuard<ZOL_Mutex>;

namespace {

constexpr char SOURCE[] = "zol-socket-transfers";

}  // namespace

// What reading and writing differ in. The words are those of the trace.
struct ZOL_Socket::Direction {
    State state;
    ZOL_Waits4Data::Mode mode;
    ZOL_Mutex ZOL_Portal::*mutex;
    int (ZOL_Socket::*transferData)(const char*, unsigned long);
    const char* purpose;
    const char* progress;
    const char* activity;
};

const ZOL_Socket::Direction ZOL_Socket::READING = {
    CAN_READ,
    ZOL_Waits4Data::READ,
    &ZOL_Socket::mReadMutex,
    &ZOL_Socket::readData,
    " waiting for ",
    " bytes read so far; readLoopCount is: ",
    "reading ",
};
const ZOL_Socket::Direction ZOL_Socket::WRITING = {
    CAN_WRITE,
    ZOL_Waits4Data::WRITE,
    &ZOL_Socket::mWriteMutex,
    &ZOL_Socket::writeData,
    " writing ",
    " bytes written so far; writeLoopCount is: ",
    "writing ",
};

void ZOL_Socket::readAtLeast(const char* buffer, unsigned long length, unsigned long timeout) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    transferAll(READING, buffer, length, timeout);
}

void ZOL_Socket::writeAtLeast(const char* buffer, unsigned long length, unsigned long timeout) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    transferAll(WRITING, buffer, length, timeout);
}

void ZOL_Socket::transferAll(const Direction& direction, const char* buffer, unsigned long length,
                             unsigned long timeout) {
    ZOL_TRACE(COMM_MAX, "Parameters: buffer, " << length << ", " << timeout);
    if (!buffer)
        throw ZOL_NullPointerException(SOURCE, __LINE__);
    const ZOL_TimeLimit limit = ZOL_TimeLimit::ofSeconds(timeout);
    const Lock lock(this->*direction.mutex);
    unsigned long done = 0;
    for (long loopCount = 1; (getState() & direction.state) && done < length && !limit.hasPassed();
         ++loopCount) {
        dataWaiting(direction.mode);
        done += (this->*direction.transferData)(buffer + done, length - done);
        if (loopCount % 120 == 0)
            ZOL_TRACE(COMM_MIN, "Socket " << getSocket() << direction.purpose << length << "bytes, "
                                          << done << direction.progress << loopCount);
        if (done == length)
            return;
    }
    if (!(getState() & direction.state))
        throw ZOL_InterruptedException(SOURCE, __LINE__);
    if (done < length) {
        ZOL_TRACE(ALL, "Throwing ZOL_SocketTimeoutException after " << direction.activity << done
                                                                    << " bytes.");
        throw ZOL_SocketTimeoutException(done, SOURCE, __LINE__);
    }
}

int ZOL_Socket::readData(const char* buffer, unsigned long length) {
    ZOL_OPERATION(COMM_MAX);
    if (!(getState() & CAN_READ))
        throw ZOL_InterruptedException(SOURCE, __LINE__);
    const Lock lock(mReadMutex);
    ZOL_TRACE(COMM_MAX, "recv( " << getSocket() << ", buffer, " << length << ", 0 )");
    const long result = recv(getSocket(), const_cast<char*>(buffer), length, 0);
    if (result == 0 && length != 0) {
        ZOL_TRACE(ALL, "premature eof");
        throw ZOL_InterruptedException(SOURCE, __LINE__);
    }
    return transferred(result, buffer);
}

int ZOL_Socket::writeData(const char* buffer, unsigned long length) {
    ZOL_OPERATION(COMM_MAX);
    if (!(getState() & CAN_WRITE))
        throw ZOL_InterruptedException(SOURCE, __LINE__);
    const Lock lock(mWriteMutex);
    ZOL_TRACE(COMM_MAX, "send( " << getSocket() << ", buffer, " << length << ", 0 )");
    // A peer that has gone is a failure to report, not a signal that ends the process.
    return transferred(send(getSocket(), buffer, length, MSG_NOSIGNAL), buffer);
}

// Judges what the system's call returned, while errno is still its own.
int ZOL_Socket::transferred(long result, const char* buffer) {
    if (result < 0) {
        const int error = errno;
        if (error != EAGAIN) {
            ZOL_TRACE_VALUE(ALL, error);
            throw ZOL_ErrnoException(SOURCE, __LINE__, error);
        }
        result = 0;
    }
    ZOL_TRACE_VALUE(COMM_MAX, result);
    if (result > 0)
        ZOL_TRACE(SOCKET_DATA, ZOL_System::hexdump(buffer, result, true));
    return result;
}
