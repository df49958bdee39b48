/*
 * Judges the file systems that the inherited collect has gathered. validate goes through its tests
 * in order and returns at the first finding; the list of types is the answer when there is none.
 * checkFsTypes hands one map after the other to collectFsTypes, which gathers types and mixed
 * volume groups in the members that validate then puts into its text.
 */
#include "checker/zol-filesystemtypecheck.h"

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-filesystemtypecheck";

using Os = ZOL_CollectorOs;

ZOL_CString joined(const ZOL_Collection<ZOL_CString>& names) {
    ZOL_CString text;
    ZOL_UnsafeCollectionIterator<ZOL_CString> name(names);
    for (const char* separator = ""; name(); separator = ",")
        text.append(separator).append(name.peek());
    return text;
}

}  // namespace

ZOL_CString ZOL_FileSystemTypeCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Has to be the first test: for ASM the inherited collect leaves mpOs null, and getOs in the
    // later ones would raise.
    if (isOnAsm(*getApp()))
        return "asm";
    if (checkForOsError())
        return "Error obtaining filesystem information";
    if (checkForUnexpectedFsType())
        return "Unexpected type of file system found for path(s): " +
               joined(mUnexpectedMountPoints);
    if (checkFsTypes()) {
        const ZOL_CString volumeGroups = joined(mMixedVolumeGroups);
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(9037, "FILESYSTEMTYPE_MIX", volumeGroups.data()));
        auto partition = getApp()->getPartitions();
        while (partition())
            reportWaysOut(partition.key(), partition.peek());
        return "Unsupported mix of file system types found on VG(s): " + volumeGroups;
    }
    // The list is complete here, since checkFsTypes stops early only when it has found a mix.
    return joined(mFsTypes);
}

// Ends with the first map that shows a mix.
bool ZOL_FileSystemTypeCheck::checkFsTypes() {
    ZOL_OPERATION(APPLICATION_MIN);
    auto host = getApp()->getHosts();
    while (host())
        for (const Os::FILE_TYPE type : {Os::DATA_FILE, Os::REDOLOG_FILE}) {
            // A null map is skipped: it adds no types and counts as no mix.
            const Os::FileSystems* fileSystems = getOs()->getMhsMountPoint2Fs(host.key(), type);
            if (fileSystems && collectFsTypes(*fileSystems))
                return true;
        }
    return collectFsTypes(getOs()->getMhsMountPoint2ControlFs());
}

// mhsVgName2FsType outlives the call, so a mix spread over the data files' map and the log files'
// map is found too. The first type stays the measure: if vg1 is met with ext4, xfs and xfs, ext4
// is stored and vg1 is appended twice.
bool ZOL_FileSystemTypeCheck::collectFsTypes(const Os::FileSystems& fileSystems) {
    ZOL_OPERATION(APPLICATION_MIN);
    bool isErrorFound = false;
    ZOL_UnsafeMapIterator<ZOL_CString, Os::FileSystem*> fileSystem(fileSystems);
    while (fileSystem()) {
        const ZOL_CString type = fileSystem.peek()->getFsType();
        const ZOL_CString volumeGroup = fileSystem.peek()->getVolumeGroup();
        mFsTypes.insert(type);
        const ZOL_CString* firstType = mhsVgName2FsType.peekValue(volumeGroup);
        if (!firstType) {
            mhsVgName2FsType.insert(volumeGroup, type);
        } else if (*firstType != type) {
            mMixedVolumeGroups.append(volumeGroup);
            isErrorFound = true;
        }
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, isErrorFound);
    return isErrorFound;
}
