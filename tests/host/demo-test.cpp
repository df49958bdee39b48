// The sample databases, as everybody sees them first.
#include <gmock/gmock.h>

#include "tests/host/program.h"
#include "tests/scratch.h"

namespace {

TEST(Demo, tellsTheFaultyDatabaseFromTheSoundOnes) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    // The private host takes its /tmp with it.
    const std::string reports = INSTALLED "/../demo/";
    const Result demo = runCommand(
        SAMPLE_DIR "/private-host kv7prd:1500 -- " SAMPLE_DIR "/demo " INSTALLED "/.. " + reports);
    EXPECT_EQ(demo.exitCode, 0);

    const auto faulty = demo.output.find("faults");
    ASSERT_NE(faulty, std::string::npos) << demo.output;
    EXPECT_THAT(demo.output.substr(0, faulty), testing::Not(testing::HasSubstr("FAIL")));
    for (const char* finding : {"share a volume group", "/home/scratch", "80B2", "OLD"})
        EXPECT_THAT(demo.output.substr(faulty), testing::HasSubstr(finding));
    for (const char* name : {"sound", "partitioned"})
        EXPECT_THAT(readFile(reports + name + "/result.html"),
                    testing::HasSubstr("This host is ready"));
    EXPECT_THAT(readFile(reports + "faulty/result.html"),
                testing::HasSubstr("This host is not ready"));
}

}  // namespace
