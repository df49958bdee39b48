// Whether the LUNs that belong together lie on one storage system. Only then can one snapshot copy
// all of them at the same moment.
#pragma once

#include "checker/zol-luncheck.h"
#include "library/base/zol-onlypointer.h"

class ZOL_SameStorageDeviceCheck : public ZOL_LunCheck {
public:
    static ZOL_OnlyPointer<ZOL_SameStorageDeviceCheck> getInstance(ZOL_CheckerCmdline& params);

protected:
    using ZOL_LunCheck::ZOL_LunCheck;
};

// For databases on file systems.
class ZOL_SameStorageDeviceCheckNonAsm : public ZOL_SameStorageDeviceCheck {
public:
    explicit ZOL_SameStorageDeviceCheckNonAsm(ZOL_CheckerCmdline& params)
        : ZOL_SameStorageDeviceCheck(params) {}

    ZOL_CString validate() override;
};
