/*
 * Answers FAILED for two kinds of database, the QEB environment and Kv7 databases that are Tessel
 * instances, and PASSED for the others. A ZOL_Exception on the way is logged and becomes ERROR,
 * which keeps an unanswered question apart from a no.
 */
#include "checker/zol-isvglayoutchecksupportedcheck.h"

#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-isvglayoutchecksupportedcheck";

}  // namespace

void ZOL_IsVgLayoutCheckSupportedCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
}

ZOL_CString ZOL_IsVgLayoutCheckSupportedCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        return isSupported() ? PASSED : FAILED;
    } catch (const ZOL_Exception& e) {
        ZOL_DefaultLog::writeMessage(e.getMessage());
        return ERROR;
    }
}

bool ZOL_IsVgLayoutCheckSupportedCheck::isSupported() {
    ZOL_CollectorFactory& factory = ZOL_CollectorFactory::instance();
    const ZOL_CString appEnv = factory.getAppEnvironment(*getParams());
    ZOL_TRACE_VALUE(APPLICATION_MIN, appEnv.data());
    // Tested first, so that for QEB no collector is created.
    if (appEnv == ZOL_CollectorFactory::APPENVIRONMENT_NAME[ZOL_CollectorFactory::QEB]) {
        ZOL_TRACE(APPLICATION_MIN, "QEB environmemt found");
        return false;
    }
    mpApp = factory.createApplication(*getParams());
    // The order of the two conditions matters: the cast is reached for Kv7 environments alone, and
    // other databases count as supported without it.
    if (!factory.isKv7Environment(*getParams()) || !ZOL_CollectorKv7::cast(*mpApp).isTessel())
        return true;
    ZOL_DefaultLog::writeWarning(ZOL_NlsWrapper_getMessage(9043, "PREINSTALL_TESSEL_VG_LAYOUT"));
    return false;
}
