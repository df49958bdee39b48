#include "library/system/zol-socketfactory.h"

#include <fcntl.h>
#include <sys/socket.h>

#include <cerrno>
#include <cstdlib>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-socketaddr.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-socketfactory";
constexpr char SOCKET_FLAGS[] = "ORBY_SOCKETFLAGS";

}  // namespace

ZOL_SocketFactory::ZOL_SocketFactory() : mSocketFlagsGiven(ZOL_System::hasenv(SOCKET_FLAGS)) {
    if (mSocketFlagsGiven)
        mSocketFlags = std::atoi(ZOL_System::getenv(SOCKET_FLAGS).data());
}

int ZOL_SocketFactory::createSocket(ZOL_SocketAddr* address) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    const int family = address->getAddressFamily();
    const int type = address->getSocketType();
    ZOL_TRACE(COMM_MIN | SYSCALL_MAX, "socket( " << family << ", " << type << ", 0 )");
    ZOL_Descriptor socket(::socket(family, type | SOCK_CLOEXEC, 0));
    if (!socket.isValid())
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
    ZOL_TRACE(COMM_MIN | SYSCALL_MIN,
              "socket( " << family << ", " << type << ", 0 ): " << socket.get());
    makeNonblocking(socket.get());
    return socket.release();
}

void ZOL_SocketFactory::makeNonblocking(int descriptor) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    ZOL_TRACE(COMM_MAX, "Parameters: " << descriptor);
    int flags = mSocketFlags;
    if (!mSocketFlagsGiven) {
        flags = fcntl(descriptor, F_GETFL);
        if (flags == -1)
            throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
        flags |= O_NONBLOCK;
    }
    ZOL_TRACE(COMM_MAX | SYSCALL_MIN, "fcntl( " << descriptor << ", F_SETFL, " << flags << ")");
    if (fcntl(descriptor, F_SETFL, flags) == -1)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
}
