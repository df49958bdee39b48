/*
 * Checks marks that record the open calls of a thread for as long as they are in scope. A dump
 * lists them from the innermost outwards and puts frames that have already returned in brackets.
 * Marks can also write entry and exit lines to the trace, depending on a mask, and they watch for
 * other threads that have gone silent. Recording works between initialize and shutdown, so the
 * fixture initialises before each test.
 */
#include "library/base/zol-stacktracemark.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "library/base/zol-stacktracemark-alive.h"
#include "tests/base/trace-capture.h"

namespace {

class StackTraceMark : public testing::Test {
protected:
    StackTraceMark() { ZOL_StackTraceMark::initialize(); }

    static std::string stack() { return ZOL_StackTraceMark::getStackTrace().data(); }
};

TEST_F(StackTraceMark, dumpShowsOpenFramesAndTheLastOneThatReturned) {
    EXPECT_EQ(stack(), "NO CALLSTACK AVAILABLE\n");
    {
        ZOL_StackTraceMark outer("outer", 1, APPLICATION_MIN);
        {
            ZOL_StackTraceMark middle("working on it", "middle", 2);
            { ZOL_StackTraceMark inner("inner", 3, APPLICATION_MIN); }
            EXPECT_EQ(stack(), "( inner(3):  )\nmiddle(2): working on it\nouter(1): \n");
        }
        // Two frames have returned in a row and both stay visible. The next mark at this depth,
        // sibling, displaces them.
        EXPECT_EQ(stack(), "( inner(3):  )\n( middle(2): working on it )\nouter(1): \n");
        ZOL_StackTraceMark sibling("sibling", 4, APPLICATION_MIN);
        EXPECT_EQ(stack(), "sibling(4): \nouter(1): \n");
    }
    EXPECT_EQ(stack(), "NO CALLSTACK AVAILABLE\n");
}

TEST_F(StackTraceMark, everyThreadHasItsOwnStack) {
    ZOL_StackTraceMark mark("here", 1, APPLICATION_MIN);
    std::string other;
    // The new thread sees nothing of the mark above. The join makes its answer ready for reading.
    std::thread([&] { other = stack(); }).join();
    EXPECT_EQ(other, "NO CALLSTACK AVAILABLE\n");
}

TEST_F(StackTraceMark, ignoratorKeepsTheRecordedFrames) {
    ZOL_StackTraceMark outer("outer", 1, APPLICATION_MIN);
    { ZOL_StackTraceMark failed("failed", 2, APPLICATION_MIN); }
    {
        // Without this the cleanup mark would displace the failed frame, as sibling does above.
        // With it, cleanup is shown while open and leaves no bracketed entry.
        ZOL_StackTraceMark::Ignorator ignorator;
        ZOL_StackTraceMark cleanup("cleanup", 3, APPLICATION_MIN);
        EXPECT_EQ(stack(), "cleanup(3): \n( failed(2):  )\nouter(1): \n");
    }
    EXPECT_EQ(stack(), "( failed(2):  )\nouter(1): \n");
}

TEST_F(StackTraceMark, marksOutsideItsLifeTraceButKeepNoStack) {
    ZOL_StackTraceMark::shutdown();
    TraceCapture trace(APPLICATION_MIN);
    {
        // Made without a stack, this mark writes its entry line but never appears in a dump. Its
        // exit line says unknown:0, since no frame holds its name.
        ZOL_StackTraceMark before("before", 1, APPLICATION_MIN);
        ZOL_StackTraceMark::initialize();
        ZOL_StackTraceMark inside("inside", 2, COMM_MIN);
        EXPECT_EQ(stack(), "inside(2): \n");
        // Both marks are still open here, and their destructors must cope with the missing stack.
        ZOL_StackTraceMark::shutdown();
        EXPECT_EQ(stack(), "NO CALLSTACK AVAILABLE\n");
    }
    EXPECT_EQ(trace.text(), "400 before:1  { ENTRY ...\n400 unknown:0  ... EXIT }\n");
}

TEST_F(StackTraceMark, exitLineFollowsTheEntryLineWhateverTheMaskIsThen) {
    TraceCapture trace(APPLICATION_MIN);
    {
        ZOL_StackTraceMark traced("traced", 1, APPLICATION_MIN);
        ZOL_StackTraceMark untraced("untraced", 2, COMM_MIN);
        // The mask now covers the second mark and no longer the first. Still the first writes its
        // exit line, because it wrote an entry line, and the second writes none.
        ZOL_DefaultTrace::setContext(COMM_MIN);
        trace.clear();
    }
    EXPECT_EQ(trace.text(), "400 traced:1  ... EXIT }\n");
}

// The clock below is a function without captures, so the time it returns has to live outside the
// test.
time_t now = 1000;

// The trace's lines without source position and thread.
std::string watchdogLines(const TraceCapture& trace) {
    static const std::regex noise("ffffffff zol-stacktracemark:\\d+ | [0-9a-f]{6,}");
    return std::regex_replace(trace.text(), noise, "");
}

TEST_F(StackTraceMark, silentThreadIsReportedOnceAndAgainWhenItGoesOn) {
    const auto realClock = ZOL_StackTraceMark::Alive::clock;
    ZOL_StackTraceMark::Alive::clock = [](time_t*) { return now; };
    TraceCapture trace(DEADLOCK_MIN);
    std::promise<void> isSilent, goesOn;
    std::thread silent([&] {
        ZOL_StackTraceMark mark("waiting for ever", "silent", 1);
        // The main thread may move the time on only after the silent mark exists, or that mark
        // would start with a later time.
        isSilent.set_value();
        goesOn.get_future().wait();
        ZOL_StackTraceMark next("next", 2, APPLICATION_MIN);
    });
    isSilent.get_future().wait();

    ZOL_StackTraceMark watcher("watcher", 3, APPLICATION_MIN);
    // Opening a mark is what makes a thread look at the others, so each call is one check by the
    // watchdog.
    const auto openMark = [] { ZOL_StackTraceMark mark("watcher", 4, APPLICATION_MIN); };
    // At 1004 the thread has been silent for 4 seconds and nothing is reported. At 1005 it is, and
    // the second check at that time adds no further report.
    now += 4;
    openMark();
    EXPECT_EQ(watchdogLines(trace), "");
    now += 1;
    openMark();
    openMark();
    EXPECT_EQ(watchdogLines(trace), "TIMEOUT FOR THREAD\nsilent(1): waiting for ever\n\n");

    trace.clear();
    goesOn.set_value();
    // The thread reports its return when it opens its next mark. Waiting for its end makes the
    // trace complete and keeps the clock from being put back while it is in use.
    silent.join();
    EXPECT_EQ(watchdogLines(trace), "CONTINUING THREAD\n");
    ZOL_StackTraceMark::Alive::clock = realClock;
}

}  // namespace
