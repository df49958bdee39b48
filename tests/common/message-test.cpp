// How messages take their inserts.
#include <climits>
#include <regex>

#include "cu/bytes.h"
#include "tests/common/compiled-catalogue.h"
#include "ut/msglog.h"

namespace {

// Number of inserts, order of the arguments, then for each position: stars, type, conversion. 42 is
// a translation in which the count comes first although callers pass the name first.
const char* const ORDERED = R"(
40 "PXL0040I \020\016\020\020\020\020plain segment\n"
41 "PXL0041I \020\016\020\020\020\002\020\001\020\020%s\020\020\001%d\020File system \020 holds \020 files."
42 "ABC0042W \020\016\020\020\020\002\001\020\020\001%d\020\020\020%s\020\020 files are held by file system \020."
43 "PXL0043I \020\016\020\020\020\002\001\020\002\003%*.*f\020\020\002%ld\020[\020][\020]"
44 "PXL0044I \020\016\020\020\020\001\020\020\020%ls\020[\020]")";

// Checks that callers can pass their arguments in one fixed order whatever order a translation
// prints them in. Messages 41 and 42 get the same two arguments and print them in opposite order.
TEST(Message, putsTheArgumentsWhereTheBodyWantsThem) {
    Catalogue catalogue(ORDERED);
    ASSERT_EQ(catalogue.open(), 0);
    EXPECT_EQ(message(40), "PXL0040I plain segment\n");
    EXPECT_EQ(message(41, "/data/vol1", 1234), "PXL0041I File system /data/vol1 holds 1234 files.");
    EXPECT_EQ(message(42, "/data/vol1", 1234),
              "ABC0042W 1234 files are held by file system /data/vol1.");
    // The first insert printed is the last one passed. Its two stars take 7 and 2 in front of the
    // double, which gives 3.14 in seven columns.
    EXPECT_EQ(message(43, LONG_MAX, 7, 2, 3.14159), "PXL0043I [   3.14][9223372036854775807]");
    // A wide character that the locale cannot express becomes one underscore.
    EXPECT_EQ(message(44, L"na\u00EFve"), "PXL0044I [na_ve]");
}

TEST(Message, printsAPlainBodyWithAnyNumberAndLengthOfInserts) {
    Catalogue catalogue(R"(
1 "PXL0001I \001%s%%%5d|%-5u|%#lx|%.2f|%c|%.3s|%*d|%s\n")");
    ASSERT_EQ(catalogue.open(), 0);
    // Two inserts of this length make sure that the result is not bound to a buffer of fixed size.
    const std::string output(100000, 'x');
    // 0.125 is exact in binary and lies halfway, so it is rounded to the even digit, 0.12. The
    // star takes the 4 as its width and the 5 follows as the value.
    EXPECT_EQ(message(1, output.c_str(), -3, 7u, 255L, 0.125, 'c', "abcdef", 4, 5, output.c_str()),
              "PXL0001I " + output + "%   -3|7    |0xff|0.12|c|abc|   5|" + output + "\n");
}

TEST(Message, ofANumberFromOutsideIsFormattedWithoutArguments) {
    Catalogue catalogue(std::string(ORDERED) + R"(
1 "PXL0001I \001%s lies on %d%% of %s.\n")");
    ASSERT_EQ(catalogue.open(), 0);
    char* text = nullptr;
    // No arguments are read, so inserts come out empty while %% still becomes one percent sign.
    // The result is the length without the terminating zero.
    EXPECT_EQ(nlsprintfNoInserts(text, 1), 25);
    EXPECT_EQ(take(text), "PXL0001I  lies on % of .\n");
    nlsprintfNoInserts(text, 42);
    EXPECT_EQ(take(text), "ABC0042W  files are held by file system .");
}

