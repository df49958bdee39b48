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
        lchown((scratch / "link").c_str(), each.ownerOfLink, -1);
        lchown((scratch / "directory").c_str(), each.ownerOfDirectory, -1);
        errno = 0;
        const ZOL_Descriptor file = ZOL_openOutput((scratch / each.path).c_str(), 0);
        EXPECT_EQ(file.isValid() ? 0 : errno, each.error)
            << each.path << ' ' << each.ownerOfLink << ' ' << each.ownerOfDirectory;
    }
}

}  // namespace
