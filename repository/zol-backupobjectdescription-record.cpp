/*
 * Writes a backup object's description to a stream and reads it back. The stream is read in the
 * order in which it was written, so both methods must name the same fields in the same order and
 * under the same version conditions. Later versions add their fields at the end: a record of
 * version 5 stops after mErpBid, one of version 6 goes on with two more. Only the flag of version
 * 2 is dropped again, in favour of the full state. A new field therefore needs a new version and a
 * block at the end of both methods.
 */
#include "library/base/zol-streamedfields.h"
#include "repository/zol-backupobjectdescription.h"

namespace {

// How the records show a flag.
constexpr int YES = 2;
// Reading compares with YES alone, so any other number counts as no.
constexpr int NO = 1;

}  // namespace

void ZOL_BackupObjectDescription::writeFields(ZOL_Serialization& stream,
                                              unsigned int version) const {
    ZOL_writeField(stream, mType);
    ZOL_writeField(stream, mDbVersion);
    ZOL_writeField(stream, mDbRelease);
    ZOL_writeField(stream, mDbLevel);
    ZOL_writeField(stream, mDbSignature);
    ZOL_writeField(stream, mDbPartitionNumber);
    ZOL_writeField(stream, mDbName);
    ZOL_writeField(stream, mDbInstance);
    ZOL_writeField(stream, mHostname);
    ZOL_writeField(stream, mOwner);
    ZOL_writeField(stream, mBid);
    stream.pushNumber(mObjectId);
    ZOL_writeField(stream, mParticipantId);
    ZOL_writeField(stream, mAppOptions);
    ZOL_writeField(stream, mFirstActiveLogId);
    ZOL_writeField(stream, mFirstActiveLogChain);
    stream.pushNumber(mMetaDataSize);
    stream.pushNumber(mCreateTime);
    stream.pushInt(mIsCompleteLandscapeFullBackup ? YES : NO);
    stream.pushNumber(mBytesTotal);
    stream.pushNumber(mBytesProcessed);
    stream.pushNumber(mUsabilityState);
    // Version 2 has room for one flag only, true when nothing is deleted. Other bits of the state
    // are not recorded.
    if (version == 2)
        ZOL_writeField(stream, (mCompletenessState & ANYTHING_DELETED) == 0);
    if (version >= 3) {
        stream.pushInt(mCompletenessState);
        ZOL_writeField(stream, mDbmsName);
    }
    // The sets are written as int, so reading must name the same type.
    if (version >= 4)
        ZOL_writeField<int>(stream, mTargetSets);
    if (version >= 5)
        ZOL_writeField(stream, mErpBid);
    if (version >= 6) {
        stream.pushNumber(mBytesToBeProcessed);
        ZOL_writeField(stream, mDeviceClasses);
    }
    if (version >= 7)
        stream.pushNumber(mOffloadState);
    if (version >= 8)
        stream.pushNumber(mFeProtectedCapacity);
}

// Fields that came after the given version keep the values they had, so defaults are found there
// only in a fresh object.
void ZOL_BackupObjectDescription::readFields(ZOL_Serialization& stream, unsigned int version) {
    ZOL_readField(stream, mType);
    ZOL_readField(stream, mDbVersion);
    ZOL_readField(stream, mDbRelease);
    ZOL_readField(stream, mDbLevel);
    ZOL_readField(stream, mDbSignature);
    ZOL_readField(stream, mDbPartitionNumber);
    ZOL_readField(stream, mDbName);
    ZOL_readField(stream, mDbInstance);
    ZOL_readField(stream, mHostname);
    ZOL_readField(stream, mOwner);
    ZOL_readField(stream, mBid);
    mObjectId = stream.popNumber();
    ZOL_readField(stream, mParticipantId);
    ZOL_readField(stream, mAppOptions);
    ZOL_readField(stream, mFirstActiveLogId);
    ZOL_readField(stream, mFirstActiveLogChain);
    mMetaDataSize = stream.popNumber();
    mCreateTime = stream.popNumber();
    mIsCompleteLandscapeFullBackup = stream.popInt() == YES;
    mBytesTotal = stream.popNumber();
    mBytesProcessed = stream.popNumber();
    mUsabilityState = stream.popNumber();
    // The flag gives back one of two states. A record of version 1 has none, and the state stays
    // as it was.
    if (version == 2)
        mCompletenessState = stream.popInt() != 0 ? COMPLETE : ANYTHING_DELETED;
    if (version >= 3) {
        mCompletenessState = static_cast<CompletenessState>(stream.popInt());
        ZOL_readField(stream, mDbmsName);
    }
    if (version >= 4) {
        // Sets that the object already holds must not remain among those of the record. Before
        // version 4 they are left alone.
        mTargetSets.clear();
        ZOL_readField<int>(stream, mTargetSets);
    }
    if (version >= 5)
        ZOL_readField(stream, mErpBid);
    if (version >= 6) {
        mBytesToBeProcessed = stream.popNumber();
        ZOL_readField(stream, mDeviceClasses);
    }
    if (version >= 7)
        mOffloadState = stream.popNumber();
    if (version >= 8)
        mFeProtectedCapacity = stream.popNumber();
}
