/*
 * Checks what a set-uid program does about the surroundings its caller has chosen. Two tests run
 * twice: started normally as root, they launch a set-uid copy of this program with a filter for
 * the same test, and inside the copy ZOL_isSetUidRun leads to the real checks. The copy's wait
 * status carries the result back. The other two cover giving up root at a terminal and a run that
 * is not set-uid.
 */
#include "library/system/zol-safeframe.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <pty.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "tests/scratch.h"
#include "tests/started-as.h"

namespace {

constexpr uid_t NOBODY = 65534;

namespace fs = std::filesystem;

// A user starts a set-uid copy of this program, for one test only, and chooses what he can. The
// command prepares the directory that the program lies in.
int runSetUidCopy(const char* test, const std::string& command) {
    ScratchDirectory scratch;
    const std::string copy = scratch / "copy";
    fs::copy("/proc/self/exe", copy);
    fs::permissions(scratch.path(), fs::perms(0755));
    fs::permissions(copy, fs::perms(04755));
    // A command that fails gives -1, which the callers cannot take for the expected 0.
    if (std::system(("cd " + scratch.path() + " && " + command).c_str()) != 0)
        return -1;

    const pid_t child = fork();
    if (child == 0) {
        // The program name is wrong on purpose, so the copy cannot find its own place through it.
        const char* const arguments[] = {"/tmp/evil/hostreadybin", test, nullptr};
        const char* const environment[] = {"PATH=/tmp/evil",
                                           "HOME=/tmp/evil",
                                           "PYTHONPATH=/tmp/evil",
                                           "BASH_ENV=/tmp/evil/rc",
                                           "BASH_FUNC_df%%=() { id; }",
                                           "LVM_SYSTEM_DIR=/tmp/evil",
                                           "LANGUAGE=../../../tmp/evil",
                                           "TZ=/tmp/evil/zone",
                                           "KV7INSTANCE=kv7prd",
                                           "KDRXRBENVIRONMENT=state",
                                           nullptr};
        // Mask and core limit are inherited across exec. These lax values let the copy prove that
        // it tightens them.
        umask(0);
        const rlimit anySize = {RLIM_INFINITY, RLIM_INFINITY};
        setrlimit(RLIMIT_CORE, &anySize);
        // Real, effective and saved id are all dropped, so root can come back only through the
        // set-uid bit. If this or the exec fails, the status is not 0.
        if (setresuid(NOBODY, NOBODY, NOBODY) == 0)
            execve(copy.c_str(), const_cast<char**>(arguments), const_cast<char**>(environment));
        _exit(127);
    }
    int status;
    waitpid(child, &status, 0);
    return status;
}

TEST(SafeFrame, holdsInASetUidRun) {
    if (!ZOL_isSetUidRun()) {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        // Facts of the user may lie beside it, and the lock of somebody's script.
        EXPECT_EQ(runSetUidCopy("--gtest_filter=SafeFrame.holdsInASetUidRun",
                                "mkdir lumv && ln -s lumv link && touch -d '2 days ago' lock && "
                                "touch facts && chown nobody facts"),
                  0);
        return;
    }
    ASSERT_EQ(geteuid(), 0u);
    ZOL_enterSafeFrame();
    // Of the caller's variables only these two get through, and PATH is replaced by a fixed one.
    EXPECT_EQ(ZOL_System::dumpenv(),
              L"KV7INSTANCE=kv7prd\nKDRXRBENVIRONMENT=state\nPATH=/usr/sbin:/usr/bin:/sbin:/bin\n");

    // umask returns the former value, so this reads the mask that the frame has set.
    EXPECT_EQ(umask(022), 022u);
    rlimit core;
    getrlimit(RLIMIT_CORE, &core);
    EXPECT_EQ(core.rlim_cur, 0u);

    const StartedAs start("/tmp/evil/hostreadybin");
    EXPECT_EQ(ZOL_System::getInstallPath(),
              std::filesystem::read_symlink("/proc/self/exe").c_str());
    EXPECT_EQ(ZOL_System::getBinaryName(), "copy");

    // The user may put another directory in the program's place.
    const fs::path directory = fs::read_symlink("/proc/self/exe").parent_path();
    const std::string installed = ZOL_System::getInstallDirectory().data();
    fs::rename(directory, directory.string() + ".moved");
    // The path was fetched before the move and must still lead to the program, so it cannot simply
    // be the directory's name.
    EXPECT_TRUE(fs::exists(installed + "/copy"));
    fs::rename(directory.string() + ".moved", directory);

    ZOL_becomeUser("nobody");
    // Root is given up for good, saved id included. The caller's own PATH is back from here on.
    EXPECT_NE(setuid(0), 0);
    EXPECT_EQ(ZOL_System::getenv("PATH"), "/tmp/evil");
    EXPECT_EQ(ZOL_System::getenv("KV7INSTANCE"), "kv7prd");
}

TEST(SafeFrame, lendsNothingToAProgramAmongForeignFiles) {
    if (!ZOL_isSetUidRun()) {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        // Each command leaves something another user controls, a link that leads out of the
        // directory, or an old lock. The test above accepts a lock two days old; here the
        // directory also has the sticky bit.
        for (const char* command : {
                 "chown nobody .",
                 "mkdir -p lumv/lib && chown nobody lumv/lib",
                 "mkdir lumv && touch lumv/library && chmod o+w lumv/library",
                 "ln -s /tmp lumv && chown -h nobody lumv",
                 "mkdir lumv && ln -s /tmp/library lumv/library",
                 "mkdir lumv && ln -s ../../library lumv/library",
                 // The lock of a copy that the user has moved away.
                 "chmod +t . && touch -d '25 hours ago' lock",
             })
            EXPECT_EQ(runSetUidCopy("--gtest_filter=SafeFrame.lends*", command), 0) << command;
        return;
    }
    ZOL_enterSafeFrame();
    // Instead of failing, the copy goes on as the plain user, with his environment untouched.
    EXPECT_EQ(geteuid(), NOBODY);
    EXPECT_NE(setuid(0), 0);
    EXPECT_EQ(ZOL_System::getenv("PATH"), "/tmp/evil");
    EXPECT_EQ(ZOL_System::getInstallDirectory(),
              std::filesystem::read_symlink("/proc/self/exe").parent_path().c_str());
}

// Code of the user could type commands for root's shell there. Ctrl-C still ends the program.
TEST(SafeFrame, keepsAUserFromRootsTerminal) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    int terminal;
    // The child leads a new session with this terminal as its own, as a login shell does.
    const pid_t shell = forkpty(&terminal, nullptr, nullptr, nullptr);
    if (shell == 0) {
        signal(SIGINT, SIG_IGN);
        const pid_t program = fork();
        if (program == 0) {
            // The ignored signal is inherited from the shell, so the default has to be restored
            // for Ctrl-C to work.
            signal(SIGINT, SIG_DFL);
            ZOL_becomeUser("nobody");
            // /dev/tty opens only for a process that has a controlling terminal, so the failure
            // shows that it is gone. The inherited output still works and reports it.
            if (open("/dev/tty", O_RDWR) == -1 && write(STDOUT_FILENO, "left", 4) == 4)
                pause();
            _exit(0);
        }
        int status;
        waitpid(program, &status, 0);
        _exit(WIFSIGNALED(status) ? WTERMSIG(status) : 0);
    }
    char text[4];
    // Waiting for "left" makes sure that the program has changed its user before Ctrl-C is typed.
    EXPECT_EQ(read(terminal, text, sizeof text), 4);
    // Byte 3 is Ctrl-C: the terminal turns it into SIGINT for its foreground group, which the
    // program must still die of. The shell passes the signal number on as its exit code.
    EXPECT_EQ(write(terminal, "\3", 1), 1);
    int status;
    waitpid(shell, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), SIGINT);
    close(terminal);
}

TEST(SafeFrame, leavesOtherRunsAsTheyAre) {
    const ZOL_WString before = ZOL_System::dumpenv();
    ZOL_enterSafeFrame();
    EXPECT_EQ(ZOL_System::dumpenv(), before);
}

}  // namespace
