// The answers on every kind of storage that stands between a database and its disks. Here the
// storage framework asks the host itself, for which the kernel's side is played.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/host/database-host.h"
#include "tests/root-test.h"

namespace {

using testing::HasSubstr;

// A test puts a description of disks, volumes and mounts together from text, hands it to
// describeStack and compares the answers and the log. Most tables give just the lines that differ,
// which are set between the common parts below.
class StorageStacks : public RootTest {
protected:
    static void SetUpTestSuite() { enterDatabaseHost(); }
    void SetUp() override {
        RootTest::SetUp();
        describeHost(sample("sound"));
    }

    // Two LUNs of one storage system, one of another, and the logs on a disk of their own.
    const std::string DISKS = R"(
        sda disk 8801QOR 80a10001
        sdb disk 8801QOR 80a10002
        sdc disk 8801QOR 80b20001
        sdl disk 8801QOR 80a10003
        logvg group sdl
        log volume logvg
        /home/db/log mounted log
    )";
    // The text begins with a line end, so it can follow a stack whose last line has none. The
    // stack has to say what datavg is made of.
    const std::string DATA = R"(
        data volume datavg
        index volume datavg
        /home/db/data mounted data
        /home/db/index mounted index
    )";
};

TEST_F(StorageStacks, areFollowedDownToEveryDisk) {
    // The first four digits of a disk's number tell its storage system: sda and sdb are of 80A1,
    // sdc is of 80B2. Hence "datavg group sda sdc" is a valid layout but not one system. In the
    // longest case the way leads from datavg through safe, md0, the partition mpatha1 and the two
    // multipath devices to sda, sdb and sdc. A dash stands for a missing member. Where the way
    // down is broken, the layout is FALSE and the question for the system ends in ERROR.
    const struct {
        const char* stack;
        const char* layout;
        const char* sameSystem;
        const char* finding;
    } cases[] = {
        {"datavg group sda sdb", "TRUE", "TRUE", ""},
        {"datavg group sda sdc", "TRUE", "FALSE", "found:\n80A1\n80B2\n"},
        {"sda1 part sda\n datavg group sda1", "TRUE", "TRUE", ""},
        {"md0 raid sda sdb\n datavg group md0", "TRUE", "TRUE", ""},
        {"md0 raid sda sdc\n datavg group md0", "TRUE", "FALSE", "found:\n80A1\n80B2\n"},
        {"md0 raid sda -\n datavg group md0", "FALSE", "ERROR",
         "volume group datavg: the RAID /dev/md0 is degraded"},
        {"mpatha multipath sda sdb\n mpatha1 part mpatha\n mpathc multipath sdc\n"
         "md0 raid mpatha1 mpathc\n safe crypt md0\n datavg group safe",
         "TRUE", "FALSE", "found:\n80A1\n80B2\n"},
        {"mpatha multipath\n datavg group mpatha", "FALSE", "ERROR",
         "volume group datavg: /dev/mapper/mpatha lies on no disk that is known"},
        {"datavg group sda -", "FALSE", "ERROR", "volume group datavg: missing device datavg-1"},
        {"loop9 file\n datavg group loop9", "FALSE", "ERROR",
         "volume group datavg: /dev/loop9 lies on no disk that is known"},
        {"outervg group sda\n outer volume outervg\n datavg group outer", "FALSE", "ERROR",
         "volume group datavg: /dev/mapper/outer is a logical volume itself"},
    };
    for (const auto& each : cases) {
        describeStack(DISKS + each.stack + DATA);
        EXPECT_EQ(check("validate_volumegroup_layout").output, each.layout + std::string("\n"))
            << each.stack << checkLog();
        // The finding may come from either check, so the log is kept here and joined with the one
        // after the second check.
        const std::string log = checkLog();
        EXPECT_EQ(check("same_storage_device").output, each.sameSystem + std::string("\n"))
            << each.stack << checkLog();
        // An empty finding is part of any log, so such a case rests on the two answers alone.
        EXPECT_THAT(log + checkLog(), HasSubstr(each.finding)) << each.stack;
    }
}

