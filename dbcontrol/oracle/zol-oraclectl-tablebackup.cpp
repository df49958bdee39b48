// The backup mode of the tablespaces. Another backup may have begun that of some of them: only what
// this control has begun, or was told to take over, is ended.
#include "dbcontrol/oracle/zol-heldchange.h"
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

using Names = ZOL_List<ZOL_CString>;
using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;

ZOL_CString alterTableSpaces(const Names& names, const char* change) {
    std::vector<ZOL_CString> statements;
    for (NameIterator name(names); name();)
        statements.push_back("alter tablespace " + ZOL_sqlQuotedName(name.peek()) + " " + change);
    return ZOL_sqlTogether(statements);
}

// What came of it.
struct Outcome {
    Names done;
    // Of these, those whose backup mode had ended already.
    Names wasDone;
    Names failed;
    // Of the first one that failed.
    ZOL_CString error;
};

Outcome outcomeFor(const Names& names, const ZOL_SqlAnswer& answer) {
    Outcome outcome;
    NameIterator name(names);
    for (const ZOL_SqlAnswer& one : answer.answers(names.entries())) {
        name();
        const bool wasDone = one.text().contains("ORA-01142:");
        const bool isDone = wasDone || !one.tellsError();
        (isDone ? outcome.done : outcome.failed).append(name.peek());
        if (wasDone)
            outcome.wasDone.append(name.peek());
        if (!isDone && outcome.error.isNull())
            outcome.error = one.text();
    }
    return outcome;
}

}  // namespace

void ZOL_OracleCtl::beginTableBackup() {
    if (mTableBackup)
        return;
    // Of an earlier one some may be left.
    endOwnTableBackup();
    if (!mIsDataInitialized)
        dbInitData();
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6230, "HVT6230I"));
    // These have no backup mode. A database that was not open yet could not tell them before.
    const Names temporary =
        askForNames("select tablespace_name from dba_tablespaces where contents='TEMPORARY'");
    Names names;
    for (NameIterator name(mTableSpaces); name();)
        if (!temporary.contains(name.peek()))
            names.append(name.peek());
    mIsDBinOriginalState = false;
    auto backup =
        hold(alterTableSpaces(names, "begin backup"), alterTableSpaces(names, "end backup"));
    const Outcome begun = outcomeFor(names, backup->answer());
    mTableSpacesInBackupMode = begun.done;
    mKnowsTableBackup = true;
    if (!begun.failed.isEmpty()) {
        const ZOL_CString whatIsLeft = failureOf([this] {
            endOwnTableBackup();
            requireNoTableBackup();
        });
        throw sqlFailure("alter tablespace ... begin backup", begun.error + whatIsLeft);
    }
    mTableBackup = std::move(backup);
}

// Whoever has begun it.
ZOL_OracleCtl::Names ZOL_OracleCtl::tableSpacesInBackupMode() {
    return askForNames(
        "SELECT t.name FROM V$DATAFILE d, V$TABLESPACE t, V$BACKUP b "
        "WHERE d.TS#=t.TS# AND b.FILE#=d.FILE# AND b.status='ACTIVE'");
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

// The session that has begun the backup ends it; a new one has to try where that fails. Whether a
// tablespace is in backup mode afterwards tells nothing: another backup may have begun.
void ZOL_OracleCtl::endOwnTableBackup() {
    if (mTableSpacesInBackupMode.isEmpty())
        return;
    // Nothing can be written before.
    dbResume();
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6231, "HVT6231I"));
    ZOL_CString error;
    const auto take = [&](const ZOL_SqlAnswer& answer) {
        const Outcome ended = outcomeFor(mTableSpacesInBackupMode, answer);
        mTableSpacesInBackupMode = ended.failed;
        error = ended.error;
        return ended;
    };
    const ZOL_CString failure = failureOf([&] {
        if (const auto backup = std::move(mTableBackup)) {
            const Names endedByOthers = take(backup->takeBack()).wasDone;
            if (!endedByOthers.isEmpty())
                ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
                    6251, "BACKUP_MODE_ENDED_TOO_EARLY", joined(endedByOthers).data()));
        }
        if (!mTableSpacesInBackupMode.isEmpty())
            take(run(alterTableSpaces(mTableSpacesInBackupMode, "end backup"), 0, true));
    });
    if (!mTableSpacesInBackupMode.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6216, "TABLESPACES_STAY_IN_BACKUP_MODE",
                                                      joined(mTableSpacesInBackupMode).data(),
                                                      (error + failure).data()));
}
