// What the check tells about each finding. Databases on NFS have messages of their own, and only
// messages about other hosts name the host.
#include "checker/zol-volumelayoutcheck.h"
#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"

// Two questions choose the message, whether the host is the local one and whether the instance is
// on NFS: 9017 or 9029 for the local host, 9063 or 9064 for another. Within each pair the key and
// the arguments are the same, so only the number tells NFS apart.
void ZOL_VolumeLayoutCheck::reportSharedFileSystem(const ZOL_CString& mountPoint,
                                                   const ZOL_CString& volumeGroup,
                                                   const ZOL_CString& host) {
    const bool isNfs = getOs()->isNFSInstance();
    ZOL_DefaultLog::writeError(
        isLocal(host)
            ? ZOL_NlsWrapper_getMessage(isNfs ? 9029 : 9017, "PREINSTALL_DATA_LOG_SAME_FS",
                                        mountPoint.data(), volumeGroup.data())
            : ZOL_NlsWrapper_getMessage(isNfs ? 9064 : 9063, "PREINSTALL_DATA_LOG_SAME_FS_ON_HOST",
                                        host.data(), mountPoint.data(), volumeGroup.data()));
}

void ZOL_VolumeLayoutCheck::reportSharedVG(const ZOL_CString& volumeGroup,
                                           const ZOL_CString& host) {
    const bool isNfs = getOs()->isNFSInstance();
    // Both branches use the same two message numbers, so both pass three arguments; the local one
    // fills up with empty strings.
    ZOL_DefaultLog::writeError(
        isLocal(host)
            ? ZOL_NlsWrapper_getMessage(isNfs ? 9031 : 9018, "PREINSTALL_DATA_LOG_VG",
                                        volumeGroup.data(), "", "")
            : ZOL_NlsWrapper_getMessage(isNfs ? 9031 : 9018, "PREINSTALL_DATA_LOG_VG", host.data(),
                                        volumeGroup.data(), getApp()->getDbName().data()));
}

// Each in a line of its own.
ZOL_CString ZOL_VolumeLayoutCheck::filesAt(const Names& mountPoints,
                                           ZOL_CollectorOs::FILE_TYPE type,
                                           const ZOL_CString& host) {
    // The map of control files is asked for without a host, so for CONTROL_FILE the host has no
    // influence on the result.
    const ZOL_CollectorOs::NameSets& allFiles =
        type == ZOL_CollectorOs::CONTROL_FILE ? getOs()->getMhsMountPoint2ControleFileList()
                                              : getOs()->getMhsMountPoint2FileList(host, type);
    ZOL_UnsafeCollectionIterator<ZOL_CString> mountPoint(mountPoints);
    ZOL_CString files;
    // A mount point without files of this type has no entry in the map and adds nothing. With /a
    // and /b given and files only at /a, the result lists those of /a; if neither has any, it
    // stays empty.
    while (mountPoint())
        if (const Names* there = allFiles.peekValue(mountPoint.peek()))
            files.append(ZOL_linesOf(there->getUnsafeCollectionIterator()));
    return files;
}

void ZOL_VolumeLayoutCheck::reportFilesInRootVG(const ZOL_CollectorOs::VolumeGroup& root,
                                                ZOL_CollectorOs::FILE_TYPE type,
                                                const ZOL_CString& host) {
    const ZOL_CString files = filesAt(root.getMountPoints(), type, host);
    const bool isNfs = getOs()->isNFSInstance();
    // The value of type is the index, so the words must stand in the order of the FILE_TYPE values
    // for data, log and control files, and a type with a value above 2 would read past the end.
    const char* const kinds[] = {"data", isLocal(host) ? "redolog" : "log", "control"};
    ZOL_DefaultLog::writeError(
        isLocal(host)
            ? ZOL_NlsWrapper_getMessage(isNfs ? 9030 : 9020, "PREINSTALL_CONTAINING_ROOT_VG",
                                        kinds[type], files.data())
            : ZOL_NlsWrapper_getMessage(isNfs ? 9062 : 9061,
                                        "PREINSTALL_CONTAINING_ROOT_VG_ON_HOST", kinds[type],
                                        host.data(), files.data()));
}

