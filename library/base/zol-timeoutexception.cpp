#include "library/base/zol-timeoutexception.h"

#include "library/base/zol-nlswrapper.h"

ZOL_PROTOTYPE(ZOL_TimeoutException, ZOL_MsgString());

ZOL_TimeoutException::ZOL_TimeoutException(const ZOL_CString& file, int line, LOGMODE logMode)
    : ZOL_Exception(logMode), mFile(file), mLine(line) {}

ZOL_TimeoutException::ZOL_TimeoutException(const ZOL_MsgString& message, LOGMODE logMode)
    : ZOL_Exception(message, logMode, TRACE_NONE) {}

ZOL_MsgString ZOL_TimeoutException::getMessage() const {
    ZOL_MsgString message = ZOL_Exception::getMessage();
    return message.isNull() ? ZOL_NlsWrapper_getMessage(9216, "HVT9216E", mFile.data(), mLine)
                            : message;
}

void ZOL_TimeoutException::writeFields(ZOL_Serialization&, unsigned int) const {}

void ZOL_TimeoutException::readFields(ZOL_Serialization&, unsigned int) {}

ZOL_InterruptedException::ZOL_InterruptedException(const ZOL_CString& file, int line,
                                                   LOGMODE logMode)
    : ZOL_Exception(logMode), mFile(file), mLine(line) {}

ZOL_InterruptedException::ZOL_InterruptedException(const ZOL_MsgString& message, LOGMODE logMode)
    : ZOL_Exception(message, logMode, TRACE_NONE) {}

ZOL_MsgString ZOL_InterruptedException::getMessage() const {
    ZOL_MsgString message = ZOL_Exception::getMessage();
    return message.isNull() ? ZOL_NlsWrapper_getMessage(9217, "HVT9217E", mFile.data(), mLine)
                            : message;
}
