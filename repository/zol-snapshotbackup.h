// The record of one snapshot backup: who took part in it, on which devices its data lies, and what
// has become of it.
//
// A backup consists of restore segments. Each covers one data container, a set of volumes that was
// copied as a unit, and says which participants have data in it. Participants are objects of any
// class, a database partition for example, and are told apart by their content. The backup numbers
// them, and its devices, from 1 on in the order in which they appear. What else is known of a
// participant is its metadata, above all its ZOL_BackupObjectDescription.
//
// The backup owns everything that is given to it. What its peek functions answer is valid until the
// backup changes. It belongs to one thread at a time.
#pragma once

#include <memory>
#include <optional>

#include "library/base/zol-hashmap.h"
#include "library/base/zol-owningmap.h"
#include "library/base/zol-time.h"
#include "repository/zol-backupobjectdescription.h"
#include "repository/zol-datacontainer.h"
#include "repository/zol-groupinformation.h"
#include "repository/zol-objectmap.h"

class ZOL_SnapshotBackup : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_SnapshotBackup, ZOL_Serializable, L"ZOL_SnapshotBackup", 10)

public:
    class BivaneReference;
    class DataEntry;
    class RestoreSegment;
    class QueryData;
    class DefaultQueryData;

    // Names one metadata object of one participant.
    struct MetaKey {
        unsigned int hash() const { return participant ^ key.hash(); }
        bool operator==(const MetaKey& other) const {
            return participant == other.participant && key == other.key;
        }

        unsigned short participant = 0;
        ZOL_CString key;
    };

    using RqvBackupType = ZOL_ZephmarkProfileClient::RqvBackupType;
    // Participants with their numbers, and those that there could have been with a text each.
    using Participants =
        ZOL_HashSet<ZOL_Serializable*, unsigned short, ZOL_PtrHash<ZOL_Serializable>>;
    using PossibleParticipants =
        ZOL_HashMap<ZOL_Serializable*, ZOL_CString, ZOL_PtrHash<ZOL_Serializable>>;
    using MetaData = ZOL_HashSet<MetaKey, ZOL_Serializable*>;
    // By group id.
    using SegmentMap = ZOL_HashSet<unsigned int, RestoreSegment*, ZOL_BasicType<unsigned int>>;
    // By the identifier of their container.
    using ContainerCache = ZOL_HashSet<ZOL_CString, RestoreSegment*>;
    // By the number of each participant that has data in them.
    using ParticipantCache =
        ZOL_HashMap<unsigned short, RestoreSegment*, ZOL_BasicType<unsigned short>>;
    using ParticipantIterator =
        ZOL_UnsafeMapIterator<ZOL_Serializable*, unsigned short, ZOL_PtrHash<ZOL_Serializable>>;
    using SegmentIterator =
        ZOL_UnsafeMapIterator<unsigned short, RestoreSegment*, ZOL_BasicType<unsigned short>>;

    // The key of the metadata object that is a participant's ZOL_BackupObjectDescription.
    static constexpr const char* KEY_DESCRIPTION = "ZOL_BackupObjectDescription";

    ZOL_SnapshotBackup(const ZOL_CString& id, const ZOL_CString& reconciliationBid,
                       const ZOL_CString& repositoryLabel);
    ZOL_SnapshotBackup(const ZOL_SnapshotBackup& other);
    ~ZOL_SnapshotBackup() noexcept(false) override;
    ZOL_REFUSE_ASSIGNMENT(ZOL_SnapshotBackup)
    // Forgets segments, devices, participants and metadata.
    void clear();

    void setHandle(unsigned long handle) { mHandle = handle; }
    void setSAPIndicator(bool isSap) { mSapIndicator = isSap; }
    ZOL_CString getRepositoryLabel() const { return mRepositoryLabel; }
    // A backup older than these identifiers gets one when it is asked for the first time.
    ZOL_CString getReconciliationBid() const;
    ZOL_CString getOffloadSectionName() const { return mOffloadSectionName; }
    // The epoch while the backup has changed since.
    ZOL_Time getTimeOfReconcile() const { return mTimeOfReconcile; }
    void setTimeOfReconcile(const ZOL_Time& time) { mTimeOfReconcile = time; }
    // The text by which backups are found. An empty pointer changes nothing.
    void setQueryData(ZOL_OnlyPointer<QueryData> queryData);
    ZOL_CString getQueryString() const { return mQueryString; }

    // Restore segments.

    // Makes a segment of the container, with copies of the reference and of the entries. A group id
    // or a container that the backup has already is refused before anything changes.
    virtual void addDataContainer(BivaneReference& reference, int groupId,
                                  ZOL_OnlyPointer<ZOL_DataContainer> container,
                                  ZOL_OnlyPointer<ZOL_GroupInformation> groupInformation,
                                  ZOL_List<DataEntry*>& entries);
    // Hands the segment with this container out, or nothing, and remembers that it was deleted.
    ZOL_OnlyPointer<RestoreSegment> removeRestoreSegment(const ZOL_CString& containerId);
    bool containsRestoreSegment(const ZOL_CString& containerId) const;
    SegmentMap& peekRestoreSegments() { return mRestoreSegments; }
    ContainerCache& peekDc2RestoreSegmentCache() { return mContainerCache; }
    SegmentIterator peekDataContainerCache() const { return SegmentIterator(mParticipantCache); }

    // Devices and target sets.

    // A copy; nothing for the handle 0.
    ZOL_OnlyPointer<BivaneReference> getBivaneReference(unsigned int handle) const;
    // One name for each segment of the participant.
    ZOL_List<ZOL_CString> getDeviceNameFor(const ZOL_Serializable& participant) const;
    ZOL_CString getFirstDeviceNameForParticipant(unsigned short participant) const;
    // One identifier for each segment that was written to a target set.
    ZOL_List<ZOL_CString> getTargetSets() const;
    ZOL_List<ZOL_CString> getHumanReadableTargetSets() const;
    // The source that was copied to each target volume of the set.
    ZOL_HashSet<ZOL_CString, ZOL_CString> getTargetSourceRecomendation(
        const ZOL_CString& targetSetId) const;

    // Participants and their metadata.

    // The participant is added when it is new.
    virtual void addMetaData(ZOL_Serializable& participant, ZOL_CString key,
                             ZOL_OnlyPointer<ZOL_Serializable> value);
    MetaData& peekMetaData() { return mMetaData; }
    // Raises when there is none.
    ZOL_Serializable& peekMetaData(unsigned short participant, const ZOL_CString& key) const;
    // A copy. When there is none, nothing, or an exception with mustExist.
    ZOL_OnlyPointer<ZOL_Serializable> retrieveMetaData(unsigned short participant,
                                                       const ZOL_CString& key,
                                                       bool mustExist) const;
    ZOL_OnlyPointer<ZOL_Serializable> retrieveMetaData(const ZOL_Serializable& participant,
                                                       const ZOL_CString& key,
                                                       bool mustExist) const;
    ZOL_OnlyPointer<ZOL_BackupObjectDescription> getBackupObjectDescriptionOfFirstParticipant()
        const;
    ParticipantIterator peekParticipants() const { return ParticipantIterator(mParticipants); }
    // Adds copies.
    void setAllPossibleParticipants(const PossibleParticipants& participants);

    // States, as bits of ZOL_UsabilityState. They follow from the segments and from the
    // descriptions of the participants.

    unsigned long getUsabilityState() const;
    unsigned long getUsabilityState(unsigned short participant) const;
    bool hasAnyUsabilityStates(unsigned long states) const;
    bool hasAnyUsabilityStates(unsigned short participant, unsigned long states) const;
    bool hasAllUsabilityStates(unsigned short participant, unsigned long states) const;
    // Refused while the backup is mounted.
    void makeDeleting(unsigned short participant, bool force);
    // An unknown participant is refused as well.
    void makeDeleting(const ZOL_Serializable& participant, bool force);

    unsigned long getOffloadState() const;
    bool hasAnyOffloadStates(unsigned long states) const;
    // Adds the states to those of every participant, or replaces them.
    void setOffloadState(unsigned long states, bool add);
    void removeOffloadState(unsigned long states);
    // The section is the one that tells how to write to tape.
    void requestTapeBackup(RqvBackupType type, const ZOL_CString& section);
    // What was requested, or NO_PENDING_RQV_BACKUP.
    RqvBackupType getTypeForPendingRqvBackup() const;
    static constexpr auto NO_PENDING_RQV_BACKUP = static_cast<RqvBackupType>(0x200);

    // Bits of ZOL_BackupObjectDescription::CompletenessState; 0 is complete.
    int getBackupCompletenessState(unsigned short participant) const;
    // Whether everybody who could have taken part did, and nothing is missing since.
    bool isCompleteLandscapeFullBackup() const;
    // Whether no data is left. In doubt there is some.
    bool isEmpty() const;

    // 0 while one of the participant's containers does not know its total.
    long getBytesTotal(unsigned short participant) const;
    long getBytesProcessed(unsigned short participant) const;
    long getBytesToBeProcessed(unsigned short participant) const;

