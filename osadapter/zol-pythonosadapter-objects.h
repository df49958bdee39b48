// The adapter's objects. Each is a view of one object of the storage framework: it keeps the few
// values named here as read once, and asks the framework for everything else at every call.
#pragma once

#include "osadapter/zol-pythonobj.h"
#include "osadapter/zol-pythonosadapter.h"

class DeviceMapper;

// Knows its mount point from the beginning and follows its own mount and unmount only.
class ZOL_PythonOsAdapter::FileSystem : public Interface::FileSystem, public ZOL_PythonObj {
public:
    explicit FileSystem(const ZOL_PythonObj& fileSystem);
    // The file system that holds the path.
    explicit FileSystem(const ZOL_CString& filePath);

    void freeze(int timeout) override;
    void thaw() override;
    void flushBuffers() override;
    void fsck() override;
    void mount(const ZOL_CString& mountPoint, Options& options) override;
    void unmount() override;
    ZOL_OnlyPointer<Interface::LogicalVolume> getLogicalVolume() override;
    bool isFreezable() override;
    bool isMounted() override;
    Options& getMetadata() override;
    ZOL_CString getMountPoint() override;
    ZOL_CString getFsType() override;

private:
    void commonConstructor();

    bool mIsMounted;
    Options mMetadata;
    ZOL_CString mMountPoint;
};

// Keeps its name and path, also when it is renamed.
class ZOL_PythonOsAdapter::LogicalVolume : public Interface::LogicalVolume, public ZOL_PythonObj {
public:
    explicit LogicalVolume(const ZOL_PythonObj& logicalVolume);
    explicit LogicalVolume(const char* text);

    void rename(const ZOL_CString& newName) override;
    ZOL_OnlyPointer<Interface::FileSystem> getFileSystem() override;
    ZOL_OnlyPointer<Interface::VolumeGroup> getVolumeGroup() override;
    ZOL_CString getPath() override;
    ZOL_CString getName() override;
    bool isActive() override;
    void start() override;
    void stop() override;
    ZOL_List<ZOL_CString> getOrigins() override;
    // Not supported: raises ZOL_IllegalAccessException.
    virtual void drop();

private:
    ZOL_CString mName;
    ZOL_CString mPath;
};

// Keeps its name, and the metadata that it had when it was made.
class ZOL_PythonOsAdapter::VolumeGroup : public Interface::VolumeGroup, public ZOL_PythonObj {
public:
    explicit VolumeGroup(const ZOL_PythonObj& volumeGroup);

    void destroy() override;
    // Stops the active volumes first. A group that is not imported stays as it is.
    void exportVolumeGroup() override;
    void rename(const ZOL_CString& newName) override;
    void resign() override;
    OwnedList<Interface::PhysicalVolume> getPhysicalVolumes() override;
    // Empty for a group that is not imported.
    OwnedList<Interface::LogicalVolume> getLogicalVolumes() override;
    OwnedList<Interface::LogicalVolume> getInactiveVolumes() override;
    ZOL_CString getName() override;
    ZOL_OnlyPointer<Interface::VolumeManager> getVolumeManager() override;
    Options& getMetadata() override;
    ZOL_OnlyPointer<Interface::LogicalVolume> getLogicalVolumeByName(
        const ZOL_CString& name) override;
    // Empty on a host that has none.
    virtual ZOL_OnlyPointer<DeviceMapper> getDeviceMapper();

    bool isActive();
    bool isImported();
    void start();
    void stop();

private:
    ZOL_CString mName;
    Options mMetadata;
};

class ZOL_PythonOsAdapter::VolumeManager : public Interface::VolumeManager, public ZOL_PythonObj {
public:
    explicit VolumeManager(const ZOL_PythonObj& volumeManager);
    explicit VolumeManager(const ZOL_CString& name);

    ZOL_OnlyPointer<Interface::VolumeGroup> getVolumeGroup(const ZOL_CString& name) override;
    OwnedList<Interface::VolumeGroup> getAllVolumeGroups() override;
    // The framework finds the devices itself. A group that is already imported is activated, or
    // exported and imported again when it gets a new name.
    ZOL_OnlyPointer<Interface::VolumeGroup> importVolumeGroup(const ZOL_CString& name,
                                                              Options& options,
                                                              ZOL_List<ZOL_CString>& devicePaths,
                                                              const ZOL_CString& newName,
                                                              bool isClone) override;
    void exportVolumeGroup(const ZOL_CString& name) override;
    void destroyVolumeGroup(const ZOL_CString& name) override;
    OwnedList<Interface::PhysicalVolume> getAllPhysicalVolumes() override;
    ZOL_CString getName() override;
    void rescan() override;

private:
    ZOL_CString mName;
};

// Keeps its block device path and its device number.
class ZOL_PythonOsAdapter::PhysicalDevice : public Interface::PhysicalDevice, public ZOL_PythonObj {
public:
    explicit PhysicalDevice(const ZOL_PythonObj& disk);
    explicit PhysicalDevice(const ZOL_CString& path);

    // Tries for more than eight minutes while the device is busy.
    void drop() override;
    // Empty when the device does not tell a serial number.
    ZOL_CString getLunSerial() override;
    ZOL_CString getStorageSystemType() override;
    ZOL_CString getBlockDevicePath() override;
    ZOL_CString getCharacterDevicePath() override;
    ZOL_CString getNativeDevicePath() override;
    unsigned int getMajorNumber() override;
    unsigned int getMinorNumber() override;
    bool isLvm() override;
    ZOL_OnlyPointer<Interface::PhysicalVolume> getPhysicalVolume() override;
    OwnedList<Interface::DiskPartition> getPartitions() override;
    ZOL_CString getLunPath() override;

private:
    ZOL_CString mBlockDevicePath;
    unsigned int mMajorNumber = 0;
    unsigned int mMinorNumber = 0;
};

class ZOL_PythonOsAdapter::DiskPartition : public Interface::DiskPartition, public ZOL_PythonObj {
public:
    explicit DiskPartition(const ZOL_PythonObj& partition);

    unsigned int getMajorNumber() override;
    unsigned int getMinorNumber() override;
    ZOL_OnlyPointer<Interface::PhysicalDevice> getParentPhysicalDevice() override;

private:
    unsigned int mMajorNumber = 0;
    unsigned int mMinorNumber = 0;
};

// Keeps the path of its block device.
class ZOL_PythonOsAdapter::PhysicalVolume : public Interface::PhysicalVolume, public ZOL_PythonObj {
public:
    explicit PhysicalVolume(const ZOL_PythonObj& physicalVolume);

    // Tries for more than eight minutes while the volume is busy.
    void drop() override;
    ZOL_CString getLunSerial() override;
    ZOL_CString getStorageSystemType() override;
    void resign() override;
    ZOL_OnlyPointer<Interface::VolumeGroup> getVolumeGroup() override;
    ZOL_CString getBlockDevicePath() override;
    ZOL_CString getId() override;
    ZOL_CString getLunPath() override;

private:
    ZOL_CString mBlockDevicePath;
};
