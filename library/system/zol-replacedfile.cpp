/*
 * Writes new content beside a file and moves it into place in one step. The constructor looks at
 * what stands under the name and makes the new file, without a name where the file system allows
 * that; mNewName is set once it gets one of its own. close and closeAsFirst both run finish first,
 * so a failed write raises before the target changes. Each replacement is a new inode, which is
 * why lock must check that the file it has locked still bears the name.
 */
#include "library/system/zol-replacedfile.h"

#include <fcntl.h>
#include <linux/limits.h>
#include <sys/sysmacros.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <string>
#include <utility>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-replacedfile";

// Those of local file systems and of NFS.
constexpr const char* ACCESS_LISTS[] = {"system.posix_acl_access", "system.nfs4_acl"};

// The first file of process 4711 is kdr4711.1.new; the counter keeps several files of one process
// apart.
ZOL_CString newName() {
    static std::atomic<long> count;
    return "kdr" + ZOL_System::toCString(static_cast<long>(ZOL_System::getpid())) + "." +
           ZOL_System::toCString(++count) + ".new";
}

// Empty when the file has none.
std::string accessListOf(const ZOL_CString& file, const char* name) {
    std::string list(XATTR_SIZE_MAX, '\0');
    // getxattr gives -1 for a missing or unsupported list, which becomes length 0 here.
    list.resize(std::max(::getxattr(file.data(), name, list.data(), list.size()), ssize_t(0)));
    return list;
}

// The new file may have inherited a list of the directory's.
bool copyAccessLists(const ZOL_CString& from, const ZOL_CString& to) {
    for (const char* name : ACCESS_LISTS) {
        const std::string list = accessListOf(from, name);
        // Also true when both have none, so a file system that does not know this kind of list is
        // not asked to change it.
        if (list == accessListOf(to, name))
            continue;
        const int result = list.empty() ? ::removexattr(to.data(), name)
                                        : ::setxattr(to.data(), name, list.data(), list.size(), 0);
        if (result != 0)
            return false;
    }
    return true;
}

// The order matters. The owner comes first, while the file still has mode 0600, so that no wider
// rights are given under the wrong owner or group. The mode comes last, because setting an access
// list can change the mode bits. Only the nine permission bits are copied: 04755 becomes 0755.
bool makeLike(const ZOL_Descriptor& file, const ZOL_Descriptor& old) {
    struct stat status;
    return ::fstat(old.get(), &status) == 0 &&
           ::fchown(file.get(), status.st_uid, status.st_gid) == 0 &&
           copyAccessLists(old.path(), file.path()) &&
           ::fchmod(file.get(), status.st_mode & ACCESSPERMS) == 0;
}

bool isRegular(const ZOL_Descriptor& file) {
    struct stat status;
    return ::fstat(file.get(), &status) == 0 && S_ISREG(status.st_mode);
}

// A name is on the disk when the directory is. Who may not read the directory cannot see to that.
void syncDirectory(const ZOL_Descriptor& directory) {
    ::fsync(ZOL_Descriptor(::openat(directory.get(), ".", O_RDONLY | O_CLOEXEC)).get());
}

// The process that holds the lock, or 0: the kernel names none on another host or in another
// container, on some file systems none at all, and for a shell script its command flock, which has
// ended.
int holderOf(const ZOL_Descriptor& file) {
    struct stat status = {};
    ::fstat(file.get(), &status);
    // Built as /proc/locks writes it: inode 1234 on device 8:1 is 08:01:1234.
    char wanted[50];
    std::snprintf(wanted, sizeof wanted, "%02x:%02x:%lu", major(status.st_dev),
                  minor(status.st_dev), status.st_ino);
    std::ifstream locks("/proc/locks");
    for (std::string line; std::getline(locks, line);) {
        int process;
        char locked[50];
        // Entries of processes that still wait have an arrow before FLOCK and do not match. Signal
        // 0 only asks whether the process exists, and EPERM means that it does, under another
        // user.
        if (std::sscanf(line.c_str(), "%*s FLOCK %*s %*s %d %49s", &process, locked) == 2 &&
            locked == std::string(wanted) && (::kill(process, 0) == 0 || errno == EPERM))
            return process;
    }
    return 0;
}

}  // namespace

