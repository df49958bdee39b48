// Upper and lower case, and the classes of characters.
#include <cctype>
#include <cstddef>
#include <cwctype>

#include "cu/text.h"
#include "cu/wide.h"

namespace {

// Changes and tests the case of characters and sorts them into classes, for 8-bit and wide text
// side by side. The public functions are thin: they choose a mapping and hand it to a shared loop
// that shifts the 26 ASCII letters, maps characters up to the end or a count, or looks for a
// character that the mapping would change. Apart from the ASCII shifts and IsDigit(char), results
// follow the current locale.
constexpr int TO_UPPER = 'A' - 'a';

// The first letter and the distance belong together: 'a' goes with -32, 'A' with 32. So 'c' (99)
// becomes 99 - 32 = 67, which is 'C'; whatever lies outside the 26 letters stays.
template <typename Char>
void shiftLetters(Char* text, Char first, int distance) {
    for (; text && *text; ++text)
        if (*text >= first && *text < first + 26)
            *text = static_cast<Char>(*text + distance);
}

// Null, an empty text and characters without case count as unchanged, so "A1-" passes as upper
// case and "1-" as both upper and lower.
template <typename Char>
int isUnchangedBy(Char (*map)(Char), const Char* text) {
    for (; text && *text; ++text)
        if (map(*text) != *text)
            return 0;
    return 1;
}

// Stops at the terminator or after n elements, whichever comes first.
void mapCharacters(wchar_t (*map)(wchar_t), wchar_t* text, std::size_t n) {
    for (; text && *text && n > 0; ++text, --n)
        *text = map(*text);
}

// The largest size_t, so that the terminator alone ends the loop.
constexpr auto ALL = static_cast<std::size_t>(-1);

}  // namespace

void StrUpper7Bit(char* text) {
    shiftLetters(text, 'a', TO_UPPER);
}

void StrUpper7Bit(wchar_t* text) {
    shiftLetters(text, L'a', TO_UPPER);
}

void StrLower7Bit(char* text) {
    shiftLetters(text, 'A', -TO_UPPER);
}

void StrLower7Bit(wchar_t* text) {
    shiftLetters(text, L'A', -TO_UPPER);
}

void StrUpper(char* text) {
    mapCharacters(text, std::towupper);
}

void StrUpper(wchar_t* text) {
    mapCharacters(ToUpper, text, ALL);
}

void StrLower(char* text) {
    mapCharacters(text, std::towlower);
}

void StrLower(wchar_t* text) {
    mapCharacters(ToLower, text, ALL);
}

void StrnUpper(char* text, std::size_t n) {
    mapCharacters(text, std::towupper, n);
}

void StrnUpper(wchar_t* text, std::size_t n) {
    mapCharacters(ToUpper, text, n);
}

char ToUpper(char c) {
    return static_cast<char>(std::toupper(c));
}

wchar_t ToUpper(wchar_t c) {
    return static_cast<wchar_t>(std::towupper(static_cast<std::wint_t>(c)));
}

char ToLower(char c) {
    return static_cast<char>(std::tolower(c));
}

wchar_t ToLower(wchar_t c) {
    return static_cast<wchar_t>(std::towlower(static_cast<std::wint_t>(c)));
}

int IsStrUpper(const char* text) {
    // The explicit <char> picks the matching overload of ToUpper.
    return isUnchangedBy<char>(ToUpper, text);
}

int IsStrUpper(const wchar_t* text) {
    return isUnchangedBy<wchar_t>(ToUpper, text);
}

int IsStrLower(const char* text) {
    return isUnchangedBy<char>(ToLower, text);
}

int IsStrLower(const wchar_t* text) {
    return isUnchangedBy<wchar_t>(ToLower, text);
}

// The system's tables accept bytes from 128 up as the negative numbers that they are here.
#define CHARACTER_CLASS(name, ofByte, ofWide)            \
    int name(char c) {                                   \
        return ofByte(c) != 0;                           \
    }                                                    \
    int name(wchar_t c) {                                \
        return ofWide(static_cast<std::wint_t>(c)) != 0; \
    }

// Each line defines a byte and a wide function. The system may answer with any nonzero number; the
// comparison in the macro makes it 1.
CHARACTER_CLASS(IsAlpha, std::isalpha, std::iswalpha)
CHARACTER_CLASS(IsAlnum, std::isalnum, std::iswalnum)
CHARACTER_CLASS(IsCntrl, std::iscntrl, std::iswcntrl)
CHARACTER_CLASS(IsGraph, std::isgraph, std::iswgraph)
CHARACTER_CLASS(IsLower, std::islower, std::iswlower)
CHARACTER_CLASS(IsPrint, std::isprint, std::iswprint)
CHARACTER_CLASS(IsSpace, std::isspace, std::iswspace)
CHARACTER_CLASS(IsUpper, std::isupper, std::iswupper)

int IsDigit(char c) {
    return c >= '0' && c <= '9';
}

int IsDigit(wchar_t c) {
    return std::iswdigit(static_cast<std::wint_t>(c)) != 0;
}
