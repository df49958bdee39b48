// Blank-separated and quoted tokens.
#include <cwchar>
#include <string_view>

#include "cu/parse.h"
#include "cu/rc.h"
#include "cu/text.h"

namespace {

template <typename Char>
bool isQuote(Char c) {
    return c == '"' || c == '\'';
}

template <typename Char>
bool endsWord(const Char* at) {
    return !*at || IsSpace(*at);
}

template <typename Char>
void skipSpace(const Char*& cursor) {
    while (*cursor && IsSpace(*cursor))
        ++cursor;
}

// Finds the quote that closes the one before the text; null when it is missing. An 8-bit text may
// hold pairs of double quotes, with blanks behind them.
const char* closingQuote(char quote, const char* text, bool doubleQuoteOpen) {
    for (; *text; ++text) {
        if (*text == '"')
            doubleQuoteOpen = !doubleQuoteOpen;
        if (*text == quote && !doubleQuoteOpen && endsWord(text + 1))
            return text;
    }
    return nullptr;
}

const wchar_t* closingQuote(wchar_t quote, const wchar_t* text, bool) {
    const wchar_t* const found = std::wcschr(text, quote);
    return found && endsWord(found + 1) ? found : nullptr;
}

// A double quote right behind the opening quote belongs to the token and cannot close it.
const char* closingQuoteOfToken(const char* opening) {
    const bool doubleQuoted = *opening == '"';
    return opening[1] == '"' ? closingQuote(*opening, opening + 2, !doubleQuoted)
                             : closingQuote(*opening, opening + 1, doubleQuoted);
}

const wchar_t* closingQuoteOfToken(const wchar_t* opening) {
    return closingQuote(*opening, opening + 1, false);
}

// The end of a token that begins without a quote, but may hold a quoted value, as in key="a b";
// null for malformed quoting.
template <typename Char>
const Char* endOfPlainToken(const Char* at) {
    while (at && !endsWord(at)) {
        if (isQuote(*at) && at[-1] == '=')
            at = closingQuote(*at, at + 1, *at == '"');
        else if (isQuote(*at) && !at[1])
            at = nullptr;
        if (at)
            ++at;
    }
    return at;
}

template <typename Char>
void takeToken(const Char*& cursor, Char* token, std::size_t size) {
    skipSpace(cursor);
    const Char* const start = cursor;
    while (!endsWord(cursor) && cursor + 1 < start + size)
        ++cursor;
    const std::basic_string_view<Char> taken(start, cursor - start);
    token[taken.copy(token, taken.size())] = Char();
}

template <typename Char>
int takeQuotedToken(const Char*& cursor, Char* token) {
    *token = Char();
    skipSpace(cursor);
    const bool quoted = isQuote(*cursor);
    const Char* const start = quoted ? cursor + 1 : cursor;
    const Char* const end = quoted ? closingQuoteOfToken(cursor) : endOfPlainToken(cursor);
    if (!end)
        return RC_MALFORMED_QUOTES;
    const std::basic_string_view<Char> taken(start, end - start);
    if (taken.size() > MAX_TOKEN)
        return RC_TOKEN_TOO_LONG;
    token[taken.copy(token, taken.size())] = Char();
    // Past the closing quote, or past the blank.
    cursor = *end ? end + 1 : end;
    return RC_OK;
}

}  // namespace

void GetToken(const char*& cursor, char* token, std::size_t size) {
    takeToken(cursor, token, size);
}

void GetToken(const wchar_t*& cursor, wchar_t* token, std::size_t size) {
    takeToken(cursor, token, size);
}

int GetQuotedToken(const char*& cursor, char* token) {
    return takeQuotedToken(cursor, token);
}

int GetQuotedToken(const wchar_t*& cursor, wchar_t* token) {
    return takeQuotedToken(cursor, token);
}
