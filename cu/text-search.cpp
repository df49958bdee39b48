// Searching texts, taking them apart, and reading numbers.
//
// An 8-bit text is searched as wide text, so that a byte inside a multibyte character is never
// taken for a character of its own.
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <optional>
#include <string>

#include "cu/rc.h"
#include "cu/text.h"
#include "cu/wide.h"

namespace {

// Finds characters, sets and parts in texts, splits texts into tokens and reads numbers. Where an
// 8-bit search works on characters, it converts the text to wide form, searches there and turns
// the index found back into a byte position in the original, so results point into the caller's
// text. The wide forms mostly pass on to the system's functions after a check for null and empty.
// Each StrTok keeps its position between calls, so a run of calls must finish before the next text
// is begun.
constexpr std::size_t NOT_FOUND = std::wstring::npos;

bool isEmpty(const char* text) {
    return !text || !*text;
}

bool isEmpty(const wchar_t* text) {
    return !text || !*text;
}

// The bytes that the first characters of a valid text take.
std::size_t bytesOf(const char* text, std::size_t characters) {
    // The text must have at least that many characters, since CharAdv gives null at the end. In
    // UTF-8, the b of "aéb" has the index 2 and the byte offset 3.
    const char* end = text;
    while (characters-- > 0)
        end = CharAdv(end);
    return static_cast<std::size_t>(end - text);
}

char* at(const char* text, std::size_t character) {
    return character == NOT_FOUND ? nullptr : const_cast<char*>(text) + bytesOf(text, character);
}

// Gives 0 for a byte that is no character by itself, such as a lead byte in UTF-8; callers take
// that as not found.
wchar_t characterOf(int byte) {
    wchar_t wide = L'\0';
    CharConv(&wide, static_cast<char>(byte));
    return wide;
}

// Length of the leading part that the search ends.
template <typename Find>
std::size_t span(const char* text, const char* characters, Find find) {
    if (isEmpty(text) || isEmpty(characters))
        return 0;
    const std::size_t end = find(widenAnyway(text), widenAnyway(characters));
    // When the search finds no end, the whole text counts, measured in bytes like the other
    // result.
    return end == NOT_FOUND ? std::strlen(text) : bytesOf(text, end);
}

}  // namespace

char* StrChr(const char* text, int c) {
    if (isEmpty(text))
        return nullptr;
    const std::optional<std::wstring> wide = widen(text);
    if (!wide)
        return nullptr;
    // Only the low byte counts, as in the later cast to char. A search for NUL gives the
    // terminator, but an empty text has already given null.
    if ((c & 0xFF) == 0)
        return const_cast<char*>(text) + std::strlen(text);
    const wchar_t wanted = characterOf(c);
    return wanted ? at(text, wide->find(wanted)) : nullptr;
}

wchar_t* StrChr(const wchar_t* text, wchar_t c) {
    return const_cast<wchar_t*>(std::wcschr(text, c));
}

char* StrrChr(const char* text, int c, int* rc) {
    const std::optional<std::wstring> wide = widen(text ? text : "");
    // Set before any return, so the caller can tell an invalid text from a missing character. Null
    // counts as an empty text and gives RC_OK.
    if (rc)
        *rc = wide ? RC_OK : RC_INVALID_TEXT;
    if (!wide || wide->empty())
        return nullptr;
    if ((c & 0xFF) == 0)
        return StrChr(text, c);
    const wchar_t wanted = characterOf(c);
    return wanted ? at(text, wide->rfind(wanted)) : nullptr;
}

wchar_t* StrrChr(const wchar_t* text, int c, int* rc) {
    if (rc)
        *rc = RC_OK;
    return const_cast<wchar_t*>(std::wcsrchr(text, static_cast<wchar_t>(c)));
}

char* StriChr(const char* text, int c) {
    // Searching for either case at once finds the earlier of the two. For c = 0 the set is empty,
    // and the result is null.
    const char both[] = {ToLower(static_cast<char>(c)), ToUpper(static_cast<char>(c)), '\0'};
    return StrpBrk(text, both);
}

wchar_t* StriChr(const wchar_t* text, wchar_t c) {
    const wchar_t both[] = {ToLower(c), ToUpper(c), L'\0'};
    return StrpBrk(text, both);
}

char* StrpBrk(const char* text, const char* characters) {
    if (isEmpty(text) || isEmpty(characters))
        return nullptr;
    const std::optional<std::wstring> wide = widen(text);
    const std::optional<std::wstring> wanted = widen(characters);
    // Both texts must be valid, for an index into a failed conversion would mean nothing.
    return wide && wanted ? at(text, wide->find_first_of(*wanted)) : nullptr;
}

