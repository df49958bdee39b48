#include "library/base/zol-wstring.h"

#include <cstring>
#include <cwchar>
#include <cwctype>
#include <string>

ZOL_WString::ZOL_WString(wchar_t c, unsigned long count) : ZOL_StringBase(count) {
    while (length() < count)
        append(c);
}

ZOL_WString::ZOL_WString(char c, unsigned long count) : ZOL_StringBase(count) {
    while (length() < count)
        appendAscii(&c, 1);
}

ZOL_WString::ZOL_WString(const char* text, ascii_)
    : ZOL_WString(text, text ? std::strlen(text) : 0, ascii) {}

ZOL_CString ZOL_WString::toAscii() const {
    const std::string narrow(elements(), elements() + length());
    return ZOL_CString(length() + 1).append(narrow.data(), narrow.size());
}

ZOL_WString ZOL_WString::operator()(unsigned long start, unsigned long count) const {
    checkPosition(start);
    if (count > length() - start)
        throwBadPosition();
    return slice(start, count);
}

ZOL_WString& ZOL_WString::remove(unsigned long length) {
    if (length >= this->length())
        throwBadPosition();
    return cut(length);
}

unsigned long wstrlen(const wchar_t* text) {
    return text ? std::wcslen(text) : 0;
}

int strcmpignorecase(const wchar_t* left, const wchar_t* right, unsigned long count) {
    for (; count > 0; --count, ++left, ++right) {
        const wint_t a = std::towupper(static_cast<wint_t>(*left));
        const wint_t b = std::towupper(static_cast<wint_t>(*right));
        if (a != b)
            return static_cast<int>(a - b);
    }
    return 0;
}
