// The backup mode of the tablespaces. Another backup may have begun that of some of them: only what
// this control has begun, or was told to take over, is ended.
#include <algorithm>

#include "dbcontrol/oracle/zol-heldchange.h"
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

using Names = ZOL_List<ZOL_CString>;
using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;

constexpr char BEGIN[] = " begin backup";
constexpr char END[] = " end backup";
// The way back waits as well when somebody else has suspended the database.
constexpr std::chrono::minutes PATIENCE(15);

ZOL_CString alter(const ZOL_CString& tableSpace, const char* change) {
    return "alter tablespace " + ZOL_sqlQuotedName(tableSpace) + change;
}

std::vector<ZOL_CString> alterAll(const Names& tableSpaces, const char* change) {
    std::vector<ZOL_CString> statements;
    for (NameIterator name(tableSpaces); name();)
        statements.push_back(alter(name.peek(), change));
    return statements;
}

}  // namespace

void ZOL_OracleCtl::beginTableBackup() {
    if (mTableBackup && mTableBackup->isHeld())
        return;
    // Of an earlier one some may be left.
    endOwnTableBackup();
    if (!mIsDataInitialized)
        dbInitData();
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6230, "HVT6230I"));
    // Temporary, read-only and offline ones have no backup mode. A database that was not open yet
    // could not tell them before.
    const Names withoutBackupMode = askForNames(
        "select tablespace_name from dba_tablespaces "
        "where contents='TEMPORARY' or status<>'ONLINE'");
    // sqlplus may print two names alike, with ? for letters it lacks: each leaves out only one.
    Names names = mTableSpaces;
    for (NameIterator name(withoutBackupMode); name();)
        names.remove(name.peek());
    mIsDBinOriginalState = false;
    mTableBackup = hold(alterAll(names, BEGIN), alterAll(names, END), PATIENCE);
    // Also those for which no answer comes.
    mTableSpacesInBackupMode = names;
    mKnowsTableBackup = true;
    if (mTableBackup->isMade())
        return;
    const ZOL_CString complaints = mTableBackup->complaints();
    const ZOL_CString whatIsLeft = failureOf([this] {
        endOwnTableBackup();
        requireNoTableBackup();
    });
    throw sqlFailure("alter tablespace ... begin backup", complaints + whatIsLeft);
}

// Whoever has begun it. The answer names a tablespace once for each of its files.
ZOL_OracleCtl::Names ZOL_OracleCtl::tableSpacesInBackupMode() {
    const Names ofFiles = askForNames(
        "SELECT t.name FROM V$DATAFILE d, V$TABLESPACE t, V$BACKUP b "
        "WHERE d.TS#=t.TS# AND b.FILE#=d.FILE# AND b.status='ACTIVE'");
    Names names;
    for (NameIterator name(ofFiles); name();)
        if (!names.contains(name.peek()))
            names.append(name.peek());
    return names;
}

void ZOL_OracleCtl::requireNoTableBackup() {
    const Names names = tableSpacesInBackupMode();
    if (!names.isEmpty())
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6220, "ANOTHER_BACKUP_RUNS", joined(names).data()));
}

void ZOL_OracleCtl::initTableSpacesInBackupMode() {
    ZOL_OPERATION(APPLICATION_MIN);
    const Names names = tableSpacesInBackupMode();
    for (NameIterator name(names); name();)
        if (!mTableSpacesInBackupMode.contains(name.peek()))
            mTableSpacesInBackupMode.append(name.peek());
    mKnowsTableBackup = true;
}

void ZOL_OracleCtl::EndTableBackup() {
    ZOL_OPERATION(APPLICATION_MIN);
    // A process that was killed may have begun it.
    if (!mKnowsTableBackup) {
        requireNotSuspended();
        initTableSpacesInBackupMode();
    }
    endOwnTableBackup();
}

// Whether a tablespace is in backup mode afterwards tells nothing: another backup may have begun.
void ZOL_OracleCtl::endOwnTableBackup() {
    if (mTableSpacesInBackupMode.isEmpty())
        return;
    // Nothing can be written before.
    dbResume();
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6231, "HVT6231I"));
    ZOL_CString complaints;
    Names left, endedByOthers;
    const ZOL_CString failure = failureOf([&] {
        const bool wasHeld = mTableBackup && mTableBackup->isHeld();
        // A program that goes into the background lets go with its first process. Others may have
        // begun a backup since.
        const bool isLost = wasHeld && !mTableBackup->isAtWork() && !mTableBackup->undo().empty();
        // Others have begun it, or nobody is left to end it.
        if (!mTableBackup || (!isLost && !mTableBackup->isAtWork()))
            mTableBackup = hold({}, alterAll(mTableSpacesInBackupMode, END), PATIENCE);
        const Statements done = mTableBackup->undo();
        complaints = mTableBackup->complaints();
        for (NameIterator name(mTableSpacesInBackupMode); name();) {
            const ZOL_CString end = alter(name.peek(), END);
            if (std::find(done.begin(), done.end(), end) == done.end())
                left.append(name.peek());
            else if (isLost || (wasHeld && mTableBackup->wasUndoneByOthers(end)))
                endedByOthers.append(name.peek());
        }
        mTableSpacesInBackupMode = left;
    });
    if (!endedByOthers.isEmpty())
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6251, "BACKUP_MODE_ENDED_TOO_EARLY",
                                                               joined(endedByOthers).data()));
    if (!mTableSpacesInBackupMode.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6216, "TABLESPACES_STAY_IN_BACKUP_MODE",
                                                      joined(mTableSpacesInBackupMode).data(),
                                                      (complaints + failure).data()));
    mTableBackup.reset();
}
