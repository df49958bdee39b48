// Restoring a LUN rolls back all that lies on it, not only the database.
#include "collectors/zol-collectoros.h"
#include "library/base/zol-stacktracemark.h"
#include "osadapter/zol-ownedobjects.h"
#include "osadapter/zol-pythonexception.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";
constexpr char OTHER_DATA[] = "OtherDataNoFileSystemError";

using Storage = ZOL_OsAdapterInterface;

bool isOfType(const ZOL_Exception& failure, const char* type) {
    // Failures that do not come from Python are of no such type and give false.
    const auto* raised = dynamic_cast<const ZOL_PythonException*>(&failure);
    return raised && raised->getType().contains(type);
}

// Empty for raw volumes.
ZOL_OnlyPointer<Storage::FileSystem> fileSystemOn(Storage::LogicalVolume& volume) {
    try {
        return volume.getFileSystem();
    } catch (const ZOL_PythonException& e) {
        // The search is for a part of the name, and "OtherDataNoFileSystemError" contains
        // "NoFileSystemError". Without the second test a volume with other data on it would pass
        // for a raw one.
        if (!isOfType(e, "NoFileSystemError") || isOfType(e, OTHER_DATA))
            throw;
        ZOL_TRACE(APPLICATION_MIN, "no FS belongs to LV: " << volume.getName());
        return {};
    }
}

// Asks each volume manager for all its groups and hands over those with a wanted name; the others
// are released at once. With no names the managers are still asked, on which findForeignVolumes()
// relies.
ZOL_OwnedObjects<Storage::VolumeGroup> findGroups(Storage::VolumeManagers& managers,
                                                  const std::set<ZOL_CString>& names) {
    ZOL_OwnedObjects<Storage::VolumeGroup> found;
    ZOL_UnsafeMapIterator<ZOL_CString, Storage::VolumeManager*> manager(managers);
    while (manager())
        for (auto& volumeGroup : ZOL_takeObjects(manager.peek()->getAllVolumeGroups()))
            if (names.count(volumeGroup->getName()) != 0)
                found.push_back(std::move(volumeGroup));
    return found;
}

bool isOfSystem(const ZOL_CollectorOs::Names& fileSystems, const std::set<ZOL_CString>& groups,
                const ZOL_CString& rootGroup) {
    for (const char* mountPoint : {"/", "/boot", "/boot/efi"})
        if (fileSystems.contains(mountPoint))
            return true;
    // When no root group is known, rootGroup is empty and the mount points above decide alone.
    return groups.count(rootGroup) != 0;
}

ZOL_CString reasonOf(const ZOL_Exception& failure) {
    const auto* raised = dynamic_cast<const ZOL_PythonException*>(&failure);
    return raised ? raised->getValue() : failure.getMessage().toAscii();
}

}  // namespace

// Searches twice: by LUN for file systems that the database does not use, then by volume group for
// volumes that are not its own. The first pass also collects the names of the groups that the
// second one has to look into.
void ZOL_CollectorOs::findForeignContents() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Files on NFS lie on no LUN or volume group of this host.
    if (mIsNFSInstance)
        return;
    GroupsByName ownGroups;
    // A set, because data, log and control files often share a LUN, which is then asked about
    // once.
    std::set<ZOL_CString> luns;
    for (FILE_TYPE type : {DATA_FILE, REDOLOG_FILE, CONTROL_FILE}) {
        ZOL_UnsafeMapIterator<ZOL_CString, Storage::VolumeGroup*> own(
            mSession.mhsVgName2OsVg[type]);
        while (own())
            ownGroups[own.key()] = own.peek();
        ZOL_UnsafeMapIterator<ZOL_CString, VolumeGroup*> volumeGroup(localVolumeGroups(type));
        while (volumeGroup()) {
            auto lun = volumeGroup.peek()->getPhysicalVolumes();
            while (lun())
                luns.insert(lun.key()->getBlockDevicePath());
        }
    }
    VolumeGroup* root = nullptr;
    mhsHost2RootVg.findValue(LOCALHOST, root);
    const ZOL_CString rootGroup = root ? root->getName() : "";
    std::set<ZOL_CString> groupsThere;
    for (const ZOL_CString& lun : luns) {
        std::set<ZOL_CString> groups;
        const Names fileSystems = getFileSystemsOnLun(lun, groups);
        // On a LUN of the system not every file system is listed. Only those of the database are
        // reported, with "/" as what they share the LUN with, and its volume groups are not
        // searched for foreign volumes.
        if (isOfSystem(fileSystems, groups, rootGroup)) {
            addFilesBesideSystem(lun, rootGroup);
            continue;
        }
        groupsThere.insert(groups.begin(), groups.end());
        ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> fileSystem(fileSystems);
        // The name can also be the reason why the LUN could not be read. No mount point matches
        // it, so it is reported like a foreign file system.
        while (fileSystem())
            if (!isUsedByDatabase(fileSystem.key()))
                addForeign(fileSystem.key(), fileSystem.peek());
    }
    findForeignVolumes(ownGroups, groupsThere);
}

