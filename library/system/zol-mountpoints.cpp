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

// Where a path lies. It has no numbers when there is no such path.
struct Place {
    explicit Place(const Path& path) {
        struct statx status;
        if (::statx(AT_FDCWD, path.c_str(), 0, STATX_MNT_ID, &status) != 0)
            return;
        fileSystem = makedev(status.stx_dev_major, status.stx_dev_minor);
        // Linux does not tell it before 5.8.
        mount = (status.stx_mask & STATX_MNT_ID) != 0 ? status.stx_mnt_id : fileSystem;
    }

    dev_t fileSystem = 0;
    // The kernel's number of the mount through which the path is seen.
    std::uint64_t mount = 0;
};

Path mountPointAbove(Path path) {
    const std::uint64_t mount = Place(path).mount;
    while (path.has_relative_path() && Place(path.parent_path()).mount == mount)
        path = path.parent_path();
    return path;
}

}  // namespace

ZOL_CString ZOL_File::getMountPoint(const ZOL_CString& path) {
    return ZOL_MountPoints().find(path);
}

ZOL_CString ZOL_MountPoints::find(const ZOL_CString& file) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    const Place place(file.data());
    const auto known = mMountPoints.find(place.fileSystem);
    if (known != mMountPoints.end())
        return known->second;
    std::error_code isGone;
    const Path path = std::filesystem::canonical(file.data(), isGone);
    return isGone ? "" : mMountPoints[place.fileSystem] = mountPointAbove(path).c_str();
}
