// Files, directories and links.
#include "unx/psfile.h"

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

#include "cu/linked-list.h"
#include "cu/rc.h"
#include "tests/common/trace.h"
#include "tests/environment.h"
#include "tests/scratch.h"
#include "ut/trace-classes.h"

namespace {

// Gives each test a scratch directory of its own; make() also creates the directories in front of
// the name.
class PsFile : public testing::Test {
protected:
    std::string path(const std::string& name) const { return directory / name; }
    std::string make(const std::string& name, const std::string& text = "") const {
        const std::string file = path(name);
        std::filesystem::create_directories(std::filesystem::path(file).parent_path());
        writeFile(file, text);
        return file;
    }

    const ScratchDirectory directory;
};

// The names of a listing, relative to its directory, sorted; "/" ends those of directories.
std::vector<std::string> namesOf(LinkedList_t* list, const std::string& directory) {
    std::vector<std::string> names;
    // Starting with a null node yields the first item, and a null result ends the loop.
    for (llNode_t* node = nullptr; (node = list->llGetNextItem(list, node));) {
        const auto* const entry = static_cast<const psEnumEntry*>(list->llGetData(list, node));
        names.push_back(std::string(entry->path).substr(directory.size() + 1) +
                        (entry->isFile ? "" : "/"));
    }
    std::sort(names.begin(), names.end());
    // The list is used up here, so callers must not touch it afterwards.
    delete_LinkedList(list);
    return names;
}

TEST_F(PsFile, listsADirectory) {
    using Names = std::vector<std::string>;
    make("a.log");
    make("b.txt");
    make("sub/c.LOG");
    make("sub/deep/d.log");
    // This link leads back to the directory above it. Following it would never end, so it is
    // listed as a directory but not entered.
    std::filesystem::create_symlink("..", path("sub/up"));
    std::filesystem::create_symlink("nowhere", path("dangling"));
    // Names are compared without regard to case, as c.LOG shows. A link to nothing counts as a
    // file.
    const struct {
        const char* pattern;
        int recurse;
        unsigned int types;
        Names expected;
    } cases[] = {
        {"*.log", 1, PS_FILES, {"a.log", "sub/c.LOG", "sub/deep/d.log"}},
        {"*", 0, PS_DIRECTORIES, {"sub/"}},
        {"?.*", 0, PS_FILES | PS_DIRECTORIES, {"a.log", "b.txt"}},
        {"*", 1, PS_DIRECTORIES, {"sub/", "sub/deep/", "sub/up/"}},
        {"d*", 0, PS_FILES, {"dangling"}},
    };
    for (const auto& each : cases) {
        LinkedList_t* list = nullptr;
        EXPECT_EQ(psFileEnumEntries(directory.path().c_str(), each.pattern, each.recurse, &list,
                                    each.types, nullptr, nullptr),
                  0);
        EXPECT_EQ(namesOf(list, directory.path()), each.expected);
    }

    // The old way compares the end of the name and knows no directories.
    TEST_UNIX_OLD_PSFILEENUMENTRIES.set = 1;
    LinkedList_t* list = nullptr;
    EXPECT_EQ(psFileEnumEntries(directory.path().c_str(), "*b", 0, &list, 0, nullptr, nullptr), 0);
    // A list that already exists is refused and keeps its content, so callers must start with a
    // null pointer.
    EXPECT_EQ(psFileEnumEntries(directory.path().c_str(), "*b", 0, &list, 0, nullptr, nullptr),
              RC_INVALID_PARM);
    // The directory appears without a slash because its entry is marked as a file.
    EXPECT_EQ(namesOf(list, directory.path()), Names{"sub"});
    TEST_UNIX_OLD_PSFILEENUMENTRIES.set = 0;

    list = nullptr;
    // Even this failure leaves an empty list behind, which has to be deleted.
    EXPECT_EQ(psFileEnumEntriesEx(path("none").c_str(), "*", 0, &list, PS_FILES), RC_INVALID_PARM);
    EXPECT_EQ(namesOf(list, directory.path()), Names{});
}

TEST_F(PsFile, removesATreeButNothingBehindALink) {
    const std::string outside = make("outside/precious", "data");
    make("tree/one/two/file");
    std::filesystem::create_directory_symlink(path("outside"), path("tree/link"));
    std::filesystem::create_directory_symlink(path("outside"), path("top"));
    // None of these is a directory to remove, and that counts as success. With the slash at its
    // end, "top/" would lead the system calls through the link to the directory outside, which
    // must stay.
    for (const std::string& name :
         {path("none"), outside, path("top"), path("top/"), std::string()})
        EXPECT_EQ(psFileRemoveDirEx(name.c_str()), 0);
    // The link within the tree goes, but not what it points to.
    EXPECT_EQ(psFileRemoveDirEx(path("tree").c_str()), 0);
    EXPECT_FALSE(std::filesystem::exists(path("tree")));
    EXPECT_EQ(readFile(outside), "data");
    EXPECT_TRUE(std::filesystem::is_symlink(path("top")));
}

TEST_F(PsFile, tellsWhenATreeCannotBeRemoved) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    make("tree/file");
    // Without permissions the user cannot even reach the tree. With all of them the tree is
    // reached, but it belongs to root, so the file in it cannot be deleted.
    for (const auto readable : {std::filesystem::perms::none, std::filesystem::perms::all}) {
        std::filesystem::permissions(directory.path(), readable);
        EXPECT_EQ(seteuid(65534), 0);
        EXPECT_EQ(psFileRemoveDirEx(path("tree").c_str()), RC_ACCESS_DENIED);
        // Only the effective user was changed, so root can be taken back. The next change of
        // permissions depends on it.
        EXPECT_EQ(seteuid(0), 0);
    }
}

