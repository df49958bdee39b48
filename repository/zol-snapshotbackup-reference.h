// Part of zol-snapshotbackup.h.
#pragma once

#include "repository/zol-snapshotbackup.h"
#include "repository/zol-storagedevicecapabilities.h"

// The device on which snapshots were made, as its profile described it then.
class ZOL_SnapshotBackup::BivaneReference : public ZOL_Serializable {
    ZOL_SERIALIZABLE(BivaneReference, ZOL_Serializable, L"ZOL_SnapshotBackup::BivaneReference", 6)

public:
    using ApplicationType = ZOL_ZephmarkProfileClient::ApplicationType;
    using CopyServicesType = ZOL_CopyServicesTypes::CopyServicesType;

    static constexpr const char* WRITABLE_SNAPS_UNDEFINED = "WRITABLE_SNAPS_UNDEFINED";

    // The device name is that of its section, "DEVICE_CLASS:STANDARD". The host is one whose name
    // stays when a cluster moves the database. Writable snapshots: YES, NO or the text above.
    BivaneReference(const ZOL_CString& deviceName, CopyServicesType type,
                    const ZOL_CString& instanceName, const ZOL_CString& takeoverResistentHost,
                    const ZOL_CString& useWritableSnapshots);

    ZOL_CString getDeviceName() const { return mDeviceName; }
    CopyServicesType getCopyServicesType() const { return mCopyServicesType; }
    ZOL_CString getInstanceName() const { return mInstanceName; }
    ZOL_CString getTakeoverResistentHostAtBackup() const { return mTakeoverResistentHost; }
    ZOL_CString getUseWritableSnapshots() const { return mUseWritableSnapshots; }
    ApplicationType getApplicationType() const { return mApplicationType; }
    void setApplicationType(ApplicationType type) { mApplicationType = type; }
    ZOL_StorageDeviceCapabilities* peekDeviceCapabilities() { return &mCapabilities; }
    void setDeviceCapabilities(const ZOL_StorageDeviceCapabilities::Capabilities& capabilities) {
        mCapabilities.setCapabilities(capabilities);
    }

private:
    ZOL_CString mDeviceName;
    CopyServicesType mCopyServicesType;
    ZOL_CString mInstanceName;
    ZOL_CString mTakeoverResistentHost;
    ZOL_CString mUseWritableSnapshots;
    ZOL_StorageDeviceCapabilities mCapabilities;
    ApplicationType mApplicationType = ZOL_ZephmarkProfileClient::AUTO;
};
