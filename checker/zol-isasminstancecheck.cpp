/*
 * Tells whether the user's database is an Oracle one on ASM. validate turns the answer of isOnAsm
 * into PASSED or FAILED and a ZOL_Exception into ERROR, so that "not on ASM" and "could not be
 * found out" remain different results.
 */
#include "checker/zol-isasminstancecheck.h"

#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectororacle.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exception.h"
#include "library/base/zol-stacktracemark.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-isasminstancecheck";

}  // namespace

void ZOL_IsASMInstanceCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
}

ZOL_CString ZOL_IsASMInstanceCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        return isOnAsm() ? PASSED : FAILED;
    } catch (const ZOL_Exception& e) {
        ZOL_DefaultLog::writeMessage(e.getMessage());
        return ERROR;
    }
}

bool ZOL_IsASMInstanceCheck::isOnAsm() {
    ZOL_CollectorFactory& factory = ZOL_CollectorFactory::instance();
    const ZOL_CString appEnv = factory.getAppEnvironment(*getParams());
    ZOL_TRACE_VALUE(APPLICATION_MIN, appEnv.data());
    // Other databases are answered here, before a collector is created.
    if (!factory.isOracleEnvironment(*getParams()))
        return false;
    auto* const database = factory.createOracleApplication(*getParams());
    // mpApp has the general type, so the local pointer is kept for the call of isAsm.
    mpApp = database;
    return database->isAsm();
}
