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
        // The three characters behind "instance kv7" are exchanged, so "instance kv7prd" becomes
        // "instance kv7qas". The description must hold such a line, because the result of find is
        // used unchecked.
        const std::string instance = "instance kv7";
        description.replace(description.find(instance) + instance.length(), 3, "qas");
        // The storage is not the instance's business.
        writeFile("/home/other", description.substr(description.find(instance)));
        // leaveTheCopyOfAnotherOwnerAlone appends a PATH to this file, which must not last into
        // the next description.
        fs::remove("/home/kv7qas/.profile");
        // A failure leaves this function but not the test that called it, which goes on.
        ASSERT_EQ(std::system("'" PLATFORM_DIR "/kv7/make-home' /home/kv7qas /home/other"), 0);
    }
};

TEST_F(SeveralRuns, doNotDisturbEachOther) {
    describeHost(sample("partitioned"));
    describeOtherOwner(sample("partitioned"));
    // The -l of a run on a partition.
    fs::create_directories("/tmp/kdrlogfile0/foreign");
    // Eight background shells run at once, four for each owner, each with a state file and a log
    // of its own. Within a shell the calls follow each other, and print_close_message comes last.
    // The final wait holds the output open until all eight are done. Every echo prints both
    // answers on one line, so it does not matter which run ends first.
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
    // After the last print_close_message of an owner, the copy of the program must be gone from
    // his home.
    for (const char* owner : {"kv7prd", "kv7qas"})
        EXPECT_FALSE(fs::exists(std::string("/home/") + owner + "/sqllib/hostreadybin"));
    fs::remove_all("/tmp/kdrlogfile0");
}

// Those that lie on other hosts work at once, and so do those of one host.
TEST_F(SeveralRuns, tellOfEachPartitionWhateverBefallsTheOthers) {
    // As the messages tell, partitions 0 and 1 lie on hosta and partition 2 on hostb. The cases
    // pair a fault with another one on the same host or on the other, or let a whole host hang or
    // be out of reach. Each reason has to appear although something else failed too.
    const struct {
        const char* faults;
        std::vector<const char*> reasons;
    } cases[] = {
        {"@0 fail kv7GetSnapshot -1\n@2 fail kv7CfgGet -1\n",
         {"errors on partition 0 on host hosta", "PXL6819E", "errors on partition 2 on host hostb",
          "PXL1061E"}},
        {"@0 fail kv7GetSnapshot -1 seconds 60\n@1 fail kv7GetSnapshot -1\n",
         {"PXL6581E Partition 0 has not answered", "errors on partition 1 on host hosta",
          "PXL6819E"}},
        {"tool \"kv7_all <<+0<\" seconds 60\n@2 fail kv7GetSnapshot -1\n",
         {"PXL6582E Host hosta has not answered", "errors on partition 2 on host hostb",
          "PXL6819E"}},
        {"tool \"kv7_all <<+2</home/kv7prd/sqllib/hostreadybin/hostreadybin -f collect_os\" "
         "seconds 60\n",
         {"PXL6582E Host hostb has not answered"}},
        {"tool \"kv7_all <<+0<\" print \"no route to hosta\"\n@2 fail kv7GetSnapshot -1\n",
         {"no route to hosta", "errors on partition 2 on host hostb", "PXL6819E"}},
    };
    for (const auto& each : cases) {
        describeHost(sample("partitioned") + each.faults);
        // Five minutes become a second, and runs on other hosts do not listen to it.
        const std::string timeout = "/home/kv7prd/sqllib/bin/timeout";
        // A limit of 5m loses its m, and 5 / 5 leaves 1, which the real timeout takes as a second.
        // An ignored TERM stays ignored across exec, so kv7_all ends by the KILL that -k 1 sends a
        // second later. The real program is called by its full path because this script has the
        // same name.
        writeFile(timeout, R"(#!/bin/sh
            limit=$((${3%m} / 5)) && shift 3
            [ "$1" != kv7_all ] || set -- sh -c 'trap "" TERM; exec "$@"' - "$@"
            exec /usr/bin/timeout -k 1 $limit "$@")");
        fs::permissions(timeout, fs::perms(0755));
        EXPECT_EQ(check("validate_volumegroup_layout").output, "ERROR\n");
        const std::string log = checkLog();
        for (const std::string reason : each.reasons) {
            EXPECT_NE(log.find(reason), log.npos) << reason << " is missing in " << log;
            // The first and the last place are the same when the reason is told once, not once for
            // each partition or attempt.
            EXPECT_EQ(log.find(reason), log.rfind(reason)) << log;
        }
    }
}

