// The built-in single-byte code pages of nls/codeset.h.
#include <array>
#include <cstring>
#include <string_view>

#include "nls/codeset.h"

namespace {

using Table = std::array<std::int16_t, 256>;

// The upper half, from byte 128 on; all of the code pages agree with ASCII below.
constexpr std::u16string_view UPPER_437 =
    u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒ"
    u"áíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
    u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀"
    u"αßΓπΣσμτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0";
constexpr std::u16string_view UPPER_850 =
    u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒ"
    u"áíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
    u"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀"
    u"ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0";

constexpr Table asciiTable() {
    Table table = {};
    for (int byte = 0; byte < 256; ++byte)
        table[byte] = static_cast<std::int16_t>(byte >= 32 && byte <= 126 ? byte : -1);
    return table;
}

constexpr Table tableWith(std::u16string_view upperHalf) {
    Table table = asciiTable();
    for (std::size_t i = 0; i < upperHalf.size(); ++i)
        table[128 + i] = static_cast<std::int16_t>(upperHalf[i]);
    return table;
}

constexpr Table latin1Table() {
    Table table = asciiTable();
    for (int byte = 160; byte < 256; ++byte)
        table[byte] = static_cast<std::int16_t>(byte);
    return table;
}

static_assert(UPPER_437.size() == 128 && UPPER_850.size() == 128);

constexpr Table ucsUSASCII = asciiTable();
constexpr Table ucsVelmor437 = tableWith(UPPER_437);
constexpr Table ucsISO88591 = latin1Table();
constexpr Table ucsVelmor850 = tableWith(UPPER_850);

}  // namespace

const std::int16_t* nlsGetUCSTable(int codePage) {
    switch (codePage) {
        case 367:
            return ucsUSASCII.data();
        case 437:
            return ucsVelmor437.data();
        case 819:
            return ucsISO88591.data();
        case 850:
            return ucsVelmor850.data();
        default:
            return nullptr;
    }
}

int nlsUcsToLocal(int codePage, const void* ucs, std::size_t length, char* out, std::size_t,
                  std::size_t* written) {
    *written = 0;
    const std::int16_t* const table = nlsGetUCSTable(codePage);
    if (!table)
        return -1;
    for (std::size_t i = 0; i + 1 < length; i += 2) {
        std::int16_t value;
        std::memcpy(&value, static_cast<const char*>(ucs) + i, sizeof value);
        int byte = 0;
        while (byte < 256 && (table[byte] == -1 || table[byte] != value))
            ++byte;
        if (byte == 256)
            return -2;
        out[(*written)++] = static_cast<char>(byte);
    }
    out[*written] = '\0';
    return 0;
}

int nlsLocalToUcs(int codePage, const char* text, std::size_t length, void* out, std::size_t,
                  std::size_t* written) {
    *written = 0;
    const std::int16_t* const table = nlsGetUCSTable(codePage);
    if (!table)
        return -1;
    for (std::size_t i = 0; i < length; ++i) {
        const std::int16_t value = table[static_cast<unsigned char>(text[i])];
        if (value == -1)
            return -2;
        std::memcpy(static_cast<char*>(out) + *written, &value, sizeof value);
        *written += sizeof value;
    }
    return 0;
}
