// Owns a descriptor: waits until it is ready, shuts it down, and closes it once, at the latest with
// the object. A wait ends after half a second, so that its caller can look at a time limit of its
// own in between.
#pragma once

#include <sys/time.h>

#include "library/base/zol-mutex.h"

class ZOL_Waits4Data {
public:
    enum Mode : int { READ = 1, WRITE = 2, EXCEPTION = 4 };

    ZOL_Waits4Data() = default;
    virtual ~ZOL_Waits4Data();
    ZOL_Waits4Data(const ZOL_Waits4Data&) = delete;
    ZOL_Waits4Data& operator=(const ZOL_Waits4Data&) = delete;

    // Takes over a descriptor, -1 for none. The one held until now is forgotten, not closed.
    void setSocket(int descriptor);
    int getSocket() const { return mDescriptor; }

    // Whether the descriptor became ready for one of the modes. A signal ends the wait early.
    bool dataWaiting(int mode);
    static void setTimeout(timeval& limit, long seconds, int microseconds);

    // SHUT_RD, SHUT_WR or SHUT_RDWR.
    void shutdownSocket(int how);
    virtual void closeSocket();

private:
    ZOL_Mutex mMutex;
    int mDescriptor = -1;
    bool mValid = false;
};
