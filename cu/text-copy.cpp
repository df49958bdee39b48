// Copying, appending and duplicating texts.
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <optional>
#include <string>
#include <string_view>

#include "cu/format.h"
#include "cu/text.h"
#include "cu/wide.h"

namespace {

// Where the conversions into areas of unknown size stop.
constexpr std::size_t LONGEST_COPY = 8447;
// Counted in elements, which are bytes for 8-bit text.
constexpr std::size_t LONGEST_REPLACED = 4351;

template <typename Char>
using View = std::basic_string_view<Char>;

template <typename Char>
void move(Char* to, const Char* from, std::size_t n) {
    std::memmove(to, from, n * sizeof(Char));
}

template <typename Char>
Char* copy(Char* to, const Char* from) {
    if (!to || !from)
        return nullptr;
    // One element more than the length takes the terminator along.
    move(to, from, StrLen(from) + 1);
    return to;
}

template <typename Char>
Char* copyFilled(Char* to, const Char* from, std::size_t n) {
    if (!to || !from)
        return nullptr;
    // The length is found before anything is written, so overlapping areas do no harm, and at most
    // n elements of the source are read. With n = 5, "ab" becomes a, b and three NULs; with n = 3,
    // "abcdef" becomes abc without a terminator.
    std::size_t length = 0;
    while (length < n && from[length])
        ++length;
    move(to, from, length);
    std::fill(to + length, to + n, Char());
    return to;
}

template <typename Char>
Char* append(Char* to, View<Char> text) {
    Char* const end = to + StrLen(to);
    // copy returns the number of elements copied, which is where the terminator belongs. The
    // destination must have room for both texts and that terminator.
    end[text.copy(end, text.size())] = Char();
    return to;
}

// A new heap text of two parts; null when there is no memory.
template <typename Char>
Char* join(View<Char> first, View<Char> second) {
    // Comes from malloc because callers release the result with free.
    auto* const text =
        static_cast<Char*>(std::malloc((first.size() + second.size() + 1) * sizeof(Char)));
    if (text) {
        first.copy(text, first.size());
        second.copy(text + first.size(), second.size());
        text[first.size() + second.size()] = Char();
    }
    return text;
}

template <typename Char>
Char* extend(Char* first, const Char* second) {
    if (!first || !second)
        return nullptr;
    // The first text is released only after its contents are joined, and kept when there is no
    // memory, so the caller still owns it after a null result.
    Char* const text = join<Char>(first, second);
    if (text)
        std::free(first);
    return text;
}

template <typename Char, typename Other>
Char* extendConverted(Char* first, const Other* second,
                      std::optional<std::basic_string<Char>> (*convert)(View<Other>)) {
    Char* text = nullptr;
    // A null argument, a failed conversion and a lack of memory all leave the result null.
    if (first && second)
        if (const auto converted = convert(second))
            text = join<Char>(first, *converted);
    // Runs on every path, unlike in extend: after this call the caller must not use or free its
    // first text again.
    std::free(first);
    return text;
}

template <typename Char>
Char* duplicate(const Char* text) {
    return text ? join<Char>(text, {}) : nullptr;
}

template <typename Char>
void replace(Char* text, Char from, Char to) {
    if (!text)
        return;
    // At this length nothing is replaced. A text of exactly 4351 elements stays as it was, and a
    // longer one loses its tail.
    if (StrLen(text) >= LONGEST_REPLACED) {
        text[LONGEST_REPLACED] = Char();
        return;
    }
    // CharAdv moves by whole characters and gives null at the terminator, which ends the loop. The
    // check of the size keeps the first byte of a multibyte character from being replaced.
    for (Char* at = text; at; at = CharAdv(at))
        if (*at == from && CharSize(at) == 1)
            *at = to;
}

}  // namespace

char* StrCpy(char* to, const char* from) {
    return copy(to, from);
}

wchar_t* StrCpy(wchar_t* to, const wchar_t* from) {
    return copy(to, from);
}

char* StrCpy(char* to, const wchar_t* from) {
    return StrnCpy(to, from, LONGEST_COPY);
}

wchar_t* StrCpy(wchar_t* to, const char* from) {
    if (!to || !from)
        return nullptr;
    // At most 8447 elements are copied and the terminator follows them, so the destination may
    // need 8448.
    if (const std::optional<std::wstring> wide = widen(from)) {
        to[wide->copy(to, LONGEST_COPY)] = L'\0';
    } else {
        constexpr std::wstring_view INVALID = L"Conversion error - invalid source!";
        // The message is cut to the byte length of the source, so it fits a destination that has
        // one element for each source byte and a terminator. A source of 5 bytes gives "Conve".
        to[INVALID.copy(to, std::strlen(from))] = L'\0';
    }
    return to;
}

