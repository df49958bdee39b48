// What is left of a backup, and how far it has come.
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "repository/zol-snapshotbackup.h"

namespace {

constexpr char SOURCE[] = "zol-snapshotbackup";

using Description = ZOL_BackupObjectDescription;
using State = ZOL_UsabilityState;

// The segment keeps its container; the caller just gets a reference. A segment without one throws,
// so the byte counts below fail rather than come out too low.
const ZOL_DataContainer& containerOf(const ZOL_SnapshotBackup::RestoreSegment* segment) {
    const ZOL_DataContainer* container = segment->peekDataContainer();
    if (!container)
        throw ZOL_NullPointerException(SOURCE, __LINE__);
    return *container;
}

long sumOf(long (ZOL_DataContainer::*bytes)() const, ZOL_SnapshotBackup::SegmentIterator segment) {
    long sum = 0;
    // The call through the member pointer is still virtual, so each adapter's own count is used.
    while (segment())
        sum += (containerOf(segment.peek()).*bytes)();
    return sum;
}

}  // namespace

bool ZOL_SnapshotBackup::isFileBased(unsigned short participant) const {
    const Description* description = findDescription(participant);
    return description && description->getDbmsName() == Description::DBMS_FILE_BASED;
}

int ZOL_SnapshotBackup::getBackupCompletenessState(unsigned short participant) const {
    // Must come before the segment loop: a file-based backup without segments would otherwise end
    // up as ALL_DATA_DELETED.
    if (isFileBased(participant))
        return Description::COMPLETE;
    int state = Description::COMPLETE;
    ZOL_UnsafeMapIterator deleted(mDeletedSegments);
    while (deleted())
        if (deleted.peek()->peekDataEntries().contains(participant))
            state |= Description::SEGMENT_DELETED;

    // Stays true when the participant has no segments, which then counts as everything deleted.
    bool isAllDeleted = true;
    SegmentIterator segment = segmentsOf(participant);
    while (segment()) {
        const unsigned long usability = segment.peek()->getUsabilityState();
        if (usability & State::DELETED)
            state |= Description::SOME_DATA_DELETED;
        else
            isAllDeleted = false;
        if (usability & State::DELETING)
            state |= Description::DELETING;
        DataEntry* const* entry = segment.peek()->peekDataEntries().peekValue(participant);
        if (entry && !(*entry)->isFullBackup())
            state |= Description::PARTIAL;
    }
    // Of two full segments, one deleted gives 0x8 and both give 0x8 | 0x16 = 0x1E. As 0x16
    // contains the bits of DELETING and SEGMENT_DELETED, those two say nothing certain once 0x10
    // is set.
    return isAllDeleted ? state | Description::ALL_DATA_DELETED : state;
}

bool ZOL_SnapshotBackup::isCompleteLandscapeFullBackup() const {
    if (mParticipants.entries() != mPossibleParticipants.entries())
        return false;
    // 0x1E | 0x1 = 0x1F, so unlike the word "INCOMPLETE" in the description, a running deletion or
    // a partial copy is enough to refuse.
    constexpr int ANYTHING_MISSING = Description::ANYTHING_DELETED | Description::PARTIAL;
    ParticipantIterator participant = peekParticipants();
    while (participant())
        if (getBackupCompletenessState(participant.peek()) & ANYTHING_MISSING)
            return false;
    return true;
}

bool ZOL_SnapshotBackup::isEmpty() const {
    if (!mRestoreSegments.isEmpty())
        return false;
    // Without segments, the first participant's description decides, as a file-based backup has
    // data all the same. A missing participant or description throws and so ends as "not empty".
    try {
        return getBackupObjectDescriptionOfFirstParticipant()->getDbmsName() !=
               Description::DBMS_FILE_BASED;
    } catch (const ZOL_Exception&) {
        ZOL_TRACE(APPLICATION_MIN,
                  "Could not retrieve MetaData to determine if backup is file based. For security "
                  "reasons let's assume it's not empty");
        return false;
    }
}

long ZOL_SnapshotBackup::getBytesTotal(unsigned short participant) const {
    long total = 0;
    SegmentIterator segment = segmentsOf(participant);
    while (segment()) {
        const long bytes = containerOf(segment.peek()).getBytesTotal();
        // One unknown size makes the whole total unknown: 100 and 0 give 0, not 100. A participant
        // without segments gets 0 as well.
        if (bytes == 0)
            return 0;
        total += bytes;
    }
    return total;
}

long ZOL_SnapshotBackup::getBytesProcessed(unsigned short participant) const {
    return sumOf(&ZOL_DataContainer::getBytesProcessed, segmentsOf(participant));
}

long ZOL_SnapshotBackup::getBytesToBeProcessed(unsigned short participant) const {
    return sumOf(&ZOL_DataContainer::getBytesToBeProcessed, segmentsOf(participant));
}