void ZOL_VolumeLayoutCheck::reportFilesBesideSystem(const Names& mountPoints,
                                                    const ZOL_CString& host) {
    ZOL_CString files = filesAt(mountPoints, ZOL_CollectorOs::DATA_FILE, host) +
                        filesAt(mountPoints, ZOL_CollectorOs::REDOLOG_FILE, host);
    // filesAt() cannot tell the control files of one host from those of another, so they are added
    // only for the local one.
    if (isLocal(host))
        files += filesAt(mountPoints, ZOL_CollectorOs::CONTROL_FILE, host);
    ZOL_DefaultLog::writeError(
        isLocal(host) ? ZOL_NlsWrapper_getMessage(9145, "FILES_ON_DISKS_OF_SYSTEM", files.data())
                      : ZOL_NlsWrapper_getMessage(9146, "FILES_ON_DISKS_OF_SYSTEM_ON_HOST",
                                                  host.data(), files.data()));
}

void ZOL_VolumeLayoutCheck::reportUnreadable(const ZOL_CString& reason, const ZOL_CString& host) {
    ZOL_DefaultLog::writeError(
        isLocal(host) ? ZOL_NlsWrapper_getMessage(9113, "DISK_CONTENTS_UNREADABLE", reason.data())
                      : ZOL_NlsWrapper_getMessage(9114, "DISK_CONTENTS_UNREADABLE_ON_HOST",
                                                  host.data(), reason.data()));
}

// The two names together say what was found. Equal names that begin with a slash stand for data
// outside any volume group: /dev/sdc twice gives 9143. Equal names without it stand for a whole
// volume group: vg1 twice gives 9111. Different names stand for a file system within a group: lv1
// and vg1 give 9038. For another host the numbers are 9144, 9112 and 9073.
void ZOL_VolumeLayoutCheck::reportBadFileSystem(const ZOL_CString& fileSystem,
                                                const ZOL_CString& volumeGroup,
                                                const ZOL_CString& host) {
    // This case must come before the next one, whose condition it meets as well. An index of 0
    // means that the slash is the first character; a slash further on in the name does not count.
    if (fileSystem == volumeGroup && fileSystem.index("/") == 0) {
        ZOL_DefaultLog::writeError(
            isLocal(host)
                ? ZOL_NlsWrapper_getMessage(9143, "FOREIGN_DATA_ON_DISKS", fileSystem.data())
                : ZOL_NlsWrapper_getMessage(9144, "FOREIGN_DATA_ON_DISKS_OF_HOST", host.data(),
                                            fileSystem.data()));
        return;
    }
    if (fileSystem == volumeGroup) {
        ZOL_DefaultLog::writeError(
            isLocal(host)
                ? ZOL_NlsWrapper_getMessage(9111, "FOREIGN_VG_ON_DISKS", volumeGroup.data())
                : ZOL_NlsWrapper_getMessage(9112, "FOREIGN_VG_ON_DISKS_OF_HOST", host.data(),
                                            volumeGroup.data()));
        return;
    }
    // One that is not mounted may go by the name of its logical volume.
    const ZOL_CString place =
        fileSystem.index("/") == 0 ? fileSystem : "/dev/" + volumeGroup + "/" + fileSystem;
    // By now place is an absolute path: /opt/x has stayed as it was, while lv1 in vg1 has become
    // /dev/vg1/lv1.
    ZOL_DefaultLog::writeError(
        isLocal(host) ? ZOL_NlsWrapper_getMessage(9038, "BAD_FILESYSTEM_IN_VG", place.data(),
                                                  volumeGroup.data())
                      : ZOL_NlsWrapper_getMessage(9073, "BAD_FILESYSTEM_IN_VG_ON_HOST",
                                                  place.data(), volumeGroup.data(), host.data(),
                                                  getApp()->getDbName().data()));
}

void ZOL_VolumeLayoutCheck::reportForbiddenFolder(const ZOL_CString& path,
                                                  const ZOL_CString& volumeGroup,
                                                  const ZOL_CString& host) {
    const bool isNfs = getOs()->isNFSInstance();
    // The message number depends on NFS alone, not on the host, so both branches have to pass
    // three arguments; for the local host the last one is empty.
    ZOL_DefaultLog::writeError(
        isLocal(host) ? ZOL_NlsWrapper_getMessage(isNfs ? 9028 : 9023, "PREINSTALL_FORBIDDEN_FILE",
                                                  volumeGroup.data(), path.data(), "")
                      : ZOL_NlsWrapper_getMessage(isNfs ? 9028 : 9023, "PREINSTALL_FORBIDDEN_FILE",
                                                  volumeGroup.data(), host.data(), path.data()));
}
