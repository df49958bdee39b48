// Whether all tablespaces of a KV7 database have a format that snapshot backups support.
#pragma once

#include "checker/zol-check.h"

class ZOL_TablespaceCheck : public ZOL_Check {
public:
    explicit ZOL_TablespaceCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    void collect() override;
    ZOL_CString validate() override;
};
