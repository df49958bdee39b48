#include "profile/zol-useatparameter.h"

#include <cstdio>
#include <utility>

#include "library/base/zol-decimal.h"
#include "library/base/zol-exception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/system/zol-system.h"

namespace {

using Schedule = ZOL_UseatParameter;

int toWeekday(const ZOL_CString& word) {
    if (ZOL_System::isDecimal(word))
        return ZOL_toDecimal<int>(word).value_or(-1);
    const int weekday = Schedule::findWord(Schedule::V_WEEKDAYS, word);
    if (weekday < 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8368, "HVT8368E", Schedule::K_USE_AT) +
                            Schedule::describeAllowed(Schedule::V_WEEKDAYS));
    return weekday;
}

}  // namespace

ZOL_PROTOTYPE(ZOL_UseatParameter, "");

ZOL_UseatParameter::ZOL_UseatParameter(const ZOL_CString& keywordName)
    : ZOL_Profile(VALIDATE_KEYWORDS, ""), mKeywordName(keywordName) {}

void ZOL_UseatParameter::writeFields(ZOL_Serialization&, unsigned int) const {}
void ZOL_UseatParameter::readFields(ZOL_Serialization&, unsigned int) {}

void ZOL_UseatParameter::readTime(const char* key, int& hour, int& minute) {
    if (!hasProperty(key))
        return;
    // Nine digits fit into any int.
    char rest;
    if (std::sscanf(getSingleProperty(key, false).data(), "%9d:%9d%c", &hour, &minute, &rest) != 2)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8398, "HVT8398E", mKeywordName.data(), key));
}

void ZOL_UseatParameter::getTimeFrame(int& fromHour, int& fromMinute, int& toHour, int& toMinute) {
    fromHour = fromMinute = 0;
    toHour = 23;
    toMinute = 59;
    readTime(K_FROM, fromHour, fromMinute);
    readTime(K_TO, toHour, toMinute);
}

ZOL_List<int> ZOL_UseatParameter::getWeekdaysToUseAt() {
    ZOL_List<int> weekdays;
    if (!hasProperty(K_USE_AT))
        return weekdays;
    for (ValueIterator word = peekProperties(K_USE_AT, false); word();) {
        const int weekday = toWeekday(word.peek());
        if (weekday < 0 || weekday > 6)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8366, "HVT8366E", K_USE_AT));
        weekdays.append(weekday);
    }
    if (weekdays.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8309, "HVT8309E", K_USE_AT));
    return weekdays;
}

// Reads all values, so that a wrong one is reported on every day.
bool ZOL_UseatParameter::match(tm time) {
    const ZOL_List<int> weekdays = getWeekdaysToUseAt();
    int fromHour, fromMinute, toHour, toMinute;
    getTimeFrame(fromHour, fromMinute, toHour, toMinute);
    const std::pair now(time.tm_hour, time.tm_min);
    return (weekdays.isEmpty() || weekdays.contains(time.tm_wday)) &&
           now >= std::pair(fromHour, fromMinute) &&
           (!hasProperty(K_TO) || now < std::pair(toHour, toMinute));
}

bool ZOL_UseatParameter::overlaps(ZOL_UseatParameter& other) {
    if (!haveCommon(getWeekdaysToUseAt(), other.getWeekdaysToUseAt()))
        return false;
    const auto [from, to] = getMinutes();
    const auto [otherFrom, otherTo] = other.getMinutes();
    return from <= otherTo && otherFrom <= to;
}

std::pair<long, long> ZOL_UseatParameter::getMinutes() {
    int fromHour, fromMinute, toHour, toMinute;
    getTimeFrame(fromHour, fromMinute, toHour, toMinute);
    return {60L * fromHour + fromMinute, 60L * toHour + toMinute};
}

bool ZOL_UseatParameter::haveCommon(const ZOL_List<int>& some, const ZOL_List<int>& others) {
    if (some.isEmpty() || others.isEmpty())
        return true;
    for (ZOL_UnsafeCollectionIterator<int> number(some); number();)
        if (others.contains(number.peek()))
            return true;
    return false;
}
