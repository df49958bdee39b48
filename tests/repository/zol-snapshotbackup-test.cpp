/*
 * Checks how ZOL_SnapshotBackup behaves in memory. Most tests add volumes and descriptions for
 * some participants and then ask for the states, devices, byte counts or metadata that the backup
 * derives from them. Two ways to name a participant run through the tests: its id, given as a
 * ZOL_Number, and the number it got when it first appeared, given as a plain integer. States are
 * bit masks, and much of what is checked here is which bits must be shared by all segments and
 * which count as soon as one segment has them.
 */
#include "repository/zol-snapshotbackup.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/base/elements.h"
#include "tests/failure.h"
#include "tests/repository/partitioned-backup.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;

class SnapshotBackup : public testing::Test {
protected:
    // Left to itself, the destructor would take over the exception specification of the backup it
    // holds. One that may throw could not override the destructor of testing::Test, which is
    // noexcept.
    ~SnapshotBackup() noexcept override {}

    // "1 2": the segments of the participant by their group ids.
    std::string segmentsOf(unsigned short participant) {
        std::string groups;
        auto segment = backup.peekDataContainerCache();
        // The iterator is limited to one participant and starts before its first segment. Calling
        // segment() steps on, so peek has to wait until that call has returned true.
        segment.reset(participant, true);
        while (segment())
            groups += (groups.empty() ? "" : " ") + std::to_string(segment.peek()->getGroupId());
        return groups;
    }

    ZOL_SnapshotBackup backup{"B1", "R1", "LAB"};
};

