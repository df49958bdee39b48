/*
 * Finds the mount point of a file from the mount number that statx gives, by climbing its
 * canonical path until the parent lies on another mount. The result is remembered by device
 * number, so further files on the same device need one statx and no climb. ZOL_File::getMountPoint
 * begins with an empty memory at each call.
 */
#include "library/system/zol-mountpoints.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <filesystem>

#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"

namespace {

constexpr char SOURCE[] = "zol-mountpoints";

using Path = std::filesystem::path;

// What the kernel tells of a path; no numbers when there is no such path.
ZOL_MountPoints::Place statusOf(const char* path) {
    ZOL_MountPoints::Place place;
    struct statx status;
    if (::statx(AT_FDCWD, path, 0, STATX_TYPE | STATX_INO | STATX_MNT_ID, &status) != 0)
        return place;
    place.mode = status.stx_mode;
    place.file = {makedev(status.stx_dev_major, status.stx_dev_minor), status.stx_ino};
    // Linux does not tell it before 5.8.
    place.mount = (status.stx_mask & STATX_MNT_ID) != 0 ? status.stx_mnt_id : place.file.first;
    return place;
}

// The path must be canonical, as the parents are taken from its text. With /data on mount 40 and /
// on mount 25, /data/a/b climbs to /data/a and /data and stops there, because 25 is not 40. The
// root has no relative part and ends the loop too.
Path mountPointAbove(Path path, std::uint64_t mount) {
    while (path.has_relative_path() && statusOf(path.parent_path().c_str()).mount == mount)
        path = path.parent_path();
    return path;
}

}  // namespace

ZOL_CString ZOL_File::getMountPoint(const ZOL_CString& path) {
    return ZOL_MountPoints().find(path);
}

ZOL_MountPoints::Place ZOL_MountPoints::locate(const ZOL_CString& file) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    Place place = statusOf(file.data());
    const dev_t fileSystem = place.file.first;
    if (fileSystem == 0)
        return place;
    auto mountPoint = mMountPoints.find(fileSystem);
    if (mountPoint == mMountPoints.end()) {
        std::error_code isGone;
        const Path path = std::filesystem::canonical(file.data(), isGone);
        if (isGone)
            return {};
        mountPoint =
            mMountPoints.emplace(fileSystem, mountPointAbove(path, place.mount).c_str()).first;
    }
    place.mountPoint = mountPoint->second;
    return place;
}
