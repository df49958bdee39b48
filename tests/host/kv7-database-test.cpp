// A KV7 database from end to end: its owner has little rights, the program lends him those of root.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "tests/host/database-host.h"
#include "tests/root-test.h"

namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::Not;

constexpr char ONE_PARTITION[] = R"(
instance kv7prd
database PRD
path /home/db/data/PRD
config LOGPATH /home/db/log
tablespace USERSPACE
container /home/db/data/1
container /home/db/data/2
)";

// Lines that begin with @ and a number hold for that partition only; path has none and so turns up
// in the files of all three. Partitions 0 and 1 share a host, the last has its own.
constexpr char THREE_PARTITIONS[] = R"(
instance kv7prd
set KV7_WORKLOAD SAP
partition 0 hosta
partition 1 hosta
partition 2 hostb
database PRD
path /home/db/data/PRD
@0 config LOGPATH /home/db/log/0
@1 config LOGPATH /home/db/log/1
@2 config LOGPATH /home/db/log/2
tablespace USERSPACE
@0 container /home/db/data/0
@1 container /home/db/data/1
@2 container /home/db/data/2
)";

// Its tests share one private host, which lasts as long as the process. A test first describes its
// database, which also begins a new series of checks, so it does not start with the facts of the
// test before.
class Kv7Database : public RootTest {
protected:
    static constexpr char CALLS[] = "/home/kv7prd/sqllib/calls.log";

    static void SetUpTestSuite() { enterDatabaseHost(); }

    // What the instance is asked from now on is recorded.
    static void describe(const std::string& description) {
        // Has to come before the record is emptied: describing the host also starts a series of
        // checks, and what that asks must not be counted. The file may be written by everybody,
        // not only by root, who creates it.
        describeHost(description);
        writeFile(CALLS, "");
        fs::permissions(CALLS, fs::perms(0666));
    }
    static std::string calls() {
        // Reading also empties the file, so each call returns what was asked since the one before.
        const std::string calls = readFile(CALLS);
        fs::resize_file(CALLS, 0);
        return calls;
    }

    // Where recursive runs work.
    static std::set<std::string> workplaces() {
        std::set<std::string> names;
        for (const char* directory : {"/tmp", "/home/kv7prd/sqllib"})
            for (const auto& entry : fs::directory_iterator(directory))
                names.insert(entry.path());
        return names;
    }
};

TEST_F(Kv7Database, isExaminedOnceAndLeavesNothingBehind) {
    const struct {
        const char* description;
        const char* environment;
        const char* processing;
        const char* files;
    } cases[] = {
        {ONE_PARTITION, "KV7\n", "SERIAL\n",
         "Database is multi-partitioned: 0\n\nDatabase is a Tessel instance: 0\n"
         "Database files: \n/home/db/data/1, /home/db/data/2, /home/db/data/PRD\n\n"
         "Log files: \n/home/db/log\n\n\n"},
        {THREE_PARTITIONS, "KV7-SAP\n", "PARALLEL\n",
         "Database is multi-partitioned: 1\n\nDatabase is a Tessel instance: 0\n"
         "Database files of partition 0 on hosta: \n/home/db/data/0, /home/db/data/PRD\n\n"
         "Log files of partition 0 on hosta: \n/home/db/log/0\n\n"
         "Database files of partition 1 on hosta: \n/home/db/data/1, /home/db/data/PRD\n\n"
         "Log files of partition 1 on hosta: \n/home/db/log/1\n\n"
         "Database files of partition 2 on hostb: \n/home/db/data/2, /home/db/data/PRD\n\n"
         "Log files of partition 2 on hostb: \n/home/db/log/2\n\n\n"},
    };
    for (const auto& each : cases) {
        describe(each.description);
        const std::set<std::string> before = workplaces();
        EXPECT_EQ(check("get_application_environment").output, each.environment);
        EXPECT_EQ(check("get_processing_type").output, each.processing);
        EXPECT_EQ(check("get_db_name").output, "PRD\n");
        const std::string facts = "hostreadyutil output starts here:\n" + std::string(each.files);
        EXPECT_EQ(check("collect_db_data").output, facts);

        // Forgets what the first round asked. The same questions again must be answered from the
        // collected facts, so the record stays empty.
        calls();
        EXPECT_EQ(check("get_application_environment").output, each.environment);
        EXPECT_EQ(check("collect_db_data").output, facts);
        EXPECT_EQ(calls(), "");
        // The workplaces are compared only after the close of the series, by when nothing of the
        // checks may be left.
        EXPECT_EQ(check("print_close_message -a 1").exitCode, 0) << checkLog();
        EXPECT_EQ(workplaces(), before);
        // Root can also call what the runs on partitions do.
        EXPECT_THAT(check("collect_partition_data -P 0").output, HasSubstr("ZOL_CollectorKv7"));
    }
}

