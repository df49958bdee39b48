// Where the database lies. Starting sqlplus takes longer than all the answers together, so the
// questions go out in one session.
#include <algorithm>

#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

struct ZOL_OracleCtl::Question {
    const char* sql;
    unsigned int lineSize;
    bool quiet;
    void (ZOL_OracleCtl::*read)(const ZOL_SqlAnswer& answer);
};

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

using Texts = ZOL_SqlAnswer::Texts;

#define WIDE_NAMES "column NAME format a525\nset pagesize 512\nset linesize 128\n"
#define FILES "column FILE# format 99999\n" WIDE_NAMES "select file#, name from "
constexpr char CONTROL_FILES[] = WIDE_NAMES "select status, name from v$controlfile";
constexpr char DB_ID[] = "select dbid from v$database";

// Stands between two answers. No name in Oracle holds a double quote.
constexpr char SEPARATOR[] = "\"next answer\"";

// Traces them as well, behind the label.
void append(ZOL_List<ZOL_CString>& list, const Texts& names, const char* label) {
    for (const ZOL_CString& name : names) {
        ZOL_TRACE(APPLICATION_MIN, label << "'" << name << "'");
        list.append(name);
    }
}

ZOL_CString parameterValue(const ZOL_SqlAnswer& answer) {
    const Texts values = answer.valuesBelow("VALUE");
    return values.empty() ? ZOL_CString() : values.front().trim();
}

ZOL_Exception notOpen(const ZOL_SqlAnswer& answer) {
    return ZOL_NlsWrapper_getMessage(1123, "FAILED_TO_OPEN_DATABASE", answer.text().data());
}

}  // namespace

void ZOL_OracleCtl::dbInitData() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!dbInitDataIfRunning())
        whileMounted([this] { readInventory(); });
}

bool ZOL_OracleCtl::dbInitDataIfRunning() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mIsDataInitialized)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    const bool isThere = isRunning();
    if (isThere)
        readInventory();
    return isThere;
}

void ZOL_OracleCtl::readInventory() {
    std::vector<Question> questions = {
        {FILES "v$datafile", 0, false, &ZOL_OracleCtl::InitDataFiles},
        {FILES "v$tempfile", 0, false, &ZOL_OracleCtl::initTempFiles},
        {CONTROL_FILES, 0, false, &ZOL_OracleCtl::InitControlFileInfo},
        {VERSION_QUERY, VERSION_LINE_SIZE, true, &ZOL_OracleCtl::takeVersion},
        {"set pagesize 512\nselect MEMBER from v$logfile", 128, false,
         &ZOL_OracleCtl::initRedoLogFileNames},
        {"select tablespace_name from dba_tablespaces where contents='TEMPORARY'", 100, true,
         &ZOL_OracleCtl::initTempTableSpaces},
        {"set pagesize 512\nselect value from v$parameter where name='db_name'", 128, false,
         &ZOL_OracleCtl::initDatabaseName},
        {DB_ID, 100, true, &ZOL_OracleCtl::initDbId},
    };
    if (mIsOnlineBackup)
        questions.push_back({WIDE_NAMES "select name from v$tablespace", 0, false,
                             &ZOL_OracleCtl::InitTableSpaces});
    try {
        ask(questions);
    } catch (const ZOL_Exception&) {
        for (Names* names : {&mDataFiles, &mTempFiles, &mControlFiles, &mTableSpaces,
                             &mOnlineRedoLogs, &mTempTableSpaces})
            names->clear();
        throw;
    }
    mIsDataInitialized = true;
}

void ZOL_OracleCtl::ask(const std::vector<Question>& questions) {
    ZOL_CString sql;
    for (const Question& question : questions) {
        if (!sql.isNull())
            sql += "\n;\nprompt " + ZOL_CString(SEPARATOR) + "\n";
        if (question.lineSize != 0)
            sql += "set linesize " + ZOL_System::toCString(question.lineSize) + "\n";
        if (question.quiet)
            sql += "set pagesize 0\n";
        sql += question.sql;
    }
    ZOL_CString rest = run(sql, 0, true).text();
    for (const Question& question : questions) {
        const long found = rest.index(SEPARATOR);
        const unsigned long end = found < 0 ? rest.length() : found;
        (this->*question.read)(ZOL_SqlAnswer(rest(0, end)));
        rest = rest(std::min(end + sizeof SEPARATOR, rest.length()));
    }
}

void ZOL_OracleCtl::addFiles(const ZOL_SqlAnswer& answer, Names& files) {
    const Texts names = answer.foldedNames("FILE#", true);
    append(files, names, "oracle file=");
    mIsAsm |= std::any_of(names.begin(), names.end(), ZOL_OracleUtilFunctions::isAsmPath);
}

