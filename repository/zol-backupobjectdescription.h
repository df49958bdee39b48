// What listings show of a participant's part in a backup: the database, when and how it was saved,
// and what can be done with it. Two descriptions are the same backup when their identifiers are
// equal, and sort by them.
#pragma once

#include "library/base/zol-list.h"
#include "library/base/zol-serializable.h"
#include "repository/zol-usabilitystate.h"

class ZOL_BackupObjectDescription : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_BackupObjectDescription, ZOL_Serializable, L"ZOL_BackupObjectDescription",
                     8)

public:
    // What is missing of a participant's data, as bits.
    enum CompletenessState : int {
        COMPLETE = 0,
        // It was not a full backup.
        PARTIAL = 0x1,
        SEGMENT_DELETED = 0x2,
        DELETING = 0x4,
        SOME_DATA_DELETED = 0x8,
        // The bit that tells it from the others is 0x10.
        ALL_DATA_DELETED = 0x16,
        ANYTHING_DELETED = 0x1E
    };

    // The type of a snapshot backup.
    static constexpr unsigned long OBJTYPE_SNAPSHOT = 8;
    // The DBMS name of a backup that copies files instead of volumes.
    static constexpr const char* DBMS_FILE_BASED = "FILE_BASED";

    // Refused: a description says from the start what it describes.
    ZOL_BackupObjectDescription();
    ZOL_BackupObjectDescription(unsigned long type, unsigned long dbVersion,
                                unsigned long dbRelease, unsigned long dbLevel,
                                ZOL_CString dbSignature, long dbPartitionNumber, ZOL_CString dbName,
                                ZOL_CString dbInstance, ZOL_CString hostname, ZOL_CString owner,
                                ZOL_CString bid);

    bool operator<(const ZOL_BackupObjectDescription& other) const { return mBid < other.mBid; }
    bool operator==(const ZOL_BackupObjectDescription& other) const { return mBid == other.mBid; }
    using ZOL_Serializable::operator==;

    virtual unsigned long getType() const { return mType; }
    virtual unsigned long getDbVersion() const { return mDbVersion; }
    virtual unsigned long getRelease() const { return mDbRelease; }
    virtual unsigned long getLevel() const { return mDbLevel; }
    virtual ZOL_CString getSignature() const { return mDbSignature; }
    virtual long getPartitionNumber() const { return mDbPartitionNumber; }
    virtual ZOL_CString getName() const { return mDbName; }
    virtual ZOL_CString getInstance() const { return mDbInstance; }
    virtual ZOL_CString getHostname() const { return mHostname; }
    virtual ZOL_CString getOwner() const { return mOwner; }
    virtual ZOL_CString getBid() const { return mBid; }
    // The participant in the 16 highest bits, the object in the others.
    virtual unsigned long getObjectId() const;
    virtual unsigned long getAppOptions() const { return mAppOptions; }
    virtual unsigned long getFirstActiveLogId() const { return mFirstActiveLogId; }
    virtual unsigned long getFirstActiveLogChain() const { return mFirstActiveLogChain; }
    virtual unsigned long getMetaDataSize() const { return mMetaDataSize; }
    virtual unsigned long getCreateTime() const { return mCreateTime; }
    virtual bool isCompleteLandscapeFullBackup() const { return mIsCompleteLandscapeFullBackup; }
    // Bits of ZOL_UsabilityState.
    virtual unsigned long getUsabilityState() const { return mUsabilityState; }
    virtual unsigned long getBytesTotal() const { return mBytesTotal; }
    virtual unsigned long getBytesProcessed() const { return mBytesProcessed; }
    virtual unsigned long getBytesToBeProcessed() const { return mBytesToBeProcessed; }
    virtual unsigned long getFeProtectedCapacity() const { return mFeProtectedCapacity; }
    virtual ZOL_CString getDeviceClasses() const { return mDeviceClasses; }
    // Without the section type, "STANDARD".
    virtual ZOL_CString getDeviceClass() const;
    virtual CompletenessState getBackupCompletenessState() const { return mCompletenessState; }
    virtual ZOL_CString getDbmsName() const { return mDbmsName; }
    virtual ZOL_List<ZOL_CString> getTargetSets() const { return mTargetSets; }
    virtual bool hasTargetSets() const { return mTargetSets.entries() > 0; }
    // The identifier that the business application gave to the backup.
    virtual ZOL_CString getErpBid() const { return mErpBid; }

    virtual void setObjectId(unsigned long id) { mObjectId = id; }
    virtual void setParticipantId(unsigned short id) { mParticipantId = id; }
    virtual void setAppOptions(unsigned long options) { mAppOptions = options; }
    virtual void setFirstActiveLogId(unsigned long id) { mFirstActiveLogId = id; }
    virtual void setFirstActiveLogChain(unsigned long chain) { mFirstActiveLogChain = chain; }
    virtual void setMetaDataSize(unsigned long size) { mMetaDataSize = size; }
    virtual void setCreateTime(unsigned long time) { mCreateTime = time; }
    virtual void setCompleteLandscapeFullBackup(bool is) { mIsCompleteLandscapeFullBackup = is; }
    virtual void setUsabilityState(unsigned long state) { mUsabilityState = state; }
    virtual void setBytesTotal(unsigned long bytes) { mBytesTotal = bytes; }
    virtual void setBytesProcessed(unsigned long bytes) { mBytesProcessed = bytes; }
    virtual void setBytesToBeProcessed(unsigned long bytes) { mBytesToBeProcessed = bytes; }
    virtual void setFeProtectedCapacity(unsigned long bytes) { mFeProtectedCapacity = bytes; }
    virtual void setDeviceClasses(const ZOL_CString& classes) { mDeviceClasses = classes; }
    virtual void setBackupCompletenessState(CompletenessState state) { mCompletenessState = state; }
    virtual void setDbmsName(const ZOL_CString& name) { mDbmsName = name; }
    virtual void setTargetSets(ZOL_List<ZOL_CString> names) { mTargetSets = names; }
    virtual void setErpBid(const ZOL_CString& bid) { mErpBid = bid; }

    // The states as words with commas between them, or "UNKNOWN".
    ZOL_CString getUsabilityString() const;
    // "FAILED", "IN_PROGRESS" or "SUCCESSFUL".
    ZOL_CString getProgressString() const;
    // The first target set.
    ZOL_CString getTargetSetString() const;
    bool isClone() const { return getUsabilityState() & ZOL_UsabilityState::CLONE_DATABASE; }

    // How far the backup is on its way to tape, in bits of ZOL_UsabilityState.
    unsigned long getOffloadState() const { return mOffloadState; }
    void setOffloadState(unsigned long states) { mOffloadState = states; }
    void addOffloadState(unsigned long states) { mOffloadState |= states; }
    void removeOffloadState(unsigned long states) { mOffloadState &= ~states; }
    bool hasAnyOffloadState(unsigned long states) const { return mOffloadState & states; }

