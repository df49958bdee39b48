/*
 * Tokenizers split 8-bit and wide texts, streams become strings, and auto_char_array hands out a
 * writable copy of a string. The helpers put each token in brackets, so that empty tokens show in
 * the result.
 */
#include "library/base/zol-string.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <cstring>

namespace {

// All tokens, each in brackets, up to the end.
std::string tokens(const char* text, const char* delimiter, bool withEmptyOnes) {
    // The tokenizer returns the third argument once the text is used up, so a token that reads
    // "end" itself would stop the loop early.
    ZOL_CTokenizer tokenizer(text);
    std::string all;
    for (ZOL_CString token; (token = tokenizer(delimiter, withEmptyOnes, "end")) != "end";)
        all += std::string("[") + token.data() + "]";
    return all;
}

std::string wideTokens(const wchar_t* text, const wchar_t* delimiter) {
    ZOL_WTokenizer tokenizer(text);
    std::string all;
    for (ZOL_WString token; !(token = tokenizer(delimiter)).isNull();)
        all += std::string("[") + token.toAscii().data() + "]";
    return all;
}

TEST(Tokenizer, splitsAtTheDelimiter) {
    const struct {
        const char* text;
        const char* delimiter;
        const char* tokens;
        // A delimiter at the very end closes the last token and opens no empty one: "a," gives a
        // alone, "a,," gives a and one empty token.
        const char* withEmptyOnes;
    } cases[] = {
        {"a,b,,c", ",", "[a][b][c]", "[a][b][][c]"},
        {",a", ",", "[a]", "[][a]"},
        {"a,", ",", "[a]", "[a]"},
        {"a,,", ",", "[a]", "[a][]"},
        {"x::y", "::", "[x][y]", "[x][y]"},
        {"", ",", "", ""},
        {"a,b", "", "[a,b]", "[a,b]"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(tokens(c.text, c.delimiter, false), c.tokens) << c.text;
        EXPECT_EQ(tokens(c.text, c.delimiter, true), c.withEmptyOnes) << c.text;
    }
    EXPECT_EQ(wideTokens(L"/usr//lib/", L"/"), "[usr][lib]");
    // After a token the wide tokenizer steps over one character only, so the second colon goes
    // into the next token.
    EXPECT_EQ(wideTokens(L"x::y", L"::"), "[x][:y]");
    EXPECT_EQ(wideTokens(L"x", L""), "[x]");
}

TEST(StringConversions, buildTexts) {
    // The zero counts as text: 11 characters and the zero make 12.
    EXPECT_EQ(ZOL_cstringize(ZOL_wrapped_ostringstream().s() << "partition " << 3 << '\0'),
              ZOL_CString("partition 3\0", 12));
    EXPECT_EQ(ZOL_stringize(ZOL_wrapped_ostringstream().s() << "\xE9"),
              ZOL_WString("\xE9", ZOL_WString::ascii));
    EXPECT_EQ(zol_errno_text(ENOENT), "No such file or directory");

    auto_char_array array(ZOL_WString(L"text"));
    // Resetting to the pointer it already holds must not free the array.
    array.reset(array.get());
    EXPECT_STREQ(array.get(), "text");
    EXPECT_EQ(auto_char_array(static_cast<const char*>(nullptr)).get(), nullptr);
    auto_char_array cut(ZOL_CString("a\0 longer text", 14));
    EXPECT_STREQ(cut.get(), "a");
    // The caller may write the whole length.
    std::memset(cut.get(), 'x', 14);
}

}  // namespace
