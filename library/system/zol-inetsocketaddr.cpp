/*
 * Reads the port and the host name out of a socket address that the base class holds.
 * addressLength is the common test of the family: its 0 makes the second constructor, getPort and
 * getHost throw.
 */
#include "library/system/zol-inetsocketaddr.h"

#include <netinet/in.h>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-inetsocketaddr";

// 0 for the families that are not of the internet.
socklen_t addressLength(int family) {
    switch (family) {
        case AF_INET:
            return sizeof(sockaddr_in);
        case AF_INET6:
            return sizeof(sockaddr_in6);
        default:
            return 0;
    }
}

}  // namespace

ZOL_InetSocketAddr::ZOL_InetSocketAddr(ZOL_CString hostName, ZOL_CString serviceName,
                                       const addrinfo* record)
    : ZOL_SocketAddr(record), mHostName(hostName), mServiceName(serviceName) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    ZOL_TRACE_VALUE(COMM_MIN, mHostName.data());
    ZOL_TRACE_VALUE(COMM_MIN, mServiceName.data());
}

ZOL_InetSocketAddr::ZOL_InetSocketAddr(const sockaddr_storage* address, unsigned int length)
    : ZOL_SocketAddr(address, length) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    if (addressLength(getAddressFamily()) == 0)
        throw ZOL_IllegalParameterException(ZOL_System::toCString(getAddressFamily()),
                                            "AF_INET / AF_INET6", SOURCE, __LINE__);
    // A bare address tells no socket type, so it is set to that of a stream.
    mSocketType = SOCK_STREAM;
    ZOL_TRACE_VALUE(COMM_MIN, mSocketType);
}

// The port is stored in network order: 443 lies there as the bytes 01 BB, which a little-endian
// machine would read as 47873 without ntohs.
unsigned short ZOL_InetSocketAddr::getPort() const {
    // The constructor that takes an addrinfo does not test the family itself, so it is tested
    // here.
    if (addressLength(getAddressFamily()) == 0)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    // It lies at the same place in IPv6 addresses.
    return ntohs(reinterpret_cast<const sockaddr_in*>(peekAddressInfo())->sin_port);
}

ZOL_CString ZOL_InetSocketAddr::getHost() const {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, ALL);
    const socklen_t length = addressLength(getAddressFamily());
    if (length == 0)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    char host[256] = "";
    // With flags 0 a host without a name gives its numeric address. A failure, such as a name too
    // long for the buffer, gives an empty result.
    if (getnameinfo(peekAddressInfo(), length, host, sizeof(host), nullptr, 0, 0) != 0)
        return {};
    return host;
}
