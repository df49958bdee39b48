// When a statement of a profile applies: on some weekdays, from and to a time of the day.
//
//     DEVICE_CLASS MIRROR USE_AT SAT SUN FROM 08:00 TO 12:00
//
// Weekdays count from 0, Sunday, as in a tm. The hour and minute of FROM belong to the time, those
// of TO do not. What is not given does not restrict it.
#pragma once

#include <ctime>
#include <utility>

#include "profile/zol-profile.h"

class ZOL_UseatParameter : public ZOL_Profile {
    ZOL_SERIALIZABLE(ZOL_UseatParameter, ZOL_Profile, L"ZOL_UseatParameter", 1)

public:
    static constexpr const char* K_USE_AT = "USE_AT";
    static constexpr const char* K_FROM = "FROM";
    static constexpr const char* K_TO = "TO";
    static constexpr const char* V_WEEKDAYS[] = {"SUN", "MON", "TUE", "WED",
                                                 "THU", "FRI", "SAT", nullptr};

    // The keyword of the statement, for messages.
    explicit ZOL_UseatParameter(const ZOL_CString& keywordName);
    ZOL_UseatParameter(const ZOL_UseatParameter&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_UseatParameter)

    // 00:00 to 23:59 where nothing is given.
    void getTimeFrame(int& fromHour, int& fromMinute, int& toHour, int& toMinute);
    // Empty for every day.
    ZOL_List<int> getWeekdaysToUseAt();
    bool match(tm time);
    // Whether both may apply at one time. Time frames that only touch do overlap.
    bool overlaps(ZOL_UseatParameter& other);

protected:
    // Whether the lists share a number. An empty one stands for all numbers.
    static bool haveCommon(const ZOL_List<int>& some, const ZOL_List<int>& others);

private:
    void readTime(const char* key, int& hour, int& minute);
    // The time frame in minutes of the day.
    std::pair<long, long> getMinutes();

    ZOL_CString mKeywordName;
};
