#include <algorithm>
#include <filesystem>
#include <string>
#include <string_view>

#include "library/base/zol-string.h"
#include "library/system/zol-system.h"

// The work is done on wide texts. Widening keeps every byte of an 8-bit path, whatever its
// encoding.
namespace {

ZOL_WString wide(const ZOL_CString& text) {
    return ZOL_WString(text, ZOL_WString::ascii);
}

// -1 when there is none but at the end.
long lastSlash(const ZOL_WString& path) {
    const std::wstring_view text(path.data(), path.length());
    const auto slash = text.substr(0, text.find_last_not_of('/') + 1).rfind('/');
    return slash == text.npos ? -1 : slash;
}

}  // namespace

ZOL_WString ZOL_System::dirname(const ZOL_WString& path) {
    const long slash = lastSlash(path);
    return slash < 0 ? path : path(0, std::max(slash, 1L));
}

ZOL_WString ZOL_System::basename(const ZOL_WString& path, const ZOL_WString& suffix) {
    const long slash = lastSlash(path);
    const ZOL_WString name = slash > 0 ? path(slash + 1) : path;
    const long end = suffix.isNull() ? -1 : name.index(suffix, 0, ZOL_WString::ignoreCase);
    return end < 0 ? name : name(0, end);
}

ZOL_WString ZOL_System::normalizeFileName(const ZOL_WString& path) {
    const bool isAbsolute = path.first(L'/') == 0;
    ZOL_WTokenizer components(path);
    ZOL_WString component = components(L"/");
    if (!isAbsolute && (component == L"." || component == L".."))
        return getFullPathName(path);

    ZOL_WString result;
    for (; !component.isNull(); component = components(L"/"))
        if (component == L"..")
            result = result(0, std::max(result.last(L'/'), 0L));
        else if (component != L".")
            result.append(L'/').append(component);
    if (result.isNull())
        return isAbsolute ? L"/" : L"";
    return isAbsolute ? result : result(1);
}

ZOL_WString ZOL_System::getFullPathName(const ZOL_WString& path, const ZOL_WString& directory) {
    if (path.isNull() || path.first(L'/') == 0)
        return normalizeFileName(path);
    return normalizeFileName(directory + L"/" + path);
}

ZOL_WString ZOL_System::getFullPathName(const ZOL_WString& path) {
    return getFullPathName(path, getWorkingDirectory());
}

ZOL_WString ZOL_System::getWorkingDirectory() {
    std::error_code error;
    const std::string directory = std::filesystem::current_path(error).native();
    // A removed directory has no path; the callers need an absolute one.
    return ZOL_WString(error ? "/" : directory.c_str(), ZOL_WString::ascii);
}

ZOL_CString ZOL_System::dirname(const ZOL_CString& path) {
    return dirname(wide(path)).toAscii();
}

ZOL_CString ZOL_System::basename(const ZOL_CString& path, const ZOL_CString& suffix) {
    return basename(wide(path), wide(suffix)).toAscii();
}

ZOL_CString ZOL_System::normalizeFileName(const ZOL_CString& path) {
    return normalizeFileName(wide(path)).toAscii();
}

ZOL_CString ZOL_System::getFullPathName(const ZOL_CString& path, const ZOL_CString& directory) {
    return getFullPathName(wide(path), wide(directory)).toAscii();
}

ZOL_CString ZOL_System::getFullPathName(const ZOL_CString& path) {
    return getFullPathName(wide(path)).toAscii();
}
