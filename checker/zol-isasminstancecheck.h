// Whether the user's Oracle database lies on ASM.
#pragma once

#include "checker/zol-check.h"

class ZOL_IsASMInstanceCheck : public ZOL_Check {
public:
    explicit ZOL_IsASMInstanceCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    void collect() override;
    ZOL_CString validate() override;

private:
    bool isOnAsm();
};
