#include "library/base/zol-cmdlineexception.h"

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-serialization.h"

ZOL_PROTOTYPE(ZOL_CmdlineException, ZOL_MsgString());

ZOL_CmdlineException::ZOL_CmdlineException(const ZOL_MsgString& message) : ZOL_Exception(message) {}

ZOL_CmdlineException::ZOL_CmdlineException(const ZOL_CString& command, int returnCode,
                                           const ZOL_CString& output, const ZOL_CString& file,
                                           int line)
    : ZOL_CmdlineException(ZOL_NlsWrapper_getMessage(9199, "HVT9199E", command.data(), returnCode,
                                                     output.data(), file.data(), line),
                           command, returnCode, output, file, line) {}

ZOL_CmdlineException::ZOL_CmdlineException(const ZOL_MsgString& message, const ZOL_CString& command,
                                           int returnCode, const ZOL_CString& output,
                                           const ZOL_CString&, int)
    : ZOL_Exception(message),
      mHasDetails(!command.isNull() && !output.isNull()),
      mCommand(command),
      mOutput(output),
      mReturnCode(returnCode) {}

// A copy shows the stack of the place where it was made.
ZOL_CmdlineException::ZOL_CmdlineException(const ZOL_CmdlineException& other)
    : ZOL_Exception(other.getMessage()),
      mHasDetails(other.mHasDetails),
      mCommand(other.mCommand),
      mOutput(other.mOutput),
      mReturnCode(other.mReturnCode) {}

void ZOL_CmdlineException::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    if (version < 2)
        return;
    stream.pushInt(mHasDetails);
    stream.pushString(mCommand);
    stream.pushString(mOutput);
    stream.pushInt(mReturnCode);
}

void ZOL_CmdlineException::readFields(ZOL_Serialization& stream, unsigned int version) {
    mHasDetails = false;
    mReturnCode = 0;
    if (version < 2)
        return;
    mHasDetails = stream.popInt() == 1;
    mCommand = stream.popCString();
    mOutput = stream.popCString();
    mReturnCode = stream.popInt();
}
