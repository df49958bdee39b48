// A point in time, to the second: the local calendar fields together with the seconds since the
// epoch.
#pragma once

#include <ctime>
#include <type_traits>

#include "library/base/zol-cstring.h"

class ZOL_Date;

class ZOL_Time {
public:
    // Now.
    ZOL_Time();
    // Seconds of a year that no calendar has raise ZOL_OverflowException.
    ZOL_Time(long seconds);
    // Reads a local time by a format of strptime, "%Y-%m-%d-%H.%M.%S.%Z" when it is null. A text
    // that does not match raises ZOL_IllegalAccessException.
    ZOL_Time(const char* text, const char* format);
    ZOL_Time(const ZOL_Date& date, unsigned int hours, unsigned int minutes, unsigned int seconds);
    ZOL_Time(const ZOL_Time& other) = default;
    ZOL_Time& operator=(const ZOL_Time& other) = default;
    ZOL_Time& operator=(long seconds);
    virtual ~ZOL_Time() {}

    // These move this time itself. They take every type of number, so that none is added to the
    // seconds of operator long instead, but no objects: "end - begin" only tells the seconds
    // between two times.
    template <class Number, class = std::enable_if_t<!std::is_class_v<Number>>>
    ZOL_Time& operator+(Number seconds) {
        return *this = mSeconds + static_cast<long>(seconds);
    }
    template <class Number, class = std::enable_if_t<!std::is_class_v<Number>>>
    ZOL_Time& operator-(Number seconds) {
        return *this = mSeconds - static_cast<long>(seconds);
    }

    // The steps of the above: the calendar fields from the seconds, and the seconds from the
    // fields.
    void calcCurrentStamp(long seconds);
    long calcOverallSeconds();

    long seconds() const { return mSeconds; }
    operator long() const { return mSeconds; }
    void getDate(tm& fields) const { fields = mFields; }
    // By a format of strftime, "%D %T" when it is null. A text that is empty or longer than 78
    // characters raises ZOL_IllegalAccessException.
    ZOL_CString asString(const char* format = nullptr) const;

private:
    tm mFields = {};
    long mSeconds;
};