// What lies in the root volume group is a finding of its own.
void ZOL_CollectorOs::addFilesBesideSystem(const ZOL_CString& lun, const ZOL_CString& rootGroup) {
    for (FILE_TYPE type : {DATA_FILE, REDOLOG_FILE, CONTROL_FILE}) {
        ZOL_UnsafeMapIterator<ZOL_CString, VolumeGroup*> volumeGroup(localVolumeGroups(type));
        while (volumeGroup()) {
            // Leaves out groups that have no part on this LUN, and the root group itself.
            if (!volumeGroup.peek()->liesOnDisk(lun) || volumeGroup.key() == rootGroup)
                continue;
            const ZOL_Set<ZOL_CString> mountPoints = volumeGroup.peek()->getMountPoints();
            ZOL_UnsafeCollectionIterator<ZOL_CString> mountPoint(mountPoints);
            while (mountPoint())
                if (localFileLists(type).contains(mountPoint.peek()))
                    addForeign(mountPoint.peek(), "/");
        }
    }
}

void ZOL_CollectorOs::findForeignVolumes(const GroupsByName& ownGroups,
                                         std::set<ZOL_CString> groupsThere) {
    // What remains are groups that share a LUN with the database but hold none of its files.
    for (const auto& own : ownGroups)
        groupsThere.erase(own.first);
    GroupsByName groups = ownGroups;
    // Owns the groups that are fetched now. The map above has bare pointers to them, so this list
    // must live until the loop below is done.
    ZOL_OwnedObjects<Storage::VolumeGroup> others;
    // Without any group of the database we ask all the same, so that a host that cannot tell its
    // groups fails here.
    if (!groupsThere.empty() || ownGroups.empty())
        others = findGroups(getOsInterface()->getAllVolumeManagers(), groupsThere);
    for (const auto& other : others)
        groups[other->getName()] = other.get();

    for (const auto& [name, volumeGroup] : groups) {
        const bool isOwn = ownGroups.count(name) != 0;
        // The call must stand first: it reports the foreign volumes of the database's own groups
        // too. A group that is not its own and yields no finding, perhaps because it has only raw
        // volumes, is reported by its own name.
        if (!findForeignVolumes(*volumeGroup) && !isOwn)
            addForeign(name, name);
        // An inactive volume cannot be looked into, so it is reported with an empty place, which
        // hasUnreadableContents() finds. Snapshots of the database's volumes are expected here and
        // passed over.
        if (isOwn)
            for (const auto& volume : ZOL_takeObjects(volumeGroup->getInactiveVolumes()))
                if (!isSnapshotOfDatabase(*volume))
                    addForeign(volume->getPath() + " is not active", "");
    }
}

