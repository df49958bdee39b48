/*
 * Defines the constructors of exception classes that differ mainly in class and message. Most
 * fetch a catalogue message, fill in their values and pass the result to ZOL_Exception, which
 * takes the stack trace and writes the trace lines. Three macros generate the uniform
 * constructors: from a source position, from nothing, or from a ready message. The last two kinds
 * do not ask the catalogue.
 */
#include "library/base/zol-exceptionfamily.h"

#include "library/base/zol-nlswrapper.h"

namespace {

constexpr char SOURCE[] = "zol-exceptionfamily";

}  // namespace

// Classes whose message tells the place in the program and nothing else.
#define RAISED_AT(Class, number, key)                                \
    Class::Class(const ZOL_CString& file, int line, LOGMODE logMode) \
        : ZOL_Exception(ZOL_NlsWrapper_getMessage(number, key, file.data(), line), logMode) {}

RAISED_AT(ZOL_IllegalAccessException, 9201, "HVT9201E")
RAISED_AT(ZOL_IllegalStateException, 9202, "HVT9202E")
RAISED_AT(ZOL_NullPointerException, 9203, "HVT9203E")
RAISED_AT(ZOL_ResourceNotAvailableException, 9203, "HVT9203E")
RAISED_AT(ZOL_OverflowException, 9207, "HVT9207E")
RAISED_AT(ZOL_OutOfMemoryException, 9213, "HVT9213E")

// Without a message the stack trace is all there is to show.
#define WITHOUT_MESSAGE(Class) \
    Class::Class() : ZOL_Exception(LOG_WITH_STACKTRACE) {}

WITHOUT_MESSAGE(ZOL_IllegalAccessException)
WITHOUT_MESSAGE(ZOL_IllegalStateException)
WITHOUT_MESSAGE(ZOL_NullPointerException)
WITHOUT_MESSAGE(ZOL_ResourceNotAvailableException)
WITHOUT_MESSAGE(ZOL_OutOfMemoryException)

#define WITH_MESSAGE(Class) \
    Class::Class(const ZOL_MsgString& message, LOGMODE logMode) : ZOL_Exception(message, logMode) {}

WITH_MESSAGE(ZOL_IllegalAccessException)
WITH_MESSAGE(ZOL_IllegalStateException)
WITH_MESSAGE(ZOL_NullPointerException)

ZOL_IllegalStateException::ZOL_IllegalStateException(const ZOL_WString& text,
                                                     const ZOL_CString& file, int line,
                                                     LOGMODE logMode)
    : ZOL_Exception(
          ZOL_NlsWrapper_getMessage(9211, "HVT9211E", file.data(), line, text.toAscii().data()),
          logMode) {}

// The narrow copy from toAscii is a temporary that lives until the base class has been built, so
// its data() pointer holds during the lookup.
ZOL_UnknownException::ZOL_UnknownException(const ZOL_WString& text, const ZOL_CString& file,
                                           int line, LOGMODE logMode)
    : ZOL_Exception(
          ZOL_NlsWrapper_getMessage(9204, "HVT9204E", file.data(), line, text.toAscii().data()),
          logMode) {}

// The class name comes before file and line here, unlike the text in HVT9204E, which follows them;
// keep the order of the values when changing the call.
ZOL_InstantiationException::ZOL_InstantiationException(const ZOL_WString& name,
                                                       const ZOL_CString& file, int line,
                                                       LOGMODE logMode)
    : ZOL_Exception(
          ZOL_NlsWrapper_getMessage(9205, "HVT9205E", name.toAscii().data(), file.data(), line),
          logMode),
      mClassName(name) {}

// Value and parameter go into the message and are also kept as members. The base class is built
// before the members, so the message has to use the arguments.
ZOL_IllegalParameterException::ZOL_IllegalParameterException(const ZOL_CString& value,
                                                             const ZOL_CString& parameter,
                                                             const ZOL_CString& file, int line,
                                                             LOGMODE logMode)
    : ZOL_Exception(ZOL_NlsWrapper_getMessage(9206, "HVT9206E", value.data(), parameter.data(),
                                              file.data(), line),
                    logMode),
      mValue(value),
      mParameter(parameter) {}

// Narrows both texts and delegates, so wide and narrow callers get the same message and members.
ZOL_IllegalParameterException::ZOL_IllegalParameterException(const ZOL_WString& value,
                                                             const ZOL_WString& parameter,
                                                             const ZOL_CString& file, int line,
                                                             LOGMODE logMode)
    : ZOL_IllegalParameterException(value.toAscii(), parameter.toAscii(), file, line, logMode) {}

// Assigning an object to itself does nothing; assigning from another one throws, so no assignment
// changes the value, the parameter or the message. Copy construction stays available, which
// throwing by value needs.
ZOL_IllegalParameterException& ZOL_IllegalParameterException::operator=(
    const ZOL_IllegalParameterException& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

// Takes no source position: the message names the program and the search path, and only the stack
// trace hints at where it was raised.
ZOL_BinaryNotFoundException::ZOL_BinaryNotFoundException(const ZOL_CString& program,
                                                         const ZOL_CString& searchPath,
                                                         LOGMODE logMode)
    : ZOL_Exception(
          ZOL_NlsWrapper_getMessage(6568, "BINARY_NOT_FOUND", program.data(), searchPath.data()),
          logMode) {}
