// A KV7 database from end to end: its owner has little rights, the program lends him those of root.
#include <gmock/gmock.h>

#include <set>

#include "checker/hostreadyutil.h"
#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectoros.h"
#include "tests/catalogue.h"
#include "tests/collectors/called-with.h"
#include "tests/dbcontrol/described-kv7.h"
#include "tests/host/program.h"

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

class Kv7Database : public Kv7Owner {
protected:
    static void SetUpTestSuite() {
        Kv7Owner::SetUpTestSuite();
        if (geteuid() != 0)
            return;
        fs::copy(INSTALLED, "/home/hostready",
                 fs::copy_options::recursive | fs::copy_options::copy_symlinks);
        fs::permissions("/home/hostready/hostreadybin", fs::perms(04755));
    }
    void SetUp() override {
        Kv7Owner::SetUp();
        if (IsSkipped())
            return;
        fs::create_directory("/home/run");
        setenv("KDRXRBENVIRONMENT", "/home/run/state", 1);
    }
    void TearDown() override {
        if (!IsSkipped())
            fs::remove_all("/home/run");
        unsetenv("KDRXRBENVIRONMENT");
        Kv7Owner::TearDown();
    }

    static Result run(const std::string& function) {
        return runCommand("/home/hostready/hostreadybin -u kv7prd -l /home/run/check.log -f " +
                          function);
    }
    static std::string log() { return readFile("/home/run/check.log"); }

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
        run("print_start_message");
        EXPECT_EQ(run("get_application_environment").output, each.environment);
        EXPECT_EQ(run("get_processing_type").output, each.processing);
        EXPECT_EQ(run("get_db_name").output, "PRD\n");
        const std::string facts = "hostreadyutil output starts here:\n" + std::string(each.files);
        EXPECT_EQ(run("collect_db_data").output, facts);

        calls();
        EXPECT_EQ(run("get_application_environment").output, each.environment);
        EXPECT_EQ(run("collect_db_data").output, facts);
        EXPECT_EQ(calls(), "");
        EXPECT_EQ(run("print_close_message -a 1").exitCode, 0) << log();
        EXPECT_EQ(workplaces(), before);
        fs::remove("/home/run/state");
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
        {ONE_PARTITION, "KV7INSTANCE=", "get_db_version", "UNAVAILABLE\n", "PXL6573E"},
        {ONE_PARTITION, "", "is_asm_instance", "FALSE\n", ""},
        {ONE_PARTITION, "KV7INSTANCE= ORACLE_SID=ORCL", "is_asm_instance", "ERROR\n",
         "Oracle databases are not supported by this build"},
    };
    for (const auto& each : cases) {
        describe(each.description);
        std::ofstream(file("kv7profile"), std::ios::app) << "export " << each.profile << "\n";
        run("print_start_message");
        const Result result = run(each.function);
        EXPECT_EQ(result.output, each.output) << each.function << '\n' << log();
        EXPECT_THAT(log(), HasSubstr(each.message));
        EXPECT_EQ(result.exitCode, *each.message ? 1 : 0) << each.function;
        fs::remove("/home/run/state");
    }
}

TEST_F(Kv7Database, tellsWhatFailedOnAPartition) {
    describe(std::string(THREE_PARTITIONS) + "@2 fail kv7GetSnapshot -1\n");
    const std::set<std::string> before = workplaces();
    run("print_start_message");
    const Result result = run("collect_db_data");
    EXPECT_EQ(result.output, "ERROR\n");
    EXPECT_EQ(result.exitCode, 2);
    EXPECT_THAT(log(), HasSubstr("PXL9047W There were warnings on partition 2 on host hostb"));
    EXPECT_THAT(log(), Not(HasSubstr("partition 1")));
    // Nobody has learnt of the copy that this collection made.
    EXPECT_EQ(run("print_close_message -a 1").exitCode, 0) << log();
    EXPECT_EQ(workplaces(), before);
}

TEST_F(Kv7Database, isFollowedToTheDisksOfEveryHost) {
    describe(THREE_PARTITIONS);
    const SmallDisk data("/home/db/data", "1m"), logs("/home/db/log", "1m");
    for (const char* file : {"data/PRD", "data/0", "data/1", "data/2", "log/0", "log/1", "log/2"})
        writeFile(std::string("/home/db/") + file, "");
    writeFile("/home/hostready/lumv/nqf_bundle/host.json", R"({
        "disks": {"/dev/sda": {"product": "8801QOR", "serial": "80A1"}},
        "groups": {"datavg": {"disks": ["/dev/sda"], "volumes": {
            "data": {"fs_type": "xfs", "mount_point": "/home/db/data"},
            "log": {"fs_type": "xfs", "mount_point": "/home/db/log"}}}}})");
    run("print_start_message");
    CalledWith params({"-u", "kv7prd", "-l", "/home/run/check.log"},
                      "/home/hostready/hostreadybin");
    HostreadyUtil::registerSerializables();
    ZOL_CollectorFactory& factory = ZOL_CollectorFactory::instance();
    ZOL_CollectorApplication* database = factory.createApplication(params);
    ZOL_CollectorOs* layout = factory.createOs(params);
    layout->loadFiles(database);
    for (const char* host : {"hosta", "hostb"}) {
        const ZOL_Set<ZOL_CString> groups = layout->getVgList(ZOL_CollectorOs::DATA_FILE, host);
        EXPECT_EQ(joined(groups.getUnsafeCollectionIterator()), "datavg") << host;
    }
    EXPECT_EQ(logged(), "");
    database->removeExecutables();
    ZOL_CollectorFactory::saveAndDelete(params);
}

}  // namespace
