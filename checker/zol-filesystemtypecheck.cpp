#include "checker/zol-filesystemtypecheck.h"

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-filesystemtypecheck";

using Os = ZOL_CollectorOs;

void addTo(ZOL_CString& list, const ZOL_CString& name) {
    list.append(list.isNull() ? "" : ",").append(name);
}

void reportUnexpectedType(const ZOL_CString& host, const ZOL_CString& mountPoint,
                          const ZOL_CString& type) {
    ZOL_DefaultLog::writeMessage(
        host == Os::LOCALHOST
            ? ZOL_NlsWrapper_getMessage(9036, "FILESYSTEMTYPE_MISMATCH", mountPoint.data(),
                                        type.data())
            : ZOL_NlsWrapper_getMessage(9060, "FILESYSTEMTYPE_MISMATCH_ON_HOST", mountPoint.data(),
                                        host.data(), type.data()));
}

}  // namespace

ZOL_CString ZOL_FileSystemTypeCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (checkForOsError())
        return "Error obtaining filesystem information";
    if (checkForUnexpectedFsType())
        return "Unexpected type of file system found for path(s): " + mUnexpectedMountPoints;
    if (checkFsTypes()) {
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(9037, "FILESYSTEMTYPE_MIX", mMixedVolumeGroups.data()));
        return "Unsupported mix of file system types found on VG(s): " + mMixedVolumeGroups;
    }
    ZOL_CString types;
    ZOL_UnsafeCollectionIterator<ZOL_CString> type(mFsTypes);
    while (type())
        addTo(types, type.peek());
    return types;
}

bool ZOL_FileSystemTypeCheck::checkForUnexpectedFsType() {
    ZOL_OPERATION(APPLICATION_MIN);
    const Os::Map<Os::Names>& hosts = getOs()->getBadFsTypeList();
    ZOL_UnsafeMapIterator<ZOL_CString, Os::Names> host(hosts);
    while (host()) {
        ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> mountPoint(host.peek());
        while (mountPoint()) {
            addTo(mUnexpectedMountPoints, mountPoint.key());
            reportUnexpectedType(host.key(), mountPoint.key(), mountPoint.peek());
        }
    }
    return !hosts.isEmpty();
}

// Ends with the first map that has a mix.
bool ZOL_FileSystemTypeCheck::checkFsTypes() {
    ZOL_OPERATION(APPLICATION_MIN);
    auto host = getApp()->getHosts();
    while (host())
        for (const Os::FILE_TYPE type : {Os::DATA_FILE, Os::REDOLOG_FILE}) {
            const Os::FileSystems* fileSystems = getOs()->getMhsMountPoint2Fs(host.key(), type);
            if (fileSystems && collectFsTypes(*fileSystems))
                return true;
        }
    return collectFsTypes(getOs()->getMhsMountPoint2ControlFs());
}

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
            addTo(mMixedVolumeGroups, volumeGroup);
            isErrorFound = true;
        }
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, isErrorFound);
    return isErrorFound;
}
