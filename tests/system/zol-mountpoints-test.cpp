/*
 * Compares two ways of finding the mount point of a file, ZOL_File::getMountPoint and
 * ZOL_MountPoints::find, on real mounts. One small disk lies inside another, and a bind mount puts
 * a single file over another.
 */
#include "library/system/zol-mountpoints.h"

#include <gtest/gtest.h>

#include "library/system/zol-file.h"
#include "tests/root-test.h"
#include "tests/scratch.h"

namespace {

class MountPoints : public RootTest {
protected:
    static void SetUpTestSuite() { enterPrivateHost(""); }

    ZOL_CString path(const std::string& name) const { return (mDirectory / name).c_str(); }

    const ScratchDirectory mDirectory;
};

TEST_F(MountPoints, areThoseOfDf) {
    const SmallDisk data(mDirectory / "data", "1m");
    // Mounted second, as its directory lies on the first disk. Quote, dollar, double blank and
    // percent sign in the name must all survive.
    const SmallDisk blank(mDirectory / "data/it's $HOME  10% full", "1m");
    for (const char* file : {"data/file", "data/mounted file", "data/it's $HOME  10% full/file"})
        writeFile(mDirectory / file, "");
    std::filesystem::create_directory(mDirectory / "data/directory");
    std::filesystem::create_symlink("../data/it's $HOME  10% full/file", mDirectory / "data/link");
    mount((mDirectory / "data/file").c_str(), (mDirectory / "data/mounted file").c_str(), nullptr,
          MS_BIND, nullptr);

    // A row without a third value expects the same answer from both. Only the bind-mounted file
    // differs: find names the disk it lies on.
    const struct {
        const char* file;
        const char* mountPoint;
        // Found earlier.
        const char* firstPlace = mountPoint;
    } cases[] = {
        {"data/file", "data"},
        {"data/mounted file", "data/mounted file", "data"},
        {"data", "data"},
        {"data/directory", "data"},
        {"data/link", "data/it's $HOME  10% full"},
        {"data/it's $HOME  10% full/file", "data/it's $HOME  10% full"},
        {"data/missing", ""},
    };
    ZOL_MountPoints mountPoints;
    const auto expected = [&](const char* place) { return *place ? path(place) : ""; };
    for (const auto& [file, mountPoint, firstPlace] : cases) {
        EXPECT_EQ(ZOL_File::getMountPoint(path(file)), expected(mountPoint)) << file;
        EXPECT_EQ(mountPoints.find(path(file)), expected(firstPlace)) << file;
    }
    // The data disk cannot be unmounted while this mount is still on it, so it goes before the
    // disks are destroyed.
    umount(path("data/mounted file").data());
}

}  // namespace
