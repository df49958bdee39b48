#include "run/zol-sharedcopy.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "sample/private-host.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

constexpr uid_t OWNER = 1500;

class SharedCopy : public testing::Test {
protected:
    static void SetUpTestSuite() { enterPrivateHost("kv7prd:1500 dba:1600"); }
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        fs::create_directories("/home/opt/EN_US");
        writeFile("/home/opt/checker", "program");
        writeFile("/home/opt/EN_US/kdr.cat", "texts");
        fs::create_symlink("/no/such/file", "/home/opt/EN_US/link");
        chmod("/home/opt/EN_US/kdr.cat", 0666);
        ownDirectory("/home/kv7prd/sqllib");
    }
    void TearDown() override {
        if (IsSkipped())
            return;
        fs::remove_all("/home/opt");
        fs::remove_all("/home/kv7prd/sqllib");
    }

    static void ownDirectory(const char* path) {
        fs::create_directory(path);
        chown(path, OWNER, -1);
        // New directories inherit the bit.
        chmod(path, 02755);
    }
    // "root:kv7prd 4750", numbers for names.
    static std::string rights(const std::string& path) {
        struct stat status;
        if (lstat(path.c_str(), &status) != 0)
            return "missing";
        char text[64];
        std::snprintf(text, sizeof text, "%u:%s %o", status.st_uid,
                      status.st_gid == ownersGroup() ? "owner" : "other", status.st_mode & 07777);
        return text;
    }
    static gid_t ownersGroup() {
        struct stat status;
        stat("/home/kv7prd", &status);
        return status.st_gid;
    }

    // Whether the copy is there all the time.
    bool holdForAMoment() const try {
        const ZOL_Descriptor held = copy.hold("/home/opt", "checker", entries);
        std::this_thread::sleep_for(1ms);
        return readFile("/home/kv7prd/sqllib/hostreadybin/EN_US/kdr.cat") == "texts";
    } catch (const ZOL_Exception& e) {
        ADD_FAILURE() << e.getMessage().toAscii();
        return false;
    }

    const ZOL_CString entries[3] = {"EN_US", "DE_DE", ""};
    const ZOL_SharedCopy copy{"/home/kv7prd/sqllib/hostreadybin", "kv7prd"};
};

TEST_F(SharedCopy, isRootsAndOpenToTheOwnersGroup) {
    copy.hold("/home/opt", "checker", entries);
    const std::string path = "/home/kv7prd/sqllib/hostreadybin";
    EXPECT_EQ(rights(path), "0:owner 1750");
    EXPECT_EQ(rights(path + "/checker"), "0:owner 4750");
    EXPECT_EQ(rights(path + "/EN_US/kdr.cat"), "0:owner 644");
    EXPECT_EQ(readFile(path + "/EN_US/kdr.cat"), "texts");
    EXPECT_TRUE(fs::is_symlink(path + "/EN_US/link"));
    EXPECT_FALSE(fs::exists(path + "/DE_DE"));

    copy.writeFile("hostreadyInputForhosta", "facts");
    EXPECT_EQ(rights(path + "/hostreadyInputForhosta"), "1500:owner 600");
    EXPECT_TRUE(raises("PXL9206E", "../x", [&] { copy.writeFile("../x", "facts"); }));

    EXPECT_TRUE(copy.remove());
    EXPECT_EQ(rights(path), "missing");
    EXPECT_TRUE(copy.remove());
    EXPECT_TRUE(raises("PXL4008E", "No such file", [&] { copy.writeFile("x", "facts"); }));
}

