// The number, date and time formats of nls/settings.h.
#include <langinfo.h>

#include <cstring>
#include <string>
#include <string_view>

#include "cu/text.h"
#include "nls/settings.h"

int number_fmt = 0;
int date_fmt = 0;
int time_fmt = 0;
wchar_t thousand_sep = L',';
char decimal_sep = '.';
char subsecond_sep = '.';
char date_fmt_str[12] = "%m/%d/%Y";
char time_fmt_str[12] = "%H:%M:%S";
char date_sep = 0;
char time_sep = 0;
char am_str[6] = "";
char pm_str[6] = "";

namespace {

struct Separators {
    char thousands;
    char decimal;
};

// By number format, from 1. Format 2 has the comma in both places.
constexpr Separators NUMBER_FORMATS[] = {{',', '.'}, {',', ','}, {' ', ','},
                                         {' ', '.'}, {'.', ','}, {'\'', ','}};
// By date and time format, from 1.
constexpr const char* DATE_FORMATS[] = {"%m/%d/%Y", "%d-%m-%Y", "%Y-%m-%d", "%d.%m.%Y",
                                        "%Y.%m.%d", "%Y/%m/%d", "%d/%m/%Y"};
constexpr const char* TIME_FORMATS[] = {"%H:%M:%S", "%H,%M,%S", "%H.%M.%S", "%I:%M:%S%p",
                                        "%p%I:%M:%S"};

template <typename Row, std::size_t N>
const Row* chosenFrom(const Row (&table)[N], int choice) {
    return choice >= 1 && static_cast<std::size_t>(choice) <= N ? &table[choice - 1] : nullptr;
}

template <std::size_t N>
void store(char (&setting)[N], std::string_view text) {
    setting[text.copy(setting, N - 1)] = '\0';
}

void useLocaleSeparators() {
    CharConv(&thousand_sep, nl_langinfo(THOUSEP));
    if (!thousand_sep)
        thousand_sep = L',';
    const char decimal = *nl_langinfo(RADIXCHAR);
    decimal_sep = decimal ? decimal : '.';
}

// Reads the conversions of a locale's format one after the other. Each must be followed by a
// single-byte character or by the end; the first of these characters is the separator.
class FormatReader {
public:
    FormatReader(const char* format, const char* modifiers)
        : valid(std::strlen(format) < sizeof date_fmt_str), rest(format), modifiers(modifiers) {}

    // The next conversion's letter when it is one of the given, else 0.
    char next(const char* letters) {
        if (!valid || rest[0] != '%')
            return 0;
        const char* letter = rest + 1;
        if (*letter && std::strchr(modifiers, *letter))
            ++letter;
        if (!*letter || !std::strchr(letters, *letter))
            return 0;
        rest = letter + 1;
        if (*rest) {
            valid = CharSize(rest) == 1;
            separator = separator ? separator : *rest;
            ++rest;
        }
        ++count;
        return *letter;
    }

    // Notes a field; a second time makes the format invalid.
    bool once(char field) {
        valid = valid && !seen(field);
        fields += field;
        return valid;
    }
    bool seen(char field) const { return fields.find(field) != std::string::npos; }

    int accept(bool complete, char* out) const {
        const bool accepted = valid && complete;
        *out = accepted ? separator : '\0';
        return accepted;
    }

    bool valid;
    int count = 0;

private:
    const char* rest;
    const char* const modifiers;
    char separator = 0;
    std::string fields;
};

}  // namespace

void setNumberFmt() {
    if (const Separators* chosen = chosenFrom(NUMBER_FORMATS, number_fmt)) {
        thousand_sep = chosen->thousands;
        decimal_sep = chosen->decimal;
    } else {
        useLocaleSeparators();
    }
    subsecond_sep = decimal_sep;
}

int validateDateFmtStr(const char* format, char* separator) {
    FormatReader reader(format, "EO");
    while (reader.count < 3) {
        const char letter = reader.next("mdyY");
        if (!letter || !reader.once(letter == 'y' ? 'Y' : letter))
            break;
    }
    return reader.accept(reader.count == 3, separator);
}

void setDateFmt() {
    char separator = 0;
    if (const char* const* chosen = chosenFrom(DATE_FORMATS, date_fmt)) {
        store(date_fmt_str, *chosen);
    } else if (date_fmt == 0) {
        const char* const own = nl_langinfo(D_FMT);
        store(date_fmt_str, validateDateFmtStr(own, &separator) ? own : DATE_FORMATS[0]);
    }
    date_sep = separator ? separator : date_fmt_str[2];
}

int validateTimeFmtStr(const char* format, char* separator) {
    FormatReader reader(format, "O");
    bool designator = false;
    while (const char letter = reader.next("HIMSp")) {
        // The hour is told once, in one of its two ways; AM or PM comes last and only with "I".
        if (!reader.once(letter == 'I' ? 'H' : letter))
            break;
        if (letter == 'I')
            reader.once('I');
        if (letter == 'p') {
            designator = true;
            reader.valid = reader.valid && reader.count == 4 && reader.seen('I');
        }
    }
    return reader.accept(reader.count == (designator ? 4 : 3), separator);
}

void setTimeFmt() {
    char separator = 0;
    store(am_str, "");
    store(pm_str, "");
    if (const char* const* chosen = chosenFrom(TIME_FORMATS, time_fmt)) {
        store(time_fmt_str, *chosen);
        if (time_fmt >= 4) {
            store(am_str, "AM");
            store(pm_str, "PM");
        }
    } else if (time_fmt == 0) {
        const char* const own = nl_langinfo(T_FMT);
        if (validateTimeFmtStr(own, &separator)) {
            store(time_fmt_str, own);
            store(am_str, nl_langinfo(AM_STR));
            store(pm_str, nl_langinfo(PM_STR));
        } else {
            store(time_fmt_str, TIME_FORMATS[0]);
        }
    }
    time_sep = separator ? separator : time_fmt_str[time_fmt == 5 ? 4 : 2];
}

void setNumberFmt(int choice) {
    number_fmt = choice;
    setNumberFmt();
}

void setDateFmt(int choice) {
    date_fmt = choice;
    setDateFmt();
}

void setTimeFmt(int choice) {
    time_fmt = choice;
    setTimeFmt();
}
