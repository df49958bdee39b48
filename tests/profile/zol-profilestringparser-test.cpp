/*
 * Checks how statements given in one text, such as a=1,2 b, are cut and assigned. The parser gets
 * one map from keyword to profile and one from keyword to the key used there, so A is kept as
 * KEPT_A.
 */
#include "profile/zol-profilestringparser.h"

#include <gtest/gtest.h>

#include "tests/failure.h"
#include "tests/profile/statements.h"

namespace {

class StringParser : public testing::Test {
protected:
    // The values under which the profile keeps A and B.
    std::string read(const char* text) {
        ZOL_Profile profile(ZOL_Profile::VALIDATE_KEYWORDS, "");
        ZOL_Profile::StringParser::ProfileMap profiles;
        ZOL_Profile::StringParser::KeywordMap keywords;
        for (const char* key : {"A", "B"}) {
            profiles.insert(key, &profile);
            keywords.insert(key, ZOL_CString("KEPT_") + key);
        }
        ZOL_Profile::StandardStringParser(text).parse(profiles, keywords);
        return valuesOf(profile, "KEPT_A") + ";" + valuesOf(profile, "KEPT_B");
    }
};

TEST_F(StringParser, ReadsStatementsInOneText) {
    // Keywords match in either case, and one without a value gets YES. Commas separate values
    // unless a backslash precedes them, and single quotes keep blanks together.
    const struct {
        const char* text;
        const char* values;
    } cases[] = {
        {"a=1,2 b", "1|2;YES"},
        {"a='x y' b=\\,c", "x y;,c"},
        {"a='it\\'s a' b=1", "it's a;1"},
        {"a='\"x\" \\z' b=\"1", "\"x\" \\z;\"1"},
        // A second blank takes the rest into one statement.
        {"a=1  b=2 c=3", "1;2|c|3"},
        {"a=1 b='open end", "1;open end"},
        {"a=1 b=2\\", "1;2"},
    };
    for (const auto& [text, values] : cases)
        EXPECT_EQ(read(text), values) << text;
}

TEST_F(StringParser, RefusesUnknownKeywords) {
    EXPECT_TRUE(
        raises("PXL8305E", "C is not allowed in this text:\na=1 c=2", [&] { read("a=1 c=2"); }));
}

}  // namespace
