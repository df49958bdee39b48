#include "library/system/zol-sockettimeoutexception.h"

#include "library/base/zol-nlswrapper.h"

ZOL_SocketTimeoutException::ZOL_SocketTimeoutException(int processedBytes, const ZOL_CString& file,
                                                       int line, LOGMODE logMode)
    : ZOL_TimeoutException(file, line, logMode), mProcessedBytes(processedBytes) {}

ZOL_MsgString ZOL_SocketTimeoutException::getMessage() const {
    if (!getPrivateDescription().isNull())
        return ZOL_TimeoutException::getMessage();
    return ZOL_NlsWrapper_getMessage(9308, "HVT9308E", mProcessedBytes, getFile().data(),
                                     getLine());
}
