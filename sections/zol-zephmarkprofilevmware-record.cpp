// The VMWARE section in streams.
#include "library/base/zol-streamedfields.h"
#include "sections/zol-zephmarkprofilevmware.h"

// The fields stand in the order in which the versions added them, and readFields() relies on
// exactly this order. A new one goes to the end under a new version. A stream of version 5, for
// example, ends with the disk keys.
void ZOL_ZephmarkProfileVmware::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    // Streams that only show the section hide it.
    stream.pushPassword(ZOL_WString(mPassword, ZOL_WString::ascii));
    ZOL_writeField<int>(stream, mIncludedVmInstanceUuids);
    if (version >= 2)
        ZOL_writeField<int>(stream, mSource2TargetInstanceUuids);
    if (version >= 3)
        ZOL_writeField(stream, static_cast<int>(mPostMountAction));
    if (version >= 4) {
        ZOL_writeField<int>(stream, mInstanceUuid2TargetName);
        ZOL_writeField<int>(stream, mInstanceUuid2TargetDatastore);
        ZOL_writeField<int>(stream, mInstanceUuid2TargetEsx);
    }
    if (version >= 5)
        ZOL_writeField<int>(stream, mInstanceUuid2DiskHwKey);
    if (version >= 6)
        ZOL_writeField<int>(stream, mInstanceUuidsToExcludeFromBackupMode);
    if (version >= 7)
        ZOL_writeField(stream, static_cast<int>(mPreUnmountAction));
    if (version >= 8) {
        ZOL_writeField<int>(stream, mStringList);
        ZOL_writeField<int>(stream, mDsUrl2wasAlreadyAttached);
    }
    if (version >= 9)
        ZOL_writeField<int>(stream, mDatastoreUrls);
}

// What the version lacks stays as it is. The texts by UUID are replaced; the other containers keep
// what they hold beside what is read.
void ZOL_ZephmarkProfileVmware::readFields(ZOL_Serialization& stream, unsigned int version) {
    // Takes only maps of texts. The disk keys, flags, sets and the list are read directly and so
    // are not cleared first.
    const auto replace = [&stream](Texts& texts) {
        texts.clear();
        ZOL_readField<int>(stream, texts);
    };
    mPassword = stream.popPassword().toAscii();
    replace(mIncludedVmInstanceUuids);
    if (version >= 2)
        replace(mSource2TargetInstanceUuids);
    if (version >= 3)
        mPostMountAction = static_cast<PostMountAction>(stream.popInt());
    if (version >= 4) {
        replace(mInstanceUuid2TargetName);
        replace(mInstanceUuid2TargetDatastore);
        replace(mInstanceUuid2TargetEsx);
    }
    if (version >= 5)
        ZOL_readField<int>(stream, mInstanceUuid2DiskHwKey);
    if (version >= 6)
        ZOL_readField<int>(stream, mInstanceUuidsToExcludeFromBackupMode);
    if (version >= 7)
        mPreUnmountAction = static_cast<PreUnmountAction>(stream.popInt());
    if (version >= 8) {
        // The list has to be read although the section makes no use of it, because the flags
        // behind it could not be found otherwise.
        ZOL_readField<int>(stream, mStringList);
        ZOL_readField<int>(stream, mDsUrl2wasAlreadyAttached);
    }
    if (version >= 9)
        ZOL_readField<int>(stream, mDatastoreUrls);
}
