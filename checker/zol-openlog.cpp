/*
 * Opens a log for appending and, when a new log is to be started, also empties the file and sets
 * its owner to the user of the command line. ZOL_startLog() builds on ZOL_openLog(), so nothing is
 * truncated before the type and owner of the file have been checked. Failures leave both as a
 * ZOL_FileIOException that carries the error number.
 */
#include "checker/zol-openlog.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

#include "collectors/zol-checkercmdline.h"
#include "library/base/zol-directory.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-system.h"
#include "library/base/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-openlog";

[[noreturn]] void fail(const ZOL_CString& path, ZOL_FileIOException::ErrorCase operation,
                       int error) {
    throw ZOL_FileIOException(path, error, operation);
}

// In /tmp the system may keep root from opening a file of somebody else with the request to create
// it. So this request is made only when there is no file.
ZOL_Descriptor openOrCreate(const ZOL_CString& path) {
    ZOL_Descriptor log = ZOL_openOutput(path, O_APPEND);
    // Any error but ENOENT is final, and errno is left as it is for the caller to report.
    if (log.isValid() || errno != ENOENT)
        return log;
    // If somebody else has made the file since the first attempt, O_EXCL lets this fail with
    // EEXIST instead of opening it.
    return ZOL_openOutput(path, O_APPEND | O_CREAT | O_EXCL, 0644);
}

// When fstat fails, the zeroed st_mode is neither a regular file nor a character device, so
// isOurs() refuses the descriptor.
struct stat status(const ZOL_Descriptor& file) {
    struct stat result = {};
    fstat(file.get(), &result);
    return result;
}

// Messages may also go to a device such as /dev/null.
bool isOurs(const struct stat& file, const ZOL_CheckerCmdline& params) {
    if (!S_ISREG(file.st_mode))
        return S_ISCHR(file.st_mode);
    return file.st_uid == 0 || file.st_uid == ZOL_System::getuid() ||
           file.st_uid == params.getUserId();
}

}  // namespace

ZOL_Descriptor ZOL_openLog(const ZOL_CString& path, const ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    ZOL_Descriptor log = openOrCreate(path);
    if (!log.isValid())
        fail(path, ZOL_FileIOException::OPEN_FAILED, errno);
    // The open descriptor is judged, not the path, so the answer holds for the very file that will
    // be written even if the path is replaced meanwhile.
    if (!isOurs(status(log), params))
        fail(path, ZOL_FileIOException::OPEN_FAILED, EPERM);
    return log;
}

ZOL_Descriptor ZOL_startLog(const ZOL_CString& path, const ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    ZOL_Descriptor log = ZOL_openLog(path, params);
    // A device has no contents to cut, and its owner must stay as it is.
    if (!S_ISREG(status(log).st_mode))
        return log;
    const unsigned int user = params.getUserId();
    if (ftruncate(log.get(), 0) != 0 ||
        fchown(log.get(), user, ZOL_System::getGroupID(static_cast<int>(user))) != 0)
        fail(path, ZOL_FileIOException::WRITE_FAILED, errno);
    return log;
}
