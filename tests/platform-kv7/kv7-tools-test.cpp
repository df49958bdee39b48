#include "tests/described-home.h"

#include <gtest/gtest.h>

namespace {

TEST(Kv7Tools, answerForAnInstanceOfOnePartition) {
    const Kv7Home home(R"(
instance kv7prd
version 9.7 pack 4
set KV7_WORKLOAD SAP
database PRD
storage /db/link real "/db/real path"
storage /db/data2
database OLD active no
)");
    EXPECT_FALSE(std::filesystem::exists(home.path() + "/sqllib/kv7nodes.cfg"));
    const struct {
        const char* command;
        const char* output;
    } cases[] = {
        {". ./.profile; echo $KV7INSTANCE; command -v kv7level", "kv7prd\n./sqllib/bin/kv7level\n"},
        {"kv7level", "Instance kv7prd runs \"KV7 v9.7\"\nwith Fix Pack \"4\".\n"},
        {"kv7set KV7_WORKLOAD", "SAP\n"},
        {"kv7 list active databases", "Database name = PRD\n"},
        {"kv7 list database directory | grep 'Database name'",
         "Database name = PRD\nDatabase name = OLD\n"},
        {"kv7pd -db PRD -storagepaths | sed '1,/PathName/d'",
         "0 0 InUse Data /db/link (/db/real path)\n0 1 InUse Data /db/data2\n"},
        {"kv7stop && kv7 list active databases && kv7start", ""},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(home.run("cd " + home.path() + " && export HOME=. && " + one.command),
                  std::string(one.output) + "exit 0\n");
    }
    EXPECT_EQ(home.run("kv7start"), "exit 1\n") << "it runs already";
    EXPECT_EQ(home.run("kv7set KV7_PARALLEL_NTR"), "kv7set: KV7_PARALLEL_NTR is not set\nexit 8\n");
}

TEST(Kv7Tools, runCommandsOnThreePartitionsOfTwoHosts) {
    const Kv7Home home(R"(
instance kv7prd
partition 2 hostb 0
partition 0 hosta 0
partition 1 hosta 1
database PRD
@1 storage /db/data1
)");
    EXPECT_EQ(home.run("cat " + home.path() + "/sqllib/kv7nodes.cfg"),
              "2 hostb 0\n0 hosta 0\n1 hosta 1\nexit 0\n");

    EXPECT_EQ(home.run("kv7_all 'echo on $KV7NODE; exit $KV7NODE '"),
              "on 2\nhostb: echo on $KV7NODE; exit $KV7NODE completed rc=2\n"
              "on 0\nhosta: echo on $KV7NODE; exit $KV7NODE completed ok\n"
              "on 1\nhosta: echo on $KV7NODE; exit $KV7NODE completed rc=1\n"
              "exit 0\n");
    EXPECT_EQ(home.run("kv7_all '<<+1<echo $KV7NODE; cat; kill -9 $$'"),
              "1\nhosta: echo $KV7NODE; cat; kill -9 $$ completed rc=137\nexit 0\n");
    EXPECT_EQ(home.run("kv7_all '<<+7<pwd'"), "kv7_all: there is no partition 7\nexit 8\n");

    EXPECT_EQ(home.run("kv7pd -db PRD -dbpartitionnum 1 -storagepaths | sed '1,/PathName/d'"),
              "0 0 InUse Data /db/data1\n"
              "hosta: kv7pd -db PRD -dbpartitionnum 1 -storagepaths completed ok\nexit 0\n");
}

TEST(Kv7Tools, playFailures) {
    const Kv7Home home(R"(
instance kv7prd
partition 0 hosta
partition 1 hosta
tool kv7start print "SQL6036N  in progress" print again exit 3 once yes
@1 tool "kv7 list active" signal 9
)");
    EXPECT_EQ(home.run("kv7start"), "SQL6036N  in progress\nagain\nexit 3\n");
    EXPECT_EQ(home.run("kv7start"), "exit 1\n");
    EXPECT_EQ(home.run("kv7 list active databases"), "exit 0\n");
    EXPECT_EQ(home.run("KV7NODE=1 kv7 list active databases"), "Killed\nexit 137\n");

    const Kv7Home misspelt("instance kv7prd\ndatabase PRD\ntablespace A typ 1\n");
    EXPECT_NE(misspelt.run("kv7level").find("kv7instance.cfg:3: 'typ' is not understood\nexit 8"),
              std::string::npos);
}

}  // namespace
