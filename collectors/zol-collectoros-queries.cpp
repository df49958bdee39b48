/*
 * Answers questions about the collected file systems, volume groups and files. The public path is
 * nearly the same throughout: collectData runs first, directly or through collectedHost, then
 * keyOfHost turns the host into the key its data is stored under, and the maps are read with that
 * key. Some lookups demand an entry, while others return null or an empty name without one.
 * Several getters return references or pointers into the collector's own maps, so a caller that
 * writes through them changes the collector.
 */
#include "collectors/zol-collectoros.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "osadapter/zol-ownedobjects.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";
constexpr auto MUST_EXIST = ZOL_MapCreationType::MUST_EXIST;

}  // namespace

// Where data files are recorded for a single host, that entry is taken to be LOCALHOST, whatever
// name is asked for. With three entries, a name is used as it stands.
ZOL_CString ZOL_CollectorOs::keyOfHost(const ZOL_CString& host) const {
    return mhsMountPoint2Fs[DATA_FILE].entries() == 1 ? LOCALHOST : host;
}

ZOL_CString ZOL_CollectorOs::collectedHost(const ZOL_CString& host) {
    // Comes first because collecting fills the map whose entries keyOfHost counts.
    collectData();
    return keyOfHost(host);
}

bool ZOL_CollectorOs::isHasControlfiles() {
    return !getMhsMountPoint2ControleFileList().isEmpty();
}

ZOL_Set<ZOL_CString> ZOL_CollectorOs::getVgList(FILE_TYPE type, ZOL_CString host) {
    ZOL_OPERATION(APPLICATION_MIN);
    host = collectedHost(host);
    // Control files have one map for the whole database, so the host does not matter for them.
    const VolumeGroups& volumeGroups =
        type == CONTROL_FILE ? mhsControlVgName2Vg : mhsVgName2Vg[perHost(type)](host, MUST_EXIST);
    ZOL_Set<ZOL_CString> names;
    ZOL_UnsafeMapIterator<ZOL_CString, VolumeGroup*> volumeGroup(volumeGroups);
    while (volumeGroup())
        names.insert(volumeGroup.key());
    return names;
}

// For control files the mount points are appended, one for each logical volume, so what the
// caller's list held before stays in it. For the other types the names come from the record of the
// host, which must have been collected before the call.
void ZOL_CollectorOs::getMountPointsFromVg(const ZOL_CString& volumeGroup, FILE_TYPE type,
                                           ZOL_List<ZOL_CString>& mountPoints, ZOL_CString host) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (type == CONTROL_FILE) {
        OsVolumeGroups volumeGroups = getVgMaps(type);
        auto* found = volumeGroups(volumeGroup, MUST_EXIST);
        for (const auto& volume : ZOL_takeObjects(found->getLogicalVolumes()))
            mountPoints.append(volume->getFileSystem()->getMountPoint());
        return;
    }
    auto& volumeGroups = mhsVgName2Vg[perHost(type)](keyOfHost(host), MUST_EXIST);
    mountPoints.setContent(volumeGroups(volumeGroup, MUST_EXIST)->getMountPoints());
}

// Both the host and the mount point must be known: each of the two lookups demands its entry.
ZOL_CollectorOs::FileSystem* ZOL_CollectorOs::getPFsForMountPoint(const ZOL_CString& mountPoint,
                                                                  FILE_TYPE type,
                                                                  ZOL_CString host) {
    ZOL_OPERATION(APPLICATION_MIN);
    host = collectedHost(host);
    return mhsMountPoint2Fs[perHost(type)](host, MUST_EXIST)(mountPoint, MUST_EXIST);
}

ZOL_CollectorOs::VolumeGroup* ZOL_CollectorOs::getPVgForMountPoint(const ZOL_CString& mountPoint,
                                                                   FILE_TYPE type,
                                                                   ZOL_CString host) {
    ZOL_OPERATION(APPLICATION_MIN);
    host = collectedHost(host);
    // The host is already a key here and is turned into one again, without harm: LOCALHOST stays
    // LOCALHOST, and with several hosts the name stays as it is.
    const ZOL_CString name = getPFsForMountPoint(mountPoint, type, host)->getVolumeGroup();
    return mhsVgName2Vg[perHost(type)](host, MUST_EXIST)(name, MUST_EXIST);
}

// Two volume groups belong together as soon as they share one disk: with the first on disks 1 and
// 2 and the other on 2 and 3, disk 2 decides. Equal names give true before anything is collected
// or looked up.
bool ZOL_CollectorOs::areCopiedTogether(const ZOL_CString& volumeGroup, FILE_TYPE type,
                                        const ZOL_CString& other, FILE_TYPE otherType,
                                        ZOL_CString host) {
    if (volumeGroup == other)
        return true;
    host = collectedHost(host);
    // Looks up without demanding an entry, so an unknown host or volume group gives null.
    const auto recordOf = [&](const ZOL_CString& name, FILE_TYPE ofType) {
        const VolumeGroups* volumeGroups = mhsVgName2Vg[perHost(ofType)].peekValue(host);
        VolumeGroup* const* record = volumeGroups ? volumeGroups->peekValue(name) : nullptr;
        return record ? *record : nullptr;
    };
    const VolumeGroup* const record = recordOf(volumeGroup, type);
    const VolumeGroup* const otherRecord = recordOf(other, otherType);
    // Without both records there are no disks to compare, and the answer is no.
    if (!record || !otherRecord)
        return false;
    auto lun = record->getPhysicalVolumes();
    while (lun())
        if (otherRecord->liesOnDisk(lun.key()->getBlockDevicePath()))
            return true;
    return false;
}

