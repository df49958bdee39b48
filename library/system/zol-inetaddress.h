// The addresses of a host and port, as the system's resolver finds them: the constructors resolve
// the name or raise ZOL_ErrnoException. The records keep the resolver's order, in which they are to
// be tried, and live as long as this object.
#pragma once

#include <netdb.h>

#include <memory>

#include "library/base/zol-concurrentobject.h"
#include "library/base/zol-cstring.h"
#include "library/base/zol-list.h"

class ZOL_InetAddress : public ZOL_ConcurrentObject {
public:
    // Addresses to listen on, or addresses to connect to.
    enum Mode : int { LISTEN = 0, CONNECT = 1 };

    // The IP version is 4, 6, or 0 for both. An empty host name stands for this host. Port 0 is no
    // port: all records have port 0 then.
    ZOL_InetAddress(int mode, int ipVersion, int port, ZOL_CString hostName);
    // The service is a port number or a name.
    ZOL_InetAddress(int mode, int ipVersion, ZOL_CString service, ZOL_CString hostName);

    ZOL_CString getHostName() const { return mHostName; }
    long getNumberOfRecords() const { return mRecords.entries(); }
    ZOL_UnsafeCollectionIterator<addrinfo*> peekAddressInfoList() const;

    // Replaces the name by its IPv4 address and returns that; without one the name stays.
    static ZOL_CString getIpAddressFromName(ZOL_CString& name);

protected:
    virtual void initialize(int mode, int ipVersion);
    virtual void fillInAddressInfo();

private:
    // Frees all records, given the first one.
    struct Release {
        void operator()(addrinfo* first) const;
    };

    ZOL_InetAddress(int mode, int ipVersion, const ZOL_CString& service, unsigned short port,
                    const ZOL_CString& hostName);
    ZOL_CString portOrService() const;

    ZOL_CString mService;
    unsigned short mPort;
    ZOL_CString mHostName;
    ZOL_CString mCanonicalName;
    int mProtocol = IPPROTO_TCP;
    int mSocketType = SOCK_STREAM;
    int mFamily = AF_UNSPEC;
    addrinfo mHints = {};
    ZOL_List<addrinfo*> mRecords;
    std::unique_ptr<addrinfo, Release> mFirstRecord;
};
