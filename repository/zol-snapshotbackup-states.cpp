// The states of a backup. None of them is stored: they follow from those of the segments and from
// the descriptions of the participants.
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "repository/zol-snapshotbackup.h"

namespace {

constexpr char SOURCE[] = "zol-snapshotbackup";

using Client = ZOL_ZephmarkProfileClient;
using Description = ZOL_BackupObjectDescription;
using State = ZOL_UsabilityState;

// The states of a whole: what can be done with it must be possible with each part, and what
// happens to one part happens to the whole.
class CombinedStates {
public:
    void add(unsigned long states) {
        mOfAll &= states;
        mOfAny |= states;
    }
    unsigned long states() const { return (mOfAll & COUNT_IN_ALL) | (mOfAny & COUNT_IN_ANY); }

private:
    static constexpr unsigned long COUNT_IN_ALL =
        State::TAPE_BACKUP_COMPLETE | State::LOCALLY_MOUNTABLE | State::REMOTELY_MOUNTABLE |
        State::REPETITIVELY_RESTORABLE | State::SWAP_RESTORABLE | State::PHYSICAL_PROTECTION |
        State::FULL_COPY | State::DELETED;
    static constexpr unsigned long COUNT_IN_ANY =
        State::DELETING | State::TAPE_BACKUP_PENDING | State::TAPE_BACKUP_IN_PROGRESS |
        State::BACKGROUND_MONITOR_PENDING | State::TAPE_BACKUP_COMPLETE |
        State::DESTRUCTIVELY_RESTORABLE | State::FORCED_MOUNT | State::FAILED | State::MOUNTING |
        State::IS_MOUNTED | State::TAPE_BACKUP_ONLY | State::TAPE_BACKUP_LATEST |
        State::CLONE_DATABASE | State::RESTORING | State::TAPE_BACKUP_FAILED | State::CLONING;

    unsigned long mOfAll = ~0UL;
    unsigned long mOfAny = 0;
};

unsigned long usabilityOf(ZOL_SnapshotBackup::SegmentIterator segment) {
    if (!segment())
        return State::WITHOUT_SEGMENTS;
    CombinedStates combined;
    do
        combined.add(segment.peek()->getUsabilityState());
    while (segment());
    return combined.states();
}

template <class Visit>
void visitDescriptions(const ZOL_SnapshotBackup::MetaData& metaData, Visit visit) {
    ZOL_UnsafeMapIterator entry(metaData);
    while (entry())
        if (entry.key().key == ZOL_SnapshotBackup::KEY_DESCRIPTION)
            visit(Description::cast(*entry.peek()));
}

}  // namespace

unsigned long ZOL_SnapshotBackup::getUsabilityState() const {
    return usabilityOf(peekDataContainerCache());
}

unsigned long ZOL_SnapshotBackup::getUsabilityState(unsigned short participant) const {
    return isFileBased(participant) ? State::REPETITIVELY_RESTORABLE
                                    : usabilityOf(segmentsOf(participant));
}

bool ZOL_SnapshotBackup::hasAnyUsabilityStates(unsigned long states) const {
    return (getUsabilityState() & states) != 0;
}

bool ZOL_SnapshotBackup::hasAnyUsabilityStates(unsigned short participant,
                                               unsigned long states) const {
    return (getUsabilityState(participant) & states) != 0;
}

bool ZOL_SnapshotBackup::hasAllUsabilityStates(unsigned short participant,
                                               unsigned long states) const {
    return (getUsabilityState(participant) & states) == states;
}

void ZOL_SnapshotBackup::makeDeleting(unsigned short participant, bool force) {
    ZOL_OPERATION(APPLICATION_MAX);
    if (hasAnyUsabilityStates(State::MOUNTING | State::IS_MOUNTED))
        throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(1562, "HVT1562E"));
    SegmentIterator segment = segmentsOf(participant);
    while (segment())
        segment.peek()->setUsabilityState(State::DELETING | (force ? State::DELETING_BY_FORCE : 0),
                                          true);
}

void ZOL_SnapshotBackup::makeDeleting(const ZOL_Serializable& participant, bool force) {
    makeDeleting(*findNumber(participant, true), force);
}

unsigned long ZOL_SnapshotBackup::getOffloadState() const {
    CombinedStates combined;
    visitDescriptions(mMetaData, [&](const Description& description) {
        combined.add(description.getOffloadState());
    });
    return combined.states();
}

bool ZOL_SnapshotBackup::hasAnyOffloadStates(unsigned long states) const {
    return (getOffloadState() & states) != 0;
}

void ZOL_SnapshotBackup::setOffloadState(unsigned long states, bool add) {
    ZOL_OPERATION(APPLICATION_MAX);
    visitDescriptions(mMetaData, [&](Description& description) {
        description.setOffloadState(states | (add ? description.getOffloadState() : 0));
    });
}

void ZOL_SnapshotBackup::removeOffloadState(unsigned long states) {
    ZOL_OPERATION(APPLICATION_MAX);
    visitDescriptions(mMetaData,
                      [&](Description& description) { description.removeOffloadState(states); });
}

void ZOL_SnapshotBackup::requestTapeBackup(RqvBackupType type, const ZOL_CString& section) {
    ZOL_OPERATION(APPLICATION_MAX);
    mOffloadType = type;
    mOffloadSectionName = section;
    const bool isOnlyLatest = (type & (Client::RQV_BACKUP_MANDATE | Client::RQV_BACKUP_LATEST)) ==
                              Client::RQV_BACKUP_LATEST;
    switch (type & (Client::RQV_BACKUP_YES | Client::RQV_BACKUP_RQV_ONLY)) {
        case Client::RQV_BACKUP_NO:
            break;
        case Client::RQV_BACKUP_YES:
            setOffloadState(
                State::TAPE_BACKUP_PENDING | (isOnlyLatest ? State::TAPE_BACKUP_LATEST : 0), true);
            break;
        case Client::RQV_BACKUP_RQV_ONLY:
            setOffloadState(
                State::TAPE_BACKUP_PENDING | State::TAPE_BACKUP_ONLY | State::TAPE_BACKUP_LATEST,
                true);
            break;
        default:
            throw ZOL_IllegalParameterException(ZOL_System::toCString(type), "valid RqvBackupType",
                                                SOURCE, __LINE__);
    }
}

ZOL_SnapshotBackup::RqvBackupType ZOL_SnapshotBackup::getTypeForPendingRqvBackup() const {
    const bool isPending =
        hasAnyOffloadStates(State::TAPE_BACKUP_PENDING | State::TAPE_BACKUP_IN_PROGRESS) &&
        !hasAnyUsabilityStates(State::DELETING | State::DELETED);
    return isPending ? mOffloadType : NO_PENDING_RQV_BACKUP;
}
