// Waits that ended without their event.
#pragma once

#include "library/base/zol-exception.h"

class ZOL_TimeoutException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_TimeoutException)
    ZOL_SERIALIZABLE_RECORD(ZOL_TimeoutException, ZOL_Exception, L"ZOL_TimeoutException", 1)

public:
    ZOL_TimeoutException(const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_TimeoutException(const ZOL_MsgString& message, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_TimeoutException(const ZOL_TimeoutException&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_TimeoutException)

    ZOL_MsgString getMessage() const override;

    ZOL_CString getFile() const { return mFile; }
    int getLine() const { return mLine; }

private:
    ZOL_CString mFile;
    int mLine = 0;
};

class ZOL_InterruptedException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_InterruptedException)
    ZOL_InterruptedException(const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_InterruptedException(const ZOL_MsgString& message, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_InterruptedException(const ZOL_InterruptedException&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_InterruptedException)

    ZOL_MsgString getMessage() const override;

private:
    ZOL_CString mFile;
    int mLine = 0;
};