TEST_F(Kv7Database, isExaminedWhateverItsCallerHandsDown) {
    describe(sample("partitioned"));
    // The umask leaves new files without any rights, and an ignored SIGCHLD is inherited, which
    // makes waitpid fail with ECHILD once the children have ended. The program must cope with
    // both. check() takes no such prefix, so the command is written out.
    EXPECT_EQ(runCommand("umask 777; KDRXRBENVIRONMENT=/home/run/state env --ignore-signal=CHLD "
                         "/home/hostready/hostreadybin -l /home/run/check.log -u kv7prd "
                         "-f validate_volumegroup_layout")
                  .output,
              "TRUE\n")
        << checkLog();
}

// Where users come from a directory service, a login can take long.
TEST_F(Kv7Database, makesItsOwnerLogInSeldom) {
    // The order of the rows matters: one without a description goes on with the host and the facts
    // of the row before, so same_storage_device needs no login at all.
    const struct {
        std::string description;
        const char* function;
        const char* result;
        std::size_t logins;
    } checks[] = {
        {sample("sound"), "validate_volumegroup_layout", "TRUE\n", 2},
        {"", "same_storage_device", "TRUE\n", 0},
        // And one for each host.
        {sample("partitioned") + "group data0vg\nvolume data1 /home/db/data1 xfs\n",
         "validate_volumegroup_layout", "TRUE\n", 4},
        {"", "validate_shared_volumes", "FALSE\n", 1},
    };
    for (const auto& each : checks) {
        if (!each.description.empty())
            describe(each.description);
        // After describe, since a new description undoes the counting, and its own start message
        // is not to count.
        const CallLog logins = countLogins();
        EXPECT_EQ(check(each.function).output, each.result) << checkLog();
        EXPECT_EQ(logins.take(), each.logins) << each.function;
    }
}

TEST_F(Kv7Database, answersForEveryKindOfOwner) {
    const char* const CLUSTER =
        "instance kv7prd\npartition 0 hosta 0 neta - MEMBER\n"
        "partition 128 hosta 0 neta - CF\ndatabase PRD\n"
        "path /db\nconfig LOGPATH /log\n";
    const struct {
        const char* description;
        const char* profile;
        const char* function;
        const char* output;
        const char* message;
    } cases[] = {
        {ONE_PARTITION, "", "is_vg_layout_supported", "TRUE\n", ""},
        {CLUSTER, "", "is_vg_layout_supported", "FALSE\n", "PXL9043W"},
        {ONE_PARTITION, "KV7INSTANCE=", "is_vg_layout_supported", "FALSE\n", ""},
        {ONE_PARTITION, "KV7INSTANCE=", "get_application_environment", "QEB\n", "PXL9039W"},
        {ONE_PARTITION, "X; exit 3", "get_application_environment", "ERROR\n", "PXL9133E"},
        {"instance kv7prd\nversion 9.7 pack 4\ndatabase PRD\n", "", "get_db_version", "9.7FP4\n",
         ""},
        {ONE_PARTITION, "KV7INSTANCE=", "get_db_version", "UNAVAILABLE\n", "PXL6573E"},
        {ONE_PARTITION, "", "is_asm_instance", "FALSE\n", ""},
        {ONE_PARTITION, "KV7INSTANCE= ORACLE_SID=ORCL", "is_asm_instance", "ERROR\n",
         "sqlplus: not found"},
    };
    for (const auto& each : cases) {
        describe(each.description);
        // The row's text follows export: "KV7INSTANCE=" empties that variable, and "X; exit 3"
        // ends the shell that reads the profile with status 3.
        std::ofstream("/home/kv7prd/sqllib/kv7profile", std::ios::app)
            << "export " << each.profile << "\n";
        const Result result = check(each.function);
        EXPECT_EQ(result.output, each.output) << each.function << '\n' << checkLog();
        EXPECT_THAT(checkLog(), HasSubstr(each.message));
        // The exit code follows the log and not the answer: FALSE with no message expected gives
        // 0, UNAVAILABLE with PXL6573E gives 1.
        EXPECT_EQ(result.exitCode, *each.message ? 1 : 0) << each.function;
    }
}

