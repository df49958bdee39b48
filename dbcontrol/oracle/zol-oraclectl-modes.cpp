// The modes of the instance: how they are told, and the ways from one to another. The text of a
// mode is the command that brings a stopped instance there.
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

constexpr struct {
    const char* answer;
    const char* mode;
} MODES[] = {
    {"ORA-01034:", "shutdown"},
    {"STARTED ALLOWED", "startup nomount"},
    {"STARTED RESTRICTED", "startup restrict nomount"},
    {"MOUNTED ALLOWED", "startup mount"},
    {"MOUNTED RESTRICTED", "startup restrict mount"},
    {"OPEN ALLOWED", "startup"},
    {"OPEN RESTRICTED", "startup restrict"},
};

// Somebody else has started the instance or mounted the database, or is just doing it.
bool comesTooLate(const ZOL_SqlAnswer& answer) {
    for (const char* error : {"ORA-01081:", "ORA-01100:", "ORA-10997:"})
        if (answer.text().contains(error))
            return true;
    return false;
}

// Where sqlplus looks for the parameters of an instance that is started without a file.
void requireDefaultParameters(const ZOL_CString& sid) {
    const ZOL_CString spfile = ZOL_System::getenv("ORACLE_HOME") + "/dbs/spfile" + sid + ".ora";
    for (const ZOL_CString& file :
         {ZOL_OracleUtilFunctions::getDefaultDbProfilePathForSid(sid), spfile})
        if (ZOL_File::exists(file, ZOL_File::TYPE_FILE))
            return;
    throw ZOL_Exception(
        ZOL_NlsWrapper_getMessage(8510, "ORA_DEFAULT_PROFILES_NOT_FOUND", sid.data()));
}

}  // namespace

void ZOL_OracleCtl::dbGetMode() {
    ZOL_OPERATION(APPLICATION_MIN);
    askForMode();
}

// A mode that no row knows, for one that of a refused logon, counts as running.
ZOL_SqlAnswer ZOL_OracleCtl::askForMode() {
    const ZOL_SqlAnswer answer = run("select status, logins from v$instance");
    mDbCurrMode = "";
    for (const auto& [told, mode] : MODES)
        if (answer.tells(told))
            mDbCurrMode = mode;
    ZOL_TRACE(APPLICATION_MIN, "Oracle mode is: " << mDbCurrMode);
    if (mDbOrigMode == "unknown" && !mDbCurrMode.isNull()) {
        mDbOrigMode = mDbExpectedMode = mDbCurrMode;
        mIsDBinOriginalState = true;
    }
    return answer;
}

void ZOL_OracleCtl::requireKnownMode() {
    const ZOL_SqlAnswer answer = askForMode();
    if (mDbCurrMode.isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6239, "HVT6239E", answer.text().data()));
}

// What follows may change the mode: the first one is that to which the database returns.
void ZOL_OracleCtl::recordMode() {
    if (mDbOrigMode == "unknown")
        dbGetMode();
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbCurrMode.data());
}

bool ZOL_OracleCtl::isRunning() {
    dbGetMode();
    return mDbCurrMode != "shutdown";
}

bool ZOL_OracleCtl::isOpen() {
    dbGetMode();
    return mDbCurrMode == "startup" || mDbCurrMode == "startup restrict";
}

// The change may happen also when the command seems to fail.
ZOL_SqlAnswer ZOL_OracleCtl::changeMode(const ZOL_CString& command) {
    recordMode();
    const bool wasInOriginalState = mIsDBinOriginalState;
    mIsDBinOriginalState = false;
    const ZOL_SqlAnswer answer = run(command);
    if (comesTooLate(answer)) {
        dbGetMode();
        mIsDBinOriginalState = wasInOriginalState;
    } else {
        expectOwnMode();
    }
    return answer;
}

void ZOL_OracleCtl::expectPresentMode() {
    dbGetMode();
    mDbExpectedMode = mDbCurrMode;
}

// Behind a change that this control has made. A start may bring another database, and its temporary
// files may come only when it is opened.
void ZOL_OracleCtl::expectOwnMode() {
    expectPresentMode();
    if (mDbCurrMode == "shutdown")
        return;
    mDbId = 0;
    mInstanceName = mDatabaseUniqueName = "";
    mKnowsTempFiles = false;
}

