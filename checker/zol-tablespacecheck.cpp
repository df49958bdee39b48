/*
 * Asks the KV7 collector for the invalid tablespaces and fails if there are any; collect() must
 * come first, since it creates the application that validate() reads.
 */
#include "checker/zol-tablespacecheck.h"

#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-tablespacecheck";

}  // namespace

void ZOL_TablespaceCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
    mpApp = ZOL_CollectorFactory::instance().createApplication(*getParams());
}

ZOL_CString ZOL_TablespaceCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_Set<ZOL_CString> invalid = getAppOfKind<ZOL_CollectorKv7>().getInvalidTablespaces();
    if (invalid.isEmpty())
        return PASSED;
    // All names go into one message, a line each, rather than into a message per tablespace.
    const ZOL_CString names = ZOL_linesOf(invalid.getUnsafeCollectionIterator());
    ZOL_DefaultLog::writeError(
        ZOL_NlsWrapper_getMessage(6608, "PREINSTALL_INVALID_TABELSPACES", names.data()));
    return FAILED;
}
