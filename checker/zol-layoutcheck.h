// The base of the checks that judge where the files of a database lie. collect gathers the files
// and follows them down to their disks on every host; the collectors do so once for a series of
// checks.
#pragma once

#include "checker/zol-check.h"

class ZOL_LayoutCheck : public ZOL_Check {
public:
    void collect() override;
    // Reports the files whose storage could not be found out. True when there are any.
    virtual bool checkForOsError();

protected:
    using ZOL_Check::ZOL_Check;

    // Its messages name no host.
    static bool isLocal(const ZOL_CString& host);
};
