// What the checks tell about the storage below a database.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/host/database-host.h"
#include "tests/root-test.h"

namespace {

using testing::HasSubstr;

// Runs the layout and storage checks against described hosts and compares what they print and log.
// A test gives describeHost a sample plus lines that change it, then expect calls a check by name,
// compares its output and looks for a finding in the log. Tables hold the changes and the expected
// texts. A described host stays in force until the next describeHost, and several expectations
// rely on that.
const std::string SOUND = sample("sound");
const std::string PARTITIONED = sample("partitioned");

class LayoutChecks : public RootTest {
protected:
    static void SetUpTestSuite() { enterDatabaseHost(); }

    // The finding names what the administrator has to look for.
    static void expect(const std::string& function, const std::string& output,
                       const std::string& finding) {
        // The caller gives the output without its line end, which is added here. The comparison is
        // exact, so a further line of output fails the test.
        EXPECT_EQ(check(function).output, output + "\n") << function << "\n" << checkLog();
        // An empty finding is contained in any log, so such rows test the output alone and do not
        // prove that nothing was reported.
        EXPECT_THAT(checkLog(), HasSubstr(finding)) << function;
    }
};

TEST_F(LayoutChecks, passFindTheFaultOrCannotTell) {
    // One table serves three hosts: each function must give ofSound on the unchanged sample,
    // ofFaulty with its finding on the changed one, and ERROR when the database is not active.
    const struct {
        const char* function;
        const char* ofSound;
        const char* ofFaulty;
        const char* finding;
    } cases[] = {
        {"validate_volumegroup_layout", "TRUE", "FALSE", "PXL9018E "},
        {"same_storage_device", "TRUE", "FALSE", "found:\nUnknown\n80A1\n"},
        {"same_storage_type", "TRUE", "FALSE", "found:\nDISK-9000\n8801QOR\n"},
        {"get_storage_type", "VELMOR", "OTHER", ""},
        {"get_fs_type", "xfs", "Unsupported mix of file system types found on VG(s): datavg",
         "PXL9037E "},
        {"check_kv7tablespaces", "TRUE", "FALSE", ":\nOLD\n"},
    };
    describeHost(SOUND);
    for (const auto& each : cases)
        expect(each.function, each.ofSound, "");
    expect("check_extra_files", "TRUE", "PXL6605I ");

    // One description carries a fault for each row. The DISK-9000 LUN in datavg mixes storage
    // types and shows as Unknown beside 80A1, the log volume joins the data in one group, its ext4
    // mixes file systems, and check_kv7tablespaces rejects OLD.
    describeHost(SOUND + R"(
        group datavg
        lun /dev/sdb DISK-9000 1
        volume log /home/db/log ext4
        tablespace OLD type 1
        container /home/db/index/old
    )");
    for (const auto& each : cases)
        expect(each.function, each.ofFaulty, each.finding);

    describeHost(SOUND + "database PRD active no");
    for (const auto& each : cases)
        expect(each.function, "ERROR", "PXL9080E ");

    // Too short to name a storage system.
    describeHost(SOUND + "group datavg\nlun /dev/sdb 8801QOR 0001\nlun /dev/sdc 8801QOR 0002");
    // Elsewhere the first four characters of the number name the storage system, as 80B1 in
    // 80B10001. From 0001 and 0002 none can be taken, so the devices are listed instead.
    expect("same_storage_device", "FALSE", "found:\n/dev/sdb\n/dev/sdc\n");
}

// Each change is a fault of its own.
TEST_F(LayoutChecks, nameWhatASnapshotWouldMissOrCopyAsWell) {
    // A volume described again takes its new place: volume data below group rootvg moves there.
    // One volume name at two mount points is one file system, so data mounted also at /home/db/log
    // gives the same finding as a log path inside /home/db/data.
    const struct {
        const char* changes;
        const char* finding;
    } cases[] = {
        {"config LOGPATH /home/db/data/log",
         "PXL9017E Data and log files share the file system /home/db/data in volume group datavg"},
        {"group rootvg\nvolume data /home/db/data xfs",
         "PXL9020E Some data files lie in the root volume group. Move them to a volume group of "
         "the "
         "database:\n/home/db/data/user\n/home/db/data/PRD\n\n"},
        {"group rootvg\nvolume log /home/db/log xfs", "PXL9020E Some redolog files "},
        {"group datavg\nvolume scratch /home/scratch xfs",
         "PXL9038E The file system /home/scratch lies on disks of the database (datavg)"},
        {"group logvg\nvolume kv7 /kv7 xfs", "PXL9023E Volume group logvg holds "},
        // The group alone would not tell which files are meant.
        {"group kv7vg\nlun /dev/sde 8801QOR 80A10004\nvolume kv7 /kv7 xfs\n"
         "volume more /home/db/data/PRD/more xfs",
         "Mount elsewhere what it does not need:\n/home/db/data/PRD/more\n"},
        {"tablespace LOST\ncontainer /home/lost", "begin a new series of checks:\n/home/lost\n"},
        {"volume log /home/db/log nfs", "begin a new series of checks:\n/home/db/log/PRD\n"},
        {"config LOGPATH /home/db/data/log\nvolume data /home/db/data nfs\n"
         "volume index /home/db/index nfs",
         "PXL9029E Data and log files share the NFS file system /home/db/data "},
        {"volume data /home/db/data nfs\nvolume index /home/db/index nfs\n"
         "volume data /home/db/log nfs",
         "PXL9029E Data and log files share the NFS file system /home/db/data "},
        {"volume data /home/db/data nfs\nvolume index /home/db/index nfs",
         "PXL9036E The file system /home/db/log is not of type nfs"},
    };
    for (const auto& each : cases) {
        describeHost(SOUND + each.changes);
        expect("validate_volumegroup_layout", "FALSE", each.finding);
    }
    // On NFS there are no LUNs.
    expect("get_storage_type", "NFS", "");
    // Still the host of the last row, with data and index on NFS and the log not. Rows added after
    // it would change what these calls see.
    expect("same_storage_device", "FALSE", "PXL9115E No LUN was found below the database. ");
    expect("get_fs_type", "Unexpected type of file system found for path(s): /home/db/log",
           "PXL9036E ");

    describeHost(SOUND + "group datavg\nvolume more /home/db/data/PRD/more ext4");
    expect("get_fs_type", "Unsupported mix of file system types found on VG(s): datavg",
           "/home/db/data/PRD/more\n");
}

TEST_F(LayoutChecks, tellOnWhichHostAndPartitionTheFaultIs) {
    // The order matters: all[0] to all[3] pick the functions in the expectations below.
    const char* const all[] = {"validate_volumegroup_layout", "validate_shared_volumes",
                               "same_storage_device", "same_storage_type"};
    describeHost(PARTITIONED);
    for (const char* function : all)
        expect(function, "TRUE", "");

    // The hosts get different faults. On hosta data1 moves into data0vg, so partitions 0 and 1
    // share disks. On hostb data2vg receives the log, two foreign file systems and a LUN of
    // another type, which the findings must tie to hostb or partition 2.
    describeHost(PARTITIONED + R"(
        group data0vg
        volume data1 /home/db/data1 xfs
        group data2vg
        volume log2 /home/db/log2 xfs
        volume scratch /home/scratch xfs
        volume kv7 /kv7 xfs
        lun /dev/sdh DISK-9000 1
    )");
    const std::pair<const char*, const char*> findings[] = {
        {all[0], "PXL9018E "},
        {all[0], "Found in: hostb data2vg PRD\n"},
        {all[0],
         "PXL9073E The file system /home/scratch lies on disks of the database (data2vg on host "
         "hostb)"},
        {all[0], "The directory: hostb /kv7/PRD/sqllib\n"},
        {all[1],
         "PXL9069E The disks of volume group data0vg on host hosta hold data files of partition 0 "
         "and of "
         "partition 1. "},
        {all[2], "PXL6616E The volumes of partition 2 "},
        {all[3], "PXL6613E The volumes of partition 2 "},
        {"validate_control_volumes", "PXL9076E "},
    };
    for (const auto& [function, finding] : findings)
        expect(function, "FALSE", finding);

    describeHost(PARTITIONED + "volume log2 /home/db/log2 nfs");
    expect(all[0], "FALSE", "begin a new series of checks:\n/home/db/log2/PRD\n");
    // The prefix @2 limits the line to partition 2. One lost log path there turns the whole answer
    // into ERROR, whereas the NFS log before it gives FALSE.
    describeHost(PARTITIONED + "@2 config LOGPATH /home/lost");
    expect(all[0], "ERROR", "begin a new series of checks:\n/home/lost\n");
    // No host and no partition decides alone.
    const char* const types[][2] = {
        {"volume data2 /home/db/data2 nfs\nvolume log2 /home/db/log2 nfs", "NFS"},
        {"volume data0 /home/db/data0 nfs\nvolume log0 /home/db/log0 nfs\n"
         "volume data1 /home/db/data1 nfs\nvolume log1 /home/db/log1 nfs",
         "NFS"},
        {"group data0vg\nlun /dev/sdb DISK-9000 1", "OTHER"},
        {"group data2vg\nlun /dev/sdf DISK-9000 1", "OTHER"},
    };
    for (const auto& [changes, type] : types) {
        // Partitions 0 and 1 are on hosta and partition 2 on hostb, and the rows change either
        // side in turn. NFS on one host is enough for NFS, and one LUN of another type for OTHER.
        describeHost(PARTITIONED + changes);
        expect("get_storage_type", type, "");
    }
    describeHost(PARTITIONED + "group data0vg\nlun /dev/sdh DISK-9000 1");
    expect(all[2], "FALSE", "PXL6616E The volumes of partition 0 ");
    expect(all[3], "FALSE", "PXL6613E The volumes of partition 0 ");

    // An instance that processes in parallel is only warned.
    describeHost(PARTITIONED + "set KV7_WORKLOAD SAP\ngroup log0vg\nvolume log1 /home/db/log1 xfs");
    // The log of partition 1 moves into the group of partition 0. The answer is still FALSE; the
    // milder judgement shows in the message, which ends in W.
    expect(
        "validate_shared_volumes_w", "FALSE",
        "PXL9070W The disks of volume group log0vg on host hosta hold log files of partition 0 ");
}

// A KV7 database names directories. What is mounted below them belongs to the same partition.
TEST_F(LayoutChecks, countWhatADirectoryOfTheDatabaseHolds) {
    // A mount below a database directory counts for the partition that owns the directory, so
    // data1vg then serves partitions 0 and 1. A container of partition 1 on that mount gives it to
    // partition 1 instead. Paths are compared by whole names: /home/db/dat is no part of
    // /home/db/data, and its LUN 80B10001 adds 80B1 to the list.
    const struct {
        std::string description;
        const char* function;
        const char* output;
        const char* finding;
    } cases[] = {
        {PARTITIONED + "group log2vg\nvolume more /home/db/data2/PRD/more xfs",
         "validate_volumegroup_layout", "FALSE", "Found in: hostb log2vg PRD\n"},
        {PARTITIONED + "group data1vg\nvolume more /home/db/data0/PRD/more xfs",
         "validate_shared_volumes", "FALSE",
         "PXL9069E The disks of volume group data1vg on host hosta hold data files of partition 0 "
         "and of partition 1. "},
        // Unless the database itself tells what lies there.
        {PARTITIONED + "group data1vg\nvolume more /home/db/data0/PRD/more xfs\n"
                       "tablespace OTHER\n@1 container /home/db/data0/PRD/more/1",
         "validate_shared_volumes", "TRUE", ""},
        {SOUND + "config LOGPATH /home/db/data/PRD/log/0\n"
                 "group logvg\nvolume log /home/db/data/PRD/log xfs",
         "validate_volumegroup_layout", "TRUE", ""},
        // A storage path without containers.
        {SOUND + "storage /home/db/new\ngroup datavg\nvolume new /home/db/new xfs",
         "validate_volumegroup_layout", "TRUE", ""},
        {SOUND + "storage /home/db\n", "validate_volumegroup_layout", "TRUE", ""},
        {SOUND + "storage /home/db/dat\n"
                 "group datvg\nlun /dev/sde 8801QOR 80B10001\nvolume dat /home/db/dat xfs",
         "same_storage_device", "FALSE", "found:\n80A1\n80B1\n"},
    };
    for (const auto& each : cases) {
        describeHost(each.description);
        expect(each.function, each.output, each.finding);
    }
}

TEST_F(LayoutChecks, needADatabase) {
    describeHost(SOUND);
    // Emptied after the host is described and then created again, so that the checks start with
    // nothing recorded there.
    std::filesystem::remove_all("/home/run");
    std::filesystem::create_directory("/home/run");
    for (const char* function :
         {"validate_volumegroup_layout", "validate_shared_volumes", "validate_control_volumes",
          "get_fs_type", "get_storage_type", "check_extra_files", "check_kv7tablespaces"}) {
        EXPECT_EQ(check(function, "root").output, "ERROR\n") << function;
        EXPECT_THAT(checkLog(), HasSubstr("PXL6573E ")) << function;
    }
    EXPECT_EQ(check("get_db_version", "root").output, "UNAVAILABLE\n");
    EXPECT_THAT(checkLog(), testing::Not(HasSubstr("Internal error")));
}

}  // namespace
