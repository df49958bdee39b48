/*
 * Drives the static default log with writers that record, fail or are exchanged while threads
 * write. The log outlives a test, so the fixture empties it after each one. Errors given to
 * ZOL_Reporter arrive in the same log, and messages also become trace lines. The recorded text is
 * what most tests compare; the two with threads chiefly look for a crash or a hang.
 */
#include "library/base/zol-defaultlog.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <fstream>
#include <thread>

#include "library/base/zol-onlypointer.h"
#include "library/base/zol-reporter.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-filelogwriter.h"
#include "tests/base/trace-capture.h"
#include "tests/recording-writer.h"
#include "unx/psthread.h"

namespace {

constexpr char SOURCE[] = "tests/defaultlog";

class DefaultLog : public testing::Test {
protected:
    ~DefaultLog() noexcept override { ZOL_DefaultLog::cleanup(); }

    RecordingWriter* const writer = new RecordingWriter;
    // Keeps the writer alive when clear() or cleanup() drops it from the log, as the tests read it
    // afterwards.
    ZOL_CountedPointer<ZOL_LogWriter> member = writer;
};

TEST_F(DefaultLog, everyMessageReachesTheWritersAndTheTraceOnce) {
    ZOL_DefaultLog::addToDefault(member);
    TraceCapture trace(COMM_MIN);
    // The W that ends the message number makes this a warning.
    ZOL_DefaultLog::writeMessage(ZOL_MsgString(1, L"PXL0001W careful"));
    ZOL_Reporter::writeError(ZOL_MsgString(0, L"from below"));
    EXPECT_EQ(writer->received, "warning: PXL0001W careful\nerror: from below\n");
    EXPECT_TRUE(
        std::regex_match(trace.text(), std::regex("ffffffff zol-defaultlog:\\d+ PXL0001W careful\n"
                                                  "ffffffff zol-defaultlog:\\d+ from below\n")))
        << trace.text();
}

TEST_F(DefaultLog, clearedWritersDoNotCountAnyMore) {
    ZOL_DefaultLog::addToDefault(member);
    ZOL_DefaultLog::writeError(ZOL_MsgString(1, L"before"));
    EXPECT_TRUE(ZOL_DefaultLog::getDefault()->containsError());
    ZOL_DefaultLog::clear();
    EXPECT_FALSE(ZOL_DefaultLog::getDefault()->containsError());
    ZOL_DefaultLog::writeError(ZOL_MsgString(1, L"after"));
    EXPECT_EQ(writer->received, "error: before\n");
}

TEST_F(DefaultLog, aFailingWriterCostsItsMessageOnly) {
    class FailingWriter : public ZOL_LogWriter {
        void writeInfo(const ZOL_MsgString&) override { throw 1; }
    };
    ZOL_DefaultLog::addToDefault(member);
    // Stands behind the recording writer, which therefore has the message already; the exception
    // must not leave writeInfo().
    ZOL_DefaultLog::addToDefault(new FailingWriter);
    ZOL_DefaultLog::writeInfo(ZOL_MsgString(1, L"lost behind the first"));
    ZOL_DefaultLog::writeError(ZOL_MsgString(1, L"kept"));
    EXPECT_EQ(writer->received, "info: lost behind the first\nerror: kept\n");
}

struct Pausing {
    // Ending a thread unwinds its stack from within this call; a destructor that may not throw
    // would terminate the program instead.
    ~Pausing() noexcept(false) { pthread_testcancel(); }
};

void* logAndTrace(void*) {
    // The steps of the loop hold marks, streams and objects that have to be released wherever the
    // thread is ended.
    for (;;) {
        ZOL_OPERATION(APPLICATION_MIN);
        ZOL_TRACE(APPLICATION_MIN, "a line");
        ZOL_DefaultLog::writeInfo(ZOL_MsgString(1, L"a message\n"));
        const ZOL_File file("/dev/null", "w");
        const ZOL_OnlyPointer<Pausing> object(new Pausing);
        pthread_testcancel();
    }
}

// The end reaches the thread wherever it is, and must not stop there.
TEST_F(DefaultLog, threadsCanBeEndedWhileTheyLogAndTrace) {
    ASSERT_EQ(pkInstallSignalHandler(SIGUSR1, psTrapHandler), 0);
    ZOL_DefaultLog::addToDefault(
        new ZOL_FileLogWriter(L"PXL", 4, std::fopen("/dev/null", "w"), nullptr));
    ZOL_DefaultTrace::setTraceStream(new std::ofstream("/dev/null"), true);
    ZOL_DefaultTrace::setContext(ALL);
    for (int round = 0; round < 200; ++round) {
        pthread_t thread;
        ThreadCreate request = {&thread, nullptr, logAndTrace, nullptr, nullptr, nullptr, 0};
        ASSERT_EQ(psThreadCreate(&request), 0);
        // Waits 0 to 199 microseconds, so that the end strikes at different places.
        std::this_thread::sleep_for(std::chrono::microseconds(round));
        EXPECT_EQ(psThreadKill(thread, 0), 0);
        // The trace stream must stay until the thread that writes to it is gone.
        while (psIsThreadAlive(thread, 0))
            psThreadYield();
    }
    ZOL_DefaultTrace::endTrace();
    pkInstallSignalHandler(SIGUSR1, SIG_DFL);
}

TEST_F(DefaultLog, itsWritersChangeWhileThreadsWrite) {
    std::atomic<bool> isDone = false;
    const auto writeOn = [&] {
        while (!isDone) {
            ZOL_DefaultLog::writeInfo(ZOL_MsgString(1, L"a message"));
            ZOL_DefaultLog::getTarget();
        }
    };
    std::thread one(writeOn);
    std::thread other(writeOn);
    for (int round = 0; round < 20000; ++round) {
        ZOL_DefaultLog::addToDefault(new RecordingWriter);
        round % 2 == 0 ? ZOL_DefaultLog::clear() : ZOL_DefaultLog::cleanup();
    }
    isDone = true;
    // Both threads refer to isDone and must be gone before it is.
    one.join();
    other.join();
}

TEST_F(DefaultLog, timeStampsSurviveClear) {
    ZOL_DefaultLog::doLogTimeStamp(true);
    ZOL_DefaultLog::clear();
    ZOL_DefaultLog::addToDefault(member);
    ZOL_DefaultLog::writeInfo(ZOL_MsgString(1, L"text"));
    // Switched off by hand, since the setting survives clear() and would reach later tests.
    ZOL_DefaultLog::doLogTimeStamp(false);
    // The stamp varies, so the test only asks that the line is not the bare text.
    EXPECT_NE(writer->received, "info: text\n");
}

}  // namespace
