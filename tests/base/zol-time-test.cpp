/*
 * Times are turned into texts and fields and back, in a fixed zone with summer time, so the
 * results do not depend on the machine. The hard cases are the days on which the clock changes.
 * Dates read from build texts follow at the end and need no zone.
 */
#include "library/base/zol-time.h"

#include <gtest/gtest.h>

#include <climits>
#include <cstdlib>
#include <string>

#include "library/base/zol-date.h"
#include "library/base/zol-exceptionfamily.h"

namespace {

// Central Europe, whatever the machine's own zone.
class Time : public testing::Test {
protected:
    Time() {
        if (const char* zone = std::getenv("TZ"))
            mOldZone = zone;
        setZone("CET-1CEST,M3.5.0,M10.5.0/3");
    }
    ~Time() override { setZone(mOldZone.empty() ? nullptr : mOldZone.c_str()); }

private:
    static void setZone(const char* zone) {
        zone ? setenv("TZ", zone, 1) : unsetenv("TZ");
        // setenv alone leaves the zone data of the C library as they were.
        tzset();
    }

    std::string mOldZone;
};

constexpr long JULY_NOON = 1783072800;  // 2026-07-03 12:00:00 CEST

TEST_F(Time, readsBackWhatItWroteInSummerAndWinter) {
    const char* const format = "%Y %m %d %H %M %S";
    // 180 days after 3 July is 30 December, in winter time; 0 is 01:00:00 on 1 January 1970 in
    // this zone.
    for (long seconds : {JULY_NOON, JULY_NOON + 180 * 86400L, 0L}) {
        const ZOL_CString text = ZOL_Time(seconds).asString(format);
        EXPECT_EQ(ZOL_Time(text.data(), format).seconds(), seconds) << text;
    }
    EXPECT_EQ(ZOL_Time("2026-07-03-12.00.00.CEST", nullptr).seconds(), JULY_NOON);
    // The constructor counts months from 1, so July is 7, while the tm fields further down count
    // from 0.
    EXPECT_EQ(ZOL_Time(ZOL_Date(3, 7, 2026), 12, 0, 0).seconds(), JULY_NOON);
    // The clock changes between midnight and noon of this date.
    EXPECT_EQ(ZOL_Time(ZOL_Date(ZOL_Time("2026-03-29-00.30.00.CET", nullptr)), 12, 0, 0).asString(),
              "03/29/26 12:00:00");
}

TEST_F(Time, keepsTheHourThatAutumnHasTwice) {
    ZOL_Time time(1792890000);  // 2026-10-25 02:00:00 CET, an hour after 02:00:00 CEST
    // Local 02:00:00 alone fits two times, and the wrong choice would give 1792886400, an hour
    // less.
    EXPECT_EQ(time.calcOverallSeconds(), 1792890000);
}

TEST_F(Time, additionMovesTheTimeItself) {
    ZOL_Time time(JULY_NOON);
    EXPECT_EQ(&(time + 60), &time);
    EXPECT_EQ(time.asString(), "07/03/26 12:01:00");
    // The addition before has already moved the time to 12:01:00, so taking 120 seconds off leads
    // to 11:59:00, 60 before noon.
    EXPECT_EQ((time - 120).seconds(), JULY_NOON - 60);
    EXPECT_EQ(time - ZOL_Time(JULY_NOON), -60);
    EXPECT_EQ(time.seconds(), JULY_NOON - 60);
}

TEST_F(Time, refusesTextsThatDoNotFit) {
    const ZOL_Time time(JULY_NOON);
    // 78 characters are the longest result; one more throws, and so does an empty result.
    EXPECT_EQ(time.asString(std::string(78, 'x').c_str()).length(), 78U);
    EXPECT_THROW(time.asString(std::string(79, 'x').c_str()), ZOL_IllegalAccessException);
    EXPECT_THROW(time.asString(""), ZOL_IllegalAccessException);
    EXPECT_THROW(ZOL_Time("yesterday", nullptr), ZOL_IllegalAccessException);
    // This many seconds lead to a year that the int in tm cannot hold.
    EXPECT_THROW(ZOL_Time(LONG_MAX), ZOL_OverflowException);
}

TEST(Date, readsBuildDates) {
    const struct {
        const char* text;
        // If a text holds several dates, the last one counts. Parts that are missing stay 0, as
        // the day and year of "Dec".
        int day, month, year;
    } cases[] = {
        {"Feb 16 2020", 16, 1, 2020},
        {"Feb  6 2020", 6, 1, 2020},
        {"Mar 1 2021 Jan 2 2022", 2, 0, 2022},
        {"Dec 31", 31, 11, 0},
        {"Dec", 0, 11, 0},
    };
    for (const auto& c : cases) {
        const ZOL_Date date{ZOL_CString(c.text)};
        tm fields;
        date.getDate(fields);
        EXPECT_EQ(fields.tm_mday, c.day) << c.text;
        EXPECT_EQ(fields.tm_mon, c.month) << c.text;
        EXPECT_EQ(date.year(), c.year) << c.text;
    }
    EXPECT_THROW(ZOL_Date(ZOL_CString("16.2.2020")), ZOL_Exception);
}

}  // namespace
