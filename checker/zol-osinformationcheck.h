// The storage layout of this host, for the run that examines all hosts of a database: that run
// sends the database's files in the -c file.
#pragma once

#include "checker/zol-check.h"
#include "library/base/zol-onlypointer.h"

class ZOL_OsInformationCheck : public ZOL_Check {
public:
    explicit ZOL_OsInformationCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    void collect() override;
    ZOL_CString validate() override;
    virtual ZOL_OnlyPointer<ZOL_CollectorOs> readInput();
};
