#include "report/xml/zol-ilvo-base64.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace Ilvo {

const char _cpBase64Encoding[] =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/=";

namespace {

constexpr char PAD = '=';

// 0 for the padding and for everything outside the alphabet.
unsigned int valueOf(char c) {
    const char* const found = c ? std::strchr(_cpBase64Encoding, c) : nullptr;
    return found && c != PAD ? found - _cpBase64Encoding : 0;
}

}  // namespace

int Base64Encode(const unsigned char* bytes, unsigned long length, char* text,
                 unsigned long& count) {
    const unsigned long needed = (length + 2) / 3 * 4;
    if (count < (needed > 0 ? needed + 5 : 1))
        return -1;
    for (unsigned long i = 0; i < length; i += 3) {
        const unsigned long rest = length - i;
        const unsigned int group =
            bytes[i] << 16 | (rest > 1 ? bytes[i + 1] << 8 : 0) | (rest > 2 ? bytes[i + 2] : 0);
        *text++ = _cpBase64Encoding[group >> 18];
        *text++ = _cpBase64Encoding[group >> 12 & 63];
        *text++ = rest > 1 ? _cpBase64Encoding[group >> 6 & 63] : PAD;
        *text++ = rest > 2 ? _cpBase64Encoding[group & 63] : PAD;
    }
    *text = '\0';
    count = needed;
    return 0;
}

int Base64Decode(const char* text, unsigned long length, unsigned char* bytes,
                 unsigned long& count) {
    if (count < length)
        return -1;
    unsigned long written = 0;
    for (unsigned long i = 0; i < length; i += 4) {
        char characters[4] = {PAD, PAD, PAD, PAD};
        std::copy_n(text + i, std::min(length - i, 4UL), characters);
        const unsigned int group = valueOf(characters[0]) << 18 | valueOf(characters[1]) << 12 |
                                   valueOf(characters[2]) << 6 | valueOf(characters[3]);
        const unsigned char decoded[] = {static_cast<unsigned char>(group >> 16),
                                         static_cast<unsigned char>(group >> 8),
                                         static_cast<unsigned char>(group)};
        const auto* const end =
            characters[3] == PAD ? std::find(decoded, decoded + 3, 0) : decoded + 3;
        if (written + (end - decoded) >= count)
            return -1;
        std::copy(decoded, end, bytes + written);
        written += end - decoded;
    }
    if (written >= count)
        return -1;
    bytes[written] = '\0';
    count = written;
    return 0;
}

bool ConvertBinaryToBase64(const unsigned char* bytes, unsigned long length, std::string& text) {
    std::vector<char> buffer(2 * length + 9);
    unsigned long count = buffer.size();
    if (Base64Encode(bytes, length, buffer.data(), count) != 0)
        return false;
    text.assign(buffer.data(), count);
    return true;
}

bool ConvertStringToBase64(const std::string& plain, std::string& text) {
    return ConvertBinaryToBase64(reinterpret_cast<const unsigned char*>(plain.data()),
                                 plain.length(), text);
}

bool ConvertBase64ToBinary(const std::string& text, unsigned char* bytes, unsigned long& count) {
    std::fill_n(bytes, count, 0);
    return Base64Decode(text.data(), text.length(), bytes, count) == 0;
}

bool ConvertBase64ToString(const std::string& text, std::string& plain) {
    std::vector<unsigned char> buffer(text.length() + 3);
    unsigned long count = buffer.size();
    if (Base64Decode(text.data(), text.length(), buffer.data(), count) != 0)
        return false;
    plain = reinterpret_cast<const char*>(buffer.data());
    return true;
}

}  // namespace Ilvo
