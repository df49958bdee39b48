// One socket address and what a socket for it needs: a copy that does not depend on the resolver's
// record.
#pragma once

#include <netdb.h>
#include <sys/socket.h>

#include "library/base/zol-cstring.h"

class ZOL_SocketAddr {
public:
    explicit ZOL_SocketAddr(const addrinfo* record);
    ZOL_SocketAddr(const sockaddr_storage* address, unsigned int length);
    ZOL_SocketAddr(const ZOL_SocketAddr&) = default;
    ZOL_SocketAddr& operator=(const ZOL_SocketAddr&) = default;
    virtual ~ZOL_SocketAddr() {}

    int getAddressFamily() const { return mAddressFamily; }
    int getSocketType() const { return mSocketType; }
    const sockaddr* peekAddressInfo() const { return reinterpret_cast<const sockaddr*>(&mAddress); }
    int getSockAddrInfoLength() const { return mLength; }

    // Whether the text is an IPv4 or IPv6 address. Names are not resolved.
    static bool isValidIPAddress(ZOL_CString text);

protected:
    int mProtocol = 0;
    int mSocketType = 0;

private:
    void copyAddress(const void* address, unsigned int length);

    sockaddr_storage mAddress = {};
    unsigned int mLength = 0;
    int mAddressFamily = AF_UNSPEC;
    int mFlags = 0;
};