TEST_F(Kv7Database, isNamedWhereThereAreSeveral) {
    describe(std::string(ONE_PARTITION) + "database TEST\n");
    const Result result = check("is_vg_layout_supported");
    EXPECT_EQ(result.output, "ERROR\n");
    EXPECT_EQ(result.exitCode, 1);
    EXPECT_THAT(checkLog(), HasSubstr("PXL6570E KV7 instance kv7prd holds several databases. "));
    EXPECT_EQ(check("is_vg_layout_supported -d PRD").output, "TRUE\n") << checkLog();
    // No -d here: the choice made by the check before is among the facts of the series.
    EXPECT_EQ(check("get_db_name").output, "PRD\n");
}

TEST_F(Kv7Database, tellsWhatFailedOnAPartition) {
    // Only the third partition, on the other host, fails; the log must lead to it and say nothing
    // of partition 1.
    describe(std::string(THREE_PARTITIONS) + "@2 fail kv7GetSnapshot -1\n");
    const std::set<std::string> before = workplaces();
    const Result result = check("collect_db_data");
    EXPECT_EQ(result.output, "ERROR\n");
    EXPECT_EQ(result.exitCode, 2);
    EXPECT_THAT(checkLog(), HasSubstr("PXL9048E There were errors on partition 2 on host hostb"));
    EXPECT_THAT(checkLog(), HasSubstr("PXL6819E The snapshot monitor of KV7 gave no data"));
    EXPECT_THAT(checkLog(), Not(HasSubstr("partition 1")));
    EXPECT_THAT(checkLog(), Not(HasSubstr("Internal error")));
    // Nobody has learnt of the copy that this collection made.
    EXPECT_EQ(check("print_close_message -a 1").exitCode, 0) << checkLog();
    EXPECT_EQ(workplaces(), before);
}

// What his own run logs reaches every log of the run that has started it, once.
TEST_F(Kv7Database, namesTheReasonThatItsOwnerHasFound) {
    const struct {
        const char* fault;
        const char* result;
        const char* reason;
    } cases[] = {
        {"database PRD active no\n", "ERROR\n", "PXL9080E The KV7 database PRD is not active."},
        {"fail kv7GetSnapshot -1\n", "ERROR\n", "PXL6819E"},
        // He finds the files all the same.
        {"fail kv7GetSnapshotSize 5 call 1\n", "TRUE\n", "PXL6825E"},
    };
    for (const auto& each : cases) {
        // The fault is added behind the sample, since later lines win over earlier ones.
        describe(sample("sound") + each.fault);
        const Result result = check("validate_volumegroup_layout");
        EXPECT_EQ(result.output, each.result) << checkLog();
        // Even the row with TRUE ends with 1, because an error was logged on the way.
        EXPECT_EQ(result.exitCode, 1);
        for (const char* log : {"/home/run/check.log", "/home/run/check.logXML"}) {
            const std::string text = readFile(log);
            EXPECT_NE(text.find(each.reason), text.npos) << text;
            // First and last place are the same only if the reason occurs just once.
            EXPECT_EQ(text.find(each.reason), text.rfind(each.reason)) << text;
        }
    }
}

