/*
 * Checks the text functions on UTF-8 and wide texts: changing case, measuring, copying, comparing,
 * searching and splitting. The fixture switches the process to a UTF-8 locale before each test and
 * back to "C" afterwards, since the results depend on the locale. Much of what is checked is the
 * unit in which a function counts, characters in some and bytes in others, and what becomes of
 * invalid bytes and of texts that do not fit.
 */
#include "cu/text.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "cu/rc.h"
#include "nls/codeset.h"
#include "tests/environment.h"

namespace {

class Text : public testing::Test {
protected:
    void SetUp() override { std::setlocale(LC_ALL, "C.UTF-8"); }
    // Also undoes the locale that a test has set for itself, so that the next suite starts from
    // "C".
    void TearDown() override { std::setlocale(LC_ALL, "C"); }
};

// Where a search ended, as the rest of the text.
std::string rest(const char* found) {
    // A miss gets a text of its own, because a std::string must not be built from null.
    return found ? found : "(none)";
}

TEST_F(Text, changesCaseInPlace) {
    char ascii[] = "abcXYZ\xE4";
    StrUpper7Bit(ascii);
    EXPECT_STREQ(ascii, "ABCXYZ\xE4");
    char german[] = "äpfel";
    StrUpper(german);
    EXPECT_STREQ(german, "ÄPFEL");
    StrLower(german);
    // The limit counts characters: "ä" and "p" are two characters in three bytes, and both change.
    StrnUpper(german, 2);
    EXPECT_STREQ(german, "ÄPfel");
    // U+0250 has a shorter, U+023A a longer counterpart; the text has no room for the longer one.
    char grows[] = "Ⱥ";
    // The letter takes two bytes and its lower case three, while the array holds two and the
    // terminator.
    StrLower(grows);
    EXPECT_STREQ(grows, "Ⱥ");
    char invalid[] = "a\xFF";
    // One invalid byte keeps the whole text as it was, even the valid "a" before it.
    StrUpper(invalid);
    EXPECT_STREQ(invalid, "a\xFF");
}

TEST_F(Text, countsAndMeasuresCharacters) {
    EXPECT_EQ(StrLenInChar("aé漢"), 3u);
    // Each invalid byte counts as one character.
    EXPECT_EQ(StrLenInChar("a\xFF\xFE"), 3u);
    // The 3 is a number of characters; the widths are 1, 1 and 2 columns, which makes 4.
    EXPECT_EQ(StrWidth("aé漢", 3), 4);
    EXPECT_EQ(CharWidth("漢"), 2);
    EXPECT_EQ(CharWidth("\xFF"), 1);
    EXPECT_EQ(rest(CharAdv("éa")), "a");
    EXPECT_EQ(rest(CharAdv("\xFF"
                           "a")),
              "a");
    // At the end there is no next character, so the result is null and not a pointer behind the
    // terminator.
    EXPECT_EQ(CharAdv(""), nullptr);
    EXPECT_EQ(IsSBCSStr("abc"), 1);
    EXPECT_EQ(IsSBCSStr("abé"), 0);
    EXPECT_FALSE(IsDigit('\xB2'));
}

TEST_F(Text, copiesWithinAndBetweenItsForms) {
    char text[32] = "abcdef";
    // Source and target overlap, here to the right and below to the left, which strcpy would not
    // allow.
    StrCpy(text + 2, text);
    EXPECT_STREQ(text, "ababcdef");
    StrCpy(text, text + 2);
    EXPECT_STREQ(text, "abcdef");

    char area[9] = "########";
    // No terminator is added when the limit is reached first, but a shorter text is filled up with
    // zeros to the limit, as the next call shows with 6 letters and 2 zeros.
    StrnCpy(area, "abcdef", 3);
    EXPECT_STREQ(area, "abc#####");
    StrnCpy(area, "abcdef", 8);
    EXPECT_EQ(std::string(area, 9), std::string("abcdef\0\0\0", 9));
    EXPECT_EQ(StrnCpy(area, static_cast<const char*>(nullptr), 3), nullptr);

    wchar_t wide[32];
    EXPECT_STREQ(StrCpy(wide, "aé"), L"aé");
    EXPECT_STREQ(StrCat(wide, "漢"), L"aé漢");
    // An invalid text is replaced by the beginning of a message, cut to as many characters as the
    // source has bytes, here five.
    EXPECT_STREQ(StrCpy(wide, "abcd\xFF"), L"Conve");
    // The limit counts bytes of the result: "é" takes two and "a" the third.
    EXPECT_STREQ(StrnCat(StrCpy(text, "x"), L"éabc", 3), "xéa");
}

TEST_F(Text, isWrittenWithAnUnderscoreForWhatTheLocaleLacks) {
    std::setlocale(LC_ALL, "C");
    char text[9] = "########";
    EXPECT_STREQ(StrCpy(text, L"a€b"), "a_b");
    EXPECT_STREQ(StrnCpy(text, L"€1", 8), "_1");
    EXPECT_EQ(psUcsToLocal(L"2€", text, sizeof text), 0);
    EXPECT_STREQ(text, "2_");

    // Whole characters only, and no terminator without room for it.
    std::setlocale(LC_ALL, "C.UTF-8");
    // The filling shows which bytes were touched. With 3 bytes the "€", which needs three after
    // the "a", is left out whole and a terminator follows; 5 bytes take the text without
    // terminator, and 6 take both.
    const auto copied = [&](std::size_t size) {
        std::strcpy(text, "########");
        StrnCpy(text, L"a€b", size);
        return std::string(text, sizeof text - 1);
    };
    using namespace std::string_literals;
    EXPECT_EQ(copied(3), "a\0######"s);
    EXPECT_EQ(copied(5), "a€b###");
    EXPECT_EQ(copied(6), "a€b\0##"s);
}

TEST_F(Text, extendsAHeapText) {
    // The result replaces the pointer, since the block may have moved while it grew.
    char* text = StrApp(StrDup("ab"), "cd");
    ASSERT_STREQ(text, "abcd");
    // The plain form leaves the first text to its owner when it fails, the mixed form releases it.
    EXPECT_EQ(StrApp(text, static_cast<const char*>(nullptr)), nullptr);
    ASSERT_STREQ(text, "abcd");
    text = StrApp(text, L"é");
    ASSERT_STREQ(text, "abcdé");
    // The text is gone after this call, so it is neither read nor freed here.
    EXPECT_EQ(StrApp(text, static_cast<const wchar_t*>(nullptr)), nullptr);
}

int sign(int result) {
    return (result > 0) - (result < 0);
}

// A limit of 0 means none: "abcd" and "ABCE" differ at 0 and at 4 but are equal at 3. Null sorts
// before a text and is equal to null.
TEST_F(Text, comparesWithoutRegardToCase) {
    const struct {
        const char* one;
        const char* other;
        std::size_t n;
        int result;
    } cases[] = {
        {"abc", "ABC", 0, 0},     {"abc", "abd", 0, -1},   {"ab", "abc", 0, -1},
        {"abc", "ab", 0, 1},      {"text", nullptr, 0, 1}, {nullptr, "text", 0, -1},
        {nullptr, nullptr, 0, 0}, {"abcd", "ABCE", 3, 0},  {"abcd", "ABCE", 4, -1},
        {"abcd", "ABCE", 0, -1},  {"ÄB", "äb", 0, 0},      {"", "", 0, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.one ? each.one : "(null)");
        EXPECT_EQ(sign(StrniCmp(each.one, each.other, each.n)), each.result);
    }
    EXPECT_EQ(StriCmp("ab", "abc"), -1);
    EXPECT_EQ(StriCmp(L"Äb", "äB"), 0);
    EXPECT_EQ(StrCmp("é", L"é"), 0);
}

TEST_F(Text, isSearchedByCharacters) {
    EXPECT_EQ(rest(StrChr("éa/b/c", '/')), "/b/c");
    EXPECT_EQ(rest(StrrChr("éa/b/c", '/')), "/c");
    EXPECT_EQ(rest(StrChr("ab", '\0')), "");
    EXPECT_EQ(StrChr("", '/'), nullptr);
    // The second byte of "é" is no character.
    EXPECT_EQ(StrChr("é", '\xA9'), nullptr);
    // Nor is its first, which must not wait for the next search.
    EXPECT_EQ(StrChr("é", '\xC3'), nullptr);
    // An ordinary search right after the lone lead byte, to show that no half-read character was
    // kept from it.
    EXPECT_EQ(rest(StrChr("a/b", '/')), "/b");
    EXPECT_EQ(rest(StrrChr("ab", '\0')), "");
    int rc = 0;
    // The invalid byte behind the slash spoils the whole search, and only rc tells this from a
    // miss.
    EXPECT_EQ(StrrChr("a/\xFF", '/', &rc), nullptr);
    EXPECT_EQ(rc, RC_INVALID_TEXT);
    EXPECT_EQ(rest(StriChr("éPath", 'p')), "Path");
    EXPECT_EQ(rest(StrpBrk("éab,c", ";,")), ",c");
    // The result is in bytes: two for "é" and one for "a". Without a match it is the length of the
    // text, as in the next line.
    EXPECT_EQ(StrcSpn("éa,b", ","), 3u);
    EXPECT_EQ(StrcSpn("éab", ","), 4u);
    EXPECT_EQ(StrSpn("ééab", "é"), 4u);
    EXPECT_EQ(StrSpn("", "é"), 0u);
}

// Between calls the position is remembered, and null continues from it. Leading separators are
// skipped, and an empty set of separators gives the whole rest, here ",c". Only the separator that
// ends a token is overwritten with zero, which the comparison of all 8 bytes confirms.
TEST_F(Text, isSplitIntoTokens) {
    char list[] = "é,b,,c";
    EXPECT_EQ(rest(StrTok(list, ",")), "é");
    EXPECT_EQ(rest(StrTok(nullptr, ",")), "b");
    EXPECT_EQ(rest(StrTok(nullptr, "")), ",c");
    EXPECT_EQ(StrTok(nullptr, ","), nullptr);
    EXPECT_EQ(std::string(list, sizeof list), std::string("é\0b\0,c\0", 8));
    char only[] = ",,";
    EXPECT_EQ(StrTok(only, ","), nullptr);
}

TEST_F(Text, replacesCharactersUpToALimit) {
    std::string shorter(4350, 'a');
    ReplaceChar(shorter.data(), 'a', 'b');
    EXPECT_EQ(shorter, std::string(4350, 'b'));
    // A text over the limit is not changed but cut: 4351 of the 5000 letters remain, all still
    // "a". Reading through c_str stops at the new terminator, while the string object keeps its
    // old size.
    std::string longer(5000, 'a');
    ReplaceChar(longer.data(), 'a', 'b');
    EXPECT_EQ(std::string(longer.c_str()), std::string(4351, 'a'));
}

TEST_F(Text, showsBytesAsHexadecimal) {
    const unsigned char bytes[] = {0x0A, 0xFF};
    // Two digits for each of the two bytes and one place for the terminator.
    char text[5];
    hex2String(bytes, text, 2);
    EXPECT_STREQ(text, "0AFF");
    wchar_t wide[5];
    hex2String(bytes, wide, 2);
    EXPECT_STREQ(wide, L"0AFF");
}

}  // namespace
