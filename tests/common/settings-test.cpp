/*
 * Checks how language, code page and number, date and time formats are settled, and how texts are
 * converted between Unicode and a local code page. Most of the tests set the environment or a
 * choice, call the library and read the outcome from process-wide variables. As those outlive a
 * test, each test sets what it depends on, and a converter opened by psNlsInit is closed by
 * psNlsTerm before the next one is opened. The code page tests come in two kinds: one passes the
 * page as a number, the other goes through the settings.
 */
#include "nls/settings.h"

#include <gtest/gtest.h>
#include <langinfo.h>

#include <cstring>
#include <string>

#include "nls/codeset.h"
#include "tests/environment.h"

namespace {

// LANG alone varies between the rows, because LC_ALL and LC_MESSAGES would take precedence over
// it. The code is 4 except for nl_NL, which has no message folder and gives 1 with an empty name.
// Language keeps the case of the locale name ("Zh_TW") while the folder is in capitals ("ZH_TW").
TEST(Settings, followTheEnvironment) {
    struct {
        const char* lang;
        int code;
        const char* language;
        const char* folder;
        const char* codePage;  // null: that of the locale, which the host may lack
    } const cases[] = {
        {"", 4, "EN_US", "EN_US", "UTF-8"},
        {"POSIX", 4, "EN_US", "EN_US", "UTF-8"},
        {"C.UTF-8", 4, "EN_US", "EN_US", "UTF-8"},
        {"en_US.UTF-8", 4, "en_US", "EN_US", nullptr},
        {"de_DE.ISO8859-1", 4, "de_DE", "DE_DE", nullptr},
        {"japanese", 4, "JA_JP", "JA_JP", "UTF-8"},
        {"tchinese", 4, "ZH_TW", "ZH_TW", "UTF-8"},
        {"zh_TW.BIG5", 4, "Zh_TW", "ZH_TW", nullptr},
        {"nl_NL.UTF-8", 1, "nl_NL", "", nullptr},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.lang);
        const Environment environment = {
            {"LANG", each.lang}, {"LC_ALL", nullptr}, {"LC_MESSAGES", nullptr}};
        // Must follow the change of the environment, from which the settings are read.
        newDefaultNlsGlobalObject();
        EXPECT_EQ(actualNLSCode, each.code);
        EXPECT_STREQ(Language, each.language);
        EXPECT_STREQ(qrxLocale, each.folder);
        EXPECT_STREQ(CodePage, each.codePage ? each.codePage : nl_langinfo(CODESET));
    }
}

// Whether a converter is opened depends on both code page and language: ISO-8859-1 needs one for
// de_DE but not for en_US, and UTF-8 needs none. Both spellings of the ISO name must lead to
// number 819.
TEST(Settings, openAConverterOnlyWhereTextsNeedOne) {
    // iconv_open reports failure with this value and not with null, so a check for null alone
    // would take a failed handle for an open converter.
    const iconv_t failed = reinterpret_cast<iconv_t>(-1);
    struct {
        const char* codePage;
        const char* language;
        int id;
        bool converts;
    } const cases[] = {
        {"UTF-8", "de_DE", 367, false},    {"ISO-8859-1", "en_US", 819, false},
        {"ISO8859-1", "de_DE", 819, true}, {"ISO-8859-1", "de_DE", 819, true},
        {"IBM850", "de_DE", 850, true},    {"ANSI_X3.4-1968", "de_DE", 367, true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.codePage);
        // Closes what the previous row opened before its code page and language are overwritten.
        psNlsTerm();
        std::strcpy(CodePage, each.codePage);
        std::strcpy(Language, each.language);
        // An assertion that stops the test, because the lines below follow psNlsInfo.
        ASSERT_EQ(psNlsInit(), 0);
        EXPECT_EQ(CodePageId, each.id);
        EXPECT_EQ(psNlsInfo->utf8ToLocal != nullptr, each.converts);
        EXPECT_NE(psNlsInfo->utf8ToLocal, failed);
    }
    psNlsTerm();
}

// The separator before fractions of a second goes with the decimal one in each choice. Choice 2
// uses the comma for both thousands and decimals, so the two cannot be told apart by their
// character there.
TEST(Settings, giveTheNumberFormats) {
    const struct {
        int choice;
        wchar_t thousands;
        char decimal;
    } cases[] = {{0, L',', '.'}, {1, L',', '.'}, {2, L',', ','},  {3, L' ', ','},
                 {4, L' ', '.'}, {5, L'.', ','}, {6, L'\'', ','}, {7, L',', '.'}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.choice);
        setNumberFmt(each.choice);
        EXPECT_EQ(thousand_sep, each.thousands);
        EXPECT_EQ(decimal_sep, each.decimal);
        EXPECT_EQ(subsecond_sep, each.decimal);
    }
    // The separators are shared by the whole process, so they are left at choice 0.
    setNumberFmt(0);
}

TEST(Settings, giveTheDateAndTimeFormats) {
    setDateFmt(4);
    EXPECT_STREQ(date_fmt_str, "%d.%m.%Y");
    EXPECT_EQ(date_sep, '.');
    // A number without a format changes nothing: the format of choice 4 still stands.
    setDateFmt(99);
    EXPECT_STREQ(date_fmt_str, "%d.%m.%Y");
    setDateFmt(0);
    EXPECT_STREQ(date_fmt_str, "%m/%d/%y");
    EXPECT_EQ(date_sep, '/');

    setTimeFmt(5);
    EXPECT_STREQ(time_fmt_str, "%p%I:%M:%S");
    EXPECT_EQ(time_sep, ':');
    EXPECT_STREQ(pm_str, "PM");
    setTimeFmt(0);
    EXPECT_STREQ(time_fmt_str, "%H:%M:%S");
    EXPECT_EQ(time_sep, ':');
}

