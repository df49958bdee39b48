// The control itself, and how it runs commands and SQL as the owner of the database.
#include "dbcontrol/oracle/zol-oraclectl.h"

#include "dbcontrol/oracle/zol-heldchange.h"
#include "dbcontrol/oracle/zol-stringutilfunctions.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-temporaryfile.h"
#include "sections/zol-zephmarkprofileoracle.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectl";

}  // namespace

ZOL_OracleCtl::ZOL_OracleCtl(int ownerUid, const ZOL_CString& sid, bool readsData)
    : ZOL_OracleCtlBase(""), mOracleUid(ownerUid), mOracleSid(sid) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_OracleCtl::ctor - restricted mode");
    // SQL runs behind the prefix that this sets, so it comes before dbInitData.
    setSwitchPrefix();
    if (readsData)
        dbInitData();
}

ZOL_OracleCtl::ZOL_OracleCtl(const ZOL_CString& sid, bool readsData)
    : ZOL_OracleCtl(ZOL_System::getuid(), sid, readsData) {}

ZOL_OracleCtl::ZOL_OracleCtl(const ZOL_OnlyPointer<ZOL_ZephmarkProfileOracle>& profile,
                             bool isOnlineBackup, const ZOL_CString& rmanLog,
                             const ZOL_CString& catalogPassword)
    : ZOL_OracleCtlBase(""),
      mOracleUid(ZOL_System::getuid()),
      mpoOraProfile(profile),
      mRmanLog(rmanLog),
      mIsOnlineBackup(isOnlineBackup),
      mCatalogPassword(catalogPassword) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_OracleCtl::ctor");
    ZOL_TRACE_VALUE(APPLICATION_MIN, mpoOraProfile->getCatalogConnectString().data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, mpoOraProfile->getCatalogUser().data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, mpoOraProfile->getParamFile().data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, mIsOnlineBackup);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mRmanLog.data());
    // Nothing is read here, unlike with readsData above. The trace leaves out the catalog
    // password.
    setSwitchPrefix();
}

// Nothing that fails here may end the program.
ZOL_OracleCtl::~ZOL_OracleCtl() noexcept(false) {
    const ZOL_StackTraceMark::Ignorator ignorator;
    // endOwnTableBackup resumes the database too, but returns at once when this control answers
    // for no tablespace. A suspension without backup mode therefore needs the call of dbResume.
    tidyUp([this] {
        dbResume();
        endOwnTableBackup();
    });
}

ZOL_OracleCtl& ZOL_OracleCtl::operator=(const ZOL_OracleCtl& other) {
    // Assigning the object to itself passes quietly.
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

// Another control may have made the owner's uid the effective one already.
void ZOL_OracleCtl::setSwitchPrefix() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Either uid is enough. With real uid 0 and effective uid 1001, left by another control, su is
    // still needed.
    if (ZOL_System::geteuid() == 0 || ZOL_System::getuid() == 0) {
        const ZOL_CString owner = ZOL_System::getUserNameC(mOracleUid);
        // su takes such a name for an option, and none for root.
        if (owner.isNull() || owner.first('-') == 0)
            throw ZOL_IllegalParameterException(owner, "user", SOURCE, __LINE__);
        mIsSwitchUser = true;
        // The double quote stays open on purpose: whoever appends a command has to close it, as
        // behindPrefix does.
        mSwitchUserPrefix = "/bin/su - " + ZOL_shellWord(owner) + " -c \"";
        // Back to effective root first: a thread that already runs as one owner may not take the
        // uid and groups of another. The real uid stays 0, so that the way back remains open.
        ZOL_switchThread(0, 0);
        ZOL_switchThread(0, mOracleUid);
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, mSwitchUserPrefix.data());
}

ZOL_UidGuard ZOL_OracleCtl::uidOfOwner() const {
    // Without a switch of the user the guard gets the uid that is effective already, and changes
    // nothing.
    return ZOL_UidGuard::effective(mIsSwitchUser ? mOracleUid : ZOL_System::geteuid());
}

void ZOL_OracleCtl::dbIssueSQLCmd(const ZOL_CString& sql, const ZOL_CString& outputFile,
                                  unsigned int lineSize, bool quiet, bool,
                                  const ZOL_CString& role) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "dbIssueSQLCmd: '" << sql << "'");
    // Cleared before the run, so that it is empty also when the SQL fails halfway and raises.
    mDbExpectedMode = "";
    answerToSql(sql, {ZOL_DATABASE_SCRIPT, mOracleSid, role, lineSize, quiet}, outputFile);
}

// Unlike dbIssueSQLCmd this leaves mDbExpectedMode alone and returns the answer instead of writing
// it to a file.
ZOL_SqlAnswer ZOL_OracleCtl::run(const ZOL_CString& sql, unsigned int lineSize, bool quiet) {
    return answerToSql(sql, {ZOL_DATABASE_SCRIPT, mOracleSid, "sysdba", lineSize, quiet});
}

// The caller owns the result. Empty changes are allowed: endOwnTableBackup passes only reversals
// for a backup mode that others have begun.
std::unique_ptr<ZOL_HeldChange> ZOL_OracleCtl::hold(const Statements& changes,
                                                    const Statements& reversals,
                                                    std::chrono::seconds patience) const {
    return std::make_unique<ZOL_HeldChange>(mSwitchUserPrefix, mOracleSid, changes, reversals,
                                            patience);
}

// Catches ZOL_Exception only; anything else passes through to the caller, even out of the
// destructor.
void ZOL_OracleCtl::tidyUp(const std::function<void()>& work) {
    try {
        work();
    } catch (const ZOL_Exception& failure) {
        ZOL_DefaultLog::writeMessage(failure.getMessage());
    }
}

// Lets a caller finish its own bookkeeping before it raises. beginTableBackup appends the text to
// the complaints about the first failure, so that a failing way back does not hide them. An
// exception with an empty message looks like success here, which is why endOwnTableBackup goes by
// the tablespaces that are left and not by this text.
ZOL_CString ZOL_OracleCtl::failureOf(const std::function<void()>& work) {
    try {
        work();
        return "";
    } catch (const ZOL_Exception& failure) {
        const ZOL_CString text = failure.getMessage().toAscii();
        ZOL_TRACE(APPLICATION_MIN, "caught ex.:" << text);
        return text;
    }
}

ZOL_CString ZOL_OracleCtl::joined(const Names& names) {
    // USERS and TOOLS become "USERS, TOOLS".
    return ZOL_StringUtilFunctions::concatentateStringListWithSeparator(names, ", ");
}