TEST_F(StorageStacks, leadFromAFileSystemToItsVolumeGroup) {
    // Encryption on top of a logical volume still leads to its volume group. A bare partition does
    // not, nor does a RAID made of two logical volumes, although both of them lie in datavg. The
    // last case turns this round: /home lies on a volume of datavg through an encrypted device,
    // and the database does not use it.
    const struct {
        const char* stack;
        const char* layout;
        const char* finding;
    } cases[] = {
        {"safe crypt data\n /home/db/data mounted safe", "TRUE", ""},
        {"sda1 part sda\n /home/db/data mounted sda1", "FALSE",
         "PXL9132E The file system /home/db/data lies in no volume group. "},
        {"other volume datavg\n md0 raid data other\n /home/db/data mounted md0", "FALSE",
         "PXL9132E The file system /home/db/data lies in no volume group. "},
        // Somebody else's.
        {"/home/db/data mounted data\n other volume datavg\n safe crypt other\n"
         "/home mounted safe",
         "FALSE", "The file system /home lies on disks of the database (datavg)"},
    };
    for (const auto& each : cases) {
        // The common DATA text cannot serve here because it mounts /home/db/data itself, which is
        // what the cases vary.
        describeStack(DISKS + "datavg group sda\n data volume datavg\n index volume datavg\n" +
                      "/home/db/index mounted index\n" + each.stack);
        EXPECT_EQ(check("validate_volumegroup_layout").output, each.layout + std::string("\n"))
            << each.stack << checkLog();
        EXPECT_THAT(checkLog(), HasSubstr(each.finding)) << each.stack;
    }
}

