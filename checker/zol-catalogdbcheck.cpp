/*
 * Compares the DBID of the user's Oracle database with the incarnations that RMAN lists, and
 * passes when one of them has the same DBID and the flag of the current incarnation. collect
 * merely refuses a command line without an RMAN connection string. The queries run in validate,
 * where a ZOL_Exception becomes a logged error and FAILED.
 */
#include "checker/zol-catalogdbcheck.h"

#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectororacleplain.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-catalogdbcheck";

using Incarnation = ZOL_CollectorOracle::ZOL_RmanIncarnationLine;

}  // namespace

void ZOL_CatalogDBCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (getParams()->getRmanConnectionString().isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(861, "OPTION_R_IS_MISSING"));
}

ZOL_CString ZOL_CatalogDBCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        // Must come before isRegistered, which reaches the collector through mpApp.
        mpApp = ZOL_CollectorFactory::instance().createApplication(*getParams());
        if (isRegistered())
            return PASSED;
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(860, "PREINSTALL_CATALOG_NO_REGISTERD"));
    } catch (const ZOL_Exception& e) {
        ZOL_DefaultLog::writeError(e.getMessage());
    }
    return FAILED;
}

bool ZOL_CatalogDBCheck::isRegistered() {
    // SAP has its own tools for backups.
    auto& database = getAppOfKind<ZOL_CollectorOraclePlain>();
    ZOL_CollectorOracle::Incarnations incarnations;
    database.getRmanIncarnation(incarnations);
    const unsigned long dbId = database.getOracleDbId();
    ZOL_TRACE_VALUE(APPLICATION_MIN, dbId);
    ZOL_UnsafeMapIterator<ZOL_CString, Incarnation> incarnation(incarnations);
    while (incarnation()) {
        const ZOL_CString dbIdRman = incarnation.peek().getDbId();
        const ZOL_CString status = incarnation.peek().getStatus();
        ZOL_TRACE(APPLICATION_MIN, "dbIdRman=" << dbIdRman << ", status=" << status);
        // The DBID from RMAN is text and is parsed in base 10 to be compared as a number. A line
        // with the right DBID but without the flag does not end the search, as a later line may
        // have both.
        if (ZOL_System::atoUINT64(dbIdRman.data(), 10) == dbId &&
            status.contains(Incarnation::currentIncarantionFlag))
            return true;
    }
    return false;
}
