// Reads a value of a profile as a number.
#pragma once

#include <charconv>
#include <optional>

#include "library/base/zol-cstring.h"

// Empty for a text that is not all digits, with a minus sign at most, or beyond the type's range.
template <class Number>
std::optional<Number> ZOL_toDecimal(const ZOL_CString& text) {
    const char* const end = text.asConstData() + text.length();
    Number number;
    const auto [stop, error] = std::from_chars(text.asConstData(), end, number);
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}
