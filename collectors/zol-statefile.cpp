#include "collectors/zol-statefile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

#include "library/base/zol-directory.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-file.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-system.h"
#include "library/base/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-statefile";

bool isTrusted(const struct stat& status) {
    return S_ISREG(status.st_mode) && (status.st_mode & (S_IWGRP | S_IWOTH)) == 0 &&
           (status.st_uid == 0 || status.st_uid == ZOL_System::getuid());
}

// Devices stay what they are, and a directory is refused when it is opened. In a directory where
// the user may only write to the file, he has to do without the safety of a new one.
bool isReplaceable(const ZOL_Descriptor& directory, const struct stat& old) {
    const bool isFile = S_ISREG(old.st_mode) || S_ISLNK(old.st_mode);
    return isFile && ::faccessat(directory.get(), ".", W_OK | X_OK, AT_EACCESS) == 0;
}

void write(ZOL_Descriptor descriptor, const ZOL_CString& path, const ZOL_CString& text) {
    ZOL_File file;
    file.take(std::move(descriptor), path, "wb");
    file.write(text);
    file.close();
}

void replace(const ZOL_Descriptor& directory, const ZOL_CString& path, const ZOL_CString& text,
             mode_t mode) {
    const ZOL_CString name = ZOL_System::basename(path, "");
    const ZOL_CString newName = name + "." + ZOL_System::toCString(ZOL_System::getpid());
    constexpr int NEW = O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC;
    ::unlinkat(directory.get(), newName.data(), 0);
    try {
        ZOL_Descriptor file(::openat(directory.get(), newName.data(), NEW, 0600));
        if (file.isValid())
            ::fchmod(file.get(), mode);
        write(std::move(file), path, text);
        if (::renameat(directory.get(), newName.data(), directory.get(), name.data()) != 0)
            throw ZOL_FileIOException(path, errno, ZOL_FileIOException::WRITE_FAILED);
    } catch (...) {
        ::unlinkat(directory.get(), newName.data(), 0);
        throw;
    }
}

}  // namespace

ZOL_CString ZOL_readStateFile(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    const ZOL_Descriptor file(::open(path.data(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    struct stat status;
    if (!file.isValid() && errno == ENOENT)
        return "";
    if (!file.isValid() || ::fstat(file.get(), &status) != 0)
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
    if (S_ISDIR(status.st_mode) || status.st_size == 0)
        return "";
    if (!isTrusted(status))
        throw ZOL_FileIOException(path, EPERM, ZOL_FileIOException::OPEN_FAILED);
    ZOL_TRACE(APPLICATION_MIN, "Reading from file " << path);
    return ZOL_File(file.path(), "r").readToEnd();
}

void ZOL_writeStateFile(const ZOL_CString& path, const ZOL_CString& text) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    const ZOL_Descriptor directory = ZOL_openDirectoryOf(path);
    if (!directory.isValid())
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
    struct stat old;
    if (::fstatat(directory.get(), ZOL_System::basename(path, "").data(), &old,
                  AT_SYMLINK_NOFOLLOW) != 0)
        return replace(directory, path, text, 0600);
    if (isReplaceable(directory, old))
        return replace(directory, path, text, isTrusted(old) ? old.st_mode & ACCESSPERMS : 0600);
    write(ZOL_openOutput(path, O_TRUNC), path, text);
}
