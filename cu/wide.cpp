#include "cu/wide.h"

#include <algorithm>
#include <climits>
#include <cwchar>

namespace {

// Calls back with every character, and with every invalid byte until the answer is false.
template <typename Invalid>
bool widenInto(std::wstring& out, std::string_view text, Invalid invalid) {
    std::mbstate_t state = {};
    out.reserve(text.size());
    while (!text.empty()) {
        wchar_t c = 0;
        std::size_t length = std::mbrtowc(&c, text.data(), text.size(), &state);
        if (length > text.size()) {
            if (!invalid())
                return false;
            state = {};
            c = static_cast<unsigned char>(text[0]);
            length = 1;
        }
        out += c;
        text.remove_prefix(length == 0 ? 1 : length);
    }
    return true;
}

template <typename Invalid>
bool narrowInto(std::string& out, std::wstring_view text, Invalid invalid) {
    std::mbstate_t state = {};
    char bytes[MB_LEN_MAX];
    out.reserve(text.size());
    for (const wchar_t c : text) {
        const std::size_t length = std::wcrtomb(bytes, c, &state);
        if (length != static_cast<std::size_t>(-1)) {
            out.append(bytes, length);
            continue;
        }
        if (!invalid())
            return false;
        state = {};
        out += '_';
    }
    return true;
}

constexpr auto giveUp = [] { return false; };
constexpr auto goOn = [] { return true; };

}  // namespace

std::optional<std::wstring> widen(std::string_view text) {
    std::wstring out;
    return widenInto(out, text, giveUp) ? std::optional(std::move(out)) : std::nullopt;
}

std::wstring widenAnyway(std::string_view text) {
    std::wstring out;
    widenInto(out, text, goOn);
    return out;
}

std::optional<std::string> narrow(std::wstring_view text) {
    std::string out;
    return narrowInto(out, text, giveUp) ? std::optional(std::move(out)) : std::nullopt;
}

std::string narrowAnyway(std::wstring_view text) {
    std::string out;
    narrowInto(out, text, goOn);
    return out;
}

void copyNarrow(char* to, std::size_t size, const wchar_t* text) {
    for (; *text; ++text) {
        const std::string character = narrowAnyway({text, 1});
        if (character.size() > size)
            break;
        to += character.copy(to, size);
        size -= character.size();
    }
    if (size > 0)
        *to = '\0';
}

void mapCharacters(char* text, std::wint_t (*map)(std::wint_t), std::size_t n) {
    if (!text)
        return;
    const std::string_view old = text;
    std::optional<std::wstring> wide = widen(old);
    if (!wide)
        return;
    std::transform(wide->begin(), wide->begin() + static_cast<long>(std::min(n, wide->size())),
                   wide->begin(), map);
    const std::optional<std::string> mapped = narrow(*wide);
    if (mapped && mapped->size() <= old.size())
        text[mapped->copy(text, old.size())] = '\0';
}
