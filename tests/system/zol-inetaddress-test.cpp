/*
 * Checks how hosts and services become socket addresses, and how addresses are read, validated and
 * refused. The resolver tests build an address list and look at its first record through firstOf.
 * The socket address tests fill raw structures by hand, so they need no name lookup for the port
 * and family checks.
 */
#include "library/system/zol-inetaddress.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-inetsocketaddr.h"
#include "tests/failure.h"

namespace {

ZOL_InetSocketAddr firstOf(const ZOL_InetAddress& addresses) {
    auto record = addresses.peekAddressInfoList();
    EXPECT_TRUE(record());
    // Callers pass a temporary list that is gone after the statement, yet they go on using the
    // result, so it must not depend on the list.
    return ZOL_InetSocketAddr("", "", record.key());
}

bool isLoopback(const ZOL_InetSocketAddr& address) {
    const auto* ipv4 = reinterpret_cast<const sockaddr_in*>(address.peekAddressInfo());
    const auto* ipv6 = reinterpret_cast<const sockaddr_in6*>(address.peekAddressInfo());
    return address.getAddressFamily() == AF_INET ? ntohl(ipv4->sin_addr.s_addr) >> 24 == 127
                                                 : IN6_IS_ADDR_LOOPBACK(&ipv6->sin6_addr);
}

TEST(InetAddress, resolvesForBothSidesOfAConnection) {
    const struct {
        int mode;
        int port;
        const char* host;
        bool loopback;
    } cases[] = {{ZOL_InetAddress::CONNECT, 443, "127.0.0.1", true},
                 {ZOL_InetAddress::CONNECT, 443, "", true},
                 {ZOL_InetAddress::CONNECT, 0, "127.0.0.1", true},
                 {ZOL_InetAddress::LISTEN, 443, "", false}};
    // Without a host the mode decides: CONNECT leads to this machine's loopback address, LISTEN to
    // one that is not bound to loopback. Port 0 must come back as 0.
    for (const auto& c : cases) {
        const ZOL_InetSocketAddr address = firstOf(ZOL_InetAddress(c.mode, 0, c.port, c.host));
        EXPECT_EQ(address.getPort(), c.port);
        EXPECT_EQ(address.getSocketType(), SOCK_STREAM);
        EXPECT_EQ(isLoopback(address), c.loopback) << c.mode << " " << c.host;
    }
    EXPECT_EQ(firstOf(ZOL_InetAddress(ZOL_InetAddress::CONNECT, 0, "80", "127.0.0.1")).getPort(),
              80);
}

TEST(InetAddress, saysWhatCannotBeResolved) {
    const auto resolve = [](int version, const char* service, const char* host) {
        // The lambda copies its arguments, so it can run later inside raises, after resolve has
        // returned.
        return [=] { ZOL_InetAddress(ZOL_InetAddress::CONNECT, version, service, host); };
    };
    EXPECT_TRUE(raises("PXL9206E", "IP Version", resolve(5, "80", "127.0.0.1")));
    EXPECT_TRUE(
        raises("PXL9208E", gai_strerror(EAI_SERVICE), resolve(0, "no service", "127.0.0.1")));
    // With neither service nor host there is nothing to look up, which the resolver reports as
    // EAI_NONAME.
    EXPECT_TRUE(raises("PXL9208E", gai_strerror(EAI_NONAME), resolve(0, "", "")));
}

TEST(InetAddress, translatesNamesToIpv4) {
    ZOL_CString name = "localhost";
    EXPECT_EQ(ZOL_InetAddress::getIpAddressFromName(name), "127.0.0.1");
    // The argument is changed in place as well as returned. A name that cannot be resolved stays
    // as it was.
    EXPECT_EQ(name, "127.0.0.1");
    name = "no..host";
    EXPECT_EQ(ZOL_InetAddress::getIpAddressFromName(name), "no..host");
}

TEST(SocketAddr, tellsAddressesFromOtherTexts) {
    for (const char* address : {"192.0.2.1", "::1", "fd00::192.0.2.1"})
        EXPECT_TRUE(ZOL_SocketAddr::isValidIPAddress(address)) << address;
    // Three parts, a part above 255, a leading blank and an IPv6 scope are each enough to be
    // refused.
    for (const char* other : {"", "192.0.2", "192.0.2.256", " 192.0.2.1", "localhost", "::1%lo"})
        EXPECT_FALSE(ZOL_SocketAddr::isValidIPAddress(other)) << other;
}

TEST(InetSocketAddr, readsBothFamiliesAndRefusesOthers) {
    sockaddr_storage address = {};
    auto* ipv6 = reinterpret_cast<sockaddr_in6*>(&address);
    *ipv6 = {AF_INET6, htons(443), 0, in6addr_loopback, 0};
    const ZOL_InetSocketAddr original(&address, sizeof(*ipv6));
    EXPECT_EQ(ZOL_InetSocketAddr(original).getPort(), 443);

    auto* ipv4 = reinterpret_cast<sockaddr_in*>(&address);
    *ipv4 = {AF_INET, htons(80), {htonl(INADDR_LOOPBACK)}, {}};
    EXPECT_EQ(ZOL_InetSocketAddr(&address, sizeof(*ipv4)).getPort(), 80);
    EXPECT_EQ(ZOL_InetSocketAddr(&address, sizeof(*ipv4)).getHost(), "localhost");

    // One byte more than sockaddr_storage holds must be refused by its size, although the family
    // is a valid one.
    EXPECT_THROW(ZOL_InetSocketAddr(&address, sizeof(address) + 1), ZOL_OverflowException);
    // The size is within bounds again, so only the family can be the reason for this refusal.
    address.ss_family = AF_UNIX;
    EXPECT_TRUE(raises("PXL9206E", "AF_INET / AF_INET6",
                       [&] { ZOL_InetSocketAddr(&address, sizeof(address)); }));
}

}  // namespace
