#include "library/system/zol-mountpoints.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <filesystem>
#include <optional>

#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"

namespace {

constexpr char SOURCE[] = "zol-mountpoints";

using Path = std::filesystem::path;

// The number of the mount through which the path is seen; nothing for a path that is not there.
// Before Linux 5.8 that of its file system stands for it.
std::optional<std::uint64_t> mountOf(const Path& path) {
    struct statx status;
    if (::statx(AT_FDCWD, path.c_str(), 0, STATX_MNT_ID, &status) != 0)
        return std::nullopt;
    return (status.stx_mask & STATX_MNT_ID) != 0
               ? status.stx_mnt_id
               : makedev(status.stx_dev_major, status.stx_dev_minor);
}

Path highestOn(std::uint64_t mount, Path path) {
    while (path.has_relative_path() && mountOf(path.parent_path()) == mount)
        path = path.parent_path();
    return path;
}

}  // namespace

ZOL_CString ZOL_File::getMountPoint(const ZOL_CString& path) {
    return ZOL_MountPoints().find(path);
}

ZOL_CString ZOL_MountPoints::find(const ZOL_CString& file) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    const auto mount = mountOf(file.data());
    if (!mount)
        return "";
    const auto known = mMountPoints.find(*mount);
    if (known != mMountPoints.end())
        return known->second;
    std::error_code isGone;
    const Path path = std::filesystem::canonical(file.data(), isGone);
    return isGone ? "" : mMountPoints[*mount] = highestOn(*mount, path).c_str();
}
