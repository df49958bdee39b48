// Whether the current incarnation of the user's Oracle database is registered in the RMAN recovery
// catalog that the command line names.
#pragma once

#include "checker/zol-check.h"

class ZOL_CatalogDBCheck : public ZOL_Check {
public:
    explicit ZOL_CatalogDBCheck(ZOL_CheckerCmdline& params) : ZOL_Check(params) {}

    void collect() override;
    // A catalog that cannot be asked is a failed check.
    ZOL_CString validate() override;

private:
    bool isRegistered();
};
