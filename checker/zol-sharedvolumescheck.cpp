/*
 * Looks, host by host, for partitions whose files would be copied together, and fails when there
 * are any. For one file type at a time it first gathers the volume groups of the partitions on the
 * host, then sets each partition against those after it and lets the operating system collector
 * judge the pairs of groups. Messages are written only after this comparison is complete. A
 * database that is not partitioned passes unexamined.
 */
#include "checker/zol-sharedvolumescheck.h"

#include <functional>
#include <vector>

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-sharedvolumescheck";

using Os = ZOL_CollectorOs;
using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;

// volumeGroup belongs to partition. The group of otherPartition that is copied along with it may
// have another name and is not kept.
struct Finding {
    ZOL_CString volumeGroup;
    ZOL_CString partition;
    ZOL_CString otherPartition;
};

struct Partition {
    ZOL_CString number;
    ZOL_Set<ZOL_CString> volumeGroups;
};

using Judge = std::function<bool(const ZOL_CString&, const ZOL_CString&)>;

// Each pair of partitions is taken once, in list order: 0, 1 and 2 give 0-1, 0-2 and 1-2. If 0
// uses vgA and vgB, 1 uses vgB, and the judge accepts only equal names, the result is {vgB, 0, 1}.
// The judge must not depend on the order of its arguments, as only one order is tried.
std::vector<Finding> compare(const std::vector<Partition>& partitions,
                             const Judge& areCopiedTogether) {
    std::vector<Finding> findings;
    for (auto partition = partitions.begin(); partition != partitions.end(); ++partition) {
        NameIterator volumeGroup(partition->volumeGroups);
        while (volumeGroup()) {
            ZOL_TRACE_VALUE(APPLICATION_MIN, volumeGroup.peek().data());
            for (auto other = partition + 1; other != partitions.end(); ++other) {
                ZOL_TRACE_VALUE(APPLICATION_MIN, other->number.data());
                NameIterator otherGroup(other->volumeGroups);
                bool isShared = false;
                // One match is enough, so a volume group gives at most one finding per other
                // partition.
                while (!isShared && otherGroup())
                    isShared = areCopiedTogether(volumeGroup.peek(), otherGroup.peek());
                if (isShared)
                    findings.push_back({volumeGroup.peek(), partition->number, other->number});
            }
        }
    }
    return findings;
}

}  // namespace

ZOL_CString ZOL_SharedVolumesCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    bool isErrorFound = false;
    if (getApp()->isPartitioned()) {
        auto host = getApp()->getHosts();
        while (!isErrorFound && host())
            isErrorFound = validateSharedVGs(host.key(), host.peek());
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, isErrorFound);
    return isErrorFound ? FAILED : PASSED;
}

bool ZOL_SharedVolumesCheck::validateSharedVGs(const ZOL_CString& host,
                                               const ZOL_List<ZOL_CString>& partitions) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, host.data());
    return hasSharedVGsOfType(host, partitions, Os::DATA_FILE) ||
           hasSharedVGsOfType(host, partitions, Os::REDOLOG_FILE);
}

bool ZOL_SharedVolumesCheck::hasSharedVGsOfType(const ZOL_CString& host,
                                                const ZOL_List<ZOL_CString>& partitions,
                                                Os::FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The choice of kind below knows two words only and would call any other type "log".
    if (type != Os::DATA_FILE && type != Os::REDOLOG_FILE)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    const char* const kind = type == Os::DATA_FILE ? "data" : "log";
    ZOL_TRACE(APPLICATION_MIN, "Processing " << kind << " files");
    std::vector<Partition> used;
    NameIterator partition(partitions);
    while (partition())
        used.push_back({partition.peek(), getVolumeGroups(host, partition.peek(), type)});
    // Both sides have the same type, so the data files of one partition are not held against the
    // log files of another.
    const std::vector<Finding> findings = compare(used, [&](const auto& group, const auto& other) {
        return getOs()->areCopiedTogether(group, type, other, type, host);
    });
    if (findings.empty())
        return false;

    const bool isParallel = getApp()->isParallelProcessing(getParams()->getUser());
    for (const Finding& finding : findings)
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
            isParallel ? 9070 : 9069, "PREINSTALL_SHARED_VOLUME_GROUP", finding.volumeGroup.data(),
            host.data(), kind, finding.partition.data(), finding.otherPartition.data()));
    // The ways out are reported for each partition examined on this host, also for one without a
    // finding.
    for (const Partition& each : used)
        reportWaysOut(each.number, host);
    return true;
}

// Files whose storage is unknown count for none: the layout check reports them.
ZOL_Set<ZOL_CString> ZOL_SharedVolumesCheck::getVolumeGroups(const ZOL_CString& host,
                                                             const ZOL_CString& partition,
                                                             Os::FILE_TYPE type) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, partition.data());
    ZOL_Set<ZOL_CString> volumeGroups;
    const Os::Names* mountPoints = getOs()->getMhsFile2MountPoint(host, type);
    const Os::FileSystems* fileSystems = getOs()->getMhsMountPoint2Fs(host, type);
    // Nothing is known about files of this type on the host. An empty set matches nothing in
    // compare(), so the partition stays without a finding.
    if (!mountPoints || !fileSystems)
        return volumeGroups;
    const ZOL_List<ZOL_CString> files = getOs()->getFilesOf(*getApp(), partition, host, type);
    NameIterator file(files);
    while (file()) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, file.peek().data());
        // Two look-ups lead from a file to its storage: from the file to its mount point, and from
        // there to the file system. peekValue() gives null for a missing key, so the second is
        // tried only when the first has succeeded.
        const ZOL_CString* mountPoint = mountPoints->peekValue(file.peek());
        auto* const* fileSystem = mountPoint ? fileSystems->peekValue(*mountPoint) : nullptr;
        if (!fileSystem)
            continue;
        const ZOL_CString vgName = (*fileSystem)->getVolumeGroup();
        ZOL_TRACE_VALUE(APPLICATION_MIN, vgName.data());
        // Many files in one volume group leave a single entry, which keeps compare() from
        // repeating a finding for each file.
        volumeGroups.insert(vgName);
    }
    return volumeGroups;
}
