// Whether the LUNs that belong together lie on one storage system. Only then can one snapshot copy
// all of them at the same moment.
#pragma once

#include "checker/zol-luncheck.h"

class ZOL_SameStorageDeviceCheck : public ZOL_LunCheck {
public:
    static ZOL_OnlyPointer<ZOL_SameStorageDeviceCheck> getInstance(ZOL_CheckerCmdline& params);

protected:
    using ZOL_LunCheck::ZOL_LunCheck;

    static ZOL_CString systemOf(const Lun& lun);
};

// For databases on file systems.
class ZOL_SameStorageDeviceCheckNonAsm : public ZOL_SameStorageDeviceCheck {
public:
    explicit ZOL_SameStorageDeviceCheckNonAsm(ZOL_CheckerCmdline& params)
        : ZOL_SameStorageDeviceCheck(params) {}

    ZOL_CString validate() override;
};

// For databases in ASM.
class ZOL_SameStorageDeviceCheckAsm : public ZOL_SameStorageDeviceCheck {
public:
    explicit ZOL_SameStorageDeviceCheckAsm(ZOL_CheckerCmdline& params)
        : ZOL_SameStorageDeviceCheck(params) {}

    ZOL_CString validate() override;
};
