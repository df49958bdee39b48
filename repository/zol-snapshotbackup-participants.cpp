// What a backup knows of its participants, and of the devices and target sets that hold their data.
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "repository/zol-snapshotbackup.h"

namespace {

constexpr char SOURCE[] = "zol-snapshotbackup";

// The named target sets of all segments.
template <class Question>
ZOL_List<ZOL_CString> targetSetsOf(const ZOL_SnapshotBackup::SegmentMap& segments,
                                   Question question) {
    ZOL_List<ZOL_CString> names;
    ZOL_UnsafeMapIterator segment(segments);
    while (segment()) {
        // The question is a pointer to a RestoreSegment method, which lets both lists of target
        // sets share this loop.
        const ZOL_CString name = (segment.peek()->*question)();
        // Names aren't made unique: two segments in the same set add its name twice.
        if (name != ZOL_DataContainer::NO_TARGETSETS)
            names.append(name);
    }
    return names;
}

}  // namespace

void ZOL_SnapshotBackup::addMetaData(ZOL_Serializable& participant, ZOL_CString key,
                                     ZOL_OnlyPointer<ZOL_Serializable> value) {
    ZOL_OPERATION(APPLICATION_MAX);
    // Checked before numberOf(), so that a refused call doesn't register a new participant.
    if (!value.isValid())
        throw ZOL_NullPointerException(SOURCE, __LINE__);
    // An unknown participant gets the next number, from 1 on; one with equal content gets the
    // number it already has. The table of metadata takes the value over.
    mMetaData.insert({mParticipants.numberOf(participant), key}, value.pop());
}

// The result still belongs to this backup. Use retrieveMetaData() for a copy that the caller owns.
ZOL_Serializable& ZOL_SnapshotBackup::peekMetaData(unsigned short participant,
                                                   const ZOL_CString& key) const {
    ZOL_Serializable* const* value = mMetaData.peekValue({participant, key});
    if (!value)
        throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(1522, "HVT1522E", key.data()));
    return **value;
}

ZOL_OnlyPointer<ZOL_Serializable> ZOL_SnapshotBackup::retrieveMetaData(unsigned short participant,
                                                                       const ZOL_CString& key,
                                                                       bool mustExist) const {
    // Asked first because peekMetaData() throws for a missing key; an optional one gives an empty
    // pointer instead.
    if (!mustExist && !mMetaData.contains({participant, key}))
        return {};
    return ZOL_OnlyPointer<ZOL_Serializable>(peekMetaData(participant, key).clone());
}

ZOL_OnlyPointer<ZOL_Serializable> ZOL_SnapshotBackup::retrieveMetaData(
    const ZOL_Serializable& participant, const ZOL_CString& key, bool mustExist) const {
    // mustExist covers both steps: when false, an unknown participant and a missing key each give
    // an empty pointer; when true, each throws.
    if (const unsigned short* number = findNumber(participant, mustExist))
        return retrieveMetaData(*number, key, mustExist);
    return {};
}

// The pointer leads into the participant table, so it isn't the caller's to delete. Null is
// returned only when mustExist is false.
const unsigned short* ZOL_SnapshotBackup::findNumber(const ZOL_Serializable& participant,
                                                     bool mustExist) const {
    const unsigned short* number = mParticipants.find(participant);
    if (!number && mustExist)
        throw ZOL_IllegalStateException(
            ZOL_WString(participant.toCString() + " participant not available", ZOL_WString::ascii),
            SOURCE, __LINE__);
    return number;
}

ZOL_OnlyPointer<ZOL_BackupObjectDescription>
ZOL_SnapshotBackup::getBackupObjectDescriptionOfFirstParticipant() const {
    ParticipantIterator first = peekParticipants();
    // The iterator has to be advanced once before value() means anything; failing to advance means
    // there are no participants.
    if (!first())
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    return ZOL_BackupObjectDescription::cast(
        retrieveMetaData(first.value(), KEY_DESCRIPTION, true));
}

