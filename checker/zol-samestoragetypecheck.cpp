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
    // So far all databases lie on file systems.
    return ZOL_OnlyPointer<ZOL_SameStorageTypeCheck>(new ZOL_SameStorageTypeCheckNonASM(params));
}

ZOL_CString ZOL_SameStorageTypeCheckNonASM::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    const auto typeOf = [](const Lun& lun) { return lun.getDeviceTypeString(); };
    return compareLuns(typeOf, [this](const ZOL_CString& partition, const ZOL_CString& types) {
        ZOL_DefaultLog::writeMessage(
            getApp()->isPartitioned()
                ? ZOL_NlsWrapper_getMessage(6613, "CHECKER_DIFFERENT_STORAGE_TYPES_MPX",
                                            partition.data(), types.data())
                : ZOL_NlsWrapper_getMessage(6612, "CHECKER_DIFFERENT_STORAGE_TYPES", types.data()));
    });
}
