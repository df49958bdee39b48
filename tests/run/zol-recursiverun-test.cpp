#include "run/zol-recursiverun.h"

#include <sys/stat.h>

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-stringserialization.h"
#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"
#include "tests/run/called-with.h"

namespace {

constexpr char TWO_HOSTS[] = R"(
instance kv7prd
partition 0 hosta
partition 1 hostb
database PRD
)";

// The checker is a script here.
class RecursiveRun : public Kv7Owner {
protected:
    void SetUp() override {
        Kv7Owner::SetUp();
        if (IsSkipped())
            return;
        describe(TWO_HOSTS);
    }

    void program(const std::string& script) const {
        writeFile(file("checker"), "#!/bin/sh\n" + script);
        chmod(file("checker").c_str(), 0755);
    }
    // What a run prints that has collected this database.
    std::string facts(const char* database) const {
        CalledWith run({"-u", "kv7prd", "-d", database});
        const ZOL_CollectorApplication collector(run);
        ZOL_StringSerialization stream;
        stream.push(&collector);
        return std::string("cat <<'END'\nhostreadyutil output starts here:\n") +
               stream.getData().data() + "\nEND\n";
    }
    // "PRD 0": the database that the run has answered with, and its return code.
    std::string answer(const char* partition = "1", const char* host = "hostb") const {
        ZOL_RecursiveRun run(file("checker").c_str(), ZOL_CheckerCmdline::COLLECT_PARTITION_DATA,
                             OWNER);
        run.startOnHost(host, partition);
        const ZOL_RecursiveRun::Answer answer = run.answer();
        const std::string returnCode = " " + std::to_string(answer.returnCode);
        if (!answer.facts.isValid())
            return answer.log.data() + returnCode;
        return ZOL_CollectorApplication::cast(answer.facts)->getDbName().data() + returnCode;
    }

    CalledWith params{std::vector<std::string>()};
};

TEST_F(RecursiveRun, answersWithFactsAndReturnCode) {
    program(facts("PRD"));
    EXPECT_EQ(answer(), "PRD 0");
    program("echo 'a greeting of the host'\n" + facts("PRD") + "exit 1");
    EXPECT_EQ(answer(), "PRD 1");
    // Facts may hold the log of an older run.
    program(facts("hostb: old completed rc=8"));
    EXPECT_EQ(answer(), "hostb: old completed rc=8 0");
    EXPECT_EQ(logged(), "");
}

TEST_F(RecursiveRun, failsWithTheReasonOfAFailedRun) {
    const auto run = [this] {
        ZOL_RecursiveRun run(file("checker").c_str(), ZOL_CheckerCmdline::COLLECT_DB_DATA, OWNER);
        run.start();
        run.facts();
    };
    program("echo 'PXL6819E No snapshot:'; echo ' none'; echo PXL9080E The end.; exit 2");
    EXPECT_TRUE(raises("PXL9080E The end.", "", run));
    EXPECT_EQ(logged(), "error: PXL6819E No snapshot:\n none\n\n");
    EXPECT_EQ(answer(), "PXL6819E No snapshot:\n none\nPXL9080E The end.\n 2");
    program("echo ERROR; exit 2");
    EXPECT_TRUE(raises("PXL6572E", "return code 2:", run));
}

TEST_F(RecursiveRun, showsWhatAFailedRunHasPrinted) {
    const struct {
        const char* script;
        const char* returnCode;
    } cases[] = {
        {"echo ERROR; exit 2", "return code 2:"},
        {"echo 'hostreadyutil output starts here:'; echo; echo '('; kill -9 $$",
         "return code 137:"},
        {"exec /no/such/program", "return code 12"},
    };
    for (const auto& each : cases) {
        program(each.script);
        EXPECT_TRUE(raises("PXL6572E", each.returnCode, [&] { answer(); })) << each.script;
    }
    // A run that says it went well, but has no facts.
    program("echo nonsense");
    EXPECT_TRUE(raises("PXL92", "", [&] { answer(); }));
    EXPECT_EQ(logged(), "");
}

TEST_F(RecursiveRun, failsWhenTheRunnerDoes) {
    for (const char* exitCode : {"1", "0"}) {
        describe(TWO_HOSTS + std::string("tool kv7_all print \"no route\" exit ") + exitCode +
                 "\n");
        EXPECT_TRUE(raises("PXL6572E", "no route", [&] { answer(); })) << exitCode;
    }
    EXPECT_TRUE(raises("PXL9206E", "1<id;", [&] { answer("1<id;"); }));
}

TEST_F(RecursiveRun, passesEveryValueAsOneWord) {
    const char* const odd = "a b'\"$HOME`id`;&\\";
    program("printf '%s\\n' \"$@\" >" + file("words") + "\n" + facts("PRD"));
    const std::string expected =
        std::string("-f\ncollect_db_data\n-u\nkv7prd\n-d\n") + odd + "\n-t\n-y\n";
    ZOL_RecursiveRun run(file("checker").c_str(), ZOL_CheckerCmdline::COLLECT_DB_DATA, OWNER);
    run.add("-d", odd);
    run.add("-t");
    run.start();
    EXPECT_TRUE(run.facts().isValid());
    EXPECT_EQ(readFile(file("words")), expected);
    run.startOnHost("hosta", "0");
    EXPECT_TRUE(run.facts().isValid());
    EXPECT_EQ(readFile(file("words")), expected);
}

}  // namespace
