/*
 * Checks how the description of a backup is stored in eight versions of its record, shown as
 * words, compared with others and stripped of states. Two helpers supply the objects:
 * description() sets what the constructor takes, and fullDescription() fills in the later fields
 * as well. Since both have the same identifier by default, they also serve as one backup with two
 * different contents.
 */
#include "repository/zol-backupobjectdescription.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/releases.h"

namespace {

using Description = ZOL_BackupObjectDescription;

// The identifier is the only argument that varies, as comparisons for equality and order go by it.
Description description(const char* bid = "BID") {
    return Description(8, 11, 1, 5, "SIG", -1, "PRD", "kv7prd", "host1", "prdadm", bid);
}

// The numbers from 21 to 29 are all different, so two fields that change places in a record are
// noticed.
Description fullDescription() {
    Description full = description();
    full.setObjectId(5);
    full.setParticipantId(3);
    full.setAppOptions(21);
    full.setFirstActiveLogId(22);
    full.setFirstActiveLogChain(23);
    full.setMetaDataSize(24);
    full.setCreateTime(25);
    full.setCompleteLandscapeFullBackup(true);
    full.setBytesTotal(26);
    full.setBytesProcessed(27);
    full.setUsabilityState(0x60);
    full.setBackupCompletenessState(Description::SEGMENT_DELETED);
    full.setDbmsName("KV7");
    ZOL_List<ZOL_CString> targetSets;
    targetSets.append("SET1");
    targetSets.append("SET2");
    full.setTargetSets(targetSets);
    full.setErpBid("ERP");
    full.setBytesToBeProcessed(28);
    full.setDeviceClasses("A:DEVICE_CLASS:STD");
    full.setOffloadState(0x2);
    full.setFeProtectedCapacity(29);
    return full;
}

TEST(BackupObjectDescription, readsAndWritesTheRecordsOfEachRelease) {
    // The record starts with the constructor's eleven values in their order. The state 0x60
    // appears as 96.
    const std::string first =
        "\nulong=8\nulong=11\nulong=1\nulong=5\nstring=3,SIG\nlong=-1\nstring=3,PRD\nstring=6,"
        "kv7prd\nstring=5,host1\nstring=6,prdadm\nstring=3,BID\nnum=5\nuint=3\nulong=21\nulong=22"
        "\nulong=23\nnum=24\nnum=25\nint=2\nnum=26\nnum=27\nnum=96";
    const std::string third = first + "\nint=2\nstring=3,KV7";
    // The 2 is the number of target sets that follow. A new version only appends, so each record
    // is built from the one before it.
    const std::string fourth = third + "\nint=2\nstring=4,SET1\nstring=4,SET2";
    const std::string fifth = fourth + "\nstring=3,ERP";
    const std::string sixth = fifth + "\nnum=28\nstring=18,A:DEVICE_CLASS:STD";
    const std::string seventh = sixth + "\nnum=2";
    const auto newerFields = [](Description& read) {
        // The record holds 5 and the participant 3 as separate numbers. The getter joins them,
        // with the participant from bit 48 upwards.
        EXPECT_EQ(read.getObjectId(), 3UL << 48 | 5);
        EXPECT_TRUE(read.isCompleteLandscapeFullBackup());
        EXPECT_EQ(read.getUsabilityState(), 0x60);
        return std::to_string(read.getBackupCompletenessState()) + " " + read.getDbmsName().data() +
               " " + read.getTargetSetString().data() + " " + read.getErpBid().data() + " " +
               read.getDeviceClass().data() + " " + std::to_string(read.getOffloadState()) + " " +
               std::to_string(read.getFeProtectedCapacity());
    };
    // Each row has a version, its record and what newerFields() tells after reading it. Fields
    // that a version lacks show as empty or 0. In version 2 the number for completeness has
    // another meaning: its 0 is read as 30, which is 2 + 4 + 8 + 16. Of the two target sets only
    // the first is shown, and of the device classes only the last part, STD.
    expectReleases(fullDescription(), description("other"), newerFields,
                   {{1, first, "0     0 0"},
                    {2, first + "\nint=0", "30     0 0"},
                    {3, third, "2 KV7    0 0"},
                    {4, fourth, "2 KV7 SET1   0 0"},
                    {5, fifth, "2 KV7 SET1 ERP  0 0"},
                    {6, sixth, "2 KV7 SET1 ERP STD 0 0"},
                    {7, seventh, "2 KV7 SET1 ERP STD 2 0"},
                    {8, seventh + "\nnum=29", "2 KV7 SET1 ERP STD 2 29"}});
}

TEST(BackupObjectDescription, showsItsStatesAsWords) {
    // Some bits have no word of their own but still count for the progress, as the row with 0x2780
    // shows. The progress also depends on combinations: 0x2 alone is in progress, but with
    // 0x200000 it is successful. With 0x20000 in place of 0x2 it is in progress again. No state at
    // all reads as UNKNOWN.
    struct {
        unsigned long usability;
        int completeness;
        const char* words;
        const char* progress;
    } const cases[] = {
        {0, 0, "UNKNOWN", "SUCCESSFUL"},
        {0x60, 0x4, "LOCALLY_MOUNTABLE,REMOTELY_MOUNTABLE", "SUCCESSFUL"},
        {0x800, 0x2, "INCOMPLETE,FULL_COPY", "SUCCESSFUL"},
        {0x10001, 0, "DELETED", "IN_PROGRESS"},
        // Nobody restores a failed backup.
        {0x2780, 0, "PHYSICAL_PROTECTION", "FAILED"},
        {0x2, 0, "TAPE_BACKUP_PENDING", "IN_PROGRESS"},
        {0x200002, 0, "TAPE_BACKUP_PENDING,CLONE_DATABASE", "SUCCESSFUL"},
        {0x220000, 0, "MOUNTING,CLONE_DATABASE", "IN_PROGRESS"},
        {0x1C4101C, 0x10,
         "INCOMPLETE,FORCED_MOUNT,BACKGROUND_MONITOR_PENDING,TAPE_BACKUP_IN_PROGRESS,"
         "TAPE_BACKUP_COMPLETE,TAPE_BACKUP_FAILED,MOUNTED,RESTORING,PARTIALLY_DELETED",
         "IN_PROGRESS"},
    };
    for (const auto& c : cases) {
        Description shown = description();
        shown.setUsabilityState(c.usability);
        shown.setBackupCompletenessState(
            static_cast<Description::CompletenessState>(c.completeness));
        EXPECT_STREQ(shown.getUsabilityString().data(), c.words);
        EXPECT_STREQ(shown.getProgressString().data(), c.progress) << c.words;
    }
}

TEST(BackupObjectDescription, isTheSameBackupAsAnotherWithItsIdentifier) {
    // The two operators are not opposites: the first compares the identifiers, the second the
    // contents. Both are therefore true for this pair, and neither can be replaced by negating the
    // other.
    EXPECT_TRUE(fullDescription() == description());
    EXPECT_TRUE(fullDescription() != description()) << "their contents differ";
    EXPECT_TRUE(description("A") < description("B"));
    // The default constructor exists but cannot be used, since a description needs an identifier.
    EXPECT_THROW(Description(), ZOL_IllegalAccessException);
}

TEST(BackupObjectDescription, losesOnlyTheOffloadStatesThatAreRemoved) {
    Description offloaded = description();
    offloaded.addOffloadState(0x1);
    // The bit 0x2 was never set. Removing it has to leave it clear, where toggling would give 0x1
    // ^ 0x3 = 0x2.
    offloaded.removeOffloadState(0x3);
    EXPECT_EQ(offloaded.getOffloadState(), 0);
}

}  // namespace
