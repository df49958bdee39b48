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
struct Status {
    explicit Status(const char* path) {
        struct statx status;
        if (::statx(AT_FDCWD, path, 0, STATX_TYPE | STATX_MNT_ID, &status) != 0)
            return;
        isDirectory = S_ISDIR(status.stx_mode);
        fileSystem = makedev(status.stx_dev_major, status.stx_dev_minor);
        // Linux does not tell it before 5.8.
        mount = (status.stx_mask & STATX_MNT_ID) != 0 ? status.stx_mnt_id : fileSystem;
    }

    bool isDirectory = false;
    dev_t fileSystem = 0;
    // The kernel's number of the mount through which the path is seen.
    std::uint64_t mount = 0;
};

Path mountPointAbove(Path path, std::uint64_t mount) {
    while (path.has_relative_path() && Status(path.parent_path().c_str()).mount == mount)
        path = path.parent_path();
    return path;
}

}  // namespace

ZOL_CString ZOL_File::getMountPoint(const ZOL_CString& path) {
    return ZOL_MountPoints().find(path);
}

ZOL_MountPoints::Place ZOL_MountPoints::locate(const ZOL_CString& file) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    const Status status(file.data());
    if (status.fileSystem == 0)
        return {};
    auto mountPoint = mMountPoints.find(status.fileSystem);
    if (mountPoint == mMountPoints.end()) {
        std::error_code isGone;
        const Path path = std::filesystem::canonical(file.data(), isGone);
        if (isGone)
            return {};
        mountPoint =
            mMountPoints.emplace(status.fileSystem, mountPointAbove(path, status.mount).c_str())
                .first;
    }
    return {mountPoint->second, status.fileSystem, status.isDirectory};
}
