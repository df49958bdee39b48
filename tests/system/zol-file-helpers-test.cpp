/*
 * Exercises the static helpers of ZOL_File that work on names: existence, times, paths, copies,
 * links and locks. The fixture makes a new scratch directory the current one, so that tests can
 * use short relative names, and path() gives the full name where one is needed. Failures are
 * compared by message code and by the text they report.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-time.h"
#include "library/system/zol-file.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

// Tests that work on relative paths.
class FileHelpers : public testing::Test {
protected:
    void SetUp() override { std::filesystem::current_path(mDirectory.path()); }
    // The current directory belongs to the whole process. It is restored here, before the members
    // are destroyed and the scratch directory with them.
    void TearDown() override { std::filesystem::current_path(mStart); }

    ZOL_CString path(const std::string& name) const { return (mDirectory / name).c_str(); }

    // Initialised before SetUp runs, so it still holds the directory in which the tests were
    // started.
    const std::filesystem::path mStart = std::filesystem::current_path();
    const ScratchDirectory mDirectory;
};

TEST_F(FileHelpers, tellWhatExists) {
    writeFile("file", "");
    std::filesystem::create_symlink("nowhere", "dangling");
    // types holds the kinds for which exists must say yes, and 0 means none. TYPE_ANY shares a bit
    // with both kinds, so it is expected wherever either is. A path below a plain file and a
    // dangling link count as missing, not as errors.
    const struct {
        const char* path;
        int types;
    } cases[] = {
        {"file", ZOL_File::TYPE_FILE},
        {"/dev/null", ZOL_File::TYPE_FILE},
        {".", ZOL_File::TYPE_DIRECTORY},
        {"missing", 0},
        {"file/below", 0},
        {"dangling", 0},
    };
    for (const auto& [path, types] : cases)
        for (auto type : {ZOL_File::TYPE_FILE, ZOL_File::TYPE_DIRECTORY, ZOL_File::TYPE_ANY})
            EXPECT_EQ(ZOL_File::exists(path, type), (types & type) != 0) << path << " " << type;
    // A link to itself can be neither found nor ruled out, so this one is an error.
    std::filesystem::create_symlink("cycle", "cycle");
    EXPECT_TRUE(raises("PXL4008E", "cycle", [] { ZOL_File::exists("cycle", ZOL_File::TYPE_ANY); }));
}

TEST_F(FileHelpers, changeOneTimeOnly) {
    writeFile("file", "");
    // The first entry is the access time, the second the modification time. The odd nanoseconds
    // reveal a helper that rewrites the other time from whole seconds: 6 must survive
    // setAccessDate.
    const timespec times[] = {{1000, 5}, {2000, 6}};
    utimensat(AT_FDCWD, "file", times, 0);
    ZOL_File::setAccessDate("file", 3000);
    EXPECT_EQ(ZOL_File::getFileStat("file").st_mtim.tv_nsec, 6);
    ZOL_File::setModificationDate("file", 4000);
    EXPECT_EQ(ZOL_File::getLastAccessDate("file").seconds(), 3000);
    EXPECT_EQ(ZOL_File::getLastModificationDate("file").seconds(), 4000);

    writeFile("target", "");
    ZOL_File::transferFileAttributes("file", "target", 0640);
    // The flags include the file type, and the permissions are those of the argument.
    EXPECT_EQ(ZOL_File::getFileflags("target"), S_IFREG | 0640u);
    EXPECT_EQ(ZOL_File::getLastAccessDate("target").seconds(), 3000);
    EXPECT_EQ(ZOL_File::getLastModificationDate("target").seconds(), 4000);

    EXPECT_TRUE(raises("PXL4002E", "missing", [] { ZOL_File::touchFile("missing"); }));
    EXPECT_TRUE(raises("PXL4007E", "missing", [] { ZOL_File::setAccessDate("missing", 1); }));
}

TEST_F(FileHelpers, resolveRealPaths) {
    std::filesystem::create_directory("directory");
    std::filesystem::create_symlink("directory", "link");
    std::filesystem::create_symlink("nowhere", "directory/dangling");
    // With keepLast only the part before the last name is resolved: link/dangling becomes
    // directory/dangling, and link/new need not exist. Without it the last link is followed too,
    // so a dangling one fails below.
    const struct {
        const char* path;
        bool keepLast;
        const char* real;
    } cases[] = {
        {"link", false, "directory"},
        {"link/", true, "link"},
        {"link", true, "link"},
        {"link/dangling", true, "directory/dangling"},
        {"link/new", true, "directory/new"},
    };
    for (const auto& [name, keepLast, real] : cases) {
        EXPECT_EQ(ZOL_File::realpath(name, keepLast), path(real));
        // A full path must give the same result as the relative one.
        EXPECT_EQ(ZOL_File::realpath(path(name), keepLast), path(real));
    }
    EXPECT_TRUE(raises("PXL4014E", "link/dangling", [] { ZOL_File::realpath("link/dangling"); }));
    EXPECT_TRUE(raises("PXL4014E", "", [] { ZOL_File::realpath("", true); }));
}

TEST_F(FileHelpers, canonicalisePathsWithoutFollowingLinks) {
    std::filesystem::create_directories("a/b");
    writeFile("file", "");
    const std::string root = mDirectory.path();
    // Dots and slashes are worked out in the text, but a plain file may not be used as a
    // directory: file/../a gives an empty result. Two leading slashes stay, since POSIX lets them
    // have a meaning of their own, while three count as one. ".." at the root stays there, and a
    // relative path that cancels out becomes ".".
    const struct {
        std::string path;
        std::string canonical;
    } cases[] = {
        {root + "/a//b/./c/", root + "/a/b/c"},
        {root + "/a/b/../c", root + "/a/c"},
        {root + "/a/b/..", root + "/a"},
        {root + "/a/.", root + "/a"},
        {root + "/file/../a", ""},
        {root + "/file//a", ""},
        {root + "/file/./a", ""},
        {"//a", "//a"},
        {"///a", "/a"},
        {"/..", "/"},
        {"/tmp/..", "/"},
        {"/", "/"},
        {"a//b", "a/b"},
        {"a/..", "."},
        {"a/../file", "file"},
        {"./../..", "./../.."},
        {"a/../..", ".."},
        {"", "."},
    };
    for (const auto& [path, canonical] : cases)
        EXPECT_EQ(ZOL_File::trimmFileName(path.c_str()), canonical.c_str()) << path;
}

TEST_F(FileHelpers, copyWhateverTheNamesHold) {
    // Names that a shell would split, expand or run, and one that looks like an option. Each file
    // contains its own directory's name, so a mixed-up copy would show.
    const char* const names[] = {"a blank",    "it's",       "$(touch run)", "`touch run`",
                                 "line\nfeed", "-r",         "\"",           "*",
                                 "\\",         "; touch run"};
    for (const std::string name : names) {
        std::filesystem::create_directory(name);
        writeFile(path(name + "/file").data(), name);
        const std::string copy = name + " copy";
        ZOL_File::copy(name.c_str(), copy.c_str(), true);
        EXPECT_EQ(readFile(path(copy + "/file").data()), name);
    }
    // The commands in the names would have created this file in the current directory.
    EXPECT_FALSE(std::filesystem::exists("run"));
}

TEST_F(FileHelpers, copyOnlyWhatCanBeCopied) {
    writeFile("file", "text");
    EXPECT_TRUE(raises("PXL9200E", "", [] { ZOL_File::copy("missing", "copy", false); }));
    EXPECT_TRUE(raises("PXL9200E", "", [] { ZOL_File::copy("file", "missing/copy", false); }));
    // Both names now belong to one file. Opening the target for writing would empty the source
    // before it is read, so the copy must be refused with the text intact.
    std::filesystem::create_hard_link("file", "same");
    EXPECT_TRUE(raises("PXL4008E", "same", [] { ZOL_File::copyFile("file", "same"); }));
    EXPECT_EQ(readFile("file"), "text");

    // Compared in full, so a copy that ended after a first block would be noticed.
    const std::string large(100000, 'x');
    writeFile("file", large);
    ZOL_File::copyFile("file", "copy");
    EXPECT_EQ(readFile("copy"), large);
}

TEST_F(FileHelpers, moveLinkAndRemove) {
    writeFile("file", "text");
    // The blank, the slash and the line feed around the name are dropped, and the link is called
    // link.
    ZOL_File::createSymlink("file", " link/\n");
    EXPECT_EQ(ZOL_File::symLink("link"), "file");
    // A file that is no link gives null, not an error.
    EXPECT_TRUE(ZOL_File::symLink("file").isNull());
    ZOL_File::renameFile("file", "other");
    // The link dangles after the renaming; it is removed itself, and the file stays.
    ZOL_File::removeFile("link");
    EXPECT_EQ(readFile("other"), "text");

    EXPECT_TRUE(raises("PXL4001E", "file, new", [] { ZOL_File::renameFile("file", "new"); }));
    EXPECT_TRUE(raises("PXL4002E", "x, other", [] { ZOL_File::createSymlink("x", "other"); }));
    EXPECT_TRUE(raises("PXL4002E", "link", [] { ZOL_File::removeFile("link"); }));
}

TEST_F(FileHelpers, lockOutOtherProcesses) {
    // Record locks belong to a process, and a process never conflicts with its own, so a child has
    // to try. The zeroed structure covers the whole file, and F_SETLK fails at once instead of
    // waiting. _exit returns 1 if the lock was granted and keeps the child from running the
    // cleanup of the test program.
    const auto canOthersLock = [] {
        const pid_t child = fork();
        if (child == 0) {
            struct flock lock = {};
            lock.l_type = F_WRLCK;
            _exit(fcntl(open("lock", O_WRONLY), F_SETLK, &lock) == 0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        return WEXITSTATUS(status) == 1;
    };
    const int lock = ZOL_File::lockFile("lock");
    EXPECT_FALSE(canOthersLock());
    ZOL_File::unlockFile(lock);
    EXPECT_TRUE(canOthersLock());
    // Unlocking also closed the descriptor, so the caller must not use it again.
    EXPECT_EQ(fcntl(lock, F_GETFD), -1);
}

}  // namespace
