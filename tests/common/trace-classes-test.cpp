// Switching trace classes and test flags by name, and the listings.
#include <cstring>
#include <set>

#include "tests/common/compiled-catalogue.h"
#include "tests/common/trace.h"

namespace {

// Collects the names of the classes that are on at this moment, following the flag pointers of the
// table up to the row without a name. The set makes comparisons independent of the table's order.
std::set<std::string> enabled() {
    std::set<std::string> names;
    for (const TrClass* row = ClassTable; row->name; ++row)
        if (*row->flag)
            names.insert(row->name);
    return names;
}

using Names = std::set<std::string>;

class TraceClasses : public TraceFixture {};

// Names are taken in either case, and ALL_API stands for API and API_DETAIL. A minus applies to a
// single class and to an aggregate alike.
TEST_F(TraceClasses, areSwitchedByNameAndAggregate) {
    EXPECT_EQ(trEnable("nls All_Api", 0), 0);
    EXPECT_EQ(enabled(), (Names{"API", "API_DETAIL", "NLS", "PREFIX", "TIMESTAMP"}));
    EXPECT_EQ(trEnable("-PREFIX -ALL_API", 0), 0);
    EXPECT_EQ(enabled(), (Names{"NLS", "TIMESTAMP"}));

    EXPECT_EQ(trEnable("service", 0), 0);
    EXPECT_EQ(TR_API, 1);
    EXPECT_EQ(TR_INCLEXCL_DETAIL, 0);
    EXPECT_EQ(trEnable("scheduler", 0), 0);
    // SERVICE left this class off and SCHEDULER turns it on, so it shows below that -SERVICE
    // clears more than SERVICE sets.
    EXPECT_EQ(TR_INCLEXCL_DETAIL, 1);
    // A negated aggregate also switches off what it would leave alone.
    EXPECT_EQ(trEnable("-SERVICE", 0), 0);
    EXPECT_EQ(enabled(), Names{"TIMESTAMP"});
}

// The list is worked through from left to right and stops at the first unknown name: NLS stays on
// and FS is not reached. Both calls fail, but the message appears once, in capitals and without
// the minus. The calls differ in their second argument.
TEST_F(TraceClasses, keepWhatStoodBeforeAnUnknownName) {
    testing::internal::CaptureStdout();
    EXPECT_EQ(trEnable("NLS -bogus FS", 0), -1);
    EXPECT_EQ(trEnable("bogus", 1), -1);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Invalid trace flag: BOGUS\n");
    EXPECT_EQ(enabled(), (Names{"NLS", "PREFIX", "TIMESTAMP"}));
    EXPECT_EQ(trGetTraceState(), 1);
}

TEST_F(TraceClasses, tellWhetherCommunicationIsTraced) {
    trEnable("DELTA", 0);
    EXPECT_EQ(trIsCommTracingEnabled(), 1);
    // Another class being on does not count: NLS alone gives 0.
    trEnable("-DELTA NLS", 0);
    EXPECT_EQ(trIsCommTracingEnabled(), 0);
}

TEST_F(TraceClasses, areListedInTheTrace) {
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    // With no class asked for, the listing says "None" although PREFIX and TIMESTAMP may be on.
    trQuery();
    EXPECT_EQ(traced(), "Current trace classes enabled: \nNone\n\nTracing not active.\n");
    trEnable("NLS API -PREFIX -TIMESTAMP", 0);
    // Closing keeps the enabled classes, while the new beginning replaces the content of the file,
    // so the second listing stands alone.
    trClose(0);
    trBegin(file.c_str(), 0);
    trQuery();
    EXPECT_EQ(traced(), "Current trace classes enabled: \nNLS, API\n\nTracing is active to file '" +
                            file.string() + "'\n\n");
}

TEST_F(TraceClasses, areListedWithTheStatus) {
    // In a raw string the backslashes reach the catalogue as written. The status shows only what
    // follows \001, so "TLV11230T" does not appear in the expected texts.
    Catalogue catalogue(R"(
11230 "TLV11230T \001On\n"
11231 "TLV11231T \001Off\n"
11232 "TLV11232T \001All\n")");
    catalogue.open();
    trSetMaxTraceSize(7);
    trBegin(file.c_str(), 0);
    trEnable("NLS", 0);
    const std::string settings =
        "  TRACEFILE:    " + file.string() +
        "\n  TRACEMAX :    7\n  TRACESEGSIZE: 0\n  TRACE STATUS: Enabled\n\n";
    char status[20000];
    // Lists just the classes that are on, one to a line. The full listing below puts two in a line
    // with their state, and only its beginning is compared.
    trStatus(TR_STATUS_ON, status);
    EXPECT_EQ(status, settings + "On\n  NLS\n  TIMESTAMP\n  PREFIX\n");
    trStatus(TR_STATUS_ALL, status);
    const std::string start = settings +
                              "All\n  ERROR                  OFF       ACTIVEDIR              OFF\n"
                              "  ADMIN                  OFF     ";
    EXPECT_EQ(std::string(status).substr(0, start.size()), start);
    testing::internal::CaptureStdout();
    // Without a buffer the text goes to standard output, and a mode of 0 leaves the classes out.
    trStatus(0, nullptr);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), settings);
}

