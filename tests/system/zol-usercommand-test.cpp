#include "library/system/zol-usercommand.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <atomic>
#include <filesystem>
#include <list>
#include <optional>
#include <regex>
#include <thread>
#include <vector>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-system.h"
#include "sample/private-host.h"
#include "tests/base/trace-capture.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

// Runs commands for alice, whose login prints a line and asks a question. Temporary files lie in a
// directory like /tmp, and none may be left behind.
class UserCommand : public testing::Test {
protected:
    static void SetUpTestSuite() {
        if (geteuid() != 0)
            return;
        enterPrivateHost("alice:1500:staff bob:1600 -x:1700 carol:1900");
        // Like some login shells, bob's knows programs and quotation marks, but no redirections.
        writeFile("/home/bob/shell",
                  "#!/bin/sh\n"
                  "printf %s \"$2\" | sed \"s/'[^']*'//g\" | grep -q '[<>&|;=]' && exit 99\n"
                  "exec /bin/sh \"$@\"\n");
        chmod("/home/bob/shell", 0755);
        writeFile("/etc/passwd",
                  std::regex_replace(readFile("/etc/passwd"), std::regex("/home/bob:.*"),
                                     "/home/bob:/home/bob/shell"));
        writeFile("/home/alice/.profile", "echo welcome\necho Which one? >&2\nread answer\n");
    }
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        mDisk.emplace(DIRECTORY, "256k", "tmpfs", MS_NOEXEC);
        chmod(DIRECTORY, 01777);
        setenv("TMPDIR", DIRECTORY, 1);
    }
    void TearDown() override {
        if (geteuid() != 0)
            return;
        unsetenv("TMPDIR");
        EXPECT_TRUE(std::filesystem::is_empty(DIRECTORY));
    }

    static ZOL_CString run(const ZOL_CString& command, const ZOL_CString& user, int options = 0) {
        ZOL_UserCommand userCommand(command, user, options);
        userCommand.run();
        return userCommand.output();
    }

    static constexpr char DIRECTORY[] = "/home/tmp";

private:
    std::optional<SmallDisk> mDisk;
};

// Whoever watches the directory, also as a member of the user's group, finds nothing to read or to
// change.
TEST_F(UserCommand, keepsScriptAndOutputFromOthers) {
    const ZOL_CString look =
        "ls $TMPDIR " + ZOL_CString(DIRECTORY) + "; stat -Lc '%h %a %U' /dev/fd/1";
    EXPECT_EQ(run(look, "alice"), "0 600 alice\n");
    EXPECT_EQ(run(look, "root"), "0 600 root\n");
    const StartedBy alice(1500);
    EXPECT_EQ(run(look, ""), "0 600 alice\n");
}

// What his login leaves running would keep a lock of our caller, or write to his files.
TEST_F(UserCommand, givesTheUserNoOtherOpenFile) {
    const int callersFile = fcntl(STDERR_FILENO, F_DUPFD, 100);
    EXPECT_EQ(run("ls /proc/$$/fd | grep ...", "alice"), "");
    close(callersFile);
}

