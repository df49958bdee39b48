// Whether the check of the volume groups' layout can judge the user's database.
#pragma once

#include "checker/zol-check.h"

class ZOL_IsVgLayoutCheckSupportedCheck : public ZOL_Check {
public:
    explicit ZOL_IsVgLayoutCheckSupportedCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    void collect() override;
    ZOL_CString validate() override;

private:
    bool isSupported();
};
