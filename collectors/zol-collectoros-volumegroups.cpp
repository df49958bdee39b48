/*
 * Turns the file systems found for the database's files into records of their volume groups, and
 * looks up volume groups or devices for single paths and identifiers. collectVgLists is the
 * entrance: for database files it runs createVgList, which passes each file system to
 * addVolumeGroupOf; for OTHER_FILE it looks up the root volume group and those of the forbidden
 * paths. Files must have gone through addFileToListOfFs before, since that fills the session's
 * file systems and answers used here. A failure on one mount point is listed and the walk goes on,
 * but an unanswered question ends it.
 */
#include "collectors/zol-collectoros-answers.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-lines.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "osadapter/zol-ownedobjects.h"
#include "osadapter/zol-pythonexception.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

using Storage = ZOL_OsAdapterInterface;

ZOL_OnlyPointer<Storage::VolumeGroup> volumeGroupOf(Storage::FileSystem& fileSystem) {
    return fileSystem.getLogicalVolume()->getVolumeGroup();
}

// A host without a list of files is treated like a list that lacks the file.
const ZOL_CString* valueOf(const ZOL_CollectorOs::Names* names, const ZOL_CString& key) {
    return names ? names->peekValue(key) : nullptr;
}

}  // namespace

void ZOL_CollectorOs::collectVgLists(FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (type != OTHER_FILE) {
        // Later calls find the groups and do nothing. If no group could be added, the next call
        // tries again.
        if (mSession.mhsVgName2OsVg[ofFiles(type)].isEmpty())
            createVgList(type);
        return;
    }
    // A root volume group that was not found is entered as null. The map is then no longer empty,
    // so the question is not repeated.
    if (mhsHost2RootVg.isEmpty())
        mhsHost2RootVg.insert(LOCALHOST, getLocalRootVg());
    if (!mhsForbiddenFiles2Vg.isEmpty())
        return;
    ZOL_UnsafeCollectionIterator<ZOL_CString> path(mForbiddenFiles);
    // Paths without a volume group leave no entry, so unlike the map of root groups this one holds
    // no nulls.
    while (path())
        if (VolumeGroup* volumeGroup = getLocalVgForFile(path.peek()))
            mhsForbiddenFiles2Vg(LOCALHOST, ZOL_MapCreationType::CREATE)
                .insert(path.peek(), volumeGroup);
}

void ZOL_CollectorOs::createVgList(FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    OsFileSystems& fileSystems = mSession.mhsMountPoint2OsFs[ofFiles(type)];
    // A file system of an unexpected type is a fact. A file that nobody could resolve may be found
    // by the next query.
    const bool isAllKnown =
        mBadFsTypeList.contains(LOCALHOST) && !mOsErrorFileList.contains(LOCALHOST);
    // Without file systems the call goes on only if unexpected types were found and no file is
    // unresolved. A single unresolved file beside an unexpected type is enough to throw, and the
    // message then names the unresolved files.
    if (fileSystems.isEmpty() && !isAllKnown)
        throw ZOL_IllegalAccessException(ZOL_NlsWrapper_getMessage(
            9021, "PREINSTALL_OS_FOR_FILE_FAILED",
            ZOL_linesOf(mOsErrorFileList(LOCALHOST, ZOL_MapCreationType::CREATE)
                            .getUnsafeCollectionIterator())
                .data()));
    // The host has its lists also when none of its file systems lies in a volume group.
    localFileSystems(type);
    // Called for their effect: they create the local host's entry where it is missing.
    localFileLists(type);
    localVolumeGroups(type);
    ZOL_UnsafeMapIterator<ZOL_CString, Storage::FileSystem*> fileSystem(fileSystems);
    while (fileSystem()) {
        try {
            addVolumeGroupOf(*fileSystem.value(), fileSystem.key(), type);
        } catch (const ZOL_Exception& e) {
            if (ZOL_isUnanswered(e))
                throw;
            ZOL_TRACE(APPLICATION_MIN,
                      "get VG failed: " << fileSystem.key() << ": " << e.getMessage().toAscii());
            // The entry is a mount point here, while addFileToListOfFs enters files in the same
            // list.
            mOsErrorFileList(LOCALHOST, ZOL_MapCreationType::CREATE).insert(fileSystem.key());
        }
    }
}

