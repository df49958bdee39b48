/*
 * Checks splitting, normalizing and completing paths as pure text, apart from the working
 * directory that some relative paths are resolved against.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "library/system/zol-system.h"
#include "tests/scratch.h"
#include "tests/working-directory.h"

namespace {

TEST(SystemPaths, areSplitAtTheirLastSlash) {
    const struct {
        const char* path;
        const char* directory;
        const char* name;
    } cases[] = {
        {"/a/b/c", "/a/b", "c"}, {"/a/b/", "/a", "b/"}, {"/a", "/", "/a"}, {"/", "/", "/"},
        {"a/b", "a", "b"},       {"a", "a", "a"},       {"", "", ""},
    };
    // A trailing slash stays with the name, a name directly below the root keeps its slash, and a
    // path without a slash is both directory and name.
    for (const auto& c : cases) {
        EXPECT_EQ(ZOL_System::dirname(c.path), c.directory) << c.path;
        EXPECT_EQ(ZOL_System::basename(c.path, ""), c.name) << c.path;
    }
}

TEST(SystemPaths, loseTheirSuffixWhateverItsCase) {
    EXPECT_EQ(ZOL_System::basename("/usr/lib/x.so", ".so"), "x");
    // The name ends where the suffix starts, even with more text behind it. Below, the ".d" of the
    // directory is not touched.
    EXPECT_EQ(ZOL_System::basename("/d/x.TAR.gz", ".tar"), "x");
    EXPECT_EQ(ZOL_System::basename("/x.d/name", ".d"), "name");
}

TEST(SystemPaths, areNormalized) {
    // Only a leading "./" or "../" brings in the working directory, so "../x" becomes "/x". Other
    // relative paths stay relative and lose each ".." that leads above their start.
    const WorkingDirectory directory("/proc");
    const struct {
        const char* path;
        const char* normalized;
    } cases[] = {
        {"/a//b/./c/../d/", "/a/b/d"},
        {"/a/../../b", "/b"},
        {"/..", "/"},
        {"a/b/../c", "a/c"},
        {"a/../..", ""},
        {"a/../../b", "b"},
        {"./x", "/proc/x"},
        {"../x", "/x"},
        {"", ""},
        {"/\303\244/..b/.c", "/\303\244/..b/.c"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ZOL_System::normalizeFileName(c.path), c.normalized) << c.path;
}

TEST(SystemPaths, areMadeAbsolute) {
    EXPECT_EQ(ZOL_System::getFullPathName("x", "/tmp/"), "/tmp/x");
    // An absolute path ignores the directory given.
    EXPECT_EQ(ZOL_System::getFullPathName("/y/../z", "/tmp"), "/z");
    EXPECT_EQ(ZOL_System::getFullPathName("", "/tmp"), "");
    EXPECT_EQ(ZOL_System::getFullPathName(L"\x20AC/x", L"/tmp"), L"/tmp/\x20AC/x");
    const WorkingDirectory directory("/proc");
    EXPECT_EQ(ZOL_System::getFullPathName("x/.."), "/proc");
}

TEST(SystemPaths, stayAbsoluteInARemovedDirectory) {
    ScratchDirectory scratch;
    const WorkingDirectory directory(scratch.path());
    // The process now stands in a directory without a path, and the root takes its place.
    std::filesystem::remove(scratch.path());
    EXPECT_EQ(ZOL_System::getFullPathName("x"), "/x");
}

}  // namespace