ZOL_ReplacedFile::ZOL_ReplacedFile(const ZOL_CString& path, mode_t newMode)
    : mPlace(ZOL_findPlaceOf(path)), mNewPath(mPlace.directory.path() + "/" + newName()) {
    if (!mPlace.directory.isValid())
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
    ZOL_OPERATION(APPLICATION_MIN);
    // O_PATH only refers to the object: a device is not opened and a pipe does not wait for its
    // other side.
    const ZOL_Descriptor old(
        ::openat(mPlace.directory.get(), mPlace.name.data(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
    mIsReplaced = !old.isValid() || isRegular(old);
    if (!mIsReplaced)
        take(ZOL_openOutput(mPlace, O_TRUNC), path, "wb");
    else
        take(old.isValid() ? createLike(old, path) : create(newMode), path, "wb");
}

ZOL_Descriptor ZOL_ReplacedFile::create(mode_t mode) {
    constexpr int NAMELESS = O_TMPFILE | O_WRONLY | O_CLOEXEC;
    ZOL_Descriptor file(::openat(mPlace.directory.get(), ".", NAMELESS, mode));
    if (file.isValid())
        return file;
    ::unlink(mNewPath.data());
    // O_EXCL refuses whatever has appeared under the name since the unlink. mNewName is set only
    // after success, as its destructor removes the name.
    file = ZOL_Descriptor(::open(mNewPath.data(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode));
    if (file.isValid())
        mNewName.emplace(mNewPath);
    return file;
}

ZOL_Descriptor ZOL_ReplacedFile::createLike(const ZOL_Descriptor& old, const ZOL_CString& path) {
    ZOL_Descriptor file = create(0600);
    if (file.isValid() && makeLike(file, old))
        return file;
    // Saved at once, since later calls may overwrite errno.
    const int error = errno;
    if (error != EACCES && error != EPERM)
        throw ZOL_FileIOException(path, error, ZOL_FileIOException::OPEN_FAILED);
    throw ZOL_FileIOException(ZOL_WString(path, ZOL_WString::ascii),
                              ZOL_NlsWrapper_getMessage(8369, "HVT8369E", path.data(), error,
                                                        zol_errno_text(error).data()),
                              ZOL_FileIOException::OPEN_FAILED);
}

bool ZOL_ReplacedFile::link(int directory, const ZOL_CString& name) const {
    const ZOL_CString file = ZOL_Descriptor::pathOf(::fileno(stream()));
    // The flag makes linkat follow the descriptor's path to the open file, which is how a nameless
    // file gets a name.
    return ::linkat(AT_FDCWD, file.data(), directory, name.data(), AT_SYMLINK_FOLLOW) == 0;
}

bool ZOL_ReplacedFile::moveToFreePlace() const {
    // linkat never overwrites, so the test for a free name and the taking of it are one step.
    // errno stays as the failed call left it, for closeAsFirst.
    if (link(mPlace.directory.get(), mPlace.name))
        return true;
    // File systems without hard links need names for all files, so this one has its own.
    return errno != EEXIST && mNewName &&
           ::renameat2(AT_FDCWD, mNewPath.data(), mPlace.directory.get(), mPlace.name.data(),
                       RENAME_NOREPLACE) == 0;
}

void ZOL_ReplacedFile::finish() {
    // A write that failed may have been the caller's last one.
    if (std::ferror(stream()) != 0)
        throw ZOL_FileIOException(getFileName(), EIO, ZOL_FileIOException::WRITE_FAILED);
    // Before any change of names: after a crash, the name could otherwise lead to a file whose
    // content never reached the disk.
    sync();
}

void ZOL_ReplacedFile::close() {
    if (!isValid() || !mIsReplaced)
        return ZOL_File::close();
    finish();
    // Only a rename can replace an existing name, and it needs a name to start from. mNewName is
    // set before the link, so that the name is removed also if a signal or an error follows.
    if (!mNewName) {
        mNewName.emplace(mNewPath);
        ::unlink(mNewPath.data());
        if (!link(AT_FDCWD, mNewPath))
            throw ZOL_FileIOException(getFileName(), errno, ZOL_FileIOException::WRITE_FAILED);
    }
    ZOL_File::close();
    if (::renameat(AT_FDCWD, mNewPath.data(), mPlace.directory.get(), mPlace.name.data()) != 0)
        throw ZOL_FileIOException(getFileName(), errno, ZOL_FileIOException::WRITE_FAILED);
    // Must follow the rename: the destructor unlinks the name, and earlier that would remove the
    // new file.
    mNewName.reset();
    syncDirectory(mPlace.directory);
}

bool ZOL_ReplacedFile::closeAsFirst(mode_t mode) {
    finish();
    // Once it has a name, others may put something else in its place.
    const bool hasMode = !mIsReplaced || ::fchmod(::fileno(stream()), mode) == 0;
    const bool isFirst = hasMode && moveToFreePlace();
    // EEXIST is an answer, not an error: somebody else's file is there, and the caller gets false.
    if (!isFirst && errno != EEXIST)
        throw ZOL_FileIOException(getFileName(), errno, ZOL_FileIOException::WRITE_FAILED);
    ZOL_File::close();
    syncDirectory(mPlace.directory);
    return isFirst;
}

// If the holder replaces the file while we wait, we get the lock of the old inode, which no longer
// has this name. Its descriptor is then closed, and the loop opens and locks the new file.
ZOL_Descriptor ZOL_ReplacedFile::lock(const ZOL_CString& path) {
    for (;;) {
        ZOL_Descriptor file(::open(path.data(), O_RDWR | O_NONBLOCK | O_NOCTTY | O_CLOEXEC));
        // On a busy disk each of many savers takes its time.
        if (!file.isValid() || !ZOL_Descriptor::lock(file.get(), 30))
            throwNotLocked(file, path, errno);
        // Whoever held it before may have put another one in its place.
        if (ZOL_isSameFile(file.path(), path))
            return file;
    }
}

void ZOL_ReplacedFile::throwNotLocked(const ZOL_Descriptor& file, const ZOL_CString& path,
                                      int error) {
    // EWOULDBLOCK alone means that somebody else holds the lock; for other errors, a search for a
    // holder would mislead.
    if (error != EWOULDBLOCK)
        throw ZOL_FileIOException(path, error, ZOL_FileIOException::OPEN_FAILED);
    const int holder = holderOf(file);
    throw ZOL_FileIOException(ZOL_WString(path, ZOL_WString::ascii),
                              holder != 0
                                  ? ZOL_NlsWrapper_getMessage(8371, "HVT8371E", path.data(), holder)
                                  : ZOL_NlsWrapper_getMessage(8372, "HVT8372E", path.data()),
                              ZOL_FileIOException::OPEN_FAILED);
}
