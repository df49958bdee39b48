// Waits that ended without their event.
#pragma once

#include "library/base/zol-exception.h"

class ZOL_TimeoutException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_TimeoutException)
    static const ZOL_WString className;
    static constexpr unsigned int mSerializableVersion = 1;

    ZOL_TimeoutException(const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_TimeoutException(const ZOL_MsgString& message, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_TimeoutException(const ZOL_TimeoutException&) = default;
    ZOL_TimeoutException& operator=(const ZOL_TimeoutException& other);

    ZOL_WString getClassName() const override;
    bool instanceOf(const ZOL_WString& name) const override;
    void serialize(ZOL_Serialization& stream) const override;
    void deserialize(ZOL_Serialization& stream) override;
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
    ZOL_InterruptedException& operator=(const ZOL_InterruptedException& other);

    ZOL_MsgString getMessage() const override;

private:
    ZOL_CString mFile;
    int mLine = 0;
};
