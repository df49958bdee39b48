// The mount points of many files: those that df prints. What is mounted meanwhile goes unnoticed, so
// an object serves one round of questions.
#pragma once

#include <cstdint>
#include <unordered_map>

#include "library/base/zol-cstring.h"

class ZOL_MountPoints {
public:
    // Empty for a file that is not there.
    ZOL_CString find(const ZOL_CString& file);

private:
    // By the kernel's numbers of the mounts.
    std::unordered_map<std::uint64_t, ZOL_CString> mMountPoints;
};
