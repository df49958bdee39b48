#include "checker/zol-luncheck.h"

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-luncheck";

}  // namespace

ZOL_LunCheck::VolumeGroups ZOL_LunCheck::getVolumeGroups(const ZOL_CString& partition,
                                                         const ZOL_CString& host) {
    const ZOL_List<ZOL_CString> files =
        getOs()->getFilesOf(*getApp(), partition, host, ZOL_CollectorOs::DATA_FILE);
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
        if (values.entries() != 1) {
            result = FAILED;
            report(partition.key(), linesOf(values.getUnsafeCollectionIterator()));
        }
    }
    return result;
}
