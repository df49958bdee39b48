// The trace file with its limits, and the lines in it.
#include "tests/common/trace.h"

#include <sys/resource.h>
#include <sys/stat.h>

#include <atomic>
#include <csignal>
#include <regex>
#include <thread>
#include <vector>

#include "cu/format.h"
#include "tests/common/compiled-catalogue.h"
#include "tests/environment.h"
#include "ut/logutils.h"

namespace {

constexpr char SOURCE[] = "tests/trace";

class Trace : public TraceFixture {
protected:
    // A wrapping trace that has begun, without prefixes.
    void beginWrapping(unsigned int megabytes, unsigned int segment = 0) {
        // The size has to be set before the file is opened, because a size set later does not turn
        // an open file into a wrapping one.
        trSetMaxTraceSize(megabytes);
        if (segment)
            trSetMaxTraceSegSize(segment);
        // The assertion leaves only this helper; the calling test goes on.
        ASSERT_EQ(trBegin(file.c_str(), 0), 0);
        trEnable("-PREFIX -TIMESTAMP", 1);
    }
    // Lines of 1 KiB with their number at the front.
    static void writeLines(int from, int to) {
        // Eight digits, 1015 blanks and the line feed make 1024 bytes. Line positions can
        // therefore be computed, and a line can be found by its number.
        for (int number = from; number < to; ++number)
            trPrintf(SOURCE, __LINE__, "%08d%1015s\n", number, "");
    }
    static constexpr std::size_t MEGABYTE = 1 << 20;
    // Reads the position of the next write from the header, where it stands in decimal in the 12
    // characters from offset 12. The blanks around the number do no harm to stoul.
    static unsigned long nextWrite(const std::string& content) {
        return std::stoul(content.substr(12, 12));
    }
};

// The first line stands bare, since nothing has been enabled yet. Once classes are on, the thread
// is announced once and each line gets date, time, process, thread, client type, source and line
// number, for wide and narrow formats alike.
TEST_F(Trace, showsWhoWroteALineAndWhen) {
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    // An arbitrary value that must still be there at the end, because callers trace between a
    // failed call and their look at errno.
    errno = 7;
    // The result is the length of the text, 8 characters with the line feed.
    EXPECT_EQ(trPrintf(SOURCE, 17, "%d files\n", 3), 8);
    EXPECT_EQ(traced(), "3 files\n");
    trEnable("PID TID CLIENTTYPE", 1);
    trPrintf(SOURCE, 17, L"%d files\n", 3);
    trPrintf(SOURCE, 17, "none\n");
    EXPECT_EQ(errno, 7);
    const std::regex lines(
        "3 files\n"
        "\n {29}New thread        {0,9} 0================>\n"
        R"((\d\d/\d\d/\d{2,4} +\d\d:\d\d:\d\d\.\d{3} \[\d{6,}\] \[\d+\] \[ctUtlAppl   \]: )"
        R"(tests/trace         \(  17\): (3 files|none)\n){2})");
    EXPECT_TRUE(std::regex_match(traced(), lines)) << traced();
}

TEST_F(Trace, writesOnlyWhileItIsOn) {
    EXPECT_EQ(trPrintf(SOURCE, 1, "before\n"), 0);
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    trStopTracing();
    trPrintf(SOURCE, 1, "stopped\n");
    trStartTracing();
    trPrint("%s", "piece ");
    // The wide text goes through the locale, which here has no euro sign, so an underscore is
    // written.
    trPrint(L"%ls\n", L"wide €");
    TRACE(TR_NLS, "class is off\n");
    EXPECT_EQ(traced(), "piece wide _\n");
    trClose(0);
    // A trace that is begun anew after trClose(0) replaces the old content.
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    trPrint("again\n");
    EXPECT_EQ(traced(), "again\n");
}

// The result is the full length of 20000, but at most 17468 characters reach the file and the rest
// is dropped without a mark. The wide form has the same limit, so the file ends up with twice that
// many.
TEST_F(Trace, cutsALineThatIsTooLong) {
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    const std::string text(20000, 'x');
    EXPECT_EQ(trPrintf(SOURCE, 1, "%s", text.c_str()), 20000);
    EXPECT_EQ(traced(), text.substr(0, 17468));
    EXPECT_EQ(trPrintf(SOURCE, 1, L"%s", text.c_str()), 20000);
    EXPECT_EQ(traced(), std::string(2 * 17468, 'x'));
}

TEST_F(Trace, wrapsWithinItsMaximum) {
    beginWrapping(1);
    // These are 1,024,000 bytes, less than the 1,048,576 of the maximum, so the trace has not
    // wrapped yet and the end mark stands right at the next write position.
    writeLines(0, 1000);
    std::string content = readFile(file);
    EXPECT_EQ(content.substr(0, 12), "RQV Trace   ");
    EXPECT_EQ(content.substr(24, 11), "1          ");
    EXPECT_EQ(content.substr(nextWrite(content)), "\nEND OF DATA\n\n");

    // Now 1100 lines of 1 KiB exceed the maximum, and writing goes on behind the header.
    writeLines(1000, 1100);
    content = readFile(file);
    // The 33 bytes are the length of the note that the file continues at its beginning, which may
    // reach beyond the maximum.
    EXPECT_LE(content.size(), MEGABYTE + 33);
    // The header ends with the first empty line.
    const std::size_t begin = content.find("\n\n") + 2;
    // The first line that did not fit lies behind the header, the one before it at the end.
    const int first = std::stoi(content.substr(begin, 8));
    const std::string last = formatText("%08d", first - 1);
    const std::size_t end = content.find(last, begin) + 1024;
    EXPECT_LT(end + 17, MEGABYTE);
    EXPECT_GT(end + 1024 + 17, MEGABYTE);
    EXPECT_EQ(content.substr(end), "\nContinued at beginning of file\n\n");
    // From the first wrapped line up to 1099 they follow each other without a gap, with the
    // example above 77 lines.
    EXPECT_EQ(nextWrite(content), begin + (1100 - first) * 1024);
    EXPECT_EQ(content.substr(nextWrite(content), 14), "\nEND OF DATA\n\n");
    // Closing replaces the end mark in place, without moving the write position.
    trClose(0);
    EXPECT_EQ(readFile(file).substr(nextWrite(content), 22), "\nEND OF DATA - close\n\n");
}

TEST_F(Trace, continuesAFileWithinTheSameMaximum) {
    beginWrapping(1);
    writeLines(0, 10);
    trClose(1);
    // The file was closed with 1, which lets the next trace continue it. The larger maximum is
    // entered in the header, and the lines of the first run stay.
    beginWrapping(2);
    writeLines(10, 20);
    std::string content = readFile(file);
    EXPECT_EQ(content.substr(24, 2), "2 ");
    EXPECT_NE(content.find("00000009"), content.npos);
    EXPECT_EQ(content.substr(nextWrite(content) - 1024, 8), "00000019");

    // Also a full one, whose last line reaches beyond the maximum. It stays as long as it is.
    writeLines(20, 2100);
    // Closing and opening a full file again and again must not make it grow with each round, nor
    // lose the lines near its end.
    for (int i = 0; i < 3; ++i) {
        trClose(1);
        beginWrapping(2);
    }
    content = readFile(file);
    EXPECT_LE(content.size(), 2 * MEGABYTE + 33);
    EXPECT_NE(content.find("00002000"), content.npos);

    // A lower maximum starts over.
    trClose(1);
    beginWrapping(1);
    content = readFile(file);
    EXPECT_EQ(content.find("00000009"), content.npos);
}

TEST_F(Trace, goesOnInARingOfSegments) {
    // Three megabytes in segments of two give a first segment of 2 MB and a last one of 1 MB.
    beginWrapping(3, 2);
    const auto segment = [&](int number) {
        return readFile(file.string() + "." + std::to_string(number));
    };
    // The first segment has room for fewer than 2048 of these lines, so the 2100 run on into the
    // second.
    writeLines(0, 2100);
    // Segments carry a number behind the name, and the plain name is not used.
    EXPECT_FALSE(exists(file));
    EXPECT_GT(segment(1).size(), 2 * MEGABYTE - 1200);
    EXPECT_NE(segment(1).find("\nContinued at beginning of segment 2\n\n"), std::string::npos);
    EXPECT_NE(segment(2).find("Continued from end of segment 1\n\n"), std::string::npos);

    // The last one takes the rest of the maximum, and the first starts afresh.
    writeLines(2100, 3100);
    EXPECT_LT(segment(2).size(), MEGABYTE + 100);
    EXPECT_NE(segment(1).find("Continued from end of segment 2\n\n"), std::string::npos);
    EXPECT_EQ(segment(1).find("00000000"), std::string::npos);

    // A new trace without limits has no segments.
    trClose(1);
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    EXPECT_TRUE(exists(file));
}

// The 2800 lines of 1 KiB stay below the 4 MB of all segments, so nothing is overwritten, but the
// segments of 1 MB are switched while four threads write.
TEST_F(Trace, losesNoLineOfManyThreads) {
    beginWrapping(4, 1);
    // While a segment is switched, a line that comes then has to wait.
    std::atomic<bool> isDone = false;
    // Written by the watcher alone and read after it has been joined, so it need not be atomic.
    bool isAlwaysPossible = true;
    std::thread watcher([&] {
        while (!isDone)
            isAlwaysPossible &= trCanOutPut();
    });
    std::vector<std::thread> threads;
    // Each thread has 700 numbers of its own, from 0, 700, 1400 and 2100.
    for (int first = 0; first < 2800; first += 700)
        threads.emplace_back(writeLines, first, first + 700);
    for (std::thread& thread : threads)
        thread.join();
    isDone = true;
    watcher.join();
    EXPECT_TRUE(isAlwaysPossible);
    std::string content;
    // Gathers the segments in any order, which is enough as each line is looked for by itself.
    for (const auto& segment : std::filesystem::directory_iterator(directory))
        content += readFile(segment.path());
    const std::string blanks(1015, ' ');
    // Looks for the whole line with its blanks and line feed, so a line torn by another thread is
    // missed as well as a lost one.
    for (int number = 0; number < 2800; ++number)
        EXPECT_NE(content.find(formatText("%08d%s\n", number, blanks.c_str())), content.npos);
}

// Without a segment size 2500 is split into units of 1000, which gives three segments with 500 for
// the last, while 1000 itself needs none. A segment size above the maximum is lowered to it, as 9
// to 5. Without a maximum the number of segments is unbounded and each has the full size.
TEST_F(Trace, dividesItsMaximumIntoSegments) {
    const struct {
        unsigned int maximum, size;
        unsigned int count, segment, last;
    } cases[] = {{2500, 0, 3, 1000, 500},
                 {1000, 0, 0, 0, 0},
                 {4, 2, 2, 2, 2},
                 {5, 9, 1, 5, 5},
                 {0, 7, TraceSegments::UNBOUNDED, 7, 7}};
    for (const auto& each : cases) {
        // Clears the sizes of the previous row, since a row with 0 sets no segment size of its
        // own.
        trReset(0);
        trSetMaxTraceSize(each.maximum);
        if (each.size)
            trSetMaxTraceSegSize(each.size);
        const TraceSegments& segments = traceObj->segments;
        EXPECT_EQ(segments.count, each.count);
        EXPECT_EQ(segments.size, each.segment);
        EXPECT_EQ(segments.lastSize, each.last);
    }
}

// A size that is set while a file is open must not turn it into one of the other kind.
TEST_F(Trace, keepsTheKindOfAnOpenFile) {
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    trSetMaxTraceSize(1);
    trPrint("one\n");
    trPrint("two\n");
    EXPECT_EQ(traced(), "one\ntwo\n");
}

TEST_F(Trace, doesNotFollowALink) {
    const std::filesystem::path target = directory / "precious";
    writeFile(target, "data");
    create_symlink(target, file);
    testing::internal::CaptureStdout();
    EXPECT_EQ(trBegin(file.c_str(), 0), 426);
    // The same again for a wrapping trace, which must refuse the link too.
    trSetMaxTraceSize(1);
    EXPECT_EQ(trBegin(file.c_str(), 0), 426);
    const std::string told = "Unable to open trace output file " + file.string() + "\n";
    EXPECT_EQ(testing::internal::GetCapturedStdout(), told + told);
    // The target must be neither emptied nor written to, even though the link points at it.
    EXPECT_EQ(readFile(target), "data");
    EXPECT_EQ(trIsStarted(), 0);
}

TEST_F(Trace, removesALinkInItsPlace) {
    // Supplies the two messages, so that their texts can be compared without the real catalogue.
    Catalogue catalogue(R"(
1190 "TLV1190W \001%s was a link to %s\n"
1193 "TLV1193E \001%s is a link\n")");
    catalogue.open();
    const std::filesystem::path log = directory / "log";
    errorLogFile.InitializeLogFile(0, "", KEEP_ALL_DAYS, 0, 0, 0);
    errorLogFile.utOpenOutputFile(log.c_str());
    create_symlink("elsewhere", file);
    // Forgets what was printed up to here, so that only the messages about the link are compared.
    catalogue.printed.clear();
    // The link is removed, but the name is refused this once with 959. The second call finds
    // nothing in the way and gives 0.
    EXPECT_EQ(trSetTraceFileName(file.c_str()), 959);
    errorLogFile.InitializeLogFile(0, "", 0, 0, 0, 0);
    const std::string logged = readFile(log);
    EXPECT_EQ(std::count(logged.begin(), logged.end(), '\n'), 2);
    EXPECT_EQ(catalogue.printed, "6 TLV1193E " + file.string() + " is a link\n5 TLV1190W " +
                                     file.string() + " was a link to elsewhere\n");
    // Asks for the link itself. Its target does not exist, so a plain check for existence would be
    // false even with the link still there.
    EXPECT_FALSE(is_symlink(file));
    EXPECT_EQ(trSetTraceFileName(file.c_str()), 0);
    EXPECT_EQ(trGetTraceFileName(), file);
}

TEST_F(Trace, refusesANameThatIsNone) {
    testing::internal::CaptureStdout();
    // An empty name, a quote that is not closed and a pair of quotes with nothing in between.
    for (const std::string name : {"", "'open", "\"\""})
        EXPECT_EQ(trBegin(name.c_str(), 0), -1);
    EXPECT_EQ(trBegin(std::string(4097, 'x').c_str(), 0), -1);
    EXPECT_EQ(trBegin(nullptr, 0), -1);
    testing::internal::GetCapturedStdout();
    // Quotes around a name are taken off, and the file gets the name within.
    EXPECT_EQ(trBegin(("'" + file.string() + "'").c_str(), 0), 0);
    EXPECT_TRUE(exists(file));
}

TEST_F(Trace, endsWhenItsFileCannotGrow) {
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    trEnable("NLS", 1);
    // Going over the size limit raises SIGXFSZ, whose default action ends the process. Once it is
    // ignored, the write fails with error 27 instead.
    const auto before = signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    // The current size becomes the limit, so the next byte is already too many. The hard limit
    // stays, because an ordinary process could not raise it again.
    const rlimit full = {file_size(file), limit.rlim_max};
    testing::internal::CaptureStdout();
    setrlimit(RLIMIT_FSIZE, &full);
    trPrint("one too many\n");
    // The limit holds for the whole process, so it is lifted before anything else is written to a
    // file.
    setrlimit(RLIMIT_FSIZE, &limit);
    signal(SIGXFSZ, before);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Unable to write to trace file " + file.string() +
                  " error is (27) File too large. Tracing disabled.\n");
    // The failed write has switched off the enabled class, and output is no longer possible.
    EXPECT_EQ(TR_NLS, 0);
    EXPECT_EQ(trCanOutPut(), 0);
}

