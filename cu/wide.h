// 8-bit text in the encoding of the current locale, as wide text and back.
#pragma once

#include <cwctype>
#include <optional>
#include <string>
#include <string_view>

#pragma GCC visibility push(hidden)

// Nothing for a text that is not valid in the locale.
std::optional<std::wstring> widen(std::string_view text);
// A byte that belongs to no valid character becomes one character of its own.
std::wstring widenAnyway(std::string_view text);

// Nothing for a character that the locale cannot write.
std::optional<std::string> narrow(std::wstring_view text);
// Puts "_" in the place of such a character.
std::string narrowAnyway(std::wstring_view text);

// Fills an area with as many whole characters as fit, and ends them where a byte is left for that.
void copyNarrow(char* to, std::size_t size, const wchar_t* text);

// Maps the first n characters in place. A text that is invalid or would grow stays as it is, and
// null is left alone.
void mapCharacters(char* text, std::wint_t (*map)(std::wint_t), std::size_t n = std::wstring::npos);

#pragma GCC visibility pop