void ZOL_CollectorOs::addVolumeGroupOf(Storage::FileSystem& fileSystem,
                                       const ZOL_CString& mountPoint, FILE_TYPE type) {
    auto& volumeGroups = mSession.mAnswers->volumeGroups[type];
    // The entry is there when findFileSystem got as far as the volume group. It is missing, for
    // example, when the logical volume could not be told.
    if (volumeGroups.count(mountPoint) == 0) {
        // What has failed may succeed by now.
        const auto volume = fileSystem.getLogicalVolume();
        mSession.mDatabaseVolumes.insert(volume->getPath());
        volumeGroups[mountPoint] = volume->getVolumeGroup();
    }
    const auto& volumeGroup = volumeGroups[mountPoint];
    // The pop at the end empties the entry, so a later pass over the same mount point has nothing
    // left to do.
    if (!volumeGroup.isValid())
        return;
    const ZOL_CString name = volumeGroup->getName();
    auto& known = mSession.mhsVgName2OsVg[type];
    // With /db/data1 and /db/data2 in one volume group, the first makes the record and the second
    // returns here.
    if (known.contains(name))
        return;
    try {
        // The record is built from a borrowed pointer. If that fails, the entry still owns the
        // adapter's object and the name is not yet known, so another pass can try again.
        localVolumeGroups(type).insert(name, new VolumeGroup(volumeGroup.peek()));
    } catch (const ZOL_Exception& e) {
        if (!ZOL_isUnanswered(e))
            report(e);
        // Thrown on even after the report, so that createVgList can list the mount point.
        throw;
    }
    // Last on purpose: a name in this map means that its record exists too.
    known.insert(name, volumeGroup.pop());
}

ZOL_CollectorOs::VolumeGroups& ZOL_CollectorOs::localVolumeGroups(FILE_TYPE type) {
    if (type == CONTROL_FILE)
        return mhsControlVgName2Vg;
    return mhsVgName2Vg[type](LOCALHOST, ZOL_MapCreationType::CREATE);
}

ZOL_CollectorOs::VolumeGroup* ZOL_CollectorOs::getLocalVgForFile(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        const auto fileSystem = getOsInterface()->getFileSystem(path);
        // The adapter's volume group is a temporary that lives until the constructor has copied
        // from it, and the file system found here is released on return. Only the new record goes
        // to the caller.
        return new VolumeGroup(&*volumeGroupOf(*fileSystem));
    } catch (const ZOL_Exception& e) {
        if (ZOL_isUnanswered(e))
            throw;
        ZOL_TRACE(APPLICATION_MIN,
                  "Something went wrong during get VG, So the VG is not available: "
                      << e.getMessage().toAscii());
        return nullptr;
    }
}

ZOL_CollectorOs::VolumeGroup* ZOL_CollectorOs::getLocalRootVg() {
    return getLocalVgForFile("/");
}

ZOL_CString ZOL_CollectorOs::getLocalVgNamefromFile(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    const auto fileSystem = getOsInterface()->getFileSystem(path);
    // Asks for the name alone and builds no record, which would read the group's logical and
    // physical volumes as well.
    return volumeGroupOf(*fileSystem)->getName();
}

ZOL_CString ZOL_CollectorOs::getLocalRootVgName() {
    return getLocalVgNamefromFile("/");
}

ZOL_Set<ZOL_CollectorOs::VolumeGroup*> ZOL_CollectorOs::getVgsForFiles(
    const ZOL_Collection<ZOL_CString>& files, const ZOL_CString& host) {
    ZOL_OPERATION(APPLICATION_MIN);
    const Names* dataFiles = getMhsFile2MountPoint(host, DATA_FILE);
    const Names* logFiles = getMhsFile2MountPoint(host, REDOLOG_FILE);
    ZOL_Set<VolumeGroup*> volumeGroups;
    ZOL_UnsafeCollectionIterator<ZOL_CString> file(files);
    while (file()) {
        FILE_TYPE type = DATA_FILE;
        // Data files are searched first, so a file on both lists counts as a data file.
        const ZOL_CString* mountPoint = valueOf(dataFiles, file.peek());
        if (!mountPoint) {
            type = REDOLOG_FILE;
            mountPoint = valueOf(logFiles, file.peek());
        }
        // One file on neither list fails the whole call, and the groups found so far are dropped.
        if (!mountPoint)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9079, "PREINSTALL_NO_DATA_OR_LOG_FILE",
                                                          file.peek().data(), host.data(),
                                                          getParams()->getDbName().data()));
        try {
            volumeGroups.insert(getPVgForMountPoint(*mountPoint, type, host));
        } catch (const ZOL_IllegalAccessException&) {
            // Replaces the query's exception by a message that names the file, and the host too
            // unless it is the local one.
            throw ZOL_Exception(
                host == LOCALHOST
                    ? ZOL_NlsWrapper_getMessage(9021, "PREINSTALL_OS_FOR_FILE_FAILED",
                                                file.peek().data())
                    : ZOL_NlsWrapper_getMessage(9059, "PREINSTALL_OS_FOR_FILE_FAILED_ON_HOST",
                                                host.data(), file.peek().data()));
        }
    }
    return volumeGroups;
}

void ZOL_CollectorOs::prepareGetPVfromASMidentifier() {
    ZOL_OPERATION(APPLICATION_MIN);
    getOsInterface()->prepareGetPVfromASMidentifier();
}

ZOL_OnlyPointer<ZOL_CollectorOs::PhysicalVolume> ZOL_CollectorOs::getPVfromASMidentifier(
    const ZOL_CString& identifier) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The device stays the adapter's.
    Storage::PhysicalDevice* device = getOsInterface()->getPVfromASMidentifier(identifier).pop();
    // The type of the pointer selects the constructor for devices, which turns null into an empty
    // record.
    return ZOL_OnlyPointer<PhysicalVolume>(new PhysicalVolume(device));
}
