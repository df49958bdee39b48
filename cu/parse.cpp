// Lines, yes and no, and bytes written for the eye.
#include "cu/parse.h"

#include <cstring>
#include <string>

#include "cu/text.h"
#include "cu/tlvcmcvt.h"
#include "unx/psfile.h"

namespace {

const char* const yesToggles =
    " YES YE Y YUP TRUE T ON YOUBETCHA OUI SI JA 1 COOL AFFIRMATIVE 10-4 WAY EXCELLENT BODACIOUS "
    "SURE ";
const char* const noToggles =
    " NO N NOPE FALSE F OFF OF NOWAYMAN NON NEIN 0 UNCOOL NEGATIVE BOGUS ";
constexpr int NO_TOGGLE = -9999;

// The grouped form: four bytes in a group, eight groups on a line.
constexpr std::size_t GROUP = 4;
constexpr std::size_t GROUPS_PER_LINE = 8;

void appendHex(std::string& text, unsigned char byte) {
    constexpr char DIGITS[] = "0123456789ABCDEF";
    text += DIGITS[byte >> 4];
    text += DIGITS[byte & 15];
}

void appendCharacter(std::string& text, char byte) {
    text += IsPrint(byte) ? byte : '.';
}

void appendSeparator(std::string& text, std::size_t index) {
    if (index == 0 || index % GROUP != 0)
        return;
    text += ' ';
    if (index % (GROUP * GROUPS_PER_LINE) == 0)
        text += '\n';
}

std::string formatBytes(std::string_view bytes, CharForm form) {
    if (form == CF_TEXT_OR_HEX)
        form = IsSBCSStr(std::string(bytes).c_str()) ? CF_TEXT : CF_HEX;
    std::string text;
    text.reserve(bytesTextSize(bytes.size(), form));
    for (std::size_t index = 0; index < bytes.size(); ++index) {
        const auto byte = static_cast<unsigned char>(bytes[index]);
        if (form == CF_HEX_GROUPED)
            appendSeparator(text, index);
        if (form == CF_HEX || form == CF_HEX_GROUPED)
            appendHex(text, byte);
        else
            appendCharacter(text,
                            static_cast<char>(form == CF_EBCDIC ? ebcdictoascii[byte] : byte));
    }
    return text;
}

}  // namespace

int utilParseToggle(const char* word, int yes, int no) {
    char framed[40];
    if (std::snprintf(framed, sizeof framed, " %s ", word) >= static_cast<int>(sizeof framed))
        return NO_TOGGLE;
    StrUpper(framed);
    return std::strstr(yesToggles, framed) ? yes : std::strstr(noToggles, framed) ? no : NO_TOGGLE;
}

std::FILE* utFileOpen(const char* path, const char* mode, int* rc, int*) {
    std::FILE* const stream = pkFopen(path, mode);
    if (stream)
        *rc = 0;
    return stream;
}

char* utGetNextLine(char* buffer, std::size_t size, std::FILE* stream, int* lines, int, int) {
    while (pkFgets(buffer, static_cast<int>(size), stream)) {
        ++*lines;
        const std::size_t length = std::strlen(buffer);
        if (length > 0 && (buffer[length - 1] == '\n' || buffer[length - 1] == '\r'))
            buffer[length - 1] = '\0';
        const char* text = buffer;
        while (*text && IsSpace(*text))
            ++text;
        if (*text && *text != '*')
            return buffer;
    }
    return nullptr;
}

std::size_t bytesTextSize(std::size_t length, CharForm form) {
    const std::size_t groups = form == CF_HEX_GROUPED && length > 0 ? (length - 1) / GROUP : 0;
    return 2 * length + groups + groups / GROUPS_PER_LINE + 1;
}

void PrintStrToBuf(char* to, const char* bytes, std::size_t length, CharForm form) {
    const std::string text = formatBytes({bytes, length}, form);
    std::memcpy(to, text.c_str(), text.size() + 1);
}

void PrintStr(std::FILE* stream, const char* bytes, std::size_t length, CharForm form) {
    pkFputs(formatBytes({bytes, length}, form).c_str(), stream);
}