TEST_F(PsFile, createsDirectories) {
    const std::string file = make("file");
    EXPECT_EQ(psFileCreateDir(path("new").c_str()), 0);
    // A directory that exists already is no error.
    EXPECT_EQ(psFileCreateDir(path("new").c_str()), 0);
    // Only the last directory of the path is created, so its parent must exist.
    EXPECT_EQ(psFileCreateDir(path("none/new").c_str()), RC_NOT_FOUND);
    EXPECT_EQ(psFileCreateDir(file.c_str()), RC_ACCESS_DENIED);
    // Here 1 means success. The last part is taken for a file name, and only the directories in
    // front of it are made.
    EXPECT_EQ(psMakePath(path("one/two/name").c_str()), 1);
    EXPECT_TRUE(std::filesystem::is_directory(path("one/two")));
    EXPECT_FALSE(std::filesystem::exists(path("one/two/name")));
    EXPECT_EQ(psMakePath("name"), 1);
    // A file stands where a directory would be needed.
    EXPECT_EQ(psMakePath((file + "/name").c_str()), 0);
}

TEST_F(PsFile, deletesLinksOnly) {
    const std::string file = make("file", "data");
    const std::string link = path("link");
    std::filesystem::create_symlink(file, link);
    char target[4097];
    EXPECT_EQ(psIsFileSymLink(link.c_str(), target), 0);
    EXPECT_EQ(target, file);
    EXPECT_EQ(psDeleteSymLink(link.c_str()), 0);
    // A missing name and an ordinary file give the same answer, and the file must survive the
    // attempt. The target may be null when only the kind of file matters.
    for (const std::string& name : {link, file}) {
        EXPECT_EQ(psIsFileSymLink(name.c_str(), nullptr), RC_NOT_FOUND);
        EXPECT_EQ(psDeleteSymLink(name.c_str()), RC_NOT_FOUND);
    }
    EXPECT_EQ(readFile(file), "data");
    EXPECT_EQ(psFileRemove(file.c_str()), 0);
    EXPECT_EQ(psFileRemove(file.c_str()), RC_NOT_FOUND);
}

