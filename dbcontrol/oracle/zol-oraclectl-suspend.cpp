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
constexpr char RESUME[] = "alter system resume";
// Whoever writes to the database waits as well.
constexpr std::chrono::seconds PATIENCE(30);

}  // namespace

void ZOL_OracleCtl::dbSuspend() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mIsOnlineBackup && !(mSuspension && mSuspension->isHeld())) {
        // One that has failed may have taken effect.
        dbResume();
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6212, "HVT6212I"));
        try {
            suspend();
        } catch (const ZOL_Exception& failure) {
            const ZOL_CString output =
                failure.getMessage().toAscii() + failureOf([this] { dbResume(); });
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
    mSuspension = hold({"alter system suspend"}, {RESUME}, PATIENCE);
    // Oracle may do it, and only its answer be lost.
    mDbIsSuspended = true;
    if (!mSuspension->isMade())
        throw sqlFailure("alter system suspend", mSuspension->complaints());
}

// By others: resuming it would take it away from them, and whatever writes would wait, maybe for
// ever.
void ZOL_OracleCtl::requireNotSuspended() {
    if (!mDbIsSuspended && databaseStatus() == "SUSPENDED")
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6222, "DATABASE_IS_SUSPENDED"));
}

ZOL_CString ZOL_OracleCtl::databaseStatus() {
    return askForValue("select database_status from v$instance");
}

void ZOL_OracleCtl::dbResume() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mDbIsSuspended) {
        ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6214, "HVT6214I"));
        ZOL_CString output;
        const ZOL_CString failure = failureOf([&] { output = resume(); });
        if (mDbIsSuspended)
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(6215, "HVT6215E", (output + failure).data()));
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, mDbIsSuspended);
}

// Returns what went wrong. The suspension ends with its instance.
ZOL_CString ZOL_OracleCtl::resume() {
    if (!mSuspension->isAtWork())
        mSuspension = hold({}, {RESUME}, PATIENCE);
    const bool isDone = !mSuspension->undo().empty();
    const ZOL_CString complaints = mSuspension->complaints();
    mDbIsSuspended = !isDone && !complaints.contains("ORA-01034:");
    if (!mDbIsSuspended)
        mSuspension.reset();
    return complaints;
}