// May return null, since a host can also have sent a null record, which takeFacts keeps.
ZOL_CollectorOs::VolumeGroup* ZOL_CollectorOs::getRootVg(ZOL_CString host) {
    ZOL_OPERATION(APPLICATION_MIN);
    VolumeGroup* root = nullptr;
    mhsHost2RootVg.findValue(collectedHost(host), root);
    return root;
}

// The empty name stands for two cases: the host has no entry, or the path has no volume group
// there. A host that reported nothing has no entry after takeFacts, so neither case is an error.
ZOL_CString ZOL_CollectorOs::getForbiddenVg(const ZOL_CString& path, ZOL_CString host) {
    ZOL_OPERATION(APPLICATION_MIN);
    const VolumeGroups* volumeGroups = mhsForbiddenFiles2Vg.peekValue(collectedHost(host));
    VolumeGroup* found = nullptr;
    return volumeGroups && volumeGroups->findValue(path, found) ? found->getName() : "";
}

// Comes from the session, which visitFields does not show: neither streams nor copies from other
// hosts bring this data.
ZOL_CollectorOs::OsVolumeGroups ZOL_CollectorOs::getVgMaps(FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    collectData();
    return mSession.mhsVgName2OsVg[ofFiles(type)];
}

ZOL_CollectorOs::Map<ZOL_CollectorOs::Names>& ZOL_CollectorOs::getBadFsTypeList() {
    ZOL_OPERATION(APPLICATION_MIN);
    collectData();
    return mBadFsTypeList;
}

ZOL_CollectorOs::NameSets& ZOL_CollectorOs::getOsErrorFileList() {
    ZOL_OPERATION(APPLICATION_MIN);
    collectData();
    return mOsErrorFileList;
}

ZOL_CollectorOs::FileSystems& ZOL_CollectorOs::getMhsMountPoint2ControlFs() {
    ZOL_OPERATION(APPLICATION_MIN);
    collectData();
    return mhsMountPoint2ControlFs;
}

ZOL_CollectorOs::NameSets& ZOL_CollectorOs::getMhsMountPoint2ControleFileList() {
    ZOL_OPERATION(APPLICATION_MIN);
    collectData();
    return mhsMountPoint2ControlFileList;
}

ZOL_CollectorOs::OsFileSystems& ZOL_CollectorOs::getMhsMountPoint2DataFileFs() {
    ZOL_OPERATION(APPLICATION_MIN);
    collectData();
    return mSession.mhsMountPoint2OsFs[DATA_FILE];
}

// Null where the host has no entry, while getMhsMountPoint2FileList demands one.
ZOL_CollectorOs::FileSystems* ZOL_CollectorOs::getMhsMountPoint2Fs(ZOL_CString host,
                                                                   FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    host = collectedHost(host);
    return mhsMountPoint2Fs[perHost(type)].peekValue(host);
}

// For control files the host makes no difference and the result is never null. For the other types
// it is null where the host has no list.
ZOL_CollectorOs::Names* ZOL_CollectorOs::getMhsFile2MountPoint(ZOL_CString host, FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    host = collectedHost(host);
    return type == CONTROL_FILE ? &mhsControlFile2MountPoint
                                : mhsHost2FileList[perHost(type)].peekValue(host);
}

ZOL_CollectorOs::NameSets& ZOL_CollectorOs::getMhsMountPoint2FileList(ZOL_CString host,
                                                                      FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    host = collectedHost(host);
    return mhsMountPoint2FileList[perHost(type)](host, MUST_EXIST);
}

ZOL_CollectorOs::NameSets& ZOL_CollectorOs::getMhsMountPoint2DataFileList() {
    return getMhsMountPoint2FileList(LOCALHOST, DATA_FILE);
}

// The entry itself is the answer: takeFacts removes it when a host reports no bad file systems.
bool ZOL_CollectorOs::hasBadFileSystems(ZOL_CString host) {
    ZOL_OPERATION(APPLICATION_MIN);
    return mhsBadFS2VgName.contains(collectedHost(host));
}

// Ask hasBadFileSystems first, because the entry must exist. The caller gets a copy.
ZOL_CollectorOs::Names ZOL_CollectorOs::getBadFileSystemsHash(ZOL_CString host) {
    ZOL_OPERATION(APPLICATION_MIN);
    return mhsBadFS2VgName(collectedHost(host), MUST_EXIST);
}