// What a damaged or hostile catalogue could make the program read or write.
TEST(Message, withABodyThatCannotBeTrustedCountsAsCorrupted) {
    // The first four are plain bodies with a conversion that is not accepted, such as %n, which
    // would write to memory, or a lone percent sign at the end. The others are ordered bodies
    // whose parts contradict each other: an argument named twice, a star that is not announced,
    // two conversions in one insert or a segment without an end.
    const char* const bodies[] = {
        R"(\001%n)",
        R"(\001%1$s)",
        R"(\001%Lf)",
        R"(\001Level 100%)",
        R"(\020\020)",
        R"(\020\020\020\020\020\017\020)",
        R"(\020\020\020\020\020\001\003\020\020%s\020[\020])",
        R"(\020\020\020\020\020\002\001\001\020\020%s\020\020\020%s\020\020\020)",
        R"(\020\020\020\020\020\001\020\020\001%s\020[\020])",
        R"(\020\020\020\020\020\001\020\020\020%*s\020[\020])",
        R"(\020\020\020\020\020\001\020\020\020%s%s\020[\020])",
        R"(\020\020\020\020\020\001\020\020\020%s\020no end of the first segment)",
    };
    for (const std::string body : bodies) {
        SCOPED_TRACE(body);
        // Only the German text is damaged. The English one is sound and takes its place, so the
        // caller still gets a message with its insert, and the damage is reported through the
        // output routine.
        Catalogue catalogue(R"(1 "PXL0001I \001%s")", "de_DE");
        catalogue.add("DE_DE", "1 \"PXL0001I " + body + "\"");
        ASSERT_EQ(catalogue.open(), 0);
        EXPECT_EQ(message(1, "from the English catalogue"), "PXL0001I from the English catalogue");
        EXPECT_NE(catalogue.printed.find("Message No 1 is corrupted.\n"), std::string::npos);
    }
}

TEST(Message, comesInEnglishWhenAskedFor) {
    Catalogue catalogue(R"(1 "PXL0001I \001Level %d")", "de_DE");
    catalogue.add("DE_DE", R"(1 "PXL0001I \001Stufe %d")");
    ASSERT_EQ(catalogue.open(), 0);
    char* text = nullptr;
    // The switch to English holds for this one call; message() below finds the German text again.
    EXPECT_EQ(nlEngsprintf(text, 1, 3), 16);
    EXPECT_EQ(take(text), "PXL0001I Level 3");
    EXPECT_EQ(message(1, 3), "PXL0001I Stufe 3");
}

TEST(Message, comesAsWideText) {
    Catalogue catalogue(R"(
1 "PXL0001T \020\020\020\020\020\002\020\001\002\020%*.*ls\020\020\001%d\020\020|\020")");
    ASSERT_EQ(catalogue.open(), 0);
    wchar_t* text = nullptr;
    // The length of wide text is returned in bytes: seven characters of four bytes. The prefix
    // with severity T is not part of the text.
    EXPECT_EQ(nlsprintf(text, 1, 5, 2, L"abc", 7), 7 * 4);
    EXPECT_STREQ(text, L"   ab|7");
    std::free(text);

    // Width and precision are passed in every call, with 0 for the one that the format has no star
    // for.
    EXPECT_EQ(ParseFmt("%-*ls", 8, 0, L"abc"), L"abc     ");
    EXPECT_EQ(ParseFmt("%*ls", 8, 0, L"abc"), L"     abc");
    EXPECT_EQ(ParseFmt("%.*ls", 0, 2, L"abc"), L"ab");
    // Given a text, %lc prints its first character.
    EXPECT_EQ(ParseFmt("%lc", 0, 0, L"abc"), L"a");
}

TEST(Message, isPrintedByTheRoutineOfItsSeverity) {
    Catalogue catalogue(R"(
1 "PXL0001I \001Level %d\n"
2 "PXL0002W \001No %s\n")");
    ASSERT_EQ(catalogue.open(), 0);
    nlprintf(1, 3);
    nlprintf(2, "disk");
    EXPECT_EQ(catalogue.printed, "4 PXL0001I Level 3\n5 PXL0002W No disk\n");

    // Severe messages can carry the time, in front of what the routine prints.
    getNlsGlobalObjectHandle()->displayFlag = 1;
    testing::internal::CaptureStdout();
    nlprintf(1, 3);
    nlprintf(2, "disk");
    const std::regex time(R"(\d\d/\d\d/\d\d +\d\d:\d\d:\d\d )");
    // The whole output must be one time, so only the W message has put one there. The texts went
    // to the routine and not to stdout.
    EXPECT_TRUE(std::regex_match(testing::internal::GetCapturedStdout(), time));

    // An application's own process keeps its console.
    getNlsGlobalObjectHandle()->clientType = ctCLAPI;
    catalogue.printed.clear();
    nlprintf(1, 3);
    testing::internal::CaptureStdout();
    // In this mode stdout is left alone too, while a file that the caller opened is still written.
    nlfprintf(stdout, 1, 3);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    EXPECT_EQ(catalogue.printed, "");

    char* written = nullptr;
    std::size_t size = 0;
    std::FILE* const file = open_memstream(&written, &size);
    nlfprintf(file, 1, 3);
    // The stream's memory is complete only after it is closed, so this must come before the text
    // is taken.
    std::fclose(file);
    EXPECT_EQ(take(written), "PXL0001I Level 3\n");
}

