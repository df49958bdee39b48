#include "library/system/zol-directory.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <climits>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-system.h"

namespace {

ZOL_TreeObject look(int directory, const char* name, const ZOL_CString& path,
                    ZOL_FileIOException::ErrorCase errorCase) {
    struct stat status;
    if (::fstatat(directory, name, &status, AT_SYMLINK_NOFOLLOW) != 0)
        throw ZOL_FileIOException(path, errno, errorCase);
    return {directory, name, path, status.st_mode};
}

void walk(const ZOL_TreeObject& object, const ZOL_TreeVisitor& visit) {
    if (S_ISDIR(object.mode)) {
        const auto directory = ZOL_openDirectory(object.directory, object.name, O_NOFOLLOW);
        if (!directory)
            throw ZOL_FileIOException(object.path, errno, ZOL_FileIOException::OPEN_FAILED);
        const ZOL_CString prefix = object.path == "/" ? "/" : object.path + "/";
        for (const std::string& name : ZOL_namesIn(directory, object.path))
            walk(look(::dirfd(directory.get()), name.c_str(), prefix + name.c_str(),
                      ZOL_FileIOException::READ_FAILED),
                 visit);
    }
    visit(object);
}

// Walks along a path link by link, and remembers which user was the first to lead root elsewhere.
class PathWalk {
public:
    explicit PathWalk(const ZOL_CString& path) : mAhead(path.data()) {}

    ZOL_Descriptor toDirectory() {
        while (mHere.isValid() && !isAtEnd())
            enter(takeName());
        return arrive();
    }

    ZOL_FilePlace toFile() {
        std::string name = takeName();
        while (mHere.isValid() && (!isAtEnd() || isLink(name))) {
            mIsFileLink = isAtEnd();
            enter(name);
            name = takeName();
        }
        return {arrive(), name.c_str()};
    }

private:
    bool isAtEnd() const { return mAhead.find_first_not_of('/') == mAhead.npos; }

    bool isLink(const std::string& name) const {
        struct stat status;
        return ::fstatat(mHere.get(), name.c_str(), &status, AT_SYMLINK_NOFOLLOW) == 0 &&
               S_ISLNK(status.st_mode);
    }

    ZOL_Descriptor arrive() {
        struct stat status;
        if (mLeader != 0 && mHere.isValid() &&
            (::fstat(mHere.get(), &status) != 0 || status.st_uid != mLeader))
            fail(EPERM);
        return std::move(mHere);
    }

    // "." at the end.
    std::string takeName() {
        if (isAtEnd())
            return ".";
        const std::size_t start = mAhead.find_first_not_of('/');
        const std::size_t end = std::min(mAhead.find('/', start), mAhead.size());
        const std::string name = mAhead.substr(start, end - start);
        mAhead.erase(0, end);
        return name;
    }

    void enter(const std::string& name) {
        constexpr int ITSELF = O_PATH | O_NOFOLLOW | O_CLOEXEC;
        ZOL_Descriptor next(::openat(mHere.get(), name.c_str(), ITSELF | O_DIRECTORY));
        if (!next.isValid() && errno == ENOTDIR)
            follow(ZOL_Descriptor(::openat(mHere.get(), name.c_str(), ITSELF)));
        else
            mHere = std::move(next);
    }

    void follow(const ZOL_Descriptor& link) {
        constexpr int MOST_LINKS = 40;
        struct stat status;
        char target[PATH_MAX];
        const ssize_t length = ::readlinkat(link.get(), "", target, sizeof target);
        if (length <= 0 || ::fstat(link.get(), &status) != 0)
            return fail(ENOTDIR);
        if (++mLinks > MOST_LINKS)
            return fail(ELOOP);
        if (mLeader == 0 && status.st_uid != ::geteuid() && (::getuid() == 0 || mIsFileLink))
            mLeader = status.st_uid;
        mAhead.insert(0, target, length);
        if (target[0] == '/')
            mHere = openRoot();
    }

    void fail(int errorNumber) {
        mHere = ZOL_Descriptor();
        errno = errorNumber;
    }

