// Whether the disk groups of an Oracle database on ASM hold nothing but its own files: a snapshot
// copies, and a restore overwrites, everything in them. Other databases pass at once.
#pragma once

#include "checker/zol-check.h"

class ZOL_ExtraFilesCheck : public ZOL_Check {
public:
    explicit ZOL_ExtraFilesCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    void collect() override;
    ZOL_CString validate() override;
};
