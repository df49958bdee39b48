// What the storage-layout collector keeps of the adapter's live objects: four small records that
// can be copied, written into the state file and sent from host to host.
//
// A record is built once, from an adapter object (which stays the caller's) or from a stream, and
// never changes. Built from null it is empty: a prototype for the stream reader. The getters of an
// empty record raise ZOL_IllegalAccessException.
#pragma once

#include "library/base/zol-list.h"
#include "library/base/zol-serializable.h"
#include "library/base/zol-set.h"
#include "osadapter/zol-osadapterinterface.h"

class ZOL_CollectorOs_FileSystem : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_CollectorOs_FileSystem, ZOL_Serializable, L"ZOL_CollectorOs_FileSystem", 1)

public:
    explicit ZOL_CollectorOs_FileSystem(ZOL_OsAdapterInterface::FileSystem* fileSystem);
    // Of one whose logical volume and volume group are known.
    ZOL_CollectorOs_FileSystem(ZOL_OsAdapterInterface::FileSystem& fileSystem,
                               ZOL_OsAdapterInterface::LogicalVolume& volume,
                               ZOL_OsAdapterInterface::VolumeGroup& volumeGroup) {
        read(fileSystem, volume, volumeGroup);
    }
    ZOL_CollectorOs_FileSystem(const ZOL_CollectorOs_FileSystem&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOs_FileSystem)

    ZOL_CString getLogicalVolume() const;
    ZOL_CString getVolumeGroup() const;
    ZOL_CString getMountPoint() const;
    ZOL_CString getFsType() const;

private:
    void read(ZOL_OsAdapterInterface::FileSystem& fileSystem,
              ZOL_OsAdapterInterface::LogicalVolume& volume,
              ZOL_OsAdapterInterface::VolumeGroup& volumeGroup);

    ZOL_CString mLogicalVolume;
    ZOL_CString mVolumeGroup;
    ZOL_CString mMountPoint;
    ZOL_CString mFsType;
};

class ZOL_CollectorOs_LogicalVolume : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_CollectorOs_LogicalVolume, ZOL_Serializable,
                     L"ZOL_CollectorOs_LogicalVolume", 1)

public:
    explicit ZOL_CollectorOs_LogicalVolume(ZOL_OsAdapterInterface::LogicalVolume* logicalVolume);
    ZOL_CollectorOs_LogicalVolume(const ZOL_CollectorOs_LogicalVolume&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOs_LogicalVolume)

    ZOL_CString getName() const;
    // Mount point and path are both empty when the file system could not be read.
    ZOL_CString getMountPoint() const;
    ZOL_CString getPath() const;
    ZOL_CString getVolumeGroup() const;

private:
    ZOL_CString mName;
    ZOL_CString mMountPoint;
    ZOL_CString mPath;
    ZOL_CString mVolumeGroup;
};

// One LUN.
class ZOL_CollectorOs_PhysicalVolume : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_CollectorOs_PhysicalVolume, ZOL_Serializable,
                     L"ZOL_CollectorOs_PhysicalVolume", 1)

public:
    // The known storage systems, as rows of the tables below. OTHER stands for LUNs of network
    // storage; no record has this type.
    enum DeviceType { UNKNOWN_DEVICE = -1, QOR, QORG4, MVR, HR5577, OTHER };
    // How a LUN of the system announces itself: its device-type string begins so.
    static const ZOL_CString devTypeString[5];
    // How many characters at the end of a LUN's serial tell the LUN within its system.
    static const int devTypeNr[5];
    static const ZOL_CString UNKNOWN;

    ZOL_CollectorOs_PhysicalVolume() = default;
    explicit ZOL_CollectorOs_PhysicalVolume(ZOL_OsAdapterInterface::PhysicalVolume* physicalVolume);
    // Of one whose volume group is known.
    ZOL_CollectorOs_PhysicalVolume(ZOL_OsAdapterInterface::PhysicalVolume& physicalVolume,
                                   const ZOL_CString& volumeGroup)
        : mVolumeGroup(volumeGroup) {
        read(physicalVolume);
    }
    // A disk without a volume group.
    explicit ZOL_CollectorOs_PhysicalVolume(ZOL_OsAdapterInterface::PhysicalDevice* device);
    ZOL_CollectorOs_PhysicalVolume(const ZOL_CollectorOs_PhysicalVolume&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOs_PhysicalVolume)

    // Equal for all devices on one LUN; empty in an empty record.
    const ZOL_CString& getBlockDevicePath() const { return mBlockDevicePath; }
    const ZOL_CString& getDeviceTypeString() const { return mDeviceTypeString; }
    // The serial of the storage system that holds the LUN: equal serials mean one system.
    virtual ZOL_CString getDeviceSerial() const;

private:
    template <class Lun>
    void read(Lun& lun);

    ZOL_CString mBlockDevicePath;
    ZOL_CString mLunSerial;
    ZOL_CString mVolumeGroup;
    ZOL_CString mDeviceTypeString;
    int mDeviceType = UNKNOWN_DEVICE;
};

class ZOL_CollectorOs_VolumeGroup : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_CollectorOs_VolumeGroup, ZOL_Serializable, L"ZOL_CollectorOs_VolumeGroup",
                     1)

public:
    explicit ZOL_CollectorOs_VolumeGroup(ZOL_OsAdapterInterface::VolumeGroup* volumeGroup);
    // The record owns its physical volumes; a copy has copies of them.
    ZOL_CollectorOs_VolumeGroup(const ZOL_CollectorOs_VolumeGroup& other);
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOs_VolumeGroup)
    ~ZOL_CollectorOs_VolumeGroup() noexcept(false) override;

    ZOL_CString getName() const;
    ZOL_Set<ZOL_CString> getLogcialVolumes() const;
    // A logical volume without a file system stands here with its device path.
    ZOL_Set<ZOL_CString> getMountPoints() const;
    ZOL_UnsafeCollectionIterator<ZOL_CollectorOs_PhysicalVolume*> getPhysicalVolumes() const;
    // By its block device's path.
    bool liesOnDisk(const ZOL_CString& path) const;

private:
    ZOL_CollectorOs_VolumeGroup() = default;

    void readLogicalVolumes(ZOL_OsAdapterInterface::VolumeGroup& volumeGroup);
    void readPhysicalVolumes(ZOL_OsAdapterInterface::VolumeGroup& volumeGroup);

    ZOL_CString mName;
    ZOL_Set<ZOL_CString> mLogicalVolumes;
    ZOL_Set<ZOL_CString> mMountPoints;
    ZOL_List<ZOL_CollectorOs_PhysicalVolume*> mPhysicalVolumes;
};
