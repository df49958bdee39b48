// Wildcards and abbreviations.
#include <algorithm>
#include <cwctype>
#include <optional>
#include <string>
#include <string_view>

#include "cu/parse.h"
#include "cu/wide.h"

namespace {

struct Wildcards {
    wchar_t anyString;
    wchar_t anyCharacter;
    bool ignoreCase;

    bool fits(wchar_t character, wchar_t pattern) const {
        return pattern == anyCharacter || character == pattern ||
               (ignoreCase && std::towupper(character) == std::towupper(pattern));
    }
};

// Only the last any-string character is ever widened: the ones before it took the shortest text
// they could, which leaves the most to match.
bool matches(std::wstring_view text, std::wstring_view pattern, const Wildcards& wildcards) {
    std::size_t at = 0;
    std::size_t next = 0;
    std::optional<std::size_t> behindAnyString;
    std::size_t widened = 0;
    while (at < text.size()) {
        if (next < pattern.size() && pattern[next] == wildcards.anyString) {
            behindAnyString = ++next;
            widened = at;
        } else if (next < pattern.size() && wildcards.fits(text[at], pattern[next])) {
            ++at;
            ++next;
        } else if (behindAnyString) {
            next = *behindAnyString;
            at = ++widened;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(wildcards.anyString, next) == std::wstring_view::npos;
}

template <typename Char>
int abbreviates(std::basic_string_view<Char> candidate, std::basic_string_view<Char> word,
                std::size_t minimum) {
    return !candidate.empty() && candidate.size() >= std::min(minimum, word.size()) &&
           word.substr(0, candidate.size()) == candidate;
}

}  // namespace

int Match(const char* text, std::size_t textLength, const char* pattern, std::size_t patternLength,
          char anyString, char anyCharacter, int ignoreCase) {
    const std::string_view name(text, textLength);
    const std::string_view wanted(pattern, patternLength);
    // Also for a name that is not valid in the locale.
    if (name == wanted)
        return 1;
    const std::optional<std::wstring> wideName = widen(name);
    const std::optional<std::wstring> widePattern = widen(wanted);
    const Wildcards wildcards = {static_cast<wchar_t>(anyString),
                                 static_cast<wchar_t>(anyCharacter), ignoreCase != 0};
    return wideName && widePattern && matches(*wideName, *widePattern, wildcards);
}

int Abbrev(const char* candidate, const char* word, std::size_t minimum) {
    return abbreviates<char>(candidate, word, minimum);
}

int Abbrev(const wchar_t* candidate, const wchar_t* word, std::size_t minimum) {
    return abbreviates<wchar_t>(candidate, word, minimum);
}