// Restoring a LUN rolls back whatever lies on it.
TEST_F(StorageStacks, areNotSharedWithOthers) {
    // Data lies on sda1 and the logs on sdb, which leaves sda2 as the other part of the data disk.
    // Most cases put something on it and expect it to be found.
    const std::string OWN = "datavg group sda1\n logvg group sdb\n";
    // sdp bears the same number as sda, so sdp2 is the same place as sda2 under another name.
    // Comparing device names would miss it.
    const std::string SECOND_PATH = "sdp disk 8801QOR 80a10001\n sdp1 part sdp\n sdp2 part sdp\n";
    const struct {
        // A volume "of data" is a copy of the database's own volume. Unmounted, it may hold a file
        // system, swap or damage and the layout stays TRUE, but once it is mounted at /home/plain
        // it counts as somebody else's.
        std::string stack;
        // FALSE needs a definite finding, and ERROR means that something could not be read or is
        // not active. A finding outweighs an error: with damage on sda3 and ext2 on sda2 the
        // answer is FALSE, whereas damage on sda2 alone gives ERROR. A volume group that merely
        // misses a disk elsewhere, as lostvg does on sdc, changes nothing.
        const char* layout;
        const char* finding;
    } cases[] = {
        {"datavg group sda1\n logvg group sdb sda2", "FALSE",
         "PXL9018E Data and log files share a volume group or a disk. Move the log files to a "
         "volume group on disks of its own. Found in: datavg and logvg"},
        // Two paths to one LUN, without multipath.
        {"sdp disk 8801QOR 80a10001\n sdp2 part sdp\n datavg group sda1\n logvg group sdp2",
         "FALSE", "Found in: datavg and logvg"},
        {OWN + "homevg group sda2\n homes volume homevg\n /home mounted homes", "FALSE",
         "PXL9038E The file system /home lies on disks of the database (homevg)"},
        {OWN + "homevg group sda2 -\n homes volume homevg\n /home mounted homes", "FALSE",
         "The file system /home lies on disks of the database (homevg)"},
        {OWN + "swapvg group sda2\n swap volume swapvg", "FALSE",
         "PXL9111E The volume group swapvg lies on disks of the database"},
        {OWN + "/home/plain mounted sda2", "FALSE",
         "PXL9038E The file system /home/plain lies on disks of the database (/dev/sda2)"},
        {OWN + "md0 raid sda2 sdc\n safe crypt md0\n /home/plain mounted safe", "FALSE",
         "The file system /home/plain lies on disks of the database (/dev/mapper/safe)"},
        {OWN + "sda2 holds ext2", "FALSE",
         "The file system /dev/sda2 lies on disks of the database (ext2)"},
        {OWN + "sda2 holds crypto_LUKS", "FALSE", "(crypto_LUKS)"},
        {OWN + "sda2 holds swap", "FALSE",
         "PXL9143E The device /dev/sda2 (swap) lies on disks of the database"},
        // Of another host, or of one that lvm2 is told to pass over.
        {OWN + "sda2 holds LVM2_member", "FALSE", "/dev/sda2 (LVM2_member)"},
        {OWN + "sda2 holds nothing\n guest volume datavg\n guest holds partitions", "FALSE",
         "/dev/datavg/guest (dos partition table)"},
        {OWN + "sda2 holds nothing\n other volume datavg\n md0 raid other\n /home mounted md0",
         "FALSE", "The file system /home lies on disks of the database (datavg)"},
        {OWN + "sda2 holds nothing\n old volume datavg\n old holds ext2", "FALSE",
         "The file system /dev/datavg/old lies on disks of the database (datavg)"},
        {OWN + "sda2 holds nothing\n datavg volume datavg\n datavg holds ext2", "FALSE",
         "The file system /dev/datavg/datavg lies on disks of the database (datavg)"},
        {OWN + SECOND_PATH + "sda2 holds nothing\n /home/plain mounted sdp2", "FALSE",
         "The file system /home/plain lies on disks of the database (/dev/sdp2)"},
        {SECOND_PATH + "datavg group sdp1\n logvg group sdb\n sda1 holds LVM2_member\n"
                       "sda2 holds nothing",
         "TRUE", ""},
        {OWN + "sda2 holds nothing\n copy volume datavg of data\n copy holds ext2\n"
               "old volume datavg - of copy\n cache volume datavg - pool",
         "TRUE", ""},
        {OWN + "sda2 holds nothing\n copy volume datavg of data\n copy holds damage", "TRUE", ""},
        {OWN + "sda2 holds nothing\n copy volume datavg of data\n copy holds swap", "TRUE", ""},
        // Somebody works with it.
        {OWN + "sda2 holds nothing\n copy volume datavg of data\n /home/plain mounted copy",
         "FALSE", "The file system /home/plain lies on disks of the database (datavg)"},
        {OWN + "sda2 holds nothing\n lostvg group sdc -", "TRUE", ""},
        {OWN + "sda2 holds damage", "ERROR",
         "PXL9113E Something else on the disks of the database could not be read. Repair or "
         "activate it, then check again: /dev/sda2: No such file or directory"},
        {OWN + "sda3 part sda\n sda3 holds damage\n sda2 holds ext2", "FALSE", "(ext2)"},
        {OWN + "sda2 holds nothing\n old volume datavg\n old holds damage", "ERROR",
         "/dev/datavg/old: No such file or directory"},
        {OWN + "sda2 holds nothing\n old volume datavg -", "ERROR",
         "/dev/datavg/old is not active"},
        {OWN + "oldvg group sda2\n old volume oldvg -", "FALSE", "The volume group oldvg lies on"},
        {OWN + "oldvg group sda2\n oldvg damaged", "ERROR", "/dev/sda2: No such device or address"},
        {OWN + "oldvg group sda2\n old volume oldvg -\n oldvg exported", "FALSE",
         "The volume group oldvg lies on"},
    };
    // Some cases speak of a file system at /home/plain, so something is mounted there before the
    // first of them.
    ASSERT_EQ(std::system("mkdir -p /home/plain && mount -t tmpfs /dev/root /home/plain"), 0);
    // The whole table holds for both kinds of database, each with its own sample underneath.
    for (const char* owner : {"kv7prd", "oracle"}) {
        describeHost(sample(owner == std::string("oracle") ? owner : "sound"));
        for (const auto& each : cases) {
            // The case follows the common disks, and sda is already divided into sda1 and sda2 by
            // then. A case may add further parts, such as sda3.
            describeStack(
                "sda disk 8801QOR 80a10001\n sda1 part sda\n sda2 part sda\n"
                "sdb disk 8801QOR 80a10002\n sdc disk 8801QOR 80a10003\n" +
                each.stack + DATA + "log volume logvg\n /home/db/log mounted log");
            EXPECT_EQ(check("validate_volumegroup_layout", owner).output,
                      each.layout + std::string("\n"))
                << owner << each.stack << checkLog();
            EXPECT_THAT(checkLog(), HasSubstr(each.finding)) << owner << each.stack;
            // All the disks here are numbered 80a1, so this answer stays TRUE even where the
            // layout is FALSE or ERROR. Sharing a disk with others is no matter of the storage
            // system.
            EXPECT_EQ(check("same_storage_device", owner).output, "TRUE\n")
                << owner << each.stack << checkLog();
        }
    }
}

