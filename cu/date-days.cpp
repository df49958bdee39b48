// Counting in days.
#include <algorithm>
#include <cstring>
#include <iterator>
#include <limits>

#include "cu/bytes.h"
#include "cu/date.h"

namespace {

// The days before each month and, last, in the whole year: common years, then leap years.
constexpr int sofar[2][13] = {
    {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365},
    {0, 31, 60, 91, 121, 152, 182, 213, 244, 274, 305, 335, 366},
};

const auto& daysBefore(int year) {
    const bool leap = year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
    return sofar[leap];
}

int lengthOf(int year) {
    return daysBefore(year)[12];
}

// A day counted from the start of a year; it may lie in another one.
struct YearDay {
    explicit YearDay(std::uint32_t packed) : year(packed >> 16), day(packed & 0xFFFF) {}

    int year;
    long day;
};

// A date that no record can hold becomes an infinite one.
void store(YearDay at, nfDate* out) {
    while (at.day < 1)
        at.day += lengthOf(--at.year);
    while (at.day > lengthOf(at.year))
        at.day -= lengthOf(at.year++);
    if (at.year < 0)
        return dateSetMinusInfinite(out);
    if (at.year >= 0xFFFF)
        return dateSetPlusInfinite(out);
    const auto& before = daysBefore(at.year);
    const auto month = std::lower_bound(std::begin(before), std::end(before), at.day);
    SetTwo(out->year, static_cast<std::uint16_t>(at.year));
    out->mon = static_cast<unsigned char>(month - before);
    out->day = static_cast<unsigned char>(at.day - month[-1]);
}

}  // namespace

std::uint32_t makeday(const nfDate* date) {
    if (date->mon < 1 || date->mon > 12)
        return 0;
    const int year = GetTwo(date->year);
    return static_cast<std::uint32_t>(year << 16 | (daysBefore(year)[date->mon - 1] + date->day));
}

nfDate* makedate(std::uint32_t packedDay, nfDate* out) {
    store(YearDay(packedDay), out);
    return out;
}

std::uint16_t dateSub(const nfDate* first, const nfDate* second) {
    const YearDay to(makeday(first));
    const YearDay from(makeday(second));
    long days = to.day - from.day;
    for (int year = from.year; year < to.year; ++year)
        days += lengthOf(year);
    constexpr long LONGEST = std::numeric_limits<std::uint16_t>::max();
    return to.year < from.year ? 0 : static_cast<std::uint16_t>(std::clamp(days, 0L, LONGEST));
}

void dateIncr(const nfDate* date, int days, nfDate* out) {
    *out = *date;
    const std::uint32_t packed = makeday(date);
    if (packed == 0)  // an infinite date
        return;
    YearDay at(packed);
    at.day += days;
    store(at, out);
}

int dateCmp(const nfDate* first, const nfDate* second) {
    const int order = std::memcmp(first, second, sizeof *first);
    return (order > 0) - (order < 0);
}
