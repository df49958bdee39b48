#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "repository/zol-snapshotbackup.h"

namespace {

constexpr char SOURCE[] = "zol-snapshotbackup";

}  // namespace

ZOL_PROTOTYPE(ZOL_SnapshotBackup::RestoreSegment, 0, 0, ZOL_OnlyPointer<ZOL_DataContainer>());

ZOL_SnapshotBackup::RestoreSegment::RestoreSegment(
    unsigned int groupId, unsigned int bivaneHandle,
    const ZOL_OnlyPointer<ZOL_DataContainer>& container)
    : mGroupId(groupId), mpContainer(container), mBivaneHandle(bivaneHandle) {}

ZOL_SnapshotBackup::RestoreSegment::RestoreSegment(const RestoreSegment& other)
    : ZOL_Serializable(other),
      mGroupId(other.mGroupId),
      mpContainer(other.mpContainer.clone()),
      mpGroupInformation(other.mpGroupInformation.clone()),
      mBivaneHandle(other.mBivaneHandle),
      mDataEntries(other.mDataEntries),
      mUsabilityState(other.mUsabilityState),
      mTimeOfModification(other.mTimeOfModification),
      mAuxiliaryHostName(other.mAuxiliaryHostName) {}

void ZOL_SnapshotBackup::RestoreSegment::updateDataContainer(
    const ZOL_OnlyPointer<ZOL_DataContainer>& container) {
    ZOL_OPERATION(APPLICATION_MAX);
    mTimeOfModification = ZOL_Time();
    mpContainer = container;
}

void ZOL_SnapshotBackup::RestoreSegment::updateGroupInformation(
    const ZOL_OnlyPointer<ZOL_GroupInformation>& groupInformation) {
    ZOL_OPERATION(APPLICATION_MAX);
    mpGroupInformation = groupInformation;
}

bool ZOL_SnapshotBackup::RestoreSegment::reconcile(ZOL_DataContainer::FoundContainers& found,
                                                   bool force) {
    ZOL_OPERATION(APPLICATION_MAX);
    return !mpContainer.isValid() || mpContainer->reconcile(found, force);
}

ZOL_CString ZOL_SnapshotBackup::RestoreSegment::getClusterId(
    ZOL_CopyServicesTypes::CopyServicesType type) const {
    return mpGroupInformation.isValid() ? mpGroupInformation->getClusterId(type) : ZOL_CString();
}

unsigned long ZOL_SnapshotBackup::RestoreSegment::getUsabilityState() const {
    return mUsabilityState | (mpContainer.isValid() ? mpContainer->getUsabilityState() : 0);
}

bool ZOL_SnapshotBackup::RestoreSegment::hasAnyUsabilityStates(unsigned long states) const {
    return (getUsabilityState() & states) != 0;
}

bool ZOL_SnapshotBackup::RestoreSegment::hasAllUsabilityStates(unsigned long states) const {
    return (getUsabilityState() & states) == states;
}

void ZOL_SnapshotBackup::RestoreSegment::setUsabilityState(unsigned long states, bool add) {
    ZOL_OPERATION(APPLICATION_MAX);
    ZOL_TRACE_VALUE(APPLICATION_MAX, states);
    mUsabilityState = states | (add ? mUsabilityState : 0);
}

void ZOL_SnapshotBackup::RestoreSegment::writeFields(ZOL_Serialization& stream,
                                                     unsigned int version) const {
    // The segment's own states all lie in the lower half.
    stream.pushUInt(static_cast<unsigned int>(mUsabilityState));
    ZOL_writeField(stream, mGroupId);
    ZOL_writeField(stream, mBivaneHandle);
    ZOL_writeField(stream, mpContainer);
    if (version >= 2)
        ZOL_writeField(stream, mpGroupInformation);
    ZOL_writeField<int>(stream, mDataEntries);
    if (version == 3)
        ZOL_writeField(stream, mTimeOfModification.asString(TIME_FORMAT));
    if (version >= 4)
        stream.pushULong(mTimeOfModification.seconds());
    if (version >= 5)
        ZOL_writeField(stream, mAuxiliaryHostName);
}

void ZOL_SnapshotBackup::RestoreSegment::readFields(ZOL_Serialization& stream,
                                                    unsigned int version) {
    mUsabilityState = stream.popUInt();
    ZOL_readField(stream, mGroupId);
    ZOL_readField(stream, mBivaneHandle);
    ZOL_readField(stream, mpContainer);
    if (version >= 2)
        ZOL_readField(stream, mpGroupInformation);
    else
        mpGroupInformation = new ZOL_EmptyGroupInformation(getContainerId());
    mDataEntries.clear();
    ZOL_readField<int>(stream, mDataEntries);
    ZOL_requireObjects(mDataEntries);
    if (version == 3)
        mTimeOfModification = ZOL_Time(stream.popCString().data(), TIME_FORMAT);
    else
        mTimeOfModification = version >= 4 ? ZOL_Time(stream.popULong()) : ZOL_Time();
    if (version >= 5)
        ZOL_readField(stream, mAuxiliaryHostName);
}

ZOL_PROTOTYPE(ZOL_SnapshotBackup::DataEntry);

ZOL_SnapshotBackup::DataEntry::DataEntry(const ZOL_OnlyPointer<ZOL_Serializable>& participant,
                                         bool isFullBackup)
    : mpParticipant(participant), mIsFullBackup(isFullBackup) {}

ZOL_SnapshotBackup::DataEntry::DataEntry(const DataEntry& other)
    : ZOL_Serializable(other),
      mpParticipant(other.mpParticipant.clone()),
      mFiles(other.mFiles),
      mIsFullBackup(other.mIsFullBackup),
      mFileTypes(other.mFileTypes) {}

ZOL_UnsafeCollectionIterator<ZOL_CString> ZOL_SnapshotBackup::DataEntry::peekFiles() {
    return ZOL_UnsafeCollectionIterator<ZOL_CString>(mFiles);
}

void ZOL_SnapshotBackup::DataEntry::writeFields(ZOL_Serialization& stream,
                                                unsigned int version) const {
    if (version >= 2)
        ZOL_writeField(stream, mIsFullBackup);
    ZOL_writeField(stream, mpParticipant);
    ZOL_writeField<unsigned long>(stream, mFiles);
    if (version >= 3)
        ZOL_writeField<long>(stream, mFileTypes);
}

void ZOL_SnapshotBackup::DataEntry::readFields(ZOL_Serialization& stream, unsigned int version) {
    mIsFullBackup = version < 2 || stream.popInt() == 1;
    ZOL_readField(stream, mpParticipant);
    mFiles.clear();
    ZOL_readField<unsigned long>(stream, mFiles);
    if (version >= 3) {
        mFileTypes.clear();
        ZOL_readField<long>(stream, mFileTypes);
    }
}
