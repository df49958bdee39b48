/*
 * Checks how the message engine picks a catalogue by LANG, decodes and caches its messages, and
 * answers when something is missing. A Catalogue prepares folders with message files, EN_US among
 * them, and open starts the engine on them; the nl functions then work on one global engine
 * object. What the engine reports about itself gathers in printed, which tests clear between steps
 * to see which call wrote it.
 */
#include "tests/common/compiled-catalogue.h"

namespace {

const char* const ENGLISH = R"(
17 "PXL0017I \001Level %d\n")";

TEST(Catalogue, isChosenByTheLanguageOfTheEnvironment) {
    // An extra folder is used only if LANG asks for it: DE_DE lies there for "C" as well, but
    // English is chosen. A language the engine does not know, nl_NL, gets English silently, while
    // fr_FR is known but has no file and gets English with a warning.
    struct {
        const char* lang;
        const char* folder;  // beside EN_US
        const char* chosen;
        const char* text;
        const char* warning;
    } const cases[] = {
        {"C", "DE_DE", "EN_US", "PXL0017I Level 3\n", ""},
        {nullptr, "DE_DE", "EN_US", "PXL0017I Level 3\n", ""},
        {"en_US.UTF-8", "DE_DE", "EN_US", "PXL0017I Level 3\n", ""},
        {"de_DE.UTF-8", "DE_DE", "DE_DE", "PXL0017I Stufe 3\n", ""},
        {"ja", "JA_JP", "JA_JP", "PXL0017I Stufe 3\n", ""},
        {"zh_TW.BIG5", "ZH_TW", "ZH_TW", "PXL0017I Stufe 3\n", ""},
        {"nl_NL.UTF-8", "DE_DE", "EN_US", "PXL0017I Level 3\n", ""},
        {"fr_FR.UTF-8", "DE_DE", "EN_US", "PXL0017I Level 3\n",
         "/FR_FR/test.cat. The American English repository will be used instead.\n"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.lang ? each.lang : "LANG not set");
        Catalogue catalogue(ENGLISH, each.lang);
        catalogue.add(each.folder, R"(17 "PXL0017I \001Stufe %d\n")");
        EXPECT_EQ(catalogue.open(), 0);
        EXPECT_STREQ(catalogue.info.text, each.chosen);
        EXPECT_EQ(message(17, 3), each.text);
        if (*each.warning)
            EXPECT_EQ(catalogue.printed, "5 TLV0102W Unable to open the message repository " +
                                             catalogue.directory.string() + each.warning);
        else
            EXPECT_EQ(catalogue.printed, "");
    }
}

TEST(Catalogue, withoutEnglishFileGivesNoMessage) {
    Catalogue catalogue(ENGLISH);
    std::filesystem::remove_all(catalogue.directory / "EN_US");
    EXPECT_EQ(catalogue.open(), 610);
    EXPECT_EQ(catalogue.printed.substr(0, 10), "5 TLV0102W");
    catalogue.printed.clear();
    EXPECT_EQ(message(17, 3), "(none)");
    EXPECT_EQ(nlGetMsgSev(17), 255);
    EXPECT_EQ(catalogue.printed, "");
}

TEST(Catalogue, beforeItIsOpenedAnswersNothing) {
    newNlsGlobalObject(nullptr, 0);
    nlsReturnInfo_t info = {};
    EXPECT_EQ(nlinit("", 10, "/", ctUtlAppl, 0, 0, 0, &info, ""), 610);
    char response[16];
    EXPECT_EQ(message(17, 3), "(none)");
    // Here the severity is 6, while after a failed open, as in the test above, it is 255.
    EXPECT_EQ(nlGetMsgSev(17), 6);
    EXPECT_EQ(nlresponse(17, response), -1);
}

