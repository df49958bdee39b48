// The mount points of many files: those that df prints. A file system that is mounted in several
// places is known by the first that is found. What is mounted meanwhile goes unnoticed, so an
// object serves one round of questions.
#pragma once

#include <sys/types.h>

#include <unordered_map>

#include "library/base/zol-cstring.h"

class ZOL_MountPoints {
public:
    struct Place {
        // Empty for a file that is not there.
        ZOL_CString mountPoint;
        dev_t fileSystem = 0;
        bool isDirectory = false;
    };

    Place locate(const ZOL_CString& file);
    ZOL_CString find(const ZOL_CString& file) { return locate(file).mountPoint; }

private:
    std::unordered_map<dev_t, ZOL_CString> mMountPoints;
};
