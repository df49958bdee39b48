// Part of zol-snapshotbackup.h.
#pragma once

#include "repository/zol-datacontainer.h"
#include "repository/zol-groupinformation.h"
#include "repository/zol-snapshotbackup.h"

// What one participant has in a restore segment.
class ZOL_SnapshotBackup::DataEntry : public ZOL_Serializable {
    ZOL_SERIALIZABLE(DataEntry, ZOL_Serializable, L"ZOL_SnapshotBackup::DataEntry", 3)

public:
    using FileTypes = ZOL_HashMap<unsigned int, ZOL_CString, ZOL_BasicType<unsigned int>>;

    DataEntry() = default;
    DataEntry(const ZOL_OnlyPointer<ZOL_Serializable>& participant, bool isFullBackup);
    DataEntry(const DataEntry& other);
    ZOL_REFUSE_ASSIGNMENT(DataEntry)

    virtual void addFile(ZOL_CString file) { mFiles.append(file); }
    virtual ZOL_List<ZOL_CString>& getFiles() { return mFiles; }
    virtual ZOL_Serializable* peekMyParticipantKey() { return mpParticipant.peek(); }
    virtual ZOL_UnsafeCollectionIterator<ZOL_CString> peekFiles();

    bool isFullBackup() const { return mIsFullBackup; }
    // Files by the number of their type.
    FileTypes& getFileTypeToFile() { return mFileTypes; }
    void setFileTypeToFile(const FileTypes& files) { mFileTypes = files; }

private:
    ZOL_OnlyPointer<ZOL_Serializable> mpParticipant;
    ZOL_List<ZOL_CString> mFiles;
    bool mIsFullBackup = true;
    FileTypes mFileTypes;
};

// A data container in a backup. Its usability is that of the container and what the segment adds.
// A question about the container raises ZOL_NullPointerException when there is none.
class ZOL_SnapshotBackup::RestoreSegment : public ZOL_Serializable {
    ZOL_SERIALIZABLE(RestoreSegment, ZOL_Serializable, L"ZOL_SnapshotBackup::RestoreSegment", 5)

public:
    // By the number of the participant.
    using DataEntries = ZOL_HashSet<unsigned short, DataEntry*, ZOL_BasicType<unsigned short>>;

    static constexpr unsigned long ALL_SET = ~0UL;

    RestoreSegment(unsigned int groupId, unsigned int bivaneHandle,
                   const ZOL_OnlyPointer<ZOL_DataContainer>& container);
    RestoreSegment(const RestoreSegment& other);
    ZOL_REFUSE_ASSIGNMENT(RestoreSegment)

    virtual ZOL_CString getTargetSetId() { return mpContainer->getTargetSetId(); }
    virtual ZOL_CString getHumanReadableTargetSetId() {
        return mpContainer->getHumanReadableTargetSetId();
    }
    ZOL_HashSet<ZOL_CString, ZOL_CString> getTargetSourceRecomendation() const {
        return mpContainer->getTargetSourceRecomendation();
    }
    ZOL_CString getContainerId() const { return mpContainer->getId(); }

    unsigned int getGroupId() const { return mGroupId; }
    // The backup's handle of the device.
    unsigned int getBivaneHandle() const { return mBivaneHandle; }
    void setBivaneHandle(unsigned int handle) { mBivaneHandle = handle; }
    ZOL_Time getTimeOfModification() const { return mTimeOfModification; }
    void setTimeOfModification(const ZOL_Time& time) { mTimeOfModification = time; }
    ZOL_CString getAuxiliaryHostName() const { return mAuxiliaryHostName; }
    void setAuxiliaryHostName(const ZOL_CString& name) { mAuxiliaryHostName = name; }

    DataEntries& peekDataEntries() { return mDataEntries; }
    void addDataEntry(unsigned short participant, const ZOL_OnlyPointer<DataEntry>& entry) {
        mDataEntries.insert(participant, entry.pop());
    }

    // Null when there is none.
    ZOL_DataContainer* peekDataContainer() const { return mpContainer.peek(); }
    // The segment is as new as its container.
    void updateDataContainer(const ZOL_OnlyPointer<ZOL_DataContainer>& container);
    // False when the device has lost the container: see ZOL_DataContainer.
    bool reconcile(ZOL_DataContainer::FoundContainers& found, bool force);

    // Null when there is none.
    ZOL_GroupInformation* peekGroupInformation() const { return mpGroupInformation.peek(); }
    void addGroupInformation(const ZOL_OnlyPointer<ZOL_GroupInformation>& groupInformation) {
        mpGroupInformation = groupInformation;
    }
    void updateGroupInformation(const ZOL_OnlyPointer<ZOL_GroupInformation>& groupInformation);
    // Empty without group information.
    ZOL_CString getClusterId(ZOL_CopyServicesTypes::CopyServicesType type) const;

    // Bits of ZOL_UsabilityState. Only the segment's own ones can be changed.
    unsigned long getUsabilityState() const;
    bool hasAnyUsabilityStates(unsigned long states) const;
    bool hasAllUsabilityStates(unsigned long states) const;
    bool isCloning() const { return hasAnyUsabilityStates(ZOL_UsabilityState::CLONE_DATABASE); }
    bool isInProgress() const { return hasAnyUsabilityStates(ZOL_UsabilityState::IN_PROGRESS); }
    // Adds the states, or replaces all others.
    void setUsabilityState(unsigned long states, bool add);
    void removeUsabilityState(unsigned long states) { mUsabilityState &= ~states; }

private:
    unsigned int mGroupId;
    ZOL_OnlyPointer<ZOL_DataContainer> mpContainer;
    ZOL_OnlyPointer<ZOL_GroupInformation> mpGroupInformation;
    unsigned int mBivaneHandle;
    ZOL_OwningMap<unsigned short, DataEntry, ZOL_BasicType<unsigned short>> mDataEntries;
    unsigned long mUsabilityState = 0;
    ZOL_Time mTimeOfModification;
    ZOL_CString mAuxiliaryHostName;
};
