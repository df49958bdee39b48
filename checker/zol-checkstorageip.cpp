/*
 * Tries one connection to the storage system in collect and keeps the outcome in mIsReachable,
 * which validate turns into the result text. Without a successful collect the result is therefore
 * FAILED. A missing address or port raises out of collect, before a connection is tried.
 */
#include "checker/zol-checkstorageip.h"

#include <algorithm>
#include <climits>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-clientsocketfactory.h"
#include "library/system/zol-system.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-checkstorageip";

// The cap is applied as unsigned long, before the value becomes a long. With a 64-bit long, -1
// reads as 18446744073709551615 and is cut to 9223372036854775807 instead of turning negative.
long getTimeout() {
    const ZOL_CString value = ZOL_System::getenv("IPCHECKTIMEOUT");
    if (value.isNull())
        return 3000;
    // -1 reads as the largest number of all.
    return std::min<unsigned long>(ZOL_System::atoUINT64(value.data(), 10), LONG_MAX);
}

// Without the range test port 65616 would be cut to 80, which is 65616 - 65536.
void connect(int port, const ZOL_CString& address, long timeout) {
    // Addresses hold the low 16 bits of a port: another one could answer.
    if (port < 0 || port > USHRT_MAX)
        throw ZOL_IllegalParameterException(ZOL_System::toCString(port), "-p", SOURCE, __LINE__);
    ZOL_ClientSocketFactory().mConnect(port, address, timeout);
}

}  // namespace

ZOL_CheckStorageIP::ZOL_CheckStorageIP(ZOL_CheckerCmdline& params)
    : ZOL_Check(params), mAddress(params.getStorageIp()), mPort(params.getPort()) {}

void ZOL_CheckStorageIP::collect() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_CheckStorageIP::collect(" << mPort << "," << mAddress << ")");
    // Cleared first, so that a second collect that fails does not keep the success of an earlier
    // one.
    mIsReachable = false;
    // When both are missing, the message names -s.
    if (mAddress.isNull() || mPort == 0)
        throw ZOL_CmdlineException(
            ZOL_NlsWrapper_getMessage(364, "PARAMETER_MANDATORY", mAddress.isNull() ? "-s" : "-p"));
    const long timeout = getTimeout();
    ZOL_TRACE_VALUE(APPLICATION_MIN, timeout);
    try {
        connect(mPort, mAddress, timeout);
        mIsReachable = true;
    } catch (const ZOL_Exception& e) {
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(9085, "PREINSTALL_UNABLE_TO_CONNECT_TO_HOST_AND_PORT", mPort,
                                      mAddress.data(), e.getMessage().toAscii().data()));
    }
}

ZOL_CString ZOL_CheckStorageIP::validate() {
    return mIsReachable ? PASSED : FAILED;
}
