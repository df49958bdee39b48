// Wildcards, tokens, words and lines.
#include <gtest/gtest.h>

#include <cstdio>
#include <string>

#include "cu/parse.h"
#include "tests/environment.h"

namespace {

// Passes the lengths along and makes * and ? the wildcards, which the matcher takes as arguments.
bool match(const std::string& text, const std::string& pattern, bool ignoreCase = false) {
    return Match(text.data(), text.size(), pattern.data(), pattern.size(), '*', '?', ignoreCase);
}

TEST(Match, findsTheWholeTextInThePattern) {
    // A star may stand for nothing, but a question mark needs a character: "a*?" fails on "a"
    // because the letter is already used up. In "abcbd" the star must reach past the first b,
    // since only the second leaves exactly one character for the question mark.
    const struct {
        const char* text;
        const char* pattern;
        bool matches;
        bool matchesIgnoringCase;
    } cases[] = {
        {"REPORT.TXT", "*.txt", false, true},
        {"", "*", true, true},
        {"", "*?", false, false},
        {"", "", true, true},
        {"a", "?", true, true},
        {"ab", "?", false, false},
        {"a", "a*", true, true},
        {"a", "a***", true, true},
        {"a", "a*?", false, false},
        {"log.1.log", "*.log", true, true},
        {"log.1.logs", "*.log", false, false},
        {"abcbd", "a*b?", true, true},
        {"a*b", "a*b", true, true},
        {"[x]", "[x]", true, true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.text) + " / " + each.pattern);
        EXPECT_EQ(match(each.text, each.pattern), each.matches);
        EXPECT_EQ(match(each.text, each.pattern, true), each.matchesIgnoringCase);
    }
}

TEST(Match, takesNoLongerForManyWildcards) {
    const std::string name(200, 'a');
    std::string pattern;
    for (int i = 0; i < 50; ++i)
        pattern += "*a";
    EXPECT_TRUE(match(name, pattern));
    // A search that tried each way to share out 200 letters among 50 stars would practically never
    // end. The failing pattern is the hard case, as no early success cuts it short.
    EXPECT_FALSE(match(name, pattern + "*b"));
}

TEST(Match, comparesCharactersNotBytes) {
    const Environment environment{{"LC_ALL", "C.UTF-8"}};
    // Takes over the locale from the environment set above; without it the bytes would not be read
    // as UTF-8.
    std::setlocale(LC_ALL, "");
    EXPECT_TRUE(match("na\u00EFve", "na?ve"));
    EXPECT_TRUE(match("\u00C4RA", "\u00E4*", true));
    // The byte FF is no character in UTF-8, so a question mark does not accept it. The same byte
    // in the pattern still matches.
    EXPECT_FALSE(match("bad\xFF", "bad?"));
    EXPECT_TRUE(match("bad\xFF", "bad\xFF"));
}

TEST(Abbrev, needsTheMinimumOrTheWholeWord) {
    // The minimum is 3 for all rows. "NO" is shorter but accepted as the whole word, while "DEX"
    // is long enough and still no beginning of "DELETE".
    const struct {
        const char* candidate;
        const char* word;
        int accepted;
    } cases[] = {{"DEL", "DELETE", 1},     {"DE", "DELETE", 0},  {"DELETE", "DELETE", 1},
                 {"DELETEX", "DELETE", 0}, {"DEX", "DELETE", 0}, {"NO", "NO", 1},
                 {"N", "NO", 0},           {"", "NO", 0}};
    for (const auto& each : cases)
        EXPECT_EQ(Abbrev(each.candidate, each.word, 3), each.accepted) << each.candidate;
    EXPECT_EQ(Abbrev(L"DELE", L"DELETE", 3), 1);
}

TEST(Toggle, knowsWordsForYesAndNo) {
    // A word of neither kind gives -9999, which callers must tell apart from no. Beginnings such
    // as "YE" count, words with blanks inside do not, and a text longer than the known words must
    // be refused as well.
    const struct {
        const char* word;
        int value;
    } cases[] = {
        {"youbetcha", 1}, {"Yes", 1},       {"10-4", 1},
        {"nein", 0},      {"maybe", -9999}, {"", -9999},
        {"Y ES", -9999},  {"YE", 1},        {"yes yes yes yes yes yes yes yes yes yes", -9999}};
    for (const auto& each : cases)
        EXPECT_EQ(utilParseToggle(each.word, 1, 0), each.value) << each.word;
}

TEST(Token, isCutToItsSizeAndContinued) {
    const char* cursor = "  abcdef\tgh ";
    std::string tokens;
    char token[4];
    // A size of 4 leaves room for three characters and the zero. The cursor stops behind what was
    // copied, so the next call continues the same word, and an empty token marks the end.
    for (GetToken(cursor, token, sizeof token); *token; GetToken(cursor, token, sizeof token))
        tokens += std::string(token) + '|';
    EXPECT_EQ(tokens, "abc|def|gh|");
    EXPECT_STREQ(cursor, "");

    const wchar_t* wideCursor = L" abcdef";
    wchar_t wideToken[4];
    // The size counts characters, not bytes, so sizeof would be too large here.
    GetToken(wideCursor, wideToken, 4);
    EXPECT_STREQ(wideToken, L"abc");
    EXPECT_STREQ(wideCursor, L"def");
}

