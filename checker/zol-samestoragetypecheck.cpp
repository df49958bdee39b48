/*
 * Compares the device type strings of the LUNs under each partition or ASM failure group and
 * writes a message for each place where they differ. The variant that getInstance() chooses passes
 * typeOf() and a lambda to compareLuns() or compareDisks(); these walk the LUNs and call the
 * lambda with the types found, one a line.
 */
#include "checker/zol-samestoragetypecheck.h"

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-samestoragetypecheck";

}  // namespace

ZOL_OnlyPointer<ZOL_SameStorageTypeCheck> ZOL_SameStorageTypeCheck::getInstance(
    ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    return makeVariant<ZOL_SameStorageTypeCheck, ZOL_SameStorageTypeCheckASM,
                       ZOL_SameStorageTypeCheckNonASM>(params);
}

ZOL_CString ZOL_SameStorageTypeCheckNonASM::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    return compareLuns(typeOf, [this](const ZOL_CString& partition, const ZOL_CString& types) {
        // compareLuns() calls this only when at least two types were found, so the list of types
        // is never empty here.
        ZOL_DefaultLog::writeMessage(
            getApp()->isPartitioned()
                ? ZOL_NlsWrapper_getMessage(6613, "CHECKER_DIFFERENT_STORAGE_TYPES_MPX",
                                            partition.data(), types.data())
                : ZOL_NlsWrapper_getMessage(6612, "CHECKER_DIFFERENT_STORAGE_TYPES", types.data()));
    });
}

ZOL_CString ZOL_SameStorageTypeCheckASM::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString result = compareDisks(typeOf, [](const ZOL_CString& diskGroup,
                                                       const FailGroup& failGroup,
                                                       const ZOL_CString& types) {
        // The choice of message follows the redundancy of the group: 6621 names the disk group
        // alone, 6618 the failure group and then its disk group.
        ZOL_DefaultLog::writeError(
            failGroup.isIsExternalRedundancy()
                ? ZOL_NlsWrapper_getMessage(6621, "CHECKER_DIFFERENT_STORAGE_TYPES_ASM_EXTERNAL",
                                            diskGroup.data(), types.data())
                : ZOL_NlsWrapper_getMessage(6618, "CHECKER_DIFFERENT_STORAGE_TYPES_ASM",
                                            failGroup.getFailGroupName().data(), diskGroup.data(),
                                            types.data()));
    });
    // The line break becomes part of the returned string, so it equals neither PASSED nor FAILED;
    // whoever compares the result has to reckon with that.
    return result + "\n";
}
