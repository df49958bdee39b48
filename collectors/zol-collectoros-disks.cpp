// Restoring a disk rolls back all that lies on it: not only the volume groups of the database, but
// also other ones, and file systems on plain partitions.
#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <vector>

#include "collectors/zol-collectoros.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-mounttable.h"
#include "osadapter/zol-ownedobjects.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

using Storage = ZOL_OsAdapterInterface;
using Disks = std::set<ZOL_CString>;

bool liesOnOneOf(const Disks& disks, Storage::VolumeGroup& volumeGroup) {
    try {
        for (const auto& lun : ZOL_takeObjects(volumeGroup.getPhysicalVolumes()))
            if (disks.count(lun->getBlockDevicePath()) != 0)
                return true;
    } catch (const ZOL_Exception& e) {
        // A broken volume group of somebody else is no fault of the database.
        ZOL_TRACE(APPLICATION_MIN, e.getMessage().toAscii());
    }
    return false;
}

std::set<dev_t> partitionsOf(const Disks& disks, const ZOL_CountedPointer<Storage>& storage) {
    std::set<dev_t> numbers;
    for (const ZOL_CString& disk : disks)
        for (const auto& partition :
             ZOL_takeObjects(storage->getPhysicalDevice(disk)->getPartitions()))
            numbers.insert(makedev(partition->getMajorNumber(), partition->getMinorNumber()));
    return numbers;
}

struct Mounted {
    ZOL_CString mountPoint;
    ZOL_CString device;
};

std::vector<Mounted> mountedFrom(const std::set<dev_t>& partitions) {
    std::vector<Mounted> found;
    ZOL_MountTable table;
    while (const mntent* entry = table.next()) {
        struct stat device;
        // Only devices have an absolute path: to ask for that of an NFS server could take for ever.
        if (entry->mnt_fsname[0] == '/' && stat(entry->mnt_fsname, &device) == 0 &&
            S_ISBLK(device.st_mode) && partitions.count(device.st_rdev) != 0)
            found.push_back({entry->mnt_dir, entry->mnt_fsname});
    }
    return found;
}

}  // namespace

void ZOL_CollectorOs::findBadFileSystemsOnSameDisks() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mIsNFSInstance)
        return;
    std::set<ZOL_CString> ownGroups;
    Disks disks;
    for (FILE_TYPE type : {DATA_FILE, REDOLOG_FILE, CONTROL_FILE}) {
        ZOL_UnsafeMapIterator<ZOL_CString, VolumeGroup*> volumeGroup(localVolumeGroups(type));
        while (volumeGroup()) {
            ownGroups.insert(volumeGroup.key());
            auto lun = volumeGroup.peek()->getPhysicalVolumes();
            while (lun())
                disks.insert(lun.key()->getBlockDevicePath());
        }
    }
    const auto storage = getOsInterface();
    ZOL_UnsafeMapIterator<ZOL_CString, Storage::VolumeManager*> manager(
        storage->getAllVolumeManagers());
    while (manager())
        for (const auto& volumeGroup : ZOL_takeObjects(manager.peek()->getAllVolumeGroups()))
            if (ownGroups.count(volumeGroup->getName()) == 0 && liesOnOneOf(disks, *volumeGroup))
                findBadFileSystems(*volumeGroup);
    for (const Mounted& plain : mountedFrom(partitionsOf(disks, storage)))
        mhsBadFS2VgName(LOCALHOST, ZOL_MapCreationType::CREATE)
            .insert(plain.mountPoint, plain.device);
}
