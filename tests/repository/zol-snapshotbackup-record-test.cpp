/*
 * Checks the text records of ZOL_SnapshotBackup: what older releases wrote must still be read, and
 * damaged text must be refused. One test compares the record of the backup itself release by
 * release. Another builds a full backup, writes it with one class at an older version, reads it
 * back and compares the answers of both, less the facts that the older version could not hold. The
 * rest look at devices that become equal in an older record, at a missing identifier and at broken
 * objects. The comparisons are made on plain text, so a difference can be read in the failure
 * message.
 */
#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/base/elements.h"
#include "tests/catalogue.h"
#include "tests/releases.h"
#include "tests/repository/partitioned-backup.h"

namespace {

using Backup = ZOL_SnapshotBackup;

// Replaces the first match and leaves later ones alone. When the part is missing, the test is
// marked as failed but goes on with the unchanged text.
std::string replaced(std::string text, const std::string& part, const std::string& by) {
    const std::size_t place = text.find(part);
    EXPECT_NE(place, text.npos) << part;
    return place == text.npos ? text : text.replace(place, part.size(), by);
}

TEST(SnapshotBackupRecord, isReadAndWrittenAsInEachRelease) {
    const Environment zone{SUMMER_TIME};
    // tzset makes the C library read the time zone again after the environment has changed.
    // Release 8 holds local time as text: 14:00 with two hours of offset is 12:00 UTC, which is
    // the 1498824000 seconds of release 9.
    tzset();
    const std::string first =
        "\nstring=2,B1\nnum=7\nstring=3,A,B\nint=2\nuint=0\nuint=0\nuint=0\nuint=0\nuint=0";
    const std::string fourth = first + "\nuint=0\nint=0\nuint=3";
    const std::string fifth = fourth + "\nstring=2,R1\nstring=3,LAB";
    const std::string seventh = fifth + "\nint=6\nstring=3,typ";
    const std::string ninth = seventh + "\nulong=1498824000";
    const std::string latest = ninth + "\nstring=5,NIGHT";

    // These are the values that reading fills in where an old record has no field. The length 10
    // is that of the real identifier, because only its text is masked below.
    const std::string newBid = "\nstring=10,<bid>\nstring=3,RQV";
    const std::string noRequest = "\nint=0\nstring=5,undef";
    const std::string never = "\nulong=0\nstring=7,OFFLOAD";
    Backup written("", "", "");
    readRecord(written, recordOf<Backup>(10, latest));
    // Writes what was read as a record of release 10, so that the values filled in become visible.
    // Records before release 5 hold no identifier; the backup then has one other than R1, which no
    // expectation could spell out.
    const auto asInTheLatest = [](Backup& read) {
        const std::string record = writtenAs(10, read);
        const std::string bid = read.getReconciliationBid().data();
        return bid == "R1" ? record : replaced(record, bid, "<bid>");
    };
    const auto record = [](const std::string& fields) { return recordOf<Backup>(10, fields); };
    expectReleases(
        written, Backup("", "", ""), asInTheLatest,
        {{1, first, record(first + "\nuint=0\nint=1\nuint=0" + newBid + noRequest + never)},
         {2, first + "\nuint=0",
          record(first + "\nuint=0\nint=1\nuint=0" + newBid + noRequest + never)},
         {3, first + "\nuint=0\nint=0",
          record(first + "\nuint=0\nint=0\nuint=0" + newBid + noRequest + never)},
         {4, fourth, record(fourth + newBid + noRequest + never)},
         {5, fifth, record(fifth + noRequest + never)},
         {6, fifth + "\nint=6", record(fifth + "\nint=6\nstring=5,undef" + never)},
         {7, seventh, record(seventh + never)},
         {8, seventh + "\nstring=19,2017 06 30 14 00 00", record(ninth + "\nstring=7,OFFLOAD")},
         {9, ninth, record(ninth + "\nstring=7,OFFLOAD")},
         {10, latest, record(latest)}});
}

// Two partitions on tape, one of them partly deleted; the third was saved as files.
Backup offloadedBackup() {
    Backup backup("B1", "R1", "LAB");
    Volumes volumes("v1", 0x62);
    volumes.targetSet = "SET1";
    addVolumes(backup, 10, volumes, {1, 2});
    addVolumes(backup, 20, Volumes("v2", 0x22), {2});
    addVolumes(backup, 30, Volumes("v3", 0x2), {2}, "DEVICE_CLASS:MIRROR");
    for (const int partition : {1, 2})
        addDescription(backup, partition);
    // The third partition has a description but no segment, so its answers rest on the name given
    // here.
    addDescription(backup, 3, "FILE_BASED");
    // The offload state is kept in the descriptions, as the releases of that class show below, so
    // they have to be there before the request.
    backup.requestTapeBackup(ZOL_ZephmarkProfileClient::RQV_BACKUP_YES, "OFFLOAD");
    // v3 is the only segment on the MIRROR device. Its removal leaves a trace in the completeness
    // of partition 2, while the device stays in the record.
    backup.removeRestoreSegment("v3");
    backup.peekDc2RestoreSegmentCache()("v2", ZOL_MapCreationType::MUST_EXIST)
        ->setUsabilityState(0x10000, true);
    return backup;
}

// std::hex stays in force for the stream, so 22 means 0x22. States are asked by the participant's
// number and devices by its id; the two agree here because the partitions were added in the order
// 1, 2, 3.
std::string answers(Backup& backup) {
    std::ostringstream text;
    text << std::hex << "usability " << backup.getUsabilityState() << ", offload "
         << backup.getOffloadState() << ", pending " << backup.getTypeForPendingRqvBackup()
         << ", target sets " << elements(backup.getTargetSets());
    for (const int partition : {1, 2, 3})
        text << "; " << partition << ": " << backup.getUsabilityState(partition) << " "
             << backup.getBackupCompletenessState(partition) << " "
             << elements(backup.getDeviceNameFor(ZOL_Number(partition)));
    return text.str();
}

TEST(SnapshotBackupRecord, answersTheSameAfterEachRelease) {
    using Description = ZOL_BackupObjectDescription;
    struct {
        const wchar_t* className;
        unsigned int latest;
    } const classes[] = {
        {Backup::className, 10},           {Backup::RestoreSegment::className, 5},
        {Backup::DataEntry::className, 3}, {Backup::BivaneReference::className, 6},
        {Description::className, 8},
    };
    struct {
        const wchar_t* className;
        unsigned int since;
        const char* known;
        const char* unknown;
    } const news[] = {
        // Deleted segments, the name of the DBMS, and offload states.
        {Backup::className, 2, "2: 22 a", "2: 22 8"},
        {Description::className, 3, "3: 80 0", "3: 8000 16"},
        {Description::className, 7, "offload 2, pending 1", "offload 0, pending 200"},
    };
    // The backup has 0x22 because 0x20 is in both segments, 0x2 is passed on from any of them, and
    // 0x40 is in v1 alone. Partition 2 answers a, which is 0x2 for the removed v3 and 0x8 for the
    // state 0x10000 of v2. Pinning this text first also ensures that the known facts can be found
    // in it below.
    Backup backup = offloadedBackup();
    ASSERT_EQ(answers(backup),
              "usability 22, offload 2, pending 1, target sets SET1; 1: 62 0 DEVICE_CLASS:STD; "
              "2: 22 a DEVICE_CLASS:STD DEVICE_CLASS:STD; 3: 80 0 ");
    for (const auto& c : classes)
        for (unsigned int version = 1; version <= c.latest; ++version) {
            ZOL_StringSerialization written;
            written.setVersionForSerializable(c.className, version);
            written.push(&backup);
            // The reading stream is told no version, so it has to learn it from the data.
            ZOL_StringSerialization stream(written.getData());
            const auto read = Backup::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));

