#include "library/system/zol-replacedfile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>

#include <cstddef>

#include "library/base/zol-errnoexception.h"
#include "tests/root-test.h"
#include "tests/scratch.h"

namespace fs = std::filesystem;

namespace {

void replace(const std::string& path, const std::string& text) {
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

// As on file systems where each file needs a name.
void refuseNamelessFiles() {
    sock_filter filter[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_openat, 0, 3),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, args[2])),
        BPF_JUMP(BPF_JMP | BPF_JSET | BPF_K, O_TMPFILE & ~O_DIRECTORY, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EOPNOTSUPP),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program = {std::size(filter), filter};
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
        chmod(path.c_str(), 0640);
        {
            ZOL_ReplacedFile given(path.c_str());
            given.write("half of the ne");
        }
        {
            // The disk is full.
            const rlimit nothing = {2, RLIM_INFINITY};
            rlimit before;
            getrlimit(RLIMIT_FSIZE, &before);
            signal(SIGXFSZ, SIG_IGN);
            setrlimit(RLIMIT_FSIZE, &nothing);
            EXPECT_THROW(replace(path, "new"), ZOL_FileIOException);
            setrlimit(RLIMIT_FSIZE, &before);
        }
        EXPECT_EQ(readFile(path), "old");
        replace(path, "new");
        EXPECT_EQ(readFile(path), "new");
        EXPECT_EQ(fs::status(path).permissions(), fs::perms(0640));
        EXPECT_EQ(std::distance(fs::directory_iterator(scratch.path()), {}), 1);
    }

    const ScratchDirectory scratch;
};

TEST_F(ReplacedFile, hasTheOldContentOrTheNewOne) {
    replacesWholeFiles();
    EXPECT_EXIT(
        {
            refuseNamelessFiles();
            replacesWholeFiles();
            _exit(HasFailure());
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(ReplacedFile, staysBehindItsLink) {
    fs::create_directory(scratch / "real");
    fs::create_symlink("real/file", scratch / "link");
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
    lchown((scratch / "link").c_str(), 1600, -1);
    EXPECT_THROW(replace(scratch / "link", "new"), ZOL_FileIOException);

    chmod(scratch.path().c_str(), 0755);
    for (const char* name : {"own", "own/file"})
        chown((scratch / name).c_str(), 1700, -1);
    const StartedBy ordinary(1700);
    seteuid(1700);
    EXPECT_THROW(replace(scratch / "link", "new"), ZOL_FileIOException);
    EXPECT_EQ(readFile(scratch / "own/file"), "old");
    seteuid(0);
}

TEST_F(ReplacedFile, isWrittenInPlaceWhereItMustBe) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    const std::string path = scratch / "file";
    writeFile(path, "the old content");
    chown(path.c_str(), 1500, 1600);
    replace(path, "root's");
    EXPECT_EQ(accessOf(path), "1500:1600 644");
    replace("/dev/null", "nothing");
    EXPECT_TRUE(fs::is_character_file("/dev/null"));
    EXPECT_THROW(replace(scratch.path(), ""), ZOL_FileIOException);

    // Others may write to the file, but not replace it.
    chmod(path.c_str(), 0666);
    for (const mode_t directoryMode : {0755, 0777}) {
        chmod(scratch.path().c_str(), directoryMode);
        const StartedBy ordinary(1700);
        seteuid(1700);
        replace(path, "a guest's");
        EXPECT_EQ(readFile(path), "a guest's");
        seteuid(0);
        EXPECT_EQ(accessOf(path), "1500:1600 666");
    }
}

}  // namespace