    static ZOL_Descriptor openRoot() { return ZOL_Descriptor(::open("/", O_PATH | O_CLOEXEC)); }

    std::string mAhead;
    ZOL_Descriptor mHere = openRoot();
    int mLinks = 0;
    // 0 while all links were root's own. Others than root go wherever their rights let them, but a
    // stranger's link in /tmp must not make them write to a file of their own.
    uid_t mLeader = 0;
    bool mIsFileLink = false;
};

}  // namespace

ZOL_Descriptor ZOL_openDirectoryOf(const ZOL_CString& file) {
    return PathWalk(ZOL_System::dirname(ZOL_System::getFullPathName(file))).toDirectory();
}

bool ZOL_isRootsOwn(const ZOL_Descriptor& directory) {
    struct stat status;
    if (::fstat(directory.get(), &status) != 0 || status.st_uid != 0)
        return false;
    const mode_t othersMayWrite = status.st_gid == 0 ? S_IWOTH : S_IWGRP | S_IWOTH;
    return S_ISLNK(status.st_mode) || (status.st_mode & othersMayWrite) == 0;
}

bool ZOL_isSameFile(const ZOL_CString& one, const ZOL_CString& other) {
    struct stat first;
    struct stat second;
    return ::stat(one.data(), &first) == 0 && ::stat(other.data(), &second) == 0 &&
           first.st_dev == second.st_dev && first.st_ino == second.st_ino;
}

ZOL_FilePlace ZOL_findPlaceOf(const ZOL_CString& file) {
    return PathWalk(ZOL_System::getFullPathName(file)).toFile();
}

ZOL_Descriptor ZOL_openOutput(const ZOL_CString& file, int flags, mode_t mode) {
    return ZOL_openOutput({ZOL_openDirectoryOf(file), ZOL_System::basename(file, "")}, flags, mode);
}

ZOL_Descriptor ZOL_openOutput(const ZOL_FilePlace& place, int flags, mode_t mode) {
    if (!place.directory.isValid())
        return ZOL_Descriptor();
    // Waiting for the reader of a planted pipe would last forever.
    constexpr int SAFELY = O_WRONLY | O_NOFOLLOW | O_NONBLOCK | O_NOCTTY | O_CLOEXEC;
    ZOL_Descriptor output(
        ::openat(place.directory.get(), place.name.data(), SAFELY | (flags & ~O_TRUNC), mode));
    if (!output.isValid())
        return output;
    ::fcntl(output.get(), F_SETFL, flags);
    struct stat status;
    if (::fstat(output.get(), &status) != 0 || !S_ISREG(status.st_mode))
        return output;
    if (status.st_nlink > 1 && !(::getuid() == 0 && ZOL_isRootsOwn(place.directory)))
        errno = EPERM;
    else if (!(flags & O_TRUNC) || ::ftruncate(output.get(), 0) == 0)
        return output;
    return ZOL_Descriptor();
}

ZOL_OpenDirectory ZOL_openDirectory(int parent, const char* name, int flags) {
    ZOL_Descriptor descriptor(
        ::openat(parent, name, O_RDONLY | O_DIRECTORY | O_CLOEXEC | O_NONBLOCK | flags));
    ZOL_OpenDirectory result(descriptor.isValid() ? ::fdopendir(descriptor.get()) : nullptr,
                             ::closedir);
    if (result)
        descriptor.release();
    return result;
}

// All names at once: a directory may skip some when it changes between two reads.
std::vector<std::string> ZOL_namesIn(const ZOL_OpenDirectory& directory, const ZOL_CString& path) {
    std::vector<std::string> names;
    for (errno = 0; const dirent* entry = ::readdir(directory.get()); errno = 0) {
        const std::string name = entry->d_name;
        if (name != "." && name != "..")
            names.push_back(name);
    }
    if (errno != 0)
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::RESOLVE_FAILED);
    return names;
}

void ZOL_walkTree(const ZOL_CString& start, const ZOL_TreeVisitor& visit) {
    walk(look(AT_FDCWD, start.data(), start, ZOL_FileIOException::OPEN_FAILED), visit);
}