            std::string expected = answers(backup);
            // A fact is lost only if its own class was written before the release that brought it.
            // A description of version 2 loses both of its facts, one of version 5 only the
            // offload states. Comparing the name pointers is enough, since both tables take them
            // from the same static members.
            for (const auto& fact : news)
                if (fact.className == c.className && version < fact.since)
                    expected = replaced(expected, fact.known, fact.unknown);
            EXPECT_EQ(answers(*read), expected)
                << ZOL_WString(c.className).toAscii().data() << " " << version;
        }
}

// Its devices differ in what the older release does not know.
TEST(SnapshotBackupRecord, keepsItsSegmentsOnADeviceInAnOlderRelease) {
    Backup backup("B1", "", "");
    ZOL_Number participant(1);
    Backup::DataEntry entry(ZOL_OnlyPointer<ZOL_Serializable>(participant.clone()), true);
    // The list points to a local entry that serves both containers, so the entry stays owned by
    // this test.
    ZOL_List<Backup::DataEntry*> entries;
    entries.append(&entry);
    for (const char* id : {"v1", "v2"}) {
        auto reference = device("DEVICE_CLASS:STD");
        // Release 4 of the reference has no application type. The two STD devices differ in
        // nothing else and are equal once read back. Were they merged then, the device numbers
        // after them would shift and v3 would lose MIRROR.
        reference.setApplicationType(id[1] == '1' ? ZOL_ZephmarkProfileClient::KV7
                                                  : ZOL_ZephmarkProfileClient::SAP);
        // The character of the digit serves as group id, 49 and 50 in ASCII, which keeps clear of
        // the 30 and 40 used below.
        backup.addDataContainer(reference, id[1],
                                ZOL_OnlyPointer<ZOL_DataContainer>(new Volumes(id)), {}, entries);
    }
    addVolumes(backup, 30, Volumes("v3"), {2}, "DEVICE_CLASS:MIRROR");

    ZOL_StringSerialization written;
    written.setVersionForSerializable(Backup::BivaneReference::className, 4);
    written.push(&backup);
    ZOL_StringSerialization stream(written.getData());
    const auto read = Backup::cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));
    addVolumes(*read, 40, Volumes("v4"), {2}, "DEVICE_CLASS:NEW");
    EXPECT_EQ(elements(read->getDeviceNameFor(participant)), "DEVICE_CLASS:STD DEVICE_CLASS:STD");
    EXPECT_EQ(elements(read->getDeviceNameFor(ZOL_Number(2))),
              "DEVICE_CLASS:MIRROR DEVICE_CLASS:NEW");
}

