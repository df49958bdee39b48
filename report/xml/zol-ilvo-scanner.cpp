/*
 * Holds the whole text in one buffer and moves a single pointer through it, one symbol for each
 * call of GetSym. NextSym decides by the symbol returned before and by the next character, and
 * passes names, data and comments on to ReadIdent, ReadData and ReadComment. Names and data are
 * left in m_Token, where the next one overwrites them; data with an '&' goes through
 * TranscodeString first. Errors in the text are raised by Fail, which puts the position of the
 * pointer in front of the message.
 */
#include "report/xml/zol-ilvo-scanner.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string_view>
#include <utility>

#include "report/xml/zol-ilvo-exception.h"

namespace IlvoInternal {

namespace {

constexpr std::string_view LETTERS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";

// A set of bytes.
class Characters {
public:
    constexpr Characters(std::initializer_list<std::string_view> texts) {
        for (const std::string_view text : texts)
            for (const char c : text)
                m_Contains[static_cast<unsigned char>(c)] = true;
    }
    constexpr bool contains(char c) const { return m_Contains[static_cast<unsigned char>(c)]; }
    // The first character that is none of them.
    const char* skip(const char* text) const {
        // None of the sets below contains byte 0, so the walk ends at the terminator of the buffer
        // at the latest.
        while (contains(*text))
            ++text;
        return text;
    }

private:
    std::array<bool, 256> m_Contains = {};
};

constexpr Characters WHITE_SPACE = {" \n\t"};
// What may begin a name or a value; a name then refuses most of it.
constexpr Characters TOKEN_START = {LETTERS, "0123456789", "\"'@`\\\xB4.-_:&;,#%()*[]"};
constexpr Characters IDENT_START = {LETTERS, "_:"};
// Digits, '.' and '-' may continue a name but not begin it: "a-1" is a name, while ReadIdent
// refuses "1a".
constexpr Characters IDENT = {LETTERS, "0123456789", "_:.-"};
constexpr Characters BEHIND_IDENT = {"> =/"};

// The writer makes these same four; a reference added there needs an entry here to be read back.
constexpr struct {
    std::string_view reference;
    char character;
} REFERENCES[] = {{"&amp;", '&'}, {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}};

// SYM_END for a character that is no symbol of its own.
Symbol symbolOf(char c) {
    switch (c) {
        case '<':
            return SYM_LESS;
        case '>':
            return SYM_GREATER;
        case '?':
            return SYM_QUESTION;
        case '=':
            return SYM_EQUAL;
        case '/':
            return SYM_SLASH;
        default:
            return SYM_END;
    }
}

// The low byte of a decimal number: "&#65;" is an A.
char numberedCharacter(const std::string& reference) {
    unsigned long number = 0;
    std::from_chars(reference.data() + 2, reference.data() + reference.size(), number);
    return static_cast<char>(number);
}

}  // namespace

cScanner::cScanner(std::string text, ScannerMode mode) : m_IsFile(mode == READ_FILE) {
    if (m_IsFile) {
        m_FileName = std::move(text);
        ReadWholeFile();
    } else {
        m_Buffer = std::move(text);
    }
    // Set only once the buffer is filled, since filling may move its memory. Until then Fail
    // cannot be used, as it needs this pointer; ReadWholeFile throws on its own.
    m_pChar = m_Buffer.data();
}

void cScanner::ReadWholeFile() {
    std::ifstream file(m_FileName, std::ios::binary);
    if (!file)
        throw cTextException("Could not open file \"%s\" eof(%d), fail(%d), bad(%d)\n",
                             m_FileName.c_str(), file.eof(), file.fail(), file.bad());
    std::error_code unknown;
    if (std::filesystem::is_regular_file(m_FileName, unknown))
        m_Buffer.reserve(std::filesystem::file_size(m_FileName) + 1);
    char block[32768];
    while (file) {
        file.read(block, sizeof block);
        // A short last block sets the fail bit, yet its bytes belong to the text, so they are
        // appended before the loop tests the stream.
        m_Buffer.append(block, file.gcount());
    }
    if (file.bad())
        throw cTextException(
            "Error while reading file \"%s\" at line number %u\n", m_FileName.c_str(),
            1 + static_cast<unsigned int>(std::count(m_Buffer.begin(), m_Buffer.end(), '\n')));
    // Many tools leave the last line open.
    if (!m_Buffer.empty() && m_Buffer.back() != '\n')
        m_Buffer += '\n';
}

Symbol cScanner::GetSym() {
    // NextSym still needs the previous symbol in m_LastSym, so the member changes only after it
    // returns.
    return m_LastSym = NextSym();
}

Symbol cScanner::NextSym() {
    m_pChar = WHITE_SPACE.skip(m_pChar);
    const char c = *m_pChar;
    // White space before a text is already dropped, and white space alone between two tags gives
    // no data: from "> x <" the data is "x ". The end of the buffer behind a '>' also goes to
    // ReadData, which fails there.
    if (m_LastSym == SYM_GREATER && c != '<')
        return ReadData();
    if (c == '\0')
        return SYM_END;
    if (c == '!')
        return m_LastSym == SYM_LESS ? ReadComment() : m_LastSym;
    if (const Symbol symbol = symbolOf(c); symbol != SYM_END) {
        ++m_pChar;
        return symbol;
    }
    if (!TOKEN_START.contains(c))
        Fail(std::string("Unknown charakter \"") + c + "\"\n");
    if (m_LastSym == SYM_EQUAL)
        return ReadData();
    // Before the first symbol, a character such as the 'h' of "hello" gives SYM_END without moving
    // on, so a text without tags counts as empty.
    const bool isBetween = m_LastSym == SYM_END || m_LastSym == SYM_COMMENT;
    return isBetween ? m_LastSym : ReadIdent();
}

Symbol cScanner::ReadIdent() {
    const char* const start = m_pChar;
    if (!IDENT_START.contains(*start))
        Fail("Idents must start with [a-zA-Z_:]\n");
    m_pChar = IDENT.skip(m_pChar);
    if (*m_pChar == '\0')
        Fail("Unexpected end of File! - Ident starts at " + PositionOf(start) + "\n");
    if (!BEHIND_IDENT.contains(*m_pChar))
        Fail("Error in identifier\n");
    m_Token.assign(start, m_pChar);
    return SYM_IDENT;
}

Symbol cScanner::ReadData() {
    const char* const start = m_pChar;
    const char quote = EnclosingQuote();
    const char* const data = quote ? start + 1 : start;
    // Where nothing is found, strchrnul gives the terminating 0 and not null, so one test covers a
    // missing end.
    m_pChar = strchrnul(data, quote ? quote : '<');
    if (*m_pChar == '\0')
        Fail("Unexpected end of File! - Attribute starts at " + PositionOf(start) + "\n");
    m_Token.assign(data, m_pChar);
    if (m_Token.find('&') != m_Token.npos)
        m_Token = TranscodeString(m_Token);
    if (quote)
        ++m_pChar;
    return SYM_DATA;
}

// A value may be quoted, and so may the whole text of an element. A text that only begins with a
// quote is no quoted one.
char cScanner::EnclosingQuote() const {
    const char quote = *m_pChar;
    if (quote != '"' && quote != '\'')
        return 0;
    if (m_LastSym == SYM_EQUAL)
        return quote;
    // The '<' keeps the search inside this element. In the text "a" b the closing quote is
    // followed by a 'b', so both quotes stay part of the text; if only white space came before the
    // next '<', they would be taken off.
    const char delimiters[] = {quote, '<', '\0'};
    const char* const end = std::strpbrk(m_pChar + 1, delimiters);
    if (!end || *end != quote)
        return 0;
    return *WHITE_SPACE.skip(end + 1) == '<' ? quote : 0;
}

// Stops at the '>' that ends the comment: it is the next symbol.
Symbol cScanner::ReadComment() {
    for (int skipped = 0; skipped < 2 && *m_pChar != '\0'; ++skipped)
        ++m_pChar;
    if (*m_pChar != '-')
        Fail("Should be comment!\n");
    const char* const start = m_pChar;
    int dashes = 0;
    // The count of dashes stays at 2, so a long run cannot overflow it, and "--->" ends the
    // comment just as "-->" does. In "a-b" the 'b' sets it back to 0.
    for (; *m_pChar != '>' || dashes < 2; ++m_pChar) {
        if (*m_pChar == '\0')
            Fail("Unexpected end of File! - Attribute starts at " + PositionOf(start) + "\n");
        if (*m_pChar == '-')
            dashes = std::min(dashes + 1, 2);
        else if (*m_pChar != '>')
            dashes = 0;
    }
    return SYM_COMMENT;
}

std::string cScanner::TranscodeString(const std::string& data) const {
    std::string result;
    std::size_t position = 0;
    for (std::size_t start; (start = data.find('&', position)) != data.npos;) {
        result.append(data, position, start - position);
        const std::size_t end = data.find(';', start);
        // Includes the ';'. Without one, the reference is all the rest of the data and ends in
        // Fail. In "a&lt;b" start is 1 and end is 4, which gives the 4 characters "&lt;".
        const std::string reference = data.substr(start, end - start + (end != data.npos));
        const auto* const known =
            std::find_if(std::begin(REFERENCES), std::end(REFERENCES),
                         [&](const auto& entry) { return entry.reference == reference; });
        if (known != std::end(REFERENCES))
            result += known->character;
        else if (end != data.npos && reference[1] == '#')
            result += numberedCharacter(reference);
        else
            Fail("Unknown code \"" + reference + "\"\n");
        // Goes on behind the ';', so a decoded '&' is not read a second time: "&amp;lt;" becomes
        // "&lt;".
        position = end + 1;
    }
    return result.append(data, position);
}

std::string cScanner::GetPos() const {
    return m_IsFile ? m_FileName + ":" + PositionOf(m_pChar)
                    : "STRINGMODE: " + std::to_string(GetOffset() + 1);
}

std::string cScanner::PositionOf(const char* character) const {
    const std::string_view before(m_Buffer.data(), character - m_Buffer.data());
    // A text in memory counts as one line.
    const auto lines = m_IsFile ? std::count(before.begin(), before.end(), '\n') : 0;
    // On the first line rfind gives npos, and npos + 1 wraps to 0, the start of the buffer. For
    // the 'd' of "ab\ncd" in a file, 4 bytes and one line break lie before it and lineStart is 3,
    // which makes "2:2".
    const std::size_t lineStart = m_IsFile ? before.rfind('\n') + 1 : 0;
    return std::to_string(lines + 1) + ":" + std::to_string(before.length() - lineStart + 1);
}

void cScanner::Fail(const std::string& what) const {
    throw cTextException("%s - %s", PositionOf(m_pChar).c_str(), what.c_str());
}

}  // namespace IlvoInternal
