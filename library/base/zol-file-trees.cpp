#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <map>
#include <vector>

#include "library/base/zol-directory.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-file.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/base/zol-system.h"
#include "library/base/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-file-trees";

// Every directory and every link is expanded once, so cycles of links end.
class Expansion {
public:
    Expansion(ZOL_File::Objects& objects, ZOL_File::RecursionType type)
        : mObjects(objects), mType(type) {}

    // The caller's own directories and links are expanded whatever the type says.
    void start(const ZOL_CString& path, bool isLink) {
        if (isLink)
            mObjects.insert(path, modeOf(path));
        const ZOL_CString fullPath = real(ZOL_File::fullPathname(path));
        mFound[fullPath] = {isLink, true};
        mWaiting.push_back(fullPath);
    }

    void run() {
        ZOL_TRACE(APPLICATION_MIN, "cycle through all objects that need to be expanded");
        for (size_t i = 0; i < mWaiting.size(); ++i) {
            const ZOL_CString path = mWaiting[i];
            ZOL_TRACE(APPLICATION_MAX, "process '" << path << "'");
            if (mFound[path].isLink)
                follow(path);
            else
                read(path);
        }
        ZOL_TRACE(APPLICATION_MIN, "all directories and links have been expanded");
    }

    // The starts come first.
    ZOL_List<ZOL_CString> found(bool links) const {
        ZOL_List<ZOL_CString> result;
        for (bool starts : {true, false})
            for (const auto& [path, kind] : mFound)
                if (kind.isLink == links && kind.isStart == starts)
                    result.append(path);
        return result;
    }

private:
    struct Kind {
        bool isLink;
        bool isStart;
    };

    bool isDenied(int errorNumber) const {
        return errorNumber == EACCES && (mType & ZOL_File::RECURSE_IGNORE_ACCESS_DENIED);
    }
    bool isDangling(int errorNumber) const {
        return (errorNumber == ENOENT || errorNumber == ENOTDIR || errorNumber == ENAMETOOLONG) &&
               (mType & ZOL_File::RECURSE_IGNORE_DANGLING);
    }

    ZOL_CString real(const ZOL_CString& path) const {
        return mType & ZOL_File::RECURSE_REAL_PATHS ? ZOL_File::realpath(path, true) : path;
    }

    // 0 for what may not be looked at.
    unsigned int modeOf(const ZOL_CString& path) const {
        struct stat status;
        if (::lstat(path.data(), &status) == 0)
            return status.st_mode;
        if (!isDenied(errno))
            throw ZOL_FileIOException(path, errno, ZOL_FileIOException::READ_FAILED);
        return 0;
    }

    void add(const ZOL_CString& path, unsigned int mode) {
        mObjects.insert(path, mode);
        const int wanted = S_ISLNK(mode)   ? ZOL_File::RECURSE_FOLLOW_LINKS
                           : S_ISDIR(mode) ? ZOL_File::RECURSE_SUBDIRECTORIES
                                           : 0;
        if (mFound.try_emplace(path, Kind{S_ISLNK(mode), false}).second && (mType & wanted))
            mWaiting.push_back(path);
    }

    void read(const ZOL_CString& directory) {
        ZOL_TRACE(APPLICATION_MIN, "ZOL_File::expandDirectory(" << directory << ")");
        const ZOL_OpenDirectory open = ZOL_openDirectory(AT_FDCWD, directory.data());
        if (!open && isDenied(errno))
            return;
        if (!open)
            throw ZOL_FileIOException(directory, errno, ZOL_FileIOException::OPEN_FAILED);
        mObjects.insert(directory, modeOf(directory));
        for (const std::string& name : ZOL_namesIn(open, directory)) {
            ZOL_TRACE_VALUE(APPLICATION_MAX, name);
            const ZOL_CString path = real(ZOL_System::getFullPathName(name.c_str(), directory));
            const unsigned int mode = modeOf(path);
            if (!S_ISLNK(mode) && !S_ISDIR(mode)) {
                mObjects.insert(path, mode);
                continue;
            }
            ZOL_TRACE(APPLICATION_MIN,
                      "item: " << path << " is a " << (S_ISLNK(mode) ? "link..." : "directory..."));
            add(path, mode);
        }
    }

