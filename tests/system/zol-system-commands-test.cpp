/*
 * Runs shell commands and mounts through ZOL_System as root on a private host with its own users.
 * The tests check which user a command runs as, what it prints and how its failure is reported.
 * StartedBy gives the process a real uid of 1500 while the effective one stays 0, and the uids
 * must be the same again after a command.
 */
#include <gtest/gtest.h>
#include <sys/mount.h>
#include <sys/resource.h>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-system.h"
#include "tests/failure.h"
#include "tests/root-test.h"

namespace {

class SystemCommands : public RootTest {
protected:
    static void SetUpTestSuite() { enterPrivateHost("alice:1500:staff,dba bob:1600"); }

    // What the command prints for the user, and its return code behind it.
    static ZOL_CString run(const ZOL_CString& command, const ZOL_CString& user) {
        ZOL_CString output;
        const int returnCode = ZOL_System::executeSysCommand(command, output, user, false);
        return output + "rc=" + ZOL_System::toCString(returnCode);
    }
};

// The names of the real and of the effective user.
constexpr char WHO[] = "echo $(id -run) $(id -un)";

TEST_F(SystemCommands, runAsTheUserAskedFor) {
    // An empty user name stands for the real user, who is root here and alice below, where only
    // the effective uid is still 0.
    EXPECT_EQ(run(WHO, ""), "root root\nrc=0");
    EXPECT_EQ(run(WHO, "alice"), "alice alice\nrc=0");
    // An unknown user gives a return code and no output, whereas a name that su could read as an
    // option raises.
    EXPECT_EQ(run(WHO, "carol"), "rc=1");
    EXPECT_THROW(run(WHO, "--command=id"), ZOL_IllegalParameterException);

    const StartedBy alice(1500);
    EXPECT_EQ(run(WHO, ""), "alice alice\nrc=0");
    EXPECT_EQ(run(WHO, "bob"), "bob bob\nrc=0");
    EXPECT_EQ(run(WHO, "root"), "root root\nrc=0");
    EXPECT_EQ(getuid(), 1500u);
    EXPECT_EQ(geteuid(), 0u);
}

TEST_F(SystemCommands, ofAnOrdinaryUserRunAsThatUser) {
    // Giving up root cannot be undone, so it happens in a child process, whose exit code carries
    // the failed expectations back. Without root the request for bob has no effect and the command
    // runs as alice.
    EXPECT_EXIT(
        {
            ZOL_System::setUID(1500);
            EXPECT_EQ(run(WHO, "bob"), "alice alice\nrc=0");
            _exit(HasFailure());
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(SystemCommands, keepNoRightsWhenTheyCannotStart) {
    const StartedBy alice(1500);
    rlimit descriptors;
    getrlimit(RLIMIT_NOFILE, &descriptors);
    // With a soft limit of 3 only descriptors 0 to 2 can be open, so no pipe can be made for the
    // command. The hard limit stays, which lets the soft one be raised again.
    const rlimit none = {3, descriptors.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    EXPECT_TRUE(raises("PXL7535W", "/bin/su - 'alice'", [] { run(WHO, "alice"); }));
    setrlimit(RLIMIT_NOFILE, &descriptors);
    EXPECT_EQ(getuid(), 1500u);
}

TEST_F(SystemCommands, reachTheShellUnchanged) {
    // Quotes, a pipe and a dollar sign must survive each shell on the way. Field 2 is "c d", awk
    // adds the quote, and $x is printed as it stands.
    const ZOL_CString command = "printf 'a b|c d' | awk -F'|' '{print $2 \"'\\''\"}'; printf '$x'";
    for (const char* user : {"", "alice"})
        EXPECT_EQ(run(command, user), "c d'\n$xrc=0");

    // New output is appended to what the string already holds.
    ZOL_CString output = "before ";
    ZOL_System::executeSysCommand("printenv LANG", output, "alice", true);
    EXPECT_EQ(output, "before C\n");
}

TEST_F(SystemCommands, raiseWhenTheirFailureIsOne) {
    ZOL_CString output;
    ZOL_System::executeSysCommandEvaluateRc("true", output, "", true);
    // One command fails by its return code, the other dies from a signal, and both must count as
    // failures.
    for (const char* failing : {"exit 2", "kill -9 $$"})
        EXPECT_TRUE(raises("PXL1220E", failing, [&] {
            ZOL_System::executeSysCommandEvaluateRc(failing, output, "", true);
        }));
    ZOL_List<ZOL_ArrayList<ZOL_CString>> matrix;
    // The line "c" has no delimiter and is skipped, which leaves two rows.
    ZOL_System::executeAndParseResults("echo a:b; echo c; echo d:e", ":", matrix, true);
    EXPECT_EQ(matrix.entries(), 2u);
    EXPECT_THROW(ZOL_System::executeAndParseResults("exit 2", ":", matrix, true),
                 ZOL_CmdlineException);
}

TEST_F(SystemCommands, askForTheUsersLoginEnvironment) {
    ZOL_CString value;
    EXPECT_EQ(ZOL_System::getEnvForUser("HOME", value, "alice", true), 0);
    EXPECT_EQ(value, "/home/alice\n");
    // The name becomes part of a shell command, where the semicolon would start a second one.
    EXPECT_THROW(ZOL_System::getEnvForUser("HOME;id", value, "alice", true),
                 ZOL_IllegalParameterException);

    ZOL_List<ZOL_CString> groups = ZOL_System::getGroupsForUser("alice");
    EXPECT_EQ(ZOL_System::listToString(groups), " staff dba");
}

TEST_F(SystemCommands, mountAndUnmountUnderAnyName) {
    // A bind mount stands for an export.
    const ZOL_CString mountPoint = "/home/new/it's $HOME";
    ZOL_System::mountNfs("/home/alice", mountPoint, "bind");
    EXPECT_TRUE(ZOL_System::isFileSystemMountedAtPath(mountPoint));
    // Taken as an option this would unmount everything, and the unmount below would find nothing
    // to do.
    EXPECT_THROW(ZOL_System::unmount("--all"), ZOL_Exception);
    ZOL_System::unmount(mountPoint);
    EXPECT_FALSE(ZOL_System::isFileSystemMountedAtPath(mountPoint));
    EXPECT_THROW(ZOL_System::unmount(mountPoint), ZOL_Exception);
}

}  // namespace
