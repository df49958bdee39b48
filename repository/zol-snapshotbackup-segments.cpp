// How restore segments come into a backup and leave it.
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "repository/zol-snapshotbackup.h"

namespace {

constexpr char SOURCE[] = "zol-snapshotbackup";

}  // namespace

void ZOL_SnapshotBackup::addDataContainer(BivaneReference& reference, int groupId,
                                          ZOL_OnlyPointer<ZOL_DataContainer> container,
                                          ZOL_OnlyPointer<ZOL_GroupInformation> groupInformation,
                                          ZOL_List<DataEntry*>& entries) {
    ZOL_OPERATION(APPLICATION_MAX);
    ZOL_UnsafeCollectionIterator<DataEntry*> entry(entries);
    while (entry())
        if (entry.peek() && !entry.peek()->peekMyParticipantKey())
            throw ZOL_IllegalStateException(SOURCE, __LINE__);
    if (containsRestoreSegment(container->getId()) || mRestoreSegments.contains(groupId))
        throw ZOL_IllegalStateException(SOURCE, __LINE__);

    ZOL_OnlyPointer<RestoreSegment> segment(
        new RestoreSegment(groupId, mReferences.numberOf(reference), container));
    entry.reset(true);
    while (entry())
        if (const DataEntry* given = entry.peek())
            segment->addDataEntry(mParticipants.numberOf(*entry.peek()->peekMyParticipantKey()),
                                  ZOL_OnlyPointer<DataEntry>(given->clone()));
    segment->addGroupInformation(groupInformation);
    mTimeOfReconcile = 0;
    enterCaches(segment.peek());
    mRestoreSegments.insert(groupId, segment.pop());
}

ZOL_OnlyPointer<ZOL_SnapshotBackup::RestoreSegment> ZOL_SnapshotBackup::removeRestoreSegment(
    const ZOL_CString& containerId) {
    ZOL_OPERATION(APPLICATION_MAX);
    ZOL_TRACE_VALUE(APPLICATION_MAX, containerId);
    RestoreSegment* segment = nullptr;
    if (!mContainerCache.findValue(containerId, segment))
        return {};
    const unsigned int groupId = segment->getGroupId();
    // Only a damaged record files a segment under another number than its own.
    RestoreSegment* const* filed = mRestoreSegments.peekValue(groupId);
    if (!filed || *filed != segment)
        throw ZOL_IllegalStateException(SOURCE, __LINE__);

    ZOL_OnlyPointer<RestoreSegment> deleted(segment->clone());
    // Group ids are used again: whoever had data in the earlier segment still lacks it.
    if (RestoreSegment* const* earlier = mDeletedSegments.peekValue(groupId))
        for (ZOL_UnsafeMapIterator entry((*earlier)->peekDataEntries()); entry();)
            if (!deleted->peekDataEntries().contains(entry.key()))
                deleted->addDataEntry(entry.key(),
                                      ZOL_OnlyPointer<DataEntry>(entry.peek()->clone()));
    mDeletedSegments.insert(groupId, deleted.pop());
    leaveCaches(containerId, segment);
    mRestoreSegments.remove(groupId, segment);
    return ZOL_OnlyPointer<RestoreSegment>(segment);
}

bool ZOL_SnapshotBackup::containsRestoreSegment(const ZOL_CString& containerId) const {
    return mContainerCache.contains(containerId);
}

void ZOL_SnapshotBackup::enterCaches(RestoreSegment* segment) {
    mContainerCache.insert(segment->getContainerId(), segment);
    ZOL_UnsafeMapIterator participant(segment->peekDataEntries());
    while (participant())
        mParticipantCache.insert(participant.key(), segment);
}

void ZOL_SnapshotBackup::leaveCaches(const ZOL_CString& containerId, RestoreSegment* segment) {
    mContainerCache.remove(containerId);
    ZOL_UnsafeMapIterator participant(segment->peekDataEntries());
    while (participant()) {
        SegmentIterator cached = segmentsOf(participant.key());
        while (cached())
            if (cached.peek() == segment)
                cached.remove();
    }
}

void ZOL_SnapshotBackup::fillCaches() {
    ZOL_UnsafeMapIterator segment(mRestoreSegments);
    while (segment())
        enterCaches(segment.peek());
}

ZOL_SnapshotBackup::SegmentIterator ZOL_SnapshotBackup::segmentsOf(
    unsigned short participant) const {
    SegmentIterator segments(mParticipantCache);
    segments.reset(participant, true);
    return segments;
}
