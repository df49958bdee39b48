/*
 * Points the static trace at streams of its own and compares what arrives there. Setting a stream
 * writes a header and ending the trace writes closing lines, so the text is cleared after the one
 * or copied before the other where they would disturb. TraceCapture covers the plain cases; tests
 * of the header, the line heads or the change of streams call ZOL_DefaultTrace themselves. The
 * size limit and the reporter outlive a test and are therefore set again at its end.
 */
#include "library/base/zol-defaulttrace.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <future>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-reporter.h"
#include "library/base/zol-stacktracemark.h"
#include "tests/base/trace-capture.h"
#include "tests/environment.h"
#include "tests/scratch.h"

namespace {

using testing::IsNotSubstring;
using testing::IsSubstring;

constexpr char SOURCE[] = "test";

// Constructed before the library's own static objects and destroyed after them.
class EarliestObject {
public:
    EarliestObject() {
        TraceCapture trace(COMM_MIN);
        useEverything();
        // Kept for a later test, since none can run yet.
        firstTrace = trace.text();
    }
    ~EarliestObject() {
        // Set only in the child process of the exit test, so the test program itself ends
        // silently.
        if (speaksAtExit) {
            TraceCapture trace(COMM_MIN);
            useEverything();
            std::fputs(trace.text().c_str(), stderr);
        }
    }

