// The instances of a cluster database, through srvctl.
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-stringutilfunctions.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

ZOL_CString srvctl(const ZOL_CString& verb, const ZOL_CString& database,
                   const ZOL_CString& option) {
    const ZOL_CString command =
        "srvctl " + ZOL_shellWord(verb) + " database -d " + ZOL_shellWord(database);
    return option.isNull() ? command : command + " -o " + ZOL_shellWord(option);
}

}  // namespace

ZOL_CString ZOL_OracleCtl::composeSrvctlDbCmd(const ZOL_CString& database, const ZOL_CString& verb,
                                              const ZOL_CString& option) const {
    ZOL_OPERATION(APPLICATION_MIN);
    return behindPrefix(srvctl(verb, database, option) + " 2>&1");
}

// A status without a line that is understood would pass for a stopped database.
void ZOL_OracleCtl::statusDbSrvctl(const ZOL_CString& database, Names& runningNodes,
                                   Names& otherNodes) {
    const ZOL_CString command = srvctl("status", database, "");
    const ZOL_CString status = answerTo(command);
    const long known = runningNodes.entries() + otherNodes.entries();
    parseStatusCmdOutput(status, runningNodes, otherNodes);
    if (runningNodes.entries() + otherNodes.entries() == known)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL",
                                                      command.data(), status.data()));
}

// Instance ORCL1 is running on node rac1
void ZOL_OracleCtl::parseStatusCmdOutput(const ZOL_CString& output, Names& runningNodes,
                                         Names& otherNodes) {
    for (const ZOL_CString& currentLine : ZOL_SqlAnswer(output).values()) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, currentLine.data());
        const ZOL_CString node = ZOL_SqlAnswer::wordsOf(currentLine).back();
        if (currentLine.contains("is running"))
            runningNodes.append(node);
        else if (currentLine.contains("is not running"))
            otherNodes.append(node);
    }
    ZOL_StringUtilFunctions::traceStringList(runningNodes);
    ZOL_StringUtilFunctions::traceStringList(otherNodes);
}

// Whether it worked is a question for the status.
void ZOL_OracleCtl::stopDbSrvctl(const ZOL_CString& database, const ZOL_CString& option) {
    asOwner(srvctl("stop", database, option)).run();
}

// The plain name of a standby database is also that of its primary one, which may run on the same
// cluster.
ZOL_CString ZOL_OracleCtl::nameForSrvctl() {
    if (mDatabaseUniqueName.isNull())
        whileMounted([this] { mDatabaseUniqueName = getParameter("db_unique_name"); });
    return mDatabaseUniqueName;
}

void ZOL_OracleCtl::shutdownDatabaseSrvctl() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString database = nameForSrvctl();
    mIsDBinOriginalState = false;
    Names runningNodes, otherNodes;
    const auto stops = [&](const char* option) {
        stopDbSrvctl(database, option);
        runningNodes.clear();
        otherNodes.clear();
        statusDbSrvctl(database, runningNodes, otherNodes);
        expectPresentMode();
        return runningNodes.isEmpty() && mDbCurrMode == "shutdown";
    };
    if (stops("transactional"))
        return;
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6205, "HVT6205I", "shutdown abort"));
    if (stops("abort"))
        return;
    if (!runningNodes.isEmpty())
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(
            8811, "ORA_DB_SHUTDOWN_FAILED", database.data(),
            ZOL_StringUtilFunctions::concatentateStringListWithSeparator(otherNodes, ",").data()));
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6209, "HVT6209E"));
}
