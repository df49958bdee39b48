/*
 * Turns the stored state of a backup description into the texts and numbers that listings show.
 * The constructor takes what identifies the backup and the setters in the header fill in the rest,
 * so the methods here answer from whatever has been set so far. Usability bits feed both
 * getUsabilityString() and getProgressString(), while the separate completeness bits can add one
 * word to the former.
 */
#include "repository/zol-backupobjectdescription.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-backupobjectdescription";

using State = ZOL_UsabilityState;

// A row's text is shown when at least one bit of states is set and no bit of unless is.
struct StateText {
    unsigned long states;
    const char* text;
    // States that hide the text.
    unsigned long unless = 0;
};

// Words come out in the order of these rows. FAILED has no row: it hides the three restorable
// words and is reported by getProgressString().
constexpr StateText STATE_TEXTS[] = {
    {State::LOCALLY_MOUNTABLE, "LOCALLY_MOUNTABLE"},
    {State::REMOTELY_MOUNTABLE, "REMOTELY_MOUNTABLE"},
    {State::REPETITIVELY_RESTORABLE, "REPETITIVELY_RESTORABLE", State::FAILED},
    {State::DESTRUCTIVELY_RESTORABLE, "DESTRUCTIVELY_RESTORABLE", State::FAILED},
    {State::SWAP_RESTORABLE, "SWAP_RESTORABLE", State::FAILED},
    {State::PHYSICAL_PROTECTION, "PHYSICAL_PROTECTION"},
    {State::FULL_COPY, "FULL_COPY"},
    {State::DELETING | State::DELETED, "DELETED"},
    {State::FORCED_MOUNT, "FORCED_MOUNT"},
    {State::BACKGROUND_MONITOR_PENDING, "BACKGROUND_MONITOR_PENDING"},
    {State::TAPE_BACKUP_PENDING, "TAPE_BACKUP_PENDING"},
    {State::TAPE_BACKUP_IN_PROGRESS, "TAPE_BACKUP_IN_PROGRESS"},
    {State::TAPE_BACKUP_COMPLETE, "TAPE_BACKUP_COMPLETE"},
    {State::TAPE_BACKUP_FAILED, "TAPE_BACKUP_FAILED"},
    {State::MOUNTING, "MOUNTING"},
    {State::IS_MOUNTED, "MOUNTED"},
    {State::CLONE_DATABASE, "CLONE_DATABASE"},
    {State::RESTORING, "RESTORING"},
    {State::PARTIALLY_DELETED, "PARTIALLY_DELETED"},
};

void addWord(ZOL_CString& words, const char* word) {
    if (!words.isNull())
        words += ",";
    words += word;
}

}  // namespace

// The eleven values match the long constructor, as the one without arguments throws. A new
// parameter there needs a value here.
ZOL_PROTOTYPE(ZOL_BackupObjectDescription, 0, 0, 0, 0, "", 0, "", "", "", "", "");

ZOL_BackupObjectDescription::ZOL_BackupObjectDescription() {
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

// Until the setters run, the header's defaults make getProgressString() say "SUCCESSFUL" and
// getUsabilityString() "UNKNOWN".
ZOL_BackupObjectDescription::ZOL_BackupObjectDescription(
    unsigned long type, unsigned long dbVersion, unsigned long dbRelease, unsigned long dbLevel,
    ZOL_CString dbSignature, long dbPartitionNumber, ZOL_CString dbName, ZOL_CString dbInstance,
    ZOL_CString hostname, ZOL_CString owner, ZOL_CString bid)
    : mType(type),
      mDbVersion(dbVersion),
      mDbRelease(dbRelease),
      mDbLevel(dbLevel),
      mDbSignature(dbSignature),
      mDbPartitionNumber(dbPartitionNumber),
      mDbName(dbName),
      mDbInstance(dbInstance),
      mHostname(hostname),
      mOwner(owner),
      mBid(bid) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mType);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mDbVersion);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mDbRelease);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mDbLevel);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mDbSignature);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mDbPartitionNumber);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mDbName);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mDbInstance);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mHostname);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mOwner);
    ZOL_TRACE_VALUE(APPLICATION_MAX, mBid);
}

unsigned long ZOL_BackupObjectDescription::getObjectId() const {
    ZOL_OPERATION(APPLICATION_MIN);
    // The cast must precede the shift, since an unsigned short is promoted to int, too narrow for
    // 48 places. Participant 3 and object 5 give 0x0003000000000005. Object numbers must stay
    // below 2^48 or they run into the participant's bits.
    const unsigned long id = static_cast<unsigned long>(mParticipantId) << 48 | mObjectId;
    ZOL_TRACE_VALUE(APPLICATION_MIN, mParticipantId);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mObjectId);
    ZOL_TRACE_VALUE(APPLICATION_MIN, id);
    return id;
}

ZOL_CString ZOL_BackupObjectDescription::getDeviceClass() const {
    return mDeviceClasses(mDeviceClasses.last(':') + 1);
}

ZOL_CString ZOL_BackupObjectDescription::getUsabilityString() const {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mUsabilityState);
    // 0x1E without 0x4 leaves 0x1A, so neither a deletion that has merely begun nor a partial
    // backup (0x1) counts as incomplete here.
    constexpr int INCOMPLETE = ANYTHING_DELETED & ~DELETING;
    ZOL_CString words;
    if (getBackupCompletenessState() & INCOMPLETE)
        addWord(words, "INCOMPLETE");
    for (const StateText& row : STATE_TEXTS)
        if ((mUsabilityState & row.states) && !(mUsabilityState & row.unless))
            addWord(words, row.text);
    return words.isNull() ? "UNKNOWN" : words;
}

ZOL_CString ZOL_BackupObjectDescription::getProgressString() const {
    // Tested first, so that a failure wins over a progress bit that is still set.
    if (mUsabilityState & State::FAILED)
        return "FAILED";
    // A clone has its own progress bit; IN_PROGRESS alone leaves it at "SUCCESSFUL".
    const unsigned long inProgress =
        mUsabilityState & State::CLONE_DATABASE ? State::CLONE_IN_PROGRESS : State::IN_PROGRESS;
    return mUsabilityState & inProgress ? "IN_PROGRESS" : "SUCCESSFUL";
}

ZOL_CString ZOL_BackupObjectDescription::getTargetSetString() const {
    return hasTargetSets() ? mTargetSets.first() : ZOL_CString();
}
