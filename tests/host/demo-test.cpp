// The sample databases, as everybody sees them first.
#include <gmock/gmock.h>

#include "tests/host/program.h"
#include "tests/places.h"
#include "tests/scratch.h"

namespace {

TEST(Demo, tellsTheFaultyDatabaseFromTheSoundOnes) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // The private host takes its /tmp with it.
    const std::string reports = INSTALLED "/../demo-" + std::to_string(getpid()) + "/";
    // The reports directory bears the process id, so two runs at once do not share it.
    const Result demo =
        runCommand("'" SAMPLE_DIR
                   "/private-host' kv7prd:1500 oracle:1600:oinstall,dba "
                   "grid:1601:oinstall,asmadmin -- '" SAMPLE_DIR "/demo' '" INSTALLED "/..' '" +
                   reports + "'");
    EXPECT_EQ(demo.exitCode, 0);

    const auto faulty = demo.output.find("faults");
    // Without the word the test must end here, since substr(faulty) would throw for npos.
    ASSERT_NE(faulty, std::string::npos) << demo.output;
    // What is printed before the first "faults" may hold no FAIL. The findings of the next loop
    // must all stand after it.
    EXPECT_THAT(demo.output.substr(0, faulty), testing::Not(testing::HasSubstr("FAIL")));
    for (const char* finding :
         {"share a volume group", "/home/scratch", "80B2", "OLD", "together with data files",
          "this file does not", "disks of disk group DATA",
          "not registered in the recovery catalog"})
        EXPECT_THAT(demo.output.substr(faulty), testing::HasSubstr(finding));
    for (const char* name : {"sound", "partitioned", "oracle", "oracle-sap", "oracle-asm"})
        EXPECT_THAT(readFile(reports + name + "/result.html"),
                    testing::HasSubstr("This host is ready"));
    for (const char* name : {"faulty", "oracle-faulty"})
        EXPECT_THAT(readFile(reports + name + "/result.html"),
                    testing::HasSubstr("This host is not ready"));
    // A failed ASSERT above returns from the test before this line, so the reports are then still
    // there to be read.
    std::filesystem::remove_all(reports);
}

}  // namespace
