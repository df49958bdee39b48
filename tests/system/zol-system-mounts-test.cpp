/*
 * Checks how mounts are found and their free space is told, on a small disk that is mounted anew
 * for each test. It needs root and is skipped without it.
 */
#include <gtest/gtest.h>

#include <clocale>
#include <optional>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-system.h"
#include "sample/private-host.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

// Works on a disk of 4 MiB, mounted below a directory with a blank in its name.
class SystemMounts : public testing::Test {
protected:
    static void SetUpTestSuite() { enterPrivateHost(""); }
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        // Fixes the decimal point in the message with "4096.0 KB".
        std::setlocale(LC_ALL, "C");
        mDisk.emplace(mMountPoint, "4m");
    }

    ScratchDirectory mScratch;
    const std::string mMountPoint = mScratch / "my data";
    const std::string mFile = mMountPoint + "/file";
    // Filled only after the check for root. As the last member it is destroyed first, before the
    // scratch directory that holds its mount point.
    std::optional<SmallDisk> mDisk;
};

TEST_F(SystemMounts, areFound) {
    EXPECT_TRUE(ZOL_System::isFileSystemMountedAtPath(mMountPoint.c_str()));
    // The path must equal the mount point exactly, so a trailing slash does not match.
    EXPECT_FALSE(ZOL_System::isFileSystemMountedAtPath((mMountPoint + "/").c_str()));
    EXPECT_FALSE(ZOL_System::isFileSystemMountedAtPath(mScratch.path().c_str()));

    writeFile(mFile, "");
    ZOL_CString device;
    ZOL_CString mountPoint;
    ZOL_System::getDeviceAndMountFromPath(mFile.c_str(), device, mountPoint);
    EXPECT_EQ(device, "small");
    EXPECT_EQ(mountPoint, mMountPoint.c_str());
    EXPECT_THROW(ZOL_System::getDeviceAndMountFromPath((mFile + "s").c_str(), device, mountPoint),
                 ZOL_ErrnoException);
}

TEST_F(SystemMounts, tellTheirSpace) {
    const ZOL_CString path = mMountPoint.c_str();
    constexpr long SIZE = 4 << 20;
    EXPECT_EQ(ZOL_System::getFilesystemFreeSpace(path), SIZE);
    // The minimum counts in units of 1 MiB, and exactly 4 free are enough for 4.
    ZOL_System::checkMinimumFilesystemFreeSpace(path, 4);

    // A single byte takes a whole block, after which the same minimum is missed.
    writeFile(mFile, "x");
    const long block = ZOL_System::getFilesystemUsedSpace(path);
    EXPECT_GT(block, 0);
    EXPECT_EQ(ZOL_System::getFilesystemFreeSpaceNonPriviledged(path), SIZE - block);
    EXPECT_TRUE(raises("PXL0328E", "4096.0 KB",
                       [&] { ZOL_System::checkMinimumFilesystemFreeSpace(path, 4); }));
    // Error 2 is ENOENT, as no "files" exists.
    EXPECT_TRUE(raises("PXL0327E", "error 2",
                       [&] { ZOL_System::getFilesystemFreeSpace((mFile + "s").c_str()); }));
}

}  // namespace
