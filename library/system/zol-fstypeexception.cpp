/*
 * Adds a name and a file system type to an exception and carries both through serialization.
 */
#include "library/system/zol-fstypeexception.h"

#include "library/base/zol-serialization.h"

ZOL_PROTOTYPE(ZOL_FSTypeException, ZOL_MsgString());

ZOL_FSTypeException::ZOL_FSTypeException(const ZOL_CString& name, const ZOL_CString& fsType, int)
    : ZOL_Exception(LOG_WITH_STACKTRACE), mName(name), mFSType(fsType) {}

ZOL_FSTypeException::ZOL_FSTypeException(const ZOL_MsgString& message) : ZOL_Exception(message) {}

void ZOL_FSTypeException::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    if (version < 2)
        return;
    stream.pushString(mName);
    stream.pushString(mFSType);
}

void ZOL_FSTypeException::readFields(ZOL_Serialization& stream, unsigned int version) {
    // A record of version 1 holds neither field, so nothing may be taken from the stream.
    // Otherwise the order must match writeFields: name, then type.
    if (version < 2)
        return;
    mName = stream.popCString();
    mFSType = stream.popCString();
}
