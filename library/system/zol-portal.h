// A two-way channel of bytes. Subclasses bring the transfer of a buffer, this class that of a text.
//
// A transfer is complete or raises: ZOL_SocketTimeoutException when its time-out passes, which is
// counted in seconds; 0 is no limit. One reader and one writer may use a channel at the same time.
#pragma once

#include "library/base/zol-concurrentobject.h"
#include "library/base/zol-cstring.h"

class ZOL_Portal : public ZOL_ConcurrentObject {
public:
    // Which directions are open. CAN_READ and CAN_WRITE are bits.
    enum State : int { STOPPED = 0, CAN_READ = 1, CAN_WRITE = 2, DUPLEX = 3, CLOSED = 4 };

    virtual ZOL_CString readAtLeast(unsigned long count, unsigned long timeout);
    // Fills the buffer, though its type has it in common with the one to write from.
    virtual void readAtLeast(const char* buffer, unsigned long length, unsigned long timeout) = 0;
    virtual void writeAtLeast(const char* buffer, unsigned long length, unsigned long timeout) = 0;
    virtual void writeAtLeast(const ZOL_CString& text, unsigned long timeout);
    // CAN_READ, CAN_WRITE or both as DUPLEX.
    virtual void stop(State directions) = 0;

protected:
    // A subclass holds one of them around each of its reads and writes.
    ZOL_Mutex mReadMutex;
    ZOL_Mutex mWriteMutex;
};
