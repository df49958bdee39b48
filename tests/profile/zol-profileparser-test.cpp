/*
 * Feeds short texts to the profile parsers and compares the statements that come out. Listener
 * overrides addProperties(), the call through which a parser delivers a statement, and notes it as
 * KEY[value|value] without storing it.
 */
#include "profile/zol-profileparser.h"

#include <gtest/gtest.h>

#include "library/base/zol-errnoexception.h"
#include "tests/failure.h"
#include "tests/profile/statements.h"

namespace {

// Keeps the statements in the order in which the parser finds them.
class Listener : public ZOL_Profile {
public:
    Listener() : ZOL_Profile(VALIDATE_KEYWORDS, "") {}
    void addProperties(ZOL_CString key, const Values& values) override {
        heard += std::string(key.data()) + "[" + textOf(values) + "]";
    }

    std::string heard;
};

TEST(ProfileParser, CutsStatementsIntoWords) {
    // Double quotes hold a word together, single quotes do not. A backslash takes the meaning from
    // a blank, a quote, # or another backslash, but stays in front of other characters. At the end
    // of a line it joins the next one without a blank: "b\" and "c d" give bc and d.
    const struct {
        const char* text;
        const char* statements;
    } cases[] = {
        {"K  a\tb", "K[a|b]"},
        {"K \"a b\" c", "K[a b|c]"},
        {"K a\"b c\"d", "K[ab cd]"},
        {"K \"\"", "K[]"},
        {"K 'a b'", "K['a|b']"},
        {"K \"open value\nNEXT v", "K[open value]NEXT[v]"},
        // Comments.
        {"K a#b\n  # all\n\nL", "K[a]L[]"},
        {"K \"a#b\" a\\#b", "K[a#b|a#b]"},
        // Backslashes.
        {R"(K a\ b a\xb "a\xb" "a\"b" a\\b "a\\b")", R"(K[a\|b|a\xb|a\xb|a"b|a\b|a\b])"},
        {"K a b\\\nc d", "K[a|bc|d]"},
        {"K a b \\ \t\r\n\nc d", "K[a|b|c|d]"},
        {"K a \\\n# comment\nb", "K[a]b[]"},
        {"K \"a \\\nb\" c", "K[a b|c]"},
        {"K a b\\", "K[a|b]"},
        {"K a \\", "K[a]"},
        // What an escape has produced is not read again with the next line.
        {"K a\\#b\\\nc d", "K[a#bc|d]"},
        {"K \"x y\"z\\\nw", "K[x yzw]"},
    };
    for (const auto& [text, statements] : cases) {
        Listener listener;
        parse(text, listener);
        EXPECT_EQ(listener.heard, statements) << text;
    }
}

TEST(ProfileParser, CutsLinesAtASeparator) {
    ScratchDirectory scratch;
    const std::string path = scratch / "facts";
    const auto read = [&](const char* text) {
        writeFile(path, text);
        Listener listener;
        ZOL_Profile::SimpleKeyValueParser(path.c_str(), "=>").parse(listener);
        return listener.heard;
    };
    // Only the first => cuts the line. Blanks around it are kept, a trailing blank is dropped, and
    // # starts no comment here.
    EXPECT_EQ(read("a=>b\n\nc => #d=>e \n"), "a[b]c [ #d=>e]");
    EXPECT_TRUE(raises("PXL8414E", path, [&] { read("a=>b\nc=d"); }));
}

TEST(ProfileParser, NeedsAFile) {
    ScratchDirectory scratch;
    const ZOL_CString missing((scratch / "missing").c_str());
    // With parentheses this statement would declare a variable named missing instead of
    // constructing a parser.
    EXPECT_THROW(ZOL_Profile::StandardParser{missing}, ZOL_FileIOException);
    EXPECT_TRUE(raises("PXL1561E", scratch.path(),
                       [&] { ZOL_Profile::StandardParser(scratch.path().c_str()); }));
}

}  // namespace
