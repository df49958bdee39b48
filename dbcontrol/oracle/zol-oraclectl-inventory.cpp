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
    ZOL_CString sql;
    std::function<void(ZOL_OracleCtl*, const ZOL_SqlAnswer&)> read;
    // For an error in place of the answer; without it HVT6243E tells the question.
    Failure failure = nullptr;
    // Older releases do not know the view. They have nothing to tell there.
    bool isOfNewReleases = false;
};

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

// Every line of an answer is one whole name, whatever widths the site has chosen for its columns.
constexpr char COLUMNS[] =
    "column FILE# noprint\ncolumn STATUS noprint\n"
    "column NAME format a525\ncolumn MEMBER format a525\ncolumn VALUE format a4000\n";
constexpr unsigned int LINE_SIZE = 4000;

constexpr char TEMP_FILES[] = "select file#, name from v$tempfile";
constexpr char CONTROL_FILES[] = "select status, name from v$controlfile";
constexpr char DB_ID[] = "select dbid from v$database";

// Traces them as well, behind the label.
void append(ZOL_List<ZOL_CString>& list, const ZOL_SqlAnswer& answer, const char* label) {
    for (const ZOL_CString& name : answer.values()) {
        ZOL_TRACE(APPLICATION_MIN, label << "'" << name << "'");
        list.append(name);
    }
}

ZOL_CString valueOfParameter(const ZOL_CString& name) {
    return "select value from v$parameter where name=" + ZOL_sqlLiteral(name);
}

ZOL_Exception noFiles(const ZOL_SqlAnswer& answer) {
    return ZOL_NlsWrapper_getMessage(6207, "HVT6207E", answer.text().data());
}

ZOL_Exception noRedoLogs(const ZOL_SqlAnswer& answer) {
    return ZOL_NlsWrapper_getMessage(1162, "ONLINE_LOGS_NOT_DETERMINED", answer.text().data());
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
        {"select file#, name from v$datafile", &ZOL_OracleCtl::InitDataFiles, noFiles},
        {TEMP_FILES, &ZOL_OracleCtl::initTempFiles, noFiles},
        {CONTROL_FILES, &ZOL_OracleCtl::InitControlFileInfo},
        {VERSION_QUERY, &ZOL_OracleCtl::takeVersion},
        {"select MEMBER from v$logfile", &ZOL_OracleCtl::initRedoLogFileNames, noRedoLogs},
        {valueOfParameter("db_name"), &ZOL_OracleCtl::initDatabaseName},
        {DB_ID, &ZOL_OracleCtl::initDbId, notOpen},
    };
    if (mIsOnlineBackup)
        questions.push_back({"select name from v$tablespace", &ZOL_OracleCtl::InitTableSpaces});
    try {
        ask(questions);
    } catch (const ZOL_Exception&) {
        for (Names* names :
             {&mDataFiles, &mTempFiles, &mControlFiles, &mTableSpaces, &mOnlineRedoLogs})
            names->clear();
        throw;
    }
    for (NameIterator file(mTempFiles); file();)
        mDataFiles.append(file.peek());
    for (NameIterator file(mDataFiles); file();)
        mIsAsm |= ZOL_OracleUtilFunctions::isAsmPath(file.peek());
    mIsDataInitialized = mKnowsTempFiles = true;
}

void ZOL_OracleCtl::ask(const std::vector<Question>& questions) {
    std::vector<ZOL_CString> sql;
    for (const Question& question : questions)
        sql.push_back(question.sql);
    // The answers know which question has failed.
    const std::vector<ZOL_SqlAnswer> answers =
        runSql(COLUMNS + ZOL_sqlTogether(sql),
               {ZOL_DATABASE_SCRIPT, mOracleSid, "sysdba", LINE_SIZE, true})
            .answer.answers(sql.size());
    for (size_t i = 0; i < answers.size(); ++i) {
        if (questions[i].isOfNewReleases && answers[i].tells("ORA-00942:"))
            continue;
        if (answers[i].tellsError())
            throw questions[i].failure ? questions[i].failure(answers[i])
                                       : sqlFailure(sql[i], answers[i].text());
        questions[i].read(this, answers[i]);
    }
}