// He writes the state file himself, and the program has the rights of root.
TEST_F(Kv7Database, lendsItsOwnerItsRightsButNoOtherUser) {
    describe(sample("partitioned"));
    // Runs the program as kv7prd with a state file and a log in his home. su without a dash is no
    // login, so his profile is read by hand. The command stands in single quotes, so function may
    // hold none.
    const auto runAsOwner = [](const std::string& function) {
        return runCommand(
            "su kv7prd -c '. ~/.profile; KDRXRBENVIRONMENT=~/state /home/hostready/hostreadybin "
            "-u kv7prd -l ~/check.log -f " +
            function + "'");
    };
    for (const char* function : {"get_db_name", "validate_volumegroup_layout", "get_fs_type"})
        EXPECT_EQ(runAsOwner(function).output, check(function).output) << function;
    EXPECT_EQ(runAsOwner("same_storage_device").output, "TRUE\n");
    std::string state = readFile("/home/kv7prd/state");
    // Text in the state file carries its length: kv7prd has 6 letters, root has 4. The owner and
    // his id 1500 become root and 0. If the format changes, find gives npos and replace throws, so
    // the test cannot pass with an unchanged file.
    const std::string owner = "string=6,kv7prd\nint=1500\n";
    state.replace(state.find(owner), owner.length(), "string=4,root\nint=0\n");
    writeFile("/home/kv7prd/state", state);
    EXPECT_EQ(runAsOwner("collect_db_data").output, "ERROR\n");
    EXPECT_THAT(
        readFile("/home/kv7prd/check.log"),
        HasSubstr("PXL6574E The checks before this one have examined database PRD of user root"));
}

// His PATH tells where the instance is.
TEST_F(Kv7Database, putsNothingIntoADirectoryOfRootForItsOwner) {
    describe(THREE_PARTITIONS);
    // An open directory with a copy of kv7level, put first in his PATH. As bin/kv7level lies below
    // sqllib, open/kv7level makes /home/root look like the directory of the instance, where the
    // program would put its copy.
    fs::create_directories("/home/root/open");
    fs::permissions("/home/root/open", fs::perms(01777));
    fs::copy("/home/kv7prd/sqllib/bin/kv7level", "/home/root/open/kv7level");
    std::ofstream("/home/kv7prd/sqllib/kv7profile", std::ios::app)
        << "PATH=/home/root/open:$PATH\n";
    // Forged facts give him the id of root.
    check("get_db_name");
    std::string facts = readFile("/home/run/state");
    const std::string id = "string=6,kv7prd\nint=";
    // The 4 covers the digits of 1500, so int=1500 becomes int=0.
    facts.replace(facts.find(id + "1500"), id.length() + 4, id + "0");
    writeFile("/home/run/state", facts);
    EXPECT_EQ(check("collect_db_data").output, "ERROR\n");
    EXPECT_FALSE(fs::exists("/home/root/hostreadybin"));
    EXPECT_THAT(checkLog(), HasSubstr("/home/root"));
    fs::remove_all("/home/root/open");
}

// Each traced run leaves files; the program's own directory must not fill up.
TEST_F(Kv7Database, tracesForItsOwnerAmongHisFiles) {
    describe(ONE_PARTITION);
    runCommand(
        "su - kv7prd -c '/home/hostready/hostreadybin -t -u kv7prd -l ~/log -f get_fs_type'");
    EXPECT_FALSE(fs::exists("/home/hostready/logs"));
    // The first line is the owner of the directory, the second that of the file in it; two lines
    // mean exactly one trace.
    EXPECT_EQ(runCommand("stat -c %U /home/kv7prd/logs /home/kv7prd/logs/*").output,
              "kv7prd\nkv7prd\n");
}

// A process that he leaves behind would read passwords.
TEST_F(Kv7Database, keepsItsOwnerFromTheTerminalOfRoot) {
    describe(ONE_PARTITION);
    // The profile tries to read a line from standard input and from standard error, both of which
    // could be the terminal. The timeout keeps the login from hanging.
    std::ofstream("/home/kv7prd/sqllib/kv7profile", std::ios::app)
        << "for input in 0 2; do timeout 1 head -n 1 <&$input >>~/typed; done\n";
    int terminal;
    const pid_t child = startOnTerminal("get_db_name", terminal);
    EXPECT_EQ(write(terminal, "secret\n", 7), 7);
    std::string shown;
    char part[256];
    // Reads until the child's side is closed; on Linux read then fails with EIO, so the loop ends
    // with -1 and not 0.
    for (ssize_t length; (length = read(terminal, part, sizeof part)) > 0;)
        shown.append(part, length);
    close(terminal);
    waitpid(child, nullptr, 0);
    // Shows that the check itself went through, without which the empty file would prove little.
    EXPECT_THAT(shown, HasSubstr("PRD"));
    EXPECT_EQ(readFile("/home/kv7prd/typed"), "");
}

}  // namespace
