#include "library/base/zol-string.h"

#include <cstring>

#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-string";

template <class String>
String nextToken(const String& text, unsigned long& position, const String& delimiter,
                 unsigned long step, bool returnsEmptyTokens, const String& atEnd) {
    while (position < text.length()) {
        const unsigned long start = position;
        const long found = delimiter.isNull() ? -1 : text.index(delimiter, start);
        if (found < 0) {
            position = text.length();
            return text(start);
        }
        position = found + step;
        const unsigned long length = found - start;
        if (length > 0 || returnsEmptyTokens)
            return text(start, length);
    }
    return atEnd;
}

}  // namespace

ZOL_CString ZOL_CTokenizer::operator()(const ZOL_CString& delimiter, bool returnsEmptyTokens,
                                       const ZOL_CString& atEnd) {
    return nextToken(mText, mPosition, delimiter, delimiter.length(), returnsEmptyTokens, atEnd);
}

ZOL_WString ZOL_WTokenizer::operator()(const ZOL_WString& delimiter) {
    return nextToken(mText, mPosition, delimiter, 1, false, ZOL_WString());
}

ZOL_CString zol_errno_text(int error_number) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    ZOL_TRACE(APPLICATION_MAX, "zol_errno_text(error_number)");
    char buffer[2000];
    return strerror_r(error_number, buffer, sizeof(buffer));
}

ZOL_WString ZOL_stringize(const std::ostringstream& stream) {
    return ZOL_WString(ZOL_cstringize(stream), ZOL_WString::ascii);
}

ZOL_CString ZOL_cstringize(const std::ostringstream& stream) {
    const std::string text = stream.str();
    return ZOL_CString(text.data(), text.size());
}

auto_char_array::auto_char_array(const char* text)
    : auto_a_base(text ? new char[std::strlen(text) + 1] : nullptr) {
    if (text)
        std::strcpy(get(), text);
}

auto_char_array::auto_char_array(const ZOL_CString& text)
    : auto_a_base(new char[text.length() + 1]) {
    std::strcpy(get(), text.data());
}
