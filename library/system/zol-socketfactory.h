// Creates TCP sockets that do not block and that commands started meanwhile do not inherit.
//
// The environment variable ORBY_SOCKETFLAGS, read when the factory is made, replaces the
// file-status flags of its sockets: a value without O_NONBLOCK lets them block.
#pragma once

#include "library/base/zol-concurrentobject.h"

class ZOL_SocketAddr;

class ZOL_SocketFactory : public ZOL_ConcurrentObject {
public:
    ZOL_SocketFactory();

    // The caller owns the new descriptor.
    virtual int createSocket(ZOL_SocketAddr* address);
    virtual void makeNonblocking(int descriptor);

private:
    int mSocketFlags = 0;
    bool mSocketFlagsGiven;
};