// It is never the system that has to move.
TEST_F(StorageStacks, doNotHoldTheSystem) {
    // The root volume group is on sda2, swap is a volume in it, and /home/plain is on sda1. The
    // logs have sdb to themselves, and sda3 and sdc are left to the cases.
    const std::string SYSTEM =
        "sda disk 8801QOR 80a10001\n sda1 part sda\n sda2 part sda\n sda3 part sda\n"
        "sdb disk 8801QOR 80a10002\n sdc disk 8801QOR 80a10003\n logvg group sdb\n"
        "rootvg group sda2\n root volume rootvg\n / mounted root\n"
        "swap volume rootvg\n swap holds swap\n /home/plain mounted sda1\n";
    // In the first case datavg shares the disk sda with the system, though not its volume group.
    // In the second the data is well placed on sdc and just the control file lies in rootvg. The
    // blank line at the end of that finding shows that the list stops after the one control file.
    const struct {
        std::string stack;
        const char* finding;
    } cases[] = {
        {"datavg group sda3\n control volume logvg",
         "PXL9145E Some files of the database lie on disks of the system. Move them to other disks:"
         "\n/home/db/data/"},
        {"sda3 holds swap\n datavg group sdc\n control volume rootvg",
         "PXL9020E Some control files lie in the root volume group. Move them to a volume group of "
         "the database:\n/home/db/control/c\n\n"},
    };
    // The control file gets a volume of its own, so that a case can place it apart from the data.
    describeHost(sample("oracle") +
                 "volume control /home/db/control xfs\n controlfile /home/db/control/c");
    for (const auto& each : cases) {
        describeStack(SYSTEM + each.stack + "\n data volume datavg\n /home/db/data mounted data\n" +
                      "/home/db/control mounted control\n log volume logvg\n" +
                      "/home/db/log mounted log");
        EXPECT_EQ(check("validate_volumegroup_layout", "oracle").output, "FALSE\n") << each.stack;
        const std::string log = checkLog();
        EXPECT_THAT(log, HasSubstr(each.finding)) << each.stack;
        // One request to move something is all that may be told. A second one would ask for swap
        // or /home/plain to be moved as well.
        EXPECT_EQ(log.find("Move "), log.rfind("Move ")) << log;
    }
}

TEST_F(StorageStacks, areAskedAnewAfterAFailure) {
    describeHost(sample("oracle"));
    describeStack(DISKS + "datavg group sda\n spare volume datavg" + DATA);
    // One round takes away a tool and the other a disk: /dev/null on top of vgs cannot be
    // executed, and on top of /dev/sda it is no disk.
    for (const std::string place : {"/usr/sbin/vgs", "/dev/sda"}) {
        // A new run is begun, so that answers kept from the round before cannot hide the failure.
        beginChecks();
        ASSERT_EQ(std::system(("mount --bind /dev/null " + place).c_str()), 0);
        EXPECT_EQ(check("validate_volumegroup_layout", "oracle").output, "ERROR\n") << place;
        ASSERT_EQ(std::system(("umount " + place).c_str()), 0);
        // There is no beginChecks in between: the same run has to ask again rather than keep the
        // failure.
        EXPECT_EQ(check("validate_volumegroup_layout", "oracle").output, "TRUE\n") << checkLog();
    }

    // What a question tells once it has failed makes no difference to this run.
    writeFile("/home/once",
              "#!/bin/sh\nrm /home/sound 2>/dev/null && exit 4\nexec /home/tool \"$@\"\n");
    // The script fails with 4 as long as it can remove /home/sound, which works once. After that
    // it hands every call on to /home/tool.
    ASSERT_EQ(std::system("chmod 755 /home/once"), 0);
    for (const std::string tool : {"vgs", "pvs", "lvs", "blkid"}) {
        beginChecks();
        const std::string path = "/usr/sbin/" + tool;
        // The tool has to be copied before the script covers its path, or /home/tool would be the
        // script itself and call itself without end. touch arms the one failure.
        const std::string replace =
            "touch /home/sound && cp " + path + " /home/tool && mount --bind /home/once " + path;
        ASSERT_EQ(std::system(replace.c_str()), 0);
        EXPECT_EQ(check("validate_volumegroup_layout", "oracle").output, "ERROR\n") << tool;
        EXPECT_EQ(check("validate_volumegroup_layout", "oracle").output, "TRUE\n")
            << tool << checkLog();
        // The tool is laid bare again, so that in the next round a single one fails.
        ASSERT_EQ(std::system(("umount " + path).c_str()), 0);
    }
}

