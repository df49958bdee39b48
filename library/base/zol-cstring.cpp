#include "library/base/zol-cstring.h"

#include <regex.h>

#include <algorithm>
#include <ostream>
#include <string_view>

ZOL_CString ZOL_CString::operator()(unsigned long start, unsigned long count) const {
    checkPosition(start);
    return slice(start, std::min(count, length() - start));
}

ZOL_CString& ZOL_CString::remove(unsigned long length) {
    checkPosition(length);
    return cut(length);
}

long ZOL_CString::last(const ZOL_CString& text) const {
    long last = -1;
    if (!text.isNull())
        for (long found = index(text); found >= 0; found = index(text, found + text.length()))
            last = found;
    return last;
}

bool ZOL_CString::match(ZOL_CString pattern) const {
    return matchRegEx("^" + pattern.replaceAll("*", ".*").replaceAll("?", ".") + "$");
}

bool ZOL_CString::matchRegEx(ZOL_CString expression) const {
    regex_t compiled;
    if (regcomp(&compiled, expression.data(), REG_EXTENDED | REG_NOSUB) != 0)
        return false;
    const bool matches = regexec(&compiled, data(), 0, nullptr, 0) == 0;
    regfree(&compiled);
    return matches;
}

ZOL_CString ZOL_CString::formatStringLengthForTable(unsigned short width) const {
    ZOL_CString column(static_cast<unsigned long>(width));
    if (width > 0)
        column = length() < width ? *this : slice(0, width - 1);
    while (column.length() < width)
        column.append(' ');
    return column;
}

char upperCase(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}

char lowerCase(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}

int strcmpignorecase(const char* left, const char* right, unsigned long count) {
    for (; count > 0; --count, ++left, ++right) {
        const int difference = static_cast<signed char>(upperCase(*left)) -
                               static_cast<signed char>(upperCase(*right));
        if (difference != 0)
            return difference;
    }
    return 0;
}

std::ostream& operator<<(std::ostream& stream, const ZOL_CString& text) {
    return stream << std::string_view(text.asConstData(), text.length());
}
