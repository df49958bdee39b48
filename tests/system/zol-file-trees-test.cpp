/*
 * Checks how ZOL_File lists a directory tree and changes its owners, above all what happens at
 * links. The fixture builds the tree sketched below, with one link that leads out of it and one
 * that leads to itself. expand() and relative() turn the lists and maps of the library into sets
 * of names below the scratch directory, so that order does not matter. In the last test, Intruder
 * changes the tree while it is being removed or given away, to show that the work stays inside.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <functional>
#include <set>
#include <streambuf>

#include "library/base/zol-defaulttrace.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"
#include "sample/private-host.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

using Names = std::set<std::string>;

//     outside/file   tree/file   tree/directory/file   tree/link -> ../outside   tree/cycle ->
//     cycle
class FileTrees : public testing::Test {
protected:
    void SetUp() override {
        for (const char* name : {"outside", "tree/directory"})
            std::filesystem::create_directories(mDirectory / name);
        for (const char* name : {"outside/file", "tree/file", "tree/directory/file"})
            writeFile(mDirectory / name, "");
        std::filesystem::create_symlink("../outside", mDirectory / "tree/link");
        std::filesystem::create_symlink("cycle", mDirectory / "tree/cycle");
    }

    ZOL_CString path(const std::string& name) const { return (mDirectory / name).c_str(); }

    std::string relative(const ZOL_CString& path) const {
        // Works on the text alone, so a link keeps its own name and is not replaced by its target.
        return std::filesystem::path(path.data()).lexically_relative(mDirectory.path());
    }

    Names relative(const ZOL_List<ZOL_CString>& list) const {
        Names names;
        ZOL_UnsafeCollectionIterator<ZOL_CString> path(list);
        while (path())
            names.insert(relative(path.key()));
        return names;
    }

    struct Found {
        Names objects, directories, links;
    };
    // type is an int because combining the enumerators with | gives one; it is converted back for
    // the call.
    Found expand(const std::string& start, int type) const {
        ZOL_File::Objects objects;
        ZOL_List<ZOL_CString> directories, links;
        // The list is both input and output: the call finds the start in it and adds the
        // directories it meets. The start must remain first.
        directories.append(path(start));
        ZOL_File::expandDirectories(objects, directories, links, ZOL_File::RecursionType(type));
        EXPECT_EQ(relative(directories.first()), start);
        Names names;
        ZOL_UnsafeMapIterator<ZOL_CString, unsigned int> object(objects);
        while (object())
            names.insert(relative(object.key()));
        return {names, relative(directories), relative(links)};
    }

    const ScratchDirectory mDirectory;
};

TEST_F(FileTrees, areExpandedAsFarAsAsked) {
    const Names top = {"tree", "tree/file", "tree/directory", "tree/link", "tree/cycle"};
    const Names links = {"tree/link", "tree/cycle"};
    // Without flags only the tree itself is read: tree/directory is listed as a directory, but the
    // file in it is not.
    Found found = expand("tree", 0);
    EXPECT_EQ(found.objects, top);
    EXPECT_EQ(found.directories, Names({"tree", "tree/directory"}));
    EXPECT_EQ(found.links, links);

    Names all = top;
    all.insert("tree/directory/file");
    EXPECT_EQ(expand("tree", ZOL_File::RECURSE_SUBDIRECTORIES).objects, all);

    // A followed link adds its target under the target's own name, outside, not as tree/link. The
    // link to itself adds nothing more and causes no failure.
    all.insert({"outside", "outside/file"});
    found = expand("tree", ZOL_File::RECURSE_SUBDIRECTORIES | ZOL_File::RECURSE_FOLLOW_LINKS);
    EXPECT_EQ(found.objects, all);
    EXPECT_EQ(found.directories, Names({"tree", "tree/directory", "outside"}));
    EXPECT_EQ(found.links, links);
}

TEST_F(FileTrees, areReadOneDirectoryAtATime) {
    ZOL_File::Objects objects;
    ZOL_File::Statuses statuses;
    const auto type = ZOL_File::RecursionType(ZOL_File::RECURSE_SUBDIRECTORIES);
    EXPECT_TRUE(ZOL_File::expandDirectory(path("tree"), objects, statuses, type));
    EXPECT_EQ(objects.entries(), 5u);
    EXPECT_EQ(statuses.entries(), 4u);
    // Not yet marked as processed: the subdirectory is noted for a later call, even though
    // recursion was asked for. The link, which is not to be followed, is finished already.
    EXPECT_EQ(*statuses.peekValue(path("tree/directory")), ZOL_File::STATUS_DIRECTORY);
    EXPECT_EQ(*statuses.peekValue(path("tree/link")),
              ZOL_File::STATUS_LINK | ZOL_File::STATUS_PROCESSED);
    // Another spelling of the same directory is recognised. It returns false and adds nothing, so
    // a caller can go on until nothing is left to read.
    EXPECT_FALSE(ZOL_File::expandDirectory(path("tree") + "/../tree/", objects, statuses, type));
    EXPECT_EQ(objects.entries(), 5u);
}

TEST_F(FileTrees, tellWhatCannotBeExpanded) {
    EXPECT_TRUE(raises("PXL4008E", path("missing").data(), [&] { expand("missing", 0); }));
    std::filesystem::create_symlink("nowhere", mDirectory / "tree/dangling");
    const int follow = ZOL_File::RECURSE_FOLLOW_LINKS;
    // The message names the missing target, not the link that leads to it.
    EXPECT_TRUE(raises("PXL4007E", path("tree/nowhere").data(), [&] { expand("tree", follow); }));
    const Found found = expand("tree", follow | ZOL_File::RECURSE_IGNORE_DANGLING);
    // The link itself is still reported when its missing target is ignored.
    EXPECT_EQ(found.links.count("tree/dangling"), 1u);
    EXPECT_EQ(found.objects.count("tree/nowhere"), 0u);
}

TEST_F(FileTrees, areGivenAwayWithoutTheTargetsOfLinks) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // Returns the directories that the call has added to the list, with the start among them. The
    // same number serves as user and as group.
    const auto giveAway = [&](unsigned int owner, bool recursive, const char* start = "tree") {
        ZOL_List<ZOL_CString> paths;
        paths.append(path(start));
        ZOL_File::changeOwnerOfDirectories(paths, owner, owner, recursive);
        EXPECT_EQ(relative(paths.first()), start);
        return relative(paths);
    };
    const auto ownerOf = [&](const char* name) { return ZOL_File::getUserid(path(name)); };

    EXPECT_EQ(giveAway(1600, false), Names({"tree"}));
    EXPECT_EQ(ownerOf("tree"), 1600u);
    // Without recursion only the named directory changes hands.
    EXPECT_EQ(ownerOf("tree/file"), 0u);
    {
        // The program now has another real user, as if that user had started it. The work must
        // succeed all the same and leave the real user as it was, which getuid checks.
        const StartedBy user(1500);
        EXPECT_EQ(giveAway(1700, true), Names({"tree", "tree/directory"}));
        EXPECT_EQ(getuid(), 1500u);
    }
    for (const char* name : {"tree", "tree/file", "tree/directory", "tree/directory/file"})
        EXPECT_EQ(ownerOf(name), 1700u) << name;
    // tree/link leads here, so a change would mean that the link was followed.
    EXPECT_EQ(ownerOf("outside"), 0u);
    EXPECT_EQ(ownerOf("outside/file"), 0u);

    // But the caller may name the tree by a link.
    std::filesystem::create_symlink("tree", mDirectory / "name");
    // The start is followed although links inside the tree are not, and the directories are listed
    // under the name the caller used.
    EXPECT_EQ(giveAway(1800, true, "name"), Names({"name", "name/directory"}));
    for (const char* name : {"tree", "tree/directory/file"})
        EXPECT_EQ(ownerOf(name), 1800u) << name;

    // Takes away the rights of root but keeps 0 as the saved user, without which the way back
    // below would be refused.
    ASSERT_EQ(setresuid(1500, 1500, 0), 0);
    EXPECT_TRUE(raises("PXL6910E", "", [&] { giveAway(1500, true); }));
    ASSERT_EQ(setresuid(0, 0, 0), 0);
}

// Waits in the trace for the first file of a tree, and then puts links to another directory in the
// place of the directories there.
class Intruder : std::streambuf {
public:
    // Makes itself the stream of the trace. endTrace in the destructor has to detach it before
    // mStream is destroyed.
    explicit Intruder(std::function<void()> act) : mAct(act) {
        ZOL_DefaultTrace::setTraceStream(&mStream, false);
        ZOL_DefaultTrace::setContext(APPLICATION_MIN);
    }
    ~Intruder() { ZOL_DefaultTrace::endTrace(); }
    // mAct is emptied when it runs, so an empty one means that the moment came.
    bool hasActed() const { return !mAct; }

private:
    std::streamsize xsputn(const char* text, std::streamsize length) override {
        // Looks at one piece of output at a time, so the words must arrive in a single write.
        // exchange empties mAct before the call, and trace output written during the action cannot
        // start it again.
        if (mAct && std::string_view(text, length).find(" file: ") != std::string_view::npos)
            std::exchange(mAct, nullptr)();
        // Claims that everything was written, although the text is dropped, so that the stream
        // stays usable.
        return length;
    }
    int overflow(int c) override { return c; }

    std::function<void()> mAct;
    std::ostream mStream{this};
};

TEST_F(FileTrees, areNotLeftWhenDirectoriesAreSwappedForLinks) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // Both ways of working through a tree are tried with the same swap.
    const struct {
        const char* name;
        std::function<void(ZOL_CString)> work;
    } cases[] = {
        {"remove", ZOL_System::rmDirHier},
        {"give away",
         [](ZOL_CString path) {
             ZOL_List<ZOL_CString> paths;
             paths.append(path);
             ZOL_File::changeOwnerOfDirectories(paths, 1500, 1500, true);
         }},
    };
    for (const auto& [name, work] : cases) {
        const std::string tree = mDirectory / name;
        // Made anew for each case, because the work before has removed or changed its tree.
        // outside gets files of the same names, which a path over a swapped link would hit.
        for (const std::string& directory :
             {tree + "/one", tree + "/two", mDirectory / "outside"}) {
            std::filesystem::create_directories(directory);
            writeFile(directory + "/a", "");
            writeFile(directory + "/b", "");
        }
        // When the first file is reached, one directory is being worked on and the other may not
        // have been entered yet. Both are swapped, so either situation is covered whatever the
        // order of reading.
        const Intruder intruder([&] {
            for (const std::string directory : {"/one", "/two"}) {
                std::filesystem::rename(tree + directory, tree + directory + " moved");
                std::filesystem::create_symlink(mDirectory / "outside", tree + directory);
            }
        });
        try {
            work(tree.c_str());
        } catch (const ZOL_Exception&) {
            // The tree is not what it was: the work may fail, but it may not go elsewhere.
        }
        // Without this the test would pass even if the swap had never taken place.
        EXPECT_TRUE(intruder.hasActed());
        // A removed file has no owner to ask for and a given-away one has another, so one check
        // serves both cases.
        for (const char* file : {"outside/a", "outside/b"})
            EXPECT_EQ(ZOL_File::getUserid(path(file)), geteuid()) << name;
    }
}

}  // namespace
