/*
 * One search object takes the patterns in turn, so nothing of an earlier pattern may influence a
 * later one. A text is searched twice, once for the number of matches and once for the first match
 * only, which gives 1 or 0.
 */
#include "library/base/zol-stringsearch.h"

#include <gtest/gtest.h>

namespace {

TEST(StringSearch, countsWhereThePatternStands) {
    const struct {
        const char* pattern;
        const char* text;
        // Matches may overlap: "aa" stands in "aaaa" at 0, 1 and 2, hence 3. An empty pattern
        // matches nowhere, while "**" matches even the empty text.
        unsigned int count;
    } cases[] = {
        {"abc", "xxabcxx", 1},
        {"*abc*", "xxabcxx", 1},
        {"a*c", "abbbc", 1},
        {"a*c", "ac", 1},
        {"a*c", "ca", 0},
        {"a?c", "axc", 1},
        {"a?c", "ac", 0},
        {"??", "x", 0},
        {"??", "xy", 1},
        {"**", "", 1},
        {"", "abc", 0},
        {"aa", "aaaa", 3},
        {"ab", "ababab", 3},
        {"a*b", "aXbaYb", 2},
        {"abc*def", "abcde", 0},
        {"aba*a", "abax", 1},
        {"\xE4?\xF6", "aa\xE4x\xF6", 1},
        // The "?" stands for the last character of the first comparison: no jump over it.
        {"ab?d", "xabcd", 1},
        {"?a", "cba", 1},
    };
    ZOL_StringSearch search("the first pattern");
    for (const auto& c : cases) {
        search.setupSearchPatternList(c.pattern);
        EXPECT_EQ(search.match(c.text, ZOL_StringSearch::ALL_MATCHES), c.count)
            << c.pattern << " in " << c.text;
        EXPECT_EQ(search.match(c.text, ZOL_StringSearch::FIRST_MATCH), c.count != 0)
            << c.pattern << " in " << c.text;
    }
}

}  // namespace
