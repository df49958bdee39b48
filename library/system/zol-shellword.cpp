#include "library/system/zol-shellword.h"

#include <string_view>

#define LETTERS "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_"
#define DIGITS "0123456789"

bool ZOL_consistsOf(const char* characters, const ZOL_CString& value) {
    const std::string_view text(value.data(), value.length());
    return !text.empty() && text.find_first_not_of(characters) == text.npos;
}

ZOL_CString ZOL_shellWord(const ZOL_CString& value) {
    return ZOL_consistsOf(LETTERS DIGITS "./:@%+=,-", value) ? value : ZOL_shellQuoted(value);
}

ZOL_CString ZOL_shellQuoted(const ZOL_CString& value) {
    return "'" + value.replaceAll("'", "'\\''") + "'";
}

ZOL_CString ZOL_shellDoubleQuoted(const ZOL_CString& value) {
    ZOL_CString escaped = value;
    for (const char* special : {"\\", "\"", "$", "`"})
        escaped = escaped.replaceAll(special, ZOL_CString("\\") + special);
    return "\"" + escaped + "\"";
}

ZOL_CString ZOL_shellPath(const ZOL_CString& path) {
    return ZOL_shellQuoted(path.first('-') == 0 ? "./" + path : path);
}

bool ZOL_isShellVariable(const ZOL_CString& name) {
    return ZOL_consistsOf(LETTERS DIGITS, name) && ZOL_consistsOf(LETTERS, name(0, 1));
}