// In another mode somebody else is at work.
bool ZOL_OracleCtl::hasExpectedMode() const {
    return mDbExpectedMode.isNull() || mDbCurrMode == mDbExpectedMode;
}

void ZOL_OracleCtl::dbStartupMount(const ZOL_CString& parameterFile) {
    ZOL_OPERATION(APPLICATION_MIN);
    dbGetMode();
    if (mDbCurrMode == "startup mount")
        return;
    if (parameterFile.isNull())
        requireDefaultParameters(mOracleSid.isNull() ? ZOL_System::getenv("ORACLE_SID")
                                                     : mOracleSid);
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6205, "HVT6205I", "startup mount"));
    const ZOL_SqlAnswer answer = changeMode("startup mount" + ZOL_sqlPfile(parameterFile));
    if (mDbCurrMode != "startup mount")
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1062, "FAILED_TO_MOUNT_DATABASE",
                                                      ZOL_System::getHostname().data(),
                                                      answer.text().data()));
}

ZOL_OracleCtl::ModeChange ZOL_OracleCtl::dbShutdown() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!isRunning())
        return MODE_WAS_SO;
    changeMode("shutdown");
    return mDbCurrMode == "shutdown" ? MODE_CHANGED : MODE_NOT_REACHED;
}

ZOL_OracleCtl::ModeChange ZOL_OracleCtl::dbProdStartupNoMount() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "dbStartupNoMount");
    if (isRunning())
        return MODE_WAS_SO;
    changeMode("startup nomount");
    return mDbCurrMode == "startup nomount" ? MODE_CHANGED : MODE_NOT_REACHED;
}

ZOL_OracleCtl::ModeChange ZOL_OracleCtl::dbBackStartupNoMount(const ZOL_CString& parameterFile) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "dbStartupNoMount");
    if (isRunning())
        return MODE_WAS_SO;
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6205, "HVT6205I", "startup nomount"));
    const ZOL_SqlAnswer answer = changeMode("startup nomount " + ZOL_sqlPfile(parameterFile));
    if (mDbCurrMode != "startup nomount")
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1086, "DB_STARTUP_NOMOUNT_FAILED") +
                            ZOL_WString(answer.beginning(), ZOL_WString::ascii));
    return MODE_CHANGED;
}

ZOL_OracleCtl::ModeChange ZOL_OracleCtl::dbAlterMount() {
    ZOL_OPERATION(APPLICATION_MIN);
    dbGetMode();
    if (mDbCurrMode == "startup mount")
        return MODE_WAS_SO;
    changeMode("alter database mount");
    return mDbCurrMode == "startup mount" ? MODE_CHANGED : MODE_NOT_REACHED;
}

void ZOL_OracleCtl::dbOpen(bool resetLogs) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, resetLogs);
    const ZOL_SqlAnswer answer =
        run(resetLogs ? "alter database open resetlogs" : "alter database open");
    if (!answer.hasLineBeginning("Database altered"))
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1123, "FAILED_TO_OPEN_DATABASE", answer.text().data()));
    expectOwnMode();
}

void ZOL_OracleCtl::whileMounted(const std::function<void()>& work) {
    if (isRunning())
        return work();
    mDbExpectedMode = mDbCurrMode;
    try {
        dbStartupMount("");
        work();
    } catch (const ZOL_Exception&) {
        tidyUp([this] { stopAgain(); });
        throw;
    }
    stopAgain();
}

// Somebody else may have started the instance, or opened the database that we have mounted.
void ZOL_OracleCtl::stopAgain() {
    dbGetMode();
    const bool isKnown = !mDbCurrMode.isNull();
    if (isKnown && !hasExpectedMode())
        leaveToOthers("shutdown");
    else if (!isKnown || dbShutdown() == MODE_NOT_REACHED)
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
            6224, "DATABASE_NOT_STOPPED", isKnown ? mDbCurrMode.data() : "unknown"));
}

void ZOL_OracleCtl::leaveToOthers(const ZOL_CString& foundMode) const {
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6217, "MODE_LEFT_TO_OTHERS",
                                                           foundMode.data(), mDbCurrMode.data()));
}
