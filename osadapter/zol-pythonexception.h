// What goes wrong in the embedded Python runtime: its own exceptions, and objects of another type
// than the one that is needed.
#pragma once

#include "library/base/zol-exceptionfamily.h"

class ZOL_PythonObj;

// An exception that Python code raised. To pass one on as it is, write "throw;": a clone and what
// rethrow throws are plain ZOL_Exceptions.
class ZOL_PythonException : public ZOL_Exception {
public:
    static constexpr wchar_t className[] = L"ZOL_PythonException";

    // The message is the whole text; type, value and traceback are its parts, as far as they exist.
    ZOL_PythonException(const ZOL_MsgString& message, const ZOL_CString& type,
                        const ZOL_CString& value, const ZOL_CString& traceback,
                        LOGMODE logMode = LOG_MESSAGE_ONLY, TRACEMODE traceMode = TRACE_ALL);

    // The text of the exception's class, in which callers look for its name.
    ZOL_CString getType() const { return mType; }
    // What it says, without class and traceback.
    ZOL_CString getValue() const { return mValue; }
    // The text of the exception that is pending in the runtime, which then forgets it.
    static ZOL_MsgString getPythonErrorMessage();

    ZOL_WString getClassName() const override { return className; }
    bool instanceOf(const ZOL_WString& name) const override {
        return name == className || ZOL_Exception::instanceOf(name);
    }

private:
    ZOL_CString mType;
    ZOL_CString mValue;
    ZOL_CString mTraceback;
};

// Whether the host has given no answer, rather than one that is a failure: a missing disk is a
// fact, a tool that does not work tells nothing of the storage.
bool ZOL_isUnanswered(const ZOL_Exception& failure);

// The message of any failure as a log shows it. Python's class and traceback are left to the trace,
// which has them already.
ZOL_MsgString ZOL_messageForUsers(const ZOL_Exception& failure);

class ZOL_IllegalPythonParameterException : public ZOL_IllegalParameterException {
public:
    // The object is the refused one's type, the name that of the handle class which refused it.
    ZOL_IllegalPythonParameterException(const ZOL_PythonObj& object, const ZOL_WString& name,
                                        const ZOL_CString& file, int line,
                                        LOGMODE logMode = LOG_MESSAGE_ONLY);
};
