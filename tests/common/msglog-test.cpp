// Where messages are kept: the error log, the schedule log, an event's buffer and the trace.
#include "ut/msglog.h"

#include <regex>

#include "tests/common/compiled-catalogue.h"
#include "tests/common/trace.h"
#include "tests/scratch.h"
#include "ut/globalrc.h"
#include "ut/logutils.h"

namespace {

// Message 361 is not asked for by a test: it is what the log puts in front of a diagnosis.
const char* const MESSAGES = R"(
1 "PXL0001I \001Level %d\n"
2 "PXL0002W \001No %s\n"
361 "TLV0361I \001Diagnosis: "
11025 "TLV11025I \001Nothing to report.\n"
11143 "TLV11143T \001- end -"
11144 "TLV11144T \001\n- continued -\n"
21157 "TLV21157E \001No block in pool %d\n")";

// Points the two global logs at files in a scratch directory. The destructor's body runs before
// the members are destroyed, so the logs let go of their files while the directory still exists,
// and later tests do not write to them.
class MessageLog : public testing::Test {
protected:
    MessageLog() {
        catalogue.open();
        for (DLogFile* log : {&errorLogFile, &schedLogFile}) {
            log->InitializeLogFile(0, "", KEEP_ALL_DAYS, 0, 0, 0);
            log->utOpenOutputFile((directory / (log == &errorLogFile ? "error" : "sched")).c_str());
        }
    }
    ~MessageLog() override {
        for (DLogFile* log : {&errorLogFile, &schedLogFile})
            log->InitializeLogFile(0, "", 0, 0, 0, 0);
        // One of the tests switches this global on.
        ScheduleMode = 0;
    }

    // What a log holds, with "TIME " for every date and time.
    std::string logged(const char* name = "error") const {
        const std::regex time(R"(\d\d/\d\d/\d\d   \d\d:\d\d:\d\d )");
        return std::regex_replace(readFile(directory / name), time, "TIME ");
    }

    Catalogue catalogue{MESSAGES};
    const ScratchDirectory directory;
};

TEST_F(MessageLog, takesOneDatedLineForEachRecord) {
    // Date and time take 20 characters with their blanks, and "abc" makes 23. The line end that
    // the log adds is not counted, but one that the text brings along is: 20 and 9 make 29.
    EXPECT_EQ(LogMsg("abc"), 23);
    EXPECT_EQ(LogMsg(L"with end\n"), 29);
    EXPECT_EQ(logged(), "TIME abc\nTIME with end\n");
    EXPECT_EQ(LogMsg(static_cast<const char*>(nullptr)), 109);
    SetMsgLoggingMode(0);
    EXPECT_EQ(LogMsg("off"), 0);
    LogSchedMsg("off");
    // Logging must be on again here, or the call after nlterm would return 0 for that reason and
    // not 109 for the lost catalogue.
    SetMsgLoggingMode(1);
    nlterm();
    EXPECT_EQ(LogMsg("without a catalogue"), 109);
    EXPECT_EQ(logged(), "TIME abc\nTIME with end\n");
    EXPECT_EQ(logged("sched"), "");
}

TEST_F(MessageLog, joinsThePiecesOfAScheduledLine) {
    // Only a piece that begins a line gets the date; the line stays open until a piece ends with a
    // newline.
    LogSchedMsg("one ");
    LogSchedMsg(L"line\n");
    LogSchedMsg("another\n");
    // Merely formatting this message makes the log drop the scheduled line that follows it.
    message(11025);
    LogSchedMsg("after nothing to report\n");
    EXPECT_EQ(logged("sched"), "TIME one line\nTIME another\n");
}

TEST_F(MessageLog, keepsTheSevereMessages) {
    char* text = nullptr;
    EXPECT_EQ(nlLogsprintf(text, 1, 3), 17);
    EXPECT_EQ(take(text), "PXL0001I Level 3\n");
    EXPECT_EQ(take(nlLogMessage(text, 2, "disk")), "PXL0002W No disk\n");
    wchar_t* wide = nullptr;
    EXPECT_STREQ(nlLogMessage(wide, 2, "tape"), L"PXL0002W No tape\n");
    std::free(wide);
    EXPECT_EQ(take(nlLogMessage(text, 99)), "(none)");
    // Each W line has 22 characters once its time is replaced. What the unknown number may have
    // added behind them is not compared.
    EXPECT_EQ(logged().substr(0, 44), "TIME PXL0002W No disk\nTIME PXL0002W No tape\n");
}

// Passes its variable arguments on as a va_list. The room is an int here because va_start needs a
// last parameter whose type survives the default promotions, which a 16-bit type does not.
std::uint16_t logEvent(eventLog_t* event, char* buffer, int available, ...) {
    std::va_list args;
    va_start(args, available);
    const std::uint16_t used = nlLogPrintf(event, buffer, available, args);
    va_end(args);
    return used;
}

