#include "cu/date.h"

#include "cu/bytes.h"
#include "nls/settings.h"

std::tm* psLocalTime(std::int64_t seconds, std::tm* out) {
    const std::time_t time = seconds;
    return localtime_r(&time, out);
}

void dateConvert(const std::tm* from, nfDate* to) {
    if (!from || !to)
        return;
    SetTwo(to->year, static_cast<std::uint16_t>(from->tm_year + 1900));
    to->mon = static_cast<unsigned char>(from->tm_mon + 1);
    to->day = static_cast<unsigned char>(from->tm_mday);
    to->hour = static_cast<unsigned char>(from->tm_hour);
    to->min = static_cast<unsigned char>(from->tm_min);
    to->sec = static_cast<unsigned char>(from->tm_sec);
}

std::tm dateNFDate2Tm(const nfDate* date) {
    std::tm time = {};
    time.tm_sec = date->sec;
    time.tm_min = date->min;
    time.tm_hour = date->hour;
    time.tm_mday = date->day;
    time.tm_mon = date->mon - 1;
    time.tm_year = GetTwo(date->year) - 1900;
    time.tm_isdst = 1;
    return time;
}

void dateLocal(nfDate* now) {
    constexpr std::int64_t FALLBACK = 172800;
    std::tm time = {};
    if (!psLocalTime(std::time(nullptr), &time))
        psLocalTime(FALLBACK, &time);
    dateConvert(&time, now);
}

void psDateFormat(const nfDate* date, char* dateText, char* timeText) {
    const std::tm time = dateNFDate2Tm(date);
    const auto format = [&time](char* to, const char* how) {
        const std::size_t length = std::strftime(to, 15, how, &time);
        to[length] = '\0';
        return length;
    };
    if (dateText) {
        const std::size_t length = format(dateText, date_fmt_str);
        if (length > 0 && length <= 8) {
            dateText[length] = dateText[length + 1] = ' ';
            dateText[length + 2] = '\0';
        }
    }
    if (timeText)
        format(timeText, time_fmt_str);
}

void dateFmt(const nfDate* date, char* dateText, char* timeText) {
    psDateFormat(date, dateText, timeText);
}
