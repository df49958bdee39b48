#include "run/zol-statefile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-replacedfile.h"
#include "library/system/zol-system.h"
#include "library/system/zol-trustedfile.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-statefile";

ZOL_TrustRule ownersRule() {
    return {{ZOL_System::getuid()}, ZOL_TrustRule::SECOND_NAME};
}

// "mktemp" makes an empty file, and a directory cannot hold facts.
bool holdsNothing(const ZOL_Descriptor& file) {
    struct stat status;
    return ::fstat(file.get(), &status) == 0 && (S_ISDIR(status.st_mode) || status.st_size == 0);
}

// New facts must not go to where a planted link leads, nor get the owner and mode of a file that
// others can change.
void removeForeignFile(const ZOL_CString& path) {
    const ZOL_Descriptor directory = ZOL_openDirectoryOf(path);
    const ZOL_CString name = ZOL_System::basename(path, "");
    struct stat old;
    if (::fstatat(directory.get(), name.data(), &old, AT_SYMLINK_NOFOLLOW) != 0)
        return;
    const bool isForeign = S_ISREG(old.st_mode) && (old.st_uid != ZOL_System::getuid() ||
                                                    !ZOL_isTrusted(old, ownersRule()));
    if (isForeign || S_ISLNK(old.st_mode))
        ::unlinkat(directory.get(), name.data(), 0);
}

bool alreadyHolds(const ZOL_CString& path, const ZOL_CString& text) {
    try {
        return ZOL_readStateFile(path) == text;
    } catch (const ZOL_FileIOException&) {
        return false;
    }
}

}  // namespace

ZOL_CString ZOL_readStateFile(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    const ZOL_Descriptor file = ZOL_openInput(path);
    if (file.isValid() ? holdsNothing(file) : errno == ENOENT)
        return "";
    if (!file.isValid())
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
    if (!ZOL_isTrusted(file, ownersRule()))
        throw ZOL_FileIOException(ZOL_WString(path, ZOL_WString::ascii),
                                  ZOL_NlsWrapper_getMessage(6852, "FOREIGN_FACTS", path.data()),
                                  ZOL_FileIOException::OPEN_FAILED);
    ZOL_TRACE(APPLICATION_MIN, "Reading from file " << path);
    return ZOL_File(file.path(), "r").readToEnd();
}

void ZOL_writeStateFile(const ZOL_CString& path, const ZOL_CString& text) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (alreadyHolds(path, text))
        return;
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    removeForeignFile(path);
    ZOL_ReplacedFile file(path);
    file.write(text);
    file.close();
}
