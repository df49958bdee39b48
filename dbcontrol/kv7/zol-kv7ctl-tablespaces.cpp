// The operations that collect where the database lies. A snapshot that fails is logged, the rest of
// the operation is done all the same, and the operation fails in the end.
#include "dbcontrol/kv7/zol-kv7ctl-scopes.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

// Turns a ZOL_Exception into a log entry and false, so that the caller can go on and raise at the
// end. Other exceptions pass through.
template <class Work>
bool succeeds(Work work) {
    try {
        work();
        return true;
    } catch (const ZOL_Exception& failure) {
        ZOL_DefaultLog::writeError(failure.getMessage());
        return false;
    }
}

}  // namespace

void ZOL_KV7Ctl::getTablespacesLocal() {
    ZOL_OPERATION(APPLICATION_MIN);
    attachToLocalInstance();
    const Attachment attachment(*this);
    // The path is added within the same work: when the snapshots fail it is skipped, as
    // mDBPathLong may then be unset or left from an earlier collection.
    const bool isComplete = succeeds([this] {
        getSnapshots(false, false);
        addUnlessListed(mDBPathLong);
    });
    detachFromInstance();
    // Comes last because it may throw: by now everything is collected and the instance is
    // detached.
    requireNormalTablespaces(isComplete);
}

void ZOL_KV7Ctl::getDBPathAndTablespacesLocal(bool isCloning, bool isWorkAroundQFIX) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, isCloning);
    ZOL_TRACE_VALUE(APPLICATION_MIN, isWorkAroundQFIX);
    attachToLocalInstance();
    const Attachment attachment(*this);
    // Declared after the attachment and so destroyed before it: on a failure the database is
    // deactivated while the attachment still exists.
    Activation activation(*this);
    activation.begin();
    // The list is to hold the current partition only, so paths from earlier collections are
    // dropped.
    mTbspContList.clear();
    const bool isComplete = succeeds([&] { getSnapshots(isCloning, isWorkAroundQFIX); });
    // Done even when the snapshots have failed. It stands outside succeeds, so an exception from
    // here ends the operation at once, and the two scopes clean up.
    getAllStoragePaths();
    addUnlessListed(mDefaultDBPath);
    activation.end();
    leaveInstance();
    requireNormalTablespaces(isComplete);
}

void ZOL_KV7Ctl::getDBPathAndTablespaces() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6831, "HVT6831I", mDBServer.data()));
    p_sqleatin(mDBServer.data(), mUser.data(), mPassword.data(), &mSqlca);
    if (!SqlInfoPrint("attach to production instance", __LINE__))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6821, "HVT6821E", mUser.data()));
    // Set only after the call went through, and before the scope below, which detaches only when
    // it finds this flag.
    mIsAttached = true;
    const Attachment attachment(*this);
    ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6814, "HVT6814I", mDBServer.data()));

    ZOL_TRACE(APPLICATION_MIN, "Connect to DB '" << mDBName << "'");
    // A refused connection is not caught: it ends the operation here, and the scope detaches.
    connectToDB();
    const bool isComplete = succeeds([this] {
        getSnapshots(false, false);
        addUnlessListed(mDBPathLong);
        // For the path /db/old1/NODE0000/SQL00001 this is /db/old1/NODE0000/sqldbdir/, a directory
        // beside that of the database. It is added only when it exists.
        const ZOL_CString directory = ZOL_System::dirname(mDBPathLong) + "/sqldbdir/";
        if (ZOL_File::exists(directory, ZOL_File::TYPE_ANY))
            addUnlessListed(directory);
    });
    ZOL_TRACE(APPLICATION_MIN, "Disconnect from DB '" << mDBName << "'");
    disconnectDB();

    ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6832, "HVT6832I", mDBServer.data()));
    leaveInstance();
    requireNormalTablespaces(isComplete);
}

void ZOL_KV7Ctl::activate() {
    ZOL_TRACE(APPLICATION_MIN, "Activate DB '" << mDBName << "'");
    p_sqle_activate_db(mDBName.data(), nullptr, nullptr, nullptr, &mSqlca);
    SqlInfoPrint("activate database", __LINE__);
    // Stricter than SqlInfoPrint, which lets warnings pass: any code but 0 raises. Activation sets
    // its flag before this call for that reason, so that its destructor deactivates after a
    // warning too.
    if (mSqlca.sqlcode != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6812, "HVT6812E", mDBName.data()));
    ZOL_TRACE(APPLICATION_MIN,
              "activated partition " << mPartitionNumber << " of database " << mDBName);
}

void ZOL_KV7Ctl::deactivate() {
    ZOL_TRACE(APPLICATION_MIN, "Deactivate DB '" << mDBName << "'");
    p_sqle_deactivate_db(mDBName.data(), nullptr, nullptr, nullptr, &mSqlca);
    SqlInfoPrint("deactivate database", __LINE__);
    // A warning raises here as well, and the flag in Activation then stays set.
    if (mSqlca.sqlcode != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6813, "HVT6813E", mDBName.data()));
    ZOL_TRACE(APPLICATION_MIN,
              "deactivated partition " << mPartitionNumber << " of database " << mDBName);
}

// Detaches; a failure is reported and does not matter any more.
void ZOL_KV7Ctl::leaveInstance() {
    p_sqledtin(&mSqlca);
    SqlInfoPrint("detach from production instance", __LINE__);
    // Cleared whatever the outcome, so that the destructor of Attachment does not detach a second
    // time.
    mIsAttached = false;
}

// Keeps the order of the list and adds no path twice. A null path, one that was not found out, is
// ignored.
void ZOL_KV7Ctl::addUnlessListed(const ZOL_CString& path) {
    if (!path.isNull() && !mTbspContList.contains(path))
        mTbspContList.append(path);
}

// The flag comes from addTablespace, isComplete from succeeds. Both cases raise the same message;
// the details have been logged before.
void ZOL_KV7Ctl::requireNormalTablespaces(bool isComplete) const {
    if (mAbnormalTbspState || !isComplete)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6828, "HVT6828E"));
}