TEST_F(TraceClasses, openAStatusLog) {
    char path[4352] = "";
    // A missing directory is refused with 109, and the log can still be opened afterwards.
    EXPECT_EQ(trInitializeStatusLog(nullptr, "status.log", path), 109);
    EXPECT_EQ(trInitializeStatusLog(directory.c_str(), "status.log", path), 0);
    EXPECT_EQ(path, directory / "status.log");
    EXPECT_EQ(enabled(), (Names{"STATUSLOG", "TIMESTAMP"}));
    // The log is opened once. A later call succeeds but ignores the new names and gives back the
    // path of the first.
    EXPECT_EQ(trInitializeStatusLog("elsewhere", "other.log", path), 0);
    EXPECT_EQ(path, directory / "status.log");
}

// A flag stands alone or takes a number or a text after a colon. Double quotes enclose a text and
// are not part of it, while the apostrophe inside is kept.
TEST_F(TraceClasses, haveTestFlagsBesideThem) {
    EXPECT_EQ(trProcTestFlags("mempoolsize:1000 ClcTimeStamp ansiinput:\"x'y\""), 0);
    EXPECT_EQ(trTestVec[TEST_MEMPOOLSIZE].value, 1000);
    EXPECT_EQ(TEST_CLC_TIMESTAMP.set, 1);
    EXPECT_STREQ(TEST_ANSIINPUT.text, "x'y");
    // Set directly; the value 5 is listed below as the two words DETAIL and DBOPS and not as a
    // number.
    TEST_INSTRUMENT = {1, 5, nullptr};

    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    trPrintEnabledTestFlags();
    EXPECT_EQ(traced(),
              "Current testflags enabled: \nMEMPOOLSIZE:1000\nCLCTIMESTAMP\n"
              "INSTRUMENT:DETAIL DBOPS \nANSIINPUT:x'y\n");

    // Refused are a number with something behind it, one that is empty or too large, a text
    // without its closing quote, an unknown name, and ALL with a value. None of them may disturb
    // the 1000 set before.
    for (const char* wrong : {"MEMPOOLSIZE:10x", "MEMPOOLSIZE:", "MEMPOOLSIZE:99999999999",
                              "ANSIINPUT:\"open", "BOGUS", "BOGUS:1", "ALL:1"})
        EXPECT_EQ(trProcTestFlags(wrong), -1) << wrong;
    EXPECT_EQ(TEST_MEMPOOLSIZE.value, 1000);

    // ALL sets the flags without a value, so the earlier number and text are gone.
    EXPECT_EQ(trProcTestFlags("ALL"), 0);
    EXPECT_EQ(TEST_OEMLOGMSGS.set, 1);
    EXPECT_EQ(TEST_MEMPOOLSIZE.value, 0);
    EXPECT_EQ(TEST_ANSIINPUT.text, nullptr);
    // This name works the other way round: it clears a flag instead of setting one.
    EXPECT_EQ(trProcTestFlags("DISABLECONSISTENTRC"), 0);
    EXPECT_EQ(TEST_SHOWALLCONSISTENTRC.set, 0);
}

}  // namespace
