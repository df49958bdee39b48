#include "library/system/zol-systemextended.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <atomic>
#include <filesystem>
#include <list>
#include <optional>
#include <regex>
#include <thread>
#include <vector>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-keptlogins.h"
#include "library/system/zol-system.h"
#include "library/system/zol-usercommand.h"
#include "sample/private-host.h"
#include "tests/base/trace-capture.h"
#include "tests/catalogue.h"
#include "tests/failure.h"
#include "tests/scratch.h"

namespace {

// Runs commands for alice, whose login prints a line, asks a question and sets a PATH. Temporary
// files lie in a directory like /tmp, and none may be left behind.
class SystemExtended : public testing::Test {
protected:
    static void SetUpTestSuite() {
        if (geteuid() != 0)
            return;
        enterPrivateHost("alice:1500:staff bob:1600 -x:1700");
        // Like some login shells, bob's knows programs and quotation marks, but no redirections.
        writeFile("/home/bob/shell",
                  "#!/bin/sh\n"
                  "printf %s \"$2\" | sed \"s/'[^']*'//g\" | grep -q '[<>&|;=]' && exit 99\n"
                  "exec /bin/sh \"$@\"\n");
        chmod("/home/bob/shell", 0755);
        writeFile("/etc/passwd",
                  std::regex_replace(readFile("/etc/passwd"), std::regex("/home/bob:.*"),
                                     "/home/bob:/home/bob/shell"));
        writeFile(
            "/home/alice/.profile",
            "echo welcome\necho Which one? >&2\nread answer\nPATH=$PATH:$HOME/cycle:$HOME/bin\n");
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

    static ZOL_CString run(const ZOL_CString& command, const ZOL_CString& user, bool langC = false,
                           const ZOL_CString& marker = "") {
        ZOL_CString runOutput, output;
        ZOL_SystemExtended::executeSysCommandFromAndToTempFile(command, runOutput, output, user,
                                                               langC, false, false, marker);
        return output;
    }

    static constexpr char DIRECTORY[] = "/home/tmp";

private:
    std::optional<SmallDisk> mDisk;
};

// Whoever watches the directory, also as a member of the user's group, finds nothing to read or to
// change.
TEST_F(SystemExtended, keepsScriptAndOutputFromOthers) {
    const ZOL_CString look =
        "ls $TMPDIR " + ZOL_CString(DIRECTORY) + "; stat -Lc '%h %a %U' /dev/fd/1";
    EXPECT_EQ(run(look, "alice"), "0 600 alice\n");
    EXPECT_EQ(run(look, "root"), "0 600 root\n");
    const StartedBy alice(1500);
    EXPECT_EQ(run(look, ""), "0 600 alice\n");
}

// What his login leaves running would keep a lock of our caller, or write to his files.
TEST_F(SystemExtended, givesTheUserNoOtherOpenFile) {
    const int callersFile = fcntl(STDERR_FILENO, F_DUPFD, 100);
    EXPECT_EQ(run("ls /proc/$$/fd | grep ...", "alice"), "");
    close(callersFile);
}

TEST_F(SystemExtended, writesAScriptForTheUserAlone) {
    const ZOL_CString name =
        ZOL_SystemExtended::createTempScript("date", "alice", "/home/it's", true, false);
    struct stat status;
    stat(name.data(), &status);
    EXPECT_EQ(status.st_uid, 1500u);
    EXPECT_EQ(status.st_mode & 0777, 0500u);
    EXPECT_EQ(readFile(name.data()), "#!/bin/sh\nLANG=C\ndate > '/home/it'\\''s' 2>&1 \n");
    std::filesystem::remove(name.data());
}

// As in a container that knows no name for its user.
TEST_F(SystemExtended, needsNoNameForAnOrdinaryUser) {
    EXPECT_EXIT(
        {
            ZOL_System::setUID(1800);
            EXPECT_EQ(run("id -u", ""), "1800\n");
            _exit(HasFailure());
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(SystemExtended, separatesTheOutputFromTheLogin) {
    ZOL_CString runOutput = "old", output = "old";
    const int returnCode = ZOL_SystemExtended::executeSysCommandFromAndToTempFile(
        "sh -c 'echo out; echo err >&2; exit 3'", runOutput, output, "alice", false, false, false,
        "");
    EXPECT_EQ(returnCode, 3);
    EXPECT_EQ(runOutput, "welcome\nWhich one?\n");
    EXPECT_EQ(output, "out\nerr\n");
    EXPECT_EQ(run("head -c 100000 /dev/zero", "alice").length(), 100000u);
    EXPECT_EQ(run("echo a; echo b", "alice"), "a\nb\n");
}

TEST_F(SystemExtended, needsLittleOfTheLoginShell) {
    EXPECT_EQ(run("echo $LANG 2>&1; id -un", "bob", true), "C\nbob\n");
    ZOL_CString output;
    EXPECT_EQ(ZOL_System::executeSysCommand("id -un 2>&1", output, "bob", true), 0);
    EXPECT_EQ(output, "bob\n");
}

TEST_F(SystemExtended, cutsTheOutputAtTheMarker) {
    EXPECT_EQ(run("printf 'noise\\nSTART\\na\\nSTART\\n'", "", false, "START"), "a\nSTART\n");
    EXPECT_EQ(run("echo noise", "", false, "START"), "noise\n");
    EXPECT_THROW(run("printf START", "", false, "START"), ZOL_IllegalAccessException);
}

TEST_F(SystemExtended, takesNoOutputThatTheFullDiskHasCut) {
    EXPECT_THROW(run("sh -c 'yes | head -c 300000; true'", "alice"), ZOL_FileIOException);
}

TEST_F(SystemExtended, refusesAFloodAndSurvivesALoss) {
    EXPECT_TRUE(
        raises("PXL6833E", "printed 65 MB", [] { run("truncate -s 65M /dev/fd/1", "alice"); }));
    EXPECT_EQ(run("truncate -s 0 /dev/fd/1", "alice"), "");
}

TEST_F(SystemExtended, keepsASecretCommandOutOfTheTrace) {
    const TraceCapture trace(ALL);
    run("true password; echo answer", "alice");
    EXPECT_TRUE(raises("PXL6572E", "return code 1: ********", [] {
        ZOL_UserCommand("false password", "alice", ZOL_UserCommand::SECRET).answer();
    }));
    EXPECT_EQ(trace.text().find("password"), std::string::npos);
    EXPECT_NE(trace.text().find("answer"), std::string::npos);
}

TEST_F(SystemExtended, changesNoFileBehindALink) {
    const std::string output = std::string(DIRECTORY) + "/output";
    std::filesystem::create_symlink("/etc/shadow", output);
    ZOL_CString runOutput;
    EXPECT_THROW(ZOL_SystemExtended::executeSysCommandFromAndToTempFileReturningFile(
                     "true", runOutput, output.c_str(), "alice", false, false, false),
                 ZOL_FileIOException);
    struct stat status;
    stat("/etc/shadow", &status);
    EXPECT_EQ(status.st_uid, 0u);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    std::filesystem::remove(output);
}

TEST_F(SystemExtended, leavesNoScriptBehindWhenItFails) {
    EXPECT_TRUE(raises("PXL9206E", "-x", [] { run("true", "-x"); }));
    EXPECT_TRUE(raises("PXL6576E", "eve", [] { run("true", "eve"); }));
    // The disk is full in the middle of the script.
    const ZOL_CString longComment(std::string(300000, 'x').c_str());
    EXPECT_THROW(run("touch /home/ran #" + longComment, ""), ZOL_FileIOException);
    EXPECT_FALSE(std::filesystem::exists("/home/ran"));
}

TEST_F(SystemExtended, runsCommandsAtOnce) {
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
TEST_F(SystemExtended, servesSeveralThreads) {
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

TEST_F(SystemExtended, letsACommandCleanUpInTheEnd) {
    ZOL_UserCommand session("echo begun; cat; echo cleaned up; exit 3", "alice",
                            ZOL_UserCommand::OPEN_INPUT);
    session.start();
    while (!session.outputSoFar().contains("begun\n"))
        ZOL_System::sleep(10);
    EXPECT_TRUE(session.isRunning());
    EXPECT_EQ(session.run(), 3);
    EXPECT_EQ(session.output(), "begun\ncleaned up\n");
}

TEST_F(SystemExtended, givesACommandItsInput) {
    ZOL_UserCommand cat("cat", "alice");
    const ZOL_CString text = "it's $HOME `id` \\\nEND_OF_INPUT\nlast";
    cat.setInput(text);
    EXPECT_EQ(cat.answer(), text + "\n");
}

TEST_F(SystemExtended, judgesReturnCodes) {
    ZOL_SystemExtended::checkForMaxRc(1, 1, "", "", "");
    EXPECT_THROW(ZOL_SystemExtended::checkForMaxRc(2, 1, "", "", ""), ZOL_CmdlineException);
    EXPECT_THROW(ZOL_SystemExtended::checkForMaxRc(-1, 10, "", "", ""), ZOL_CmdlineException);
}

TEST_F(SystemExtended, measuresADirectory) {
    const std::filesystem::path directory = "/home/root/it's $HOME";
    std::filesystem::create_directory(directory);
    writeFile(directory / "file", std::string(100 * 1024, 'x'));
    EXPECT_EQ(ZOL_SystemExtended::getDirSize(directory.c_str()), 100 * 1024);
    EXPECT_THROW(ZOL_SystemExtended::getDirSize("/home/root/none"), ZOL_CmdlineException);
}

TEST_F(SystemExtended, findsProgramsInTheUsersPath) {
    std::filesystem::create_directories("/home/alice/bin/kv7set");
    writeFile("/home/alice/bin/kv7level", "");
    // A directory of the PATH that cannot be searched.
    std::filesystem::create_symlink("cycle", "/home/alice/cycle");
    EXPECT_EQ(ZOL_SystemExtended::findExecutableInPath("kv7level", "alice"),
              "/home/alice/bin/kv7level");
    EXPECT_THROW(ZOL_SystemExtended::findExecutableInPath("kv7set", "alice"),
                 ZOL_BinaryNotFoundException);
    for (const char* name : {"", "bin/kv7level"})
        EXPECT_THROW(ZOL_SystemExtended::findExecutableInPath(name, "alice"),
                     ZOL_IllegalAccessException);
    ZOL_CString value;
    EXPECT_THROW(ZOL_SystemExtended::getEnvForUserToTempFile("A;id", value, "alice"),
                 ZOL_IllegalParameterException);
}

TEST_F(SystemExtended, keepsTheVariablesOfALogin) {
    const std::string profile = "/home/alice/.bash_profile";
    const auto ask = [](const char* name) {
        ZOL_CString value;
        ZOL_SystemExtended::getEnvForUserToTempFile(name, value, "alice");
        return value;
    };
    writeFile(profile, "export A=-n B='two  words'\n");
    {
        const ZOL_KeptLogins logins({"$NONE", "$B"});
        EXPECT_EQ(ask("A"), "-n\n");
        writeFile(profile, "export B=new C=new\n");
        EXPECT_EQ(ask("NONE"), "\n");
        EXPECT_EQ(ask("B"), "two words\n");
        EXPECT_EQ(ask("C"), "new\n");
    }
    EXPECT_EQ(ask("B"), "new\n");
    std::filesystem::remove(profile);
}

TEST_F(SystemExtended, tracesOpenFiles) {
    const int descriptor = open("/dev/null", O_WRONLY | O_APPEND);
    const TraceCapture trace(APPLICATION_MIN);
    ZOL_SystemExtended::traceFileDescriptor(descriptor);
    close(descriptor);
    ZOL_SystemExtended::traceFileDescriptor(descriptor);
    const std::regex lines(".*/dev/null with fileDescriptor: " + std::to_string(descriptor) +
                           "\\n.*append \\n.*write-only \\n");
    EXPECT_TRUE(std::regex_match(trace.text(), lines)) << trace.text();
}

}  // namespace
