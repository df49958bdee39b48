// The backup mode of the tablespaces. Another backup may have begun that of some of them: only what
// this control has begun, or was told to take over, is ended.
#include <algorithm>

#include "dbcontrol/oracle/zol-heldchange.h"
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "dbcontrol/oracle/zol-stringutilfunctions.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

ZOL_CString alterTableSpaces(const ZOL_List<ZOL_CString>& names, const char* change) {
    ZOL_CString sql;
    for (ZOL_UnsafeCollectionIterator<ZOL_CString> name(names); name();)
        sql += "alter tablespace " + ZOL_sqlQuotedName(name.peek()) + " " + change + ";\n";
    return sql;
}

// Oracle confirms one statement after the other, up to the first that fails.
long confirmed(const ZOL_SqlAnswer& answer) {
    const ZOL_SqlAnswer::Texts lines = answer.lines();
    return std::count(lines.begin(), lines.end(), "Tablespace altered.");
}

ZOL_CString joined(const ZOL_List<ZOL_CString>& names) {
    return ZOL_StringUtilFunctions::concatentateStringListWithSeparator(names, ", ");
}

}  // namespace

void ZOL_OracleCtl::beginTableBackup() {
    if (mTableBackup)
        return;
    if (!mIsDataInitialized)
        dbInitData();
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6230, "HVT6230I"));
    // Temporary ones have no backup mode.
    Names names;
    for (NameIterator name(mTableSpaces); name();)
        if (!mTempTableSpaces.contains(name.peek()))
            names.append(name.peek());
    const ZOL_CString change = alterTableSpaces(names, "begin backup");
    mIsDBinOriginalState = false;
    auto backup = hold(change, alterTableSpaces(names, "end backup"));
    const ZOL_SqlAnswer answer = backup->answer();
    mKnowsTableBackup = true;
    const long begun = confirmed(answer);
    for (long i = 0; i < begun; ++i)
        mTableSpacesInBackupMode.append(names.at(i));
    if (begun < names.entries())
        throw sqlFailure(change, answer.text() + failureOf([this] {
                                     endOwnTableBackup();
                                     requireNoTableBackup();
                                 }));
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
    mTableSpacesInBackupMode = tableSpacesInBackupMode();
    mKnowsTableBackup = true;
}

void ZOL_OracleCtl::EndTableBackup() {
    ZOL_OPERATION(APPLICATION_MIN);
    // A process that was killed may have begun it.
    if (!mKnowsTableBackup)
        initTableSpacesInBackupMode();
    endOwnTableBackup();
}

void ZOL_OracleCtl::endOwnTableBackup() {
    if (mTableSpacesInBackupMode.isEmpty())
        return;
    // Nothing can be written before.
    dbResume();
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6231, "HVT6231I"));
    ZOL_CString output;
    const ZOL_CString failure = failureOf([&] {
        mTableBackup.reset();
        forgetEndedTableBackup();
        if (mTableSpacesInBackupMode.isEmpty())
            return;
        output = run(alterTableSpaces(mTableSpacesInBackupMode, "end backup")).text();
        forgetEndedTableBackup();
    });
    if (!mTableSpacesInBackupMode.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6216, "TABLESPACES_STAY_IN_BACKUP_MODE",
                                                      joined(mTableSpacesInBackupMode).data(),
                                                      (output + failure).data()));
}

void ZOL_OracleCtl::forgetEndedTableBackup() {
    const Names still = tableSpacesInBackupMode();
    Names ours;
    for (NameIterator name(mTableSpacesInBackupMode); name();)
        if (still.contains(name.peek()))
            ours.append(name.peek());
    mTableSpacesInBackupMode = ours;
}