// Nobody but this process is left on the private host.
bool isAlone() {
    // Processes belong to the private host when they share this mount namespace. One that ends
    // while /proc is being read yields an error and an empty path, which matches nothing.
    // /proc/self does not begin with a digit, so this process is counted once, by its number.
    const fs::path here = fs::read_symlink("/proc/self/ns/mnt");
    int processes = 0;
    for (const auto& entry : fs::directory_iterator("/proc")) {
        std::error_code isGone;
        processes += std::isdigit(entry.path().filename().c_str()[0]) &&
                     fs::read_symlink(entry.path() / "ns/mnt", isGone) == here;
    }
    return processes == 1;
}

TEST_F(SeveralRuns, endTogetherWhenTheTerminalInterruptsThem) {
    // The 60 seconds keep the run waiting for the other host long enough to be interrupted there.
    describeHost(sample("partitioned") + "tool \"kv7_all <<+2<\" seconds 60\n");
    int terminal;
    // The loop below waits for the command on the other host to appear. Its pattern has a dot
    // where the command has a plus, since a plus would be read as a repetition.
    const pid_t child = startOnTerminal("validate_volumegroup_layout", terminal);
    // Ctrl-C, when the run waits for the other hosts.
    while (runCommand("pgrep -f '^kv7_all <<.2<'").exitCode != 0)
        usleep(10'000);
    // The terminal turns the byte 3 into SIGINT for its whole foreground process group, which a
    // kill of the child alone would not do.
    EXPECT_EQ(write(terminal, "\3", 1), 1);
    waitpid(child, nullptr, 0);
    close(terminal);
    // su takes its time.
    for (int tenths = 0; !isAlone() && tenths < 300; ++tenths)
        usleep(100'000);
    // The loop gives the rest 300 tenths, that is 30 seconds, to end.
    EXPECT_TRUE(isAlone());
    // What the interrupted run left behind must not hinder the next one.
    describeHost(sample("partitioned"));
    EXPECT_EQ(check("validate_volumegroup_layout").output, "TRUE\n") << checkLog();
}

// His PATH tells where his instance is, and his state file where the copy of the program.
TEST_F(SeveralRuns, leaveTheCopyOfAnotherOwnerAlone) {
    describeHost(sample("partitioned"));
    EXPECT_EQ(check("validate_volumegroup_layout").output, "TRUE\n") << checkLog();
    const std::string copy = "/home/kv7prd/sqllib/hostreadybin";
    // No print_close_message has been called yet, so the copy is still there to be lost.
    ASSERT_TRUE(fs::exists(copy));
    describeOtherOwner(sample("partitioned"));
    // This has to follow describeOtherOwner, which removes the file. Being appended, it puts the
    // other instance's directory in front of whatever the profile set before.
    std::ofstream("/home/kv7qas/.profile", std::ios::app) << "PATH=/home/kv7prd/sqllib/bin:$PATH\n";
    // As while it is made.
    fs::permissions(copy, fs::perms(01700));
    // One call that collects and one that cleans up. Their answers do not count here, just whether
    // the other owner's copy outlives them.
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
    // The owners are asked in turn and then once more, so facts kept for one would show up in the
    // answers to the other. The spare file under +DATA/OTHER is what makes the second answer
    // FALSE.
    EXPECT_EQ(check("get_application_environment", "kv7qas").output, "KV7\n") << checkLog();
    EXPECT_EQ(check("check_extra_files", "oracle").output, "FALSE\n") << checkLog();
    EXPECT_EQ(check("get_application_environment", "kv7qas").output, "KV7\n") << checkLog();
    EXPECT_EQ(check("check_extra_files", "oracle").output, "FALSE\n") << checkLog();
}

}  // namespace
