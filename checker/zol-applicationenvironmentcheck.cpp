/*
 * Asks the collector factory for the name of the -u user's environment and returns that name as
 * the result.
 */
#include "checker/zol-applicationenvironmentcheck.h"

#include "collectors/zol-collectorfactory.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-applicationenvironmentcheck";

}  // namespace

ZOL_CString ZOL_ApplicationEnvironmentCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString appEnv = ZOL_CollectorFactory::instance().getAppEnvironment(*getParams());
    // The warning leaves the result alone: the caller still gets the name that stands for QEB.
    if (appEnv == ZOL_CollectorFactory::APPENVIRONMENT_NAME[ZOL_CollectorFactory::QEB])
        ZOL_DefaultLog::writeWarning(
            ZOL_NlsWrapper_getMessage(9039, "PREINSTALL_APP_QEB", getParams()->getUser().data()));
    return appEnv;
}
