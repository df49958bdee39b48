#include "collectors/zol-runlog.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

#include "library/base/zol-descriptor.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-file.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-system.h"
#include "library/base/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-runlog";

bool isOurs(const ZOL_Descriptor& log, unsigned int userid) {
    struct stat status;
    return ::fstat(log.get(), &status) == 0 && S_ISREG(status.st_mode) && status.st_nlink == 1 &&
           (status.st_uid == 0 || status.st_uid == userid);
}

}  // namespace

ZOL_CString ZOL_takeRunLog(const ZOL_CString& name, unsigned int userid) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    const ZOL_Descriptor log(::open(name.data(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    if (!log.isValid())
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    if (!isOurs(log, userid))
        throw ZOL_FileIOException(name, EPERM, ZOL_FileIOException::OPEN_FAILED);
    const ZOL_CString text = ZOL_File(log.path(), "r").readToEnd();
    ZOL_File::removeFile(name);
    return text;
}
