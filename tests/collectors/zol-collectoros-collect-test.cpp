/*
 * Loads database files into a collector, lets it work out their mount points and volume groups,
 * and checks the facts it hands out. The disks below /home/db are really mounted, while the volume
 * groups come from a StorageDescription shared with the collector. Loading only notes the files;
 * collectData, or a getter that needs the facts, does the collecting. The last two tests leave
 * this pattern: one puts its own mount command into PATH, the other runs the plain ZOL_CollectorOs
 * on a framework set up with a host.json.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <list>

#include "library/base/zol-defaultlog.h"
#include "library/system/zol-file.h"
#include "sample/private-host.h"
#include "tests/collectors/layout.h"
#include "tests/environment.h"
#include "tests/places.h"
#include "tests/recording-writer.h"
#include "tests/scratch.h"
#include "tests/started-as.h"

namespace {

using Os = ZOL_CollectorOs;
using testing::HasSubstr;

// A database on small disks. Which volume groups they lie in is described.
class CollectingOs : public testing::Test {
protected:
    ~CollectingOs() noexcept override {}

    static void SetUpTestSuite() { enterPrivateHost(""); }
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        for (const std::string disk : {"data", "index", "log", "control"}) {
            // The disk must come before its files, or they would land in the directory beneath the
            // mount. A std::list does not move its elements when it grows.
            disks.emplace_back("/home/db/" + disk, "1m");
            writeFile("/home/db/" + disk + "/1", "");
            writeFile("/home/db/" + disk + "/2", "");
        }
        writeFile("/home/db/1", "");
        ZOL_DefaultLog::addToDefault(writer);
    }
    void TearDown() override { ZOL_DefaultLog::clear(); }

    std::list<SmallDisk> disks;
    // Must precede layout, which keeps looking at this object: tests edit it later and the edits
    // count. The disk control is in no group until a test adds it.
    StorageDescription storage{
        {{"vgdata", {{{"data", "/home/db/data"}, {"index", "/home/db/index"}}}},
         {"vglog", {{{"log", "/home/db/log"}}}},
         {"vgroot", {{{"root", "/"}}}}}};
    RecordingWriter* const writer = new RecordingWriter;
    // Keeps the writer alive for the whole fixture, whatever the default log does with its own
    // pointer.
    const ZOL_CountedPointer<ZOL_LogWriter> member = writer;
    const StartedAs program{"/opt/hostready/hostreadybin"};
    ZOL_CheckerCmdline params;
    Layout layout{params, storage};
};

TEST_F(CollectingOs, findsTheRoadOfEveryFile) {
    load(layout, {"/home/db/data/1", "/home/db/index/1", "/home/db/data/2"}, {"/home/db/log/1"});
    EXPECT_EQ(joined(layout.getVgList(Os::DATA_FILE, "db1")), "vgdata;");
    EXPECT_EQ(joined(layout.getVgList(Os::REDOLOG_FILE, "db1")), "vglog;");
    EXPECT_EQ(joined(*layout.getMhsFile2MountPoint("db1", Os::DATA_FILE)),
              "/home/db/data/1=/home/db/data;/home/db/data/2=/home/db/data;"
              "/home/db/index/1=/home/db/index;");
    EXPECT_EQ(joined(*layout.getMhsMountPoint2DataFileList().peekValue("/home/db/data")),
              "/home/db/data/1;/home/db/data/2;");
    ZOL_List<ZOL_CString> mountPoints;
    layout.getMountPointsFromVg("vgdata", Os::DATA_FILE, mountPoints, "db1");
    EXPECT_EQ(joined(mountPoints), "/home/db/data;/home/db/index;");
    EXPECT_EQ(layout.getRootVg("db1")->getName(), "vgroot");
    EXPECT_TRUE(layout.getOsErrorFileList().isEmpty());
    EXPECT_FALSE(layout.hasBadFileSystems("db1"));
    // Files 1 and 2 both lie on /home/db/data, yet the storage is asked once, so the first answer
    // has to be kept.
    EXPECT_EQ(storage.questions["/home/db/data"], 1);
}

TEST_F(CollectingOs, reportsForeignFileSystemsInVolumeGroupsOfTheDatabase) {
    // Of the four added volumes, /home holds no database file and is reported by mount point, old
    // is reported by volume name, swap has no file system and is passed over, and control is
    // accepted because of the control file below. The root file system is not reported, as vgroot
    // holds no database file.
    storage.groups["vgdata"].volumes.push_back({"home", "/home"});
    storage.groups["vgdata"].volumes.push_back({"old", ""});
    storage.groups["vgdata"].volumes.push_back({"swap", NO_FILE_SYSTEM});
    storage.groups["vgdata"].volumes.push_back({"control", "/home/db/control"});
    addControlFiles(layout, {"/home/db/control/1"});
    load(layout, {"/home/db/data/1", "/home/db/index/1"}, {"/home/db/log/1"});
    EXPECT_EQ(joined(layout.getBadFileSystemsHash("localhost")), "/home=vgdata;old=vgdata;");
    EXPECT_TRUE(layout.getOsErrorFileList().isEmpty());
    EXPECT_EQ(joined(layout.getVgList(Os::CONTROL_FILE, "localhost")), "vgdata;");

    // The run before this one has failed between loading and collecting.
    Layout earlier(params, storage);
    addControlFiles(earlier, {"/home/db/control/1"});
    load(earlier, {"/home/db/data/1", "/home/db/index/1"}, {"/home/db/log/1"});
    // Copied before earlier was asked for anything, so the copied file lists must be enough for
    // restored to collect by itself.
    Layout restored(earlier, params, storage);
    EXPECT_EQ(joined(restored.getBadFileSystemsHash("localhost")), "/home=vgdata;old=vgdata;");
    EXPECT_EQ(joined(restored.getVgList(Os::CONTROL_FILE, "localhost")), "vgdata;");
}

TEST_F(CollectingOs, goesOnAfterWhatCannotBeResolved) {
    // The first failure hits a file system and puts its two files on the error list. The second
    // hits a volume and adds the file and also the mount point /home/db/log. The file lost is not
    // on the disk and is listed too, while data/1 still leads to vgdata.
    storage.failures = {"/home/db/index", "log"};
    load(layout, {"/home/db/data/1", "/home/db/data/lost", "/home/db/index/1", "/home/db/index/2"},
         {"/home/db/log/1"});
    EXPECT_EQ(joined(*layout.getOsErrorFileList().peekValue("localhost")),
              "/home/db/data/lost;/home/db/index/1;/home/db/index/2;/home/db/log/1;/home/db/log;");
    EXPECT_EQ(joined(layout.getVgList(Os::DATA_FILE, "localhost")), "vgdata;");
    EXPECT_EQ(joined(layout.getVgList(Os::REDOLOG_FILE, "localhost")), "");
    EXPECT_EQ(joined(*layout.getMhsFile2MountPoint("localhost", Os::DATA_FILE)),
              "/home/db/data/1=/home/db/data;/home/db/data/lost=;/home/db/index/1=/home/db/index;"
              "/home/db/index/2=/home/db/index;");
    EXPECT_EQ(layout.getRootVg("localhost")->getName(), "vgroot");

    // The file system has one message for all its files.
    EXPECT_EQ(storage.questions["/home/db/index"], 1);
    const std::string message = "Internal error, please report it (/home/db/index, line 1).";
    const std::size_t place = writer->received.find(message);
    EXPECT_NE(place, std::string::npos);
    EXPECT_EQ(writer->received.find(message, place + 1), std::string::npos);
}

class WithoutLogs : public KnownDatabase {
public:
    using KnownDatabase::KnownDatabase;
    NameIterator getLogFiles() override { return NameIterator(mNothing); }

private:
    const ZOL_List<ZOL_CString> mNothing{};
};

TEST_F(CollectingOs, takesTheFilesOfADatabaseOnce) {
    params.setDbName("PRD");
    WithoutLogs database(params);
    database.add("0", "localhost", {"/home/db/data/1"}, {});
    database.mControlFiles.insert("/home/db/control/1");
    storage.groups["vgdata"].volumes.push_back({"control", "/home/db/control"});
    layout.loadFiles(&database);
    EXPECT_THAT(writer->received, testing::MatchesRegex("warning: PXL9054W .*PRD.*\n+"));
    // The null pointer proves that a second call returns before it touches the database.
    layout.loadFiles(nullptr);

    addFiles(layout, "localhost", {"/home/db/log/1"}, Os::REDOLOG_FILE);
    EXPECT_EQ(joined(layout.getVgList(Os::CONTROL_FILE, "localhost")), "vgdata;");
    EXPECT_EQ(joined(*layout.getMhsFile2MountPoint("localhost", Os::DATA_FILE)),
              "/home/db/data/1=/home/db/data;");
}

TEST_F(CollectingOs, startsAgainAfterAFailure) {
    EXPECT_THROW(layout.collectData(), ZOL_IllegalAccessException);
    storage.groups["vgdata"].volumes.push_back({"control", "/home/db/control"});
    storage.failures = {"/home/db/index", "/home/db/control"};
    addControlFiles(layout, {"/home/db/control/1"});
    // The data file is the directory /home/db/data itself and the redo log file lies on index.
    // With the control file, the three volumes of vgdata are in use, so none is foreign in the
    // end.
    load(layout, {"/home/db/data"}, {"/home/db/index/1"});
    {
        const SmallDisk goneByThen("/home/db/data/more", "1m");
        EXPECT_THROW(layout.getRootVg("localhost"), ZOL_IllegalAccessException);
    }
    std::filesystem::remove("/home/db/data/more");
    storage.failures.clear();
    // Copied before layout is asked again, so both start from the failed attempt and must drop the
    // errors it left.
    Layout laterRun(layout, params, storage);
    for (Layout* next : {&layout, &laterRun}) {
        EXPECT_EQ(next->getRootVg("localhost")->getName(), "vgroot");
        EXPECT_TRUE(next->getOsErrorFileList().isEmpty());
        EXPECT_FALSE(next->hasBadFileSystems("localhost"));
        EXPECT_EQ(joined(next->getVgList(Os::CONTROL_FILE, "localhost")), "vgdata;");
    }
}

TEST_F(CollectingOs, knowsTheVolumeGroupOfAFileSystemThatCannotBeRead) {
    // Names the device, not the volume: the group is still found, but the file system is not. So
    // the error list holds the file without its mount point, and the file system counts as bad.
    storage.failures = {"/dev/vglog/log"};
    load(layout, {"/home/db/data/1"}, {"/home/db/log/1"});
    EXPECT_EQ(joined(layout.getVgList(Os::REDOLOG_FILE, "localhost")), "vglog;");
    EXPECT_EQ(joined(*layout.getOsErrorFileList().peekValue("localhost")), "/home/db/log/1;");
    EXPECT_TRUE(layout.hasBadFileSystems("localhost"));
}

TEST_F(CollectingOs, reportsADatabaseOutsideAllVolumeGroups) {
    storage.failures = {"data", "log"};
    load(layout, {"/home/db/data/1"}, {"/home/db/log/1"});
    EXPECT_EQ(joined(*layout.getOsErrorFileList().peekValue("localhost")),
              "/home/db/data/1;/home/db/log/1;/home/db/data;/home/db/log;");
}

TEST_F(CollectingOs, isRootOnlyMeanwhileAlsoWhenItFails) {
    load(layout, {"/home/db/data/1"}, {});
    const auto collectAsUser = [this] {
        const StartedBy user(1500);
        EXPECT_THROW(layout.collectData(), ZOL_IllegalAccessException);
        // Runs in the child process of EXPECT_EXIT. _Exit skips destructors, so the child does not
        // take down the disks the parent still uses, and the user is checked while StartedBy is
        // still in force.
        std::_Exit(getuid() == 1500 ? 0 : 1);
    };
    EXPECT_EXIT(collectAsUser(), testing::ExitedWithCode(0), "");
}

// The small disks are mounts of one NFS export here, the directory above them is none.
TEST_F(CollectingOs, followsTheFirstFileToNfs) {
    const Environment environment{{"PATH", ("/home/root:" + std::string(getenv("PATH"))).c_str()}};
    writeFile("/home/root/mount", "#!/bin/sh\necho 'small on /home/db/data type nfs4 (rw)'\n");
    std::filesystem::permissions("/home/root/mount", std::filesystem::perms(0755));
    // The file new does not exist until it is written below. On NFS this makes collecting throw,
    // whereas goesOnAfterWhatCannotBeResolved finds a missing file merely listed.
    load(layout, {"/home/db/data/1"}, {"/home/db/1", "/home/db/log/new"});
    EXPECT_THROW(layout.collectData(), ZOL_IllegalAccessException);

    // A later run starts with the other adapter.
    writeFile("/home/db/log/new", "");
    Layout restored(layout, params, storage);
    EXPECT_EQ(joined(restored.getVgList(Os::DATA_FILE, "localhost")), "/home/db/data;");
    EXPECT_EQ(joined(restored.getVgList(Os::REDOLOG_FILE, "localhost")), "/home/db/data;");
    EXPECT_EQ(joined(*restored.getBadFsTypeList().peekValue("localhost")),
              std::string(ZOL_File::getMountPoint("/home/db/1").data()) + "=nfs;");
    EXPECT_TRUE(restored.isNFSInstance());
}

TEST_F(CollectingOs, asksTheStorageFramework) {
    const ScratchDirectory installed;
    // A real directory with a link inside lets host.json be written next to nqf without touching
    // FRAMEWORK_DIR.
    std::filesystem::create_directories(installed / "lumv/nqf_bundle");
    for (const std::string part : {"lumv/lib", "lumv/nqf_bundle/nqf"})
        std::filesystem::create_symlink(FRAMEWORK_DIR "/" + part, installed / part);
    writeFile(installed / "lumv/nqf_bundle/host.json", R"({
        "disks": {"/dev/sda": {"product": "8850MVR", "serial": "75XY1230A0B", "wwid": "0a0b"},
                  "/dev/sdb": {"partitions": ["/dev/sdb1"]}},
        "groups": {"vgdb": {"disks": ["/dev/sda"], "volumes": {
            "data": {"fs_type": "xfs", "mount_point": "/home/db/data"},
            "log": {"fs_type": "xfs", "mount_point": "/home/db/log"},
            "raw": {}}}}})");
    const StartedAs program(installed / "hostreadybin");

    ZOL_CollectorOs os(params);
    os.initialize();
    load(os, {"/home/db/data/1"}, {"/home/db/log/1"});
    Os::VolumeGroup* const volumeGroup =
        os.getPVgForMountPoint("/home/db/log", Os::REDOLOG_FILE, "");
    EXPECT_EQ(joined(volumeGroup->getMountPoints()), "/home/db/data;/home/db/log;/dev/vgdb/raw;");
    auto lun = volumeGroup->getPhysicalVolumes();
    ASSERT_TRUE(lun());
    EXPECT_EQ(lun.key()->getDeviceTypeString(), "8850MVR");
    EXPECT_TRUE(os.getOsErrorFileList().isEmpty()) << writer->received;
    EXPECT_FALSE(os.hasBadFileSystems(""));
    EXPECT_EQ(os.getRootVg(""), nullptr);

    // Comes before the lookups. On Linux 8:17 is /dev/sdb1, and the lookup leads from that
    // partition to its disk /dev/sdb. An unknown number still yields a volume, not a null pointer.
    os.prepareGetPVfromASMidentifier();
    EXPECT_EQ(os.getPVfromASMidentifier("8_17")->getBlockDevicePath(), "/dev/sdb");
    EXPECT_EQ(os.getPVfromASMidentifier("8_99")->getBlockDevicePath(), "");
}

}  // namespace
