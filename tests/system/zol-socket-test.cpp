/*
 * Runs transfers, timeouts and shutdowns between two connected ZOL_Socket objects in one process.
 * Each test builds its own Connection, drives one end and checks what the other receives or which
 * exception ends the call. Where both ends must be busy at once, a second thread takes one of them
 * and is joined before the Connection goes.
 */
#include "library/system/zol-socket.h"

#include <gtest/gtest.h>
#include <sys/ioctl.h>

#include <cerrno>
#include <csignal>
#include <string>
#include <thread>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-sockettimeoutexception.h"
#include "tests/failure.h"
#include "tests/listener.h"

namespace {

// Both ends of one connection.
struct Connection {
    Listener listener;
    // Members are initialized in this order, so the connect is already pending when accept looks
    // for it in the same thread.
    ZOL_Socket socket{listener.connect().release(), nullptr};
    ZOL_Socket peer{listener.accept().release(), nullptr};
};

TEST(Socket, transfersTextsThatNoBufferHolds) {
    Connection c;
    std::string text;
    // Each number is the offset at which it stands (0,2,4,6,8,10,13,), so a lost, repeated or
    // swapped block makes the texts differ.
    while (text.length() < 20'000'000)
        text += std::to_string(text.length()) + ",";
    const ZOL_CString sent(text.data(), text.length());
    // A write of this size blocks until the other end reads, hence the thread.
    std::thread writer([&] { c.peer.writeAtLeast(sent, 0); });
    const ZOL_CString received = c.socket.readAtLeast(sent.length(), 60);
    writer.join();
    EXPECT_TRUE(received == sent);
}

TEST(Socket, tellsHowMuchCameInTime) {
    Connection c;
    c.socket.writeAtLeast(ZOL_CString(std::string(4196, 'x').data()), 5);
    try {
        // Only 4196 of the 10000 bytes ever come, so the read waits for the rest until its second
        // is over.
        c.peer.readAtLeast(10000, 1);
        FAIL();
    } catch (const ZOL_SocketTimeoutException& exception) {
        EXPECT_EQ(exception.getProcessedBytes(), 4196);
        EXPECT_EQ(exception.getClassName(), L"ZOL_TimeoutException");
        EXPECT_TRUE(raises("PXL9308E", "after 4196 bytes", [&] { exception.rethrow(); }));
    }
}

TEST(Socket, tellsThatThePeerHasGone) {
    // By default the signal ends the process.
    const auto handler = std::signal(SIGPIPE, SIG_DFL);
    Connection c;
    c.peer.writeAtLeast("0123456789", 5);
    c.peer.closeSocket();
    // Zero-filled, so the ten bytes received already form a string when the read for twenty fails.
    char buffer[20] = "";
    EXPECT_THROW(c.socket.readAtLeast(buffer, sizeof(buffer), 5), ZOL_InterruptedException);
    EXPECT_STREQ(buffer, "0123456789");
    // The first text makes the peer's system answer that nobody is there.
    try {
        // How many writes succeed before that answer arrives is not fixed, hence the loop.
        for (;;)
            c.socket.writeAtLeast("anybody there?", 5);
    } catch (const ZOL_ErrnoException& exception) {
        EXPECT_EQ(exception.getErrno().mNumber, EPIPE);
    }
    std::signal(SIGPIPE, handler);
}

TEST(Socket, stopsItsDirectionsOneByOne) {
    Connection c;
    EXPECT_TRUE(raises("PXL9206E", "CAN_READ, CAN_WRITE, or DUPLEX",
                       [&] { c.socket.stop(ZOL_Portal::CLOSED); }));
    c.socket.stop(ZOL_Portal::CAN_WRITE);
    EXPECT_EQ(c.socket.getState(), ZOL_Portal::CAN_READ);
    EXPECT_THROW(c.socket.writeAtLeast("too late", 5), ZOL_InterruptedException);
    c.peer.writeAtLeast("still open", 5);
    EXPECT_EQ(c.socket.readAtLeast(10, 5), "still open");
    // Stopping the last open direction also gives up the descriptor.
    c.socket.stop(ZOL_Portal::CAN_READ);
    EXPECT_EQ(c.socket.getState(), ZOL_Portal::CLOSED);
    EXPECT_EQ(c.socket.getSocket(), -1);
}

TEST(Socket, endsATransferWhenItIsClosed) {
    Connection c;
    c.peer.writeAtLeast("1", 5);
    std::thread reader([&] { EXPECT_THROW(c.socket.readAtLeast(2, 0), ZOL_InterruptedException); });
    // Nothing is left unread once the reader has taken its first byte, so the close meets a
    // transfer that has one byte of two.
    for (int unread = 1; unread > 0;)
        ASSERT_EQ(ioctl(c.socket.getSocket(), FIONREAD, &unread), 0);
    c.socket.closeSocket();
    reader.join();
    EXPECT_EQ(c.socket.getState(), ZOL_Portal::CLOSED);
}

}  // namespace
