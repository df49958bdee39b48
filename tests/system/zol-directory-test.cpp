/*
 * Checks two helpers for work that root does where others have rights: ZOL_openOutput opens a file
 * for writing and follows links only under conditions, and ZOL_isRootsOwn judges an open
 * directory. Both tests go through a table and build a new scratch directory for each case, with
 * owners that only root can set.
 */
#include "library/system/zol-directory.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cerrno>

#include "tests/scratch.h"

namespace {

constexpr uid_t OWNER = 1500;
constexpr uid_t OTHER = 1600;

// Where root writes when the path goes over a link.
TEST(Directory, isReachedOverNoLinkThatLeadsRootAstray) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // A link of root is followed to a directory of any owner tried here. A link of OWNER is
    // followed only to a directory of OWNER; one of root or OTHER gives EPERM. second leads to
    // link, and the rule still applies to that inner link. A link as the last name gives ELOOP,
    // and a pipe without a reader gives ENXIO instead of waiting for one.
    const struct {
        const char* path;
        uid_t ownerOfLink;
        uid_t ownerOfDirectory;
        int error;
    } cases[] = {
        {"link/file", 0, 0, 0},
        {"link/file", 0, OWNER, 0},
        {"link/file", OWNER, OWNER, 0},
        {"link/file", OWNER, 0, EPERM},
        {"link/file", OWNER, OTHER, EPERM},
        {"second/file", OWNER, OWNER, 0},
        {"second/file", OWNER, 0, EPERM},
        {"loop/file", 0, 0, ELOOP},
        {"missing/file", 0, 0, ENOENT},
        {"directory/file/file", 0, 0, ENOTDIR},
        {"link", 0, 0, ELOOP},
        {"pipe", 0, 0, ENXIO},
    };
    for (const auto& each : cases) {
        const ScratchDirectory scratch;
        std::filesystem::create_directory(scratch / "directory");
        writeFile(scratch / "directory/file", "");
        std::filesystem::create_symlink(
            "../" + std::filesystem::path(scratch.path()).filename().string() + "/directory",
            scratch / "link");
        std::filesystem::create_symlink(scratch / "link", scratch / "second");
        std::filesystem::create_symlink("loop", scratch / "loop");
        mkfifo((scratch / "pipe").c_str(), 0600);
        // lchown changes the link itself, where chown would go through to the directory; -1 keeps
        // the group.
        lchown((scratch / "link").c_str(), each.ownerOfLink, -1);
        lchown((scratch / "directory").c_str(), each.ownerOfDirectory, -1);
        errno = 0;
        const ZOL_Descriptor file = ZOL_openOutput((scratch / each.path).c_str(), 0);
        EXPECT_EQ(file.isValid() ? 0 : errno, each.error)
            << each.path << ' ' << each.ownerOfLink << ' ' << each.ownerOfDirectory;
    }
}

// Others could put there what a set-uid program takes for its own.
TEST(Directory, isRootsOwnWhenNobodyElseCanChangeIt) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // Write permission for the group matters only when the group is not root's: 0775 passes with
    // group 0 and fails with OWNER. Another owner fails even with 0755, because an owner can
    // change the mode.
    const struct {
        uid_t owner;
        gid_t group;
        mode_t mode;
        bool isRootsOwn;
    } cases[] = {
        {0, 0, 0775, true},  {0, OWNER, 0755, true},  {0, OWNER, 0775, false},
        {0, 0, 0757, false}, {OWNER, 0, 0755, false},
    };
    for (const auto& each : cases) {
        const ScratchDirectory scratch;
        EXPECT_EQ(chown(scratch.path().c_str(), each.owner, each.group), 0);
        chmod(scratch.path().c_str(), each.mode);
        const ZOL_Descriptor directory(open(scratch.path().c_str(), O_PATH));
        EXPECT_EQ(ZOL_isRootsOwn(directory), each.isRootsOwn)
            << each.owner << ' ' << each.group << ' ' << std::oct << each.mode;
    }
}

}  // namespace