    void follow(const ZOL_CString& link) {
        ZOL_TRACE(APPLICATION_MAX, " .. is a link");
        char text[PATH_MAX];
        const ssize_t length = ::readlink(link.data(), text, sizeof text);
        if (length < 0 && isDenied(errno))
            return;
        if (length < 0)
            throw ZOL_FileIOException(link, errno, ZOL_FileIOException::RESOLVE_FAILED);
        const ZOL_CString target =
            ZOL_System::getFullPathName(ZOL_CString(text, length), ZOL_System::dirname(link));
        struct stat status;
        if (::lstat(target.data(), &status) == 0) {
            ZOL_TRACE(APPLICATION_MAX,
                      " adding link target "
                          << (S_ISLNK(status.st_mode)   ? "as link"
                              : S_ISDIR(status.st_mode) ? "as directory"
                                                        : "to objects as processed directory"));
            add(real(target), status.st_mode);
        } else if (!isDenied(errno) && !isDangling(errno))
            throw ZOL_FileIOException(target, errno, ZOL_FileIOException::READ_FAILED);
    }

    ZOL_File::Objects& mObjects;
    const ZOL_File::RecursionType mType;
    std::map<ZOL_CString, Kind> mFound;
    std::vector<ZOL_CString> mWaiting;
};

}  // namespace

void ZOL_File::expandDirectories(Objects& objects, ZOL_List<ZOL_CString>& directories,
                                 ZOL_List<ZOL_CString>& links, RecursionType type) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (type & RECURSE_REAL_PATHS) {
        ZOL_UnsafeMapIterator<ZOL_CString, unsigned int> object(objects);
        while (object())
            if (realpath(object.key(), true) != object.key())
                throw ZOL_IllegalStateException(ZOL_WString(object.key(), ZOL_WString::ascii),
                                                SOURCE, __LINE__);
    }
    Expansion expansion(objects, type);
    ZOL_UnsafeCollectionIterator<ZOL_CString> directory(directories);
    while (directory())
        expansion.start(directory.key(), false);
    ZOL_UnsafeCollectionIterator<ZOL_CString> link(links);
    while (link())
        expansion.start(link.key(), true);
    expansion.run();
    links = expansion.found(true);
    directories = expansion.found(false);
}

bool ZOL_File::changeOwnerOfDirectories(ZOL_List<ZOL_CString>& paths, unsigned int userid,
                                        unsigned int groupid, bool recursive) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, ZOL_System::getuid());
    ZOL_TRACE_VALUE(APPLICATION_MIN, ZOL_System::geteuid());
    const ZOL_UidGuard guard = ZOL_UidGuard::realAsEffective();
    if (ZOL_System::getuid() != 0)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6910, "HVT6910E", 0, EPERM, zol_errno_text(EPERM).data()));
    ZOL_TRACE(APPLICATION_MIN, "chown files to : " << userid << ":" << groupid);
    ZOL_List<ZOL_CString> directories;
    const auto giveAway = [&](const ZOL_TreeObject& object) {
        if (S_ISDIR(object.mode))
            directories.append(object.path);
        if (S_ISLNK(object.mode))
            return;
        ZOL_TRACE(APPLICATION_MIN, "chown file: " << object.path);
        if (::fchownat(object.directory, object.name, userid, groupid, AT_SYMLINK_NOFOLLOW) != 0)
            throw ZOL_FileIOException(object.path, errno, ZOL_FileIOException::WRITE_FAILED);
    };
    ZOL_UnsafeCollectionIterator<ZOL_CString> start(paths);
    while (start()) {
        const ZOL_CString path = fullPathname(start.key());
        const mode_t type = symLink(path).isNull() ? S_IFDIR : S_IFLNK;
        if (recursive)
            ZOL_walkTree(path, giveAway);
        else
            giveAway({AT_FDCWD, path.data(), path, type});
    }
    if (recursive)
        paths = directories;
    return true;
}
