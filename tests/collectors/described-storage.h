// A storage adapter that answers from a description and fails where the description says so.
//
//     StorageDescription storage;
//     storage.groups["vgdata"] = {{{"data", "/db/data"}, {"swap", NO_FILE_SYSTEM}}, {{"8801QOR"}}};
//     storage.failures = {"/db/data"};
//     useOsInterface(new DescribedStorage(storage));
//
// What the collectors have no business to ask, above all every change of the storage, ends the
// test.
#pragma once

#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "library/base/zol-exceptionfamily.h"
#include "osadapter/zol-ownedobjects.h"
#include "osadapter/zol-pythonexception.h"

using Storage = ZOL_OsAdapterInterface;

// Given as a mount point, this marks a volume that has no file system at all, and asking the
// volume for one throws. An empty mount point is another case: the file system exists but is not
// mounted.
constexpr char NO_FILE_SYSTEM[] = "none";

// The adapter and the objects it hands out refer to this one description, so it must outlive them.
// A test may change the failures between two questions and read the counters afterwards.
struct StorageDescription {
    struct Volume {
        std::string name = {};
        // Empty while the file system is not mounted.
        std::string mountPoint = {};
    };
    struct Lun {
        std::string product;
        std::string serial;
    };
    struct Group {
        std::vector<Volume> volumes = {};
        std::vector<Lun> luns = {};
    };

    // Sorted by name, so the groups are listed alphabetically and not in the order in which a test
    // entered them.
    std::map<std::string, Group> groups;
    // The names of what cannot be read: mount points, volumes, their devices, groups, products.
    std::set<std::string> failures = {};
    // How often the file system of a path was asked for.
    std::map<std::string, int> questions = {};

    // Each caller passes another kind of name, which lets a test break one single question. With
    // volume data of group vgdata, "/dev/vgdata/data" breaks the way from the volume to its file
    // system, "data" the way back, and "vgdata" the list of the group's LUNs. A name that serves
    // as two kinds breaks both.
    void check(const std::string& name) const {
        if (failures.count(name))
            throw ZOL_Exception(name.c_str(), 1);
    }
};

// The error is a std::logic_error, so a handler for ZOL_Exception does not take it for a storage
// failure. As the function never returns, an override that must return a value can consist of this
// call alone.
[[noreturn]] inline void refuse() {
    throw std::logic_error("no business of the collectors");
}

// Where an object of the adapter stands in the description.
struct StoragePlace {
    // The description is referred to, while group and volume are copies. An object therefore stays
    // usable after the one that handed it out is gone, as long as the description lives.
    const StorageDescription& storage;
    std::string group;
    // Left empty where the place is a whole group, as in the list of the manager.
    StorageDescription::Volume volume;
};

class DescribedLun : public Storage::PhysicalVolume {
public:
    DescribedLun(const StoragePlace& place, const StorageDescription::Lun& lun)
        : mPlace(place), mLun(lun) {}

    ZOL_OnlyPointer<Storage::VolumeGroup> getVolumeGroup() override;
    ZOL_CString getBlockDevicePath() override { return ("/dev/" + mLun.serial).c_str(); }
    ZOL_CString getStorageSystemType() override { return mLun.product.c_str(); }
    ZOL_CString getLunSerial() override {
        // The failure goes by the product, not by the serial, so LUNs of the same product fail
        // together. Type and device path are still told.
        mPlace.storage.check(mLun.product);
        return mLun.serial.c_str();
    }

    ZOL_CString getId() override { refuse(); }
    void drop() override { refuse(); }
    void resign() override { refuse(); }

private:
    const StoragePlace mPlace;
    const StorageDescription::Lun mLun;
};

class DescribedGroup : public Storage::VolumeGroup {
public:
    explicit DescribedGroup(const StoragePlace& place) : mPlace(place) {}

    ZOL_CString getName() override { return mPlace.group.c_str(); }
    Storage::OwnedList<Storage::LogicalVolume> getLogicalVolumes() override;
    Storage::OwnedList<Storage::PhysicalVolume> getPhysicalVolumes() override {
        // A group that fails here still tells its name and its logical volumes. A group that the
        // description does not hold ends in std::out_of_range from at().
        mPlace.storage.check(mPlace.group);
        ZOL_OwnedObjects<Storage::PhysicalVolume> luns;
        for (const auto& lun : mPlace.storage.groups.at(mPlace.group).luns)
            luns.push_back(std::make_unique<DescribedLun>(mPlace, lun));
        return ZOL_giveObjects(std::move(luns));
    }