char* StrnCpy(char* to, const char* from, std::size_t n) {
    return copyFilled(to, from, n);
}

wchar_t* StrnCpy(wchar_t* to, const wchar_t* from, std::size_t n) {
    return copyFilled(to, from, n);
}

char* StrnCpy(char* to, const wchar_t* from, std::size_t n) {
    if (!to || !from)
        return nullptr;
    copyNarrow(to, n, from);
    return to;
}

wchar_t* StrnCpy(wchar_t* to, const char* from, std::size_t n) {
    // Null must be caught before the conversion; a null destination is left to copyFilled. The
    // count n is in wide elements of the result.
    return from ? copyFilled(to, widenAnyway(from).c_str(), n) : nullptr;
}

char* StrCat(char* to, const char* from) {
    return append<char>(to, from);
}

wchar_t* StrCat(wchar_t* to, const wchar_t* from) {
    return append<wchar_t>(to, from);
}

char* StrCat(char* to, const wchar_t* from) {
    // A text that cannot be converted adds nothing, and the destination keeps its contents.
    return append<char>(to, narrow(from).value_or(""));
}

wchar_t* StrCat(wchar_t* to, const char* from) {
    return append<wchar_t>(to, widenAnyway(from));
}

char* StrnCat(char* to, const char* from, std::size_t n) {
    // strnlen reads no more than n bytes, so the source needs no terminator within them. The
    // result always gets one, which takes a byte beyond the n.
    return append<char>(to, {from, strnlen(from, n)});
}

wchar_t* StrnCat(wchar_t* to, const wchar_t* from, std::size_t n) {
    return append<wchar_t>(to, {from, wcsnlen(from, n)});
}

char* StrnCat(char* to, const wchar_t* from, std::size_t n) {
    return append<char>(to, narrow(from).value_or("").substr(0, n));
}

wchar_t* StrnCat(wchar_t* to, const char* from, std::size_t n) {
    return append<wchar_t>(to, widenAnyway(from).substr(0, n));
}

char* StrApp(char* first, const char* second) {
    return extend(first, second);
}

wchar_t* StrApp(wchar_t* first, const wchar_t* second) {
    return extend(first, second);
}

char* StrApp(char* first, const wchar_t* second) {
    return extendConverted(first, second, narrow);
}

wchar_t* StrApp(wchar_t* first, const char* second) {
    return extendConverted(first, second, widen);
}

char* StrDup(const char* text) {
    return duplicate(text);
}

wchar_t* StrDup(const wchar_t* text) {
    return duplicate(text);
}

char* StrDup(char*, const char* text) {
    return duplicate(text);
}

wchar_t* StrDup(wchar_t*, const wchar_t* text) {
    return duplicate(text);
}

char* StrDup(char*, const wchar_t* text) {
    // The converted temporary lives until duplicate has copied it to the heap.
    return text ? duplicate(narrowAnyway(text).c_str()) : nullptr;
}

wchar_t* StrDup(wchar_t*, const char* text) {
    return text ? duplicate(widenAnyway(text).c_str()) : nullptr;
}

std::string takeText(char* text) {
    // The copy must be made before the heap text is released.
    const std::string taken = text ? text : "";
    std::free(text);
    return taken;
}

void MemMove(char* to, const char* from, std::size_t n) {
    move(to, from, n);
}

void MemMove(wchar_t* to, const wchar_t* from, std::size_t n) {
    move(to, from, n);
}

void hex2String(const unsigned char* bytes, char* to, std::size_t n) {
    // The first terminator serves n = 0; after that each sprintf writes its own, and the next pair
    // of digits overwrites it. The bytes 0A and FF give "0AFF", so the room needed is 2 * n + 1.
    for (*to = '\0'; n > 0; --n)
        to += std::sprintf(to, "%02X", *bytes++);
}

void hex2String(const unsigned char* bytes, wchar_t* to, std::size_t n) {
    // The string's own terminator takes the last NUL of sprintf, and the copy of size() + 1
    // elements carries it over.
    std::string text(2 * n, '\0');
    hex2String(bytes, text.data(), n);
    std::copy_n(text.c_str(), text.size() + 1, to);
}

void ReplaceChar(char* text, char from, char to) {
    replace(text, from, to);
}

void ReplaceChar(wchar_t* text, wchar_t from, wchar_t to) {
    replace(text, from, to);
}