private:
    unsigned long mType;
    unsigned long mDbVersion;
    unsigned long mDbRelease;
    unsigned long mDbLevel;
    ZOL_CString mDbSignature;
    long mDbPartitionNumber;
    ZOL_CString mDbName;
    ZOL_CString mDbInstance;
    ZOL_CString mHostname;
    ZOL_CString mOwner;
    ZOL_CString mBid;
    unsigned long mObjectId = 0;
    unsigned short mParticipantId = 0;
    unsigned long mAppOptions = 0;
    unsigned long mFirstActiveLogId = 0;
    unsigned long mFirstActiveLogChain = 0;
    unsigned long mMetaDataSize = 0;
    unsigned long mCreateTime = 0;
    bool mIsCompleteLandscapeFullBackup = false;
    unsigned long mUsabilityState = 0;
    unsigned long mBytesTotal = 0;
    unsigned long mBytesProcessed = 0;
    unsigned long mBytesToBeProcessed = 0;
    unsigned long mFeProtectedCapacity = 0;
    ZOL_CString mDeviceClasses;
    CompletenessState mCompletenessState = COMPLETE;
    ZOL_CString mDbmsName;
    ZOL_List<ZOL_CString> mTargetSets;
    ZOL_CString mErpBid;
    unsigned long mOffloadState = 0;
};
