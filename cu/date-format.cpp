// Dates and times as people write them. The formats are those of nls/settings.h.
#include <cstdio>

#include "cu/date.h"
#include "cu/text.h"
#include "nls/settings.h"

namespace {

constexpr std::size_t TEXT_SIZE = 16;

// The length; 0 for a text that is too long.
std::size_t format(char* to, const char* how, const std::tm& time) {
    const std::size_t length = std::strftime(to, TEXT_SIZE - 1, how, &time);
    to[length] = '\0';
    return length;
}

}  // namespace

void psDateFormat(const nfDate* date, char* dateText, char* timeText) {
    // With a year of two digits the date takes the same columns as with four.
    constexpr std::size_t SHORT_DATE = 8;
    const std::tm time = dateNFDate2Tm(date);
    if (dateText) {
        const std::size_t length = format(dateText, date_fmt_str, time);
        if (length > 0 && length <= SHORT_DATE)
            StrCat(dateText, "  ");
    }
    if (timeText)
        format(timeText, time_fmt_str, time);
}

void dateFmt(const nfDate* date, char* dateText, char* timeText) {
    psDateFormat(date, dateText, timeText);
}

void dateFmt(const nfDate* date, wchar_t* dateText, wchar_t* timeText) {
    char day[TEXT_SIZE];
    char time[TEXT_SIZE];
    psDateFormat(date, day, time);
    StrCpy(dateText, day);
    StrCpy(timeText, time);
}

char* dateNfDateToString(const nfDate* date, char* out) {
    char day[TEXT_SIZE];
    char time[TEXT_SIZE];
    psDateFormat(date, day, time);
    std::sprintf(out, "%s %s", day, time);
    return out;
}

char* dateDsdateToString(const dsDate_t* date, char* out) {
    nfDate converted;
    dateDsdateToNfdate(date, &converted);
    return dateNfDateToString(&converted, out);
}

char* psDateTimeToString(std::int64_t seconds, char* out) {
    std::tm time = {};
    nfDate date;
    psLocalTime(seconds, &time);
    dateConvert(&time, &date);
    return dateNfDateToString(&date, out);
}

void psGetFileTimes(const psFileAttrib_t* file, char* first, char* second, char* third) {
    if (!file)
        return;
    if (first)
        psDateTimeToString(file->time1, first);
    if (second)
        psDateTimeToString(file->time3, second);
    if (third)
        psDateTimeToString(file->time2, third);
}

char* dateNfTimeToString(const nfDate* date, char* out) {
    std::sprintf(out, "%2.2d%c%2.2d%c%2.2d", date->hour, time_sep, date->min, time_sep, date->sec);
    return out;
}

wchar_t* dateNfTimeToString(const nfDate* date, wchar_t* out) {
    char time[TEXT_SIZE];
    return StrCpy(out, dateNfTimeToString(date, time));
}

char* dateDsdateToISO8601String(const dsDate_t* date, char* out) {
    if (date && out)
        std::sprintf(out, "%d-%02d-%02dT%02d:%02d:%02d", date->year, date->mon, date->day,
                     date->hour, date->min, date->sec);
    return out;
}
