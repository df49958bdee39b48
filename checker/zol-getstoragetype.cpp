/*
 * Samples LUNs to tell the kind of storage. getInstance makes the variant for ASM or for file
 * systems, and its validate picks the sample: the first LUN of the first volume group of each
 * partition, or the first disk of the first fail group in ASM. The sample's device type decides
 * between VELMOR and OTHER.
 */
#include "checker/zol-getstoragetype.h"

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-getstoragetype";

using Lun = ZOL_CollectorOs::PhysicalVolume;

// The name has to be contained in the device type, not equal to it, so further text around it does
// no harm.
bool isKnown(const Lun& lun) {
    for (const Lun::DeviceType type : {Lun::MVR, Lun::HR5577, Lun::QOR})
        if (lun.getDeviceTypeString().contains(Lun::devTypeString[type]))
            return true;
    return false;
}

}  // namespace

const ZOL_CString ZOL_GetStorageType::VELMOR_DEV = "VELMOR";
const ZOL_CString ZOL_GetStorageType::OTHER_DEV = "OTHER";
const ZOL_CString ZOL_GetStorageType::NFS_DEV = "NFS";

ZOL_OnlyPointer<ZOL_GetStorageType> ZOL_GetStorageType::getInstance(ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    return makeVariant<ZOL_GetStorageType, ZOL_GetStorageTypeAsm, ZOL_GetStorageTypeNonAsm>(params);
}

ZOL_CString ZOL_GetStorageTypeNonAsm::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (getOs()->isNFSInstance())
        return NFS_DEV;
    // This is the answer unless a sample speaks against it. Partitions without volume groups or
    // LUNs leave it as it is, while a single unknown LUN makes it OTHER for good, whatever later
    // partitions show.
    ZOL_CString result = VELMOR_DEV;
    auto partition = getApp()->getPartitions();
    while (partition()) {
        const VolumeGroups volumeGroups = getVolumeGroups(partition.key(), partition.peek());
        if (volumeGroups.isEmpty())
            continue;
        auto lun = volumeGroups.first()->getPhysicalVolumes();
        if (!lun())
            continue;
        ZOL_TRACE_VALUE(APPLICATION_MIN, lun.peek()->getDeviceTypeString());
        if (!isKnown(*lun.peek()))
            result = OTHER_DEV;
    }
    return result;
}

ZOL_CString ZOL_GetStorageTypeAsm::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    const FailGroups failGroups = getFailGroups();
    ZOL_UnsafeMapIterator<ZOL_CString, FailGroup> group(failGroups);
    // group() moves to the first entry and must run before peek. Without a fail group or disk
    // there is nothing to sample.
    if (!group() || group.peek().getDisks().isEmpty())
        return VELMOR_DEV;
    // Of a disk that the host does not find nothing is known.
    const auto lun = getOs()->getPVfromASMidentifier(group.peek().getDisks().first());
    return isKnown(*lun) ? VELMOR_DEV : OTHER_DEV;
}