ZOL_CString ZOL_OracleCtl::askForValue(const ZOL_CString& sql, Failure failure) {
    ZOL_CString value;
    const auto read = [&value](ZOL_OracleCtl*, const ZOL_SqlAnswer& answer) {
        value = answer.lastValue();
    };
    ask({{sql, read, failure}});
    return value;
}

ZOL_OracleCtl::Names ZOL_OracleCtl::askForNames(const ZOL_CString& sql) {
    Names names;
    const auto read = [&names](ZOL_OracleCtl*, const ZOL_SqlAnswer& answer) {
        for (const ZOL_CString& name : answer.values())
            names.append(name);
    };
    ask({{sql, read}});
    return names;
}

void ZOL_OracleCtl::InitDataFiles(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    append(mDataFiles, answer, "oracle file=");
    if (mDataFiles.isEmpty())
        throw noFiles(answer);
}

// getTempfiles may have asked before.
void ZOL_OracleCtl::initTempFiles(const ZOL_SqlAnswer& answer) {
    mTempFiles.clear();
    append(mTempFiles, answer, "temporary file=");
}

void ZOL_OracleCtl::InitControlFileInfo(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    append(mControlFiles, answer, "Oracle controlfile: ");
    if (mControlFiles.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6208, "HVT6208E"));
}

void ZOL_OracleCtl::InitTableSpaces(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    append(mTableSpaces, answer, "Oracle tablespace name: ");
    if (mTableSpaces.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6206, "HVT6206E"));
}

void ZOL_OracleCtl::initRedoLogFileNames(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    append(mOnlineRedoLogs, answer, "redo log file=");
    if (mOnlineRedoLogs.isEmpty())
        throw noRedoLogs(answer);
}

void ZOL_OracleCtl::initDatabaseName(const ZOL_SqlAnswer& answer) {
    ZOL_OPERATION(APPLICATION_MIN);
    mDatabaseName = answer.lastValue();
}

void ZOL_OracleCtl::initDbId(const ZOL_SqlAnswer& answer) {
    mDbId = ZOL_System::atoUINT64(answer.lastValue().data(), 10);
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
        ask({{CONTROL_FILES, &ZOL_OracleCtl::InitControlFileInfo}});
    return NameIterator(mControlFiles);
}

ZOL_OracleCtl::Names ZOL_OracleCtl::getTempfiles() {
    if (mTempFiles.isEmpty() && !mKnowsTempFiles)
        ask({{TEMP_FILES, &ZOL_OracleCtl::initTempFiles, noFiles}});
    return mTempFiles;
}

unsigned long ZOL_OracleCtl::getDbId() {
    if (mDbId == 0)
        ask({{DB_ID, &ZOL_OracleCtl::initDbId, notOpen}});
    return mDbId;
}

ZOL_CString ZOL_OracleCtl::getInstanceName() {
    if (mInstanceName.isNull())
        mInstanceName = askForValue("select instance_name from v$instance", notOpen);
    return mInstanceName;
}

ZOL_CString ZOL_OracleCtl::getDatabaseUniqueName() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDatabaseUniqueName.isNull()) {
        mDatabaseUniqueName = askForValue("select db_unique_name from v$database");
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
    const ZOL_CString result = askForValue(valueOfParameter(name));
    ZOL_TRACE_VALUE(APPLICATION_MIN, result.data());
    return result;
}

ZOL_OracleCtl::Names ZOL_OracleCtl::getFurtherFiles() {
    ZOL_OPERATION(APPLICATION_MIN);
    Names files;
    const auto read = [&files](ZOL_OracleCtl*, const ZOL_SqlAnswer& answer) {
        append(files, answer, "further file=");
    };
    ask({{valueOfParameter("spfile"), read},
         {valueOfParameter("dg_broker_config_file1"), read},
         {valueOfParameter("dg_broker_config_file2"), read},
         {"select file_name name from v$passwordfile_info", read, nullptr, true},
         {"select filename name from v$block_change_tracking", read, nullptr, true}});
    return files;
}

bool ZOL_OracleCtl::isUsingSPFile() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mSPFileName == "unknown")
        mSPFileName = getParameter("spfile");
    ZOL_TRACE_VALUE(APPLICATION_MIN, mSPFileName.data());
    return !mSPFileName.isNull();
}
