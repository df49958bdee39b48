/*
 * Gathers one value per LUN and fails a database whose LUNs disagree within one place, which is a
 * partition on file systems and a failure group in ASM. The derived check supplies both the
 * function that takes the value from a LUN and the one that reports a difference, so the loops
 * here know nothing of what is compared. collect() must run first, because the comparisons read
 * what it has gathered. Both loops go on after a difference, so one run can report several places.
 */
#include "checker/zol-luncheck.h"

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-luncheck";

}  // namespace

void ZOL_LunCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_LayoutCheck::collect();
    if (isOnAsm(*mpApp))
        collectAsmDisks();
}

ZOL_LunCheck::VolumeGroups ZOL_LunCheck::getVolumeGroups(const ZOL_CString& partition,
                                                         const ZOL_CString& host) {
    const ZOL_List<ZOL_CString> files =
        getOs()->getFilesOf(*getApp(), partition, host, ZOL_CollectorOs::DATA_FILE);
    // The result is a set, so a volume group that holds several of the files occurs once and its
    // LUNs are not visited again for each file.
    const VolumeGroups volumeGroups = getOs()->getVgsForFiles(files, host);
    ZOL_TRACE(APPLICATION_MIN, "partition " << partition << " on host " << host << ": "
                                            << files.entries() << " files in "
                                            << volumeGroups.entries() << " volume groups");
    return volumeGroups;
}

ZOL_CString ZOL_LunCheck::compareLuns(
    const ValueOf& valueOf,
    const std::function<void(const ZOL_CString&, const ZOL_CString&)>& report) {
    ZOL_CString result = PASSED;
    auto partition = getApp()->getPartitions();
    while (partition()) {
        ZOL_Set<ZOL_CString> values;
        const VolumeGroups volumeGroups = getVolumeGroups(partition.key(), partition.peek());
        ZOL_UnsafeCollectionIterator<ZOL_CollectorOs::VolumeGroup*> volumeGroup(volumeGroups);
        while (volumeGroup()) {
            auto lun = volumeGroup.peek()->getPhysicalVolumes();
            while (lun()) {
                const ZOL_CString value = valueOf(*lun.peek());
                ZOL_TRACE(APPLICATION_MIN, lun.peek()->getBlockDevicePath() << ": " << value);
                values.insert(value);
            }
        }
        // Equal values collapse in the set: A, A and B leave two entries and fail, A and A leave
        // one and pass.
        if (values.entries() == 1)
            continue;
        result = FAILED;
        // Without a LUN there is nothing to compare, so neither report nor reportWaysOut() is
        // called for this partition; the result is FAILED already.
        if (values.isEmpty()) {
            ZOL_DefaultLog::writeError(
                getApp()->isPartitioned()
                    ? ZOL_NlsWrapper_getMessage(9116, "NO_LUN_OF_PARTITION", partition.key().data())
                    : ZOL_NlsWrapper_getMessage(9115, "NO_LUN"));
            continue;
        }
        report(partition.key(), ZOL_linesOf(values.getUnsafeCollectionIterator()));
        reportWaysOut(partition.key(), partition.peek());
    }
    return result;
}

ZOL_CString ZOL_LunCheck::compareDisks(
    const ValueOf& valueOf,
    const std::function<void(const ZOL_CString&, const FailGroup&, const ZOL_CString&)>& report) {
    ZOL_CString result = PASSED;
    // Kept in a local because the iterator and the failGroup references reach into this map until
    // the loop ends.
    const FailGroups failGroups = getFailGroups();
    ZOL_UnsafeMapIterator<ZOL_CString, FailGroup> group(failGroups);
    while (group()) {
        const FailGroup& failGroup = group.peek();
        ZOL_TRACE(APPLICATION_MIN,
                  "disk group " << group.key() << ", " << failGroup.getFailGroupName());
        ZOL_Set<ZOL_CString> values;
        ZOL_UnsafeCollectionIterator<ZOL_CString> disk(failGroup.getDisks());
        // The LUN is a temporary that is gone after this statement; only the string that valueOf
        // returns by value is kept.
        while (disk())
            values.insert(valueOf(*getLun(failGroup, disk.peek())));
        if (values.entries() != 1) {
            result = FAILED;
            report(group.key(), failGroup, ZOL_linesOf(values.getUnsafeCollectionIterator()));
        }
    }
    return result;
}
