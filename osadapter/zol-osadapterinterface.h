// The one view of a host's storage: which file system holds a path, which logical volume and volume
// group lie under it, which LUNs form the group, and which storage system they come from.
//
// ZOL_PythonOsAdapter answers through the storage framework, ZOL_NFSOsAdapter serves databases on
// NFS. Callers hold the adapter as ZOL_CountedPointer<ZOL_OsAdapterInterface>, and the objects that
// it hands out through the nested interfaces. What comes in a ZOL_OnlyPointer belongs to the
// caller; so do the objects inside a list that does.
#pragma once

#include "library/base/zol-concurrentobject.h"
#include "library/base/zol-countedpointer.h"
#include "library/base/zol-cstring.h"
#include "library/base/zol-hashmap.h"
#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/base/zol-onlypointer.h"

class ZOL_OsAdapterInterface : public ZOL_ConcurrentObject {
public:
    class VolumeManager;
    class VolumeGroup;
    class LogicalVolume;
    class DiskPartition;
    class PhysicalDevice;
    class PhysicalVolume;
    class FileSystem;

    using VolumeManagers = ZOL_HashSet<ZOL_CString, VolumeManager*, ZOL_ValHash<ZOL_CString>>;
    // Handed to the framework as a dictionary.
    using Options = ZOL_HashMap<ZOL_CString, ZOL_CString, ZOL_ValHash<ZOL_CString>>;
    template <class T>
    using OwnedList = ZOL_OnlyPointer<ZOL_List<T*>>;

    // What a copy of a LUN takes along, and its restore rolls back.
    struct LunContents {
        // The volume groups that have volumes, or may have some because they are exported.
        ZOL_List<ZOL_CString> volumeGroups;
        // The devices with file systems outside these, each with its mount point. While it is not
        // mounted its type stands there: "xfs", or "oracleasm" for a disk of ASM. Other data stand
        // for themselves, as "/dev/sdb2 (swap)". What cannot be read stands here by the reason,
        // with an empty text.
        Options fileSystems;
    };

    ZOL_OsAdapterInterface() = default;
    // Assigning another adapter raises ZOL_IllegalAccessException.
    ZOL_OsAdapterInterface& operator=(const ZOL_OsAdapterInterface& other);
    ~ZOL_OsAdapterInterface() noexcept(false) override {}

    // The adapter keeps the volume managers.
    virtual VolumeManagers& getAllVolumeManagers() = 0;
    virtual VolumeManager* getVolumeManagerByName(const ZOL_CString& name) = 0;
    // The file system that holds the path.
    virtual ZOL_OnlyPointer<FileSystem> getFileSystem(const ZOL_CString& path) = 0;
    virtual void rescan() = 0;
    virtual void setTracing(bool tracing, const ZOL_CString& qualifier) = 0;
    virtual OwnedList<PhysicalDevice> getAllPhysicalDevices(int unused) = 0;
    virtual bool isMountPointInUse(const ZOL_CString& path) = 0;
    virtual ZOL_OnlyPointer<PhysicalDevice> getPhysicalDevice(const ZOL_CString& devicePath) = 0;

    // Finds devices by their ASM identifier. The adapter keeps the device: take it out with pop and
    // never delete it. Empty for an unknown identifier.
    virtual void prepareGetPVfromASMidentifier() = 0;
    virtual ZOL_OnlyPointer<PhysicalDevice> getPVfromASMidentifier(
        const ZOL_CString& identifier) = 0;

    // All that lies on the LUN of a device, whatever stands between, and whichever path leads
    // there.
    virtual LunContents getLunContents(const ZOL_CString& devicePath) = 0;

    // For the adapter's own log, before tracing is switched on.
    virtual void setLogDirectory(const ZOL_CString&) {}
};

class ZOL_OsAdapterInterface::VolumeManager {
public:
    virtual ~VolumeManager() noexcept(false) {}
    virtual ZOL_OnlyPointer<VolumeGroup> getVolumeGroup(const ZOL_CString& name) = 0;
    virtual OwnedList<VolumeGroup> getAllVolumeGroups() = 0;
    virtual ZOL_OnlyPointer<VolumeGroup> importVolumeGroup(const ZOL_CString& name,
                                                           Options& options,
                                                           ZOL_List<ZOL_CString>& devicePaths,
                                                           const ZOL_CString& newName,
                                                           bool isClone) = 0;
    virtual void exportVolumeGroup(const ZOL_CString& name) = 0;
    virtual void destroyVolumeGroup(const ZOL_CString& name) = 0;
    virtual OwnedList<PhysicalVolume> getAllPhysicalVolumes() = 0;
    virtual ZOL_CString getName() = 0;
    virtual void rescan() = 0;
};

