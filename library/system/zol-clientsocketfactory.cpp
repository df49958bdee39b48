#include "library/system/zol-clientsocketfactory.h"

#include <sys/socket.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-sockettimeoutexception.h"
#include "library/system/zol-timelimit.h"

namespace {

constexpr char SOURCE[] = "zol-clientsocketfactory";

// A connect that found no free port at first leaves a socket that looks ready and has no error.
void requirePeer(int descriptor) {
    sockaddr_storage peer;
    socklen_t length = sizeof(peer);
    if (getpeername(descriptor, reinterpret_cast<sockaddr*>(&peer), &length) != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
}

void waitForConnection(ZOL_Socket& socket, const ZOL_TimeLimit& limit) {
    bool isReady = false;
    while (!isReady) {
        if (limit.hasPassed())
            throw ZOL_SocketTimeoutException(0, SOURCE, __LINE__);
        isReady = socket.isReady();
        const int socketError = socket.getError();
        if (socketError != 0) {
            ZOL_TRACE_VALUE(COMM_MIN, socketError);
            throw ZOL_ErrnoException(SOURCE, __LINE__, socketError);
        }
    }
    requirePeer(socket.getSocket());
}

}  // namespace

ZOL_CountedPointer<ZOL_Socket> ZOL_ClientSocketFactory::mConnect(ZOL_CString service,
                                                                 ZOL_CString host, long timeout) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    ZOL_TRACE(COMM_MIN, "ZOL_ClientSocketFactory::mConnect(" << service << ", " << host << ", "
                                                             << timeout << ")");
    mTargetAddress = new ZOL_InetAddress(ZOL_InetAddress::CONNECT, 0, service, host);
    return makeConnection(timeout);
}

ZOL_CountedPointer<ZOL_Socket> ZOL_ClientSocketFactory::mConnect(int port, ZOL_CString host,
                                                                 long timeout) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    ZOL_TRACE(COMM_MIN, "ZOL_ClientSocketFactory::mConnect(" << port << ", " << host << ", "
                                                             << timeout << ")");
    mTargetAddress = new ZOL_InetAddress(ZOL_InetAddress::CONNECT, 0, port, host);
    return makeConnection(timeout);
}

ZOL_CountedPointer<ZOL_Socket> ZOL_ClientSocketFactory::makeConnection(long timeout) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    ZOL_TRACE(COMM_MIN,
              "ZOL_ClientSocketFactory::makeConnection( targetAddress, " << timeout << ")");
    const ZOL_TimeLimit limit(timeout);
    long untried = mTargetAddress->getNumberOfRecords();
    ZOL_UnsafeCollectionIterator<addrinfo*> record = mTargetAddress->peekAddressInfoList();
    while (record()) {
        --untried;
        try {
            return connectTo(record.key(), limit);
        } catch (const ZOL_Exception& exception) {
            ZOL_TRACE(COMM_MIN | SYSCALL_MIN, "Unsuccessful connection request. Error information: "
                                                  << exception.getMessage().toAscii());
            if (untried == 0)
                exception.rethrow();
        }
    }
    return {};
}

ZOL_CountedPointer<ZOL_Socket> ZOL_ClientSocketFactory::connectTo(const addrinfo* record,
                                                                  const ZOL_TimeLimit& limit) {
    ZOL_OnlyPointer<ZOL_InetSocketAddr> address(new ZOL_InetSocketAddr("", "", record));
    ZOL_Descriptor descriptor(createSocket(address.peek()));
    ZOL_TRACE(COMM_MIN | SYSCALL_MIN, "connect( " << descriptor.get() << ", ... )");
    const int rc =
        ::connect(descriptor.get(), address->peekAddressInfo(), address->getSockAddrInfoLength());
    const int error = rc == 0 ? 0 : errno;
    ZOL_TRACE_VALUE(COMM_MIN, error);
    if (error != 0 && error != EINPROGRESS && error != EAGAIN)
        throw ZOL_ErrnoException(SOURCE, __LINE__, error);
    ZOL_CountedPointer<ZOL_Socket> socket(new ZOL_Socket(descriptor.release(), address.pop()));
    waitForConnection(*socket.peek(), limit);
    return socket;
}