TEST_F(MessageLog, fillsAnEventsBufferAndWritesItWhereAsked) {
    using namespace std::string_literals;
    char buffer[100] = "";
    eventLog_t event = {};
    event.number = 1;
    event.flags = EVENT_ADD_NEWLINE | EVENT_TO_STDOUT | EVENT_WITH_ITEMS | EVENT_TO_ERROR_LOG;
    ScheduleMode = 1;
    testing::internal::CaptureStdout();
    // The item takes 8 bytes and the text 17. They lie in the buffer in this order, without the
    // extra newline that the other outputs get.
    EXPECT_EQ(logEvent(&event, buffer, sizeof buffer, 3), 25);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "PXL0001I Level 3\n\n");
    EXPECT_EQ(std::string(buffer, 25), "\0\x08\0\x03\0\0\0\x03PXL0001I Level 3\n"s);
    EXPECT_EQ(event.textLength, 17);
    EXPECT_EQ(logged(), "TIME PXL0001I Level 3\n\n");
    // No flag asked for the schedule log; ScheduleMode alone sends the event there, until the flag
    // below forbids it.
    EXPECT_EQ(logged("sched"), "TIME PXL0001I Level 3\n\n");

    event.flags = EVENT_TO_OUTPUT_ROUTINE | EVENT_NOT_TO_SCHEDULE_LOG;
    catalogue.printed.clear();
    // Without items the buffer holds just the 17 bytes of text.
    EXPECT_EQ(logEvent(&event, buffer, sizeof buffer, 4), 17);
    EXPECT_EQ(catalogue.printed, "4 PXL0001I Level 4\n");
    EXPECT_EQ(logged("sched"), "TIME PXL0001I Level 3\n\n");
}

TEST_F(MessageLog, neverWritesBehindAnEventsBuffer) {
    eventLog_t event = {};
    event.number = 1;
    event.flags = EVENT_WITH_ITEMS | EVENT_TO_ERROR_LOG;
    // The event needs 25 bytes, so each smaller room is refused with 0. The bytes behind the room
    // must keep their mark; those within it may have changed.
    for (std::uint16_t available = 0; available < 25; ++available) {
        char buffer[26];
        std::fill(std::begin(buffer), std::end(buffer), '#');
        EXPECT_EQ(logEvent(&event, buffer, available, 3), 0);
        EXPECT_EQ(std::string(buffer + available, std::end(buffer)),
                  std::string(sizeof buffer - available, '#'));
    }
    event.number = 99;
    char small[1] = {'#'};
    EXPECT_EQ(logEvent(&event, small, 0), 0);
    EXPECT_EQ(small[0], '#');
}

class MessageTrace : public TraceFixture {
protected:
    // ASSERT_EQ cannot be used in a constructor, hence SetUp. With prefix and time switched off,
    // the trace holds the bare texts.
    void SetUp() override {
        catalogue.open();
        errorLogFile.InitializeLogFile(0, "", KEEP_ALL_DAYS, 0, 0, 0);
        errorLogFile.utOpenOutputFile(log.c_str());
        ASSERT_EQ(trBegin(file.c_str(), 0), 0);
        trEnable("-PREFIX -TIMESTAMP -ERROR", 1);
    }
    void TearDown() override { errorLogFile.InitializeLogFile(0, "", 0, 0, 0, 0); }

    Catalogue catalogue{MESSAGES};
    const ScratchDirectory scratch;
    const std::string log = scratch / "error";
};

TEST_F(MessageTrace, showsMessagesOfItsClasses) {
    EXPECT_EQ(trNlsPrintf("file", 7, 1, 3), 17);
    // Only class 1 is traced here, but the log takes both messages for each class: six lines in
    // all. The call before the loop is traced without being logged.
    for (const unsigned char traceClass : {0, 2, 1}) {
        // The insert is itself "%s" and must come out unchanged, so a finished text may not be
        // used as a format again.
        EXPECT_EQ(trNlsLogPrintf("file", 7, traceClass, 2, "%s"), 15);
        EXPECT_LT(trNlsLogPrintf("file", 7, traceClass, 21157, 5), 0);
    }
    // The trace shows message 21157 with the number 1157.
    EXPECT_EQ(traced(), "PXL0001I Level 3\nPXL0002W No %s\nTLV1157E No block in pool 5\n");
    const std::string records = readFile(log);
    EXPECT_EQ(std::count(records.begin(), records.end(), '\n'), 6);

    // Severe messages can carry the time of their record.
    trEnable("PREFIX", 1);
    getNlsGlobalObjectHandle()->displayFlag = 1;
    trNlsPrintf("file", 7, 1, 3);
    trNlsPrintf("file", 7, 2, "disk");
    // The first part skips what was traced before. Only the W message carries a time behind its
    // prefix.
    const std::regex lines(R"([^]*\nfile {16}\(   7\): PXL0001I Level 3\n)"
                           R"(file {16}\(   7\): [\d/]{8}   [\d:]{8} PXL0002W No disk\n)");
    EXPECT_TRUE(std::regex_match(traced(), lines)) << traced();
}

TEST_F(MessageTrace, showsAndLogsDiagnoses) {
    // Tracing must not disturb the errno of the code that is being traced.
    errno = 7;
    EXPECT_EQ(trLogDiagMsg("file", 7, 1, "%d lost\n", 3), 7);
    // Class 0 keeps this one out of the trace, but the log gets it all the same.
    EXPECT_EQ(trLogDiagMsg("file", 7, 0, L"%ls lost\n", L"none"), 10);
    EXPECT_EQ(errno, 7);
    EXPECT_EQ(traced(), "3 lost\n");
    const std::string records = readFile(log);
    EXPECT_NE(records.find("TLV0361I Diagnosis: 3 lost\n"), std::string::npos);
    EXPECT_NE(records.find("TLV0361I Diagnosis: none lost\n"), std::string::npos);

    // This flag stops the logging of diagnoses and leaves the trace as it is.
    trProcTestFlags("DISABLEDIAGLOGMSGS");
    trLogDiagMsg("file", 7, 1, "only traced\n");
    EXPECT_EQ(traced(), "3 lost\nonly traced\n");
    trStopTracing();
    EXPECT_EQ(trLogDiagMsg("file", 7, 1, "nowhere\n"), 0);
    EXPECT_EQ(readFile(log), records);
    // The flag is global and would otherwise stay set for later tests.
    TEST_DISABLE_DIAG_LOGMSGS = {};
}

}  // namespace
