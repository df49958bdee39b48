// The mount points of many files: those that df prints. A file system that is mounted in several
// places is known by the first that is found. What is mounted meanwhile goes unnoticed, so an
// object serves one round of questions.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <unordered_map>
#include <utility>

#include "library/base/zol-cstring.h"

class ZOL_MountPoints {
public:
    struct Place {
        // Empty for a file that is not there.
        ZOL_CString mountPoint;
        // The numbers of its file system and in there: the same for all names of one file.
        std::pair<dev_t, ino_t> file;
        // The kernel's number of the mount through which the path is seen.
        std::uint64_t mount = 0;
        mode_t mode = 0;
    };

    Place locate(const ZOL_CString& file);
    ZOL_CString find(const ZOL_CString& file) { return locate(file).mountPoint; }

private:
    std::unordered_map<dev_t, ZOL_CString> mMountPoints;
};
