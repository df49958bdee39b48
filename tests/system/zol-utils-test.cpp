#include "library/system/zol-utils.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <ctime>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-time.h"
#include "tests/failure.h"
#include "tests/scratch.h"
#include "tests/started-as.h"

namespace {

constexpr long NOON = 1487246400;  // 2017-02-16 12:00:00 UTC

ZOL_CString readableDate(const char* bid) {
    char date[25];
    EXPECT_EQ(getDateFromBID(bid, date, false), 0);
    return date;
}

TEST(Bid, holdsPrefixAndTime) {
    const ZOL_WString bid = CreateBID("AB", NOON - std::time(nullptr));
    EXPECT_EQ(bid.length(), 16u);
    // The last three digits are the last 46 seconds.
    EXPECT_EQ(bid(0, 13), L"AB    A0IZ8C3");
    EXPECT_EQ(getDateFromBID("      A0IZ8C3UO0"), ZOL_Time(NOON).asString("%Y%m%d%H%M%S"));
    EXPECT_EQ(readableDate("      A0IZ8C3UO0")(11), ZOL_Time(NOON).asString("%H:%M:%S %Y"));
}

TEST(Bid, isNeverTheSameAgain) {
    const ZOL_WString first = CreateBID("", 0);
    EXPECT_LT(first, CreateBID("", 0));
}

TEST(Bid, ofAnOldReleaseIsRead) {
    EXPECT_EQ(getDateFromBID("PREFIX9912311530"), "19991231120000");
    EXPECT_EQ(readableDate("PREFIX9912311530"), "Fri Dec 31 15:30:00 1999");
    EXPECT_EQ(getDateFromBID("PREFIX0E07010000"), "20040701120000");
    EXPECT_THROW(getDateFromBID("PREFIX991231153"), ZOL_IllegalStateException);
}

TEST(Bid, canBeReadInParts) {
    char date[25];
    calcbid_new("0IZ8C3UO0", date, true);
    EXPECT_EQ(date, ZOL_Time(NOON).asString("%Y%m%d%H%M%S"));
    calcbid_old("9912311530", date, false);
    EXPECT_STREQ(date, "Fri Dec 31 15:30:00 1999");
    EXPECT_EQ(getNextInt("0E07"), 104);
    EXPECT_EQ(getNextInt("31"), 31);
    for (const auto& [exponent, power] : {std::pair(0, 1), {1, 36}, {3, 46656}, {-2, 36}})
        EXPECT_EQ(pot(36, exponent), power);
}

TEST(Bid, leadsTheFieldsOfLongerTexts) {
    const ZOL_WString text = L"PREFIXA0IZ8C3UO0 server@class#xy0123";
    EXPECT_EQ(GetServerName(text), L"server");
    EXPECT_EQ(GetMgmtclass(text), L"class");
    EXPECT_EQ(GetCopyNr(text), 0);
    EXPECT_EQ(GetCopyNr(L"copy 12.server of"), 12);
    EXPECT_EQ(getSortSequenceNumber(text), 123 | 0xC0000000);
    EXPECT_EQ(getSortSequenceNumber(L"##xy5123"), 123 | 0x40000000u);
    EXPECT_EQ(getSortSequenceNumber(L"123"), 0xFFFFFFFF);
    for (const wchar_t* wrong : {L"#xy7123", L"#", L"#xy"})
        EXPECT_THROW(getSortSequenceNumber(wrong), ZOL_IllegalStateException);
}

TEST(Utils, putTemporaryFilesBesideTheProgramBehindTheLink) {
    ScratchDirectory scratch;
    std::filesystem::create_directory(scratch / "bin");
    writeFile(scratch / "bin/tool", "");
    std::filesystem::create_symlink("bin/tool", scratch / "link");
    const StartedAs start(scratch / "link");

    EXPECT_EQ(ZOL_Utils::getCloneBidTempFileName("a", "b"),
              (scratch / "bin/tempfiles/clone_a_b").c_str());
    EXPECT_EQ(std::filesystem::status(scratch / "bin/tempfiles").permissions(),
              std::filesystem::perms(0775));

    std::filesystem::remove(scratch / "bin/tempfiles");
    writeFile(scratch / "bin/tempfiles", "");
    EXPECT_TRUE(raises("PXL8760E", "/bin/tempfiles", [] { ZOL_Utils::getKdrTempFileDir(); }));
}

TEST(Utils, letRootWorkAsTheOwnerOfTheInstallDirectory) {
    if (getuid() != 0)
        GTEST_SKIP() << "needs root";
    const ScratchDirectory scratch;
    const StartedAs start(scratch / "tool");
    ASSERT_EQ(chown(scratch.path().c_str(), 1500, 1600), 0);
    EXPECT_EXIT(
        {
            ZOL_Utils::setRealUserIdToInstDirOwner();
            _exit(getuid() == 1500 && geteuid() == 0 && getgid() == 1600 ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}

TEST(Utils, quote) {
    EXPECT_EQ(ZOL_Utils::addEscapeCharacters(""), "\"\"");
    EXPECT_EQ(ZOL_Utils::addEscapeCharacters("\"a\"b"), "\"\\\"a\\\"b\"");
}

}  // namespace
