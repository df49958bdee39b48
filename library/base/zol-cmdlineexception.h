// A command line that cannot be used: a wrong option of our own, or a shell command that failed.
// The latter keeps the command, its output and its return code.
//
// Command and output reach the log, the trace and other processes: a caller whose command holds a
// secret passes a masked text.
#pragma once

#include "library/base/zol-exception.h"

class ZOL_CmdlineException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_CmdlineException)
    ZOL_SERIALIZABLE_RECORD(ZOL_CmdlineException, ZOL_Exception, L"ZOL_CmdlineException", 2)
    ZOL_SERIALIZABLE_CAST(ZOL_CmdlineException)

public:
    explicit ZOL_CmdlineException(const ZOL_MsgString& message);
    ZOL_CmdlineException(const ZOL_CString& command, int returnCode, const ZOL_CString& output,
                         const ZOL_CString& file, int line);
    ZOL_CmdlineException(const ZOL_MsgString& message, const ZOL_CString& command, int returnCode,
                         const ZOL_CString& output, const ZOL_CString& file, int line);
    ZOL_CmdlineException(const ZOL_CmdlineException& other);
    ZOL_REFUSE_ASSIGNMENT(ZOL_CmdlineException)

    // Otherwise it was our own command line.
    bool isFromShellCommand() const { return !mCommand.isNull(); }

private:
    // Command and output are both there.
    bool mHasDetails = false;
    ZOL_CString mCommand;
    ZOL_CString mOutput;
    int mReturnCode = 0;
};
