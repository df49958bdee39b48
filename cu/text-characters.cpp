// Single characters, and lengths and widths counted in them.
#include <climits>
#include <cstring>
#include <cwchar>
#include <optional>
#include <string>

#include "cu/text.h"
#include "cu/wide.h"

namespace {

// As mbtowc, which keeps the beginning of a character for its next call, wherever that comes from.
int toWide(wchar_t* to, const char* text, std::size_t n) {
    // A fresh state for each call, so an incomplete character here cannot affect the next
    // conversion.
    std::mbstate_t state = {};
    const std::size_t length = std::mbrtowc(to, text, n, &state);
    // mbrtowc reports invalid and incomplete characters as (size_t)-1 and -2, which exceed any n
    // used here. The terminator gives 0.
    return length <= n ? static_cast<int>(length) : -1;
}

}  // namespace

int CharSize(const char* text) {
    return toWide(nullptr, text, MB_CUR_MAX);
}

int CharSize(const wchar_t*) {
    return 1;
}

char* CharAdv(const char* text) {
    if (!text || !*text)
        return nullptr;
    // Steps over one byte when the size is -1, so that a loop over an invalid text still moves on.
    const int size = CharSize(text);
    return const_cast<char*>(text) + (size > 0 ? size : 1);
}

wchar_t* CharAdv(const wchar_t* text) {
    return text && *text ? const_cast<wchar_t*>(text) + 1 : nullptr;
}

void CharConv(char* to, char c) {
    *to = c;
}

void CharConv(wchar_t* to, wchar_t c) {
    *to = c;
}

void CharConv(wchar_t* to, const char* c) {
    // Covers -1, where nothing was stored, as well as the terminator.
    if (toWide(to, c, MB_CUR_MAX) <= 0)
        *to = L'\0';
}

void CharConv(wchar_t* to, char c) {
    // With one byte to read, the lead byte of a longer character is incomplete and gives 0.
    if (toWide(to, &c, 1) <= 0)
        *to = L'\0';
}

void CharConv(char* to, wchar_t c) {
    // Writes up to MB_CUR_MAX bytes and no terminator after them, so the destination needs that
    // much room.
    if (std::wctomb(to, c) < 0)
        *to = '\0';
}

int CharWidth(const char* text) {
    wchar_t c = L'\0';
    // Invalid, empty and non-printing input all end as -1 and count as one column; a true width of
    // 0 is kept.
    const int width = toWide(&c, text, MB_CUR_MAX) > 0 ? wcwidth(c) : -1;
    return width >= 0 ? width : 1;
}

int StrWidth(const char* text, unsigned long n) {
    const std::optional<std::wstring> wide = widen(text);
    // One non-printing character makes wcswidth give -1, and the count of characters then stands
    // in for the width.
    const int width = wide ? wcswidth(wide->c_str(), n) : -1;
    return width >= 0 ? width : static_cast<int>(StrLenInChar(text));
}

int IsSBCSStr(const char* text) {
    if (!text)
        return 0;
    // An invalid byte has the size -1 and so also makes the answer 0. An empty text gives 1.
    for (; *text; ++text)
        if (CharSize(text) != 1)
            return 0;
    return 1;
}

int IsSBCSStr(const wchar_t*) {
    return 0;
}

std::size_t StrLen(const char* text) {
    return text ? std::strlen(text) : 0;
}

std::size_t StrLen(const wchar_t* text) {
    return text ? std::wcslen(text) : 0;
}

std::size_t StrLenInByte(const char* text) {
    return std::strlen(text);
}

std::size_t StrLenInByte(const wchar_t* text) {
    // Elements times their size: with a four-byte wchar_t, L"abc" gives 12.
    return std::wcslen(text) * sizeof *text;
}

std::size_t StrLenInChar(const char* text) {
    return widenAnyway(text).size();
}

std::size_t StrLenInChar(const wchar_t* text) {
    return std::wcslen(text);
}
