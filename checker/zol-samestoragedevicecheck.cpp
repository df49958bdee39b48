#include "checker/zol-samestoragedevicecheck.h"

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-samestoragedevicecheck";

}  // namespace

ZOL_OnlyPointer<ZOL_SameStorageDeviceCheck> ZOL_SameStorageDeviceCheck::getInstance(
    ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    // So far all databases lie on file systems.
    return ZOL_OnlyPointer<ZOL_SameStorageDeviceCheck>(
        new ZOL_SameStorageDeviceCheckNonAsm(params));
}

ZOL_CString ZOL_SameStorageDeviceCheckNonAsm::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Nobody knows where LUNs without a serial number lie, so they do not count as one system.
    const auto systemOf = [](const Lun& lun) {
        const ZOL_CString serial = lun.getDeviceSerial();
        return serial.isNull() ? lun.getBlockDevicePath() : serial;
    };
    return compareLuns(systemOf, [this](const ZOL_CString& partition, const ZOL_CString& serials) {
        ZOL_DefaultLog::writeMessage(
            getApp()->isPartitioned()
                ? ZOL_NlsWrapper_getMessage(6616, "CHECKER_DIFFERENT_STORAGE_SYSTEMS_MPX",
                                            partition.data(), serials.data())
                : ZOL_NlsWrapper_getMessage(6615, "CHECKER_DIFFERENT_STORAGE_SYSTEMS",
                                            serials.data()));
    });
}
