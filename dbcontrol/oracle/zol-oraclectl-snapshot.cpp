// The way to a snapshot of the database's storage, and back:
//
//     checkForBackup, dbQuiesce, dbSuspend, the snapshot, dbResume, dbRestoreOriginalState
//
// Behind an online backup switchLogfile archives the logs that its recovery needs. With rman,
// dbBackupControlFile and dbRunBackupScript follow. The way back from a backup stands in
// zol-oraclectl-recovery.cpp.
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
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

// Leaves the database as it was when it cannot be backed up.
void ZOL_OracleCtl::checkForBackup() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6201, "HVT6201I"));
    const bool wasInOriginalState = mIsDBinOriginalState;
    try {
        expectPresentMode();
        if (mDbCurrMode != "shutdown")
            requireNotSuspended();
        checkReadMode();
        if (mIsOnlineBackup)
            checkMountMode();
        dbSetInQueryMode();
        checkIsCDB();
        if (mIsOnlineBackup && mDbOrigMode == "shutdown")
            switchToOfflineBackup();
        dbInitData();
    } catch (const ZOL_Exception&) {
        if (wasInOriginalState)
            tidyUp([this] { dbRestoreOriginalState(); });
        throw;
    }
}

// Whoever wants an online backup wants his database open: nothing but this instance may be stopped.
void ZOL_OracleCtl::switchToOfflineBackup() {
    ZOL_TRACE(APPLICATION_MIN, "db is offline - switch to offline backup");
    const Names instances = otherInstances();
    if (!instances.isEmpty())
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6223, "DATABASE_RUNS_ELSEWHERE", joined(instances).data()));
    mIsOnlineBackup = false;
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
    const ZOL_CString sql = "select cdb from v$database";
    const ZOL_SqlAnswer answer = run(sql);
    if (answer.tells("YES"))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6296, "HVT6296E"));
    // The column came with the containers.
    if (answer.tells("ORA-00904:"))
        ZOL_TRACE(APPLICATION_MIN, "CDB not a valid identifier, so everything should be fine.");
    else if (!answer.tells("NO"))
        throw sqlFailure(sql, answer.text());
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
    // Backup mode would wait for the end of it.
    if (mDbIsSuspended && mTableSpacesInBackupMode.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6225, "SUSPENDED_BEFORE_BACKUP_MODE"));
    requireExpectedMode();
    if (mIsOnlineBackup)
        beginTableBackup();
    else
        shutdownDatabase();
}

// The database could not return to a mode that is not known, and must not leave one that somebody
// else has chosen since.
void ZOL_OracleCtl::requireExpectedMode() {
    requireKnownMode();
    if (!hasExpectedMode())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6218, "DATABASE_MODE_CHANGED",
                                                      mDbExpectedMode.data(), mDbCurrMode.data()));
}

// On the other nodes of the cluster.
ZOL_OracleCtl::Names ZOL_OracleCtl::otherInstances() {
    Names instances;
    whileMounted([&] {
        instances = askForNames(
            "select instance_name from gv$instance where inst_id != userenv('instance')");
    });
    return instances;
}

void ZOL_OracleCtl::shutdownDatabase() {
    // After an abort meanwhile the database would not open again without a recovery.
    if (mDbCurrMode != "shutdown" && !mDbCurrMode.contains("nomount"))
        requireNoTableBackup();
    mStoppedInstances = otherInstances();
    const bool isManaged = isManagedBySrvctl();
    announce("shutdown transactional");
    if (isManaged)
        shutdownDatabaseSrvctl();
    else
        shutdownDatabaseSqlplus();
}

// srvctl fails for other databases. Without it only this instance can be stopped.
bool ZOL_OracleCtl::isManagedBySrvctl() {
    try {
        Names runningNodes, otherNodes;
        statusDbSrvctl(nameForSrvctl(), runningNodes, otherNodes);
        return true;
    } catch (const ZOL_Exception& failure) {
        if (mStoppedInstances.isEmpty())
            return false;
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6219, "INSTANCES_NOT_STOPPED",
                                                      joined(mStoppedInstances).data(),
                                                      failure.getMessage().toAscii().data()));
    }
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
    // A new session might wait for it for ever.
    dbResume();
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

void ZOL_OracleCtl::requireOriginalMode() const {
    if (mDbOrigMode == "unknown")
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
}

void ZOL_OracleCtl::RestoreStateforOnlineDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    requireOriginalMode();
    endOwnTableBackup();
    if (needsRestart() || mDbCurrMode == "shutdown")
        returnToOriginalMode();
    mIsDBinOriginalState = true;
}

// The backup has been made by now: a failure is told, and the caller goes on.
void ZOL_OracleCtl::RestoreStateforOfflineDB() {
    ZOL_OPERATION(APPLICATION_MIN);
    tidyUp([this] {
        requireOriginalMode();
        const ZOL_CString uniqueName = mDatabaseUniqueName;
        returnToOriginalMode();
        // The same database has returned.
        mDatabaseUniqueName = uniqueName;
        mIsDBinOriginalState = true;
        if (!mStoppedInstances.isEmpty())
            tellStoppedInstances();
    });
}

// Mounting has left such a mode, and only a shutdown leads back to it.
bool ZOL_OracleCtl::needsRestart() const {
    for (const char* mode :
         {"shutdown", "startup nomount", "startup restrict nomount", "startup restrict mount"})
        if (mDbOrigMode == mode)
            return true;
    return false;
}

void ZOL_OracleCtl::returnToOriginalMode() {
    requireKnownMode();
    if (mDbExpectedMode == "shutdown" && mDbCurrMode != "shutdown")
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6250, "DATABASE_STARTED_TOO_EARLY"));
    if (mDbCurrMode == mDbOrigMode)
        return;
    // A start that has failed may leave the instance without its database.
    const bool isOurs = mDbCurrMode == mDbExpectedMode;
    if (mDbCurrMode != "shutdown" && (isOurs || needsRestart())) {
        if (!hasExpectedMode())
            return leaveToOthers(mDbOrigMode);
        changeMode("shutdown");
    }
    announce(mDbOrigMode.data());
    const ZOL_SqlAnswer answer = changeMode(mDbOrigMode);
    if (mDbCurrMode != mDbOrigMode)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1123, "FAILED_TO_OPEN_DATABASE", answer.text().data()));
}

// Starting the database here starts no other instance.
void ZOL_OracleCtl::tellStoppedInstances() {
    Names running;
    if (mDbCurrMode != "shutdown")
        running = otherInstances();
    for (NameIterator instance(running); instance();)
        mStoppedInstances.remove(instance.peek());
    if (!mStoppedInstances.isEmpty())
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
            6221, "INSTANCES_STAY_DOWN", joined(mStoppedInstances).data(), nameForSrvctl().data()));
}
