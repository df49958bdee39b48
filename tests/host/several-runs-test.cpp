// Two database owners on one host, and several runs for each of them at once.
#include <gtest/gtest.h>

#include "tests/host/database-host.h"
#include "tests/places.h"
#include "tests/root-test.h"

namespace {

namespace fs = std::filesystem;

class SeveralRuns : public RootTest {
protected:
    static void SetUpTestSuite() { enterDatabaseHost(); }

    // The same database once more.
    static void describeOtherOwner(std::string description) {
        const std::string instance = "instance kv7";
        description.replace(description.find(instance) + instance.length(), 3, "qas");
        // The storage is not the instance's business.
        writeFile("/home/other", description.substr(description.find(instance)));
        fs::remove("/home/kv7qas/.profile");
        ASSERT_EQ(std::system("'" PLATFORM_DIR "/kv7/make-home' /home/kv7qas /home/other"), 0);
    }
};

TEST_F(SeveralRuns, doNotDisturbEachOther) {
    describeHost(sample("partitioned"));
    describeOtherOwner(sample("partitioned"));
    // The -l of a run on a partition.
    fs::create_directories("/tmp/kdrlogfile0/foreign");
    const Result result = runCommand(R"(
        for owner in kv7prd kv7qas; do
            for run in 1 2 3 4; do (
                export KDRXRBENVIRONMENT=/home/run/$owner$run.state
                check="/home/hostready/hostreadybin -u $owner -l /home/run/$owner$run.log -f"
                echo $($check validate_volumegroup_layout) $($check same_storage_device)
                $check print_close_message -a 1 >/dev/null
            ) & done
        done
        wait)");
    std::string expected;
    for (int run = 0; run < 8; ++run)
        expected += "TRUE TRUE\n";
    EXPECT_EQ(result.output, expected) << runCommand("cat /home/run/*.log").output;
    for (const char* owner : {"kv7prd", "kv7qas"})
        EXPECT_FALSE(fs::exists(std::string("/home/") + owner + "/sqllib/hostreadybin"));
    fs::remove_all("/tmp/kdrlogfile0");
}

// His PATH tells where his instance is, and his state file where the copy of the program.
TEST_F(SeveralRuns, leaveTheCopyOfAnotherOwnerAlone) {
    describeHost(sample("partitioned"));
    EXPECT_EQ(check("validate_volumegroup_layout").output, "TRUE\n") << checkLog();
    const std::string copy = "/home/kv7prd/sqllib/hostreadybin";
    ASSERT_TRUE(fs::exists(copy));
    describeOtherOwner(sample("partitioned"));
    std::ofstream("/home/kv7qas/.profile", std::ios::app) << "PATH=/home/kv7prd/sqllib/bin:$PATH\n";
    // As while it is made.
    fs::permissions(copy, fs::perms(01700));
    for (const char* function : {"collect_db_data", "print_close_message -a 1"})
        runCommand(std::string("su kv7qas -c '. ~/.profile; /home/hostready/hostreadybin -u kv7qas "
                               "-l ~/check.log -f ") +
                   function + "'");
    EXPECT_TRUE(fs::exists(copy + "/hostreadybin"));
}

// With one file of facts.
TEST_F(SeveralRuns, tellEachOwnerWhatIsHis) {
    describeHost(sample("oracle-asm") + "diskgroup DATA\nasmfile +DATA/OTHER/spare.300.1\n");
    describeOtherOwner(sample("sound"));
    EXPECT_EQ(check("get_application_environment", "kv7qas").output, "KV7\n") << checkLog();
    EXPECT_EQ(check("check_extra_files", "oracle").output, "FALSE\n") << checkLog();
    EXPECT_EQ(check("get_application_environment", "kv7qas").output, "KV7\n") << checkLog();
    EXPECT_EQ(check("check_extra_files", "oracle").output, "FALSE\n") << checkLog();
}

}  // namespace