TEST(Catalogue, decodesIdentifierSeverityAndResponse) {
    // The letter after the number gives the severity. K, I, W, E and S keep the identifier in the
    // text; Z, T, R and L drop it; M gives no message and no report. Of the five digits in
    // PXL13915W the first is not shown. Number 16 is left out on purpose, to be reported as not
    // found.
    Catalogue catalogue(R"(
1 "PXL0001K \001text"
2 "PXL0002I \001text"
3 "PXL0003W \001text"
4 "PXL0004E \001text"
5 "PXL0005S \001text"
6 "PXL0006Z \001text"
7 "PXL0007T \001text"
8 "PXL0008R \001text"
9 "PXL0009L \001text"
10 "PXL0010M \001text"
11 "PXL0011Q \001text"
12 "PXL"
13 "PXL13915W \001hint"
14 "PXL0014I \001Go on?\022yn"
15 "PXL0015I \001Go on?\022 or rather not at all"
17 "P\022L13917I \001text")");
    ASSERT_EQ(catalogue.open(), 0);
    struct {
        int number;
        int severity;
        const char* text;
        const char* report;
    } const cases[] = {
        {1, 3, "PXL0001K text", ""},
        {2, 4, "PXL0002I text", ""},
        {3, 5, "PXL0003W text", ""},
        {4, 6, "PXL0004E text", ""},
        {5, 7, "PXL0005S text", ""},
        {6, 0, "text", ""},
        {7, 1, "text", ""},
        {8, 2, "text", ""},
        {9, 8, "text", ""},
        {10, 255, "(none)", ""},
        {11, 255, "(none)", "Message No 11 is corrupted.\n"},
        {12, 255, "(none)", "Message No 12 is corrupted.\n"},
        {13, 5, "PXL3915W hint", ""},
        {14, 4, "PXL0014I Go on?", ""},
        {15, 4, "PXL0015I Go on?", ""},
        {16, 255, "(none)", "Message No 16 could not be found.\n"},
        {17, 255, "(none)", "Message No 17 is corrupted.\n"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.number);
        catalogue.printed.clear();
        EXPECT_EQ(message(each.number), each.text);
        EXPECT_EQ(nlGetMsgSev(each.number), each.severity);
        // An empty report is found in any text, so the next line is what demands silence in those
        // cases.
        EXPECT_NE(catalogue.printed.find(each.report), std::string::npos);
        EXPECT_EQ(catalogue.printed.empty(), !*each.report);
    }
    char response[16];
    EXPECT_EQ(nlresponse(14, response), 0);
    EXPECT_STREQ(response, "yn");
    EXPECT_EQ(nlresponse(15, response), 0);
    EXPECT_STREQ(response, "");
}

TEST(Catalogue, keepsTheMessagesUsedLast) {
    Catalogue catalogue(R"(
1 "PXL0001I \001one"
2 "PXL0002I \001two"
3 "PXL0003I \001three")");
    ASSERT_EQ(catalogue.open(2), 0);
    // The cache has room for two. 1 and 2 fill it, the second use of 1 makes it the newest, and 3
    // then pushes out 2. That leaves the ring 3, 1, where both neighbours of 3 are the same entry.
    for (const int number : {1, 2, 1, 3})
        message(number);
    const nlsMsg* const newest = getNlsGlobalObjectHandle()->catalogue.localCache;
    EXPECT_EQ(newest->number, 3u);
    EXPECT_EQ(newest->next->number, 1u);
    EXPECT_EQ(newest->next->next, newest);
    EXPECT_EQ(newest->prev, newest->next);
}

// The host may lack the user's locale, and with it the characters of a translation.
TEST(Catalogue, putsAnUnderscoreForWhatTheLocaleCannotWrite) {
    Catalogue catalogue(ENGLISH, "de_DE.ISO-8859-1@none");
    // One underscore stands for one character, not for one byte: Größe has five characters and
    // becomes Gr__e. In message 18 the number is stored before Größe but printed after it, so the
    // replacement must also work on text put together from pieces.
    catalogue.add("DE_DE", R"(
17 "PXL0017I \001Größe für Gerät: %d\n"
18 "PXL0018I \020\020\020\020\020\001\020\020\001%d\020Größe \020 für Gerät\n")");
    ASSERT_EQ(catalogue.open(), 0);
    EXPECT_EQ(message(17, 3), "PXL0017I Gr__e f_r Ger_t: 3\n");
    EXPECT_EQ(message(18, 3), "PXL0018I Gr__e 3 f_r Ger_t\n");
}

TEST(Catalogue, leavesErrnoToTheCaller) {
    Catalogue catalogue(ENGLISH);
    ASSERT_EQ(catalogue.open(), 0);
    errno = ENOSPC;
    // 17 exists and 99 does not, so errno must survive both the normal way and the failure.
    for (const int number : {17, 99}) {
        message(number, 3);
        nlGetMsgSev(number);
        nlprintf(number, 3);
        EXPECT_EQ(errno, ENOSPC);
    }
}

TEST(Catalogue, readsTheIndexOfABinaryRepository) {
    Catalogue catalogue(ENGLISH);
    ASSERT_EQ(catalogue.open(), 0);
    nlsObject_t& engine = getNlsGlobalObjectHandle()->catalogue;
    engine.secondRepositoryFile = std::tmpfile();
    // The length 4 is given because the zero bytes would otherwise end the string. The entry of
    // message 1 starts after the 64 filling bytes and is read with the high byte first, giving
    // 0x102. Message 2 finds zeros, which count as not found.
    std::fwrite((std::string(64, 'x') + std::string("\x01\x02\0\0", 4)).data(), 68, 1,
                engine.secondRepositoryFile);
    EXPECT_EQ(engine.ReadIndex(1, 0), 0x102u);
    EXPECT_EQ(catalogue.printed, "");
    EXPECT_EQ(engine.ReadIndex(2, 0), 0u);
    EXPECT_EQ(catalogue.printed, "6 TLV0106E Message index not found for message 2.\n");
    catalogue.printed.clear();
    EXPECT_EQ(engine.ReadIndex(3, 1), 0u);
    EXPECT_EQ(catalogue.printed.substr(0, 10), "6 TLV0105E");
}

}  // namespace