// Unlike retrieveMetaData(), this neither clones nor throws when the description is missing, which
// lets isFileBased() treat such a participant as not file-based.
const ZOL_BackupObjectDescription* ZOL_SnapshotBackup::findDescription(
    unsigned short participant) const {
    ZOL_Serializable* const* value = mMetaData.peekValue({participant, KEY_DESCRIPTION});
    return value ? &ZOL_BackupObjectDescription::cast(**value) : nullptr;
}

void ZOL_SnapshotBackup::setAllPossibleParticipants(const PossibleParticipants& participants) {
    ZOL_UnsafeMapIterator participant(participants);
    // Entries from earlier calls stay. isCompleteLandscapeFullBackup() compares the size of this
    // table with the number of actual participants, so each extra entry counts there.
    while (participant())
        mPossibleParticipants.add(*participant.key(), participant.peek());
}

const ZOL_SnapshotBackup::BivaneReference* ZOL_SnapshotBackup::findReference(
    unsigned int handle) const {
    // The table leads from reference to handle, so finding a handle means walking through the
    // entries.
    ZOL_UnsafeMapIterator reference(mReferences);
    while (reference())
        if (reference.peek() == handle)
            return reference.key();
    return nullptr;
}

ZOL_OnlyPointer<ZOL_SnapshotBackup::BivaneReference> ZOL_SnapshotBackup::getBivaneReference(
    unsigned int handle) const {
    // Handle 0 stands for "no reference" and gives an empty pointer, while another handle that
    // isn't in the table is an error.
    if (handle == 0)
        return {};
    const BivaneReference* reference = findReference(handle);
    if (!reference)
        throw ZOL_IllegalStateException(ZOL_System::toString(handle), SOURCE, __LINE__);
    return ZOL_OnlyPointer<BivaneReference>(reference->clone());
}

ZOL_List<ZOL_CString> ZOL_SnapshotBackup::getDeviceNameFor(
    const ZOL_Serializable& participant) const {
    ZOL_List<ZOL_CString> names;
    const unsigned short* number = mParticipants.find(participant);
    // An unknown participant simply has no devices, whereas findNumber() could throw.
    if (!number)
        return names;
    SegmentIterator segment = segmentsOf(*number);
    // Segments whose handle has no reference are skipped. The others add one name each, so a
    // device can appear repeatedly.
    while (segment())
        if (const BivaneReference* reference = findReference(segment.peek()->getBivaneHandle()))
            names.append(reference->getDeviceName());
    return names;
}

ZOL_CString ZOL_SnapshotBackup::getFirstDeviceNameForParticipant(unsigned short participant) const {
    SegmentIterator segment = segmentsOf(participant);
    // Stops at the first segment that has a reference, where getDeviceNameFor() goes through them
    // all.
    while (segment())
        if (const BivaneReference* reference = findReference(segment.peek()->getBivaneHandle()))
            return reference->getDeviceName();
    return "";
}

ZOL_List<ZOL_CString> ZOL_SnapshotBackup::getTargetSets() const {
    return targetSetsOf(mRestoreSegments, &RestoreSegment::getTargetSetId);
}

ZOL_List<ZOL_CString> ZOL_SnapshotBackup::getHumanReadableTargetSets() const {
    return targetSetsOf(mRestoreSegments, &RestoreSegment::getHumanReadableTargetSetId);
}

ZOL_HashSet<ZOL_CString, ZOL_CString> ZOL_SnapshotBackup::getTargetSourceRecomendation(
    const ZOL_CString& targetSetId) const {
    ZOL_UnsafeMapIterator segment(mRestoreSegments);
    // The first segment of the set answers for it; the tables of further segments with the same
    // identifier aren't merged in. An unknown set gives an empty table.
    while (segment())
        if (segment.peek()->getTargetSetId() == targetSetId)
            return segment.peek()->getTargetSourceRecomendation();
    return {};
}
