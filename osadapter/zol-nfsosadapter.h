// The storage adapter for databases on NFS. There are no volumes and no LUNs to be found on such a
// host: every export counts as a volume group of its own, named after its first mount point.
//
// What only makes sense for local storage raises ZOL_IllegalAccessException when it is asked, and
// does nothing when it would change something.
#pragma once

#include "osadapter/zol-osadapterinterface.h"

class ZOL_NFSOsAdapter : public ZOL_OsAdapterInterface {
public:
    using Interface = ZOL_OsAdapterInterface;
    class VolumeManager;
    class VolumeGroup;
    class LogicalVolume;
    class PhysicalVolume;
    class FileSystem;

    // The one adapter of the process.
    static ZOL_CountedPointer<ZOL_OsAdapterInterface> getInstance();

    // Whether the path lies on NFS; false when it does not exist.
    static bool isNFS(const ZOL_CString& path);
    // The mount point of the file system that is mounted there.
    static ZOL_CString getLVNameForMountpoint(const ZOL_CString& mountPoint);

    // Raises ZOL_FSTypeException for a path that lies elsewhere, ZOL_FileIOException for one that
    // does not exist.
    ZOL_OnlyPointer<Interface::FileSystem> getFileSystem(const ZOL_CString& path) override;
    void setTracing(bool, const ZOL_CString&) override {}

    VolumeManagers& getAllVolumeManagers() override { reject(); }
    Interface::VolumeManager* getVolumeManagerByName(const ZOL_CString&) override { reject(); }
    void rescan() override { reject(); }
    OwnedList<Interface::PhysicalDevice> getAllPhysicalDevices(int) override { reject(); }
    bool isMountPointInUse(const ZOL_CString&) override { reject(); }
    ZOL_OnlyPointer<Interface::PhysicalDevice> getPhysicalDevice(const ZOL_CString&) override {
        reject();
    }
    LunContents getLunContents(const ZOL_CString&) override { reject(); }
    void prepareGetPVfromASMidentifier() override { reject(); }
    ZOL_OnlyPointer<Interface::PhysicalDevice> getPVfromASMidentifier(const ZOL_CString&) override {
        reject();
    }

private:
    struct Mount;

    [[noreturn]] static void reject(const char* operation = __builtin_FUNCTION(),
                                    int line = __builtin_LINE());

    static ZOL_CountedPointer<ZOL_OsAdapterInterface> mcpInstance;
};
