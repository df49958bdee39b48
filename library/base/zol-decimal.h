// Texts of a user as decimal numbers.
#pragma once

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <limits>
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

// The number at the start of the text, 0 when there is none. One that no int holds becomes the
// nearest int, so that it stays out of every range.
inline int ZOL_leadingNumber(ZOL_CString text) {
    using Limits = std::numeric_limits<int>;
    return std::clamp<long>(std::strtol(text.data(), nullptr, 10), Limits::min(), Limits::max());
}
