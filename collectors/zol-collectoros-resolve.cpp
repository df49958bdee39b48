/*
 * Follows one database file at a time from its path to its mount point, file system, logical
 * volume and volume group. addFileToListOfFs is the entrance and sorts failures into lists;
 * resolveMountPoint remembers results and failures by file type and mount point, so that further
 * files on the same mount need no new query; findFileSystem asks the adapter. Adapter objects
 * found on the way stay in the session, where createVgList picks them up later.
 */
#include <cerrno>

#include "collectors/zol-collectoros-answers.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-fstypeexception.h"
#include "osadapter/zol-nfsosadapter.h"
#include "osadapter/zol-pythonexception.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

using Storage = ZOL_OsAdapterInterface;

ZOL_OnlyPointer<Storage::LogicalVolume> logicalVolumeOf(Storage::FileSystem& fileSystem,
                                                        const ZOL_CString& mountPoint) {
    try {
        return fileSystem.getLogicalVolume();
    } catch (const ZOL_PythonException& e) {
        ZOL_TRACE(APPLICATION_MIN, e.getMessage().toAscii());
        // The longer name contains the shorter one, so it has to be tested first. Otherwise a file
        // system in several volume groups would be reported as lying in none.
        if (e.getType().contains("PartlyNoLogicalVolumeError"))
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(9153, "FILE_SYSTEM_IN_SEVERAL_VGS", mountPoint.data()));
        if (e.getType().contains("NoLogicalVolumeError"))
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(9132, "FILE_SYSTEM_IN_NO_VG", mountPoint.data()));
        // Other Python failures go on unchanged, so that resolveMountPoint can still tell whether
        // they are unanswered.
        throw;
    }
}

}  // namespace

ZOL_CString ZOL_CollectorOs::addFileToListOfFs(const ZOL_CString& file, FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The first file decides for the whole collector, and the adapter must be switched before
    // anything is asked about that file.
    if (!mIsNfsChecked && ZOL_NFSOsAdapter::isNFS(file))
        switchToNFS();
    mIsNfsChecked = true;

    // Declared outside the try block because the handlers and the return need it. After a failure
    // in resolveMountPoint it still holds the mount point that was located.
    ZOL_CString mountPoint;
    try {
        if (!mSession.mAnswers)
            mSession.mAnswers = std::make_shared<Answers>();
        const auto place = mSession.mAnswers->mountPoints.locate(file);
        mountPoint = place.mountPoint;
        if (mountPoint.isNull()) {
            ZOL_TRACE(APPLICATION_MIN, "MountPoint is Null, something is wrong");
            throw ZOL_FileIOException(file, ENOENT, ZOL_FileIOException::READ_FAILED);
        }
        // Noted before the file system is resolved, so files whose resolution fails are included.
        if (type != CONTROL_FILE)
            mSession.mAnswers->named.add(file, type, place);
        // From here on the file stands under the name used for the file system's record. If it was
        // located on /mnt/a and the volume group names /db, its list is the one under /db.
        mountPoint = resolveMountPoint(mountPoint, type);
        localFileLists(type)(mountPoint, ZOL_MapCreationType::CREATE).insert(file);
    } catch (const ZOL_FSTypeException& e) {
        ZOL_TRACE(APPLICATION_MIN,
                  "file system for " << file << " is of unexpected type " << e.getFSType());
        Names& types = mBadFsTypeList(LOCALHOST, ZOL_MapCreationType::CREATE);
        if (!types.contains(mountPoint))
            types.insert(mountPoint, e.getFSType());
    } catch (const ZOL_Exception& e) {
        // Passed on without an entry in the error list, since the question is still open.
        if (ZOL_isUnanswered(e))
            throw;
        report(e);
        mOsErrorFileList(LOCALHOST, ZOL_MapCreationType::CREATE).insert(file);
    }
    return mountPoint;
}

void ZOL_CollectorOs::report(const ZOL_Exception& failure) {
    const ZOL_MsgString message = ZOL_messageForUsers(failure);
    // The insertion succeeds only for a text not seen before, which keeps one cause shared by many
    // files to a single log entry. The answers must exist by now; addFileToListOfFs creates them.
    if (mSession.mAnswers->reported.insert(message.toAscii()).second)
        ZOL_DefaultLog::writeError(message);
}

ZOL_CString ZOL_CollectorOs::resolveMountPoint(const ZOL_CString& mountPoint, FILE_TYPE type) {
    // ofFiles throws for OTHER_FILE, so the arrays indexed below with the bare type are reached
    // with a valid one.
    auto& fileSystems = mSession.mAnswers->fileSystems[ofFiles(type)];
    const auto known = fileSystems.find(mountPoint);
    if (known != fileSystems.end())
        return known->second;
    auto& failures = mSession.mAnswers->failures[type];
    const auto failure = failures.find(mountPoint);
    if (failure != failures.end())
        failure->second->rethrow();
    try {
        return fileSystems[mountPoint] = findFileSystem(mountPoint, type);
    } catch (const ZOL_PythonException& e) {
        // Not remembered, so the next file on this mount point asks the adapter again.
        if (ZOL_isUnanswered(e))
            throw;
        const ZOL_Exception answer(ZOL_messageForUsers(e));
        failures[mountPoint] = answer.clone();
        throw answer;
    } catch (const ZOL_Exception& e) {
        // The bare throw keeps the exception's own type, by which addFileToListOfFs recognizes an
        // unexpected file system type.
        failures[mountPoint] = e.clone();
        throw;
    }
}

// One that lies in no volume group has no record, and createVgList reports its mount point. One
// that is mounted in several places is known by the mount point that its volume group names.
ZOL_CString ZOL_CollectorOs::findFileSystem(const ZOL_CString& mountPoint, FILE_TYPE type) {
    auto* const mounted = getOsInterface()->getFileSystem(mountPoint).pop();
    // Must come before logicalVolumeOf, which may throw: the map then already owns the object, and
    // createVgList still meets the file system.
    mSession.mhsMountPoint2OsFs[type].insert(mountPoint, mounted);
    const auto volume = logicalVolumeOf(*mounted, mountPoint);
    // Kept for addVolumeGroupOf, which asks the adapter only where this entry is missing.
    const auto& volumeGroup = mSession.mAnswers->volumeGroups[type][mountPoint] =
        volume->getVolumeGroup();
    const auto fileSystem = volume->getFileSystem();
    mSession.mDatabaseVolumes.insert(volume->getPath());
    const ZOL_CString name = fileSystem->getMountPoint();
    localFileSystems(type).insert(name, new FileSystem(*fileSystem, *volume, *volumeGroup));
    return name;
}

// For data and log files the first call creates the local host's entry. Callers must have ruled
// out OTHER_FILE, for which the array has no element.
ZOL_CollectorOs::FileSystems& ZOL_CollectorOs::localFileSystems(FILE_TYPE type) {
    if (type == CONTROL_FILE)
        return mhsMountPoint2ControlFs;
    return mhsMountPoint2Fs[type](LOCALHOST, ZOL_MapCreationType::CREATE);
}

ZOL_CollectorOs::NameSets& ZOL_CollectorOs::localFileLists(FILE_TYPE type) {
    if (type == CONTROL_FILE)
        return mhsMountPoint2ControlFileList;
    return mhsMountPoint2FileList[type](LOCALHOST, ZOL_MapCreationType::CREATE);
}
