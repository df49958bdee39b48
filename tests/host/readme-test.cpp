// The lines that the README gives to administrators, pasted as they stand.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <regex>

#include "tests/host/database-host.h"
#include "tests/root-test.h"

namespace {

using testing::HasSubstr;
using testing::Not;

class Readme : public RootTest {
protected:
    static void SetUpTestSuite() { enterDatabaseHost(); }

    static std::string series() {
        std::smatch lines;
        const std::string readme = readFile(SAMPLE_DIR "/../README.md");
        const std::regex firstBlock("## Use on a database host[^]*?\n\n((    .*\n)+)");
        return std::regex_search(readme, lines, firstBlock) ? lines[1].str() : "no such lines";
    }
};

TEST_F(Readme, tellsASoundDatabaseFromAFaultyOneAgainAndAgain) {
    describeHost(sample("sound"));
    ASSERT_EQ(std::system("mount -t tmpfs private /var/log && mount -t tmpfs private /opt && "
                          "mkdir /opt/hostready && mount --bind /home/hostready /opt/hostready"),
              0);
    for (int i = 0; i < 2; ++i) {
        describeHost(sample("sound"));
        const std::string sound = runCommand(series()).output;
        EXPECT_THAT(sound, HasSubstr("validate_volumegroup_layout: TRUE\n"));
        EXPECT_THAT(sound, Not(testing::ContainsRegex("FALSE|ERROR|PXL")));

        describeHost(sample("sound") + sample("faulty"));
        const std::string faulty = runCommand(series()).output;
        EXPECT_THAT(faulty, HasSubstr("validate_volumegroup_layout: FALSE\n"));
        EXPECT_THAT(faulty, HasSubstr("PXL6615E "));
        EXPECT_THAT(faulty, HasSubstr("\n80B2\n"));
    }
}

}  // namespace
