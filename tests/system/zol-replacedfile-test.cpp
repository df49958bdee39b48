/*
 * Checks that a file is replaced as a whole or not at all, and that its owner, mode, access list
 * and link stay as they were. Most tests go through replace, which writes the new text and makes
 * it visible with close. Others hold locks, switch to another user or cut the file size to provoke
 * a refusal. Tests that change owners need root and are skipped otherwise.
 */
#include "library/system/zol-replacedfile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/posix_acl.h>
#include <linux/posix_acl_xattr.h>
#include <linux/seccomp.h>
#include <sys/file.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/xattr.h>

#include <cstddef>
#include <future>

#include "library/base/zol-errnoexception.h"
#include "tests/command.h"
#include "tests/failure.h"
#include "tests/root-test.h"
#include "tests/scratch.h"

namespace fs = std::filesystem;

namespace {

void replace(const std::string& path, const std::string& text) {
    // If a step throws, close is never reached and the object is destroyed with the old file still
    // in place.
    ZOL_ReplacedFile file(path.c_str());
    file.write(text.c_str());
    file.close();
}

std::string accessOf(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0)
        return "none";
    char text[64];
    std::snprintf(text, sizeof text, "%u:%u %o", status.st_uid, status.st_gid,
                  status.st_mode & 07777);
    return text;
}

// As on file systems where each file has just one name.
void refuseNamelessFilesAndLinks() {
    // The filter loads the system call number first. linkat jumps straight to the EOPNOTSUPP
    // answer; openat goes on to its flags, the third argument; everything else is allowed.
    // O_TMPFILE contains the O_DIRECTORY bit, which is masked out so that directories can still be
    // opened.
    sock_filter filter[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_linkat, 3, 0),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_openat, 0, 3),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, args[2])),
        BPF_JUMP(BPF_JMP | BPF_JSET | BPF_K, O_TMPFILE & ~O_DIRECTORY, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EOPNOTSUPP),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program = {std::size(filter), filter};
    // Without this promise the kernel lets only privileged processes install a filter.
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    if (prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) != 0)
        throw std::runtime_error("no filter");
}

class ReplacedFile : public testing::Test {
protected:
    // What must hold on every file system.
    void replacesWholeFiles() {
        const std::string path = scratch / "profile";
        replace(path, "old");
        EXPECT_EQ(readFile(path), "old");
        fs::remove(path);
        {
            // Both start while the file is missing. The first to close creates it; the other is
            // told false and must not overwrite "old".
            ZOL_ReplacedFile late(path.c_str());
            ZOL_ReplacedFile first(path.c_str());
            first.write("old");
            EXPECT_TRUE(first.closeAsFirst(0600));
            EXPECT_FALSE(late.closeAsFirst(0600));
        }
        EXPECT_EQ(readFile(path), "old");
        chmod(path.c_str(), 0640);
        {
            // Given up without a close, so the half text must never show under the name.
            ZOL_ReplacedFile given(path.c_str());
            given.write("half of the ne");
        }
        {
            // The disk is full.
            const rlimit nothing = {2, RLIM_INFINITY};
            rlimit before;
            getrlimit(RLIMIT_FSIZE, &before);
            // Going over the limit sends this signal, which would end the process. Ignored, it
            // leaves a failed write to report.
            signal(SIGXFSZ, SIG_IGN);
            // Two bytes are allowed, so "new" fails after "ne". Only the soft limit drops, which
            // lets it be raised again below.
            setrlimit(RLIMIT_FSIZE, &nothing);
            EXPECT_THROW(replace(path, "new"), ZOL_FileIOException);
            setrlimit(RLIMIT_FSIZE, &before);
        }
        EXPECT_EQ(readFile(path), "old");
        replace(path, "new");
        EXPECT_EQ(readFile(path), "new");
        EXPECT_EQ(fs::status(path).permissions(), fs::perms(0640));
        // The one entry is the file itself: neither the abandoned nor the failed attempt has left
        // a temporary file.
        EXPECT_EQ(std::distance(fs::directory_iterator(scratch.path()), {}), 1);
    }

    const ScratchDirectory scratch;
};

TEST_F(ReplacedFile, hasTheOldContentOrTheNewOne) {
    replacesWholeFiles();
    // A filter cannot be taken off again, so the second round runs in a child process, whose exit
    // code carries its failures back.
    EXPECT_EXIT(
        {
            refuseNamelessFilesAndLinks();
            replacesWholeFiles();
            _exit(HasFailure());
        },
        testing::ExitedWithCode(0), "");
}

// Who may read a file can lock it as well.
TEST_F(ReplacedFile, cannotBeLockedByAReaderForEver) {
    const fs::path ofProcess = scratch / "process", ofScript = scratch / "script";
    for (const fs::path& file : {ofProcess, ofScript})
        writeFile(file, "");
    const auto lock = [](const fs::path& file) { ZOL_ReplacedFile::lock(file.c_str()); };
    // Reading rights are enough for a shared lock, and that blocks an exclusive one. Close-on-exec
    // keeps the descriptor out of the command started below.
    const ZOL_Descriptor reader(open(ofProcess.c_str(), O_RDONLY | O_CLOEXEC));
    ASSERT_EQ(flock(reader.get(), LOCK_SH), 0);
    // As a shell script does it: the process that has locked the file is gone.
    const ZOL_Descriptor script(open(ofScript.c_str(), O_RDONLY));
    runCommand("flock -s " + std::to_string(script.get()));
    // Both at once: each wait takes half a minute.
    auto other = std::async(std::launch::async, [&] {
        // The holder is alive here, and the message must name its process id, which is that of
        // this test.
        return raises("PXL8371E", std::to_string(getpid()), [&] { lock(ofProcess); });
    });
    EXPECT_TRUE(raises("PXL8372E", "fuser", [&] { lock(ofScript); }));
    EXPECT_TRUE(other.get());
}

