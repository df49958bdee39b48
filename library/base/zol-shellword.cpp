/*
 * Builds single words for a POSIX shell command line out of arbitrary texts.
 */
#include "library/base/zol-shellword.h"

#include <string_view>

ZOL_CString ZOL_shellWord(const ZOL_CString& value) {
    static constexpr char ORDINARY[] =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_./:@%+=,-";
    const std::string_view text(value.data(), value.length());
    // Unquoted, an empty text would vanish from the command.
    const bool isOrdinary = !text.empty() && text.find_first_not_of(ORDINARY) == text.npos;
    return isOrdinary ? value : ZOL_shellQuoted(value);
}

ZOL_CString ZOL_shellQuoted(const ZOL_CString& value) {
    // it's becomes 'it'\''s'.
    return "'" + value.replaceAll("'", "'\\''") + "'";
}

ZOL_CString ZOL_shellPath(const ZOL_CString& path) {
    // A leading hyphen would read as an option.
    return ZOL_shellQuoted(path.first('-') == 0 ? "./" + path : path);
}