TEST_F(Trace, canGoToStandardOutput) {
    testing::internal::CaptureStdout();
    trEnable("-PREFIX -TIMESTAMP", 1);
    EXPECT_EQ(trBegin("stdout", 0), 0);
    // A maximum has no effect on standard output: no header appears and nothing wraps.
    trSetMaxTraceSize(1);
    trPrint("shown\n");
    trSetNoStdout();
    trPrint("not shown\n");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Tracing to stdout\nshown\n");
}

// The routine is told 0 at the beginning, 1 with each text and 2 at the end; the first and the
// last come without a text. The string records the calls in their order, each closed by a bar.
TEST_F(Trace, canGoToAConsoleRoutine) {
    static std::string events;  // told once more when the trace is deleted
    events.clear();
    // Has no captures, so it converts to a function pointer, and the string reaches it through the
    // data pointer.
    const auto console = [](trConsoleMsg_t code, const char* text, void* data) {
        *static_cast<std::string*>(data) += std::to_string(code) + (text ? text : "") + '|';
        return 0;
    };
    trInstallConsoleCallback(console, &events);
    testing::internal::CaptureStdout();
    EXPECT_EQ(trBegin("Console", 0), 0);
    testing::internal::GetCapturedStdout();
    trEnable("-PREFIX", 1);
    trPrintf(SOURCE, 1, "line");
    trPrint("piece");
    trClose(0);
    EXPECT_EQ(events, "0|1line|1piece|2|");
}

TEST_F(Trace, dumpsMemory) {
    ASSERT_EQ(trBegin(file.c_str(), 0), 0);
    // Split after \x01, because "abc" would otherwise be read as further hexadecimal digits.
    const char bytes[] =
        "0123456789 bcdef\x01"
        "abc";
    // Twenty bytes at 16 to a row give one full row and one of four. The terminator of the array
    // is the 21st byte and is left out.
    trPrintFormattedDump(bytes, 20, 16);
    // The blank and the byte 01 are shown as dots. The second row lacks 12 bytes of three columns
    // each; these 36 and the usual gap of 4 make the 40 blanks that keep the text column aligned.
    // The first row starts with the full address, the second with its lower 32 bits, hence the
    // cast.
    const std::string expected = formatText(
        "\nDumping Memory Range %p - %p (20 Bytes)\n\n\n\n%p: "
        "30 31 32 33 34 35 36 37 38 39 20 62 63 64 65 66     0123456789.bcdef\n"
        "%08X: 01 61 62 63 %40s.abc\n\n",
        bytes, bytes + 20, bytes,
        static_cast<unsigned int>(reinterpret_cast<std::uintptr_t>(bytes + 16)), "");
    EXPECT_EQ(traced(), expected);
}

}  // namespace