TEST(QuotedToken, keepsBlanksTogether) {
    // Quotes around the whole token are removed and the blank behind it stays in the rest. Quotes
    // that begin within a token, as in key="a b", are kept, and there the blank is skipped. Code
    // 177 stands for a pair that is empty, not closed or followed directly by more text.
    const struct {
        const char* text;
        int rc;
        const char* token;
        const char* rest;
    } cases[] = {
        {" 'a b' rest", 0, "a b", " rest"},
        {"\"a b\" rest", 0, "a b", " rest"},
        {"key=\"a b\" rest", 0, "key=\"a b\"", "rest"},
        {"key='a b'", 0, "key='a b'", ""},
        {"plain rest", 0, "plain", "rest"},
        {"it's rest", 0, "it's", "rest"},
        {"", 0, "", ""},
        // A double quote behind a blank opens a pair, which can hold the other quote.
        {"'say \"a' b\"' rest", 0, "say \"a' b\"", " rest"},
        {"\"\"a b\" c\" rest", 0, "\"a b\" c", " rest"},
        {"\"a b", 177, "", "\"a b"},
        {"\"\"", 177, "", "\"\""},
        {"key=\"a b", 177, "", "key=\"a b"},
        {"plain\"", 177, "", "plain\""},
        {"'a'b", 177, "", "'a'b"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.text);
        const char* cursor = each.text;
        // The old content shows that a failure empties the token. The cursor then still stands at
        // the start, so the caller can report the text.
        char token[MAX_TOKEN + 1] = "before";
        EXPECT_EQ(GetQuotedToken(cursor, token), each.rc);
        EXPECT_STREQ(token, each.token);
        EXPECT_STREQ(cursor, each.rest);
    }
}

TEST(QuotedToken, ofWideTextEndsAtTheFirstSuchQuote) {
    // Unlike in the narrow form, an empty pair is a valid empty token here, and a quote cannot
    // hold another of its kind.
    const struct {
        const wchar_t* text;
        int rc;
        const wchar_t* token;
    } cases[] = {{L"'a b' rest", 0, L"a b"},
                 {L"\"\" rest", 0, L""},
                 {L"key=\"a b\" rest", 0, L"key=\"a b\""},
                 {L"\"a\"b\" rest", 177, L""},
                 {L"key=\"a\"b\" rest", 177, L""}};
    for (const auto& each : cases) {
        const wchar_t* cursor = each.text;
        wchar_t token[MAX_TOKEN + 1];
        EXPECT_EQ(GetQuotedToken(cursor, token), each.rc);
        EXPECT_STREQ(token, each.token);
    }
}

TEST(QuotedToken, hasALongestLength) {
    const std::string longest(MAX_TOKEN, 'x');
    char token[MAX_TOKEN + 1];
    const char* cursor = longest.c_str();
    EXPECT_EQ(GetQuotedToken(cursor, token), 0);
    EXPECT_EQ(token, longest);
    // One character too many between the quotes. It is reported with its own code and not cut off.
    const std::string longer = '"' + longest + "x\"";
    cursor = longer.c_str();
    EXPECT_EQ(GetQuotedToken(cursor, token), 937);
    EXPECT_STREQ(token, "");
}

TEST(Lines, withoutMeaningAreSkippedButCounted) {
    std::string text = "* comment\n\n  \t \n  first\r\n   * comment\nlast";
    std::FILE* const file = fmemopen(text.data(), text.size(), "r");
    char buffer[100];
    int lines = 0;
    ASSERT_NE(utGetNextLine(buffer, sizeof buffer, file, &lines, 0, 0), nullptr);
    EXPECT_STREQ(buffer, "  first\r");
    EXPECT_EQ(lines, 4);
    ASSERT_NE(utGetNextLine(buffer, sizeof buffer, file, &lines, 0, 0), nullptr);
    EXPECT_STREQ(buffer, "last");
    EXPECT_EQ(utGetNextLine(buffer, sizeof buffer, file, &lines, 0, 0), nullptr);
    EXPECT_EQ(lines, 6);
    std::fclose(file);
}

std::string print(const std::string& bytes, CharForm form) {
    // The size includes the terminating zero, so the result is cut there again through c_str().
    std::string text(bytesTextSize(bytes.size(), form), '\0');
    PrintStrToBuf(text.data(), bytes.data(), bytes.size(), form);
    return text.c_str();
}

TEST(Bytes, arePrintedInTheirForm) {
    // A byte without a printable character, here 15, is shown as a dot.
    EXPECT_EQ(print("\xC1\xE2\x5F\x15\xF9", CF_EBCDIC), "AS^.9");
    EXPECT_EQ(print("a\x01 \xFF", CF_TEXT), "a. .");
    EXPECT_EQ(print("a\x01 \xFF", CF_HEX), "610120FF");

    const std::string grouped = print(std::string(40, 'a'), CF_HEX_GROUPED);
    EXPECT_EQ(grouped.size() + 1, bytesTextSize(40, CF_HEX_GROUPED));
    EXPECT_EQ(grouped.substr(0, 11), "61616161 61");
    // Groups of four bytes are parted by a blank, and a line holds eight of them. Seven groups
    // with the blanks between them take 62 characters; then come the eighth, a blank and the line
    // break, and the last 8 of the 40 bytes begin a new line.
    EXPECT_EQ(grouped.substr(62), " 61616161 \n61616161 61616161");

    const Environment environment{{"LC_ALL", "C.UTF-8"}};
    std::setlocale(LC_ALL, "");
    EXPECT_EQ(print("plain", CF_TEXT_OR_HEX), "plain");
    // This form falls back to hex for a letter outside ASCII even in a UTF-8 locale.
    EXPECT_EQ(print("\u00E9", CF_TEXT_OR_HEX), "C3A9");
}

}  // namespace
