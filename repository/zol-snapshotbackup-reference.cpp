#include "library/base/zol-streamedfields.h"
#include "profile/zol-multisegmentprofile.h"
#include "repository/zol-snapshotbackup.h"

namespace {

// What names of device class sections begin with. Records of the first two versions lack it.
ZOL_CString sectionPrefix() {
    return ZOL_ZephmarkProfileClient::K_DEVICE_TYPE +
           ZOL_MultiSegmentProfile::K_TYPE_INSTANCE_SEPARATOR;
}

ZOL_CString withoutPrefix(const ZOL_CString& name) {
    const ZOL_CString prefix = sectionPrefix();
    return name.index(prefix) == 0 ? name(prefix.length()) : name;
}

}  // namespace

ZOL_PROTOTYPE(ZOL_SnapshotBackup::BivaneReference, "", ZOL_CopyServicesTypes::TYPE_GENERIC, "", "",
              "");

ZOL_SnapshotBackup::BivaneReference::BivaneReference(const ZOL_CString& deviceName,
                                                     CopyServicesType type,
                                                     const ZOL_CString& instanceName,
                                                     const ZOL_CString& takeoverResistentHost,
                                                     const ZOL_CString& useWritableSnapshots)
    : mDeviceName(deviceName),
      mCopyServicesType(type),
      mInstanceName(instanceName),
      mTakeoverResistentHost(takeoverResistentHost),
      mUseWritableSnapshots(useWritableSnapshots) {}

void ZOL_SnapshotBackup::BivaneReference::writeFields(ZOL_Serialization& stream,
                                                      unsigned int version) const {
    ZOL_writeField(stream, version >= 3 ? mDeviceName : withoutPrefix(mDeviceName));
    stream.pushInt(mCopyServicesType);
    ZOL_writeField(stream, mInstanceName);
    ZOL_writeField(stream, mTakeoverResistentHost);
    if (version >= 4)
        ZOL_writeField(stream, mUseWritableSnapshots);
    if (version >= 5)
        stream.pushInt(mApplicationType);
    if (version >= 6)
        mCapabilities.serialize(stream);
}

void ZOL_SnapshotBackup::BivaneReference::readFields(ZOL_Serialization& stream,
                                                     unsigned int version) {
    mDeviceName = (version >= 3 ? ZOL_CString() : sectionPrefix()) + stream.popCString();
    mCopyServicesType = static_cast<CopyServicesType>(stream.popInt());
    ZOL_readField(stream, mInstanceName);
    ZOL_readField(stream, mTakeoverResistentHost);
    if (version >= 4)
        ZOL_readField(stream, mUseWritableSnapshots);
    else
        mUseWritableSnapshots = mCopyServicesType == ZOL_CopyServicesTypes::TYPE_QOR
                                    ? ZOL_Profile::V_NO
                                    : WRITABLE_SNAPS_UNDEFINED;
    mApplicationType = version >= 5 ? static_cast<ApplicationType>(stream.popInt())
                                    : ZOL_ZephmarkProfileClient::AUTO;
    if (version >= 6)
        mCapabilities.deserialize(stream);
}