TEST_F(ReplacedFile, staysBehindItsLink) {
    fs::create_directory(scratch / "real");
    fs::create_symlink("real/file", scratch / "link");
    // The first round starts with a link that leads nowhere and has to create the target; the
    // second replaces it.
    for (const char* text : {"first", "second"}) {
        replace(scratch / "link", text);
        EXPECT_EQ(readFile(scratch / "real/file"), text);
    }
    EXPECT_TRUE(fs::is_symlink(scratch / "link"));
}

TEST_F(ReplacedFile, isNoneThatAStrangersLinkLeadsTo) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    fs::create_directory(scratch / "own");
    writeFile(scratch / "own/file", "old");
    fs::create_symlink("own/file", scratch / "link");
    // The link itself changes hands, not its target. Even root must not follow it then.
    lchown((scratch / "link").c_str(), 1600, -1);
    EXPECT_THROW(replace(scratch / "link", "new"), ZOL_FileIOException);

    chmod(scratch.path().c_str(), 0755);
    // User 1700 now owns the directory and the file, so ordinary permissions would let him write.
    // Only the foreign link stands in the way.
    for (const char* name : {"own", "own/file"})
        chown((scratch / name).c_str(), 1700, -1);
    const StartedBy ordinary(1700);
    seteuid(1700);
    EXPECT_THROW(replace(scratch / "link", "new"), ZOL_FileIOException);
    EXPECT_EQ(readFile(scratch / "own/file"), "old");
    seteuid(0);
}

// One more user may read.
std::string accessList(unsigned int user) {
    const posix_acl_xattr_header header = {POSIX_ACL_XATTR_VERSION};
    // The attribute is a header followed by these entries in binary form. Rights are bits, 4 for
    // reading and 6 for reading and writing; ~0U stands where an entry names no user. The mask
    // shows up as the group bits, so the mode still reads 640.
    const posix_acl_xattr_entry entries[] = {
        {ACL_USER_OBJ, 6, ~0U}, {ACL_USER, 4, user}, {ACL_GROUP_OBJ, 4, ~0U},
        {ACL_MASK, 4, ~0U},     {ACL_OTHER, 0, ~0U},
    };
    return std::string(reinterpret_cast<const char*>(&header), sizeof header) +
           std::string(reinterpret_cast<const char*>(entries), sizeof entries);
}

std::string accessListOf(const std::string& path) {
    char list[100];
    const ssize_t size = getxattr(path.c_str(), "system.posix_acl_access", list, sizeof list);
    // A file without a list gives -1, which becomes an empty string.
    return std::string(list, std::max(size, ssize_t(0)));
}

TEST_F(ReplacedFile, staysOpenToTheSameUsers) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    const std::string list = accessList(1700);
    for (const char* name : {"plain", "listed"}) {
        writeFile(scratch / name, "old");
        chown((scratch / name).c_str(), 1500, 1600);
        chmod((scratch / name).c_str(), 0640);
    }
    setxattr((scratch / "listed").c_str(), "system.posix_acl_access", list.data(), list.size(), 0);
    // New files have it too.
    setxattr(scratch.path().c_str(), "system.posix_acl_default", list.data(), list.size(), 0);
    for (const char* name : {"plain", "listed"}) {
        replace(scratch / name, "root's");
        EXPECT_EQ(accessOf(scratch / name), "1500:1600 640");
    }
    EXPECT_EQ(accessListOf(scratch / "plain"), "");
    EXPECT_EQ(accessListOf(scratch / "listed"), list);
}

TEST_F(ReplacedFile, isRefusedToAMemberOfItsGroup) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    const std::string path = scratch / "file";
    writeFile(path, "old");
    chmod(path.c_str(), 0660);
    for (const std::string& each : {scratch.path(), path})
        chown(each.c_str(), 1500, 1600);
    // The member may write to the file but cannot give a new one to user 1500. With 0750 he cannot
    // even create a file in the directory, with 0770 he can; both must end in the same refusal.
    for (const mode_t directoryMode : {0750, 0770}) {
        chmod(scratch.path().c_str(), directoryMode);
        const StartedBy member(1700);
        // The group has to change first, as user 1700 may no longer choose it. On the way back
        // root returns first for the same reason.
        setegid(1600);
        seteuid(1700);
        EXPECT_TRUE(raises("PXL8369E", path, [&] { replace(path, "a member's"); }));
        seteuid(0);
        setegid(0);
        EXPECT_EQ(readFile(path), "old");
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(scratch.path()), {}), 1);
}

TEST_F(ReplacedFile, isWrittenAsItIsWhenItIsADevice) {
    // Renaming a new file over the device would turn it into an ordinary one, so it has to be
    // written in place.
    replace("/dev/null", "nothing");
    EXPECT_TRUE(fs::is_character_file("/dev/null"));
    EXPECT_THROW(replace(scratch.path(), ""), ZOL_FileIOException);
}

}  // namespace
