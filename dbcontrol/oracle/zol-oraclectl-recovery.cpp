// Recovery, logs, and what a backup asks about the database besides its files. A database comes
// back from its backup in these steps:
//
//     dbShutdown, the storage is restored, dbProdStartupNoMount, dbRestoreControlFile,
//     dbAlterMount, dbRecover, dbOpen
//
// Behind a restored control file it is opened with new logs. On another host dbBackStartupNoMount
// starts the instance, with parameters that createSPFileCopy has saved.
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

// Sends statements to the database through run and judges the outcome by the text that comes back.
// Both recoveries call recordMode first, so that a mode not yet known is kept as the original one.
// dbRecoverDataGuard also restarts the instance and therefore ends with expectOwnMode.
constexpr char SOURCE[] = "zol-oraclectl";
constexpr unsigned int LONG_LINES = 1000;

ZOL_Exception notRecovered(const ZOL_SqlAnswer& answer) {
    return ZOL_NlsWrapper_getMessage(1161, "DATABASE_RECOVER_FAILED") +
           ZOL_WString(answer.beginning(), ZOL_WString::ascii);
}

}  // namespace

void ZOL_OracleCtl::dbRecover() {
    ZOL_OPERATION(APPLICATION_MIN);
    recordMode();
    const ZOL_SqlAnswer answer = run("recover database", LONG_LINES, true);
    // The first one tells that there was nothing to recover.
    if (!answer.text().contains("ORA-00264") && !answer.text().contains("Media recovery complete."))
        throw notRecovered(answer);
}

// Makes a primary database of a standby: mounts and activates it, switches archiving off if it is
// on, restarts it and asks for its role. The answer to the last step decides about success.
void ZOL_OracleCtl::dbRecoverDataGuard() {
    ZOL_OPERATION(APPLICATION_MIN);
    recordMode();
    run("ALTER DATABASE MOUNT STANDBY DATABASE EXCLUSIVE;\nALTER DATABASE ACTIVATE STANDBY "
        "DATABASE",
        LONG_LINES, true);
    // Oracle changes the log mode only while the database is mounted and not open, so this stands
    // between the activation and the restart.
    if (isArchiveLogMode())
        dbArchiveLogOff();
    const ZOL_SqlAnswer answer = run(
        "SHUTDOWN IMMEDIATE;\nSTARTUP;\nselect database_role from v$database", LONG_LINES, true);
    const bool DBopened = answer.text().contains("Database opened");
    const bool DBprimary = answer.text().contains("PRIMARY");
    ZOL_TRACE_VALUE(APPLICATION_MIN, DBopened);
    ZOL_TRACE_VALUE(APPLICATION_MIN, DBprimary);
    // Both are needed: a start that stops at the mount can still tell PRIMARY.
    if (!DBopened || !DBprimary)
        throw notRecovered(answer);
    // The restart went through run and not through changeMode. Without this hasExpectedMode could
    // take the new mode for the work of somebody else.
    expectOwnMode();
}

// With scope=MEMORY the value is lost when the instance stops, so it has to be set after the
// start.
void ZOL_OracleCtl::setNoRecoveryThroughResetlogs(bool isSet) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString value = isSet ? "TRUE" : "FALSE";
    const ZOL_SqlAnswer answer =
        run("alter system set \"_no_recovery_through_resetlogs\"=" + value + " scope=MEMORY");
    if (!answer.text().contains("System altered"))
        throw ZOL_Exception(ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID,
                                          L"ERROR: alter system command is failed\n"));
}

void ZOL_OracleCtl::dbArchiveLogOff() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "Switch db to noarchive log mode");
    run("alter database noarchivelog");
}

void ZOL_OracleCtl::dbFlashbackOff() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "Turn off flashback");
    run("alter database flashback off");
}

void ZOL_OracleCtl::switchLogfile() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_SqlAnswer answer = run("alter system archive log current");
    if (!answer.hasLineBeginning("System altered"))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6238, "HVT6238E", answer.text().data()));
}

bool ZOL_OracleCtl::isArchiveLogMode() {
    ZOL_OPERATION(APPLICATION_MIN);
    const bool isArchived = run("select log_mode from v$database").tells("ARCHIVELOG");
    ZOL_TRACE(APPLICATION_MIN, "db is in " << (isArchived ? "" : "no") << "archive log mode");
    return isArchived;
}

// An answer with none of the three roles, such as an Oracle error, throws instead of passing for a
// standby.
bool ZOL_OracleCtl::isPrimaryDatabase() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString sql = "select database_role from v$database";
    const ZOL_SqlAnswer answer = run(sql);
    for (const ZOL_CString role : {"PRIMARY", "LOGICAL STANDBY", "PHYSICAL STANDBY"})
        if (answer.tells(role)) {
            ZOL_TRACE(APPLICATION_MIN, "db is " << ZOL_CString(role).toLower() << " db");
            return role == "PRIMARY";
        }
    throw sqlFailure(sql, answer.text());
}

// Without the width of 25 sqlplus would print a large sum such as 1099511627776 as 1.0995E+12,
// which is no whole number to parse. Temporary files are not in dba_data_files and do not count.
unsigned long ZOL_OracleCtl::getProtectSize() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_SqlAnswer answer =
        run("set numw 25\nselect sum(bytes) from dba_data_files", 200, true);
    const ZOL_CString protString = answer.firstValue();
    ZOL_TRACE_VALUE(APPLICATION_MIN, protString.data());
    return ZOL_System::atoUINT64(protString.data(), 10);
}
