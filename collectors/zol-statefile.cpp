#include "collectors/zol-statefile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "library/base/zol-descriptor.h"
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
bool isReplaceable(const ZOL_CString& path, const struct stat& old) {
    const bool isFile = S_ISREG(old.st_mode) || S_ISLNK(old.st_mode);
    return isFile &&
           ::faccessat(AT_FDCWD, ZOL_System::dirname(path).data(), W_OK | X_OK, AT_EACCESS) == 0;
}

void replace(const ZOL_CString& path, const ZOL_CString& text, mode_t mode) {
    ZOL_File file;
    file.openUnique(path + ".XXXXXX", "wb");
    try {
        file.write(text);
        file.close();
        ZOL_File::changeMode(mode, file.getFileName());
        ZOL_File::renameFile(file.getFileName(), path);
    } catch (...) {
        ::unlink(file.getFileName().data());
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
    return ZOL_File("/proc/self/fd/" + ZOL_System::toCString(file.get()), "r").readToEnd();
}

void ZOL_writeStateFile(const ZOL_CString& path, const ZOL_CString& text) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    struct stat old;
    if (::lstat(path.data(), &old) != 0)
        return replace(path, text, 0600);
    if (isReplaceable(path, old))
        return replace(path, text, isTrusted(old) ? old.st_mode & ACCESSPERMS : 0600);
    ZOL_File file(path, "wb");
    file.write(text);
    file.close();
}
