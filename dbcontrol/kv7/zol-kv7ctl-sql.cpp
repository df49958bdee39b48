// SQL statements through the command line processor.
#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";
constexpr char SELECT_SIZE[] = "select db_size from systools.stmg_dbsize_info";

// Stands in front of what the statement puts out.
constexpr char CONNECTED[] = "== connected ==";

// The statement runs only on a connection, and its exit code is that of the whole command. A
// refused connection tells its reason in place of the statement's output. The processor keeps a
// connection for the shell that has opened it, so no part of the command may run in another one.
ZOL_CString commandFor(const ZOL_CString& statement, const ZOL_CString& database,
                       bool withoutHeadings) {
    const ZOL_CString quietly = " >/dev/null 2>&1; ";
    return "kv7 connect reset" + quietly + "kv7 terminate" + quietly + "kv7 connect to " +
           ZOL_shellWord(database) + " && echo " + ZOL_shellQuoted(CONNECTED) + " && kv7 " +
           (withoutHeadings ? "-x " : "") + ZOL_shellQuoted(statement) +
           "; RC=$?; kv7 connect reset" + quietly + "exit $RC";
}

// A file gets the answer also when the statement fails.
ZOL_CString answerTo(const ZOL_CString& statement, const ZOL_CString& database,
                     bool withoutHeadings, ZOL_File* file = nullptr) {
    ZOL_TRACE(APPLICATION_MIN, "dbIssueSQLCmd: '" << statement << "'");
    ZOL_UserCommand command(commandFor(statement, database, withoutHeadings), "");
    const int rc = command.run();
    ZOL_TRACE(APPLICATION_MIN, "rc = " << rc);
    const ZOL_CString answer = command.outputBehind(CONNECTED);
    if (file) {
        file->write(answer);
        file->close();
    }
    if (rc != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
            6243, "HVT6243E", statement.data(), ZOL_System::getHostname().data(), answer.data()));
    return answer;
}

}  // namespace

void ZOL_KV7Ctl::dbIssueSQLCmd(const ZOL_CString& statement, const ZOL_CString& outputFile,
                               const ZOL_CString& database, bool withoutHeadings) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_File output(outputFile, "w");
    answerTo(statement, database, withoutHeadings, &output);
}

bool ZOL_KV7Ctl::isTableStmgDbsizeInfoExist(const ZOL_CString& database) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "isTableStmgDbsizeInfoExist for: '" << database << "'");
    try {
        const ZOL_CString protString = answerTo(SELECT_SIZE, database, true).trim();
        ZOL_TRACE_VALUE(APPLICATION_MIN, protString.data());
    } catch (const ZOL_Exception&) {
        return false;
    }
    return true;
}

unsigned long ZOL_KV7Ctl::getProtectSize(const ZOL_CString& database) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "getProtectSize for: '" << database << "'");
    // Brings the table up to date.
    answerTo("call get_dbsize_info(?,?,?,-1)", database, true);
    const ZOL_CString protString = answerTo(SELECT_SIZE, database, true).trim();
    ZOL_TRACE_VALUE(APPLICATION_MIN, protString.data());
    return ZOL_System::atoUINT64(protString.data(), 10);
}
