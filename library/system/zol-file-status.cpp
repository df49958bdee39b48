/*
 * Asks for and changes what the system records about a file: type, size, owner, mode and times.
 * The getters all go through getFileStat, one stat call each, so two getters in a row may see
 * different states. Links are followed throughout, for reading as for changing.
 * transferFileAttributes combines the setters to give one file the owner and times of another.
 */
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-time.h"
#include "library/system/zol-file.h"

namespace {

constexpr char SOURCE[] = "zol-file-status";

// utimensat sets both times in one call, so whoever changes one must pass the present value of the
// other.
void setTimes(const ZOL_CString& path, const timespec& access, const timespec& modification,
              ZOL_FileIOException::ErrorCase errorCase) {
    const timespec times[] = {access, modification};
    if (::utimensat(AT_FDCWD, path.data(), times, 0) != 0)
        throw ZOL_FileIOException(path, errno, errorCase);
}

timespec wholeSeconds(const ZOL_Time& time) {
    return {time.seconds(), 0};
}

}  // namespace

// Whatever is not a directory counts as TYPE_FILE here: /dev/null exists as a file, though
// isOfType denies that for its mode. A link without a target does not exist.
bool ZOL_File::exists(const ZOL_CString& path, Type type) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    struct stat status;
    if (::stat(path.data(), &status) == 0)
        return (type & (S_ISDIR(status.st_mode) ? TYPE_DIRECTORY : TYPE_FILE)) != 0;
    // These errors mean that nothing can be there. Others, such as EACCES, leave the question open
    // and therefore raise an exception instead of giving false.
    for (int missing : {ENOENT, ENOTDIR, ENAMETOOLONG, EBADF})
        if (errno == missing)
            return false;
    throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
}

bool ZOL_File::isOfType(Type type, unsigned int mode) {
    switch (type) {
        case TYPE_FILE:
            return S_ISREG(mode);
        case TYPE_DIRECTORY:
            return S_ISDIR(mode);
        case TYPE_ANY:
            return S_ISREG(mode) || S_ISDIR(mode);
    }
    // Reached by a value that is none of the three enumerators.
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

struct stat ZOL_File::getFileStat(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MAX);
    struct stat status;
    if (::stat(path.data(), &status) != 0)
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::READ_FAILED);
    return status;
}

unsigned int ZOL_File::getUserid(const ZOL_CString& path) {
    return getFileStat(path).st_uid;
}

unsigned int ZOL_File::getGroupid(const ZOL_CString& path) {
    return getFileStat(path).st_gid;
}

long ZOL_File::getFileSize(const ZOL_CString& path) {
    return getFileStat(path).st_size;
}

// The type bits are included: a plain file with permissions 0644 gives 0100644. Mask them out
// before comparing permissions.
unsigned int ZOL_File::getFileflags(const ZOL_CString& path) {
    return getFileStat(path).st_mode;
}

// This is the change of the inode, which chmod and chown move as well; it is not the time of
// creation.
ZOL_Time ZOL_File::getLastChangeDate(const ZOL_CString& path) {
    return getFileStat(path).st_ctime;
}

ZOL_Time ZOL_File::getLastAccessDate(const ZOL_CString& path) {
    return getFileStat(path).st_atime;
}

ZOL_Time ZOL_File::getLastModificationDate(const ZOL_CString& path) {
    return getFileStat(path).st_mtime;
}

void ZOL_File::changeMode(unsigned int mode, const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    if (::chmod(path.data(), mode) != 0)
        throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
}

// An id of -1, converted to unsigned, leaves that owner or group as it is.
bool ZOL_File::changeOwner(const ZOL_CString& path, unsigned int userid, unsigned int groupid) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    if (::chown(path.data(), userid, groupid) != 0)
        throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
    return true;
}

bool ZOL_File::setAccessDate(const ZOL_CString& path, const ZOL_Time& time) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    // The modification time is written back with its nanoseconds; only the new access time is cut
    // to whole seconds.
    setTimes(path, wholeSeconds(time), getFileStat(path).st_mtim, ZOL_FileIOException::READ_FAILED);
    return true;
}

bool ZOL_File::setModificationDate(const ZOL_CString& path, const ZOL_Time& time) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    setTimes(path, getFileStat(path).st_atim, wholeSeconds(time),
             ZOL_FileIOException::WRITE_FAILED);
    return true;
}

bool ZOL_File::touchFile(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    // With UTIME_NOW the seconds are ignored and the system takes its own clock. A missing file is
    // not created but raises an exception.
    const timespec now = {0, UTIME_NOW};
    setTimes(path, now, now, ZOL_FileIOException::WRITE_FAILED);
    return true;
}

void ZOL_File::transferFileAttributes(const ZOL_CString& source, const ZOL_CString& target,
                                      unsigned int mode) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const struct stat status = getFileStat(source);
    // The owner comes before the mode because chown may clear the set-user-ID and set-group-ID
    // bits, which changeMode can then set again. The mode is the caller's, not that of the source.
    changeOwner(target, status.st_uid, status.st_gid);
    changeMode(mode, target);
    // st_atime and st_mtime are whole seconds, so a source time of 10.7 arrives as 10.
    setAccessDate(target, status.st_atime);
    setModificationDate(target, status.st_mtime);
}
