// The facts of a database, or of one of its partitions: as text for the run that has started this
// one, or as a summary for root, who has called the function by hand.
#pragma once

#include "checker/zol-check.h"

class ZOL_DbInformationCheck : public ZOL_Check {
public:
    explicit ZOL_DbInformationCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    // For one partition the process becomes the -u user, for good.
    void collect() override;
    // Also when collecting the facts has failed half way.
    bool hasDatabase() const { return mpApp; }
    ZOL_CString validate() override;
};