void ZOL_OracleCtl::InitDataFiles(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    addFiles(answer, mDataFiles);
    if (mDataFiles.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6207, "HVT6207E", answer.text().data()));
}

// getTempfiles may have asked before.
void ZOL_OracleCtl::initTempFiles(const ZOL_SqlAnswer& answer) {
    mTempFiles.clear();
    addFiles(answer, mTempFiles);
    addFiles(answer, mDataFiles);
}

void ZOL_OracleCtl::InitControlFileInfo(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    append(mControlFiles, answer.foldedNames("STATUS", false), "Oracle controlfile: ");
    if (mControlFiles.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6208, "HVT6208E"));
}

void ZOL_OracleCtl::InitTableSpaces(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    append(mTableSpaces, answer.valuesBelow("NAME"), "Oracle tablespace name: ");
    if (mTableSpaces.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6206, "HVT6206E"));
}

void ZOL_OracleCtl::initRedoLogFileNames(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    append(mOnlineRedoLogs, answer.valuesBelow("MEMBER"), "redo log file=");
    if (mOnlineRedoLogs.isEmpty())
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1162, "ONLINE_LOGS_NOT_DETERMINED", answer.text().data()));
}

void ZOL_OracleCtl::initTempTableSpaces(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    append(mTempTableSpaces, answer.values(), "temporary tablespace=");
}

void ZOL_OracleCtl::initDatabaseName(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    mDatabaseName = parameterValue(answer);
}

void ZOL_OracleCtl::initDbId(const ZOL_SqlAnswer& answer) {
    const bool isError = answer.text().contains("ERROR");
    mDbId = isError ? 0 : ZOL_System::atoUINT64(answer.lastValue().data(), 10);
    if (mDbId == 0)
        throw notOpen(answer);
}

ZOL_OracleCtl::NameIterator ZOL_OracleCtl::getFilenameIterator() const {
    return NameIterator(mDataFiles);
}

ZOL_OracleCtl::NameIterator ZOL_OracleCtl::getOnlineRedoLogIterator() const {
    return NameIterator(mOnlineRedoLogs);
}

ZOL_OracleCtl::NameIterator ZOL_OracleCtl::getControlfileIterator() {
    if (mControlFiles.isEmpty())
        InitControlFileInfo(run(CONTROL_FILES));
    return NameIterator(mControlFiles);
}

ZOL_OracleCtl::Names ZOL_OracleCtl::getTempfiles() {
    if (mTempFiles.isEmpty() && !mIsDataInitialized) {
        const ZOL_SqlAnswer answer = run("select name from v$tempfile", 160, true);
        if (answer.text().contains("ERROR"))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6207, "HVT6207E", answer.text().data()));
        append(mTempFiles, answer.values(), "temporary file=");
    }
    return mTempFiles;
}

unsigned long ZOL_OracleCtl::getDbId() {
    if (mDbId == 0)
        initDbId(run(DB_ID, 100, true));
    return mDbId;
}

ZOL_CString ZOL_OracleCtl::getInstanceName() {
    if (mInstanceName.isNull()) {
        const ZOL_SqlAnswer answer = run("select instance_name from v$instance", 100, true);
        if (answer.text().contains("ERROR"))
            throw notOpen(answer);
        mInstanceName = answer.lastValue();
    }
    return mInstanceName;
}

ZOL_CString ZOL_OracleCtl::getDatabaseUniqueName() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDatabaseUniqueName.isNull()) {
        const ZOL_CString sql = "select db_unique_name from v$database";
        const ZOL_SqlAnswer answer = run(sql, 128, true);
        if (answer.text().contains("ERROR"))
            throw sqlFailure(sql, answer.text());
        mDatabaseUniqueName = answer.lastValue();
        ZOL_TRACE(APPLICATION_MIN, "db_unique_name=" << mDatabaseUniqueName);
    }
    if (mDatabaseUniqueName.isNull())
        throw ZOL_Exception(
            ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID, L"ERROR: DB_UNIQUE_NAME is NULL\n"));
    return mDatabaseUniqueName;
}

ZOL_CString ZOL_OracleCtl::getDatabaseName() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDatabaseName.isNull())
        whileMounted([this] { mDatabaseName = getParameter("db_name"); });
    return mDatabaseName;
}

ZOL_CString ZOL_OracleCtl::getParameter(const ZOL_CString& name) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "getParameter: " << name);
    const ZOL_CString result = parameterValue(run(
        "set pagesize 512\nselect value from v$parameter where name=" + ZOL_sqlLiteral(name), 128));
    ZOL_TRACE_VALUE(APPLICATION_MIN, result.data());
    return result;
}

bool ZOL_OracleCtl::isUsingSPFile() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mSPFileName == "unknown")
        mSPFileName = getParameter("spfile");
    ZOL_TRACE_VALUE(APPLICATION_MIN, mSPFileName.data());
    return !mSPFileName.isNull();
}