// A date format passes with day, month and year once each and the same single character between
// them; a time format needs hour, minute and second, and %p exactly when the hour is %I, at the
// end. So "%d.%d.%Y" fails for its second day and "%H:%M:%S %p" for a marker that a 24-hour clock
// has no use for. The modifiers E and O do no harm.
TEST(Settings, acceptOnlyLocaleFormatsThatCanBeReadBack) {
    const Environment environment = {{"LANG", "C.UTF-8"}, {"LC_ALL", nullptr}};
    std::setlocale(LC_ALL, "");
    const struct {
        int (*validate)(const char*, char*);
        const char* format;
        int accepted;
        char separator;
    } cases[] = {
        {validateDateFmtStr, "%d.%m.%Y", 1, '.'},    {validateDateFmtStr, "%Ey/%Om/%d", 1, '/'},
        {validateDateFmtStr, "%d%m%Y", 0, 0},        {validateDateFmtStr, "%a %d.%m.%Y", 0, 0},
        {validateDateFmtStr, "%d.%d.%Y", 0, 0},      {validateDateFmtStr, "%Y.%m.%y", 0, 0},
        {validateDateFmtStr, "%d.%m", 0, 0},         {validateDateFmtStr, "%d. %m. %Y.", 0, 0},
        {validateDateFmtStr, "%Y年%m%d", 0, 0},      {validateTimeFmtStr, "%H:%M:%S", 1, ':'},
        {validateTimeFmtStr, "%I:%M:%S %p", 1, ':'}, {validateTimeFmtStr, "%p %I:%M:%S", 0, 0},
        {validateTimeFmtStr, "%H:%M:%S %p", 0, 0},   {validateTimeFmtStr, "%H:%I:%S", 0, 0},
        {validateTimeFmtStr, "%H:%M", 0, 0},         {validateTimeFmtStr, "%r", 0, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.format);
        // Starts with a character that no row expects, so a rejected format must set the separator
        // to 0 itself.
        char separator = 'x';
        EXPECT_EQ(each.validate(each.format, &separator), each.accepted);
        EXPECT_EQ(separator, each.separator);
    }
}

// A result of -2 means that the page lacks the character, -1 that the page itself is not built in,
// as with 1252. Sizes are in bytes, hence 2 for one 16-bit unit. For example 233 becomes byte 130
// in page 850, and 130 is read back as 233. Control characters such as 10 and 127 count as
// lacking.
TEST(CodeSet, convertsTheBuiltInCodePagesBothWays) {
    const struct {
        int codePage;
        std::uint16_t ucs;
        int rc;
        unsigned char byte;
    } cases[] = {
        {819, 233, 0, 233},    {819, 8364, -2, 0},  {819, 130, -2, 0},  {850, 233, 0, 130},
        {437, 0x3BC, 0, 230},  {437, 0xA0, 0, 255}, {367, 'A', 0, 'A'}, {367, 233, -2, 0},
        {850, 0xFFFF, -2, 0},  {850, 10, -2, 0},    {367, 127, -2, 0},  {1252, 'A', -1, 0},
        {850, 0x2017, 0, 242},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::to_string(each.codePage) + " " + std::to_string(each.ucs));
        char local[2] = "";
        // Neither 0 nor 1, so that a failed conversion must also report that it wrote nothing.
        std::size_t written = 9;
        EXPECT_EQ(nlsUcsToLocal(each.codePage, &each.ucs, 2, local, 2, &written), each.rc);
        EXPECT_EQ(written, each.rc == 0 ? 1 : 0);
        if (each.rc != 0)
            continue;
        EXPECT_EQ(static_cast<unsigned char>(local[0]), each.byte);
        std::uint16_t back = 0;
        EXPECT_EQ(nlsLocalToUcs(each.codePage, local, 1, &back, 2, &written), 0);
        EXPECT_EQ(written, 2u);
        EXPECT_EQ(back, each.ucs);
    }
    std::size_t written = 9;
    std::uint16_t ucs = 0;
    EXPECT_EQ(nlsLocalToUcs(367, "\x7F", 1, &ucs, 2, &written), -2);
}

TEST(CodeSet, convertsUtf8IntoWhatTheLocaleHas) {
    psNlsTerm();
    std::strcpy(CodePage, "ISO-8859-1");
    std::strcpy(Language, "de_DE");
    ASSERT_EQ(psNlsInit(), 0);
    // Gives the converted text, or in parentheses what was written up to the terminator when the
    // conversion failed. The filling of '#' would show up if the terminator were missing.
    const auto convert = [](std::string_view text, std::size_t size) {
        std::string out(size, '#');
        std::size_t written = 0;
        const int rc = psUTF8ToLocal(text.data(), text.size(), out.data(), size, &written);
        return rc == 0 ? out.substr(0, written) : "(" + out.substr(0, out.find('\0')) + ")";
    };
    // The euro sign and the invalid byte both turn into an underscore. The expected literal is
    // split because the "e" would otherwise be read as a further hexadecimal digit of \xDF.
    EXPECT_EQ(convert("Größe 5 €, \xFF!", 100),
              "Gr\xF6\xDF"
              "e 5 _, _!");
    // The two bytes are the start of a three-byte character that the text breaks off, and together
    // they give one underscore.
    EXPECT_EQ(convert("cut \xE2\x82", 100), "cut _");
    // Four bytes hold three characters and the terminator, so the text is cut and the call fails.
    EXPECT_EQ(convert("12345", 4), "(123)");
    psNlsTerm();
}

}  // namespace
