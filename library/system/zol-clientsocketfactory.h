// Connects to a host and port within a time-out of milliseconds; 0 is no limit.
//
//     ZOL_CountedPointer<ZOL_Socket> socket = factory.mConnect(443, "storage1", 3000);
//
// The host's addresses are tried in the resolver's order until one answers, all of them under the
// one time-out. Without a connection the failure of the last address is raised: ZOL_ErrnoException
// or ZOL_SocketTimeoutException. Looking up the name is not part of the limit.
#pragma once

#include "library/base/zol-countedpointer.h"
#include "library/base/zol-onlypointer.h"
#include "library/system/zol-inetaddress.h"
#include "library/system/zol-socket.h"
#include "library/system/zol-socketfactory.h"

class ZOL_TimeLimit;

class ZOL_ClientSocketFactory : public ZOL_SocketFactory {
public:
    // The service is a port number or a name.
    virtual ZOL_CountedPointer<ZOL_Socket> mConnect(ZOL_CString service, ZOL_CString host,
                                                    long timeout);
    virtual ZOL_CountedPointer<ZOL_Socket> mConnect(int port, ZOL_CString host, long timeout);
    // Another connection to the target of the last mConnect whose host was found.
    virtual ZOL_CountedPointer<ZOL_Socket> makeConnection(long timeout);

private:
    ZOL_CountedPointer<ZOL_Socket> connectTo(const addrinfo* record, const ZOL_TimeLimit& limit);

    ZOL_OnlyPointer<ZOL_InetAddress> mTargetAddress;
};
