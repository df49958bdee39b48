/*
 * Builds, copies and empties the record of a snapshot backup, hands out its reconciliation
 * identifier and keeps the text by which queries find it. Two caches hold bare pointers to
 * segments that the maps own, so copying and clearing must keep both in step. Copies share one
 * slot for the identifier.
 */
#include "repository/zol-snapshotbackup.h"

#include "library/system/zol-utils.h"

ZOL_PROTOTYPE(ZOL_SnapshotBackup, "", "", "");

ZOL_SnapshotBackup::ZOL_SnapshotBackup(const ZOL_CString& id, const ZOL_CString& reconciliationBid,
                                       const ZOL_CString& repositoryLabel)
    : mId(id),
      mReconciliationBid(std::make_shared<std::optional<ZOL_CString>>(reconciliationBid)),
      mRepositoryLabel(repositoryLabel) {}

ZOL_SnapshotBackup::ZOL_SnapshotBackup(const ZOL_SnapshotBackup& other)
    : ZOL_Serializable(other),
      mId(other.mId),
      mType(other.mType),
      mHandle(other.mHandle),
      mQueryString(other.mQueryString),
      mKind(other.mKind),
      mSapIndicator(other.mSapIndicator),
      mAuxiliaryNumber(other.mAuxiliaryNumber),
      mReferences(other.mReferences),
      mParticipants(other.mParticipants),
      mRestoreSegments(other.mRestoreSegments),
      mDeletedSegments(other.mDeletedSegments),
      mPossibleParticipants(other.mPossibleParticipants),
      mMetaData(other.mMetaData),
      mReconciliationBid(other.mReconciliationBid),
      mRepositoryLabel(other.mRepositoryLabel),
      mOffloadType(other.mOffloadType),
      mOffloadSectionName(other.mOffloadSectionName),
      mTimeOfReconcile(other.mTimeOfReconcile) {
    // The caches are missing from the list above because those of the other backup point to its
    // own segments. They are built anew from the segments held here.
    fillCaches();
}

ZOL_SnapshotBackup::~ZOL_SnapshotBackup() noexcept(false) = default;

void ZOL_SnapshotBackup::clear() {
    // The caches go first, since they point to segments that mRestoreSegments owns.
    mContainerCache.clear();
    mParticipantCache.clear();
    mReferences.clear();
    mParticipants.clear();
    mRestoreSegments.clear();
    mDeletedSegments.clear();
    mPossibleParticipants.clear();
    mMetaData.clear();
}

// Without the prefix that names its maker. Making one takes an eighth of a second.
ZOL_CString ZOL_SnapshotBackup::getReconciliationBid() const {
    // A copy may belong to another thread.
    static ZOL_Mutex mutex;
    const ZOL_LockGuard<ZOL_Mutex> guard(mutex);
    // Tested under the lock, so that of two copies asking at once one makes the identifier and the
    // other finds it.
    if (!*mReconciliationBid)
        *mReconciliationBid = CreateBID("", 0).toAscii()(getBIDPrefixLength());
    return **mReconciliationBid;
}

void ZOL_SnapshotBackup::setQueryData(ZOL_OnlyPointer<QueryData> queryData) {
    if (queryData.isValid())
        mQueryString = queryData->createQueryString();
}

ZOL_SnapshotBackup::DefaultQueryData::DefaultQueryData(const ZOL_CString& query)
    : mQuery(query), mSearch("," + query + ",") {}

bool ZOL_SnapshotBackup::DefaultQueryData::match(ZOL_CString queryString) {
    // The commas make whole elements count: the query db1 becomes ",db1,", which occurs in
    // ",db1,db2," but not in ",db10,".
    return mSearch.match("," + queryString + ",", ZOL_StringSearch::FIRST_MATCH) != 0;
}
