/*
 * Opens, questions and closes the message catalogue, which is shared by the whole process.
 * Messages come back with number, text, source position and context, and a destination can be
 * asked for by number. The fixture opens the catalogue before each test and again after it, so a
 * test may close it or fail to open another one without harm to the next.
 */
#include "library/base/zol-nlswrapper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "library/base/zol-exceptionfamily.h"
#include "tests/places.h"

namespace {

using testing::EndsWith;
using testing::MatchesRegex;
using testing::StartsWith;

// Other source files may raise exceptions while they initialise their objects.
const ZOL_CString raisedBeforeMain = [] {
    // This runs before main, when no fixture has opened the catalogue. The text is stored because
    // later exceptions would find an open one.
    try {
        throw ZOL_IllegalAccessException("file", 1);
    } catch (const ZOL_MsgCatException& failure) {
        return failure.getMessage().toAscii();
    }
}();

class NlsWrapper : public testing::Test {
protected:
    NlsWrapper() { openCatalogue(); }
    ~NlsWrapper() override { openCatalogue(); }

    static void openCatalogue() { ZOL_NlsWrapper_init("kdr.cat", CATALOGUE_DIR, true, nullptr); }
};

TEST_F(NlsWrapper, withoutCatalogueEveryFailureNamesThat) {
    EXPECT_EQ(raisedBeforeMain, "missed to call ZOL_NlsWrapper_init");
}

TEST_F(NlsWrapper, messagesCarryNumberTextAndContext) {
    ZOL_MsgContext first, second;
    ZOL_NlsWrapper_init("kdr.cat", CATALOGUE_DIR, true, &first);
    ZOL_NlsWrapper_init("kdr.cat", CATALOGUE_DIR, true, &second);
    // With false the context given before stays in force, so the message below carries the second
    // one and not the first.
    ZOL_NlsWrapper_init("kdr.cat", CATALOGUE_DIR, false, &first);
    const ZOL_MsgString message = ZOL_NlsWrapper_getMessage(9201, "ANOTHER_KEY", "file", 7);
    EXPECT_EQ(message.getMessageId(), 9201);
    EXPECT_THAT(message.toAscii().data(), StartsWith("PXL9201E "));
    EXPECT_THAT(message.toAscii().data(), EndsWith("(file, line 7).\n"));
    EXPECT_EQ(message.getContextWithinOneProcess(), &second);

    ZOL_MsgString target;
    // Assignment takes over number and text but drops the context.
    target = message;
    EXPECT_EQ(target.getMessageId(), 9201);
    EXPECT_EQ(target.getContextWithinOneProcess(), nullptr);
}

TEST_F(NlsWrapper, aNumberWithoutTextGivesAnEmptyMessage) {
    // The message does not keep the number that was asked for: its id is -1, not 12.
    const ZOL_MsgString message = ZOL_NlsWrapper_getMessage(12, "");
    EXPECT_TRUE(message.isNull());
    EXPECT_EQ(message.getMessageId(), -1);
}

// More messages than the engine keeps, so that each question changes what it keeps.
TEST_F(NlsWrapper, answersSeveralThreadsAtOnce) {
    const auto ask = [] {
        for (int i = 0; i < 20000; ++i) {
            // The numbers run from 1051 to 1069 and then start again, nineteen messages in turn.
            EXPECT_EQ(ZOL_NlsWrapper_getMsgDestination(1051 + i % 19), 255);
            EXPECT_EQ(ZOL_NlsWrapper_getMessageNoInserts(1051 + i % 19).toAscii().index("PXL10"),
                      0);
        }
    };
    std::thread other(ask);
    ask();
    other.join();
}

TEST_F(NlsWrapper, endsWhileAThreadAsks) {
    std::atomic<bool> isDone = false;
    std::thread other([&] {
        while (!isDone)
            ZOL_NlsWrapper_getMessage(9201, "", "file", 7);
    });
    for (int round = 0; round < 300; ++round) {
        ZOL_NlsWrapper_cleanup();
        openCatalogue();
    }
    // The other thread loops until it sees this, so it must come before the join.
    isDone = true;
    other.join();
}

TEST_F(NlsWrapper, insertsOfAnyLengthArrive) {
    const std::string output(100000, 'x');
    const ZOL_MsgString message =
        ZOL_NlsWrapper_getMessage(9206, "", output.c_str(), "name", "file", 7);
    // The source position stands behind the long insert, so finding both shows that nothing was
    // cut off.
    EXPECT_TRUE(message.toAscii().contains(output.c_str()));
    EXPECT_TRUE(message.toAscii().contains("(file, line 7)"));
}

TEST_F(NlsWrapper, aMissingCatalogueIsReportedOnce) {
    try {
        ZOL_NlsWrapper_init("kdr.cat", "/nowhere", true, nullptr);
        FAIL();
    } catch (const ZOL_MsgCatException& failure) {
        EXPECT_EQ(failure.getMessage().toAscii(),
                  "Unable to open the message repository '/nowhere/EN_US/kdr.cat'.  rc = 610\n");
    }
    // After the failed opening, questions give empty messages instead of further exceptions, and
    // other exceptions can still be raised although their texts are out of reach.
    EXPECT_TRUE(ZOL_NlsWrapper_getMessage(9201, "", "file", 7).isNull());
    EXPECT_THROW(throw ZOL_NullPointerException("file", 1), ZOL_NullPointerException);
}

TEST_F(NlsWrapper, destinationFollowsTheSeverity) {
    struct {
        int number;
        int destination;
    } cases[] = {{-1, 0}, {0, 0}, {5, 1}, {9051, 2}, {9201, 255}, {12, 255}};
    for (const auto& each : cases)
        EXPECT_EQ(ZOL_NlsWrapper_getMsgDestination(each.number), each.destination) << each.number;
}

TEST_F(NlsWrapper, translateMarksATextOutsideTheCatalogue) {
    // Four underscores take the place of the number, and the severity letter keeps its position
    // behind them.
    EXPECT_EQ(ZOL_NlsWrapper_translate('W', "%s %d", "disk", 3).toAscii(), "PXL____W disk 3");
}

TEST_F(NlsWrapper, bannerShowsTheRightsNoticeOnce) {
    const ZOL_MsgString banner = createCopyright();
    EXPECT_EQ(banner.getMessageId(), 107);
    // The pattern must match the whole text, so a second notice would fail. The year is left open
    // within this century.
    EXPECT_THAT(banner.toAscii().data(),
                MatchesRegex("Snapshot backup for databases\nCopyright 20[0-9][0-9]\n"
                             "All rights reserved.\n"));
}

}  // namespace
