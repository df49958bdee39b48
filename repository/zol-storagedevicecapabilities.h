// What a storage device says about itself: texts for each of the keys below, and for others that
// its adapter knows.
#pragma once

#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/base/zol-serializable.h"

class ZOL_StorageDeviceCapabilities : public ZOL_Serializable {
    ZOL_SERIALIZABLE_RECORD(ZOL_StorageDeviceCapabilities, ZOL_Serializable,
                            L"ZOL_SnapshotBackup::StorageDeviceCapabilities", 1)

public:
    using Capabilities = ZOL_HashSet<ZOL_CString, ZOL_List<ZOL_CString>>;

    static constexpr const char* CAPKEY_USABILITY_STATES = "USABILITY_STATES";
    static constexpr const char* CAPKEY_TARGET_VOLUME_PREDEFINITION = "TARGET_VOLUME_PREDEFINITION";
    static constexpr const char* CAPKEY_CONSISTENCY_GROUP_SUPPORT = "CONSISTENCY_GROUP_SUPPORT";
    static constexpr const char* CAPKEY_MAX_NUMBER_OF_SNAPSHOTS = "MAX_NUMBER_OF_SNAPSHOTS";
    static constexpr const char* CAPKEY_MOUNT_OPTIONS = "MOUNT_OPTIONS";
    static constexpr const char* CAPKEY_STORAGE_VENDOR = "STORAGE_VENDOR";
    static constexpr const char* CAPKEY_STORAGE_MODEL = "STORAGE_MODEL";
    static constexpr const char* CAPKEY_STORAGE_FIRMWARE_VERSION = "STORAGE_FIRMWARE_VERSION";
    static constexpr const char* CAPKEY_STORAGE_INTERFACE_VERSION = "STORAGE_INTERFACE_VERSION";
    static constexpr const char* CAPKEY_ADAPTER_VERSION = "ADAPTER_VERSION";

    static constexpr const char* CAPVAL_YES = "YES";
    static constexpr const char* CAPVAL_NO = "NO";
    // Whether target volumes are defined before the snapshot.
    static constexpr const char* CAPVAL_TVP_REQUIRED = "REQUIRED";
    static constexpr const char* CAPVAL_TVP_OPTIONAL = "OPTIONAL";
    static constexpr const char* CAPVAL_TVP_NA = "NA";
    // How a snapshot can be mounted.
    static constexpr const char* CAPVAL_MO_READ_ONLY = "READ_ONLY";
    static constexpr const char* CAPVAL_MO_WRITEABLE_NONPERSISTENT = "WRITEABLE_NONPERSISTENT";
    static constexpr const char* CAPVAL_MO_WRITEABLE_PERSISTENT = "WRITEABLE_PERSISTENT";
    static constexpr const char* CAPVAL_MO_INDEPENDENT_CLONE = "INDEPENDENT_CLONE";

    ZOL_StorageDeviceCapabilities* clone() const override;
    // One line, KEY=value, for each value.
    ZOL_CString toCString() const override;

    void setCapabilities(const Capabilities& capabilities) { mCapabilities = capabilities; }
    ZOL_List<ZOL_CString> getKeys() const;
    bool hasCapability(const ZOL_CString& key) const { return mCapabilities.contains(key); }

    // A key that the device does not know raises ZOL_IllegalAccessException.
    ZOL_List<ZOL_CString> getCapability(const ZOL_CString& key) const;
    // Empty for a key without values; several values are refused.
    ZOL_CString getCapabilitySingleValue(const ZOL_CString& key) const;
    bool getConsistencyGroupSupport() const;

private:
    Capabilities mCapabilities;
};
