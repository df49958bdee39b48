// The clock and the forms in which a date is kept.
#include "cu/date.h"

#include <chrono>
#include <cstdlib>
#include <string>
#include <string_view>

#include "cu/bytes.h"

namespace {

// Stands in for a time that the system cannot convert.
constexpr std::time_t FALLBACK = 172800;

void dateOf(std::int64_t seconds, nfDate* out) {
    std::tm time = {};
    if (!psLocalTime(seconds, &time))
        psLocalTime(FALLBACK, &time);
    dateConvert(&time, out);
}

}  // namespace

void psGetTimeOfDay(std::int64_t* seconds, std::int64_t* microseconds) {
    using namespace std::chrono;
    const auto now = system_clock::now().time_since_epoch();
    *seconds = duration_cast<std::chrono::seconds>(now).count();
    *microseconds = duration_cast<std::chrono::microseconds>(now).count() % std::micro::den;
}

std::tm* psLocalTime(std::int64_t seconds, std::tm* out) {
    const std::time_t time = seconds;
    return localtime_r(&time, out);
}

void GetTimeOfDay(nfDate* now, std::int64_t* microseconds) {
    std::int64_t seconds;
    psGetTimeOfDay(&seconds, microseconds);
    dateOf(seconds, now);
}

void dateLocal(nfDate* now) {
    dateOf(std::time(nullptr), now);
}

void dateGmt(nfDate* now) {
    const std::time_t seconds = std::time(nullptr);
    std::tm time = {};
    if (!gmtime_r(&seconds, &time))
        gmtime_r(&FALLBACK, &time);
    dateConvert(&time, now);
}

void dateGmt(dsDate_t* now) {
    nfDate date;
    dateGmt(&date);
    dateNfdateToDsdate(&date, now);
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

void dateConvert(const char* digits, nfDate* to) {
    std::string_view rest = digits;
    const auto next = [&rest](std::size_t length) {
        const std::string number(rest.substr(0, length));
        rest.remove_prefix(number.size());
        return std::atoi(number.c_str());
    };
    SetTwo(to->year, static_cast<std::uint16_t>(next(4)));
    for (unsigned char* const field : {&to->mon, &to->day, &to->hour, &to->min, &to->sec})
        *field = static_cast<unsigned char>(next(2));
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

void dateNfdateToDsdate(const nfDate* from, dsDate_t* to) {
    *to = {GetTwo(from->year), from->mon, from->day, from->hour, from->min, from->sec};
}

void dateDsdateToNfdate(const dsDate_t* from, nfDate* to) {
    *to = {{}, from->mon, from->day, from->hour, from->min, from->sec};
    SetTwo(to->year, from->year);
}

void dateSetPlusInfinite(nfDate* date) {
    *date = {{0xFF, 0xFF}, 0, 0, 0, 0, 0};
}

void dateSetMinusInfinite(nfDate* date) {
    *date = {};
}