TEST(SnapshotBackupRecord, sharesTheIdentifierThatAnOldOneLacks) {
    Backup read("", "", "");
    readRecord(read, recordOf<Backup>(1,
                                      "\nstring=2,B1\nnum=7\nstring=0,\nint=2\nuint=0\nuint=0"
                                      "\nuint=0\nuint=0\nuint=0"));
    // The record of release 1 has no identifier field. The original and its copy must agree
    // whichever is asked first, so they cannot each make up their own.
    const Backup copy(read);
    EXPECT_EQ(copy.getReconciliationBid(), read.getReconciliationBid());
}

// Records come from old disks and from other processes.
TEST(SnapshotBackupRecord, isRefusedWhenItIsDamaged) {
    Backup backup = offloadedBackup();
    const std::string record = backup.toCString().data();
    const auto segment = backup.peekDc2RestoreSegmentCache()("v1", ZOL_MapCreationType::MUST_EXIST);
    const ZOL_Number participant(1);
    const auto reference = device("DEVICE_CLASS:MIRROR");
    // The last three point into the backup, which therefore has to outlive this list.
    const ZOL_Serializable* const required[] = {
        &participant,
        &reference,
        segment,
        segment->peekDataEntries()(1, ZOL_MapCreationType::MUST_EXIST),
        &backup.peekMetaData(1, Backup::KEY_DESCRIPTION),
    };
    Backup read("", "", "");
    for (const ZOL_Serializable* object : required) {
        EXPECT_THROW(readRecord(read, replaced(record, textOf(object), textOf(nullptr))),
                     ZOL_InstantiationException)
            << object->getClassName().toAscii().data();
        // What came before the damage can still be asked.
        answers(read);
    }
    // Here a sound object of the wrong class takes the place. The participant is left out because
    // it would replace itself, and the description because metadata may be of another class.
    for (const ZOL_Serializable* object : {required[1], required[2], required[3]})
        EXPECT_THROW(readRecord(read, replaced(record, textOf(object), textOf(&participant))),
                     ZOL_IllegalParameterException)
            << object->getClassName().toAscii().data();
    // 4000000000 still fits into 32 unsigned bits, so the number itself does not overflow, and the
    // record must be refused all the same.
    EXPECT_THROW(readRecord(read, replaced(record, "\nuint=2\n(", "\nuint=4000000000\n(")),
                 ZOL_InstantiationException);
}

}  // namespace
