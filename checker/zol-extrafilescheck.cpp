/*
 * Fails when the collector of a database on ASM reports extra files. collect creates the
 * collector; validate recognizes ASM by the collector's class name and passes other databases with
 * an info message. The log names the first ten files and gives the number of the rest.
 */
#include "checker/zol-extrafilescheck.h"

#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectorfactory.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-extrafilescheck";
constexpr long LISTED_FILES = 10;

}  // namespace

void ZOL_ExtraFilesCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
    mpApp = ZOL_CollectorFactory::instance().createApplication(*getParams());
}

ZOL_CString ZOL_ExtraFilesCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!getApp()->getClassName().toAscii().contains("ASM")) {
        ZOL_DefaultLog::writeInfo(
            ZOL_NlsWrapper_getMessage(6605, "PREINSTALL_ONLY_ASM_IS_CHECKED"));
        return PASSED;
    }
    ZOL_CString names;
    long count = 0;
    auto file = getApp()->getExtraFiles();
    // Counting goes on beyond the limit because the second message needs the full number: of 13
    // files ten are named, and 13 - 10 = 3 are reported as left over.
    while (file())
        if (++count <= LISTED_FILES)
            names.append(file.peek()).append('\n');
    if (count == 0)
        return PASSED;
    ZOL_DefaultLog::writeError(
        ZOL_NlsWrapper_getMessage(6606, "PREINSTALL_NON_APP_FILES_FOUND", names.data()));
    if (count > LISTED_FILES)
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(6607, "PREINSTALL_NON_APP_OVERCENT", count - LISTED_FILES));
    return FAILED;
}
