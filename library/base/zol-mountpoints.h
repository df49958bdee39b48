// The mount points of many files. All ordinary files of a directory lie in the file system of that
// directory, so df runs once for each directory; every answer is that of ZOL_File::getMountPoint.
//
// What is mounted meanwhile goes unnoticed: an object serves one round of questions.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>

#include "library/base/zol-cstring.h"

class ZOL_MountPoints {
public:
    ZOL_MountPoints();

    // Empty for a file that is not there.
    ZOL_CString find(const ZOL_CString& file);

private:
    // Mount points and mounted devices.
    std::unordered_set<std::string> mMounted;
    // By directory; nothing where df could not tell.
    std::unordered_map<std::string, std::optional<ZOL_CString>> mAnswers;
};