// Ids 7, 8 and 9 get the numbers 1, 2 and 3 in the order in which they come up. Volumes on the
// same device share one reference, so MIRROR becomes number 2 although it arrives with the third
// volumes.
TEST_F(SnapshotBackup, numbersParticipantsAndDevicesAsTheyAppear) {
    backup.setTimeOfReconcile(1'000);
    addVolumes(backup, 10, Volumes("v1"), {7, 8});
    // Adding a segment sets the time of the last reconciliation back to 0.
    EXPECT_EQ(backup.getTimeOfReconcile().seconds(), 0);
    addVolumes(backup, 20, Volumes("v2"), {8, 9});
    addVolumes(backup, 30, Volumes("v3"), {9}, "DEVICE_CLASS:MIRROR");

    EXPECT_EQ(segmentsOf(1), "10");
    EXPECT_EQ(segmentsOf(2), "10 20");
    EXPECT_EQ(segmentsOf(3), "20 30");
    EXPECT_EQ(elements(backup.getDeviceNameFor(ZOL_Number(9))),
              "DEVICE_CLASS:STD DEVICE_CLASS:MIRROR");
    // 1 is the number of a participant here but not an id, so no device is found for it.
    EXPECT_EQ(elements(backup.getDeviceNameFor(ZOL_Number(1))), "");
    EXPECT_STREQ(backup.getFirstDeviceNameForParticipant(3).data(), "DEVICE_CLASS:STD");
    EXPECT_STREQ(backup.getBivaneReference(2)->getDeviceName().data(), "DEVICE_CLASS:MIRROR");
    // Number 0 stands for no reference and gives an empty pointer, while a number past the last
    // device raises an error.
    EXPECT_FALSE(backup.getBivaneReference(0).isValid());
    EXPECT_TRUE(raises("PXL9211E", "3", [&] { backup.getBivaneReference(3); }));
}

TEST_F(SnapshotBackup, refusesWhatItHasAlreadyAndStaysAsItWas) {
    addVolumes(backup, 10, Volumes("v1"), {1});
    backup.setTimeOfReconcile(1'000);
    // The state is compared as a whole record, so a participant 2 or a device "other" that was
    // noted before the refusal would show up.
    const ZOL_CString before = backup.toCString();

    // The id of a container and the group id must both be new: first v1 is repeated, then group
    // 10.
    EXPECT_THROW(addVolumes(backup, 20, Volumes("v1"), {2}, "other"), ZOL_IllegalStateException);
    EXPECT_THROW(addVolumes(backup, 10, Volumes("v2"), {2}, "other"), ZOL_IllegalStateException);
    // An entry made without a participant cannot be assigned to anybody, and the whole container
    // is refused with it.
    ZOL_SnapshotBackup::DataEntry ofNobody;
    ZOL_List<ZOL_SnapshotBackup::DataEntry*> entries;
    entries.append(&ofNobody);
    auto reference = device("other");
    EXPECT_THROW(
        backup.addDataContainer(reference, 20,
                                ZOL_OnlyPointer<ZOL_DataContainer>(new Volumes("v2")), {}, entries),
        ZOL_IllegalStateException);
    ZOL_Number participant(2);
    EXPECT_THROW(backup.addMetaData(participant, "key", {}), ZOL_NullPointerException);
    EXPECT_EQ(backup.toCString(), before);
}

// Removing a segment hands it to the caller and takes it from every participant that shared it,
// but the device reference stays so that its handle can still be resolved. Participant 2 keeps v2
// and is marked as having lost a segment. Removing the same id again gives an empty pointer.
TEST_F(SnapshotBackup, handsARemovedSegmentOutAndRemembersIt) {
    addVolumes(backup, 10, Volumes("v1"), {1, 2});
    addVolumes(backup, 20, Volumes("v2"), {2});
    const auto removed = backup.removeRestoreSegment("v1");

    EXPECT_EQ(removed->getGroupId(), 10);
    EXPECT_FALSE(backup.containsRestoreSegment("v1"));
    EXPECT_FALSE(backup.removeRestoreSegment("v1").isValid());
    EXPECT_EQ(segmentsOf(1), "");
    EXPECT_EQ(segmentsOf(2), "20");
    EXPECT_TRUE(backup.getBivaneReference(removed->getBivaneHandle()).isValid());
    EXPECT_EQ(backup.getBackupCompletenessState(2), ZOL_BackupObjectDescription::SEGMENT_DELETED);

    // Its place is free again, also for a second time.
    addVolumes(backup, 10, Volumes("v1"), {1});
    backup.removeRestoreSegment("v1");
    // Only v2 is left. The second v1 belonged to participant 1 alone, so the mark on participant 2
    // still comes from the first removal.
    EXPECT_EQ(backup.peekRestoreSegments().entries(), 1);
    EXPECT_EQ(backup.getBackupCompletenessState(2), ZOL_BackupObjectDescription::SEGMENT_DELETED);
}

TEST_F(SnapshotBackup, copiesItsObjects) {
    addVolumes(backup, 10, Volumes("v1"), {1});
    addDescription(backup, 1);
    {
        ZOL_SnapshotBackup copy(backup);
        EXPECT_TRUE(copy == backup);
        // The copy has segments of its own: the state is set there and found there, and the
        // original still has 0 after the copy is gone.
        copy.makeDeleting(1, false);
        EXPECT_TRUE(copy.hasAnyUsabilityStates(1, 0x1)) << "finds its own segments";
        EXPECT_THROW(backup = copy, ZOL_IllegalAccessException);
    }
    EXPECT_EQ(backup.getUsabilityState(1), 0);
}

TEST_F(SnapshotBackup, joinsTheStatesOfItsSegments) {
    // A backup without segments has a state of its own, 0x8000, rather than 0.
    EXPECT_EQ(backup.getUsabilityState(), 0x8000);
    // The bits of 0x10ee0 count only if both segments have them, those of 0x2fe311f as soon as one
    // has them, and 0x40000 is one of the latter. The bits of 0x100C000 stay with the segment even
    // if both have them.
    struct {
        unsigned long first;
        unsigned long second;
        unsigned long joined;
    } const cases[] = {
        {0x10ee0, 0, 0},
        {0x10ee0, 0x10ee0, 0x10ee0},
        {0x40000, 0, 0x40000},
        {0x2fe311f, 0, 0x2fe311f},
        // Only parts have these.
        {0x100C000, 0x100C000, 0},
    };
    for (const auto& c : cases) {
        ZOL_SnapshotBackup joined("B1", "", "");
        addVolumes(joined, 10, Volumes("v1", c.first), {1});
        addVolumes(joined, 20, Volumes("v2", c.second), {2});
        EXPECT_EQ(joined.getUsabilityState(), c.joined);
        EXPECT_TRUE(joined.hasAllUsabilityStates(1, c.joined));
        // A participant saved as files answers 0x80 whatever its segments say.
        addDescription(joined, 1, "FILE_BASED");
        EXPECT_EQ(joined.getUsabilityState(1), 0x80);
    }
}

TEST_F(SnapshotBackup, requestsTapeBackups) {
    // A request turns into offload states: 0x2 for the backup itself, and 0x100000 on top for
    // LATEST unless MANDATE is given too. NO leaves 0 even together with LATEST.
    struct {
        int type;
        unsigned long states;
        // Of the volumes.
        unsigned long usability = 0;
    } const cases[] = {
        {Client::RQV_BACKUP_NO | Client::RQV_BACKUP_LATEST, 0},
        {Client::RQV_BACKUP_YES, 0x2},
        {Client::RQV_BACKUP_YES | Client::RQV_BACKUP_LATEST, 0x100002},
        {Client::RQV_BACKUP_YES | Client::RQV_BACKUP_LATEST | Client::RQV_BACKUP_MANDATE, 0x2},
        {Client::RQV_BACKUP_RQV_ONLY, 0x180002},
        // What a backup without a request answers.
        {ZOL_SnapshotBackup::NO_PENDING_RQV_BACKUP, 0},
        {Client::RQV_BACKUP_YES, 0x2, 0x1},
        {Client::RQV_BACKUP_YES, 0x2, 0x10000},
    };
    for (const auto& c : cases) {
        ZOL_SnapshotBackup offloaded("B1", "", "");
        addVolumes(offloaded, 10, Volumes("v1", c.usability), {1});
        addDescription(offloaded, 1);
        addDescription(offloaded, 2);
        offloaded.requestTapeBackup(static_cast<Client::RqvBackupType>(c.type), "OFFLOAD_NIGHT");
        EXPECT_EQ(offloaded.getOffloadState(), c.states);
        // The request stays recorded in the offload state, but it is no longer pending once the
        // volumes have 0x1 or 0x10000. The answer is then 0x200, as for a backup without a
        // request.
        const bool isPending = c.states != 0 && c.usability == 0;
        EXPECT_EQ(offloaded.getTypeForPendingRqvBackup(), isPending ? c.type : 0x200);
        EXPECT_STREQ(offloaded.getOffloadSectionName().data(), "OFFLOAD_NIGHT");

        // Takes 0x100000, 0x4 and 0x2 away. Only RQV_ONLY has a bit left then: 0x180002 becomes
        // 0x80000.
        offloaded.removeOffloadState(0x100006);
        EXPECT_EQ(offloaded.getOffloadState(), c.states & 0x80000);
    }
    EXPECT_TRUE(raises("PXL9206E", "valid RqvBackupType", [&] {
        // 3 is none of the accepted combinations, so it is refused instead of being taken apart
        // into bits.
        backup.requestTapeBackup(static_cast<Client::RqvBackupType>(3), "");
    }));
    EXPECT_EQ(backup.getOffloadState(), 0x10ef0) << "nobody has a description";
}

TEST_F(SnapshotBackup, isDeletedForOneParticipant) {
    addVolumes(backup, 10, Volumes("v1"), {1});
    addVolumes(backup, 20, Volumes("v2"), {2});
    // The participant is given by its id here and by its number in the checks below; both are 1
    // for v1. The segment gets 0x4000 besides 0x1, a bit that is not passed on to the joined
    // state.
    backup.makeDeleting(ZOL_Number(1), true);
    EXPECT_TRUE(raises("PXL9211E", "3 participant not available",
                       [&] { backup.makeDeleting(ZOL_Number(3), true); }));
    EXPECT_TRUE(backup.hasAnyUsabilityStates(1, 0x1));
    EXPECT_FALSE(backup.hasAnyUsabilityStates(2, 0x1));
    EXPECT_EQ(backup.peekDc2RestoreSegmentCache()("v1", ZOL_MapCreationType::MUST_EXIST)
                  ->getUsabilityState(),
              0x4001);

    // Deleting participant 2 is refused because of v3, which belongs to participant 3. The states
    // 0x20000 and 0x40000 thus block the whole backup, and the refusal comes before any segment of
    // participant 2 is marked.
    addVolumes(backup, 30, Volumes("v3"), {3});
    for (const unsigned long mounted : {0x20000, 0x40000}) {
        backup.peekDc2RestoreSegmentCache()("v3", ZOL_MapCreationType::MUST_EXIST)
            ->setUsabilityState(mounted, false);
        EXPECT_TRUE(raises("PXL1562E", "", [&] { backup.makeDeleting(2, false); }));
        EXPECT_FALSE(backup.hasAnyUsabilityStates(2, 0x1));
    }
}

TEST_F(SnapshotBackup, knowsWhatIsMissing) {
    ZOL_SnapshotBackup::PossibleParticipants possible;
    ZOL_Number first(1);
    ZOL_Number second(2);
    // The map holds pointers to the two local numbers, so they have to live as long as it does.
    possible.insert(&first, "host1");
    possible.insert(&second, "host2");
    backup.setAllPossibleParticipants(possible);
    // Setting the same participants twice must not change the result.
    backup.setAllPossibleParticipants(possible);
    addVolumes(backup, 10, Volumes("v1"), {1});
    EXPECT_FALSE(backup.isCompleteLandscapeFullBackup()) << "the second one did not take part";
    addVolumes(backup, 20, Volumes("v2"), {2});
    addVolumes(backup, 30, Volumes("v3"), {2});
    EXPECT_TRUE(backup.isCompleteLandscapeFullBackup());

    const auto segment = [&](const char* id) {
        return backup.peekDc2RestoreSegmentCache()(id, ZOL_MapCreationType::MUST_EXIST);
    };
    // The partial entry takes the place of the full one that participant 1 had in v1. That alone
    // gives 0x1 and ends the completeness of the landscape.
    ZOL_SnapshotBackup::DataEntry partial(ZOL_OnlyPointer<ZOL_Serializable>(first.clone()), false);
    segment("v1")->addDataEntry(1, ZOL_OnlyPointer<ZOL_SnapshotBackup::DataEntry>(partial.clone()));
    EXPECT_EQ(backup.getBackupCompletenessState(1), 0x1);
    EXPECT_FALSE(backup.isCompleteLandscapeFullBackup());

    // With 0x10000 on one of its two segments, participant 2 answers 0x8. Once v3 has it too, no
    // segment is left without it, and the 0x16 of a participant without segments is added: 0x16
    // and 0x8 make 0x1E.
    segment("v2")->setUsabilityState(0x10000, false);
    EXPECT_EQ(backup.getBackupCompletenessState(2), 0x8);
    segment("v3")->setUsabilityState(0x10001, false);
    EXPECT_EQ(backup.getBackupCompletenessState(2), 0x1E);
    EXPECT_EQ(backup.getBackupCompletenessState(3), 0x16) << "has no segment";
    addDescription(backup, 2, "FILE_BASED");
    EXPECT_EQ(backup.getBackupCompletenessState(2), 0);
}

TEST_F(SnapshotBackup, isEmptyOnlyWhenItsFilesAreNoBackupEither) {
    EXPECT_FALSE(backup.isEmpty()) << "nobody knows";
    addDescription(backup, 1);
    EXPECT_TRUE(backup.isEmpty());
    addDescription(backup, 1, "FILE_BASED");
    EXPECT_FALSE(backup.isEmpty());
    // This replaces the description that spoke of files, so the last answer is due to the segment
    // alone.
    addDescription(backup, 1);
    addVolumes(backup, 10, Volumes("v1"), {1});
    EXPECT_FALSE(backup.isEmpty());
}

// Both volumes count 100 bytes in total and 30 processed, which gives 200, 60 and a rest of 140. A
// segment without a total makes the sum meaningless, so the answer falls to 0 instead of staying
// at 200.
TEST_F(SnapshotBackup, addsUpTheBytesOfAParticipant) {
    Volumes volumes("v1");
    volumes.bytesTotal = 100;
    volumes.bytesProcessed = 30;
    addVolumes(backup, 10, volumes, {1});
    volumes.id = "v2";
    addVolumes(backup, 20, volumes, {1});
    EXPECT_EQ(backup.getBytesTotal(1), 200);
    EXPECT_EQ(backup.getBytesProcessed(1), 60);
    EXPECT_EQ(backup.getBytesToBeProcessed(1), 140);
    addVolumes(backup, 30, Volumes("v3"), {1, 2});
    EXPECT_EQ(backup.getBytesTotal(1), 0) << "one total is unknown";
}

TEST_F(SnapshotBackup, keepsMetadataForEachParticipant) {
    ZOL_Number participant(5);
    // There is no first participant yet. The metadata added below is enough to create one, with id
    // 5 and number 1.
    EXPECT_THROW(backup.getBackupObjectDescriptionOfFirstParticipant(), ZOL_IllegalStateException);
    const auto number = [](int value) {
        return ZOL_OnlyPointer<ZOL_Serializable>(new ZOL_Number(value));
    };
    backup.addMetaData(participant, "key", number(6));
    // The same key again replaces the value, so 7 is found and not 6.
    backup.addMetaData(participant, "key", number(7));

    EXPECT_TRUE(*backup.retrieveMetaData(ZOL_Number(5), "key", true) == ZOL_Number(7));
    // retrieveMetaData hands out a copy and peekMetaData the stored object. The last argument
    // decides whether a missing key or participant raises an error or gives an empty pointer.
    EXPECT_NE(backup.retrieveMetaData(1, "key", true).peek(), &backup.peekMetaData(1, "key"));
    EXPECT_FALSE(backup.retrieveMetaData(1, "other", false).isValid());
    EXPECT_FALSE(backup.retrieveMetaData(ZOL_Number(4), "key", false).isValid());
    EXPECT_TRUE(raises("PXL1522E", "other", [&] { backup.peekMetaData(1, "other"); }));
    EXPECT_TRUE(raises("PXL9211E", "4 participant not available",
                       [&] { backup.retrieveMetaData(ZOL_Number(4), "key", true); }));

    // Any object is accepted under the key of the description. The wrong class is noticed only
    // when the offload state is asked for.
    backup.addMetaData(participant, ZOL_SnapshotBackup::KEY_DESCRIPTION, number(1));
    EXPECT_THROW(backup.getOffloadState(), ZOL_IllegalParameterException) << "no description";
}

TEST_F(SnapshotBackup, goesAlsoWhenAnObjectFailsToGo) {
    struct Failing : ZOL_Number {
        using ZOL_Number::ZOL_Number;
        // noexcept(false) lets the exception leave the destructor. From a noexcept one it would
        // end the process.
        ~Failing() noexcept(false) override { throw 1; }
    };
    // The backup is destroyed at the end of this block, still inside the check, so an exception
    // that got out of its destructor would be caught here.
    EXPECT_NO_THROW({
        ZOL_SnapshotBackup last("B2", "R2", "LAB");
        addVolumes(last, 10, Volumes("v1"), {1});
        ZOL_Number participant(1);
        last.addMetaData(participant, "key", ZOL_OnlyPointer<ZOL_Serializable>(new Failing(1)));
    });
}

TEST_F(SnapshotBackup, listsItsTargetSets) {
    // v1 has no target set and adds nothing to the list, not even an empty name.
    Volumes volumes("v1");
    addVolumes(backup, 10, volumes, {1});
    EXPECT_EQ(elements(backup.getTargetSets()), "");
    volumes.id = "v2";
    volumes.targetSet = "SET1";
    volumes.sources.insert("target1", "source1");
    addVolumes(backup, 20, volumes, {1});
    EXPECT_EQ(elements(backup.getTargetSets()), "SET1");
    EXPECT_EQ(elements(backup.getTargetSourceRecomendation("SET1")), "target1=source1");
    EXPECT_TRUE(backup.getTargetSourceRecomendation("SET2").isEmpty());
}

TEST_F(SnapshotBackup, isFoundByItsQueryString) {
    using Query = ZOL_SnapshotBackup::DefaultQueryData;
    backup.setQueryData(ZOL_OnlyPointer<ZOL_SnapshotBackup::QueryData>(new Query("A,B")));
    // An empty pointer leaves the query data as they were.
    backup.setQueryData({});
    EXPECT_STREQ(backup.getQueryString().data(), "A,B");
    struct {
        const char* query;
        const char* text;
        bool matches;
    } const cases[] = {
        {"B", "A,B,D", true}, {"B", "B", true},     {"B", "AB", false},
        {"B", "A,BD", false}, {"B*", "A,BD", true}, {"?D", "A,BD", true},
    };
    // The text is a list separated by commas, and the query has to match one item as a whole: B is
    // found in A,B,D but not in AB. The pattern B* covers BD, and ?D covers it with one character
    // for the B.
    for (const auto& c : cases)
        EXPECT_EQ(Query(c.query).match(c.text), c.matches) << c.query << " in " << c.text;
}

}  // namespace
