// Tells on which kind of storage a database lies. One LUN answers for all: on file systems one of
// each partition.
#pragma once

#include "checker/zol-luncheck.h"

class ZOL_GetStorageType : public ZOL_LunCheck {
public:
    // The storage systems that the product knows, other ones, and NFS.
    static const ZOL_CString VELMOR_DEV;
    static const ZOL_CString OTHER_DEV;
    static const ZOL_CString NFS_DEV;

    static ZOL_OnlyPointer<ZOL_GetStorageType> getInstance(ZOL_CheckerCmdline& params);

protected:
    using ZOL_LunCheck::ZOL_LunCheck;
};

// For databases on file systems.
class ZOL_GetStorageTypeNonAsm : public ZOL_GetStorageType {
public:
    explicit ZOL_GetStorageTypeNonAsm(ZOL_CheckerCmdline& params) : ZOL_GetStorageType(params) {}

    ZOL_CString validate() override;
};

// For databases in ASM.
class ZOL_GetStorageTypeAsm : public ZOL_GetStorageType {
public:
    explicit ZOL_GetStorageTypeAsm(ZOL_CheckerCmdline& params) : ZOL_GetStorageType(params) {}

    ZOL_CString validate() override;
};
