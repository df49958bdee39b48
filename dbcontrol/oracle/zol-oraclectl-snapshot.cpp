// The way to a snapshot of the database's storage, and back.
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "sections/zol-zephmarkprofileoracle.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

void announce(const char* command) {
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6205, "HVT6205I", command));
}

}  // namespace

void ZOL_OracleCtl::checkForBackup() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6201, "HVT6201I"));
    dbGetMode();
    checkReadMode();
    if (mIsOnlineBackup)
        checkMountMode();
    dbSetInQueryMode();
    checkIsCDB();
    if (mIsOnlineBackup && mDbOrigMode == "shutdown") {
        ZOL_TRACE(APPLICATION_MIN, "db is offline - switch to offline backup");
        mIsOnlineBackup = false;
    }
    dbInitData();
}

void ZOL_OracleCtl::checkReadMode() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDbCurrMode == "startup nomount" || mDbCurrMode == "shutdown")
        return;
    const ZOL_SqlAnswer answer = run("select open_mode from v$database");
    if (answer.tells("READ ONLY"))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6203, "HVT6203E"));
    if (!answer.tells("READ WRITE") && !answer.tells("MOUNTED") && !answer.tells("ORA-01034:"))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6239, "HVT6239E", answer.text().data()));
}

void ZOL_OracleCtl::checkMountMode() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDbCurrMode == "startup nomount" || mDbCurrMode == "startup restrict mount")
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6204, "HVT6204E"));
}

void ZOL_OracleCtl::checkIsCDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDbCurrMode == "startup nomount" || mDbCurrMode == "shutdown")
        return;
    const ZOL_SqlAnswer answer = run("select cdb from v$database");
    // The column came with the containers.
    if (answer.tells("ORA-00904:"))
        ZOL_TRACE(APPLICATION_MIN, "CDB not a valid identifier, so everything should be fine.");
    if (answer.tells("YES"))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6296, "HVT6296E"));
}

void ZOL_OracleCtl::dbSetInQueryMode() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDbCurrMode == "shutdown") {
        dbStartupMount(mpoOraProfile.isValid() ? mpoOraProfile->getParamFile() : ZOL_CString());
    } else if (mDbCurrMode == "startup nomount" || mDbCurrMode == "startup restrict nomount") {
        announce("mount");
        changeMode("alter database mount");
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbCurrMode.data());
}

void ZOL_OracleCtl::dbQuiesce() {
    ZOL_OPERATION(APPLICATION_MIN);
    mIsDBinOriginalState = false;
    if (mIsOnlineBackup)
        beginTableBackup();
    else
        shutdownDatabase();
}

void ZOL_OracleCtl::beginTableBackup() {
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6230, "HVT6230I"));
    const ZOL_CString sql =
        "whenever sqlerror exit 2;\n" + alterTableSpaces("begin backup", mTableSpaces);
    try {
        // Statements without a connection are no SQL errors.
        const ZOL_SqlAnswer answer = run(sql);
        if (answer.text().contains("SP2-0640"))
            throw sqlFailure(sql, answer.text());
    } catch (const ZOL_Exception&) {
        try {
            EndTableBackup();
        } catch (const ZOL_Exception&) {
            ZOL_TRACE(APPLICATION_MIN, "the first failure counts");
        }
        throw;
    }
}

// Temporary tablespaces have no backup mode.
ZOL_CString ZOL_OracleCtl::alterTableSpaces(const char* change, const Names& names) const {
    ZOL_CString sql;
    NameIterator name(mTableSpaces);
    while (name())
        if (!mTempTableSpaces.contains(name.peek()) && names.contains(name.peek()))
            sql += "alter tablespace " + ZOL_sqlQuotedName(name.peek()) + " " + change + ";\n";
    return sql;
}

void ZOL_OracleCtl::initTableSpacesInBackupMode() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_SqlAnswer answer =
        run("SELECT t.name FROM V$DATAFILE d, V$TABLESPACE t, V$BACKUP b "
            "WHERE d.TS#=t.TS# AND b.FILE#=d.FILE# AND b.status='ACTIVE'",
            100, true);
    for (const ZOL_CString& name : answer.values())
        mTableSpacesInBackupMode.append(name);
}

// A tablespace that fails does not keep the others in backup mode.
void ZOL_OracleCtl::EndTableBackup() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6231, "HVT6231I"));
    initTableSpacesInBackupMode();
    run(alterTableSpaces("end backup", mTableSpacesInBackupMode));
}

// srvctl fails for a database that it does not manage.
void ZOL_OracleCtl::shutdownDatabase() {
    announce("shutdown transactional");
    try {
        Names runningNodes, otherNodes;
        statusDbSrvctl(getDatabaseName(), runningNodes, otherNodes);
    } catch (const ZOL_Exception&) {
        shutdownDatabaseSqlplus();
        return;
    }
    shutdownDatabaseSrvctl();
}

void ZOL_OracleCtl::shutdownDatabaseSqlplus() {
    ZOL_OPERATION(APPLICATION_MIN);
    changeMode("shutdown transactional");
    if (mDbCurrMode == "shutdown")
        return;
    announce("shutdown abort");
    changeMode("shutdown abort");
    if (mDbCurrMode != "shutdown")
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6209, "HVT6209E"));
}

void ZOL_OracleCtl::dbRestoreOriginalState() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mIsDBinOriginalState);
    if (mIsDBinOriginalState)
        return;
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbOrigMode.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbCurrMode.data());
    if (mIsOnlineBackup)
        RestoreStateforOnlineDB();
    else
        RestoreStateforOfflineDB();
}

void ZOL_OracleCtl::RestoreStateforOnlineDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDbOrigMode == "unknown" || mDbOrigMode.isNull())
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    if (mDbOrigMode != "shutdown")
        EndTableBackup();
    if (wasPartlyStarted() || mDbOrigMode == "shutdown") {
        // The tablespaces may have been all that changed.
        dbGetMode();
        if (mDbCurrMode != mDbOrigMode)
            returnToOriginalMode();
    }
    mIsDBinOriginalState = true;
}

// The backup has been made by now: a failure is told, and the caller goes on.
void ZOL_OracleCtl::RestoreStateforOfflineDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        announce(mDbOrigMode.data());
        returnToOriginalMode();
        mIsDBinOriginalState = true;
    } catch (const ZOL_Exception& failure) {
        ZOL_DefaultLog::writeMessage(failure.getMessage());
        ZOL_TRACE(APPLICATION_MIN,
                  "caught and ignored Ex while restore state:" << failure.getMessage().toAscii());
    }
}

// Mounting has left such a mode, and only a restart leads back to it.
bool ZOL_OracleCtl::wasPartlyStarted() const {
    return mDbOrigMode == "startup nomount" || mDbOrigMode == "startup restrict nomount" ||
           mDbOrigMode == "startup restrict mount";
}

void ZOL_OracleCtl::returnToOriginalMode() {
    if (wasPartlyStarted() && mDbCurrMode != "shutdown")
        changeMode("shutdown");
    const ZOL_SqlAnswer answer = changeMode(mDbOrigMode);
    if (mDbCurrMode != mDbOrigMode)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1123, "FAILED_TO_OPEN_DATABASE", answer.text().data()));
}
