// Tells which database environment the -u user owns. A user without exactly one gets a warning.
#pragma once

#include "checker/zol-check.h"

class ZOL_ApplicationEnvironmentCheck : public ZOL_Check {
public:
    explicit ZOL_ApplicationEnvironmentCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    void collect() override {}
    ZOL_CString validate() override;
};
