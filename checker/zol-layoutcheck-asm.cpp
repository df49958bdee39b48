// The disks of databases in ASM.
#include "checker/zol-layoutcheck.h"
#include "collectors/zol-collectorfactory.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-layoutcheck";

}  // namespace

// Makes up for the inherited collect, which leaves mpOs null for ASM. Has to run before getLun,
// which looks its disks up through getOs.
void ZOL_LayoutCheck::collectAsmDisks() {
    ZOL_OPERATION(APPLICATION_MIN);
    mpOs = ZOL_CollectorFactory::instance().createOs(*getParams());
    mpOs->prepareGetPVfromASMidentifier();
}

// The cast calls for a database for which isOnAsm is true.
ZOL_LayoutCheck::FailGroups ZOL_LayoutCheck::getFailGroups() {
    return ZOL_CollectorOracleASM::cast(*getApp()).getLogAndDataFailGroups();
}

// An empty block device path is the sign of a disk not found, so the returned LUN has a path. The
// message shows the device numbers with a colon: 8_16 becomes 8:16.
ZOL_OnlyPointer<ZOL_LayoutCheck::Lun> ZOL_LayoutCheck::getLun(const FailGroup& failGroup,
                                                              const ZOL_CString& disk) {
    auto lun = getOs()->getPVfromASMidentifier(disk);
    if (lun->getBlockDevicePath().isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9087, "ASM_DISK_UNKNOWN",
                                                      failGroup.getAsmName(disk).data(),
                                                      disk.replaceAll("_", ":").data()));
    ZOL_TRACE(APPLICATION_MIN,
              disk << ": " << lun->getBlockDevicePath() << ", " << lun->getDeviceTypeString());
    return lun;
}
