#include "library/base/zol-date.h"

#include <cstdlib>
#include <cstring>

#include "library/base/zol-exception.h"
#include "library/base/zol-time.h"

ZOL_Date::ZOL_Date() : ZOL_Date(ZOL_Time()) {}

ZOL_Date::ZOL_Date(const ZOL_Time& time) {
    time.getDate(mFields);
}

ZOL_Date::ZOL_Date(unsigned int dayOfMonth, unsigned int month, unsigned int year) {
    mFields.tm_mday = static_cast<int>(dayOfMonth);
    mFields.tm_mon = static_cast<int>(month) - 1;
    mFields.tm_year = static_cast<int>(year) - YEAR_OFFSET;
    mFields.tm_isdst = -1;
}

ZOL_Date::ZOL_Date(ZOL_CString text) {
    static const char* const MONTHS[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                         "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    const char* rest = nullptr;
    int month = 0;
    for (; month < 12 && !rest; ++month)
        rest = std::strstr(text.data(), MONTHS[month]);
    if (!rest)
        throw ZOL_Exception("zol-date", 142, ZOL_Exception::LOG_MESSAGE_ONLY,
                            ZOL_Exception::TRACE_ALL);
    mFields.tm_mon = month - 1;

    // The build date pads a one-digit day with a second blank.
    rest += std::strlen(MONTHS[0]);
    rest += std::strspn(rest, " ");
    mFields.tm_mday = std::atoi(rest);
    rest += std::strcspn(rest, " ");
    mFields.tm_year = std::atoi(rest) - YEAR_OFFSET;
    mFields.tm_isdst = -1;
}
