// The stored form of backups. Records of every release are read, and older programs are written to
// in their own version.
#include <map>

#include "library/base/zol-streamedfields.h"
#include "repository/zol-snapshotbackup.h"

namespace {

using Reference = ZOL_SnapshotBackup::BivaneReference;

// In the records of older releases two devices may look alike. One reference is left of them, and
// the segments of both follow it: here are the handles by those that stand in the record.
using Handles = std::map<unsigned int, unsigned int>;

Handles readReferences(ZOL_Serialization& stream,
                       ZOL_ObjectMap<Reference, unsigned int>& references) {
    Handles handles;
    for (unsigned int missing = stream.popUInt(); missing > 0; --missing) {
        ZOL_OnlyPointer<Reference> reference;
        ZOL_readField(stream, reference);
        ZOL_requireObjects(reference);
        const unsigned int handle = stream.popUInt();
        const unsigned int* known = references.find(*reference);
        handles[handle] = known ? *known : handle;
        if (!known)
            references.insert(reference.pop(), handle);
    }
    return handles;
}

void followReferences(const Handles& handles, ZOL_SnapshotBackup::SegmentMap& segments) {
    for (ZOL_UnsafeMapIterator segment(segments); segment();) {
        const auto left = handles.find(segment.peek()->getBivaneHandle());
        if (left != handles.end())
            segment.peek()->setBivaneHandle(left->second);
    }
}

}  // namespace

template <class Count = long>
static void ZOL_writeField(ZOL_Serialization& stream, const ZOL_SnapshotBackup::MetaKey& key) {
    ZOL_writeField(stream, key.participant);
    ZOL_writeField(stream, key.key);
}
template <class Count = long>
static void ZOL_readField(ZOL_Serialization& stream, ZOL_SnapshotBackup::MetaKey& key) {
    ZOL_readField(stream, key.participant);
    ZOL_readField(stream, key.key);
}

void ZOL_SnapshotBackup::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    ZOL_writeField(stream, mId);
    stream.pushNumber(mHandle);
    ZOL_writeField(stream, mQueryString);
    ZOL_writeField(stream, mKind);
    ZOL_writeField<unsigned int>(stream, mReferences);
    ZOL_writeField<unsigned int>(stream, mParticipants);
    ZOL_writeField<unsigned int>(stream, mRestoreSegments);
    ZOL_writeField<unsigned int>(stream, mPossibleParticipants);
    ZOL_writeField<unsigned int>(stream, mMetaData);
    if (version >= 2)
        ZOL_writeField<unsigned int>(stream, mDeletedSegments);
    if (version >= 3)
        ZOL_writeField(stream, mSapIndicator);
    if (version >= 4)
        ZOL_writeField(stream, mAuxiliaryNumber);
    if (version >= 5) {
        ZOL_writeField(stream, getReconciliationBid());
        ZOL_writeField(stream, mRepositoryLabel);
    }
    if (version >= 6)
        stream.pushInt(mOffloadType);
    if (version >= 7)
        ZOL_writeField(stream, mType);
    if (version == 8)
        ZOL_writeField(stream, mTimeOfReconcile.asString(TIME_FORMAT));
    if (version >= 9)
        stream.pushULong(mTimeOfReconcile.seconds());
    if (version >= 10)
        ZOL_writeField(stream, mOffloadSectionName);
}

void ZOL_SnapshotBackup::readFields(ZOL_Serialization& stream, unsigned int version) {
    clear();
    ZOL_readField(stream, mId);
    mHandle = stream.popNumber();
    ZOL_readField(stream, mQueryString);
    ZOL_readField(stream, mKind);
    const Handles handles = readReferences(stream, mReferences);
    ZOL_readField<unsigned int>(stream, mParticipants);
    ZOL_readField<unsigned int>(stream, mRestoreSegments);
    ZOL_requireObjects(mRestoreSegments);
    followReferences(handles, mRestoreSegments);
    fillCaches();
    ZOL_readField<unsigned int>(stream, mPossibleParticipants);
    ZOL_readField<unsigned int>(stream, mMetaData);
    ZOL_requireObjects(mMetaData);
    if (version >= 2) {
        ZOL_readField<unsigned int>(stream, mDeletedSegments);
        ZOL_requireObjects(mDeletedSegments);
        followReferences(handles, mDeletedSegments);
    }
    if (version >= 3)
        ZOL_readField(stream, mSapIndicator);
    else
        mSapIndicator = mKind == KIND_SAP;
    if (version >= 4)
        ZOL_readField(stream, mAuxiliaryNumber);
    if (version >= 5) {
        mReconciliationBid = std::make_shared<std::optional<ZOL_CString>>(stream.popCString());
        ZOL_readField(stream, mRepositoryLabel);
    } else {
        mReconciliationBid = std::make_shared<std::optional<ZOL_CString>>();
        mRepositoryLabel = "RQV";
    }
    mOffloadType = version >= 6 ? static_cast<RqvBackupType>(stream.popInt()) : deriveOffloadType();
    if (version >= 7)
        ZOL_readField(stream, mType);
    if (version == 8)
        mTimeOfReconcile = ZOL_Time(stream.popCString().data(), TIME_FORMAT);
    else
        mTimeOfReconcile = version >= 9 ? static_cast<long>(stream.popULong()) : 0;
    if (version >= 10)
        ZOL_readField(stream, mOffloadSectionName);
    else
        mOffloadSectionName = ZOL_ZephmarkProfileClient::V_OFFLOAD;
}

ZOL_SnapshotBackup::RqvBackupType ZOL_SnapshotBackup::deriveOffloadType() const {
    if (hasAnyUsabilityStates(ZOL_UsabilityState::TAPE_BACKUP_ONLY))
        return ZOL_ZephmarkProfileClient::RQV_BACKUP_RQV_ONLY;
    if (hasAnyUsabilityStates(ZOL_UsabilityState::TAPE_BACKUP_PENDING |
                              ZOL_UsabilityState::TAPE_BACKUP_COMPLETE))
        return ZOL_ZephmarkProfileClient::RQV_BACKUP_YES;
    return ZOL_ZephmarkProfileClient::RQV_BACKUP_NO;
}
