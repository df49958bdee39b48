// Whether the storage system answers at its management address and port: one connection is made and
// closed at once.
//
// The environment variable IPCHECKTIMEOUT tells how many milliseconds the connection may take, 0
// for no limit; without it 3000.
#pragma once

#include "checker/zol-check.h"

class ZOL_CheckStorageIP : public ZOL_Check {
public:
    explicit ZOL_CheckStorageIP(ZOL_CheckerCmdline& params);

    void collect() override;
    ZOL_CString validate() override;

private:
    ZOL_CString mAddress;
    int mPort;
    bool mIsReachable = false;
};
