// The disks of databases in ASM.
#include "checker/zol-luncheck.h"
#include "collectors/zol-collectorfactory.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-luncheck";

}  // namespace

void ZOL_LunCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
    // The base class goes first: nothing in this method sets mpApp, yet the next line dereferences
    // it.
    ZOL_LayoutCheck::collect();
    if (!isOnAsm(*mpApp))
        return;
    // In ASM the disks are looked up by their ASM identifiers, and the preparation for that has to
    // be done before compareDisks() asks getLun() for the first disk.
    mpOs = ZOL_CollectorFactory::instance().createOs(*getParams());
    mpOs->prepareGetPVfromASMidentifier();
}

// Call this only when isOnAsm() holds for the application, since the groups come from a cast to
// the ASM collector.
ZOL_LunCheck::FailGroups ZOL_LunCheck::getFailGroups() {
    return ZOL_CollectorOracleASM::cast(*getApp()).getLogAndDataFailGroups();
}

ZOL_OnlyPointer<ZOL_LunCheck::Lun> ZOL_LunCheck::getLun(const FailGroup& failGroup,
                                                        const ZOL_CString& disk) {
    auto lun = getOs()->getPVfromASMidentifier(disk);
    // An unknown disk is recognised by the null path. The exception passes through compareDisks()
    // as well, so one such disk ends the whole check instead of counting as a differing value. In
    // the message an identifier such as 8_16 reads 8:16.
    if (lun->getBlockDevicePath().isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9087, "ASM_DISK_UNKNOWN",
                                                      failGroup.getAsmName(disk).data(),
                                                      disk.replaceAll("_", ":").data()));
    ZOL_TRACE(APPLICATION_MIN,
              disk << ": " << lun->getBlockDevicePath() << ", " << lun->getDeviceTypeString());
    return lun;
}

ZOL_CString ZOL_LunCheck::compareDisks(
    const ValueOf& valueOf,
    const std::function<void(const ZOL_CString&, const FailGroup&, const ZOL_CString&)>& report) {
    ZOL_CString result = PASSED;
    const FailGroups failGroups = getFailGroups();
    ZOL_UnsafeMapIterator<ZOL_CString, FailGroup> group(failGroups);
    while (group()) {
        const FailGroup& failGroup = group.peek();
        ZOL_TRACE(APPLICATION_MIN,
                  "disk group " << group.key() << ", " << failGroup.getFailGroupName());
        ZOL_Set<ZOL_CString> values;
        ZOL_UnsafeCollectionIterator<ZOL_CString> disk(failGroup.getDisks());
        while (disk())
            values.insert(valueOf(*getLun(failGroup, disk.peek())));
        // A group without disks yields no value and fails too, with an empty list in its report.
        if (values.entries() != 1) {
            result = FAILED;
            report(group.key(), failGroup, linesOf(values.getUnsafeCollectionIterator()));
        }
    }
    return result;
}
