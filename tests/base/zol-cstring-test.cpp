/*
 * Pins down how ZOL_CString grows, shares buffers, slices, searches, compares, hashes and converts
 * text. Many tests run a table of cases or of small functions through one loop. Copies share a
 * buffer until one of them is changed, so the sharing tests change one holder and look at the
 * others, or let threads drop them in no fixed order. The refusal tests pass one string through
 * all calls and expect it unchanged at the end.
 */
#include "library/base/zol-cstring.h"

#include <gtest/gtest.h>

#include <functional>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

#include "library/base/zol-exceptionfamily.h"
#include "tests/catalogue.h"

namespace {

using S = ZOL_CString;

S full(unsigned long capacity) {
    return S(std::string(capacity, 'x').c_str());
}

TEST(CString, reportsTheCapacityOfTheGrowthRule) {
    // A full buffer grows by its own capacity, at most by 1024, or to the length needed if that is
    // more: 20 becomes 40 for 25 characters, 4096 becomes 5120, and 100 becomes 3100 for 3100
    // characters. Doubling a capacity of 0 would lead nowhere, so there the needed 1 counts.
    const struct {
        S text;
        unsigned long added;
        unsigned long capacity;
    } cases[] = {
        {S(), 10, 20},
        {S("0123456789") + "0123456789", 0, 20},
        {S().append(full(10)), 15, 40},
        {full(4096), 1, 5120},
        {full(100), 3000, 3100},
        {S(0UL), 1, 1},
        {full(1), 1, 2},
    };
    for (const auto& c : cases) {
        S text = c.text;
        text.append(full(c.added));
        EXPECT_EQ(text.capacity(), c.capacity) << c.text.length() << " + " << c.added;
        EXPECT_EQ(text, full(0) + c.text + full(c.added));
    }

    S text;
    unsigned long expected = text.capacity();
    for (int i = 0; i < 10000; ++i) {
        text.append("0123456789");
        // Ten characters need at most one step: 20, 40, 80 and so on to 1280, then 2304.
        if (text.length() > expected)
            expected += std::min(expected, 1024UL);
        ASSERT_EQ(text.capacity(), expected);
    }
}

TEST(CString, copiesAreIndependentThoughTheyShareABuffer) {
    const S original = "a long text in one buffer that several holders of other lengths share";
    const std::string expected = original.data();
    S shared = original;
    EXPECT_EQ(shared.asConstData(), original.asConstData());

    // The holders keep lengths of their own: cutting this one to 6 must end its text there without
    // ending the others.
    S cut = original;
    cut.remove(6);
    EXPECT_STREQ(cut.data(), "a long");
    shared.append("!");
    S upper = original;
    upper.toUpper();
    S written = original;
    written[0] = 'X';

    EXPECT_EQ(original, expected.c_str());
    EXPECT_EQ(shared, (expected + "!").c_str());
}

// A count that is not atomic frees a buffer twice or never.
TEST(CString, holdersOnSeveralThreadsReleaseABufferOnce) {
    for (int round = 0; round < 200; ++round) {
        std::vector<std::thread> threads;
        {
            // Goes out of scope while the threads may still run, so any of them can be the last
            // holder.
            const S text = full(100);
            for (int i = 0; i < 4; ++i)
                threads.emplace_back([text] {
                    for (int k = 0; k < 100; ++k) {
                        S copy = text;
                        S changed = copy;
                        changed.append('!');
                    }
                });
        }
        for (std::thread& thread : threads)
            thread.join();
    }
}

TEST(CString, takesPartsOfItself) {
    const struct {
        const char* what;
        // Gets its argument from the string it changes, so the source may move or be overwritten
        // on the way: inserting the "ef" of "abcdef" at 1 has to give "aefbcdef".
        std::function<void(S&)> change;
        const char* result;
    } cases[] = {
        {"append data", [](S& s) { s.append(s.data()); }, "abcdefabcdef"},
        {"append string", [](S& s) { s += s; }, "abcdefabcdef"},
        {"append rest", [](S& s) { s += s.data() + 4; }, "abcdefef"},
        {"insert", [](S& s) { s.insert(3, s); }, "abcabcdefdef"},
        {"insert data", [](S& s) { s.insert(1, s.data() + 4); }, "aefbcdef"},
        {"prepend", [](S& s) { s.prepend(s.data() + 3); }, "defabcdef"},
        {"assign rest", [](S& s) { s = s.data() + 2; }, "cdef"},
        {"append what was cut",
         [](S& s) {
             // d points at "bcdef" before the cut; append() has to find it there although the text
             // now ends after "abc".
             const char* d = s.data() + 1;
             s.remove(3).append(d, 5);
         },
         "abcbcdef"},
        {"assign", [](S& s) { s = *&s; }, "abcdef"},
    };
    for (const auto& c : cases)
        for (unsigned long capacity : {6UL, 100UL}) {
            // Capacity 6 is full and forces a larger buffer, while 100 leaves room to shift the
            // text in place.
            S text(capacity);
            text.append("abcdef");
            c.change(text);
            EXPECT_EQ(text, c.result) << c.what << ", capacity " << capacity;
        }
}

TEST(CString, refusesBadPositionsAndStaysUnchanged) {
    // In ten characters 10 is the end and still a valid position; 11 is not, even with a length of
    // 0. -1UL plus 2 wraps to 1, so the start has to be checked by itself.
    const std::vector<std::function<void(S&)>> refused = {
        [](S& s) { s[11]; },
        [](S& s) { std::as_const(s)[11]; },
        [](S& s) { s(11); },
        [](S& s) { s(11, 0); },
        [](S& s) { s(-1UL, 2); },
        [](S& s) { s.insert(11, "x"); },
        [](S& s) { s.remove(11); },
        [](S& s) { s.remove(11, 1); },
        [](S& s) { s.remove(-1UL, 2); },
        [](S& s) { s.append(static_cast<const char*>(nullptr), 1); },
        [](S&) { S(static_cast<const char*>(nullptr), 1); },
    };
    S text = "0123456789";
    for (unsigned long i = 0; i < refused.size(); ++i)
        EXPECT_THROW(refused[i](text), ZOL_IllegalAccessException) << i;
    EXPECT_EQ(text, "0123456789");
}

TEST(CString, refusesSizesBeyondAllMemory) {
    // Added to the 9 characters of the text, -1UL wraps to 8 and would seem to fit.
    const std::vector<std::function<void(S&)>> refused = {
        [](S&) { S(-1UL); },
        [](S&) { S(-8UL); },
        [](S& s) { s.append("x", -1UL); },
        [](S& s) { s.extend(-1UL); },
    };
    S text = "unchanged";
    for (unsigned long i = 0; i < refused.size(); ++i)
        EXPECT_THROW(refused[i](text), ZOL_OutOfMemoryException) << i;
    EXPECT_EQ(text, "unchanged");
}

TEST(CString, slicesInsertsAndRemoves) {
    const S digits = "0123456789";
    EXPECT_EQ(digits(2, 1000), "23456789");
    // 2 + -1UL wraps to 1, which lies before the start; the length must be cut to the rest all the
    // same.
    EXPECT_EQ(digits(2, -1UL), "23456789");
    EXPECT_EQ(digits(10, 5), "");
    EXPECT_EQ(digits(10), "");
    EXPECT_EQ(std::as_const(digits)[10], '\0');
    EXPECT_EQ(S(digits).remove(3, 1000), "012");
    EXPECT_EQ(S(digits).remove(3, -1UL), "012");
    EXPECT_EQ(S(digits).remove(3, 4), "012789");
    EXPECT_EQ(S(digits).remove(10), digits);
    EXPECT_EQ(S("ad").insert(1, "bc"), "abcd");
    EXPECT_EQ(S("ab").insert(0, "-").insert(3, "-"), "-ab-");

    // A null text counts as empty, also with a length of 0; with a length of 1 it is refused
    // above.
    const char* null = nullptr;
    EXPECT_EQ(S(null).append(null).prepend(null).insert(0, null).append(null, 0), "");
    EXPECT_EQ(S("a\0b", 3).append("c").length(), 4U);
    EXPECT_EQ(S("n=").append(-9223372036854775807L - 1), "n=-9223372036854775808");
}

TEST(CString, finds) {
    const struct {
        const char* text;
        const char* part;
        // An empty part is found at the start itself, even at 100 in a text of 5. Finding "ab" in
        // "aab" takes a fresh attempt at 1 after the partial match at 0.
        unsigned long start;
        S::compareType type;
        long found;
    } cases[] = {
        {"hello", "lo", 0, S::exact, 3},      {"hello", "LO", 0, S::exact, -1},
        {"hello", "LO", 0, S::ignoreCase, 3}, {"hello", "hello!", 0, S::exact, -1},
        {"hello", "", 100, S::exact, 100},    {"hello", "x", 5, S::exact, -1},
        {"hello", "h", -1UL, S::exact, -1},   {"hello", "h", 1, S::exact, -1},
        {"bcad", "ad", 0, S::ignoreCase, 2},  {"aab", "ab", 0, S::ignoreCase, 1},
    };
    for (const auto& c : cases)
        EXPECT_EQ(S(c.text).index(c.part, c.start, c.type), c.found) << c.text << " " << c.part;

    EXPECT_EQ(S("banana").last('a'), 5);
    EXPECT_EQ(S("banana").first('n'), 2);
    EXPECT_EQ(S().first('a'), -1);
    EXPECT_EQ(S("aaa").last("aa"), 0);
    EXPECT_EQ(S("a/b/c").last("/"), 3);
    EXPECT_EQ(S("abc").last(""), -1);
}

TEST(CString, compares) {
    const struct {
        const char* left;
        const char* right;
        // As a byte 0xE9 is 233 and above 'z', which is 122; ignoring case it sorts like the
        // signed -23, below it.
        int exact;
        int ignoringCase;
    } cases[] = {
        {"", "", 0, 0},     {"", "a", -1, -1},    {"a", "", 1, 1},      {"ab", "abc", -1, -1},
        {"b", "abc", 1, 1}, {"abc", "ABC", 1, 0}, {"\xE9", "z", 1, -1},
    };
    const auto sign = [](int value) { return (value > 0) - (value < 0); };
    for (const auto& c : cases) {
        EXPECT_EQ(S(c.left).compareTo(c.right), c.exact) << c.left << " " << c.right;
        EXPECT_EQ(sign(S(c.left).compareTo(c.right, S::ignoreCase)), c.ignoringCase)
            << c.left << " " << c.right;
        EXPECT_EQ(c.right<S(c.left), c.exact> 0);
    }
}

// Stored facts keep the order that the hashes give.
TEST(CString, hashesAsEver) {
    EXPECT_EQ(S("").hash(), 0U);
    // Sixteen times the hash so far plus the next character: 97 * 16 + 98.
    EXPECT_EQ(S("ab").hash(), 1650U);
    EXPECT_EQ(S("mount point").hash(), 100873220U);
    // The character enters as the signed -23, so its sign bits fill the upper half.
    EXPECT_EQ(S("\xE9").hash(), 0xFFFFFFFF0FFFFF19);
}

TEST(CString, matchesWildcardsAndExpressions) {
    EXPECT_TRUE(S("file.txt").match("*.txt"));
    // The dot stands for any character here. A wildcard pattern has to cover the whole text, while
    // matchRegEx() also finds a part.
    EXPECT_TRUE(S("fileXtxt").match("*.txt"));
    EXPECT_TRUE(S("file.txt").match("f?le.*"));
    EXPECT_FALSE(S("file.txt").match("*.TXT"));
    EXPECT_FALSE(S("abc").match("b"));
    EXPECT_TRUE(S("abc").matchRegEx("b"));
    // A malformed expression matches nothing instead of throwing.
    EXPECT_FALSE(S("abc").matchRegEx("("));
}

TEST(CString, trimsAndStrips) {
    EXPECT_EQ(S(" \t a b \r\n").trim(), "a b");
    EXPECT_EQ(S("   ").trim(), "");
    EXPECT_EQ(S("  x  ").trim(S::leading), "x  ");
    EXPECT_EQ(S("  x  ").trim(S::trailing), "  x");
    EXPECT_EQ(S("  x  ").trim(static_cast<S::stripType>(3)), "  x  ");
    EXPECT_EQ(S("//a//").strip(S::both, '/'), "a");
    EXPECT_EQ(S("xxx").strip(S::trailing, 'x'), "");
}

TEST(CString, replaces) {
    EXPECT_EQ(S("a.b.c").replaceAll(".", "::"), "a::b::c");
    EXPECT_EQ(S("a.b.c").replaceFirst(".", ""), "ab.c");
    // The search goes on behind each match and does not enter the replacement, or replacing "a" by
    // "aa" would not end.
    EXPECT_EQ(S("aaa").replaceAll("aa", "b"), "ba");
    EXPECT_EQ(S("aa").replaceAll("a", "aa"), "aaaa");
    EXPECT_EQ(S("abc").replaceAll("", "-"), "-abc");
    EXPECT_EQ(S("abc").replaceAll("x", "-"), "abc");
}

TEST(CString, changesCaseOfLettersUpToTheFirstNul) {
    // The 0xE9 and the b behind the NUL stay as they are, though the length covers all five
    // characters.
    S text("aZ\xE9\0b", 5);
    EXPECT_EQ(text.toUpper(), S("AZ\xE9\0b", 5));
    EXPECT_EQ(text.toLower(), S("az\xE9\0b", 5));
}

TEST(CString, fillsAColumn) {
    EXPECT_EQ(S("ab").formatStringLengthForTable(5), "ab   ");
    // The last column stays blank, so a width of 5 shows at most 4 characters.
    EXPECT_EQ(S("abcde").formatStringLengthForTable(5), "abcd ");
    EXPECT_EQ(S("abcdef").formatStringLengthForTable(5), "abcd ");
    EXPECT_EQ(S("ab").formatStringLengthForTable(0), "");
}

TEST(CString, readsLinesAndFiles) {
    std::istringstream stream("ab\r\ncd\n\nlast");
    // readLine() appends to this text and takes the line end off the stream without storing it.
    S line = "> ";
    line.readLine(stream);
    EXPECT_EQ(line, "> ab");
    EXPECT_EQ(stream.peek(), 'c');
    S rest;
    rest.readFile(stream);
    EXPECT_EQ(rest, "cd\n\nlast");
}

}  // namespace
