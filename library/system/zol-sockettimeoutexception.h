// A connection or a transfer did not come to its end in time.
#pragma once

#include "library/base/zol-timeoutexception.h"

class ZOL_SocketTimeoutException : public ZOL_TimeoutException {
    ZOL_EXCEPTION_CLASS(ZOL_SocketTimeoutException)
    ZOL_SocketTimeoutException(int processedBytes, const ZOL_CString& file, int line,
                               LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_SocketTimeoutException(const ZOL_SocketTimeoutException&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_SocketTimeoutException)

    ZOL_MsgString getMessage() const override;

    // What had been transferred until then.
    int getProcessedBytes() const { return mProcessedBytes; }

private:
    int mProcessedBytes;
};
