// Log files: wrapping, pruning, and what becomes of their records when the settings change.
#include <sys/mount.h>
#include <unistd.h>

#include <numeric>
#include <optional>
#include <sstream>

#include "cu/format.h"
#include "sample/private-host.h"
#include "tests/common/compiled-catalogue.h"
#include "tests/scratch.h"
#include "ut/logutils.h"

namespace {

const char* const MESSAGES = R"(
1190 "TLV1190W \001%s led to %s\n"
1191 "TLV1191E \001%s stays\n"
1192 "TLV1192E \001%s is a link\n"
1398 "TLV1398E \001%s not opened: %d (%s)\n"
1521 "TLV1521E \001%s not written: %d (%s)\n"
1528 "TLV1528I \001%s wraps\n"
1529 "TLV1529I \001%s grows\n"
1530 "TLV1530I \001%d lines\n"
2036 "TLV2036E \001%s not opened for pruning: %d (%s)\n"
11143 "TLV11143T \001- end -"
11144 "TLV11144T \001\n- continued -\n")";

constexpr char END[] = "- end -\n";

// The same text for the whole test, and its number at the end.
std::string record(int number, int daysAgo = 0) {
    static const nfDate today = [] {
        nfDate date;
        dateLocal(&date);
        return date;
    }();
    nfDate date;
    char text[32];
    dateIncr(&today, -daysAgo, &date);
    return formatText("%s record %04d\n", dateNfDateToString(&date, text), number);
}

// The numbers of the whole records in a text.
std::vector<int> numbersIn(const std::string& text) {
    std::vector<int> numbers;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
        if (line.size() == record(0).size() - 1 && line.find(" record ") == line.size() - 12)
            numbers.push_back(std::stoi(line.substr(line.size() - 4)));
    return numbers;
}

std::vector<int> range(int from, int to) {
    std::vector<int> numbers(static_cast<std::size_t>(std::max(to - from, 0)));
    std::iota(numbers.begin(), numbers.end(), from);
    return numbers;
}

class LogFile : public testing::Test {
protected:
    LogFile() { catalogue.open(); }
    ~LogFile() override { log.InitializeLogFile(0, "", 0, 0, 0, 0); }

    std::FILE* open(unsigned int maxSize, unsigned int days = KEEP_ALL_DAYS, char mode = 'S') {
        log.InitializeLogFile(maxSize, "saved", days, mode, 0, 0);
        return log.utOpenOutputFile(path.c_str());
    }
    void write(int from, int to) {
        for (int number = from; number < to; ++number)
            ASSERT_TRUE(log.write(record(number)));
    }
    std::string content() const { return readFile(path); }
    // Those of a wrapping log, the oldest first.
    std::vector<int> numbersInOrder() const {
        const std::string text = content();
        const std::size_t end = std::stoul(text.substr(13, 12));
        EXPECT_EQ(text.substr(end, sizeof END - 1), END);
        std::vector<int> numbers = numbersIn(text.substr(end));
        for (int number : numbersIn(text.substr(0, end)))
            numbers.push_back(number);
        return numbers;
    }

    Catalogue catalogue{MESSAGES};
    const ScratchDirectory directory;
    std::string path = directory / "log";
    std::string saved = directory / "saved";
    DLogFile log;
};

TEST_F(LogFile, startsWithAHeader) {
    ASSERT_TRUE(open(4096));
    const std::string text = content();
    EXPECT_EQ(text.substr(0, 13), "LOGHEADERREC ");
    EXPECT_EQ(text.substr(25, 11), "4096       ");
    EXPECT_EQ(text.substr(text.find('\n')), std::string("\n\n") + END);
    EXPECT_EQ(std::stoul(text.substr(13)), text.size() - sizeof END + 1);
}

