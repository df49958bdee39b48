// Suspends the database for the moment of the snapshot. A suspended database may keep a new session
// waiting, so the one that suspends it stays and resumes it.
#include "dbcontrol/oracle/zol-heldchange.h"
#include "dbcontrol/oracle/zol-oraclectl.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";
constexpr char CONFIRMED[] = "System altered";

}  // namespace

void ZOL_OracleCtl::dbSuspend() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mIsOnlineBackup && !mDbIsSuspended) {
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6212, "HVT6212I"));
        try {
            suspend();
        } catch (const ZOL_Exception& failure) {
            const ZOL_CString output =
                failure.getMessage().toAscii() + failureOf([this] { undoSuspension(); });
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6213, "HVT6213E", output.data()));
        }
        if (ZOL_System::hasenv("KDR_XXX_FAIL_SUSPEND"))
            throw ZOL_Exception(ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID,
                                              L"*** injected error: suspend failed"));
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbIsSuspended);
}

void ZOL_OracleCtl::suspend() {
    requireNotSuspended();
    mDbIsSuspended = true;
    mSuspension = hold("alter system suspend;\n", "alter system resume;\n");
    // It may be suspended already while we wait.
    const ZOL_SqlAnswer answer = mSuspension->answer(std::chrono::minutes(1));
    if (!answer.hasLineBeginning(CONFIRMED))
        throw sqlFailure("alter system suspend", answer.text());
}

// By others: resuming it would take it away from them, and whatever writes would wait, maybe for
// ever.
void ZOL_OracleCtl::requireNotSuspended() {
    if (!mDbIsSuspended && databaseStatus() == "SUSPENDED")
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6222, "DATABASE_IS_SUSPENDED"));
}

// Oracle may have done it, and only its answer be lost.
void ZOL_OracleCtl::undoSuspension() {
    if (!mDbIsSuspended)
        return;
    mSuspension.reset();
    mDbIsSuspended = databaseStatus() != "ACTIVE";
    dbResume();
}

ZOL_CString ZOL_OracleCtl::databaseStatus() {
    return askForValue("select database_status from v$instance");
}

void ZOL_OracleCtl::dbResume() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDbIsSuspended) {
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6214, "HVT6214I"));
        ZOL_CString output;
        const ZOL_CString failure = failureOf([&] {
            const ZOL_SqlAnswer answer = resume();
            mDbIsSuspended = !answer.hasLineBeginning(CONFIRMED);
            output = answer.text();
        });
        if (mDbIsSuspended)
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(6215, "HVT6215E", (output + failure).data()));
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbIsSuspended);
}

// When the session of the suspension is lost, a new one has to try: nobody else would.
ZOL_SqlAnswer ZOL_OracleCtl::resume() {
    if (const std::unique_ptr<ZOL_HeldChange> suspension = std::move(mSuspension)) {
        const ZOL_SqlAnswer answer = suspension->takeBack();
        if (answer.hasLineBeginning(CONFIRMED))
            return answer;
    }
    return run("alter system resume");
}
