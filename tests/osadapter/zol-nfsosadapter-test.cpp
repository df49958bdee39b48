/*
 * Checks how NFS mounts are presented through the general storage interface, with a mount in the
 * role of a volume group. The suite enters a private host and puts its own df and mount first in
 * PATH; together they tell of two exports, one of them mounted twice, and leave the rest to the
 * real tools. The rows of the two scripts must therefore agree with each other and with the mount
 * points named in the tests.
 */
#include "osadapter/zol-nfsosadapter.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-fstypeexception.h"
#include "osadapter/zol-nfsosadapter-objects.h"
#include "osadapter/zol-ownedobjects.h"
#include "tests/failure.h"
#include "tests/root-test.h"
#include "tests/scratch.h"

namespace {

// The host has two NFS exports. df and mount tell about them, and about everything that is there.
class NfsOsAdapter : public RootTest {
protected:
    static void SetUpTestSuite() {
        // The set-up below changes the host and needs root; for other users it ends before
        // anything is touched.
        if (geteuid() != 0)
            return;
        enterPrivateHost("");
        // The directory comes first, so that df and mount are found here before the system's own.
        // The scripts call the real tools by their full path, or they would call themselves.
        setenv("PATH", ("/home/root:" + std::string(getenv("PATH"))).c_str(), 1);
        writeTool("df", R"sh(
case $2 in
    /db | /db/*) row="server:/export 1000 10 990 1% /db" ;;
    /again) row="server:/export 1000 10 990 1% /again" ;;
    "/my - files"*) row="server:/files 0 0 0 - /my - files" ;;
    *) exec /usr/bin/df "$@" ;;
esac
printf 'Filesystem 1024-blocks Used Available Capacity Mounted on\n%s\n' "$row"
)sh");
        writeTool("mount", R"sh(
/usr/bin/mount
echo "server:/export on /db type nfs4 (rw,vers=4.2)"
echo "server:/files on /my - files type nfs (rw)"
echo "server:/export on /again type nfs4 (rw,vers=4.2)"
)sh");
    }

    ZOL_OsAdapterInterface& adapter = *ZOL_NFSOsAdapter::getInstance().peek();

private:
    static void writeTool(const std::string& name, const std::string& script) {
        // The raw string of a script begins with a newline, which ends the #! line.
        writeFile("/home/root/" + name, "#!/bin/sh" + script);
        std::filesystem::permissions("/home/root/" + name, std::filesystem::perms(0755));
    }
};

}  // namespace

TEST_F(NfsOsAdapter, knowsNfsByTheTypeOfTheMount) {
    const SmallDisk localDisk("/home/nfsdata", "64k");
    // If this name reached a shell without proper quoting, the shell would run touch and leave the
    // file planted behind.
    const std::string oddName = "/home/nfsdata/'a' \"$(touch planted)\"; b";
    writeFile(oddName, "");
    const std::pair<std::string, bool> cases[] = {
        {"/db/data/file", true},  {"/my - files/file", true}, {"/", false},
        {"/home/nfsdata", false}, {oddName, false},           {"/nowhere", false},
    };
    for (const auto& [path, isNfs] : cases)
        EXPECT_EQ(ZOL_NFSOsAdapter::isNFS(path.c_str()), isNfs) << path;
    EXPECT_FALSE(std::filesystem::exists("/home/root/planted"));

    EXPECT_THROW(adapter.getFileSystem("/home/nfsdata"), ZOL_FSTypeException);
    EXPECT_TRUE(raises("PXL4001E", "/nowhere", [&] { adapter.getFileSystem("/nowhere"); }));
}

TEST_F(NfsOsAdapter, takesAMountForAVolumeGroup) {
    for (const char* mountPoint : {"/db", "/my - files"}) {
        const auto fileSystem = adapter.getFileSystem(ZOL_CString(mountPoint) + "/data");
        EXPECT_EQ(fileSystem->getMountPoint(), mountPoint);
        EXPECT_EQ(fileSystem->getFsType(), "nfs");
        const auto volume = fileSystem->getLogicalVolume();
        EXPECT_EQ(volume->getName(), mountPoint);
        EXPECT_EQ(volume->getPath(), mountPoint);
        EXPECT_EQ(volume->getFileSystem()->getMountPoint(), mountPoint);
        const auto group = volume->getVolumeGroup();
        EXPECT_EQ(group->getName(), mountPoint);
        const auto volumes = ZOL_takeObjects(group->getLogicalVolumes());
        ASSERT_EQ(volumes.size(), 1u);
        EXPECT_EQ(volumes[0]->getPath(), mountPoint);
        // Reached through its group, the volume has a path but an empty name, unlike the one
        // reached through its file system.
        EXPECT_EQ(volumes[0]->getName(), "");
    }
}

TEST_F(NfsOsAdapter, takesAnExportForOneVolumeGroupWhereverItIsMounted) {
    // Both /again and /db show server:/export; the volume answers with /db, which mount lists
    // first.
    const auto volume = adapter.getFileSystem("/again")->getLogicalVolume();
    EXPECT_EQ(volume->getFileSystem()->getMountPoint(), "/db");
    EXPECT_EQ(volume->getVolumeGroup()->getName(), "/db");
}

TEST_F(NfsOsAdapter, rejectsQuestionsAboutLocalStorageAndChangesNothing) {
    const auto fileSystem = adapter.getFileSystem("/db");
    const auto group = fileSystem->getLogicalVolume()->getVolumeGroup();
    EXPECT_TRUE(raises("PXL9201E", "zol-nfsosadapter", [&] { group->getPhysicalVolumes(); }));
    EXPECT_THROW(adapter.getAllVolumeManagers(), ZOL_IllegalAccessException);
    EXPECT_THROW(ZOL_NFSOsAdapter::VolumeManager().getName(), ZOL_IllegalAccessException);
    // Both calls return without an exception and without effect: the file system still counts as
    // mounted afterwards.
    fileSystem->unmount();
    group->destroy();
    EXPECT_TRUE(fileSystem->isMounted());
}
