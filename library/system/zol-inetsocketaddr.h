// The IPv4 or IPv6 address of one end of a connection.
#pragma once

#include "library/system/zol-socketaddr.h"

class ZOL_InetSocketAddr : public ZOL_SocketAddr {
public:
    // The two names are kept as they are; nothing looks them up.
    ZOL_InetSocketAddr(ZOL_CString hostName, ZOL_CString serviceName, const addrinfo* record);
    // Refuses addresses of other families.
    ZOL_InetSocketAddr(const sockaddr_storage* address, unsigned int length);

    virtual unsigned short getPort() const;
    // The host's name from a reverse lookup, its address when it has none.
    ZOL_CString getHost() const;

private:
    ZOL_CString mHostName;
    ZOL_CString mServiceName;
};