private:
    using OwnedSegments = ZOL_OwningMap<unsigned int, RestoreSegment, ZOL_BasicType<unsigned int>>;

    // How some releases store times.
    static constexpr const char* TIME_FORMAT = "%Y %m %d %H %M %S";
    // How old records mark a backup of SAP.
    static constexpr int KIND_SAP = 2;

    void enterCaches(RestoreSegment* segment);
    void leaveCaches(const ZOL_CString& containerId, RestoreSegment* segment);
    void fillCaches();
    SegmentIterator segmentsOf(unsigned short participant) const;
    // Null for a participant who did not take part, or an exception with mustExist.
    const unsigned short* findNumber(const ZOL_Serializable& participant, bool mustExist) const;
    const BivaneReference* findReference(unsigned int handle) const;
    // Null when the participant has none.
    const ZOL_BackupObjectDescription* findDescription(unsigned short participant) const;
    bool isFileBased(unsigned short participant) const;
    RqvBackupType deriveOffloadType() const;

    ZOL_CString mId;
    ZOL_CString mType = "undef";
    unsigned long mHandle = 0;
    ZOL_CString mQueryString;
    int mKind = 0;
    int mSapIndicator = 0;
    unsigned short mAuxiliaryNumber = 0;
    ZOL_ObjectMap<BivaneReference, unsigned int> mReferences;
    ZOL_ObjectMap<ZOL_Serializable, unsigned short> mParticipants;
    OwnedSegments mRestoreSegments;
    OwnedSegments mDeletedSegments;
    ZOL_ObjectMap<ZOL_Serializable, ZOL_CString> mPossibleParticipants;
    // Both lead to mRestoreSegments.
    ContainerCache mContainerCache;
    ParticipantCache mParticipantCache;
    ZOL_OwningMap<MetaKey, ZOL_Serializable> mMetaData;
    // Copies share the one that is still to be made.
    std::shared_ptr<std::optional<ZOL_CString>> mReconciliationBid;
    ZOL_CString mRepositoryLabel;
    RqvBackupType mOffloadType = ZOL_ZephmarkProfileClient::RQV_BACKUP_NO;
    ZOL_CString mOffloadSectionName = ZOL_ZephmarkProfileClient::V_OFFLOAD;
    ZOL_Time mTimeOfReconcile = 0;
};

#include "repository/zol-snapshotbackup-querydata.h"
#include "repository/zol-snapshotbackup-reference.h"
#include "repository/zol-snapshotbackup-segment.h"
