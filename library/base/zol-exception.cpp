/*
 * Builds the root exception from the stack of open marks and a message with its id and context.
 * The constructors that take a position or a message run takeStackTrace before takeMessage, so
 * that their trace output stands between an "entering" and a "leaving" line. getMessage puts the
 * parts together again when asked.
 */
#include "library/base/zol-exception.h"

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-serialization.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-exception";

}  // namespace

ZOL_PROTOTYPE(ZOL_Exception, ZOL_MsgString());

ZOL_Exception::ZOL_Exception(LOGMODE logMode) : mLogMode(logMode) {
    // The mark is still open when the stack is taken, so the stack includes this constructor.
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    mStackTrace = ZOL_StackTraceMark::getStackTrace();
}

// The other constructors open no mark: the stack ends with the function that raises.
ZOL_Exception::ZOL_Exception(const ZOL_CString& file, int line, LOGMODE logMode,
                             TRACEMODE traceMode)
    : mLogMode(logMode) {
    takeStackTrace(traceMode);
    takeMessage(ZOL_NlsWrapper_getMessage(9200, "HVT9200E", file.data(), line), traceMode);
    // Drops the context that takeMessage has just stored, so getPrivateDescription rebuilds this
    // message without one.
    mpMsgContext = nullptr;
}

ZOL_Exception::ZOL_Exception(const ZOL_MsgString& message, LOGMODE logMode, TRACEMODE traceMode)
    : mLogMode(logMode) {
    takeStackTrace(traceMode);
    takeMessage(message, traceMode);
}

void ZOL_Exception::takeStackTrace(TRACEMODE traceMode) {
    if (traceMode != TRACE_NONE)
        ZOL_TRACE(ALL, "entering ZOL_Exception");
    mStackTrace = ZOL_StackTraceMark::getStackTrace();
    // The modes are bits: TRACE_TEXT (2) & TRACE_STACKTRACE (1) is 0, so the stack is then stored
    // but not traced.
    if (traceMode & TRACE_STACKTRACE)
        ZOL_TRACE(ALL, "stackTrace.data()=" << mStackTrace);
}

void ZOL_Exception::takeMessage(const ZOL_MsgString& message, TRACEMODE traceMode) {
    mDescription = message;
    if (traceMode & TRACE_TEXT)
        ZOL_TRACE(ALL, "ZOL_CSTR(text_)=" << mDescription.toAscii());
    mMessageId = message.getMessageId();
    mpMsgContext = message.getContextWithinOneProcess();
    if (traceMode != TRACE_NONE)
        ZOL_TRACE(ALL, "leaving ZOL_Exception");
}

ZOL_MsgString ZOL_Exception::getMessage() const {
    if (mLogMode == LOG_WITH_STACKTRACE)
        return getPrivateDescription() + L"\n" + getStackTrace();
    return getPrivateDescription();
}

ZOL_MsgString ZOL_Exception::getPrivateDescription() const {
    // Uses the current description, so a text from setDescription appears under the id of the
    // first message.
    return ZOL_MsgString(mMessageId, mDescription, mpMsgContext);
}

ZOL_WString ZOL_Exception::getStackTrace() const {
    return ZOL_WString(mStackTrace, ZOL_WString::ascii);
}

void ZOL_Exception::rethrow() const {
    // Copies as the root class; a derived class needs the override from ZOL_EXCEPTION_CLASS, or
    // its own part would be cut off.
    throw ZOL_Exception(*this);
}

void ZOL_Exception::writeFields(ZOL_Serialization& stream, unsigned int) const {
    // readFields must pop in this same order. Id, context and stack trace are not written, so only
    // text and log mode survive the trip.
    stream.pushString(mDescription);
    stream.pushInt(mLogMode);
}

void ZOL_Exception::readFields(ZOL_Serialization& stream, unsigned int) {
    mDescription = stream.popString();
    mLogMode = static_cast<LOGMODE>(stream.popInt());
}
