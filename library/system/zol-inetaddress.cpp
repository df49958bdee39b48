/*
 * Resolves a host and a port or service into a chain of address records. Both public constructors
 * lead to the private one, which runs initialize to build the hints and then fillInAddressInfo,
 * which passes them to getaddrinfo; so the order matters. mFirstRecord owns the chain, while
 * mRecords lists bare pointers into it for peekAddressInfoList. getIpAddressFromName stands apart:
 * it needs no object, and a failed lookup shows only in the trace and in the unchanged name.
 */
#include "library/system/zol-inetaddress.h"

#include <arpa/inet.h>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-inetaddress";

// An argument of the resolver; it takes null for one that is not given.
const char* orNull(const ZOL_CString& argument) {
    return argument.isNull() ? nullptr : argument.data();
}

const char* orNoInfo(const ZOL_CString& argument) {
    return argument.isNull() ? "no_info" : argument.data();
}

void traceRecord(const addrinfo* result) {
    constexpr unsigned int FLAG = COMM_MAX | SYSCALL_MAX;
    ZOL_TRACE_VALUE(FLAG, result->ai_flags);
    ZOL_TRACE_VALUE(FLAG, result->ai_family);
    ZOL_TRACE_VALUE(FLAG, result->ai_socktype);
    ZOL_TRACE_VALUE(FLAG, result->ai_protocol);
    ZOL_TRACE(FLAG, "result->ai-addr:\n"
                        << ZOL_System::hexdump(reinterpret_cast<const char*>(result->ai_addr),
                                               result->ai_addrlen, true));
}

}  // namespace

void ZOL_InetAddress::Release::operator()(addrinfo* first) const {
    ZOL_TRACE(SYSCALL_MIN, "freeaddrinfo( " << first << " )");
    freeaddrinfo(first);
}

ZOL_InetAddress::ZOL_InetAddress(int mode, int ipVersion, int port, ZOL_CString hostName)
    : ZOL_InetAddress(mode, ipVersion, ZOL_CString(), port, hostName) {}

ZOL_InetAddress::ZOL_InetAddress(int mode, int ipVersion, ZOL_CString service, ZOL_CString hostName)
    : ZOL_InetAddress(mode, ipVersion, service, 0, hostName) {}

ZOL_InetAddress::ZOL_InetAddress(int mode, int ipVersion, const ZOL_CString& service,
                                 unsigned short port, const ZOL_CString& hostName)
    : mService(service), mPort(port), mHostName(hostName) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    ZOL_TRACE(COMM_MAX, "Parameters: " << mode << ", " << ipVersion << ", " << portOrService()
                                       << ", " << mHostName);
    ZOL_InetAddress::initialize(mode, ipVersion);
    ZOL_InetAddress::fillInAddressInfo();
}

// A port wins over the service: 8080 gives "8080", 0 gives the service as it is. If that is null
// too, the resolver is given no service.
ZOL_CString ZOL_InetAddress::portOrService() const {
    return mPort != 0 ? ZOL_System::toCString(mPort) : mService;
}

void ZOL_InetAddress::initialize(int mode, int ipVersion) {
    // 0 passes all three tests and leaves mFamily at AF_UNSPEC, which lets records of both
    // versions come back.
    if (ipVersion == 4)
        mFamily = AF_INET;
    else if (ipVersion == 6)
        mFamily = AF_INET6;
    else if (ipVersion != 0)
        throw ZOL_IllegalParameterException(ZOL_System::toCString(ipVersion), "IP Version", SOURCE,
                                            __LINE__);
    mHints = {};
    mHints.ai_family = mFamily;
    // Without a socket type getaddrinfo could give several records for one address, one for each
    // type.
    mHints.ai_socktype = mSocketType;
    mHints.ai_protocol = mProtocol;
    mHints.ai_flags = AI_ADDRCONFIG;
    // AI_PASSIVE turns a null host into the wildcard address for bind. getaddrinfo refuses
    // AI_CANONNAME when there is no host, hence the test.
    if (mode == LISTEN)
        mHints.ai_flags |= AI_PASSIVE;
    else if (!mHostName.isNull())
        mHints.ai_flags |= AI_CANONNAME;
}

void ZOL_InetAddress::fillInAddressInfo() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MAX);
    const ZOL_CString portService = portOrService();
    ZOL_TRACE_VALUE(COMM_MAX, mHints.ai_flags);
    ZOL_TRACE_VALUE(COMM_MAX, mHints.ai_family);
    ZOL_TRACE_VALUE(COMM_MAX, mHints.ai_socktype);
    ZOL_TRACE_VALUE(COMM_MAX, mHints.ai_protocol);
    ZOL_TRACE_VALUE(COMM_MAX, mHints.ai_addrlen);
    ZOL_TRACE_VALUE(COMM_MAX, portService.data());
    ZOL_TRACE_VALUE(COMM_MAX, getHostName().data());

    ZOL_TRACE(COMM_MIN | SYSCALL_MIN,
              "getaddrinfo( " << orNoInfo(mHostName) << ", " << orNoInfo(portService) << ", ...)");
    addrinfo* first = nullptr;
    const int rc = getaddrinfo(orNull(mHostName), orNull(portService), &mHints, &first);
    ZOL_TRACE(COMM_MIN | SYSCALL_MIN, "Result from getaddrinfo: " << rc);
    // The result is an EAI_ code and not an errno, so the exception is raised with ADDRINFO_ERROR.
    if (rc != 0)
        throw ZOL_ErrnoException(rc, ZOL_ErrnoException::ADDRINFO_ERROR, SOURCE, __LINE__);

    // Taken over before anything below can throw, so that the chain is freed in that case too.
    mFirstRecord.reset(first);
    // getaddrinfo puts the canonical name into the first record alone, and only when AI_CANONNAME
    // asked for it.
    mCanonicalName = first->ai_canonname;
    for (addrinfo* record = first; record; record = record->ai_next) {
        traceRecord(record);
        mRecords.append(record);
    }
    ZOL_TRACE(COMM_MAX | SYSCALL_MAX, "result->ai_canonname=" << mCanonicalName);
}

ZOL_UnsafeCollectionIterator<addrinfo*> ZOL_InetAddress::peekAddressInfoList() const {
    return ZOL_UnsafeCollectionIterator<addrinfo*>(mRecords);
}

ZOL_CString ZOL_InetAddress::getIpAddressFromName(ZOL_CString& name) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    addrinfo hints = {};
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* first = nullptr;
    const int rc = getaddrinfo(name.data(), nullptr, &hints, &first);
    if (rc != 0) {
        ZOL_TRACE(APPLICATION_MIN, "Failed to get IP address. Error " << rc);
        return name;
    }
    // Frees the chain on every way out from here; after a failed call there is none to free.
    const std::unique_ptr<addrinfo, Release> records(first);
    if (first->ai_family == AF_INET) {
        // 16 bytes: four numbers of up to three digits, three dots and the null byte.
        char text[INET_ADDRSTRLEN];
        const auto* address = reinterpret_cast<const sockaddr_in*>(first->ai_addr);
        // Of several addresses only the first is used; the caller's own string is overwritten with
        // it.
        name = inet_ntop(AF_INET, &address->sin_addr, text, sizeof(text));
    } else {
        ZOL_TRACE(APPLICATION_MIN, "Address is not of family AF_INET (Actual family: "
                                       << first->ai_family << "). Skipping translation.");
    }
    return name;
}