TEST_F(LogFile, wrapsAndKeepsItsNewestRecords) {
    constexpr std::size_t MAXIMUM = 1000;
    ASSERT_TRUE(open(MAXIMUM));
    const std::size_t header = content().find('\n') + 1;
    std::size_t most = 0;
    for (int number = 0; number < 200; ++number) {
        ASSERT_TRUE(log.write(record(number)));
        const std::vector<int> numbers = numbersInOrder();
        most = std::max(most, numbers.size());
        // The record takes the place of the oldest ones, and nothing else is lost.
        ASSERT_EQ(numbers, range(numbers.front(), number + 1));
        ASSERT_GE(numbers.size() + 4, most);
        ASSERT_LE(content().size(), MAXIMUM);
    }
    const std::string text = content();
    EXPECT_EQ(text.size(), MAXIMUM);
    EXPECT_EQ(text.substr(text.size() - 3), " *\n");
    EXPECT_NE(text.find("\n- continued -\n"), text.npos);
    EXPECT_NE(text[header], '\n');
}

// Nothing of that fits, and nothing may be lost but what is older.
TEST_F(LogFile, takesARecordThatIsLongerThanItself) {
    for (const unsigned int maximum : {1u, 300u}) {
        ASSERT_TRUE(open(maximum));
        write(0, 3);
        const std::string longOne = record(3).insert(20, 1000, 'x');
        ASSERT_TRUE(log.write(longOne));
        EXPECT_NE(content().find(longOne + END), std::string::npos);
        write(4, 10);
        EXPECT_EQ(numbersInOrder().back(), 9);
        EXPECT_LE(content().size(), 300);
    }
}