wchar_t* StrpBrk(const wchar_t* text, const wchar_t* characters) {
    if (isEmpty(text) || isEmpty(characters))
        return nullptr;
    return const_cast<wchar_t*>(std::wcspbrk(text, characters));
}

char* StrStr(const char* text, const char* part) {
    // An empty part finds nothing here, whereas strstr would return the text itself.
    if (isEmpty(text) || isEmpty(part))
        return nullptr;
    return const_cast<char*>(std::strstr(text, part));
}

wchar_t* StrStr(const wchar_t* text, const wchar_t* part) {
    if (isEmpty(text) || isEmpty(part))
        return nullptr;
    return const_cast<wchar_t*>(std::wcsstr(text, part));
}

std::size_t StrSpn(const char* text, const char* characters) {
    // The index of the first character outside the set equals the number of leading characters
    // inside it; span turns it into bytes.
    return span(text, characters, [](const std::wstring& in, const std::wstring& allowed) {
        return in.find_first_not_of(allowed);
    });
}

std::size_t StrSpn(const wchar_t* text, const wchar_t* characters) {
    // An empty set gives 0. In StrcSpn this differs from wcscspn, which would give the whole
    // length.
    return isEmpty(text) || isEmpty(characters) ? 0 : std::wcsspn(text, characters);
}

std::size_t StrcSpn(const char* text, const char* characters) {
    return span(text, characters, [](const std::wstring& in, const std::wstring& refused) {
        return in.find_first_of(refused);
    });
}

std::size_t StrcSpn(const wchar_t* text, const wchar_t* characters) {
    return isEmpty(text) || isEmpty(characters) ? 0 : std::wcscspn(text, characters);
}

char* StrTok(char* text, const char* delimiters) {
    // What is left of the text after the last token; null when the run is over.
    static char* rest = nullptr;
    // A new text replaces the former run even when it is invalid, and then there is no token.
    if (text)
        rest = widen(text) ? text : nullptr;
    if (!rest || !delimiters || !widen(delimiters))
        return nullptr;
    // Delimiters are single-byte characters, and no byte of a longer one is taken for them.
    char* const token = rest + StrSpn(rest, delimiters);
    // Only delimiters were left, so the run ends here.
    if (!*token) {
        rest = nullptr;
        return nullptr;
    }
    // StrcSpn gives 0 for an empty set, so without delimiters the length is taken directly and the
    // whole rest is one token.
    char* const end = token + (*delimiters ? StrcSpn(token, delimiters) : std::strlen(token));
    // Must look at the end before the next line overwrites the delimiter. For "a,,b" and ",", the
    // first call gives "a" and leaves ",b"; the second skips the comma, gives "b" and leaves null.
    rest = *end ? end + 1 : nullptr;
    *end = '\0';
    return token;
}

wchar_t* StrTok(wchar_t* text, const wchar_t* delimiters) {
    // Separate from the position of the 8-bit form, so a wide and an 8-bit run do not disturb each
    // other.
    static wchar_t* rest = nullptr;
    if (isEmpty(delimiters) || (text && !*text))
        return nullptr;
    return std::wcstok(text, delimiters, &rest);
}

double StrToD(const char* text, char** end) {
    // The decimal point is that of the current locale. When no number is found, the result is 0
    // and the end pointer equals the text, which tells this from a real 0.
    return std::strtod(text, end);
}

double StrToD(const wchar_t* text, wchar_t** end) {
    return std::wcstod(text, end);
}

long StrToL(const char* text, char** end, int base) {
    // A value out of range gives the nearest limit and sets errno to ERANGE, so a caller who cares
    // must clear errno first. Base 0 goes by the prefix: "0x1F" gives 31.
    return std::strtol(text, end, base);
}

long StrToL(const wchar_t* text, wchar_t** end, int base) {
    return std::wcstol(text, end, base);
}

unsigned long StrToUl(const char* text, char** end, int base) {
    // A minus sign is accepted and wraps around: "-1" gives the largest unsigned long.
    return std::strtoul(text, end, base);
}

unsigned long StrToUl(const wchar_t* text, wchar_t** end, int base) {
    return std::wcstoul(text, end, base);
}

long long StrToLL(const char* text, char** end, int base) {
    return std::strtoll(text, end, base);
}

long long StrToLL(const wchar_t* text, wchar_t** end, int base) {
    return std::wcstoll(text, end, base);
}

unsigned long long StrToUll(const char* text, char** end, int base) {
    return std::strtoull(text, end, base);
}

unsigned long long StrToUll(const wchar_t* text, wchar_t** end, int base) {
    return std::wcstoull(text, end, base);
}
