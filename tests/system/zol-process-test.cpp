/*
 * Runs shell commands through pipes and checks the lines, the return codes and the states in which
 * each call is allowed. A reading process is drained with getLine until isRunning turns false, and
 * only then gives its code. A writing process takes lines until getRc ends its input and waits.
 */
#include "library/system/zol-process.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <string>
#include <vector>

#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-system.h"

namespace {

TEST(Process, readsLinesAndTellsHowTheCommandEnded) {
    const std::string longLine(70000, 'x');
    // After a final newline one more, empty line is read before the end is noticed; output that
    // stops in mid-line, like "two", ends without it. The code is the exit status or the number of
    // the signal, so "kill -15" gives 15.
    const struct {
        std::string command;
        std::vector<std::string> lines;
        int rc;
    } cases[] = {
        {"exit 3", {""}, 3},
        {"kill -15 $$", {""}, 15},
        {"echo one; echo two", {"one\n", "two\n", ""}, 0},
        {"echo one; printf two; exit 1", {"one\n", "two"}, 1},
        {"printf 'a\\0b\\n'", {std::string("a\0b\n", 4), ""}, 0},
        {"printf %070000d 0 | tr 0 x; echo; echo two", {longLine + "\n", "two\n", ""}, 0},
    };
    for (const auto& c : cases) {
        ZOL_Process process(c.command.c_str(), ZOL_Process::PROCESS_READ);
        std::vector<std::string> lines;
        while (process.isRunning()) {
            const ZOL_CString line = process.getLine();
            // The length is passed along because a line may contain a zero byte, as in "a\0b".
            lines.emplace_back(line.data(), line.length());
        }
        EXPECT_EQ(lines, c.lines) << c.command;
        EXPECT_EQ(process.getRc(), c.rc) << c.command;
    }
}

TEST(Process, waitsForTheCommandOnly) {
    // The background sleep inherits the output pipe and keeps it open for ten minutes, so waiting
    // for the end of file would hang here.
    ZOL_Process process("sleep 600 & echo $!; printf rest; exit 3", ZOL_Process::PROCESS_READ);
    const int background = std::atoi(process.getLine().data());
    EXPECT_EQ(process.getLine(), "rest");
    EXPECT_EQ(process.getRc(), 3);
    // The signal can be delivered only if the sleep is still there, so this also proves that
    // nobody waited for it.
    EXPECT_EQ(kill(background, SIGKILL), 0);
}

TEST(Process, writesLinesAndTellsTheWaitStatus) {
    ZOL_Process process("read a; read b; test \"$a$b\" = onetwo", ZOL_Process::PROCESS_WRITE);
    process.putLine("one");
    process.putLine("two");
    EXPECT_EQ(process.getRc(), 0);

    ZOL_Process failing("exit 1", ZOL_Process::PROCESS_WRITE);
    // When writing, the raw wait status comes back: exit code 1 is 1 * 256. Asking again must give
    // the same value, though a child can be waited for only once.
    EXPECT_EQ(failing.getRc(), 256);
    EXPECT_EQ(failing.getRc(), 256);
    EXPECT_FALSE(failing.isRunning());
}

TEST(Process, survivesACommandThatDoesNotRead) {
    ZOL_Process process("true", ZOL_Process::PROCESS_WRITE);
    const ZOL_CString line(std::string(100000, 'x').c_str());
    // Nobody reads the pipe, so a write fails at the latest when it is full. The broken pipe must
    // arrive as an exception, not as a signal that kills the test.
    EXPECT_THROW(while (true) process.putLine(line), ZOL_Process::Exception);
    // Nor do later commands ignore the signal.
    EXPECT_EQ(ZOL_System::system_unsafe("kill -PIPE $$"), SIGPIPE);
}

TEST(Process, keepsItsPipeFromOtherCommands) {
    const ZOL_CString countDescriptors = "exit $(ls /proc/self/fd | wc -l)";
    // The shell counts its own descriptors, so a pipe end inherited from either process below
    // would raise the number.
    const int count = ZOL_System::system_unsafe(countDescriptors);
    ZOL_Process writing("cat", ZOL_Process::PROCESS_WRITE);
    ZOL_Process reading("echo", ZOL_Process::PROCESS_READ);
    EXPECT_EQ(ZOL_System::system_unsafe(countDescriptors), count);
}

TEST(Process, refusesWhatDoesNotFitItsState) {
    ZOL_Process writing("cat", ZOL_Process::PROCESS_WRITE);
    EXPECT_THROW(writing.getLine(), ZOL_IllegalStateException);
    writing.getRc();
    EXPECT_THROW(writing.putLine(""), ZOL_IllegalStateException);

    ZOL_Process reading("echo", ZOL_Process::PROCESS_READ);
    EXPECT_THROW(reading.putLine(""), ZOL_IllegalStateException);
    // The code of a reading process is refused until its output has been read to the end.
    EXPECT_THROW(reading.getRc(), ZOL_IllegalStateException);
    while (reading.isRunning())
        reading.getLine();
    EXPECT_THROW(reading.getLine(), ZOL_IllegalStateException);

    EXPECT_THROW(ZOL_Process("true", static_cast<ZOL_Process::Mode>(2)),
                 ZOL_IllegalParameterException);
}

TEST(Process, runsACommandToItsEndAtOnce) {
    for (auto run : {ZOL_System::system, ZOL_System::system_unsafe}) {
        EXPECT_EQ(run("exit 3"), 3);
        EXPECT_EQ(run("kill -9 $$"), 9);
    }
    // A read from an empty input fails with 1; were the input inherited, this could wait for a
    // terminal.
    EXPECT_EQ(ZOL_System::system("read line"), 1) << "its input is at the end from the start";
}

}  // namespace
