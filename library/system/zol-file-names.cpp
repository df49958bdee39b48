/*
 * Brings paths into other forms: absolute, resolved through links, or shortened component by
 * component. trimmFileName feeds the components to a CanonicalPath, which holds the path as
 * shortened so far, and canon_stat tells it whether a directory stands there. The components are
 * views into the caller's text, which must outlive the CanonicalPath. realpath raises an exception
 * when it fails, while trimmFileName and symLink return a null string.
 */
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-file-names";

class CanonicalPath {
public:
    // The root is what leads the path: no, one or two slashes.
    explicit CanonicalPath(std::string_view root) : mRoot(root) {}

    void append(std::string_view component) { mComponents.push_back(component); }

    // A leading "." or ".." cannot be cancelled, so going back from ".." gives "../..". Below a
    // root nothing is added, since "/.." is "/" itself.
    void goBack() {
        const bool isAtStart =
            mComponents.empty() || mComponents.back() == "." || mComponents.back() == "..";
        if (!isAtStart)
            mComponents.pop_back();
        else if (mRoot.empty())
            mComponents.push_back("..");
    }

    // Each component brings a slash and the last one is taken off again. A relative path that has
    // cancelled itself out, such as "a/..", becomes ".".
    std::string text() const {
        std::string result(mRoot);
        for (std::string_view component : mComponents)
            result.append(component).append("/");
        if (!mComponents.empty())
            result.pop_back();
        return result.empty() ? "." : result;
    }

    bool isDirectory() const { return ZOL_File::canon_stat(text().data()) == 1; }

private:
    std::string_view mRoot;
    std::vector<std::string_view> mComponents;
};

}  // namespace

bool ZOL_File::isAbsolute(const ZOL_WString& path) {
    return path.first(L'/') == 0;
}

ZOL_CString ZOL_File::fullPathname(const ZOL_CString& path) {
    return ZOL_System::getFullPathName(path);
}

ZOL_CString ZOL_File::lastPathcomponent(const ZOL_CString& path) {
    return ZOL_System::basename(path, "");
}

// With keepLast only the directory part is resolved, so a link in the last place remains visible
// as a link instead of turning into its target.
ZOL_CString ZOL_File::realpath(const ZOL_CString& path, bool keepLast) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    // The directory part of a bare name would be the name itself.
    const bool isBare = !path.isNull() && path.first('/') != 0;
    const ZOL_CString located = isBare ? "./" + path : path;
    char resolved[PATH_MAX];
    if (!::realpath((keepLast ? ZOL_System::dirname(located) : path).data(), resolved))
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::RESOLVE_FAILED);
    return keepLast ? ZOL_System::getFullPathName(lastPathcomponent(located), resolved) : resolved;
}

// The "/." makes stat fail for a plain file and go through a link to its directory. Every failure
// gives 0, a denied access too.
int ZOL_File::canon_stat(const char* path) {
    struct stat status;
    return ::stat((ZOL_CString(path) + "/.").data(), &status) == 0 && S_ISDIR(status.st_mode);
}

ZOL_CString ZOL_File::trimmFileName(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const std::string_view text(path.data(), path.length());
    const size_t slashes = std::min(text.find_first_not_of('/'), text.size());
    // Exactly two leading slashes are kept, as POSIX lets them have a meaning of their own; three
    // or more count as one.
    CanonicalPath result(text.substr(0, slashes <= 2 ? slashes : 1));
    for (size_t start = slashes; start < text.size();) {
        const size_t end = std::min(text.find('/', start), text.size());
        const size_t next = std::min(text.find_first_not_of('/', end), text.size());
        const std::string_view component = text.substr(start, end - start);
        // Dots at the start of a relative path stay.
        const bool isFirst = start == 0;
        const bool goesBack = !isFirst && component == "..";
        // For "a/../b" with a missing "a" the system would refuse the path, so the answer is null
        // and not a "b" that might work.
        if (goesBack && !result.isDirectory())
            return ZOL_CString();
        if (goesBack)
            result.goBack();
        else if (isFirst || component != ".")
            result.append(component);
        // "//" and "/./" say that a directory stands in front of them.
        const bool saysDirectory = next - end > 1 || (component == "." && next > end);
        if (saysDirectory && !result.isDirectory())
            return ZOL_CString();
        start = next;
    }
    return result.text().data();
}

ZOL_CString ZOL_File::symLink(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    char target[PATH_MAX];
    // readlink writes no terminating zero, hence the length. For anything but a link it returns
    // -1, and the result is null.
    const ssize_t length = ::readlink(path.data(), target, sizeof target);
    const ZOL_CString result = length > 0 ? ZOL_CString(target, length) : ZOL_CString();
    ZOL_TRACE_VALUE(APPLICATION_MIN, result.data());
    return result;
}
