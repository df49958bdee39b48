// The body of a catalogue message, taken apart and checked.
//
// A body is either a plain printf text whose conversions take the caller's arguments in their order
// (first byte 1), or an ordered one (first byte 0) in which a translation has moved the inserts:
//
//     0, four bytes without meaning here, number of inserts,
//     for each argument of the caller the position that it fills,
//     for each position: number of "*" arguments, value type, conversion text and NUL,
//     the texts around the inserts, separated by NUL
//
// Catalogues are files, and their conversions decide which arguments are read. So a body counts as
// corrupted unless every part lies inside it and every conversion fits its type; "%n" never does.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

enum nlsValue_t : unsigned char {
    NLS_POINTER = 0,  // an 8-bit or wide string, or any pointer for "%p"
    NLS_INT = 1,
    NLS_INT64 = 2,
    NLS_DOUBLE = 3,
};

struct nlsConversion {
    std::string text;  // from "%" to the letter
    char letter = 0;
    nlsValue_t type = NLS_POINTER;
    bool wide = false;  // a wide string or character
    bool starWidth = false;
    bool starPrecision = false;

    // Reads the conversion at the start of a text; false when there is none that may be used.
    bool read(std::string_view from);
    int stars() const { return starWidth + starPrecision; }
};

struct nlsBody {
    enum Kind { EMPTY, PLAIN, ORDERED, CORRUPTED };

    nlsBody() = default;
    explicit nlsBody(std::string_view text);

    Kind kind = EMPTY;
    // By their position in the text.
    std::vector<nlsConversion> inserts;
    // The position that each argument fills.
    std::vector<std::size_t> order;
    // What stands before, between and behind the inserts: one more than there are inserts, and none
    // in an empty body.
    std::vector<std::string> segments;

private:
    bool readPlain(std::string_view text);
    bool readOrdered(std::string_view text);
};