ZOL_CollectorOs::Names ZOL_CollectorOs::getFileSystemsOnLun(
    const ZOL_CString& lun, std::set<ZOL_CString>& volumeGroups) const {
    Names fileSystems;
    try {
        const Storage::LunContents contents = getOsInterface()->getLunContents(lun);
        ZOL_UnsafeCollectionIterator<ZOL_CString> volumeGroup(contents.volumeGroups);
        while (volumeGroup())
            volumeGroups.insert(volumeGroup.peek());
        ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> device(contents.fileSystems);
        // Mounted file systems are keyed by mount point, as isOfSystem() and isUsedByDatabase()
        // expect: /dev/sdb1 with /data becomes /data with /dev/sdb1. Where the value is no path,
        // the device stays the key.
        while (device())
            if (device.peek().index("/") == 0)
                fileSystems.insert(device.peek(), device.key());
            else
                fileSystems.insert(device.key(), device.peek());
    } catch (const ZOL_Exception& e) {
        // A LUN that cannot be read does not end the search. The reason takes the place of a file
        // system, and the empty value marks it as a message.
        fileSystems.insert(reasonOf(e), "");
    }
    return fileSystems;
}

// Returns whether anything was reported. Each continue stands for a volume that is no finding and
// so leaves the result as it is.
bool ZOL_CollectorOs::findForeignVolumes(Storage::VolumeGroup& volumeGroup) {
    bool isAnyFound = false;
    for (const auto& volume : ZOL_takeObjects(volumeGroup.getLogicalVolumes())) {
        // Known, as most of them are: nothing needs to be asked.
        if (mSession.mDatabaseVolumes.count(volume->getPath()) != 0)
            continue;
        const bool isSnapshot = isSnapshotOfDatabase(*volume);
        try {
            const auto fileSystem = fileSystemOn(*volume);
            // isValid() has to be asked first, since a raw volume has no file system to look at. A
            // snapshot of the database is passed over only while it is not mounted.
            if (!fileSystem.isValid() || holdsDatabaseFiles(*fileSystem) ||
                (isSnapshot && !fileSystem->isMounted()))
                continue;
            const ZOL_CString group = volumeGroup.getName();
            // The group's own name stands for all of it.
            const ZOL_CString name =
                volume->getName() == group ? volume->getPath() : volume->getName();
            // Mounted file systems go by their mount point, others by the volume. In a group
            // "data" a volume "data" is named by its path, so that it is not taken for the whole
            // group.
            addForeign(fileSystem->isMounted() ? fileSystem->getMountPoint() : name, group);
        } catch (const ZOL_Exception& e) {
            // It is not mounted: that could be told without reading it.
            if (isSnapshot)
                continue;
            const ZOL_CString reason = reasonOf(e);
            // Other data were recognised, so the place is filled and the entry does not count as
            // unreadable. After any other failure it stays empty.
            addForeign(reason, isOfType(e, OTHER_DATA) ? reason : "");
        }
        isAnyFound = true;
    }
    return isAnyFound;
}

// A volume without origins is no snapshot and gives false; of several origins, one that belongs to
// the database is enough.
bool ZOL_CollectorOs::isSnapshotOfDatabase(Storage::LogicalVolume& volume) const {
    const ZOL_List<ZOL_CString> origins = volume.getOrigins();
    ZOL_UnsafeCollectionIterator<ZOL_CString> origin(origins);
    while (origin())
        if (mSession.mDatabaseVolumes.count(origin.peek()) != 0)
            return true;
    return false;
}

bool ZOL_CollectorOs::isUsedByDatabase(const ZOL_CString& mountPoint) const {
    // Goes through the file systems of every file type, so a mount point that serves only control
    // files is no foreign one.
    for (const auto& fileSystems : mSession.mhsMountPoint2OsFs)
        if (fileSystems.contains(mountPoint))
            return true;
    return false;
}

// Compares volumes, because a file system can have several mount points, and hide another one, or
// lie on a second volume.
bool ZOL_CollectorOs::holdsDatabaseFiles(Storage::FileSystem& fileSystem) const {
    try {
        return mSession.mDatabaseVolumes.count(fileSystem.getLogicalVolume()->getPath()) != 0;
    } catch (const ZOL_Exception&) {
        // It lies on more than this volume.
        return isUsedByDatabase(fileSystem.getMountPoint());
    }
}

void ZOL_CollectorOs::addForeign(const ZOL_CString& name, const ZOL_CString& place) {
    // The host gets its entry with the first finding; without any, the map has none for it.
    mhsBadFS2VgName(LOCALHOST, ZOL_MapCreationType::CREATE).insert(name, place);
}
