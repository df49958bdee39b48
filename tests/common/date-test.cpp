// Reading, writing and counting dates.
#include "cu/date.h"

#include <gtest/gtest.h>

#include <cstring>

#include "cu/bytes.h"
#include "cu/format.h"
#include "nls/settings.h"
#include "tests/environment.h"

namespace {

nfDate date(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
    const std::string digits =
        formatText("%04d%02d%02d%02d%02d%02d", year, month, day, hour, minute, second);
    nfDate record;
    dateConvert(digits.c_str(), &record);
    return record;
}

std::string iso(const nfDate& record) {
    dsDate_t converted;
    dateNfdateToDsdate(&record, &converted);
    char text[32];
    return dateDsdateToISO8601String(&converted, text);
}

class Date : public testing::Test {
protected:
    Date() {
        setDateFmt(1);  // 12/31/2016
        setTimeFmt(1);  // 23:59:59
    }
    ~Date() override {
        setDateFmt(0);
        setTimeFmt(0);
    }

    Environment environment{{"LANG", "C"}};
    nfDate record = date(1, 2, 3, 4, 5, 6);
};

TEST_F(Date, isReadInTheOrderOfTheFormat) {
    const struct {
        const char* text;
        int format;
        const char* expected;  // null: no valid date
    } cases[] = {
        {"2/29/2000", 1, "2000-02-29"},  {"2/29/1900", 1, nullptr},
        {"2/29/96", 1, "1996-02-29"},    {"12/31/89", 1, "2089-12-31"},
        {"1/1/0", 1, "2000-01-01"},      {"1/1/1989", 1, nullptr},
        {"1/1/150", 1, nullptr},         {"1/1/70000", 1, nullptr},
        {"1/1/4294969311", 1, nullptr},  {"4/31/2016", 1, nullptr},
        {"13/1/2016", 1, nullptr},       {"1/0/2016", 1, nullptr},
        {"1/257/2016", 1, nullptr},      {"1/1", 1, nullptr},
        {"1.1.2016", 1, nullptr},        {"", 1, nullptr},
        {"31.12.2016", 4, "2016-12-31"}, {"2016-12-31 and more", 3, "2016-12-31"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.text);
        setDateFmt(each.format);
        nfDate read = record;
        EXPECT_EQ(dateParse(each.text, &read), each.expected ? 0 : 2);
        EXPECT_EQ(iso(read),
                  each.expected ? std::string(each.expected) + "T04:05:06" : iso(record));
    }
}

TEST_F(Date, hasATimeWithOrWithoutSeconds) {
    const struct {
        const char* text;
        int format;
        const char* expected;  // null: no valid time
    } cases[] = {
        {"10", 1, "10:00:00"},         {"10:", 1, "10:00:00"},        {"10:30", 1, "10:30:00"},
        {"10:30:15", 1, "10:30:15"},   {"10:30:15x", 1, nullptr},     {"10:30x", 1, nullptr},
        {"24:00:00", 1, nullptr},      {"10:60", 1, nullptr},         {"x", 1, nullptr},
        {"10.30", 1, nullptr},         {"10.30", 3, "10:30:00"},      {"12:00:00AM", 4, "00:00:00"},
        {"12:30:00PM", 4, "12:30:00"}, {"1:05:00 pm", 4, "13:05:00"}, {"1:05pm", 4, "13:05:00"},
        {"1PM", 4, "13:00:00"},        {"13:00:00PM", 4, nullptr},    {"0:30:00AM", 4, nullptr},
        {"10:30:00", 4, nullptr},      {"10:30:00XM", 4, nullptr},    {"1:05:07PM", 5, "13:05:07"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.text);
        setTimeFmt(each.format);
        nfDate read = record;
        EXPECT_EQ(timeParse(each.text, &read), each.expected ? 0 : 2);
        EXPECT_EQ(iso(read), each.expected ? "1-02-03T" + std::string(each.expected) : iso(record));
    }
    EXPECT_EQ(strpTime("10:30:00AM", "%H:%M:%S%p", &record), 1);
    EXPECT_EQ(strpTime("10:30:00", "%I:%M:%S", &record), 1);
}

TEST_F(Date, canBeToldFromToday) {
    nfDate today;
    nfDate read;
    // Midnight may pass between the two.
    do {
        dateLocal(&today);
        EXPECT_EQ(dateParse("+letters", &read), 0);
    } while (dateSub(&read, &today) != 0);
    EXPECT_EQ(iso(read).substr(0, 10), iso(today).substr(0, 10));
    EXPECT_EQ(dateParse("+40", &read), 0);
    EXPECT_GE(dateSub(&read, &today), 40);
    EXPECT_EQ(dateParse("+99999999999", &read), 0);
    EXPECT_EQ(GetTwo(read.year), 65535);
}

TEST_F(Date, isCountedInDays) {
    const struct {
        nfDate from;
        int days;
        nfDate to;
    } cases[] = {
        {date(2015, 12, 31), 1, date(2016, 1, 1)},
        {date(2016, 2, 28, 9, 5, 3), 1, date(2016, 2, 29, 9, 5, 3)},
        {date(2016, 2, 28), 2, date(2016, 3, 1)},
        {date(2000, 1, 1), 70000, date(2191, 8, 27)},
        {date(2016, 3, 1), -366, date(2015, 3, 1)},
        {date(2016, 3, 1), -1, date(2016, 2, 29)},
    };
    for (const auto& each : cases) {
        nfDate moved;
        dateIncr(&each.from, each.days, &moved);
        EXPECT_EQ(iso(moved), iso(each.to));
        const int distance = each.days < 0 ? 0 : std::min(each.days, 65535);
        EXPECT_EQ(dateSub(&each.to, &each.from), distance);
        EXPECT_EQ(dateCmp(&each.to, &each.from), each.days < 0 ? -1 : 1);
    }
    const nfDate later = date(2016, 12, 31, 23, 59, 59);
    const nfDate earlier = date(2016, 12, 31, 23, 59, 58);
    EXPECT_EQ(dateCmp(&later, &earlier), 1);
    EXPECT_EQ(dateCmp(&later, &later), 0);
}

TEST_F(Date, canBeInfinite) {
    nfDate plus;
    nfDate minus;
    dateSetPlusInfinite(&plus);
    dateSetMinusInfinite(&minus);
    EXPECT_EQ(dateCmp(&plus, &record), 1);
    EXPECT_EQ(dateCmp(&minus, &record), -1);
    nfDate moved;
    dateIncr(&plus, 1, &moved);
    EXPECT_EQ(dateCmp(&plus, &moved), 0);
}

TEST_F(Date, isWrittenInTheCurrentFormats) {
    const nfDate morning = date(2017, 7, 5, 9, 5, 3);
    char day[16];
    char time[16];
    char both[32];
    dateFmt(&morning, day, time);
    EXPECT_STREQ(day, "07/05/2017");
    EXPECT_STREQ(time, "09:05:03");
    EXPECT_STREQ(dateNfTimeToString(&morning, time), "09:05:03");
    EXPECT_EQ(iso(morning), "2017-07-05T09:05:03");

    // A short date is filled up, and too long a one left out.
    std::strcpy(date_fmt_str, "%d.%m.%y");
    setTimeFmt(3);
    EXPECT_STREQ(dateNfDateToString(&morning, both), "05.07.17   09.05.03");
    std::strcpy(date_fmt_str, "%c");
    wchar_t wideDay[16];
    wchar_t wideTime[16];
    dateFmt(&morning, wideDay, wideTime);
    EXPECT_STREQ(wideDay, L"");
    EXPECT_STREQ(wideTime, L"09.05.03");
    EXPECT_STREQ(dateNfTimeToString(&morning, wideTime), L"09.05.03");
}

TEST_F(Date, ofAFileComesInTheCallersOrder) {
    const Environment zone{{"TZ", "UTC"}};
    const psFileAttrib_t file = {0, 86400, 172800};
    char first[32];
    char second[32];
    char third[32] = "untouched";
    psGetFileTimes(&file, first, second, nullptr);
    EXPECT_STREQ(first, "01/01/1970 00:00:00");
    EXPECT_STREQ(second, "01/03/1970 00:00:00");
    EXPECT_STREQ(third, "untouched");
    psGetFileTimes(&file, nullptr, nullptr, third);
    EXPECT_STREQ(third, "01/02/1970 00:00:00");
}

TEST_F(Date, fromOutsideCanBeChecked) {
    const struct {
        dsDate_t date;
        int valid;
    } cases[] = {
        {{2016, 2, 29, 23, 59, 59}, 1}, {{2017, 2, 29, 0, 0, 0}, 0}, {{2017, 0, 1, 0, 0, 0}, 0},
        {{2017, 13, 1, 0, 0, 0}, 0},    {{1989, 1, 1, 0, 0, 0}, 0},  {{99, 1, 1, 0, 0, 0}, 1},
        {{2017, 1, 1, 24, 0, 0}, 0},    {{2017, 1, 1, 0, 60, 0}, 0}, {{2017, 1, 1, 0, 0, 60}, 0},
    };
    for (const auto& each : cases)
        EXPECT_EQ(dateValidateDsDate(&each.date), each.valid);
}

}  // namespace