    ZOL_OnlyPointer<Storage::LogicalVolume> getLogicalVolumeByName(const ZOL_CString&) override {
        refuse();
    }
    ZOL_OnlyPointer<Storage::VolumeManager> getVolumeManager() override { refuse(); }
    Storage::Options& getMetadata() override { refuse(); }
    void destroy() override { refuse(); }
    void exportVolumeGroup() override { refuse(); }
    void rename(const ZOL_CString&) override { refuse(); }
    void resign() override { refuse(); }

private:
    const StoragePlace mPlace;
};

class DescribedFileSystem : public Storage::FileSystem {
public:
    explicit DescribedFileSystem(const StoragePlace& place) : mPlace(place) {}

    // Being mounted is not described separately: it follows from a mount point that is not empty.
    bool isMounted() override { return !mPlace.volume.mountPoint.empty(); }
    ZOL_CString getMountPoint() override { return mPlace.volume.mountPoint.c_str(); }
    ZOL_CString getFsType() override { return "xfs"; }
    ZOL_OnlyPointer<Storage::LogicalVolume> getLogicalVolume() override;

    Storage::Options& getMetadata() override { refuse(); }
    bool isFreezable() override { refuse(); }
    void freeze(int) override { refuse(); }
    void thaw() override { refuse(); }
    void flushBuffers() override { refuse(); }
    void fsck() override { refuse(); }
    void mount(const ZOL_CString&, Storage::Options&) override { refuse(); }
    void unmount() override { refuse(); }

private:
    const StoragePlace mPlace;
};

class DescribedVolume : public Storage::LogicalVolume {
public:
    explicit DescribedVolume(const StoragePlace& place) : mPlace(place) {}

    ZOL_CString getName() override { return mPlace.volume.name.c_str(); }
    ZOL_CString getPath() override {
        return ("/dev/" + mPlace.group + "/" + mPlace.volume.name).c_str();
    }
    ZOL_OnlyPointer<Storage::FileSystem> getFileSystem() override {
        // The failure is looked up before the marker, so a volume listed by its device path fails
        // with a ZOL_Exception even if it has no file system. The marker gives a
        // ZOL_PythonException named NoFileSystemError, by which a caller can tell the two apart.
        // An empty mount point passes both and yields an unmounted file system.
        mPlace.storage.check(getPath().data());
        if (mPlace.volume.mountPoint == NO_FILE_SYSTEM)
            throw ZOL_PythonException(ZOL_MsgString(), "NoFileSystemError", "", "");
        return ZOL_OnlyPointer<Storage::FileSystem>(new DescribedFileSystem(mPlace));
    }
    ZOL_OnlyPointer<Storage::VolumeGroup> getVolumeGroup() override {
        // The group gets the whole place, this volume included, but looks only at the group's
        // name, so it lists all volumes of the group.
        return ZOL_OnlyPointer<Storage::VolumeGroup>(new DescribedGroup(mPlace));
    }

    void rename(const ZOL_CString&) override { refuse(); }
    bool isActive() override { refuse(); }
    void start() override { refuse(); }
    void stop() override { refuse(); }

private:
    const StoragePlace mPlace;
};

class DescribedManager : public Storage::VolumeManager {
public:
    explicit DescribedManager(const StorageDescription& storage) : mStorage(storage) {}

    Storage::OwnedList<Storage::VolumeGroup> getAllVolumeGroups() override {
        ZOL_OwnedObjects<Storage::VolumeGroup> groups;
        // Each group gets a place with an empty volume; its volumes and LUNs are looked up in the
        // description only when somebody asks for them.
        for (const auto& group : mStorage.groups)
            groups.push_back(
                std::make_unique<DescribedGroup>(StoragePlace{mStorage, group.first, {}}));
        return ZOL_giveObjects(std::move(groups));
    }