// As in a container that knows no name for its user.
TEST_F(UserCommand, needsNoNameForAnOrdinaryUser) {
    EXPECT_EXIT(
        {
            ZOL_System::setUID(1800);
            EXPECT_EQ(run("id -u", ""), "1800\n");
            _exit(HasFailure());
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(UserCommand, separatesTheOutputFromTheLogin) {
    ZOL_UserCommand command("sh -c 'echo out; echo err >&2; exit 3'", "alice");
    EXPECT_EQ(command.run(), 3);
    EXPECT_EQ(command.loginOutput(), "welcome\nWhich one?\n");
    EXPECT_EQ(command.output(), "out\nerr\n");
    EXPECT_EQ(run("head -c 100000 /dev/zero", "alice").length(), 100000u);
    EXPECT_EQ(run("echo a; echo b", "alice"), "a\nb\n");
}

TEST_F(UserCommand, needsLittleOfTheLoginShell) {
    EXPECT_EQ(run("echo $LANG 2>&1; id -un", "bob", ZOL_UserCommand::LANG_C), "C\nbob\n");
    ZOL_CString output;
    EXPECT_EQ(ZOL_System::executeSysCommand("id -un 2>&1", output, "bob", true), 0);
    EXPECT_EQ(output, "bob\n");
}

TEST_F(UserCommand, takesNoOutputThatTheFullDiskHasCut) {
    EXPECT_THROW(run("sh -c 'yes | head -c 300000; true'", "alice"), ZOL_FileIOException);
}

TEST_F(UserCommand, refusesAFloodAndSurvivesALoss) {
    EXPECT_TRUE(
        raises("PXL6833E", "printed 65 MB", [] { run("truncate -s 65M /dev/fd/1", "alice"); }));
    EXPECT_EQ(run("truncate -s 0 /dev/fd/1", "alice"), "");
}

TEST_F(UserCommand, keepsASecretCommandOutOfTheTrace) {
    const TraceCapture trace(ALL);
    run("true password; echo answer", "alice", ZOL_UserCommand::SECRET);
    EXPECT_TRUE(raises("PXL6572E", "return code 1: ********", [] {
        ZOL_UserCommand("false password", "alice", ZOL_UserCommand::SECRET).answer();
    }));
    EXPECT_EQ(trace.text().find("password"), std::string::npos);
    EXPECT_NE(trace.text().find("answer"), std::string::npos);
}

TEST_F(UserCommand, leavesNoScriptBehindWhenItFails) {
    EXPECT_TRUE(raises("PXL9206E", "-x", [] { run("true", "-x"); }));
    EXPECT_TRUE(raises("PXL6576E", "eve", [] { run("true", "eve"); }));
    // The disk is full in the middle of the script.
    const ZOL_CString longComment(std::string(300000, 'x').c_str());
    EXPECT_THROW(run("touch /home/ran #" + longComment, ""), ZOL_FileIOException);
    EXPECT_FALSE(std::filesystem::exists("/home/ran"));
}

TEST_F(UserCommand, runsCommandsAtOnce) {
    std::list<ZOL_UserCommand> commands;
    // Each waits for the other.
    for (const char* names : {"one two", "two one"})
        commands
            .emplace_back("set " + ZOL_CString(names) +
                              "; cd /home/alice; echo >$1; "
                              "while [ ! -e $2 ]; do sleep 0.01; done; echo $1",
                          "alice")
            .start();
    EXPECT_EQ(commands.front().answer(), "one\n");
    EXPECT_EQ(commands.back().answer(), "two\n");
}

// Each thread has the uids that it needs, and no other one notices.
TEST_F(UserCommand, servesSeveralThreads) {
    std::vector<std::thread> threads;
    std::atomic<int> answers = 0;
    for (const char* user : {"alice", "bob", "alice", "bob"})
        threads.emplace_back([&answers, user] {
            for (int i = 0; i < 10; ++i)
                answers += ZOL_UserCommand("id -un", user).answer() == ZOL_CString(user) + "\n";
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(answers, 40);
    EXPECT_EQ(geteuid(), 0u);
}

TEST_F(UserCommand, letsACommandCleanUpInTheEnd) {
    ZOL_UserCommand session("echo begun; cat; echo cleaned up; exit 3", "alice",
                            ZOL_UserCommand::OPEN_INPUT);
    session.start();
    while (!session.outputSoFar().contains("begun\n"))
        ZOL_System::sleep(10);
    EXPECT_TRUE(session.isRunning());
    EXPECT_EQ(session.run(), 3);
    EXPECT_EQ(session.output(), "begun\ncleaned up\n");
}

// It may go on when nobody is left who could hear that they got lost.
TEST_F(UserCommand, hasRoomForTheAnswersToAnOpenInput) {
    ZOL_UserCommand session("cat; seq 10000", "alice", ZOL_UserCommand::OPEN_INPUT);
    session.start();
    const std::string filler = DIRECTORY + std::string("/filler");
    writeFile(filler, std::string(256 * 1024, 'x'));
    EXPECT_EQ(session.run(), 0);
    EXPECT_TRUE(session.output().contains("\n10000\n"));
    std::filesystem::remove(filler);
}

// Whoever is killed may leave workers behind.
TEST_F(UserCommand, endsAnOpenInputInSpiteOfAForkedWorker) {
    const auto waitFor = [](const char* file) {
        for (int i = 0; i < 1000 && !std::filesystem::exists(file); ++i)
            ZOL_System::sleep(10);
        return std::filesystem::exists(file);
    };
    const pid_t program = fork();
    if (program == 0) {
        ZOL_UserCommand session("touch ~/begun; cat; touch ~/over", "alice",
                                ZOL_UserCommand::OPEN_INPUT);
        session.start();
        waitFor("/home/alice/begun");
        if (fork() != 0)
            raise(SIGKILL);
        waitFor("/home/alice/seen");
        _exit(0);
    }
    waitpid(program, nullptr, 0);
    EXPECT_TRUE(waitFor("/home/alice/over"));
    writeFile("/home/alice/seen", "");
}

// Silence would count as success.
TEST_F(UserCommand, tellsWhenTheLoginHasNotRunIt) {
    const auto outcome = [](int options, bool waits) -> std::string {
        ZOL_UserCommand command("echo ran", "carol", options);
        command.start();
        while (waits && command.isRunning())
            ZOL_System::sleep(10);
        try {
            return command.answer().data();
        } catch (const ZOL_Exception& failure) {
            return failure.getMessage().toAscii()(0, 8).data();
        }
    };
    const struct {
        const char* login;
        std::string outcome, outcomeWithOpenInput;
    } cases[] = {
        {"exec </dev/null", "PXL9133E", "PXL9133E"},
        {"exec 2>>errors", "ran\n", "PXL9133E"},
        {"exec >/dev/null", "ran\n", "ran\n"},
        {"exit 5", "PXL9133E", "PXL9133E"},
        {"python3 -c 'import os; os.lseek(0, 0, 0)'", "ran\n", "ran\n"},
        // More than a socket holds.
        {"yes | head -c 400000 >&2", "ran\n", "ran\n"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.login);
        writeFile("/home/carol/.profile", each.login);
        EXPECT_EQ(outcome(0, false), each.outcome);
        for (const bool waits : {false, true})
            EXPECT_EQ(outcome(ZOL_UserCommand::OPEN_INPUT, waits), each.outcomeWithOpenInput);
    }
}

TEST_F(UserCommand, givesACommandItsInput) {
    ZOL_UserCommand cat("cat", "alice");
    const ZOL_CString text = "it's $HOME `id` \\\nEND_OF_INPUT\nlast";
    cat.setInput(text);
    EXPECT_EQ(cat.answer(), text + "\n");
}

}  // namespace
