#include "library/system/zol-waits4data.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/socket.h>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-descriptor.h"
#include "tests/failure.h"

namespace {

TEST(Waits4Data, waitsForEachMode) {
    int pair[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, pair), 0);
    const ZOL_Descriptor peer(pair[1]);
    ZOL_Waits4Data waiter;
    waiter.setSocket(pair[0]);
    EXPECT_TRUE(waiter.dataWaiting(ZOL_Waits4Data::WRITE));
    EXPECT_FALSE(waiter.dataWaiting(ZOL_Waits4Data::READ));
    EXPECT_FALSE(waiter.dataWaiting(ZOL_Waits4Data::EXCEPTION));
    ASSERT_EQ(write(peer.get(), "x", 1), 1);
    EXPECT_TRUE(waiter.dataWaiting(ZOL_Waits4Data::READ));
}

TEST(Waits4Data, takesDescriptorsOfAnyNumber) {
    constexpr int HIGH = 1500;
    rlimit limit;
    ASSERT_EQ(getrlimit(RLIMIT_NOFILE, &limit), 0);
    if (limit.rlim_max <= HIGH)
        GTEST_SKIP() << "the system allows no high descriptors";
    const rlimit before = limit;
    limit.rlim_cur = limit.rlim_max;
    ASSERT_EQ(setrlimit(RLIMIT_NOFILE, &limit), 0);
    const ZOL_Descriptor null(open("/dev/null", O_RDWR));
    ZOL_Waits4Data waiter;
    waiter.setSocket(fcntl(null.get(), F_DUPFD, HIGH));
    ASSERT_GE(waiter.getSocket(), HIGH);
    EXPECT_TRUE(waiter.dataWaiting(ZOL_Waits4Data::WRITE));
    setrlimit(RLIMIT_NOFILE, &before);
}

TEST(Waits4Data, refusesOtherModesAndMissingDescriptors) {
    ZOL_Waits4Data waiter;
    EXPECT_TRUE(raises("PXL9206E", "READ, WRITE, or EXCEPTION", [&] { waiter.dataWaiting(3); }));
    EXPECT_THROW(waiter.dataWaiting(ZOL_Waits4Data::WRITE), ZOL_IllegalStateException);
    // Somebody else has closed it.
    waiter.setSocket(open("/dev/null", O_RDWR));
    ::close(waiter.getSocket());
    EXPECT_THROW(waiter.dataWaiting(ZOL_Waits4Data::READ), ZOL_ErrnoException);
}

TEST(Waits4Data, closesItsDescriptorOnce) {
    const int first = open("/dev/null", O_RDWR);
    int second;
    {
        ZOL_Waits4Data waiter;
        waiter.setSocket(first);
        waiter.closeSocket();
        second = open("/dev/null", O_RDWR);
        ASSERT_EQ(second, first);
        waiter.closeSocket();
    }
    EXPECT_EQ(::close(second), 0);
}

}  // namespace