TEST_F(PsFile, copiesEveryByteOrFails) {
    const std::string from = path("from");
    const std::string to = path("to");
    // An empty file, a round size and one that leaves a rest after the last full block. The zero
    // in the middle shows that the copy goes by length and not by the end of a string.
    for (const std::size_t size : {0u, 4096u, 70001u}) {
        std::string text(size, 'x');
        if (size > 0)
            text[size / 2] = '\0';
        writeFile(from, text);
        // The old target is longer than each source, so anything that is not cut off would show
        // up.
        writeFile(to, std::string(100000, 'o'));
        EXPECT_EQ(pkCopyFile(from.c_str(), to.c_str()), 1);
        EXPECT_EQ(readFile(to), text);
        // A chunk of 0 must work too, as must one that is larger than the file.
        for (const unsigned int chunk : {0u, 4096u, 1000000u}) {
            writeFile(to, "old");
            EXPECT_EQ(pkBinCopyFile(from.c_str(), to.c_str(), chunk), 0);
            EXPECT_EQ(readFile(to), text);
        }
    }
    // A short text reaches the disk only when the copy is closed.
    for (const std::string& source : {from, make("short", "data")}) {
        // Writing to this device fails as on a full disk. The two functions report it differently:
        // 0 is failure for the first and success for the second.
        EXPECT_EQ(pkCopyFile(source.c_str(), "/dev/full"), 0);
        EXPECT_EQ(pkBinCopyFile(source.c_str(), "/dev/full", 100), RC_WRITE_ERROR);
    }
    EXPECT_EQ(pkBinCopyFile(path("none").c_str(), to.c_str(), 100), RC_COPY_NOT_OPENED);
    // Opening the target would empty the source, so a copy onto itself must be refused before
    // that. The file keeps the 70001 bytes of the last round.
    EXPECT_EQ(pkCopyFile(from.c_str(), from.c_str()), 0);
    EXPECT_EQ(readFile(from).size(), 70001);
}

// Cut to what fits, the name would be that of another file.
TEST_F(PsFile, refusesWideNamesThatAreTooLong) {
    const Environment locale{{"LC_ALL", "C"}};
    const std::string name = path(std::string(250, 'n'));
    // This is the first 255 characters of the long name. Had the rename cut the name, it would
    // have moved this file without notice.
    const std::string cut = make(std::string(255 - directory.path().size() - 1, 'n'), "other");
    EXPECT_EQ(cut.size(), 255);
    writeFile(name, "data");
    const auto wide = [](const std::string& text) {
        // Widens byte by byte, which is enough for the plain ASCII names used here.
        return std::wstring(text.begin(), text.end());
    };
    EXPECT_EQ(pkRename(wide(name).c_str(), wide(path("new")).c_str()), -1);
    EXPECT_EQ(readFile(cut), "other");
    EXPECT_EQ(pkRename(wide(cut).c_str(), wide(path("new")).c_str()), 0);
    // Copying has a higher limit than renaming, so the same long name works here.
    EXPECT_EQ(pkBinCopyFile(wide(name).c_str(), wide(path("copy")).c_str(), 100), 0);
    EXPECT_EQ(readFile(path("copy")), "data");
    // Repeated slashes do not change which file is meant, so only the length can be the reason for
    // the failure.
    EXPECT_EQ(pkBinCopyFile(wide(std::string(1300, '/') + name).c_str(), L"copy", 100),
              RC_COPY_NOT_OPENED);
    // The C locale has no bytes for this character, so there is no name to open.
    EXPECT_EQ(pkFopen(L"\u4E00", "w"), nullptr);
}