    std::string firstTrace;
    bool speaksAtExit = false;

private:
    static void useEverything() {
        ZOL_StackTraceMark mark("object", 1, COMM_MIN);
        ZOL_DefaultLog::writeError(ZOL_MsgString(0, L"message"));
        ZOL_Reporter::writeError(ZOL_MsgString(0, L"report"));
    }
};

EarliestObject earliestObject;

TEST(DefaultTrace, worksFromTheFirstInitialiserToTheLastDestructor) {
    // Serves as a std::regex and as the pattern of EXPECT_EXIT, whose POSIX syntax has no \d,
    // hence [0-9].
    const char* const expected =
        "4000 object:1  . ENTRY ...\n"
        "ffffffff zol-defaultlog:[0-9]+ message\n"
        "ffffffff zol-defaultlog:[0-9]+ report\n"
        "4000 [a-z]+:[0-9]+  ... EXIT .\n";
    EXPECT_TRUE(std::regex_match(earliestObject.firstTrace, std::regex(expected)))
        << earliestObject.firstTrace;
    // The child's exit runs the destructor of earliestObject, whose output on stderr is matched.
    EXPECT_EXIT(
        {
            earliestObject.speaksAtExit = true;
            std::exit(0);
        },
        testing::ExitedWithCode(0), expected);
}

TEST(DefaultTrace, everyLineHasAHeadOfFixedLayout) {
    std::ostringstream stream;
    ZOL_DefaultTrace::setTraceStream(&stream, false);
    // Drops the header that setTraceStream() has written.
    stream.str("");
    ZOL_DefaultTrace::writeTrace(APPLICATION_MIN, "some-source", 12, "text");
    const std::string line = stream.str();
    ZOL_DefaultTrace::endTrace();
    EXPECT_TRUE(std::regex_match(
        line, std::regex("[0-2]\\d:[0-5]\\d:[0-6]\\d\\.\\d{3}   400 \\([0-9a-f]+\\) "
                         "some-source:12 text\n")))
        << line;
}

TEST(DefaultTrace, itemsAreEvaluatedOnlyWhenTheFlagIsTraced) {
    int evaluations = 0;
    {
        TraceCapture trace(COMM_MIN);
        ZOL_TRACE(APPLICATION_MIN, ++evaluations);
        EXPECT_EQ(trace.text(), "");
        // One traced flag of the two is enough. The std::hex must end with its line: the next one
        // expects 255, not ff.
        ZOL_TRACE(COMM_MIN | SYSCALL_MIN, "hex " << std::hex << 255);
        ZOL_TRACE(ALL, 254 + ++evaluations);
        EXPECT_PRED_FORMAT2(IsSubstring, " hex ff\nffffffff test:", trace.text());
        EXPECT_PRED_FORMAT2(IsSubstring, " 255\n", trace.text());
    }
    ZOL_TRACE(ALL, ++evaluations);
    EXPECT_EQ(evaluations, 1);
}

TEST(DefaultTrace, whatAValueTracesStandsBeforeIt) {
    const auto value = [] {
        ZOL_TRACE(ALL, "asked");
        return 5;
    };
    const TraceCapture trace(ALL);
    // value() traces a line of its own while this one is put together; that line must come out
    // whole and first.
    ZOL_TRACE_VALUE(ALL, value());
    EXPECT_TRUE(std::regex_match(trace.text(), std::regex(".* asked\n.* value\\(\\)=5\n")))
        << trace.text();
}

TEST(DefaultTrace, headerShowsTheCommandLineAndHidesSecretsOfTheEnvironment) {
    const Environment environment{{"TRACE_TEST_PLAIN", "shown"},
                                  {"TRACE_TEST_Password", "hidden"},
                                  {"TRACE_TEST_TOKEN_2", "hidden"},
                                  {"TRACE_TEST_PWD", "hidden"}};
    const char* arguments[] = {"p", "-f", "x"};
    // Has to come before setTraceStream(), which writes the header.
    ZOL_DefaultTrace::registerCommandlineArguments(3, arguments);

    std::ostringstream stream;
    ZOL_DefaultTrace::setTraceStream(&stream, false);
    const std::string header = stream.str();
    ZOL_DefaultTrace::endTrace();

    // Eight asterisks stand for the value whatever its length: "hidden" has six characters.
    for (const char* part : {"unknown:0 command= \"p\" \"-f\" \"x\"\n----- ENVIRONMENT -----\n",
                             "\nTRACE_TEST_PLAIN=shown\n", "\nTRACE_TEST_Password=********\n",
                             "\nTRACE_TEST_TOKEN_2=********\n", "\nTRACE_TEST_PWD=********\n"})
        EXPECT_PRED_FORMAT2(IsSubstring, part, header);
    EXPECT_PRED_FORMAT2(IsNotSubstring, "hidden", header);
}

TEST(DefaultTrace, namesTheFlagsOfTheMask) {
    // FILEIO_MAX covers FILEIO_MIN, and EXTENDED covers SOCKET_DATA, so only the wider name
    // appears. A bit without a name adds nothing.
    const struct {
        unsigned int mask;
        const char* names;
    } cases[] = {
        {0, ""},
        {ALL, "ALL"},
        {FILEIO_MIN, "FILEIO_MIN "},
        {FILEIO_MIN | FILEIO_MAX, "FILEIO_MAX "},
        {EXTENDED | SOCKET_DATA, "EXTENDED "},
        {SOCKET_DATA | COMM_MIN, "COMM_MIN SOCKET_DATA "},
        {0x4000000, ""},
    };
    for (const auto& [mask, names] : cases) {
        ZOL_DefaultTrace::setContext(mask);
        EXPECT_EQ(ZOL_DefaultTrace::getTraceFlagsString(), names) << std::hex << mask;
    }
}

TEST(DefaultTrace, startsOverWhenTheTraceHasReachedItsSize) {
    TraceCapture trace(ALL);
    ZOL_DefaultTrace::setMaxTraceSize(200);
    // The line exceeds the limit of 200, so the next one is written over the start of the trace:
    // "again" and its newline cover six of the x, and the others stay behind it.
    ZOL_DefaultTrace::writeTrace(ALL, SOURCE, 1, std::string(200, 'x').c_str());
    ZOL_DefaultTrace::writeTrace(ALL, SOURCE, 2, "again");
    // The limit outlives this test; 50 * 2^30 is out of reach for the others.
    ZOL_DefaultTrace::setMaxTraceSize(50L << 30);
    EXPECT_EQ(trace.text().substr(0, 24), "ffffffff test:2 again\nxx");
}

// Hands over its text when it is deleted.
class OwnedStream : public std::ostringstream {
public:
    explicit OwnedStream(std::string& result) : mResult(result) {}
    // The trace deletes the stream, so this is the last chance to save the text; the string has to
    // outlive the stream.
    ~OwnedStream() override { mResult = str(); }

private:
    std::string& mResult;
};

TEST(DefaultTrace, endedTraceIsClosedAndTheStandardTraceGoesOn) {
    std::ostringstream standard;
    std::string first;
    ZOL_DefaultTrace::setTraceStream(new OwnedStream(first), true);
    // Gets nothing while the first stream is in use and takes over when endTrace() closes that
    // one.
    ZOL_DefaultTrace::setStandardTrace(&standard, COMM_MIN);
    EXPECT_EQ(standard.str(), "");
    ZOL_DefaultTrace::endTrace();
    EXPECT_PRED_FORMAT2(IsSubstring, "got new stream - close this one", first);
    ZOL_TRACE(COMM_MIN, "on standard");
    EXPECT_PRED_FORMAT2(IsSubstring, "on standard", standard.str());

    std::string second;
    // With no standard trace to fall back on, the next endTrace() turns tracing off.
    ZOL_DefaultTrace::setStandardTrace(nullptr, 0);
    ZOL_DefaultTrace::setTraceStream(new OwnedStream(second), true);
    ZOL_DefaultTrace::endTrace();
    EXPECT_PRED_FORMAT2(IsSubstring, "(total memory used)", second);
    EXPECT_PRED_FORMAT2(IsSubstring, "Trace ended at ", second);
    EXPECT_FALSE(ZOL_DefaultTrace::isTraced(ALL));
}

// A thread may have found the trace on just before it ended; the stream's owner has deleted it by
// now.
TEST(DefaultTrace, endedTraceLetsGoOfItsStream) {
    std::ostringstream stream;
    ZOL_DefaultTrace::setTraceStream(&stream, false);
    ZOL_DefaultTrace::endTrace();
    // Taken after the end, as endTrace() still writes closing lines.
    const std::string ended = stream.str();
    ZOL_DefaultTrace::writeTrace(ALL, SOURCE, 1, "late");
    EXPECT_EQ(stream.str(), ended);
}

// As a pipe and a full disk do.
class FailingBuffer : public std::stringbuf {
    pos_type seekoff(off_type, std::ios::seekdir, std::ios::openmode) override {
        errno = ESPIPE;
        return -1;
    }
    int sync() override {
        errno = ENOSPC;
        return -1;
    }
};

TEST(DefaultTrace, callersCanTraceBeforeTheyLookAtErrno) {
    FailingBuffer buffer;
    std::ostream stream(&buffer);
    ZOL_DefaultTrace::setTraceStream(&stream, false);
    ZOL_DefaultTrace::setContext(COMM_MIN);
    errno = ENOENT;
    // A failed flush may have left an error state, in which the stream would drop the next line.
    stream.clear();
    // errno has to be read before tracing itself disturbs it; ENOENT is 2.
    ZOL_TRACE(COMM_MIN, "errno=" << errno);
    EXPECT_EQ(errno, ENOENT);
    stream.clear();
    { ZOL_StackTraceMark mark(SOURCE, __LINE__, COMM_MIN); }
    EXPECT_EQ(errno, ENOENT);
    ZOL_DefaultTrace::endTrace();
    EXPECT_PRED_FORMAT2(IsSubstring, " errno=2\n", buffer.str());
}

TEST(DefaultTrace, takesOverFiles) {
    const ScratchDirectory directory;
    const std::string name = directory / "file";
    // Has no newline at the end, so the EOF line follows "last line" directly.
    const std::string content = std::string(5000, 'a') + "\nlast line";
    writeFile(name, content);

    TraceCapture trace(ALL);
    // An empty name adds nothing, not even the frame lines.
    ZOL_DefaultTrace::addFileToTrace(ZOL_CString());
    EXPECT_EQ(trace.text(), "");
    ZOL_DefaultTrace::addFileToTrace(name.c_str());
    EXPECT_EQ(trace.text(), "\n\n----- file \"" + name + "\" -----\n" + content + "----- EOF \"" +
                                name + "\" -----\n\n");

    trace.clear();
    ZOL_DefaultTrace::addFileToTrace(L"/no/such");
    EXPECT_EQ(trace.text(),
              "\n\n----- file \"/no/such\" -----\n\nError (2) opening File: '/no/such'\n\n"
              "----- EOF \"/no/such\" -----\n\n");
}

// The sink of a message may have to wait for another thread that traces.
class TracingSink : public ZOL_Reporter::ReporterImpl {
public:
    explicit TracingSink(std::string& message) : mMessage(message) {}
    void writeInfo(ZOL_MsgString& message) override {
        // Finishes in time only if the mutex of the trace is free while the message is written.
        // The future is a member because one from std::async waits in its destructor: as a local
        // it would block here for good if the mutex were held.
        mOther = std::async(std::launch::async, [] { ZOL_TRACE(ALL, "from another thread"); });
        if (mOther.wait_for(std::chrono::seconds(10)) == std::future_status::ready)
            mMessage = message.toAscii().data();
    }
    void writeWarning(ZOL_MsgString&) override {}
    void writeError(ZOL_MsgString&) override {}
    void stackDump() override {}

private:
    std::string& mMessage;
    std::future<void> mOther;
};

TEST(DefaultTrace, reportsTheHeapUsageOutsideItsMutex) {
    std::string message;
    auto previous = ZOL_Reporter::setReporter(
        ZOL_OnlyPointer<ZOL_Reporter::ReporterImpl>(new TracingSink(message)));
    // The variable counts even when it is empty.
    const Environment environment{{"KDR_PRINT_MEMORY_USAGE", ""}};
    { TraceCapture trace(ALL); }
    // Put back while message still exists, because the sink refers to it.
    ZOL_Reporter::setReporter(previous);
    EXPECT_EQ(message.substr(0, 18), "\nUSED_HEAP_MEMORY ");
}

}  // namespace
