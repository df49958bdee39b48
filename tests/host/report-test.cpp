// The report of the finished program, with the templates that lie beside it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/environment.h"
#include "tests/host/program.h"
#include "tests/scratch.h"

namespace {

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

// Each test has its own scratch directory, which KDR_OUTFILE names: result.xml is put there, and
// result.html is expected there.
class Report : public testing::Test {
protected:
    void writeResult(const std::string& overall, const std::string& check) {
        writeFile(
            scratch / "result.xml",
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Scan>\n<ResultSummary>\n<OverallResult>" +
                overall +
                "</OverallResult>\n</ResultSummary>\n<DetailedResults>\n"
                "<DetailedProductResultsElement>\n<ResultElement>\n<Result>" +
                check +
                "</Result>\n<PropertyName>kdr.warn_same_storage_device</PropertyName>\n"
                "</ResultElement>\n</DetailedProductResultsElement>\n</DetailedResults>\n"
                "</Scan>\n");
    }
    Result run(const std::string& options) {
        return hostreadybin("-u root -l " + (scratch / "check.log") + " -f " + options);
    }

    // The order of these three members matters. They are initialised from top to bottom: directory
    // is taken from scratch, and environment gets a pointer into directory. Destruction goes the
    // other way, so the string outlives its user.
    const ScratchDirectory scratch;
    const std::string directory = scratch.path();
    const Environment environment{{"KDR_OUTFILE", directory.c_str()}};
};

TEST_F(Report, showsTheVerdictAndWhatTheChecksSaid) {
    const struct {
        const char* overall;
        const char* check;
        const char* heading;
    } cases[] = {
        {"PASS", "PASS", "This host is ready for storage snapshots\n"},
        {"WARNING", "WARN", "This host is ready for storage snapshots, with warnings\n"},
        {"FAIL", "FAIL", "This host is not ready for storage snapshots\n"},
    };
    // The check itself has to run first, with the same log: the result.xml written below holds no
    // message number, yet the page must show PXL6617W at the end.
    run("same_storage_device_warn");
    for (const auto& [overall, check, heading] : cases) {
        writeResult(overall, check);
        const Result report = run("generate_html_report -a 1700000000 -d PROD");
        // The answer is an empty line, as it is after a failure, so the verdict has to be looked
        // for in the page.
        EXPECT_EQ(report.output, "\n");
        EXPECT_EQ(report.exitCode, 0);
        EXPECT_THAT(readFile(scratch / "result.html"),
                    AllOf(HasSubstr(heading), HasSubstr("Database PROD"),
                          HasSubstr("<h3>Checks whether volumes"), Not(HasSubstr("@@"))));
    }
    // The page is the one of the last round, FAIL, since each round makes it anew.
    EXPECT_THAT(readFile(scratch / "result.html"), HasSubstr("PXL6617W"));
}

TEST_F(Report, isMissedInTheLog) {
    // No result.xml has been written in this test, and the exit code and the log are what tells of
    // it.
    const Result report = run("generate_html_report -a 1700000000");
    EXPECT_EQ(report.output, "\n");
    EXPECT_EQ(report.exitCode, 1);
    EXPECT_THAT(readFile(scratch / "check.log"), HasSubstr("result.xml"));
}

}  // namespace
