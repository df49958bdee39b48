// SQL statements through the command line processor.
#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-temporaryfile.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";
constexpr char SELECT_SIZE[] = "select db_size from systools.stmg_dbsize_info";

// The first line of what a statement put out.
ZOL_CString firstLine(const ZOL_CString& outputFile) {
    const ZOL_CString protString = ZOL_File(outputFile, "r").getLine().trim();
    ZOL_TRACE_VALUE(APPLICATION_MIN, protString.data());
    return protString;
}

}  // namespace

// The statement runs only on a connection, and its exit code is that of the whole command. A
// refused connection tells its reason in place of the statement's output.
void ZOL_KV7Ctl::dbIssueSQLCmd(const ZOL_CString& statement, const ZOL_CString& outputFile,
                               const ZOL_CString& database, bool withoutHeadings) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "dbIssueSQLCmd: '" << statement << "'");
    ZOL_TemporaryFile messages;
    messages.close();
    const ZOL_CString log = ZOL_shellWord(messages.getFileName()) + " 2>&1";
    const ZOL_CString output = ZOL_shellWord(outputFile) + " 2>&1";
    const ZOL_CString script = "kv7 connect reset > " + log + "; kv7 terminate >> " + log +
                               "; kv7 connect to " + ZOL_shellWord(database) + " > " + output +
                               " && kv7 " + (withoutHeadings ? "-x " : "") +
                               ZOL_shellDoubleQuoted(statement) + " > " + output +
                               "; RC=$?; kv7 connect reset >> " + log + "; exit $RC";
    const ZOL_CString command = "/bin/sh -c " + ZOL_shellQuoted(script);
    ZOL_TRACE(APPLICATION_MIN, "'" << command << "'");
    const int rc = ZOL_System::system(command);
    ZOL_TRACE(APPLICATION_MIN, "rc = " << rc);
    ZOL_DefaultTrace::addFileToTrace(messages.getFileName());
    ZOL_DefaultTrace::addFileToTrace(outputFile);
    if (rc != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
            6243, "HVT6243E", statement.data(), ZOL_System::getHostname().data(),
            ZOL_File(outputFile, "r").readToEnd().data()));
}

bool ZOL_KV7Ctl::isTableStmgDbsizeInfoExist(const ZOL_CString& database) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "isTableStmgDbsizeInfoExist for: '" << database << "'");
    ZOL_TemporaryFile output;
    output.close();
    try {
        dbIssueSQLCmd(SELECT_SIZE, output.getFileName(), database, true);
    } catch (const ZOL_Exception&) {
        return false;
    }
    firstLine(output.getFileName());
    return true;
}

unsigned long ZOL_KV7Ctl::getProtectSize(const ZOL_CString& database) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "getProtectSize for: '" << database << "'");
    ZOL_TemporaryFile output;
    output.close();
    // Brings the table up to date.
    dbIssueSQLCmd("call get_dbsize_info(?,?,?,-1)", output.getFileName(), database, true);
    dbIssueSQLCmd(SELECT_SIZE, output.getFileName(), database, true);
    return ZOL_System::atoUINT64(firstLine(output.getFileName()).data(), 10);
}
