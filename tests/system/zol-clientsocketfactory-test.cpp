/*
 * Connects a ZOL_ClientSocketFactory to listeners on loopback addresses and checks the sockets it
 * returns and the errors it throws. mConnect looks up a target and connects to it; makeConnection
 * connects again to the target of an earlier mConnect and so needs one before it. The last two
 * tests change how the system treats a single thread, and therefore run in a thread that takes the
 * change with it when it ends.
 */
#include "library/system/zol-clientsocketfactory.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/syscall.h>

#include <cerrno>
#include <filesystem>
#include <thread>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-sockettimeoutexception.h"
#include "library/system/zol-system.h"
#include "tests/environment.h"
#include "tests/listener.h"
#include "tests/scratch.h"

namespace {

// The number that the failed connection reports; 0 when it succeeds.
template <class Connect>
int errorOf(Connect connect) {
    // Exceptions of other types are not caught here and fail the calling test.
    try {
        connect();
        return 0;
    } catch (const ZOL_ErrnoException& exception) {
        return exception.getErrno().mNumber;
    }
}

long openDescriptors() {
    // The iterator's own descriptor is counted too. It is there in each count, so two counts can
    // still be compared.
    const std::filesystem::directory_iterator descriptors("/proc/self/fd");
    return std::distance(begin(descriptors), end(descriptors));
}

TEST(ClientSocketFactory, connectsAsOftenAsAsked) {
    const Listener listener;
    ZOL_ClientSocketFactory factory;
    const auto first = factory.mConnect(listener.port(), "127.0.0.1", 5000);
    // Takes host and port from the mConnect before it.
    const auto second = factory.makeConnection(0);
    const auto third = factory.mConnect(ZOL_System::toCString(listener.port()), "127.0.0.1", 5000);
    for (const auto& socket : {first, second, third}) {
        // One accept for each socket shows that the three do not share a connection.
        EXPECT_TRUE(listener.accept().isValid());
        EXPECT_EQ(socket->getState(), ZOL_Portal::DUPLEX);
        EXPECT_TRUE(fcntl(socket->getSocket(), F_GETFL) & O_NONBLOCK);
        EXPECT_EQ(fcntl(socket->getSocket(), F_GETFD), FD_CLOEXEC);
    }
}

TEST(ClientSocketFactory, takesTheFlagsOfTheEnvironment) {
    const Listener listener;
    // Set before the factory exists and kept until the test ends. The socket then blocks, unlike
    // those in the test above.
    const Environment environment{{"ORBY_SOCKETFLAGS", ""}};
    ZOL_ClientSocketFactory factory;
    const auto socket = factory.mConnect(listener.port(), "127.0.0.1", 5000);
    EXPECT_FALSE(fcntl(socket->getSocket(), F_GETFL) & O_NONBLOCK);
}

TEST(ClientSocketFactory, saysWhyNobodyAnswers) {
    const ClosedPort closed;
    const SilentListener silent;
    // Counted after the two helpers are set up, since they may hold descriptors too. Neither the
    // refused nor the timed-out attempt may leave its socket open.
    const long before = openDescriptors();
    ZOL_ClientSocketFactory factory;
    EXPECT_EQ(errorOf([&] { factory.mConnect(closed.port(), "127.0.0.1", 5000); }), ECONNREFUSED);
    EXPECT_THROW(factory.mConnect(silent.port(), "127.0.0.1", 1), ZOL_SocketTimeoutException);
    EXPECT_EQ(openDescriptors(), before);
}

TEST(ClientSocketFactory, keepsItsTargetWhenAnotherIsNotFound) {
    ZOL_ClientSocketFactory factory;
    EXPECT_THROW(factory.makeConnection(5000), ZOL_NullPointerException);
    const Listener listener;
    factory.mConnect(listener.port(), "127.0.0.1", 5000);
    // The service is not found, so the target of the successful mConnect has to stay in place for
    // the next line.
    EXPECT_EQ(errorOf([&] { factory.mConnect("no service", "127.0.0.1", 5000); }), EAI_SERVICE);
    EXPECT_TRUE(factory.makeConnection(5000).isValid());
}

// A thread of its own can have its own mounts.
TEST(ClientSocketFactory, triesAllAddressesOfAHost) {
    std::thread([] {
        if (unshare(CLONE_NEWNS) != 0)
            GTEST_SKIP() << "needs root";
        // Where / is a shared mount, the bind mount below would otherwise show up outside this
        // thread as well.
        ASSERT_EQ(mount("", "/", "", MS_REC | MS_PRIVATE, nullptr), 0);
        const ScratchDirectory directory;
        writeFile(directory / "hosts", "127.0.0.1 storage\n127.0.0.2 storage\n");
        ASSERT_EQ(mount((directory / "hosts").c_str(), "/etc/hosts", "", MS_BIND, nullptr), 0);

        ZOL_ClientSocketFactory factory;
        // The listener takes only one of the two addresses of storage. In one of the rounds the
        // address tried first therefore refuses, and the factory must go on to the other.
        for (const char* address : {"127.0.0.1", "127.0.0.2"}) {
            const Listener listener(address);
            EXPECT_TRUE(factory.mConnect(listener.port(), "storage", 5000).isValid()) << address;
        }
        const ClosedPort closed;
        EXPECT_EQ(errorOf([&] { factory.mConnect(closed.port(), "storage", 5000); }), ECONNREFUSED);
    }).join();
}

// The system says "try again" when it has no free port, and the socket looks as if it were ready.
TEST(ClientSocketFactory, reportsNoConnectionThatWasNotMade) {
    std::thread([] {
        // Answers connect with EAGAIN without running it and lets other calls through: the jump
        // skips no statement for connect and one for the rest. An installed filter cannot be
        // removed, hence the separate thread.
        sock_filter tryAgain[] = {
            BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
            BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_connect, 0, 1),
            BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EAGAIN),
            BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
        };
        const sock_fprog program = {std::size(tryAgain), tryAgain};
        // Without this, a process without privileges may not install a filter.
        ASSERT_EQ(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), 0);
        if (prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) != 0)
            GTEST_SKIP() << "the system has no filters";
        const Listener listener;
        ZOL_ClientSocketFactory factory;
        EXPECT_EQ(errorOf([&] { factory.mConnect(listener.port(), "127.0.0.1", 5000); }), ENOTCONN);
    }).join();
}

}  // namespace
