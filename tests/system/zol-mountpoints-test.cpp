#include "library/system/zol-mountpoints.h"

#include <gtest/gtest.h>

#include "library/system/zol-file.h"
#include "tests/environment.h"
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
    const SmallDisk blank(mDirectory / "data/it's $HOME  10% full", "1m");
    for (const char* file : {"data/file", "data/mounted file", "data/it's $HOME  10% full/file"})
        writeFile(mDirectory / file, "");
    std::filesystem::create_directory(mDirectory / "data/directory");
    std::filesystem::create_symlink("../data/it's $HOME  10% full/file", mDirectory / "data/link");
    mount((mDirectory / "data/file").c_str(), (mDirectory / "data/mounted file").c_str(), nullptr,
          MS_BIND, nullptr);

    const struct {
        const char* file;
        const char* mountPoint;
    } cases[] = {
        {"data/file", "data"},
        {"data/mounted file", "data/mounted file"},
        {"data", "data"},
        {"data/directory", "data"},
        {"data/link", "data/it's $HOME  10% full"},
        {"data/it's $HOME  10% full/file", "data/it's $HOME  10% full"},
        {"data/missing", ""},
    };
    ZOL_MountPoints mountPoints;
    for (const auto& [file, mountPoint] : cases) {
        const ZOL_CString expected = *mountPoint ? path(mountPoint) : "";
        EXPECT_EQ(ZOL_File::getMountPoint(path(file)), expected) << file;
        EXPECT_EQ(mountPoints.find(path(file)), expected) << file;
    }
    umount(path("data/mounted file").data());
}

// Stands in front of the real df and counts its runs.
TEST_F(MountPoints, askDfOncePerFileSystem) {
    writeFile(mDirectory / "df",
              "#!/bin/sh\necho >>'" + (mDirectory / "runs") + "'\nexec /bin/df \"$@\"\n");
    std::filesystem::permissions(mDirectory / "df", std::filesystem::perms::owner_all);
    const Environment environment{{"PATH", mDirectory.path().c_str()}};

    ZOL_MountPoints mountPoints;
    const ZOL_CString expected = ZOL_File::getMountPoint(mDirectory.path().c_str());
    std::filesystem::remove(mDirectory / "runs");
    for (const std::string directory : {"one", "two"}) {
        std::filesystem::create_directory(mDirectory / directory);
        for (int i = 0; i < 100; ++i) {
            const std::string file = directory + "/" + std::to_string(i);
            writeFile(mDirectory / file, "");
            EXPECT_EQ(mountPoints.find(path(file)), expected);
        }
        EXPECT_EQ(mountPoints.find(path(directory)), expected);
    }
    EXPECT_EQ(readFile(mDirectory / "runs"), "\n");
}

TEST_F(MountPoints, areDirectoriesWithoutDf) {
    writeFile(mDirectory / "file", "");
    const Environment environment{{"PATH", "/nowhere"}};
    const ZOL_CString expected = mDirectory.path().c_str();
    EXPECT_EQ(ZOL_File::getMountPoint(path("file")), expected);
    EXPECT_EQ(ZOL_MountPoints().find(path("file")), expected);
}

}  // namespace
