// Suspends the database for the moment of the snapshot. A suspended database may keep a new session
// waiting, so the one that will resume it is opened before.
#include <algorithm>

#include "dbcontrol/oracle/zol-oraclectl.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-decimal.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-process.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-temporaryfile.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";
constexpr char CONFIRMED[] = "System altered";

// The time that the session gets to log on.
unsigned long milliseconds() {
    const ZOL_CString chosen = ZOL_System::getenv("ORBY_SUSPEND_WAIT_TIME");
    return chosen.isNull() ? 125 : std::max(0, ZOL_leadingNumber(chosen));
}

ZOL_CString textOf(const ZOL_Exception& failure) {
    const ZOL_CString text = failure.getMessage().toAscii();
    ZOL_TRACE(APPLICATION_MIN, "caught ex.:" << text);
    return text;
}

}  // namespace

void ZOL_OracleCtl::dbSuspend() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mIsOnlineBackup && !mDbIsSuspended) {
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6212, "HVT6212I"));
        suspend();
        if (ZOL_System::hasenv("KDR_XXX_FAIL_SUSPEND"))
            throw ZOL_Exception(ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID,
                                              L"*** injected error: suspend failed"));
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbIsSuspended);
}

void ZOL_OracleCtl::suspend() {
    ZOL_CString output;
    try {
        openResumeSession();
        const ZOL_SqlAnswer answer = run("alter system suspend");
        mDbIsSuspended = answer.hasLineBeginning(CONFIRMED);
        output = answer.text();
    } catch (const ZOL_Exception& failure) {
        output = textOf(failure);
    }
    if (mDbIsSuspended)
        return;
    try {
        // The statement may have worked, and only its answer be lost.
        if (mpoResumeProcess.isValid())
            resume();
    } catch (const ZOL_Exception& failure) {
        output += textOf(failure);
    }
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6213, "HVT6213E", output.data()));
}

void ZOL_OracleCtl::openResumeSession() {
    ZOL_TRACE(APPLICATION_MIN, "prepare the connection for the resume ...");
    const ZOL_UidGuard owner = uidOfOwner();
    mpoResumeOutput = new ZOL_TemporaryFile;
    mpoResumeOutput->close();
    const ZOL_CString command =
        "sh -c " + ZOL_shellDoubleQuoted(ZOL_sqlplusCommand(mOracleSid, "/ as sysdba ")) + " > " +
        ZOL_shellWord(mpoResumeOutput->getFileName());
    {
        const ZOL_UidGuard guard = ZOL_UidGuard::rootIfPossible();
        mpoResumeProcess = new ZOL_Process(behindPrefix(command), ZOL_Process::PROCESS_WRITE);
    }
    mpoResumeProcess->putLine("commit;");
    ZOL_System::sleep(milliseconds());
    if (!mpoResumeProcess->isListening())
        throw ZOL_Exception(
            ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID,
                          ZOL_WString(closeResumeSession("quit").text(), ZOL_WString::ascii)));
}

ZOL_SqlAnswer ZOL_OracleCtl::closeResumeSession(const char* statement) {
    const ZOL_OnlyPointer<ZOL_Process> session = mpoResumeProcess;
    try {
        session->putLine(statement);
        session->putLine("quit");
    } catch (const ZOL_Process::Exception& failure) {
        // It has ended by itself; its output tells why.
        textOf(failure);
    }
    const int rc = session->getRc();
    ZOL_TRACE_VALUE(APPLICATION_MIN, rc);
    const ZOL_UidGuard owner = uidOfOwner();
    ZOL_DefaultTrace::addFileToTrace(mpoResumeOutput->getFileName());
    return ZOL_SqlAnswer::ofFile(mpoResumeOutput->getFileName());
}

void ZOL_OracleCtl::dbResume() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDbIsSuspended) {
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6214, "HVT6214I"));
        ZOL_CString output;
        try {
            const ZOL_SqlAnswer answer = resume();
            mDbIsSuspended = !answer.hasLineBeginning(CONFIRMED);
            output = answer.text();
        } catch (const ZOL_Exception& failure) {
            output = textOf(failure);
        }
        if (mDbIsSuspended)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6215, "HVT6215E", output.data()));
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbIsSuspended);
}

// When the session of the suspension is lost, a new one has to try: nobody else would.
ZOL_SqlAnswer ZOL_OracleCtl::resume() {
    if (mpoResumeProcess.isValid()) {
        const ZOL_SqlAnswer answer = closeResumeSession("alter system resume;");
        if (answer.hasLineBeginning(CONFIRMED))
            return answer;
    }
    return run("alter system resume");
}
