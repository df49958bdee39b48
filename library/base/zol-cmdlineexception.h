// A command line that cannot be used: a wrong option of our own, or a shell command that failed.
// The latter keeps the command, its output and its return code.
//
// Command and output reach the log, the trace and other processes: a caller whose command holds a
// secret passes a masked text.
#pragma once

#include "library/base/zol-exception.h"

class ZOL_CmdlineException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_CmdlineException)
    static const ZOL_WString className;
    static constexpr unsigned int mSerializableVersion = 2;

    explicit ZOL_CmdlineException(const ZOL_MsgString& message);
    ZOL_CmdlineException(const ZOL_CString& command, int returnCode, const ZOL_CString& output,
                         const ZOL_CString& file, int line);
    ZOL_CmdlineException(const ZOL_MsgString& message, const ZOL_CString& command, int returnCode,
                         const ZOL_CString& output, const ZOL_CString& file, int line);
    ZOL_CmdlineException(const ZOL_CmdlineException& other);
    ZOL_CmdlineException& operator=(const ZOL_CmdlineException& other);

    ZOL_WString getClassName() const override;
    bool instanceOf(const ZOL_WString& name) const override;
    void serialize(ZOL_Serialization& stream) const override;
    void deserialize(ZOL_Serialization& stream) override;

    static ZOL_CmdlineException& cast(ZOL_Serializable& object);

private:
    bool mHasDetails = false;
    ZOL_CString mCommand;
    ZOL_CString mOutput;
    int mReturnCode = 0;
};
