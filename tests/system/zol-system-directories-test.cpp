/*
 * Checks creating, checking and removing directories inside a scratch directory, with awkward
 * names, links and files in the way. Creation is judged by the mode and owner of the result,
 * removal by what is left beside the tree. Expectations about owners apply only to root, and the
 * test on the root directory runs in a child process.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

class SystemDirectories : public testing::Test {
protected:
    ZOL_CString path(const std::string& name) const { return (mDirectory / name).c_str(); }
    unsigned int modeOf(const std::string& name) const {
        // Drops the file type and keeps the permission, set-id and sticky bits.
        return ZOL_File::getFileflags(path(name)) & 07777;
    }

    const ScratchDirectory mDirectory;
};

void makeDirectories(const ZOL_CString& path) {
    // Only root can give a directory to another owner, so the third argument depends on the
    // effective uid.
    ZOL_System::makeDirHier(path, true, geteuid() == 0, 0750, 1500, 1600);
}

TEST_F(SystemDirectories, endTheCreationMask) {
    // The first directory still feels this mask: 01777 without 022 is 01755. The call leaves the
    // mask at 0, so the second gets the full 01777, and umask returns that 0 below.
    const mode_t before = umask(022);
    EXPECT_EQ(ZOL_System::makeDirUnix(path("first")), 0);
    EXPECT_EQ(ZOL_System::makeDirUnix(path("second")), 0);
    EXPECT_EQ(umask(before), 0u);
    EXPECT_EQ(modeOf("first"), 01755u);
    EXPECT_EQ(modeOf("second"), 01777u);

    // A directory that exists counts as success, but a missing parent is not created and errno
    // tells so.
    EXPECT_EQ(ZOL_System::makeDirUnix(path("first")), 0);
    EXPECT_EQ(ZOL_System::makeDirUnix(path("missing/third")), -1);
    EXPECT_EQ(errno, ENOENT);
}

TEST_F(SystemDirectories, areCreatedWithTheirParents) {
    std::filesystem::create_directory(mDirectory / "there");
    // 0700 differs from the 0750 asked for, which shows that existing directories keep their mode.
    std::filesystem::permissions(mDirectory / "there", std::filesystem::perms::owner_all);
    std::filesystem::create_directory_symlink("there", mDirectory / "link");
    makeDirectories(path("link//a b/c/"));
    EXPECT_EQ(modeOf("there"), 0700u);
    EXPECT_EQ(modeOf("there/a b"), 0750u);
    EXPECT_EQ(modeOf("there/a b/c"), 0750u);
    if (geteuid() == 0) {
        EXPECT_EQ(ZOL_File::getUserid(path("there")), 0u);
        EXPECT_EQ(ZOL_File::getUserid(path("there/a b")), 1500u);
        EXPECT_EQ(ZOL_File::getGroupid(path("there/a b/c")), 1600u);
    }
}

TEST_F(SystemDirectories, areNotCreatedInPlaceOfSomethingElse) {
    writeFile(mDirectory / "file", "text");
    std::filesystem::create_symlink("nowhere", mDirectory / "dangling");
    // Kept to show that a refused call has not changed the mode of the file in its way.
    const unsigned int mode = modeOf("file");
    for (const char* name : {"file", "file/below", "dangling"})
        EXPECT_TRUE(raises("PXL8715E", path(name).data(), [&] { makeDirectories(path(name)); }));
    EXPECT_EQ(modeOf("file"), mode);
    EXPECT_FALSE(std::filesystem::exists(mDirectory / "nowhere"));
    EXPECT_TRUE(raises("PXL9206E", "absolute path", [] { makeDirectories("a/b"); }));
}

TEST_F(SystemDirectories, areRemovedWithAllTheyHold) {
    std::filesystem::create_directories(mDirectory / "outside/kept");
    // A line feed, a leading dash and a dollar sign would each go wrong in a carelessly built
    // shell command.
    std::filesystem::create_directories(mDirectory / "tree/a\nb/-r/$HOME");
    writeFile(mDirectory / "tree/a\nb/it's", "");
    // Removal must delete this link without following it, or "kept" would be lost.
    std::filesystem::create_directory_symlink("../outside", mDirectory / "tree/link");
    std::filesystem::create_directory_symlink("tree", mDirectory / "link to tree");

    // A link goes as a link.
    ZOL_System::rmDirHier(path("link to tree"));
    EXPECT_FALSE(ZOL_File::exists(path("link to tree"), ZOL_File::TYPE_ANY));
    EXPECT_TRUE(ZOL_System::doesDirExist(path("tree/a\nb")));

    // Blank space around the path raises nothing, and neither does a path that is not there.
    ZOL_System::rmDirHier(" " + path("tree") + "\n");
    ZOL_System::rmDirHier(path("tree"));
    EXPECT_FALSE(ZOL_System::doesDirExist(path("tree")));
    EXPECT_TRUE(ZOL_System::doesDirExist(path("outside/kept")));

    std::filesystem::create_directory(mDirectory / "outside ");
    // The trailing blank belongs to the name: trimming it would remove "outside" instead.
    ZOL_System::rmDirHier(path("outside "));
    EXPECT_TRUE(ZOL_System::doesDirExist(path("outside")));
    EXPECT_FALSE(ZOL_System::doesDirExist(path("outside ")));
}

// In a root directory of its own, for the day when it fails.
TEST_F(SystemDirectories, doNotIncludeTheRoot) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    writeFile(mDirectory / "file", "");
    const auto refusesRoot = [&] {
        // Makes the scratch directory the root, so "." is the root too. Exit code 2 means that
        // this failed, 1 that some spelling was not refused.
        if (chroot(mDirectory.path().c_str()) != 0 || chdir("/") != 0)
            _exit(2);
        for (const char* root : {"/", "//", "/.", " /\n", "."})
            if (!raises("PXL9211E", "I will not delete /", [&] { ZOL_System::rmDirHier(root); }))
                _exit(1);
        _exit(0);
    };
    EXPECT_EXIT(refusesRoot(), testing::ExitedWithCode(0), "");
    EXPECT_TRUE(std::filesystem::exists(mDirectory / "file"));
}

}  // namespace
