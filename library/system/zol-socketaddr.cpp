#include "library/system/zol-socketaddr.h"

#include <arpa/inet.h>

#include <cstring>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-socketaddr";

}  // namespace

ZOL_SocketAddr::ZOL_SocketAddr(const addrinfo* record)
    : mProtocol(record->ai_protocol),
      mSocketType(record->ai_socktype),
      mAddressFamily(record->ai_family),
      mFlags(record->ai_flags) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    copyAddress(record->ai_addr, record->ai_addrlen);
    ZOL_TRACE_VALUE(COMM_MAX, mProtocol);
    ZOL_TRACE_VALUE(COMM_MIN, mSocketType);
    ZOL_TRACE_VALUE(COMM_MAX, mAddressFamily);
    ZOL_TRACE_VALUE(COMM_MAX, mFlags);
}

ZOL_SocketAddr::ZOL_SocketAddr(const sockaddr_storage* address, unsigned int length) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN);
    copyAddress(address, length);
    mAddressFamily = mAddress.ss_family;
    ZOL_TRACE_VALUE(COMM_MAX, mAddressFamily);
}

void ZOL_SocketAddr::copyAddress(const void* address, unsigned int length) {
    if (length > sizeof(mAddress))
        throw ZOL_OverflowException(SOURCE, __LINE__);
    std::memcpy(&mAddress, address, length);
    mLength = length;
    ZOL_TRACE(COMM_MAX, "Contents of sockaddr: " << ZOL_System::hexdump(
                            reinterpret_cast<const char*>(&mAddress), mLength, true));
}

bool ZOL_SocketAddr::isValidIPAddress(ZOL_CString text) {
    in6_addr address;
    return inet_pton(AF_INET, text.data(), &address) == 1 ||
           inet_pton(AF_INET6, text.data(), &address) == 1;
}
