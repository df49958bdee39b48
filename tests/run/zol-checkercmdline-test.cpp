#include "run/zol-checkercmdline.h"

#include <gtest/gtest.h>

#include <climits>
#include <optional>
#include <string>
#include <vector>

#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-system.h"
#include "tests/catalogue.h"
#include "tests/failure.h"
#include "tests/started-as.h"
#include "tests/working-directory.h"

namespace {

// The program has been called this way.
class CheckerCmdline : public testing::Test {
protected:
    void call(const std::vector<std::string>& options) {
        mProgram.emplace("/opt/x/hostreadybin", options);
    }

    std::optional<StartedAs> mProgram;
};

TEST_F(CheckerCmdline, readsTheOptions) {
    const WorkingDirectory here("/usr");
    call({"operand", "-l", "a.log", "-lb.log", "-x", "../trace", "-T", "/x.xml", "-P", "3", "-c",
          "in", "-a", "1700000000", "-ty", "-p", "443"});
    ZOL_CheckerCmdline params;
    EXPECT_FALSE(params.parse());
    EXPECT_EQ(params.getLogFile(), "/usr/b.log");
    EXPECT_EQ(params.getLogDir(), "/usr");
    EXPECT_EQ(params.getTraceFile(), "/trace");
    EXPECT_EQ(params.getTestXMLFile(), "/x.xml");
    EXPECT_EQ(params.getPartition(), "3");
    EXPECT_EQ(params.getClassFile(), "in");
    EXPECT_EQ(params.getStartTime(), 1700000000u);
    EXPECT_EQ(params.getPort(), 443);
    EXPECT_EQ(params.getMsgId(), -1);
    EXPECT_TRUE(params.isTracing());
    EXPECT_TRUE(params.isRecursive());
}

TEST_F(CheckerCmdline, aPortThatIsTooLargeBecomesNoOtherPort) {
    for (const auto& [text, port] : {std::pair{"4294967739", INT_MAX},
                                     {"65979", 65979},
                                     {"22\n", 22},
                                     {" +22", 22},
                                     {"", 0}}) {
        call({"-p", text});
        ZOL_CheckerCmdline params;
        params.parse();
        EXPECT_EQ(params.getPort(), port);
    }
}

TEST_F(CheckerCmdline, tellsWhatIsNoNumber) {
    for (const auto& [option, value] :
         {std::pair{"-a", "abc"}, {"-a", "12x"}, {"-a", " -5"}, {"-i", " "}, {"-p", "+"}}) {
        call({option, value});
        ZOL_CheckerCmdline params;
        EXPECT_TRUE(raises("PXL9154E",
                           option + std::string(" needs a number, but this is none: ") + value,
                           [&] { params.parse(); }));
    }
}

TEST_F(CheckerCmdline, hidesThePassword) {
    call({"-R", "user/pw@db", "-tRu/p", "-d", "db"});
    ZOL_CheckerCmdline params;
    params.parse();
    EXPECT_EQ(params.getRmanConnectionString(), "u/p");
    // What the process list shows, and what the trace will show.
    EXPECT_EQ(mProgram->words()[2], "**********");
    EXPECT_EQ(mProgram->words()[3], "-tR***");
    EXPECT_STREQ(ZOL_System::getArg(2), "********");
    EXPECT_STREQ(ZOL_System::getArg(3), "-tR********");
}

TEST_F(CheckerCmdline, tellsWhatIsMissing) {
    struct {
        const char* message;
        const char* subject;
        std::vector<std::string> options;
    } cases[] = {
        {"PXL0364E", "-f", {"-u", "me", "-l", "/x.log"}},
        {"PXL6507E", "Get_Message", {"-f", "Get_Message", "-l", "/x.log"}},
        {"PXL0364E", "-u", {"-f", "get_fs_type", "-l", "/x.log"}},
        {"PXL0364E", "-l", {"-f", "get_fs_type", "-u", "me", "-l", ""}},
        {"PXL8531E", "/no/such", {"-f", "get_fs_type", "-u", "me", "-l", "/no/such/x.log"}},
        {"PXL0364E", "-i", {"-f", "get_message", "-l", "/x.log"}},
        {"PXL0364E", "-a", {"-f", "print_close_message", "-u", "me", "-l", "/x.log", "-a", "0"}},
        {"PXL0364E", "-a", {"-f", "generate_html_report", "-u", "me", "-l", "/x.log"}},
    };
    for (const auto& each : cases) {
        call(each.options);
        ZOL_CheckerCmdline params;
        params.parse();
        EXPECT_TRUE(raises(each.message, each.subject, [&] { params.validate(); }));
    }
}

TEST_F(CheckerCmdline, theReportEndsWithTheRunsThatItShows) {
    call({"-f", "generate_html_report", "-u", "me", "-l", "/x.log", "-a", "1700000000"});
    ZOL_CheckerCmdline params;
    params.parse();
    params.validate();
    EXPECT_EQ(params.getEndTime(), 1700000000u);
}

TEST_F(CheckerCmdline, keepsWhatTheCollectorsFind) {
    call({"-d", "sales"});
    ZOL_CheckerCmdline params;
    params.parse();
    params.setDbName("SALES");
    EXPECT_THROW(params.setDbName("OTHER"), ZOL_IllegalAccessException);
    EXPECT_EQ(params.getDbName(), "SALES");

    EXPECT_EQ(params.getSharedExecutable(), "");
    params.setSharedPath("/home/inst1/shared");
    EXPECT_EQ(params.getSharedExecutable(), "/home/inst1/shared/hostreadybin");
}

TEST_F(CheckerCmdline, onlyRecursiveRunsAnswerToAnotherRun) {
    std::string recursive;
    for (int code = 0; code < ZOL_CheckerCmdline::FUNCTION_COUNT; ++code) {
        const ZOL_CString name = ZOL_CheckerCmdline::getFunctionName(code);
        EXPECT_EQ(ZOL_CheckerCmdline::getFunctionCode(name), code);
        call({"-f", name.data()});
        ZOL_CheckerCmdline params;
        params.parse();
        if (!params.isLocalOnlyFunction())
            recursive += name.data() + std::string(" ");
    }
    EXPECT_EQ(recursive, "collect_db_data collect_partition_data collect_os_data_from_host ");
}

}  // namespace
