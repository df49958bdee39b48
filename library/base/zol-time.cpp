#include "library/base/zol-time.h"

#include "library/base/zol-date.h"
#include "library/base/zol-exceptionfamily.h"

namespace {

// The user sees source and line in the messages of this class: they stay the same when this file
// changes.
constexpr char SOURCE[] = "zol-time";

}  // namespace

ZOL_Time::ZOL_Time() : ZOL_Time(std::time(nullptr)) {}

ZOL_Time::ZOL_Time(long seconds) {
    calcCurrentStamp(seconds);
}

ZOL_Time::ZOL_Time(const char* text, const char* format) {
    mFields.tm_isdst = -1;
    if (!strptime(text, format ? format : "%Y-%m-%d-%H.%M.%S.%Z", &mFields))
        throw ZOL_IllegalAccessException(SOURCE, format ? 74 : 67);
    calcOverallSeconds();
}

ZOL_Time::ZOL_Time(const ZOL_Date& date, unsigned int hours, unsigned int minutes,
                   unsigned int seconds) {
    date.getDate(mFields);
    mFields.tm_hour = static_cast<int>(hours);
    mFields.tm_min = static_cast<int>(minutes);
    mFields.tm_sec = static_cast<int>(seconds);
    // The clock may change between the date's own time and this one.
    mFields.tm_isdst = -1;
    calcOverallSeconds();
}

ZOL_Time& ZOL_Time::operator=(long seconds) {
    calcCurrentStamp(seconds);
    return *this;
}

void ZOL_Time::calcCurrentStamp(long seconds) {
    tm fields;
    if (!localtime_r(&seconds, &fields))
        throw ZOL_OverflowException(SOURCE, __LINE__);
    mFields = fields;
    mSeconds = seconds;
}

long ZOL_Time::calcOverallSeconds() {
    return mSeconds = std::mktime(&mFields);
}

ZOL_CString ZOL_Time::asString(const char* format) const {
    char text[79];
    const unsigned long length =
        std::strftime(text, sizeof(text), format ? format : "%D %T", &mFields);
    if (length == 0)
        throw ZOL_IllegalAccessException(SOURCE, format ? 145 : 138);
    return ZOL_CString(text, length);
}
