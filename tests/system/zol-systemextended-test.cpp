#include "library/system/zol-systemextended.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <regex>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-keptlogins.h"
#include "tests/base/trace-capture.h"
#include "tests/catalogue.h"
#include "tests/root-test.h"
#include "tests/scratch.h"
#include "tests/working-directory.h"

namespace {

class SystemExtended : public RootTest {
protected:
    static void SetUpTestSuite() {
        if (geteuid() != 0)
            return;
        enterPrivateHost("alice:1500:staff");
        writeFile("/home/alice/.profile", "echo welcome\nPATH=.:$PATH:$HOME/cycle:$HOME/bin\n");
    }
};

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

TEST_F(SystemExtended, cutsTheOutputAtTheMarker) {
    ZOL_CString runOutput = "old", output = "old";
    const auto run = [&](const char* command) {
        return ZOL_SystemExtended::executeSysCommandFromAndToTempFile(
            command, runOutput, output, "alice", false, false, false, "START");
    };
    EXPECT_EQ(run("printf 'noise\\nSTART\\na\\nSTART\\n'; exit 3"), 3);
    EXPECT_EQ(runOutput, "welcome\n");
    EXPECT_EQ(output, "a\nSTART\n");
    run("echo noise");
    EXPECT_EQ(output, "noise\n");
    EXPECT_THROW(run("printf START"), ZOL_IllegalAccessException);
}

TEST_F(SystemExtended, changesNoFileBehindALink) {
    const ScratchDirectory directory;
    const std::string output = directory / "output";
    std::filesystem::create_symlink("/etc/shadow", output);
    ZOL_CString runOutput;
    EXPECT_THROW(ZOL_SystemExtended::executeSysCommandFromAndToTempFileReturningFile(
                     "true", runOutput, output.c_str(), "alice", false, false, false),
                 ZOL_FileIOException);
    struct stat status;
    stat("/etc/shadow", &status);
    EXPECT_EQ(status.st_uid, 0u);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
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
    // Strangers may have put something into the working directory.
    writeFile("/home/brbackup", "");
    const WorkingDirectory here("/home");
    for (const char* name : {"kv7set", "brbackup"})
        EXPECT_THROW(ZOL_SystemExtended::findExecutableInPath(name, "alice"),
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