    ZOL_OnlyPointer<Storage::VolumeGroup> getVolumeGroup(const ZOL_CString&) override { refuse(); }
    ZOL_OnlyPointer<Storage::VolumeGroup> importVolumeGroup(const ZOL_CString&, Storage::Options&,
                                                            ZOL_List<ZOL_CString>&,
                                                            const ZOL_CString&, bool) override {
        refuse();
    }
    void exportVolumeGroup(const ZOL_CString&) override { refuse(); }
    void destroyVolumeGroup(const ZOL_CString&) override { refuse(); }
    Storage::OwnedList<Storage::PhysicalVolume> getAllPhysicalVolumes() override { refuse(); }
    ZOL_CString getName() override { refuse(); }
    void rescan() override { refuse(); }

private:
    const StorageDescription& mStorage;
};

// The map of managers holds the address of a member of this same object, so a copy would point
// into the one it was made from. The manager is declared before the map and thus outlives it.
class DescribedStorage : public ZOL_OsAdapterInterface {
public:
    explicit DescribedStorage(StorageDescription& storage) : mStorage(storage), mManager(storage) {
        mManagers.insert("LVM", &mManager);
    }

    // Knows mounted file systems by their mount points only.
    ZOL_OnlyPointer<FileSystem> getFileSystem(const ZOL_CString& path) override {
        const std::string name = path.data();
        // Counted before anything can fail, so refused questions count too. The path must equal a
        // mount point exactly: with /db/data described, /db/data/sub ends in the exception below.
        // If two volumes share a mount point, the one in the alphabetically first group answers.
        ++mStorage.questions[name];
        mStorage.check(name);
        for (const auto& [group, content] : mStorage.groups)
            for (const auto& volume : content.volumes)
                if (volume.mountPoint == name)
                    return ZOL_OnlyPointer<FileSystem>(
                        new DescribedFileSystem({mStorage, group, volume}));
        throw ZOL_Exception(path, 1);
    }

    void setTracing(bool, const ZOL_CString&) override { refuse(); }
    // The reference leads to a member and is valid only as long as the adapter.
    VolumeManagers& getAllVolumeManagers() override { return mManagers; }
    VolumeManager* getVolumeManagerByName(const ZOL_CString&) override { refuse(); }
    void rescan() override { refuse(); }
    OwnedList<PhysicalDevice> getAllPhysicalDevices(int) override { refuse(); }
    bool isMountPointInUse(const ZOL_CString&) override { refuse(); }
    ZOL_OnlyPointer<PhysicalDevice> getPhysicalDevice(const ZOL_CString&) override { refuse(); }
    // Answers with empty contents instead of refusing, so this question does not end a test.
    LunContents getLunContents(const ZOL_CString&) override { return {}; }
    void prepareGetPVfromASMidentifier() override { refuse(); }
    ZOL_OnlyPointer<PhysicalDevice> getPVfromASMidentifier(const ZOL_CString&) override {
        refuse();
    }

private:
    StorageDescription& mStorage;
    DescribedManager mManager;
    VolumeManagers mManagers;
};

// LUNs, groups, volumes and file systems lead to one another, so whichever class comes first needs
// one that is not complete yet. The bodies that create such objects therefore stand after all the
// classes.
inline ZOL_OnlyPointer<Storage::VolumeGroup> DescribedLun::getVolumeGroup() {
    return ZOL_OnlyPointer<Storage::VolumeGroup>(new DescribedGroup(mPlace));
}

inline Storage::OwnedList<Storage::LogicalVolume> DescribedGroup::getLogicalVolumes() {
    ZOL_OwnedObjects<Storage::LogicalVolume> volumes;
    // Keeps the order of the description and gives each volume a place of its own.
    for (const auto& volume : mPlace.storage.groups.at(mPlace.group).volumes)
        volumes.push_back(
            std::make_unique<DescribedVolume>(StoragePlace{mPlace.storage, mPlace.group, volume}));
    return ZOL_giveObjects(std::move(volumes));
}

inline ZOL_OnlyPointer<Storage::LogicalVolume> DescribedFileSystem::getLogicalVolume() {
    // Fails by the bare name of the volume, whereas the opposite way fails by its device path, so
    // either direction can be broken alone.
    mPlace.storage.check(mPlace.volume.name);
    return ZOL_OnlyPointer<Storage::LogicalVolume>(new DescribedVolume(mPlace));
}
