// Reading dates and times in the user's formats.
#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <string>

#include "cu/bytes.h"
#include "cu/date.h"
#include "cu/text.h"
#include "nls/settings.h"

namespace {

constexpr int BAD_FORMAT = 1;
constexpr int BAD_TEXT = 2;

// The conversion letters of a format in their order, without the modifiers E and O.
std::string lettersOf(const char* format) {
    std::string letters;
    while ((format = std::strchr(format, '%')) && format[1]) {
        ++format;
        if (*format == 'E' || *format == 'O')
            ++format;
        letters += *format;
    }
    return letters;
}

// Up to three numbers with a separator between them.
struct Numbers {
    Numbers(const char* text, char separator) : rest(text) {
        const char* next = text;
        while (read(next) && count < 3 && *rest && *rest == separator)
            next = rest + 1;
    }

    // The number at a field's place in the format; the first for a field that the format lacks.
    int at(std::size_t place) const { return values[place < values.size() ? place : 0]; }

    std::size_t count = 0;
    const char* rest;  // the text behind the last number

private:
    bool read(const char* from) {
        char* end;
        const long value = std::strtol(from, &end, 10);
        if (end == from || value < 0 || value > INT_MAX)
            return false;
        values[count++] = static_cast<int>(value);
        rest = end;
        return true;
    }

    std::array<int, 3> values = {};
};

// Also for a year of two digits.
bool isDay(int& year, int month, int day) {
    constexpr int FIRST_YEAR = 1990;
    if (year < 100)
        year += year < FIRST_YEAR % 100 ? 2000 : 1900;
    if (year < FIRST_YEAR || year >= 0xFFFF || month < 1 || month > 12 || day < 1 || day > 31)
        return false;
    nfDate date = {{}, static_cast<unsigned char>(month), static_cast<unsigned char>(day), 0, 0, 0};
    SetTwo(date.year, static_cast<std::uint16_t>(year));
    // The 31st of a shorter month lies in the next.
    makedate(makeday(&date), &date);
    return date.mon == month;
}

bool isTime(int hour, int minute, int second) {
    return hour < 24 && minute < 60 && second < 60;
}

// AM or PM behind the numbers of a time, or whatever stands there.
std::string designatorBehind(const Numbers& numbers) {
    constexpr char BLANKS[] = " \t\n\v\f\r";
    const char* const rest = numbers.rest;
    if (numbers.count < 3)
        return *rest && *rest == time_sep ? rest + 1 : rest;
    const char* const begin = rest + std::strspn(rest, BLANKS);
    return {begin, std::strcspn(begin, BLANKS)};
}

// Turns an hour of the 12-hour clock into one of the day.
bool toHourOfDay(int& hour, const std::string& designator) {
    const bool afternoon = StriCmp(designator.c_str(), pm_str) == 0;
    if (hour < 1 || hour > 12 || (!afternoon && StriCmp(designator.c_str(), am_str) != 0))
        return false;
    hour = hour % 12 + (afternoon ? 12 : 0);
    return true;
}

}  // namespace

int strpDate(const char* text, const char* format, nfDate* out) {
    const std::string letters = lettersOf(format);
    const Numbers numbers(text, date_sep);
    int year = numbers.at(letters.find_first_of("Yy"));
    const int month = numbers.at(letters.find('m'));
    const int day = numbers.at(letters.find('d'));
    if (numbers.count < 3 || !isDay(year, month, day))
        return BAD_TEXT;
    SetTwo(out->year, static_cast<std::uint16_t>(year));
    out->mon = static_cast<unsigned char>(month);
    out->day = static_cast<unsigned char>(day);
    return 0;
}

int strpTime(const char* text, const char* format, nfDate* out) {
    std::string letters = lettersOf(format);
    const bool twelveHours = letters.find('I') != std::string::npos;
    const std::size_t designatorAt = letters.find('p');
    if (twelveHours != (designatorAt != std::string::npos))
        return BAD_FORMAT;
    if (twelveHours)
        letters.erase(designatorAt, 1);

    // Seconds can be left out, and minutes with them.
    const std::size_t hourAt = letters.find(twelveHours ? 'I' : 'H');
    const std::size_t minuteAt = letters.find('M');
    const Numbers numbers(text, time_sep);
    if (numbers.count < 3 &&
        (hourAt >= numbers.count || (numbers.count == 2 && minuteAt >= numbers.count)))
        return BAD_TEXT;
    int hour = numbers.at(hourAt);
    const int minute = numbers.at(minuteAt);
    const int second = numbers.at(letters.find('S'));

    const std::string designator = designatorBehind(numbers);
    if (designator.empty() == twelveHours || (twelveHours && !toHourOfDay(hour, designator)) ||
        !isTime(hour, minute, second))
        return BAD_TEXT;
    out->hour = static_cast<unsigned char>(hour);
    out->min = static_cast<unsigned char>(minute);
    out->sec = static_cast<unsigned char>(second);
    return 0;
}

int dateParse(const char* text, nfDate* out) {
    if (*text != '+')
        return strpDate(text, date_fmt_str, out);
    nfDate today;
    dateLocal(&today);
    const long days = std::strtol(text + 1, nullptr, 10);
    dateIncr(&today, static_cast<int>(std::clamp<long>(days, INT_MIN, INT_MAX)), out);
    return 0;
}

int timeParse(const char* text, nfDate* out) {
    return strpTime(text, time_fmt_str, out);
}

int dateValidateDsDate(const dsDate_t* date) {
    int year = date->year;
    return isDay(year, date->mon, date->day) && isTime(date->hour, date->min, date->sec);
}
