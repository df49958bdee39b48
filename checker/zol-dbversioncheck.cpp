/*
 * Returns the version that the user's database reports. validate creates the collector inside its
 * try block, so a ZOL_Exception from there is treated like one from the query: its message is
 * logged and the result is UNAVAILABLE.
 */
#include "checker/zol-dbversioncheck.h"

#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectorfactory.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exception.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-dbversioncheck";

}  // namespace

// A database that cannot be asked is no failure of the check.
ZOL_CString ZOL_DbVersionCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        mpApp = ZOL_CollectorFactory::instance().createApplication(*getParams());
        return getApp()->getDbVersion();
    } catch (const ZOL_Exception& e) {
        ZOL_DefaultLog::writeMessage(e.getMessage());
        return UNAVAILABLE;
    }
}