TEST_F(LogFile, keepsItsRecordsWhenItsMaximumChanges) {
    const struct {
        int written;
        unsigned int before, after;
        std::size_t kept;  // at least
    } cases[] = {
        {50, 1000, 1000, 15}, {50, 1000, 2000, 15}, {5, 1000, 900, 5},   {15, 1000, 600, 8},
        {50, 1000, 600, 8},   {38, 1000, 600, 8},   {46, 1000, 900, 15}, {50, 1000, 100, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(formatText("%d records, %u to %u", each.written, each.before, each.after));
        std::filesystem::remove(path);
        ASSERT_TRUE(open(each.before));
        write(0, each.written);
        ASSERT_TRUE(open(each.after));
        const std::vector<int> kept = numbersInOrder();
        EXPECT_GE(kept.size(), each.kept);
        EXPECT_EQ(kept, range(each.written - static_cast<int>(kept.size()), each.written));
        EXPECT_LE(content().size(), std::max(each.after, 200u));
        EXPECT_EQ(std::stoul(content().substr(25)), each.after);
        write(each.written, each.written + 2);
        EXPECT_EQ(numbersInOrder().back(), each.written + 1);
    }
}

TEST_F(LogFile, keepsEverythingWhenItStopsWrapping) {
    for (const int written : {0, 5, 50}) {
        std::filesystem::remove(path);
        ASSERT_TRUE(open(1000));
        write(0, written);
        const std::vector<int> before = numbersInOrder();
        catalogue.printed.clear();
        ASSERT_TRUE(open(0));
        EXPECT_EQ(catalogue.printed, "4 TLV1529I " + path + " grows\n");
        write(written, written + 1);
        const std::vector<int> after = numbersIn(content());
        EXPECT_EQ(after, range(written + 1 - static_cast<int>(after.size()), written + 1));
        EXPECT_EQ(after.size(), before.size() + 1);
        EXPECT_EQ(content().find("- "), std::string::npos);
    }
}

// Lines that only resemble the mark, and dates that were written in another format.
TEST_F(LogFile, keepsUnusualRecordsWhenItStopsWrapping) {
    ASSERT_TRUE(open(1000));
    for (int i = 0; i < 60; ++i)
        ASSERT_TRUE(log.write(formatText("31.12.16 %02d\n\n-\ncontinued -\n", i)));
    const std::string before = content();
    ASSERT_TRUE(open(0));
    const std::string after = content();
    for (int i = 0; i < 60; ++i) {
        const std::string each = formatText("31.12.16 %02d\n\n-\ncontinued -\n", i);
        EXPECT_EQ(after.find(each) != after.npos, before.find(each) != before.npos) << i;
    }
}

// The schedule log writes its lines in pieces.
TEST_F(LogFile, keepsAnUnfinishedLineAsItIs) {
    for (const unsigned int maximum : {0u, 600u}) {
        std::filesystem::remove(path);
        ASSERT_TRUE(open(1000));
        write(0, 10);
        ASSERT_TRUE(log.write("one piece"));
        ASSERT_TRUE(open(maximum));
        ASSERT_TRUE(log.write(" and another\n"));
        EXPECT_NE(content().find(record(9) + "one piece and another\n"), std::string::npos);
    }
}

TEST_F(LogFile, goesToItsSaveFileWhenItBeginsToWrap) {
    ASSERT_TRUE(open(0));
    write(0, 3);
    writeFile(saved, "earlier\n");
    const std::string before = content();
    ASSERT_TRUE(open(1000));
    EXPECT_EQ(readFile(saved), "earlier\n" + before);
    EXPECT_EQ(catalogue.printed, "4 TLV1528I " + path + " wraps\n");
    EXPECT_TRUE(numbersInOrder().empty());
}

TEST_F(LogFile, losesItsOldRecords) {
    const std::string old = record(1, 40) + "more of it\n";
    const std::string young = record(2, 3) + record(3, 50) + "\n" + record(4);
    const std::string foreign = "1999.12.31 10:00:00 another format\n";
    const struct {
        std::string before;
        unsigned int days;
        std::string after;
    } cases[] = {
        {old + young, 30, young},
        {old + young, 45, old + young},
        {old + young, KEEP_ALL_DAYS, old + young},
        {old, 30, ""},
        {old + foreign + young, 30, young},
        {foreign, 30, foreign},
        {foreign + young, 30, foreign + young},
        {record(1, 40) + "+++ added\n" + young, 30, young},
        {record(1, 40) + std::string("a\0b\n", 4) + young, 30, young},
    };
    for (const char mode : {'S', 'D'}) {
        for (const auto& each : cases) {
            SCOPED_TRACE(each.before);
            writeFile(path, each.before);
            std::filesystem::remove(saved);
            ASSERT_TRUE(open(0, each.days, mode));
            EXPECT_EQ(content(), each.after);
            const std::size_t removed = each.before.size() - each.after.size();
            EXPECT_EQ(readFile(saved), mode == 'S' ? each.before.substr(0, removed) : "");
        }
    }
    EXPECT_EQ(catalogue.printed, "");
}

TEST_F(LogFile, isNeverItsOwnSaveFile) {
    const std::string before = record(1, 40) + record(2);
    writeFile(path, before);
    log.InitializeLogFile(0, "log", 30, 'S', 0, 0);
    ASSERT_TRUE(log.utOpenOutputFile(path.c_str()));
    EXPECT_TRUE(log.pruneFailed());
    log.InitializeLogFile(1000, path.c_str(), 30, 'S', 0, 0);
    EXPECT_FALSE(log.utOpenOutputFile(path.c_str()));
    EXPECT_EQ(content(), before);
    EXPECT_EQ(catalogue.printed, "6 TLV2036E " + path +
                                     " not opened for pruning: 22 (Invalid argument)\n6 TLV1398E " +
                                     path + " not opened: 22 (Invalid argument)\n");
}

TEST_F(LogFile, isRefusedInThePlaceOfALink) {
    const std::string target = directory / "target";
    writeFile(target, "precious");
    std::filesystem::create_symlink(target, path);
    EXPECT_FALSE(open(0));
    EXPECT_EQ(log.lastError(), EBADF);
    EXPECT_EQ(catalogue.printed,
              "6 TLV1192E " + path + " is a link\n5 TLV1190W " + path + " led to " + target + "\n");
    EXPECT_FALSE(std::filesystem::is_symlink(path));
    EXPECT_TRUE(open(0));

    // Nor are the files beside it written through links.
    const std::string temporary = directory / formatText("qrxprune%d.log", getpid());
    std::filesystem::create_symlink(target, temporary);
    std::filesystem::create_symlink(target, saved);
    writeFile(path, record(1, 40) + record(2));
    EXPECT_TRUE(open(0, 30));
    EXPECT_TRUE(log.pruneFailed());
    EXPECT_TRUE(open(0, 30, 'D'));
    EXPECT_EQ(content(), record(2));
    EXPECT_EQ(readFile(target), "precious");
}

TEST_F(LogFile, comesWithItsDirectories) {
    path = directory / "one/two/log";
    EXPECT_TRUE(open(0));
    EXPECT_TRUE(std::filesystem::is_regular_file(path));
    path = directory / "one/two/log/three";
    EXPECT_FALSE(open(0));
    EXPECT_EQ(log.lastError(), EACCES);
    EXPECT_EQ(catalogue.printed, "6 TLV1398E " + path + " not opened: 13 (Permission denied)\n");
    EXPECT_FALSE(log.utOpenOutputFile(std::string(4097, 'x').c_str()));
    EXPECT_FALSE(log.utOpenOutputFile(""));
}

TEST_F(LogFile, canHaveAWideName) {
    log.InitializeLogFile(0, "", KEEP_ALL_DAYS, 0, 0, 1);
    EXPECT_TRUE(log.utOpenOutputFile(std::filesystem::path(path).wstring().c_str()));
    write(1, 2);
    EXPECT_EQ(content(), "\xFF\xFE" + record(1));
}

class LogOnAFullDisk : public LogFile {
protected:
    static void SetUpTestSuite() { enterPrivateHost(""); }
    void SetUp() override {
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        disk.emplace(directory / "disk", "64k");
        path = directory / "disk/log";
        saved = directory / "disk/saved";
    }
    void fillDisk() { writeFile(directory / "disk/everything", std::string(100000, 'x')); }
    void freeDisk() { std::filesystem::remove(directory / "disk/everything"); }

    std::optional<SmallDisk> disk;
};

TEST_F(LogOnAFullDisk, losesOnlyWhatItReportsAsNotWritten) {
    for (const unsigned int maximum : {0u, 100000u}) {
        std::filesystem::remove(path);
        ASSERT_TRUE(open(maximum));
        // The records do not end where a page of the disk does.
        ASSERT_TRUE(log.write("begun\n"));
        write(0, 10);
        fillDisk();
        std::vector<int> written = range(0, 10);
        for (int number = 10; number < 200; ++number)
            if (log.write(record(number)))
                written.push_back(number);
        EXPECT_LT(written.size(), 200);
        EXPECT_EQ(log.lastError(), ENOSPC);
        freeDisk();
        ASSERT_TRUE(log.write(record(200)));
        written.push_back(200);
        EXPECT_EQ(numbersIn(content()), written);
    }
}

TEST_F(LogOnAFullDisk, isNotConvertedOrPruned) {
    const struct {
        unsigned int before, after;
        unsigned int days;
    } cases[] = {{0, 0, 30}, {0, 20000, 30}, {20000, 0, 30}, {20000, 9000, 30}};
    for (const auto& each : cases) {
        SCOPED_TRACE(formatText("%u to %u", each.before, each.after));
        std::filesystem::remove(path);
        std::filesystem::remove(saved);
        ASSERT_TRUE(open(each.before));
        for (int number = 0; number < 800; ++number)
            ASSERT_TRUE(log.write(record(number, number < 500 ? 40 : 0)));
        const std::string before = content();
        fillDisk();
        catalogue.printed.clear();
        ASSERT_TRUE(open(each.after, each.days));
        EXPECT_EQ(content(), before);
        EXPECT_EQ(readFile(saved), "");
        EXPECT_NE(catalogue.printed.find("not written: 28"), std::string::npos);
        freeDisk();
        write(800, 810);
        EXPECT_TRUE(open(each.after, each.days));
        const std::vector<int> kept = numbersIn(readFile(saved) + content());
        EXPECT_GT(kept.size(), 200);
        EXPECT_EQ(kept, range(810 - static_cast<int>(kept.size()), 810));
    }
}

TEST_F(LogOnAFullDisk, leavesItsRecordsInTheTemporaryFileWhenItCannotBeRewritten) {
    const std::string before = record(1, 40) + record(2);
    writeFile(path, before);
    constexpr unsigned long READ_ONLY = MS_REMOUNT | MS_BIND | MS_RDONLY;
    ASSERT_EQ(mount(path.c_str(), path.c_str(), nullptr, MS_BIND, nullptr), 0);
    ASSERT_EQ(mount(nullptr, path.c_str(), nullptr, READ_ONLY, nullptr), 0);
    EXPECT_FALSE(open(0, 30));
    EXPECT_TRUE(log.pruneFailed());
    EXPECT_EQ(content(), before);
    EXPECT_EQ(readFile(directory / formatText("disk/qrxprune%d.log", getpid())), record(2));
    umount(path.c_str());
}

}  // namespace
