/*
 * Compares the serials of the storage systems under each partition or ASM failure group and writes
 * a message for each place that mixes several. getInstance() picks the variant for the database;
 * its validate() hands systemOf() and a lambda to the loop in ZOL_LunCheck, which alone decides
 * the result, while the lambda only words the message.
 */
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
    return makeVariant<ZOL_SameStorageDeviceCheck, ZOL_SameStorageDeviceCheckAsm,
                       ZOL_SameStorageDeviceCheckNonAsm>(params);
}

// Nobody knows where LUNs without a serial number lie, so they do not count as one system.
ZOL_CString ZOL_SameStorageDeviceCheck::systemOf(const Lun& lun) {
    // Two LUNs without a serial, say /dev/sdb and /dev/sdc, thus give two values and fail, while a
    // single one gives one value and passes.
    const ZOL_CString serial = lun.getDeviceSerial();
    return serial.isNull() ? lun.getBlockDevicePath() : serial;
}

ZOL_CString ZOL_SameStorageDeviceCheckNonAsm::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    return compareLuns(systemOf, [this](const ZOL_CString& partition, const ZOL_CString& serials) {
        // The partition is named only for a partitioned instance; otherwise the serials are the
        // sole argument.
        ZOL_DefaultLog::writeMessage(
            getApp()->isPartitioned()
                ? ZOL_NlsWrapper_getMessage(6616, "CHECKER_DIFFERENT_STORAGE_SYSTEMS_MPX",
                                            partition.data(), serials.data())
                : ZOL_NlsWrapper_getMessage(6615, "CHECKER_DIFFERENT_STORAGE_SYSTEMS",
                                            serials.data()));
    });
}

ZOL_CString ZOL_SameStorageDeviceCheckAsm::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    return compareDisks(systemOf, [](const ZOL_CString& diskGroup, const FailGroup& failGroup,
                                     const ZOL_CString& serials) {
        // With external redundancy the disks of the whole disk group are compared, so the message
        // leaves out the failure group and has one argument less.
        ZOL_DefaultLog::writeError(
            failGroup.isIsExternalRedundancy()
                ? ZOL_NlsWrapper_getMessage(6620, "CHECKER_DIFFERENT_STORAGE_SYSTEMS_ASM_EXTERNAL",
                                            diskGroup.data(), serials.data())
                : ZOL_NlsWrapper_getMessage(6619, "CHECKER_DIFFERENT_STORAGE_SYSTEMS_ASM",
                                            failGroup.getFailGroupName().data(), diskGroup.data(),
                                            serials.data()));
    });
}
