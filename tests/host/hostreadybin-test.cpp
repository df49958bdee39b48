/*
 * Runs the installed hostreadybin through the shell and checks what its caller gets: the line on
 * the screen, the exit code, the log, its XML twin and the trace. Each test works in a scratch
 * directory of its own, so relative names such as check.log end up there and files() tells what a
 * run has left behind. Whether a log is accepted depends on who may write to its directory as well
 * as on the file, so tests set the modes of both with care.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <ctime>
#include <filesystem>
#include <set>
#include <string>

#include "tests/host/program.h"
#include "tests/places.h"
#include "tests/scratch.h"
#include "tests/working-directory.h"

namespace {

using testing::ContainsRegex;
using testing::EndsWith;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Not;
using testing::StartsWith;

constexpr uid_t NOBODY = 65534;

// Uses lstat, so a link is described itself and not its target. For a missing file all fields stay
// 0, which reads like owner root.
struct stat status(const std::string& path) {
    struct stat result = {};
    lstat(path.c_str(), &result);
    return result;
}

class Hostreadybin : public testing::Test {
protected:
    // The files of the current directory.
    static std::string files() {
        // Directory entries come in no fixed order; the set sorts them. Each name gets a space
        // after it, as in "check.log check.logXML ".
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator("."))
            names.insert(entry.path().filename());
        std::string all;
        for (const std::string& name : names)
            all += name + " ";
        return all;
    }

    // Must stand before mHere, which takes its path. Members go in reverse order, so mHere ends
    // first, while the directory still exists.
    const ScratchDirectory mScratch;
    const WorkingDirectory mHere{mScratch.path()};
};

// The last row asks for 4294967360, which is 4294967296 + 64. Cut to 32 bits it would be 64, the
// message of the row before, so the number has to be refused and not shortened.
TEST_F(Hostreadybin, answersWithOneLineAndAnExitCode) {
    struct {
        const char* options;
        const char* output;
        int exitCode;
    } cases[] = {
        {"-f get_db_log_mode", "TRUE\n", 0},
        {"-f get_kv7_tablespace_format", "TRUE\n", 0},
        {"-f test_xml", "ERROR\n", 0},
        // What it warns of counts.
        {"-f same_storage_device_warn", "FALSE\n", 1},
        // The message brings a line end of its own.
        {"-f get_message -i 64",
         "PXL0064E The option  is unknown or lacks its value. The option -h explains all "
         "options.\n\n",
         0},
        {"-f get_message -i 4294967360",
         "PXL9207E A value is too large (zol-number, line 234).\nERROR\n", 2},
    };
    for (const auto& each : cases) {
        const Result run = hostreadybin(std::string("-u root -l check.log ") + each.options);
        EXPECT_EQ(run.output, each.output) << each.options;
        EXPECT_EQ(run.exitCode, each.exitCode) << each.options;
    }
}

// Each call must fail with 2 and show the usage first, then ERROR and the reason. In the last row
// the unknown -z counts although -h stands before it.
TEST_F(Hostreadybin, explainsAWrongCall) {
    struct {
        const char* options;
        const char* message;
    } cases[] = {
        {"-f get_fs_type -u root -t", "PXL0364E The option -l "},
        {"-f get_fs_type -u root -t -l /no/such/check.log", "PXL8531E "},
        {"-z", "PXL0064E The option -z "},
        {"'-?'", "PXL0064E The option -? "},
        {"-f get_fs_type -l", "PXL0064E The option -l "},
        {"-u -t", "PXL0065E The option -u "},
        {"-h -z", "PXL0064E The option -z "},
    };
    for (const auto& each : cases) {
        const Result run = hostreadybin(each.options + std::string(" 2>&1"));
        EXPECT_THAT(run.output, StartsWith("Usage: " INSTALLED "/hostreadybin\n\n"));
        // The last line is what stays on the screen.
        EXPECT_THAT(run.output, HasSubstr(std::string("\n\nERROR\n") + each.message));
        EXPECT_EQ(run.exitCode, 2) << each.options;
    }
    // Some of these calls ask for a trace with -t, but a call that is refused leaves neither a
    // trace nor a log.
    EXPECT_EQ(files(), "");
}

TEST_F(Hostreadybin, showsItsUsage) {
    const Result run = hostreadybin("-h -f nothing");
    EXPECT_THAT(run.output, StartsWith("Usage: " INSTALLED "/hostreadybin\n"
                                       "\n"
                                       "               -f <function>\n"
                                       "                    Function to execute\n"
                                       "\n"
                                       "               -u <user>\n"));
    EXPECT_THAT(run.output, HasSubstr("\n"
                                      "               [-h ]\n"
                                      "                    Display help.\n"
                                      "\n"
                                      "where:\n"
                                      "<function> get_db_version|get_db_log_mode|"));
    EXPECT_THAT(run.output, EndsWith("\n\n"));
    EXPECT_EQ(run.exitCode, 0);
}

// The second run sends its error output to where the normal output goes and only then drops the
// latter. In the other order nothing would be left to look at.
TEST_F(Hostreadybin, logsWhatACheckFound) {
    hostreadybin("-f same_storage_device_warn -u root -l check.log");
    // Who has made the wrong call looks at the screen.
    EXPECT_THAT(hostreadybin("-f no_such_function -u root -l check.log 2>&1 >/dev/null").output,
                StartsWith("PXL6507E "));
    EXPECT_EQ(
        readFile("check.log"),
        "PXL9040I Start of check kdr.warn_same_storage_device\n"
        "PXL6614I Checks whether volumes that belong together lie on one storage system.\n"
        "PXL6617W The volumes of the database lie on several storage systems. Move them to one.\n"
        "PXL9041I End of check kdr.warn_same_storage_device\n"
        "PXL0024I Return code of this run: 1 (0: no errors or warnings, 1: errors or warnings, 2: "
        "it failed).\n"
        "PXL6507E There is no function no_such_function. The option -h lists all functions.\n");
    EXPECT_EQ(
        readFile("check.logXML"),
        "<CheckElement partitionNumber=\"0\" propertyName=\"kdr.warn_same_storage_device\" >\n"
        "<CheckDescription partitionNumber=\"0\" >PXL6614I Checks whether volumes that belong "
        "together lie on one storage system.</CheckDescription>\n"
        "<CheckWarning partitionNumber=\"0\" >PXL6617W The volumes of the database lie on "
        "several storage systems. Move them to one.</CheckWarning>\n"
        "</CheckElement>\n");
}

TEST_F(Hostreadybin, framesASeriesOfChecks) {
    writeFile("check.log", "of the last series\n");
    writeFile("check.logXML", "of the last series\n");
    // The caller's own name serves as owner, so this test needs no root. The output of id ends
    // with a line end, which is cut off.
    const std::string user = runCommand("id --user --name").output;
    const std::string owner = " -l check.log -u " + user.substr(0, user.length() - 1);
    const long before = std::time(nullptr);
    const Result start = hostreadybin("-f print_start_message" + owner);
    EXPECT_GE(std::stol(start.output), before);
    EXPECT_EQ(start.exitCode, 0);
    EXPECT_THAT(readFile("check.log"),
                MatchesRegex("hostreadybin: .*\n- Version 8.1.0.1 -\nLinux x86_64, build 821A of "
                             "Feb 16 2017\n.*\nCopyright .*\nPXL0005I Started: [^\n]*\n"));
    EXPECT_EQ(readFile("check.logXML"), "");

    const Result close = hostreadybin("-f print_close_message" + owner + " -a " + start.output);
    const long seconds = std::stol(close.output) - std::stol(start.output);
    EXPECT_GE(seconds, 0);
    // The seconds have two digits. After 65 seconds, 65 % 60 is 5, 100 + 5 gives "105", and
    // without its first digit that is "05 seconds". Larger units are left to the pattern.
    const std::string lastUnit = std::to_string(100 + seconds % 60).substr(1) + " seconds";
    EXPECT_THAT(readFile("check.log"), ContainsRegex("PXL0021I Time taken: .*" + lastUnit));
}

// Recursive runs write them as the owner of the database.
TEST_F(Hostreadybin, givesNewLogsToTheDatabaseOwner) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    hostreadybin("-f print_start_message -u nobody -l check.log");
    EXPECT_EQ(status("check.log").st_uid, NOBODY);
    EXPECT_EQ(status("check.logXML").st_uid, NOBODY);
}

TEST_F(Hostreadybin, tracesWithoutPasswordsAndWhereTheLogIs) {
    // The umask would turn 0666 into 0644, so the mode checked below shows that the program sets
    // it itself. The slashes given to -P must become underscores in the name of the trace, or it
    // would lie in another directory.
    const Result run = runCommand("umask 022; LC_ALL=C '" INSTALLED
                                  "/hostreadybin' -f get_db_log_mode -u root -l check.log -P "
                                  "a/../../3 -tRcatalog/secret@db -d SALES");
    EXPECT_EQ(run.output, "TRUE\n");
    EXPECT_THAT(files(), MatchesRegex("check.log check.logXML hostreadybin\\.[^ ]*\\.a_.._.._3\\."
                                      "get_db_log_mode\\.[0-9]{14}\\.trace "));
    // Names are sorted, so the trace stands behind the two logs. Their names are cut off here, and
    // next the space at the end.
    const std::string name = files().substr(std::string("check.log check.logXML ").length());
    const std::string file = name.substr(0, name.length() - 1);
    EXPECT_EQ(status(file).st_mode & 0777, 0666u);
    const std::string trace = readFile(file);
    // The value behind -tR has 17 characters and shows as eight stars, so not even its length is
    // told.
    EXPECT_THAT(trace, HasSubstr(" \"-tR********\" \"-d\" \"SALES\"\n"));
    EXPECT_THAT(trace, HasSubstr("\nLC_ALL=\n"));
    EXPECT_THAT(trace, HasSubstr("flags: FILEIO_MAX "));
    EXPECT_THAT(trace, HasSubstr("Trace ended at "));
    EXPECT_THAT(trace, Not(HasSubstr("secret")));
    EXPECT_THAT(readFile("check.log"),
                StartsWith("PXL0461I A trace is written to " + mScratch / file + " (process "));
}

TEST_F(Hostreadybin, aRecursiveRunGoesOnWithTheTraceOfItsParent) {
    writeFile("parent.trace", "parent\n");
    // A mode unlike the 0666 of a new trace, to show that an existing one keeps its own.
    chmod("parent.trace", 0640);
    hostreadybin("-f get_db_log_mode -u root -l check.log -y -t -x parent.trace");
    EXPECT_THAT(readFile("parent.trace"), StartsWith("parent\n"));
    EXPECT_THAT(readFile("parent.trace"), HasSubstr("Trace ended at "));
    EXPECT_EQ(status("parent.trace").st_mode & 0777, 0640u);
    EXPECT_EQ(files(), "check.log check.logXML parent.trace ");
}

// Where the log belongs, there is something that must not be harmed.
TEST_F(Hostreadybin, writesIntoNoFileOfSomebodyElse) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // Anybody may now create files here, as in /tmp, so a name found here need not come from root
    // or the user of -u.
    chmod(".", 01777);
    writeFile("other", "precious");
    chown("other", 4711, 4711);
    std::filesystem::create_symlink("other", "link");
    writeFile("root", "precious");
    std::filesystem::create_hard_link("root", "second-name");
    mkfifo("pipe", 0666);
    std::filesystem::create_directory("directory");
    // A link to this very directory, given to the other id by lchown, which changes the link and
    // not its target. So way/root is the file root, and way/new would be created as new.
    std::filesystem::create_directory_symlink(".", "way");
    lchown("way", 4711, 4711);
    const std::pair<const char*, std::string> logs[] = {
        {"PXL6851E ", "other"},   {"PXL4008E ", "link"},      {"PXL4008E ", "second-name"},
        {"PXL4008E ", "pipe"},    {"PXL4008E ", "directory"}, {"PXL4008E ", "way/root"},
        {"PXL4008E ", "way/new"},
    };
    for (const auto& [reason, log] : logs) {
        const Result start = hostreadybin("-f print_start_message -u nobody -l " + log);
        EXPECT_THAT(start.output, StartsWith(reason));
        EXPECT_THAT(start.output, HasSubstr("/" + log));
        // This would be the text of errno 0, printed where no system call has failed.
        EXPECT_THAT(start.output, Not(HasSubstr("(Success)")));
        EXPECT_THAT(start.output, EndsWith("\nERROR\n"));
        EXPECT_EQ(start.exitCode, 2);
        // A check goes on without its log: the messages come out on the screen before the result,
        // and the exit code is that of the warning.
        const Result check = hostreadybin("-f same_storage_device_warn -u nobody -l " + log);
        EXPECT_THAT(check.output, StartsWith("PXL9040I "));
        EXPECT_THAT(check.output, EndsWith("\nFALSE\n"));
        EXPECT_EQ(check.exitCode, 1);
    }
    EXPECT_EQ(readFile("other") + readFile("root"), "preciousprecious");
    EXPECT_EQ(status("other").st_uid, 4711u);
    EXPECT_EQ(status("root").st_uid, 0u);
    EXPECT_FALSE(std::filesystem::exists("new"));
}

// Only root can have put it there: his own link, a second name, or the log of another database.
TEST_F(Hostreadybin, writesToWhateverLiesWhereOnlyRootWrites) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    writeFile("log", "old");
    chown("log", 4711, 4711);
    std::filesystem::create_symlink("log", "link");
    std::filesystem::create_hard_link("log", "second-name");
    for (const std::string name : {"log", "link", "second-name"}) {
        EXPECT_EQ(hostreadybin("-f print_start_message -u nobody -l " + name).exitCode, 0) << name;
        EXPECT_THAT(readFile("log"), StartsWith("hostreadybin: "));
        EXPECT_EQ(status("log").st_uid, NOBODY);
        writeFile("log", "old");
    }
}

TEST_F(Hostreadybin, putsNothingBesideADevice) {
    // The XML log is named after the log with XML added, which for /dev/null would be a new file
    // among the devices.
    EXPECT_EQ(hostreadybin("-f print_start_message -u root -l /dev/null").exitCode, 0);
    EXPECT_FALSE(std::filesystem::exists("/dev/nullXML"));
}

// The user may start the program with the rights of root.
TEST_F(Hostreadybin, opensLogsWithTheRightsOfItsCaller) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    std::filesystem::permissions(".", std::filesystem::perms(0755));
    std::filesystem::create_directory("EN_US");
    // The program finds its messages beside itself, so a copy needs them too.
    std::filesystem::copy(INSTALLED "/EN_US/kdr.cat", "EN_US");
    std::filesystem::copy(INSTALLED "/hostreadybin", ".");
    // The set-user-ID bit: the copy belongs to root and runs with his rights, whoever starts it.
    std::filesystem::permissions("hostreadybin", std::filesystem::perms(04755));
    writeFile("shadow", "precious");
    std::filesystem::create_directory("mine");
    chown("mine", NOBODY, NOBODY);

    const std::string start =
        "setpriv --reuid nobody --regid nogroup --clear-groups ./hostreadybin -t -u nobody ";
    // The user nobody cannot write to shadow himself. The refusal must also come before a trace is
    // made: -t is part of start, and no trace is among the files.
    const Result refused = runCommand(start + "-f print_start_message -l shadow");
    EXPECT_THAT(refused.output, StartsWith("PXL4008E "));
    EXPECT_EQ(refused.exitCode, 2);
    EXPECT_EQ(readFile("shadow"), "precious");
    EXPECT_EQ(files(), "EN_US hostreadybin mine shadow ");

    EXPECT_EQ(runCommand(start + "-f print_start_message -l mine/log").exitCode, 0);
    EXPECT_EQ(status("mine/log").st_uid, NOBODY);
    // Only root may work as somebody else.
    const Result other = runCommand(start + "-f get_db_log_mode -l mine/log -u root");
    EXPECT_EQ(other.output, "ERROR\n");
    EXPECT_THAT(readFile("mine/log"), HasSubstr("PXL9131E The database of root may be "));
}

// The messages lie beside the target and not beside the link, so the link has to be followed to
// find them. The next test shows a program that has none.
TEST_F(Hostreadybin, findsItsFilesBehindALink) {
    std::filesystem::create_symlink(INSTALLED "/hostreadybin", "link");
    EXPECT_EQ(runCommand("./link -f get_db_log_mode -u root -l check.log").output, "TRUE\n");
}

TEST_F(Hostreadybin, saysErrorAndNothingElseWithoutItsCatalogue) {
    std::filesystem::copy(INSTALLED "/hostreadybin", ".");
    const Result run = runCommand("./hostreadybin -f get_db_log_mode -u root -l check.log");
    EXPECT_EQ(run.output, "ERROR\n");
    EXPECT_EQ(run.exitCode, 2);
}

// Each write to /dev/full fails for want of space, and >&- closes the output. The failure must
// show in the exit code, and the log may not speak of a result that was not delivered.
TEST_F(Hostreadybin, aResultThatNobodyGetsIsAFailure) {
    for (const std::string redirection : {">/dev/full", ">&-"})
        EXPECT_EQ(hostreadybin("-f get_db_log_mode -u root -l check.log " + redirection).exitCode,
                  2);
    EXPECT_THAT(readFile("check.log"), Not(HasSubstr("TRUE")));
}

}  // namespace
