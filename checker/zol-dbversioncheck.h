// The version of the database.
#pragma once

#include "checker/zol-check.h"

class ZOL_DbVersionCheck : public ZOL_Check {
public:
    explicit ZOL_DbVersionCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    // Empty because validate creates the collector itself and catches what that raises.
    void collect() override {}
    ZOL_CString validate() override;
};
