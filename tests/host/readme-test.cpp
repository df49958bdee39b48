// The lines that the README gives to administrators and developers, pasted as they stand.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <regex>

#include "tests/host/database-host.h"
#include "tests/places.h"
#include "tests/root-test.h"

namespace {

using testing::HasSubstr;
using testing::Not;

class Readme : public RootTest {
protected:
    static void SetUpTestSuite() {
        // Entering the host and mounting need root, so for another user nothing is prepared,
        // instead of an exception ending the suite.
        if (geteuid() != 0)
            return;
        enterDatabaseHost();
        describeHost(sample("sound"));
        // The tmpfs has to cover /opt before mkdir, or the directory would be made in the real
        // /opt.
        if (std::system("mount -t tmpfs private /var/log && mount -t tmpfs private /opt && "
                        "mkdir /opt/hostready && mount --bind /home/hostready /opt/hostready") != 0)
            throw std::runtime_error("no /opt/hostready");
    }

    // The first lines to paste below the heading.
    static std::string linesBelow(const std::string& heading) {
        const std::string readme = readFile(SAMPLE_DIR "/../README.md");
        std::smatch lines;
        // The lazy [^]*? also crosses line ends and stops at the first blank line that an indented
        // line follows. A blank line belongs to the block when another indented line comes after
        // it, so the block never ends in one. The heading goes in unescaped and must hold no
        // special characters of a regex.
        const std::regex block("## " + heading + "[^]*?\n\n((    .*\n|\n(?=    ))+)");
        if (!std::regex_search(readme, lines, block))
            return "no such lines";
        // "    a\n    b\n" becomes "a\nb\n": $1 puts back the line end that was matched along with
        // the four spaces.
        return std::regex_replace(lines[1].str(), std::regex("(^|\n)    "), "$1");
    }
};

TEST_F(Readme, tellsASoundDatabaseFromAFaultyOneAgainAndAgain) {
    const std::string series = linesBelow("Use on a database host");
    // The second round starts after a faulty host, so what that run left must not colour the next
    // answer.
    for (int i = 0; i < 2; ++i) {
        describeHost(sample("sound"));
        const std::string sound = runCommand(series).output;
        EXPECT_THAT(sound, HasSubstr("validate_volumegroup_layout: TRUE\n"));
        EXPECT_THAT(sound, Not(testing::ContainsRegex("FALSE|ERROR|PXL")));

        describeHost(sample("sound") + sample("faulty"));
        const std::string faulty = runCommand(series).output;
        EXPECT_THAT(faulty, HasSubstr("validate_volumegroup_layout: FALSE\n"));
        EXPECT_THAT(faulty, HasSubstr("PXL6615E "));
        EXPECT_THAT(faulty, HasSubstr("\n80B2\n"));
    }
}

TEST_F(Readme, tellsWhyTheChecksCannotBegin) {
    for (const auto& [directory, message] :
         {std::pair{"/none", "PXL8531E"}, {"/proc", "PXL4008E"}}) {
        const std::string series = std::regex_replace(linesBelow("Use on a database host"),
                                                      std::regex("/var/log"), directory);
        // The expression has to match the whole output, and [^\n]* crosses no line end, so a
        // second message from a later command of the series would fail the test. The braces gather
        // the errors of all the commands.
        EXPECT_THAT(
            runCommand("{\n" + series + "} 2>&1").output,
            testing::MatchesRegex(message + std::string(" [^\n]*") + directory + "[^\n]*\n"));
    }
}

#ifndef __SANITIZE_ADDRESS__
TEST_F(Readme, leadsToAProgramThatLinksTheLibrary) {
    // The commands see the source tree through links, but build is a real directory here, so that
    // build/release can point to wherever this build lies.
    const ScratchDirectory tree;
    for (const auto& entry : std::filesystem::directory_iterator(SAMPLE_DIR "/.."))
        if (entry.path().filename() != "build")
            std::filesystem::create_symlink(entry.path(), tree / entry.path().filename());
    std::filesystem::create_directory(tree / "build");
    std::filesystem::create_symlink(CATALOGUE_DIR "/..", tree / "build/release");
    const Result program =
        runCommand("cd '" + tree.path() + "' && {\n" + linesBelow("Link your program") + "} 2>&1");
    // With 2>&1 in the command a single compiler warning would also spoil this exact match.
    EXPECT_THAT(program.output, "TIMEOUT_FLASH 90\n");
}
#endif

}  // namespace
