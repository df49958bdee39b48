/*
 * Checks how ZOL_System turns numbers, sizes, durations, times and bytes into text, and how it
 * splits command output and lists. Most tests are tables of input and exact result, chosen at the
 * points where the format changes.
 */
#include <gtest/gtest.h>

#include <clocale>
#include <cstring>

#include "library/base/zol-exception.h"
#include "library/system/zol-system.h"

namespace {

class SystemText : public testing::Test {
    // Keeps the decimal point and the conversion of wide characters independent of the user's
    // locale.
    void SetUp() override { std::setlocale(LC_ALL, "C"); }
};

TEST_F(SystemText, padsNumbers) {
    // The width includes the sign and is a minimum: 12345 is not cut to 3 digits.
    EXPECT_EQ(ZOL_System::toCString(-42, 5), "-0042");
    EXPECT_EQ(ZOL_System::toCString(12345, 3), "12345");
    EXPECT_EQ(ZOL_System::toCString(7, 3000).length(), 3000u);
}

TEST_F(SystemText, recognisesDecimalNumbers) {
    // A lone minus passes as a number, but a plus, a blank or a point does not.
    for (const char* text : {"123", "-123", "-"})
        EXPECT_TRUE(ZOL_System::isDecimal(text)) << text;
    for (const char* text : {"", "+1", "1.5", " 1", "1-"})
        EXPECT_FALSE(ZOL_System::isDecimal(text)) << text;
}

TEST_F(SystemText, writesThreeDecimals) {
    // Digits beyond the third are cut, not rounded, and -0.5 keeps its sign although its whole
    // part is 0.
    const std::pair<double, const char*> cases[] = {
        {1.5, "1.500"}, {-2.25, "-2.250"}, {-0.5, "-0.500"}, {0.0009, "0.000"}, {2.9999, "2.999"},
    };
    for (const auto& [value, text] : cases) {
        char buffer[32];
        EXPECT_EQ(ZOL_System::localeC_doubleToString(buffer, value),
                  static_cast<int>(std::strlen(text)));
        EXPECT_STREQ(buffer, text);
    }
}

TEST_F(SystemText, tellsSizesInTheirUnit) {
    // Plain bytes go up to 9999, and 10000 / 1024 gives 9.766 KB. MB and GB each reach 2048
    // inclusive, and one byte more moves on to the next unit.
    const std::pair<long, const wchar_t*> cases[] = {
        {-1, L"-1 B"},
        {9999, L"9999 B"},
        {10000, L"9.766 KB"},
        {10000000, L"9.537 MB"},
        {1L << 31, L"2048.000 MB"},
        {(1L << 31) + 1, L"2.000 GB"},
        {1L << 41, L"2048.000 GB"},
        {(1L << 41) + 1, L"2.000 TB"},
    };
    for (const auto& [size, text] : cases)
        EXPECT_EQ(ZOL_System::sizeToString(size), text) << size;
}

TEST_F(SystemText, cutsTheNumberOfASizeBeforeItsUnit) {
    // "100.000 MB" has 10 characters, so one digit goes to meet the limit of 9. At 5 the number
    // shrinks to "20" to keep the unit, and at 2 even the unit is lost.
    EXPECT_EQ(ZOL_System::sizeToString(104857600, 9), L"100.00 MB");
    EXPECT_EQ(ZOL_System::sizeToString(1L << 31, 5), L"20 MB");
    EXPECT_EQ(ZOL_System::sizeToString(500, 9), L"500 B");
    EXPECT_EQ(ZOL_System::sizeToString(500, 2), L"50");
}

TEST_F(SystemText, tellsDurationsFromTheirLargestUnitOn) {
    // Every unit below the largest one is written, even if zero: 90061 is 86400 + 3600 + 60 + 1.
    const std::pair<long, const wchar_t*> cases[] = {
        {0, L"00 seconds"},
        {61, L"01 minutes 01 seconds"},
        {3600, L"01 hours 00 minutes 00 seconds"},
        {90061, L"01 day 01 hours 01 minutes 01 seconds"},
        {2 * 86400 + 3600, L"02 days 01 hours 00 minutes 00 seconds"},
    };
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(ZOL_System::durationToString(seconds), text) << seconds;
}

TEST_F(SystemText, formatsTimesInABufferThatGrows) {
    EXPECT_EQ(ZOL_System::timeToString(0, "%s is the epoch%%", 1), "0 is the epoch%");
    // strftime returns 0 both for an empty result and for a short buffer, so growing on 0 alone
    // would never end here.
    EXPECT_EQ(ZOL_System::timeToString(0, "", 10), "");
}

TEST_F(SystemText, formatsValues) {
    EXPECT_EQ(ZOL_System::sprintf("%s-%03d", "a", 7), "a-007");
    // No character has this value, so the conversion fails and must raise.
    const wchar_t unwritable[] = {0x7FFFFFFF, 0};
    EXPECT_THROW(ZOL_System::sprintf("%ls", unwritable), ZOL_Exception);
}

TEST_F(SystemText, dumpsBytes) {
    EXPECT_EQ(ZOL_System::hexdump("", 0, true), "");
    // A row holds 16 bytes. The last two of the 18 start a second one, which is filled up with
    // zeros and dots.
    EXPECT_EQ(ZOL_System::hexdump("0123456789abcdeA\xff\n", 18, true),
              "00000000: 3031 3233 3435 3637 3839 6162 6364 6541 0123456789abcdeA  \n"
              "00000010: ff0a 0000 0000 0000 0000 0000 0000 0000 ................  \n");
    const char data[] = "x";
    char address[9];
    // Without the flag rows start with the address of the data, of which only the low 32 bits are
    // shown.
    snprintf(address, sizeof(address), "%08x", (unsigned int)reinterpret_cast<unsigned long>(data));
    EXPECT_EQ(ZOL_System::hexdump(data, 1, false)(0, 8), address);
}

TEST_F(SystemText, splitsCommandOutputIntoRowsAndColumns) {
    const auto joined = [](const char* text, bool skipOtherLines) {
        ZOL_List<ZOL_ArrayList<ZOL_CString>> matrix;
        // Shows that rows are appended to those present; it gives the first "|" of each result.
        matrix.append(ZOL_ArrayList<ZOL_CString>());
        ZOL_System::parseStringMatrix(text, "::", matrix, skipOtherLines);
        std::string rows;
        for (long row = 0; row < matrix.entries(); ++row) {
            for (long column = 0; column < matrix[row].entries(); ++column)
                rows += std::string("<") + matrix[row][column].data() + ">";
            rows += "|";
        }
        return rows;
    };
    // A delimiter at the end adds no column, one at the start or doubled adds an empty one, and
    // empty lines add no row. The flag drops only "xyz", which has no delimiter.
    EXPECT_EQ(joined("a::b::\n\n::c::::d\nxyz", false), "|<a><b>|<><c><><d>|<xyz>|");
    EXPECT_EQ(joined("a::b::\n\n::c::::d\nxyz", true), "|<a><b>|<><c><><d>|");
}

TEST_F(SystemText, takesListsAndBackupIdentifiersApart) {
    ZOL_List<ZOL_CString> list;
    EXPECT_EQ(ZOL_System::listToString(list), "");
    list.append("a");
    list.append("b");
    EXPECT_EQ(ZOL_System::listToString(list), " a b");
    // Only the part behind the last comma is kept.
    EXPECT_EQ(ZOL_System::adjustBid("x,y,z"), "z");
    EXPECT_EQ(ZOL_System::adjustBid("xyz"), "xyz");
}

}  // namespace