// Each run takes the copy that is there or makes one, and removes it when it is done.
TEST_F(SharedCopy, staysForEveryRunThatHoldsIt) {
    std::vector<pid_t> runs(8);
    for (pid_t& run : runs) {
        run = fork();
        if (run != 0)
            continue;
        for (int round = 0; round < 40; ++round) {
            EXPECT_TRUE(holdForAMoment());
            copy.remove();
        }
        _exit(HasFailure() ? 1 : 0);
    }
    for (const pid_t run : runs) {
        int status;
        waitpid(run, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_TRUE(copy.remove());
    EXPECT_TRUE(fs::is_empty("/home/kv7prd/sqllib"));
}

TEST_F(SharedCopy, replacesAnotherProgramAndWhatAKilledRunHasLeft) {
    const std::string path = "/home/kv7prd/sqllib/hostreadybin";
    copy.hold("/home/opt", "checker", entries);
    // As long as the old one.
    writeFile("/home/opt/checker", "PROGRAM");
    fs::last_write_time("/home/opt/checker", fs::file_time_type::clock::now() + 2s);
    copy.hold("/home/opt", "checker", entries);
    EXPECT_EQ(readFile(path + "/checker"), "PROGRAM");
    writeFile("/home/opt/checker", "new program");
    copy.hold("/home/opt", "checker", entries);
    EXPECT_EQ(readFile(path + "/checker"), "new program");
    chmod(path.c_str(), 01700);
    writeFile(path + "/checker", "");
    copy.hold("/home/opt", "checker", entries);
    EXPECT_EQ(readFile(path + "/checker"), "new program");
}

// The owner can move it away, and it lends him the rights of root for a day after its last use.
TEST_F(SharedCopy, isRenewedByEachRunButNotByACopy) {
    const std::string path = "/home/kv7prd/sqllib/hostreadybin";
    const auto now = fs::file_time_type::clock::now();
    // The program lies in a directory like /tmp, beside the lock of somebody's script.
    chmod("/home/opt", 01777);
    writeFile("/home/opt/lock", "");
    copy.hold("/home/opt", "checker", entries);
    fs::last_write_time(path + "/lock", now - 48h);
    fs::rename(path, path + ".kept");
    const ZOL_SharedCopy ofMember("/home/dba/hostreadybin", "dba");
    for (const ZOL_SharedCopy* next : {&copy, &ofMember})
        EXPECT_TRUE(raises("PXL8715E", "hostreadybin",
                           [&] { next->hold((path + ".kept").c_str(), "checker", entries); }));
    fs::rename(path + ".kept", path);
    copy.hold("/home/opt", "checker", entries);
    EXPECT_GT(fs::last_write_time(path + "/lock"), now - 1h);
}

// The removal ends at the program, which cannot be unlinked, as that of a killed run may do.
TEST_F(SharedCopy, isMadeAnewWhenItsRemovalHasNotComeToAnEnd) {
    const std::string path = "/home/kv7prd/sqllib/hostreadybin";
    const std::string program = path + "/checker";
    copy.hold("/home/opt", "checker", entries);
    ASSERT_EQ(mount(program.c_str(), program.c_str(), nullptr, MS_BIND, nullptr), 0);
    EXPECT_FALSE(copy.remove());
    umount2(program.c_str(), MNT_DETACH);
    ASSERT_TRUE(fs::exists(program));
    copy.hold("/home/opt", "checker", entries);
    EXPECT_EQ(readFile(path + "/EN_US/kdr.cat"), "texts");
}

TEST_F(SharedCopy, leavesNothingWhenTheDiskIsFull) {
    const SmallDisk disk("/home/kv7prd/sqllib/small", "64k");
    chown("/home/kv7prd/sqllib/small", OWNER, -1);
    writeFile("/home/opt/checker", std::string(100'000, 'x'));
    const ZOL_SharedCopy small("/home/kv7prd/sqllib/small/hostreadybin", "kv7prd");
    EXPECT_TRUE(raises("PXL9199E", "cp", [&] { small.hold("/home/opt", "checker", entries); }));
    EXPECT_TRUE(fs::is_empty("/home/kv7prd/sqllib/small"));
}

// His PATH may lead there.
TEST_F(SharedCopy, isNeitherMadeNorRemovedForAnotherUser) {
    copy.hold("/home/opt", "checker", entries);
    chmod("/home/kv7prd/sqllib/hostreadybin", 01700);
    const ZOL_SharedCopy his("/home/kv7prd/sqllib/hostreadybin", "dba");
    EXPECT_FALSE(his.remove());
    EXPECT_TRUE(raises("PXL", "", [&] { his.hold("/home/opt", "checker", entries); }));
    EXPECT_TRUE(fs::exists("/home/kv7prd/sqllib/hostreadybin/checker"));
}

// What the owner puts into his directories must lead root nowhere.
TEST_F(SharedCopy, followsNoLinkOfTheOwner) {
    fs::create_directories("/home/system/hostreadybin");
    chmod("/home/system/hostreadybin", 01700);
    writeFile("/home/system/hostreadybin/precious", "");
    const struct {
        const char* link;
        const char* target;
    } cases[] = {
        {"/home/kv7prd/sqllib", "/home/system"},
        {"/home/kv7prd/sqllib/hostreadybin", "/home/system/hostreadybin"},
    };
    for (const auto& each : cases) {
        fs::remove_all("/home/kv7prd/sqllib");
        if (std::string(each.link) != "/home/kv7prd/sqllib")
            ownDirectory("/home/kv7prd/sqllib");
        fs::create_symlink(each.target, each.link);
        lchown(each.link, OWNER, -1);
        EXPECT_TRUE(raises("PXL4", "/home/kv7prd", [&] { copy.writeFile("x", "facts"); }));
        // Only his own link can make way for a copy.
        const bool isMade = !raises("PXL", "", [&] { copy.hold("/home/opt", "checker", entries); });
        EXPECT_EQ(isMade, fs::is_directory(fs::symlink_status(each.link)));
        copy.remove();
        EXPECT_TRUE(fs::exists("/home/system/hostreadybin/precious")) << each.link;
        EXPECT_FALSE(fs::exists("/home/system/hostreadybin/x")) << each.link;
    }
    fs::remove_all("/home/system");
}

TEST_F(SharedCopy, removesOnlyWhatLooksLikeOne) {
    const std::string path = "/home/kv7prd/sqllib/hostreadybin";
    const struct {
        uid_t owner;
        mode_t mode;
        bool isRemoved;
    } cases[] = {
        {0, 0755, false},
        {1600, 01700, false},
        // Maybe an installation for this owner.
        {0, 0750, false},
        {0, 01700, true},
        {0, 01750, true},
        {OWNER, 0700, true},
    };
    for (const auto& each : cases) {
        fs::create_directories(path + "/inside");
        chown(path.c_str(), each.owner, ownersGroup());
        chmod(path.c_str(), each.mode);
        EXPECT_EQ(copy.remove(), each.isRemoved) << each.owner << ' ' << each.mode;
        EXPECT_EQ(fs::exists(path), !each.isRemoved);
        fs::remove_all(path);
    }
}

// The owner can give this name to any directory of his.
TEST_F(SharedCopy, removesFromADirectoryOfTheOwnerOnlyWhatHeCouldRemove) {
    const std::string path = "/home/kv7prd/sqllib/hostreadybin";
    ownDirectory(path.c_str());
    fs::create_directory(path + "/root");
    writeFile(path + "/root/precious", "");
    EXPECT_FALSE(copy.remove());
    EXPECT_TRUE(fs::exists(path + "/root/precious"));
}

// While the copy is removed, the owner puts a directory of root in its place, again and again.
TEST_F(SharedCopy, removesNothingThatTakesItsPlace) {
    const std::string path = "/home/kv7prd/sqllib/hostreadybin";
    const std::string other = "/home/kv7prd/sqllib/other";
    fs::create_directory(other);
    writeFile(other + "/precious", "");
    const ZOL_Descriptor precious(open(other.c_str(), O_PATH));
    std::atomic<bool> isDone{false};
    std::thread owner([&] {
        while (!isDone)
            renameat2(AT_FDCWD, path.c_str(), AT_FDCWD, other.c_str(), RENAME_EXCHANGE);
    });
    int kept = 0;
    for (; kept < 1000 && faccessat(precious.get(), "precious", F_OK, 0) == 0; ++kept) {
        fs::create_directory("/home/new");
        chmod("/home/new", 01700);
        writeFile("/home/new/program", "");
        for (const std::string& free : {path, other})
            rename("/home/new", free.c_str());
        copy.remove();
    }
    isDone = true;
    owner.join();
    EXPECT_EQ(kept, 1000);
}

}  // namespace
