/*
 * Turns failed system calls and file operations into messages. A ZOL_ErrnoException stores the
 * number, its type and the source position, and looks up the text when getMessage is called. A
 * ZOL_FileIOException builds its text at once: describe takes the system's text from a
 * ZOL_ErrnoException, picks the catalogue message by the case and stores the result as the
 * description.
 */
#include "library/base/zol-errnoexception.h"

#include <netdb.h>

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-string.h"

namespace {

constexpr char SOURCE[] = "zol-errnoexception";

}  // namespace

ZOL_ErrnoException::ZOL_ErrnoException(int code, ErrorType type, const ZOL_CString& file, int line,
                                       LOGMODE logMode)
    : ZOL_Exception(logMode), mErrNumber(type, code), mFile(file), mLine(line) {}

ZOL_ErrnoException::ZOL_ErrnoException(int errorNumber, const ZOL_CString& file, int line,
                                       LOGMODE logMode)
    : ZOL_ErrnoException(errorNumber, ERRNO_ERROR, file, line, logMode) {}

ZOL_ErrnoException::ZOL_ErrnoException(const char* file, int line, int errorNumber, LOGMODE logMode)
    : ZOL_ErrnoException(errorNumber, ERRNO_ERROR, file, line, logMode) {}

ZOL_WString ZOL_ErrnoException::init() const {
    // The type picks the table, since the same number means different things to errno and to
    // getaddrinfo.
    switch (mErrNumber.mType) {
        case ERRNO_ERROR:
            return ZOL_WString(zol_errno_text(mErrNumber.mNumber), ZOL_WString::ascii);
        case ADDRINFO_ERROR:
            return ZOL_WString(gai_strerror(mErrNumber.mNumber), ZOL_WString::ascii);
    }
    // Reached only with a type outside the two enumerators; the text then reports the number of
    // that type.
    return ZOL_NlsWrapper_getMessage(9219, "HVT9219E", static_cast<int>(mErrNumber.mType));
}

ZOL_MsgString ZOL_ErrnoException::getMessage() const {
    // A text that the base class already holds, such as one from setDescription, wins over the
    // lookup.
    ZOL_MsgString message = ZOL_Exception::getMessage();
    if (!message.isNull())
        return message;
    return ZOL_NlsWrapper_getMessage(9208, "HVT9208E", mErrNumber.mNumber, init().toAscii().data(),
                                     mFile.data(), mLine);
}

ZOL_FileIOException::ZOL_FileIOException(const ZOL_CString& fileName, int errorNumber,
                                         ErrorCase errorCase, LOGMODE logMode)
    : ZOL_Exception(ZOL_MsgString(), logMode) {
    // The position given here does not reach the message: describe takes only the number and the
    // system's text from this temporary.
    describe(fileName, ZOL_ErrnoException(errorNumber, SOURCE, __LINE__), errorCase);
}

ZOL_FileIOException::ZOL_FileIOException(const ZOL_WString& fileName,
                                         const ZOL_ErrnoException& error, ErrorCase errorCase,
                                         LOGMODE logMode)
    : ZOL_Exception(ZOL_MsgString(), logMode) {
    describe(fileName.toAscii(), error, errorCase);
}

// The message is taken as it stands; the file name and the case are ignored.
ZOL_FileIOException::ZOL_FileIOException(const ZOL_WString&, const ZOL_MsgString& message,
                                         ErrorCase, LOGMODE logMode)
    : ZOL_Exception(ZOL_MsgString(), logMode) {
    setDescription(message);
}

// Takes over the text alone: a file exception carries no message number.
void ZOL_FileIOException::describe(const ZOL_CString& fileName, const ZOL_ErrnoException& error,
                                   ErrorCase errorCase) {
    const char* name = fileName.data();
    const int number = error.getErrno().mNumber;
    // A named object keeps the characters alive for the data() calls below.
    const ZOL_CString text = error.getErrnoText().toAscii();
    switch (errorCase) {
        case RENAME_FAILED:
            return setDescription(
                ZOL_NlsWrapper_getMessage(4001, "HVT4001E", name, number, text.data()));
        case OPEN_FAILED:
            return setDescription(
                ZOL_NlsWrapper_getMessage(4008, "HVT4008E", name, number, text.data()));
        case WRITE_FAILED:
            return setDescription(
                ZOL_NlsWrapper_getMessage(4002, "HVT4002E", name, number, text.data()));
        case READ_FAILED:
            return setDescription(
                ZOL_NlsWrapper_getMessage(4007, "HVT4007E", name, number, text.data()));
        case RESOLVE_FAILED:
            return setDescription(
                ZOL_NlsWrapper_getMessage(4014, "HVT4014E", name, number, text.data()));
        // This message names the file alone; the number and the system's text are left out.
        case OTHER_FAILURE:
            return setDescription(ZOL_NlsWrapper_getMessage(4009, "HVT4009E", name));
    }
}
