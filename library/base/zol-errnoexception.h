// Failed system calls and file operations.
#pragma once

#include "library/base/zol-exception.h"

// A system call failed. The message is looked up when it is asked for.
class ZOL_ErrnoException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_ErrnoException)
    // Whether the number is an errno value or a result of getaddrinfo.
    enum ErrorType : int { ERRNO_ERROR = 0, ADDRINFO_ERROR = 1 };

    struct ErrNumber {
        using ErrorType = ZOL_ErrnoException::ErrorType;

        ErrNumber(int number) : mNumber(number), mType(ERRNO_ERROR) {}
        ErrNumber(ErrorType type, int number) : mNumber(number), mType(type) {}

        int mNumber;
        ErrorType mType;
    };

    ZOL_ErrnoException(int errorNumber, const ZOL_CString& file, int line,
                       LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_ErrnoException(const char* file, int line, int errorNumber, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_ErrnoException(int code, ErrorType type, const ZOL_CString& file, int line,
                       LOGMODE = LOG_MESSAGE_ONLY);

    ZOL_MsgString getMessage() const override;
    ErrNumber getErrno() const { return mErrNumber; }
    // The system's text for the number, by either name.
    ZOL_WString init() const;
    ZOL_WString getErrnoText() const { return init(); }

private:
    ErrNumber mErrNumber;
    ZOL_CString mFile;
    int mLine;
};

// A file operation failed; the case selects the message.
class ZOL_FileIOException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_FileIOException)
    enum ErrorCase : int {
        RENAME_FAILED = 1,
        OPEN_FAILED = 2,
        WRITE_FAILED = 3,
        READ_FAILED = 4,
        OTHER_FAILURE = 5,
        RESOLVE_FAILED = 6
    };

    ZOL_FileIOException(const ZOL_CString& fileName, int errorNumber, ErrorCase errorCase,
                        LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_FileIOException(const ZOL_WString& fileName, const ZOL_ErrnoException& error,
                        ErrorCase errorCase, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_FileIOException(const ZOL_WString& fileName, const ZOL_MsgString& message,
                        ErrorCase errorCase, LOGMODE = LOG_MESSAGE_ONLY);
    ZOL_FileIOException(const ZOL_FileIOException&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_FileIOException)

private:
    void describe(const ZOL_CString& fileName, const ZOL_ErrnoException& error,
                  ErrorCase errorCase);
};