// The database uses the second place where its volume is mounted.
TEST_F(StorageStacks, knowAFileSystemInAllItsPlaces) {
    // An assertion that fails in here leaves the lambda, not the test.
    const auto run = [](const std::string& command) { ASSERT_EQ(runCommand(command).exitCode, 0); };
    // The volume is bound to /home/first, taken away from /home/db/data and bound back there. The
    // mount table now names /home/first before the place that the database uses.
    run("mkdir -p /home/first && mount --bind /home/db/data /home/first && umount /home/db/data && "
        "mount --bind /home/first /home/db/data");
    describeStack(DISKS + "datavg group sda" + DATA);
    // Two places of one file system are not two file systems that share a disk.
    EXPECT_EQ(check("validate_volumegroup_layout").output, "TRUE\n") << checkLog();

    // Now the log directory shows the data file system too. The stack below therefore has no log
    // volume, and the message names the first place of the file system rather than either path of
    // the database.
    run("umount /home/db/log && mount --bind /home/first /home/db/log");
    describeStack("sda disk 8801QOR 80a10001\n datavg group sda" + DATA);
    EXPECT_EQ(check("validate_volumegroup_layout").output, "FALSE\n");
    EXPECT_THAT(checkLog(), HasSubstr("PXL9017E Data and log files share the file system "
                                      "/home/first in volume group datavg"));
}

// The database names nothing but directories.
TEST_F(StorageStacks, areFollowedFromWhatIsMountedBelowADirectory) {
    // The mount points are relative to /home/db. A mount below data/PRD counts as data at any
    // depth, so a volume of logvg there mixes data with logs. data/PRD2 merely begins with the
    // same letters and is taken for somebody else's. With sdc, of system 80B2, below the data the
    // second answer is FALSE, but below the logs it stays TRUE: just the data has to lie on one
    // system.
    const struct {
        const char* mountPoint;
        const char* stack;
        const char* layout;
        const char* sameSystem;
        const char* finding;
    } cases[] = {
        {"data/PRD/a/more", "more volume datavg", "TRUE", "TRUE", ""},
        {"data/PRD/more", "morevg group sdb\n more volume morevg", "TRUE", "TRUE", ""},
        {"data/PRD/more", "morevg group sdc\n more volume morevg", "TRUE", "FALSE",
         "found:\n80A1\n80B2\n"},
        {"data/PRD/more", "more volume logvg", "FALSE", "TRUE", "Found in: logvg"},
        {"data/PRD/more", "more part sdb", "FALSE", "ERROR", "PXL9021E"},
        {"log/PRD/more", "more volume datavg", "FALSE", "TRUE", "Found in: datavg"},
        {"log/PRD/more", "morevg group sdc\n more volume morevg", "TRUE", "TRUE", ""},
        {"data/PRD2", "more volume datavg", "FALSE", "TRUE", "PXL9038E"},
    };
    for (const auto& each : cases) {
        const std::string mountPoint = std::string("/home/db/") + each.mountPoint;
        // The mount point has to be really mounted while the checks run, and the object lasts
        // until the end of the round.
        const SmallDisk more(mountPoint, "1m");
        describeStack(DISKS + "datavg group sda" + DATA + each.stack + "\n" + mountPoint +
                      " mounted more");
        EXPECT_EQ(check("validate_volumegroup_layout").output, each.layout + std::string("\n"))
            << mountPoint << each.stack << checkLog();
        const std::string log = checkLog();
        EXPECT_EQ(check("same_storage_device").output, each.sameSystem + std::string("\n"))
            << mountPoint << each.stack << checkLog();
        EXPECT_THAT(log + checkLog(), HasSubstr(each.finding)) << mountPoint << each.stack;
    }
}

