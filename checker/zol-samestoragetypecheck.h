// Whether the LUNs that belong together are of one storage type, which is the product that each LUN
// names when it is asked.
#pragma once

#include "checker/zol-luncheck.h"

class ZOL_SameStorageTypeCheck : public ZOL_LunCheck {
public:
    static ZOL_OnlyPointer<ZOL_SameStorageTypeCheck> getInstance(ZOL_CheckerCmdline& params);

protected:
    using ZOL_LunCheck::ZOL_LunCheck;

    static ZOL_CString typeOf(const Lun& lun) { return lun.getDeviceTypeString(); }
};

// For databases on file systems.
class ZOL_SameStorageTypeCheckNonASM : public ZOL_SameStorageTypeCheck {
public:
    explicit ZOL_SameStorageTypeCheckNonASM(ZOL_CheckerCmdline& params)
        : ZOL_SameStorageTypeCheck(params) {}

    ZOL_CString validate() override;
};

// For databases in ASM. An empty line follows the result TRUE or FALSE.
class ZOL_SameStorageTypeCheckASM : public ZOL_SameStorageTypeCheck {
public:
    explicit ZOL_SameStorageTypeCheckASM(ZOL_CheckerCmdline& params)
        : ZOL_SameStorageTypeCheck(params) {}

    ZOL_CString validate() override;
};
