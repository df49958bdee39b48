// The mount points of many files. df runs once for each mounted file system that holds some of
// them; every answer is that of ZOL_File::getMountPoint.
//
// What is mounted meanwhile goes unnoticed: an object serves one round of questions.
#pragma once

#include <sys/types.h>

#include <map>
#include <optional>
#include <string>
#include <unordered_set>

#include "library/base/zol-cstring.h"

class ZOL_MountPoints {
public:
    ZOL_MountPoints();

    // Empty for a file that is not there.
    ZOL_CString find(const ZOL_CString& file);

private:
    // The longest mounted path that leads to this one.
    std::string placeOf(std::string path) const;

    // Mount points and mounted devices.
    std::unordered_set<std::string> mMounted;
    // By place and device number, because a part of a file system can have a number of its own.
    // Nothing where df could not tell.
    std::map<std::pair<std::string, dev_t>, std::optional<ZOL_CString>> mAnswers;
};