// Only mounts lead out of a directory: behind a link anything may lie, also what does not answer.
TEST_F(StorageStacks, areFollowedFromWhatLeadsOutOfADirectory) {
    // Each command makes "way" inside the data directory. A bind mount of a foreign log directory
    // is followed and found, while a link to the same directory is not followed.
    const std::pair<const char*, const char*> cases[] = {
        {"mkdir way && mount --bind /home/db/log/other way", "FALSE"},
        // The database itself names it.
        {"mkdir way && mount --bind /home/db/log/PRD way", "TRUE"},
        {"ln -s /home/db/log/other way", "TRUE"},
    };
    describeStack(DISKS + "datavg group sda" + DATA);
    std::filesystem::create_directory("/home/db/log/other");
    for (const auto& [command, layout] : cases) {
        // The stack stays the same in all the rounds, so a new run has to be begun for the changed
        // mounts to be seen.
        beginChecks();
        ASSERT_EQ(std::system((std::string("cd /home/db/data/PRD && ") + command).c_str()), 0);
        EXPECT_EQ(check("validate_volumegroup_layout").output, layout + std::string("\n"))
            << command << checkLog();
        // Without it nobody would know why.
        EXPECT_EQ(checkLog().find("/home/db/data/PRD/way") != std::string::npos,
                  layout == std::string("FALSE"));
        // The mount must go before rm -r, which would otherwise empty the log directory behind it.
        // In the round with the link umount fails, and rm then removes the link itself and not
        // what it points to.
        std::system("cd /home/db/data/PRD && umount way 2>/dev/null; rm -r way");
    }

    // The database itself goes this way to its logs.
    describeHost(sample("sound") + "config LOGPATH /home/db/data/PRD/way/logs");
    describeStack(DISKS + "datavg group sda" + DATA);
    // The directory logs is made before /home/db/log is bound to way, through which it then
    // appears as way/logs. Binding that to itself makes the LOGPATH a mount point of its own,
    // below another one that already leads out of the data directory.
    ASSERT_EQ(std::system("cd /home/db/data/PRD && rm -r way && mkdir way /home/db/log/logs && "
                          "mount --bind /home/db/log way && mount --bind way/logs way/logs"),
              0);
    EXPECT_EQ(check("validate_volumegroup_layout").output, "TRUE\n") << checkLog();
}

TEST_F(StorageStacks, areNotSharedByPartitionsOfTheDatabase) {
    describeHost(sample("partitioned"));
    // sda1 and sda2 are parts of one disk, and they will carry the data of partitions 0 and 1 in
    // separate volume groups.
    std::string stack = "sda disk 8801QOR 80a10001\n sda1 part sda\n sda2 part sda\n";
    const std::pair<std::string, std::string> places[] = {{"data0", "sda1"}, {"data1", "sda2"},
                                                          {"log0", "sdb"},   {"log1", "sdc"},
                                                          {"data2", "sdd"},  {"log2", "sde"}};
    for (const auto& [name, device] : places) {
        // Three letters mean a whole disk, which still needs its line. sda1 and sda2 have four
        // characters and are described already. The last letter also serves as the last
        // hexadecimal digit of the number, so sdb gets 80a1000b and each disk differs.
        if (device.size() == 3)
            stack += device + " disk 8801QOR 80a1000" + device.back() + "\n";
        // For data0 this gives "data0vg group sda1", "data0 volume data0vg" and "/home/db/data0
        // mounted data0".
        stack += name + "vg group " + device + "\n" + name + " volume " + name + "vg\n" +
                 "/home/db/" + name + " mounted " + name + "\n";
    }
    describeStack(stack);
    EXPECT_EQ(check("validate_shared_volumes").output, "FALSE\n");
    // The volume groups are separate, so the clash shows just on the disk below them: data0vg and
    // data1vg meet on sda.
    EXPECT_THAT(checkLog(), HasSubstr("PXL9069E The disks of volume group data0vg on host hosta "
                                      "hold data files of partition 0 and of partition 1. "));
}

}  // namespace