TEST_F(PsFile, readsAndWritesThroughDescriptors) {
    const std::string name = path("file");
    int rc = -1;
    // O_EXCL makes the call fail if the file exists, so the descriptor belongs to a new and empty
    // file.
    const int file = psFileOpen(name.c_str(), O_RDWR, 0, O_CREAT | O_EXCL, 0, 0600, &rc);
    ASSERT_GE(file, 0);
    EXPECT_EQ(psFileWrite(file, "12345", 5, &rc), 5u);
    EXPECT_EQ(rc, 0);
    char text[10] = "";
    // Writing left the position at the end. From offset 1 only four bytes remain, and such a short
    // read is no error. The zeros in text end the string.
    EXPECT_EQ(lseek(file, 1, SEEK_SET), 1);
    EXPECT_EQ(psFileRead(file, text, sizeof text, &rc), 4u);
    EXPECT_STREQ(text, "2345");
    std::uint64_t size = 0;
    EXPECT_EQ(psFileGetFileSize(name.c_str(), &size), 0);
    EXPECT_EQ(size, 5u);

    // Only another process can be in the way.
    EXPECT_EQ(psFileLock(file, F_SETLK, F_WRLCK, 0, SEEK_SET, 3), 0);
    const pid_t child = fork();
    // A child does not inherit record locks, so it sees its parent's. Byte 1 is held and yields
    // the parent's process number; byte 3 lies behind the lock and yields 0.
    if (child == 0) {
        const bool asExpected = psFileLockTest(file, F_RDLCK, 1, SEEK_SET, 1) == getppid() &&
                                psFileLockTest(file, F_RDLCK, 3, SEEK_SET, 1) == 0;
        // Leaves at once, so the child neither runs the rest of the tests nor the parent's
        // cleanup.
        _exit(asExpected ? 0 : 1);
    }
    int status = -1;
    // The wait must come before the file is closed, since closing it would release the lock that
    // the child looks for.
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(psFileClose(file), 0);
    EXPECT_EQ(psFileRead(file, text, sizeof text, &rc), 0u);
    EXPECT_EQ(rc, RC_NOT_FOUND);
    EXPECT_EQ(psFileLockTest(file, F_RDLCK, 1, SEEK_SET, 1), -1);
}

TEST_F(PsFile, completesANameWithTheCurrentDirectory) {
    // The current directory belongs to the whole process and must be set back before the scratch
    // directory goes.
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::create_directory(path("real"));
    std::filesystem::create_directory_symlink("real", path("alias"));
    std::filesystem::current_path(path("real"));
    const std::string alias = path("alias");
    const std::string elsewhere = directory.path();
    // PWD is believed only if it is an absolute path to the current directory. The alias is, and
    // it is kept unresolved; the second row names another directory, and "." is relative, so both
    // give way to the real path.
    const struct {
        const char* pwd;
        std::string expected;
    } cases[] = {{alias.c_str(), alias + "/name"},
                 {elsewhere.c_str(), path("real/name")},
                 {".", path("real/name")},
                 {nullptr, path("real/name")}};
    for (const auto& each : cases) {
        const Environment environment{{"PWD", each.pwd}};
        char out[5000] = "";
        EXPECT_EQ(psBuildCurrentPath(out, "  name"), 0);
        // The blanks in front of the name are dropped.
        EXPECT_EQ(out, each.expected);
        psBuildCurrentPath(out, "other/name");
        EXPECT_EQ(out, each.expected);
    }
    std::filesystem::current_path(before);
}

TEST_F(PsFile, findsFreeNamesForTemporaryFiles) {
    char one[L_tmpnam];
    char other[L_tmpnam];
    EXPECT_EQ(psFileTempName(one), 0);
    EXPECT_EQ(psGetAccessibleTempName("/", "x", other), 0);
    EXPECT_STRNE(one, other);
    // Only a name is made up; the file is not created.
    EXPECT_EQ(psFileExists(one), 0);
    EXPECT_EQ(psFileTempName(nullptr), -1);
}

TEST(WideFormat, marksItsWideArguments) {
    // Bit 0 of the mask belongs to the first conversion, bit 1 to the second. %% counts as one, so
    // the c in "100%% of %c" needs mask 2. A set bit changes only s and c, which is why %d stays
    // as it is under mask 7, and a lone percent sign at the end is copied.
    const struct {
        unsigned int mask;
        const wchar_t* format;
        const wchar_t* expected;
    } cases[] = {
        {1, L"%s and %-5s.", L"%ls and %-5s."},   {3, L"%s and %-5s.", L"%ls and %-5ls."},
        {2, L"100%% of %c", L"100%% of %lc"},     {1, L"100%% of %c", L"100%% of %c"},
        {7, L"%d %s and 5 %", L"%d %ls and 5 %"}, {1, L"", L""},
    };
    for (const auto& each : cases) {
        wchar_t* const text = scanstr(each.mask, each.format);
        EXPECT_STREQ(text, each.expected);
        // The result is a new text from the heap, even for an empty format.
        std::free(text);
    }
}

}  // namespace
