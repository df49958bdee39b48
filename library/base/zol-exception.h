// The root of every exception of the system, thrown by value and caught by reference.
//
// An exception carries a catalogue message and the stack of the marks that were open where it was
// raised. A raise site picks the class that says what went wrong and passes its source file and
// line:
//
//     throw ZOL_IllegalAccessException(SOURCE, __LINE__);
//
// Every derived class contains ZOL_EXCEPTION_CLASS, so that copies keep their class. Most go by the
// class name of the root; one that is to be read back as itself adds ZOL_SERIALIZABLE_RECORD.
#pragma once

#include "library/base/zol-msgstring.h"
#include "library/base/zol-serializable.h"

class ZOL_Exception : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_Exception, ZOL_Serializable, L"ZOL_Exception", 1)

public:
    // Whether getMessage appends the stack trace.
    enum LOGMODE : int { LOG_MESSAGE_ONLY = 0, LOG_WITH_STACKTRACE = 1 };
    // What the constructor writes into the trace.
    enum TRACEMODE : int { TRACE_NONE = 0, TRACE_STACKTRACE = 1, TRACE_TEXT = 2, TRACE_ALL = 3 };

    explicit ZOL_Exception(LOGMODE logMode);
    ZOL_Exception(const ZOL_CString& file, int line, LOGMODE logMode = LOG_MESSAGE_ONLY,
                  TRACEMODE traceMode = TRACE_ALL);
    ZOL_Exception(const ZOL_MsgString& message, LOGMODE logMode = LOG_MESSAGE_ONLY,
                  TRACEMODE traceMode = TRACE_ALL);
    ZOL_Exception(const ZOL_Exception& other) = default;
    ZOL_Exception& operator=(const ZOL_Exception& other) = default;

    // The text for the user.
    virtual ZOL_MsgString getMessage() const;
    // Throws a copy of the same class.
    [[noreturn]] virtual void rethrow() const;

    ZOL_MsgString getPrivateDescription() const;
    void setDescription(const ZOL_WString& description) { mDescription = description; }
    ZOL_WString getStackTrace() const;
    void setStackTrace(const ZOL_WString& stackTrace) { mStackTrace = stackTrace.toAscii(); }

private:
    void takeStackTrace(TRACEMODE traceMode);
    void takeMessage(const ZOL_MsgString& message, TRACEMODE traceMode);

    ZOL_CString mStackTrace;
    ZOL_WString mDescription;
    LOGMODE mLogMode = LOG_MESSAGE_ONLY;
    int mMessageId = -1;
    ZOL_MsgContext* mpMsgContext = nullptr;
};

#define ZOL_EXCEPTION_CLASS(Class)               \
public:                                          \
    Class* clone() const override {              \
        return new Class(*this);                 \
    }                                            \
    [[noreturn]] void rethrow() const override { \
        throw Class(*this);                      \
    }