class ZOL_OsAdapterInterface::VolumeGroup {
public:
    virtual ~VolumeGroup() noexcept(false) {}
    virtual void destroy() = 0;
    virtual void exportVolumeGroup() = 0;
    virtual void rename(const ZOL_CString& newName) = 0;
    virtual void resign() = 0;
    virtual OwnedList<PhysicalVolume> getPhysicalVolumes() = 0;
    virtual OwnedList<LogicalVolume> getLogicalVolumes() = 0;
    virtual ZOL_CString getName() = 0;
    virtual ZOL_OnlyPointer<VolumeManager> getVolumeManager() = 0;
    virtual Options& getMetadata() = 0;
    virtual ZOL_OnlyPointer<LogicalVolume> getLogicalVolumeByName(const ZOL_CString& name) = 0;
    // Those that getLogicalVolumes leaves out.
    virtual OwnedList<LogicalVolume> getInactiveVolumes() {
        return OwnedList<LogicalVolume>(new ZOL_List<LogicalVolume*>);
    }
};

class ZOL_OsAdapterInterface::LogicalVolume {
public:
    virtual ~LogicalVolume() noexcept(false) {}
    virtual void rename(const ZOL_CString& newName) = 0;
    virtual ZOL_OnlyPointer<FileSystem> getFileSystem() = 0;
    virtual ZOL_OnlyPointer<VolumeGroup> getVolumeGroup() = 0;
    virtual ZOL_CString getPath() = 0;
    virtual ZOL_CString getName() = 0;
    virtual bool isActive() = 0;
    virtual void start() = 0;
    virtual void stop() = 0;
    // The paths of the volumes of which it is a snapshot.
    virtual ZOL_List<ZOL_CString> getOrigins() { return {}; }
};

class ZOL_OsAdapterInterface::DiskPartition {
public:
    virtual ~DiskPartition() noexcept(false) {}
    virtual unsigned int getMajorNumber() = 0;
    virtual unsigned int getMinorNumber() = 0;
    virtual ZOL_OnlyPointer<PhysicalDevice> getParentPhysicalDevice() = 0;
};

class ZOL_OsAdapterInterface::PhysicalDevice {
public:
    virtual ~PhysicalDevice() noexcept(false) {}
    // Removes the device from the host.
    virtual void drop() = 0;
    virtual ZOL_CString getLunSerial() = 0;
    virtual ZOL_CString getStorageSystemType() = 0;
    virtual ZOL_CString getBlockDevicePath() = 0;
    virtual ZOL_CString getCharacterDevicePath() = 0;
    virtual ZOL_CString getNativeDevicePath() = 0;
    virtual unsigned int getMajorNumber() = 0;
    virtual unsigned int getMinorNumber() = 0;
    virtual bool isLvm() = 0;
    virtual ZOL_OnlyPointer<PhysicalVolume> getPhysicalVolume() = 0;
    virtual OwnedList<DiskPartition> getPartitions() = 0;
    // The path that stands for the LUN: several devices have the same one when all lead there.
    virtual ZOL_CString getLunPath() { return getBlockDevicePath(); }
};

class ZOL_OsAdapterInterface::PhysicalVolume {
public:
    virtual ~PhysicalVolume() noexcept(false) {}
    // Readies the device for its removal.
    virtual void drop() = 0;
    virtual ZOL_CString getLunSerial() = 0;
    virtual ZOL_CString getStorageSystemType() = 0;
    virtual void resign() = 0;
    virtual ZOL_OnlyPointer<VolumeGroup> getVolumeGroup() = 0;
    virtual ZOL_CString getBlockDevicePath() = 0;
    virtual ZOL_CString getId() = 0;
    // As for a physical device.
    virtual ZOL_CString getLunPath() { return getBlockDevicePath(); }
};

class ZOL_OsAdapterInterface::FileSystem {
public:
    virtual ~FileSystem() noexcept(false) {}
    virtual void freeze(int timeout) = 0;
    virtual void thaw() = 0;
    virtual void flushBuffers() = 0;
    virtual void fsck() = 0;
    virtual void mount(const ZOL_CString& mountPoint, Options& options) = 0;
    virtual void unmount() = 0;
    virtual ZOL_OnlyPointer<LogicalVolume> getLogicalVolume() = 0;
    virtual bool isFreezable() = 0;
    virtual bool isMounted() = 0;
    virtual Options& getMetadata() = 0;
    virtual ZOL_CString getMountPoint() = 0;
    virtual ZOL_CString getFsType() = 0;
};
