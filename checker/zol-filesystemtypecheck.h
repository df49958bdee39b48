// Tells on which types of file system the data, log and control files of a database lie:
// "ext4,xfs". Where snapshots cannot work the answer is a sentence instead, and the log tells more:
// the storage of a file is unknown, a file system does not fit the others, or a volume group has
// several types. Databases in ASM have no file systems: their type is "asm".
#pragma once

#include "checker/zol-layoutcheck.h"
#include "collectors/zol-collectoros.h"

class ZOL_FileSystemTypeCheck : public ZOL_LayoutCheck {
public:
    explicit ZOL_FileSystemTypeCheck(ZOL_CheckerCmdline& params) : ZOL_LayoutCheck(params) {}

    ZOL_CString validate() override;
    // These are true when a volume group has several types.
    bool checkFsTypes();
    bool collectFsTypes(const ZOL_CollectorOs::FileSystems& fileSystems);

private:
    // In the order in which they were met.
    ZOL_Set<ZOL_CString> mFsTypes;
    // With the first type met there.
    ZOL_CollectorOs::Names mhsVgName2FsType;
    // Once for every file system that differs from the first.
    ZOL_List<ZOL_CString> mMixedVolumeGroups;
};
