// The objects of the NFS adapter: one export, seen as a file system, as a logical volume and as a
// volume group. They keep what they were made with.
#pragma once

#include "osadapter/zol-nfsosadapter.h"

// What the host tells about the file system that holds a path. Every one costs a command.
struct ZOL_NFSOsAdapter::Mount {
    explicit Mount(const ZOL_CString& path);

    // Empty when the path does not exist.
    ZOL_CString point;
    // Where its export is mounted first; empty unless it lies on NFS.
    ZOL_CString exportPoint;
    bool isNFS() const { return !exportPoint.isNull(); }
};

class ZOL_NFSOsAdapter::FileSystem : public Interface::FileSystem {
public:
    // Raises ZOL_FSTypeException unless the mount is one of NFS.
    FileSystem(const ZOL_CString& mountPoint, const Mount& mount);
    explicit FileSystem(const ZOL_CString& mountPoint)
        : FileSystem(mountPoint, Mount(mountPoint)) {}

    ZOL_OnlyPointer<Interface::LogicalVolume> getLogicalVolume() override;
    bool isMounted() override { return true; }
    ZOL_CString getMountPoint() override { return mMountPoint; }
    ZOL_CString getFsType() override { return "nfs"; }

    bool isFreezable() override { reject(); }
    Options& getMetadata() override { reject(); }

    void freeze(int) override {}
    void thaw() override {}
    void flushBuffers() override {}
    void fsck() override {}
    void mount(const ZOL_CString&, Options&) override {}
    void unmount() override {}

private:
    ZOL_CString mMountPoint;
    ZOL_CString mLVName;
};

class ZOL_NFSOsAdapter::LogicalVolume : public Interface::LogicalVolume {
public:
    explicit LogicalVolume(const ZOL_CString& path, const ZOL_CString& name = "")
        : mName(name), mPath(path) {}

    ZOL_OnlyPointer<Interface::FileSystem> getFileSystem() override;
    ZOL_OnlyPointer<Interface::VolumeGroup> getVolumeGroup() override;
    ZOL_CString getPath() override { return mPath; }
    ZOL_CString getName() override { return mName; }

    bool isActive() override { reject(); }

    void rename(const ZOL_CString&) override {}
    void start() override {}
    void stop() override {}
    virtual void drop() {}

private:
    ZOL_CString mName;
    ZOL_CString mPath;
};

class ZOL_NFSOsAdapter::VolumeGroup : public Interface::VolumeGroup {
public:
    explicit VolumeGroup(const ZOL_CString& name) : mName(name) {}

    // The only one has no name, and the group's name as its path.
    OwnedList<Interface::LogicalVolume> getLogicalVolumes() override;
    ZOL_CString getName() override { return mName; }

    OwnedList<Interface::PhysicalVolume> getPhysicalVolumes() override { reject(); }
    ZOL_OnlyPointer<Interface::VolumeManager> getVolumeManager() override { reject(); }
    Options& getMetadata() override { reject(); }
    ZOL_OnlyPointer<Interface::LogicalVolume> getLogicalVolumeByName(const ZOL_CString&) override {
        reject();
    }

    void destroy() override {}
    void exportVolumeGroup() override {}
    void rename(const ZOL_CString&) override {}
    void resign() override {}

private:
    ZOL_CString mName;
};

// The adapter hands out none of these two.
class ZOL_NFSOsAdapter::VolumeManager : public Interface::VolumeManager {
public:
    ZOL_OnlyPointer<Interface::VolumeGroup> getVolumeGroup(const ZOL_CString&) override {
        reject();
    }
    OwnedList<Interface::VolumeGroup> getAllVolumeGroups() override { reject(); }
    ZOL_OnlyPointer<Interface::VolumeGroup> importVolumeGroup(const ZOL_CString&, Options&,
                                                              ZOL_List<ZOL_CString>&,
                                                              const ZOL_CString&, bool) override {
        reject();
    }
    OwnedList<Interface::PhysicalVolume> getAllPhysicalVolumes() override { reject(); }
    ZOL_CString getName() override { reject(); }

    void exportVolumeGroup(const ZOL_CString&) override {}
    void destroyVolumeGroup(const ZOL_CString&) override {}
    void rescan() override {}
};

class ZOL_NFSOsAdapter::PhysicalVolume : public Interface::PhysicalVolume {
public:
    explicit PhysicalVolume(const ZOL_CString& blockDevicePath)
        : mBlockDevicePath(blockDevicePath) {}

    ZOL_CString getBlockDevicePath() override { return mBlockDevicePath; }

    ZOL_CString getLunSerial() override { reject(); }
    ZOL_CString getStorageSystemType() override { reject(); }
    ZOL_OnlyPointer<Interface::VolumeGroup> getVolumeGroup() override { reject(); }
    ZOL_CString getId() override { reject(); }

    void drop() override {}
    void resign() override {}

private:
    ZOL_CString mBlockDevicePath;
};
