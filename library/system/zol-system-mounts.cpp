#include <sys/stat.h>
#include <sys/statvfs.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-mounttable.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-system-mounts";

struct statvfs spaceOf(const ZOL_CString& path) {
    struct statvfs space;
    if (statvfs(path.data(), &space) == 0)
        return space;
    const int error = errno;
    throw ZOL_Exception(
        ZOL_NlsWrapper_getMessage(327, "QPM1318E", error, zol_errno_text(error).data()));
}

ZOL_CString sizeColumn(unsigned long bytes) {
    return ZOL_System::sizeToString(bytes, 9).toAscii();
}

}  // namespace

void ZOL_System::getUsedMountPointsLinux(ZOL_List<ZOL_CString>& mountPoints) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_MountTable table;
    while (const mntent* mounted = table.next()) {
        const ZOL_CString mountPoint = mounted->mnt_dir;
        ZOL_TRACE(APPLICATION_MIN, "Mount point: '" << mountPoint << "'");
        if (!mountPoint.isNull())
            mountPoints.append(mountPoint);
    }
}

bool ZOL_System::isFileSystemMountedAtPath(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, path.data());
    ZOL_List<ZOL_CString> mountPoints;
    getUsedMountPointsLinux(mountPoints);
    return mountPoints.contains(path);
}

void ZOL_System::getDeviceAndMountFromPath(const ZOL_CString& path, ZOL_CString& device,
                                           ZOL_CString& mountPoint, bool) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN,
              "Searching for mountpoint and device related to path: '" << path << "'");
    struct stat file;
    if (stat(path.data(), &file) != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);

    ZOL_MountTable table;
    while (const mntent* mounted = table.next()) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, mounted->mnt_fsname);
        ZOL_TRACE_VALUE(APPLICATION_MIN, mounted->mnt_dir);
        struct stat root;
        if (stat(mounted->mnt_dir, &root) != 0) {
            ZOL_TRACE(APPLICATION_MIN, "errorNumber=" << errno);
        } else if (root.st_dev == file.st_dev) {
            device = mounted->mnt_fsname;
            mountPoint = mounted->mnt_dir;
            ZOL_TRACE(APPLICATION_MIN,
                      "Found mountpoint :'" << mountPoint << "' and device: '" << device << "'");
            return;
        }
    }
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(524, "FILE_SYSTEM_NOT_FOUND", path.data()));
}

long ZOL_System::getFilesystemFreeSpace(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const struct statvfs space = spaceOf(path);
    return space.f_bfree * space.f_frsize;
}

long ZOL_System::getFilesystemUsedSpace(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const struct statvfs space = spaceOf(path);
    return (space.f_blocks - space.f_bfree) * space.f_frsize;
}

long ZOL_System::getFilesystemFreeSpaceNonPriviledged(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    struct statvfs space;
    if (statvfs(path.data(), &space) != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
    return space.f_bavail * space.f_frsize;
}

void ZOL_System::checkMinimumFilesystemFreeSpace(const ZOL_CString& fileName,
                                                 unsigned long requiredMiB) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const unsigned long requiredSpaceInBytes = requiredMiB << 20;
    const unsigned long freeSpaceInBytes = getFilesystemFreeSpaceNonPriviledged(fileName);
    ZOL_TRACE_VALUE(APPLICATION_MIN, requiredSpaceInBytes);
    ZOL_TRACE_VALUE(APPLICATION_MIN, fileName.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, freeSpaceInBytes);
    if (freeSpaceInBytes < requiredSpaceInBytes)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
            328, "INSUFFICIENT_FREESPACE", sizeColumn(requiredSpaceInBytes).data(),
            getFullPathName(fileName).data(), sizeColumn(freeSpaceInBytes).data()));
}
