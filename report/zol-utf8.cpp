/*
 * Tries one encoding after the other and returns the first conversion that iconv takes whole, so
 * the strict UTF-8 has to stand before Latin-1, which refuses no byte.
 */
#include "report/zol-utf8.h"

#include <iconv.h>
#include <langinfo.h>

#include <string>

namespace {

// False when the text does not have this encoding.
bool convert(const char* encoding, const ZOL_CString& text, std::string& utf8) {
    const iconv_t converter = iconv_open("UTF-8", encoding);
    if (converter == reinterpret_cast<iconv_t>(-1))
        return false;
    // No character has more than four bytes.
    utf8.resize(4 * text.length());
    char* in = const_cast<char*>(text.data());
    char* out = utf8.data();
    std::size_t inLeft = text.length();
    std::size_t outLeft = utf8.length();
    const bool isConverted = iconv(converter, &in, &inLeft, &out, &outLeft) != std::size_t(-1);
    iconv_close(converter);
    // iconv has counted outLeft down by what it wrote: the single Latin-1 byte E4 gets room for 4
    // bytes, leaves 2 of them, and 2 remain.
    utf8.resize(utf8.length() - outLeft);
    return isConverted;
}

}  // namespace

ZOL_CString ZOL_toUtf8(const ZOL_CString& text) {
    std::string utf8;
    const char* const encodings[] = {"UTF-8", nl_langinfo(CODESET), "ISO-8859-1"};
    for (const char* encoding : encodings)
        if (convert(encoding, text, utf8))
            return ZOL_CString(utf8.data(), utf8.length());
    return text;
}