TEST(Message, hasATemplateForProgrammingInterfaces) {
    Catalogue catalogue(std::string(ORDERED) + R"(
1 "PXL0001I \001%s lies on %d%% of %-5.3f")");
    ASSERT_EQ(catalogue.open(), 0);
    char text[100] = "untouched";
    nlapimsg(99, text, 0);
    // An unknown number leaves the caller's buffer as it was.
    EXPECT_STREQ(text, "untouched");
    nlapimsg(1, text, 0);
    // Each insert becomes a bare star, without its flags and width, and %% stays doubled.
    EXPECT_STREQ(text, "PXL0001I * lies on *%% of *");
    nlapimsg(42, text, 1);
    EXPECT_STREQ(text, "ABC0042W * files are held by file system *.");
}

// Passes its variable arguments on as a va_list. The items come as a pointer because va_start does
// not allow a reference as the last named parameter.
int fill(eventLog_t* event, std::string* items, ...) {
    std::va_list args;
    va_start(args, items);
    const int rc = getNlsGlobalObjectHandle()->catalogue.nlEventMessage(event, *items, args);
    va_end(args);
    return rc;
}

TEST(Message, fillsAnEventRecordWithTypedItems) {
    using namespace std::string_literals;
    Catalogue catalogue(std::string(ORDERED) + R"(
1 "PXL0001E \001%f %s %d %u %p")");
    ASSERT_EQ(catalogue.open(), 0);
    eventLog_t event = {};
    std::string items;
    event.number = 42;
    EXPECT_EQ(fill(&event, &items, "/vol", 70000), 1);
    EXPECT_EQ(event.type, 3);
    EXPECT_EQ(event.insertCount, 2);
    // An item is a length of two bytes that counts its own four bytes of header, a type of two
    // bytes and the value, high byte first: "/vol" has length 8, and 70000 is 00 01 11 70. Items
    // keep the caller's order although this translation prints the count first.
    EXPECT_EQ(items, "\0\x08\0\x05/vol\0\x08\0\x03\0\x01\x11\x70"s);

    event.number = 1;
    items.clear();
    EXPECT_EQ(fill(&event, &items, 1.5, "no item", -1, 258u, "name"), 1);
    EXPECT_EQ(event.type, 4);
    EXPECT_EQ(event.insertCount, 5);
    // Here %f and %s add no item, but their arguments are still taken and counted, or the later
    // ones would be read from the wrong place. The 258 fits in two bytes, and %p stands for a
    // text.
    EXPECT_EQ(items, "\0\x08\0\x03\xFF\xFF\xFF\xFF\0\x06\0\x02\x01\x02\0\x08\0\x05name"s);

    event.number = 99;
    items.clear();
    EXPECT_EQ(fill(&event, &items), 0);
    EXPECT_EQ(items, "?????");
}

TEST(MessageBuffer, growsInPagesAndKeepsItsText) {
    nlsCharBuffer buffer;
    buffer.addToBuffer("abcdef", 3);
    // A length of 0 takes the whole text, whereas the 3 above took only "abc".
    buffer.addToBuffer(L"d\u00E9", 0);
    const struct {
        unsigned long needed;
        unsigned long capacityKb;
    } cases[] = {{4096, 4}, {4097, 8}, {8192, 8}, {8193, 12}, {16384, 20}};
    // The rows build on one another in the same buffer. 8192 still fits in the 8 KB from the row
    // before, while 16384 no longer fits in 12 KB and leads to 20, one page more than needed.
    for (const auto& each : cases) {
        buffer.checkBuffer(each.needed);
        EXPECT_EQ(buffer.getCapacityKb(), each.capacityKb) << each.needed;
    }
    EXPECT_STREQ(static_cast<const char*>(buffer.getBuffer()), "abcd_");
    EXPECT_EQ(buffer.getMsgLen(), 5u);

    nlsWcharBuffer wide;
    wide.addToBuffer("ab", 0);
    // The result is the size of all text so far, four characters of four bytes, not that of the
    // new piece.
    EXPECT_EQ(wide.addToBuffer(L"cde", 2), 16u);
    EXPECT_STREQ(static_cast<const wchar_t*>(wide.getBuffer()), L"abcd");
}

}  // namespace
