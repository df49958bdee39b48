// The failures that are told by their class and message alone. Callers distinguish them by catching
// them by class: getClassName reports "ZOL_Exception" for all of them.
#pragma once

#include "library/base/zol-exception.h"

// A position out of range, something that is not there, an operation that the object refuses.
class ZOL_IllegalAccessException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_IllegalAccessException)
    ZOL_IllegalAccessException();
    ZOL_IllegalAccessException(const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_IllegalAccessException(const ZOL_MsgString& message, LOGMODE = LOG_MESSAGE_ONLY);
};

// The object's state does not allow the operation; the text names the violated condition.
class ZOL_IllegalStateException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_IllegalStateException)
    ZOL_IllegalStateException();
    ZOL_IllegalStateException(const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_IllegalStateException(const ZOL_WString& text, const ZOL_CString& file, int line,
                              LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_IllegalStateException(const ZOL_MsgString& message, LOGMODE = LOG_MESSAGE_ONLY);
};

class ZOL_NullPointerException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_NullPointerException)
    ZOL_NullPointerException();
    ZOL_NullPointerException(const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_NullPointerException(const ZOL_MsgString& message, LOGMODE = LOG_MESSAGE_ONLY);
};

// A configuration value, section or description that is not there.
class ZOL_ResourceNotAvailableException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_ResourceNotAvailableException)
    ZOL_ResourceNotAvailableException();
    ZOL_ResourceNotAvailableException(const ZOL_CString& file, int line,
                                      LOGMODE = LOG_MESSAGE_ONLY);
};

class ZOL_UnknownException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_UnknownException)
    ZOL_UnknownException(const ZOL_WString& text, const ZOL_CString& file, int line,
                         LOGMODE = LOG_MESSAGE_ONLY);
};

// An object of the named class cannot be created or read back.
class ZOL_InstantiationException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_InstantiationException)
    ZOL_InstantiationException(const ZOL_WString& name, const ZOL_CString& file, int line,
                               LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_InstantiationException(const ZOL_InstantiationException&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_InstantiationException)

private:
    ZOL_WString mClassName;
};

// A value that the parameter does not accept, or an object of another class than the expected one.
class ZOL_IllegalParameterException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_IllegalParameterException)
    ZOL_IllegalParameterException(const ZOL_WString& value, const ZOL_WString& parameter,
                                  const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_IllegalParameterException(const ZOL_CString& value, const ZOL_CString& parameter,
                                  const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_IllegalParameterException(const ZOL_IllegalParameterException&) = default;
    virtual ZOL_IllegalParameterException& operator=(const ZOL_IllegalParameterException& other);

private:
    ZOL_CString mValue;
    ZOL_CString mParameter;
};

// A value that does not fit its target.
class ZOL_OverflowException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_OverflowException)
    ZOL_OverflowException(const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_OverflowException(const ZOL_OverflowException&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_OverflowException)
};

class ZOL_OutOfMemoryException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_OutOfMemoryException)
    ZOL_OutOfMemoryException();
    ZOL_OutOfMemoryException(const ZOL_CString& file, int line, LOGMODE = LOG_MESSAGE_ONLY);
};

// A program that is not in the search path.
class ZOL_BinaryNotFoundException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_BinaryNotFoundException)
    ZOL_BinaryNotFoundException(const ZOL_CString& program, const ZOL_CString& searchPath,
                                LOGMODE = LOG_MESSAGE_ONLY);
};
