#include "run/zol-openlog.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-system.h"
#include "library/system/zol-trustedfile.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-openlog";

// Where only root can write, he may use whatever lies there, also a log that an earlier series of
// checks has given to the owner of another database.
bool isForRootAlone(const ZOL_Descriptor& directory) {
    return ZOL_System::getuid() == 0 && ZOL_isRootsOwn(directory);
}

ZOL_FilePlace placeOf(const ZOL_CString& path) {
    ZOL_FilePlace place = {ZOL_openDirectoryOf(path), ZOL_System::basename(path, "")};
    if (place.directory.isValid() && isForRootAlone(place.directory))
        place = ZOL_findPlaceOf(path);
    if (!place.directory.isValid())
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
    return place;
}

// In /tmp the system may keep root from opening a file of somebody else with the request to create
// it. So this request is made only when there is no file.
ZOL_Descriptor openOrCreate(const ZOL_FilePlace& place) {
    ZOL_Descriptor log = ZOL_openOutput(place, O_APPEND);
    if (log.isValid() || errno != ENOENT)
        return log;
    return ZOL_openOutput(place, O_APPEND | O_CREAT | O_EXCL, 0644);
}

template <class Open>
ZOL_Descriptor openTrusted(const ZOL_CString& path, unsigned int databaseOwner, int allowances,
                           Open open) {
    using Rule = ZOL_TrustRule;
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    const ZOL_FilePlace place = placeOf(path);
    if (isForRootAlone(place.directory))
        allowances |= Rule::ANY_OWNER | Rule::SECOND_NAME;
    ZOL_Descriptor log = open(place);
    if (!log.isValid())
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
    if (!ZOL_isTrusted(log, {{ZOL_System::getuid(), databaseOwner}, allowances}))
        throw ZOL_FileIOException(ZOL_WString(path, ZOL_WString::ascii),
                                  ZOL_NlsWrapper_getMessage(6851, "FOREIGN_LOG", path.data()),
                                  ZOL_FileIOException::OPEN_FAILED);
    return log;
}

}  // namespace

ZOL_Descriptor ZOL_openLog(const ZOL_CString& path, unsigned int databaseOwner) {
    ZOL_OPERATION(APPLICATION_MIN);
    // Messages may also go to a device such as /dev/null.
    return openTrusted(path, databaseOwner, ZOL_TrustRule::OTHERS_MAY_WRITE | ZOL_TrustRule::DEVICE,
                       openOrCreate);
}

ZOL_Descriptor ZOL_openWrittenLog(const ZOL_CString& path, unsigned int databaseOwner) {
    ZOL_OPERATION(APPLICATION_MIN);
    return openTrusted(path, databaseOwner, ZOL_TrustRule::OTHERS_MAY_WRITE,
                       [](const ZOL_FilePlace& place) { return ZOL_openInput(place); });
}

ZOL_Descriptor ZOL_startLog(const ZOL_CString& path, unsigned int databaseOwner) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    ZOL_Descriptor log = ZOL_openLog(path, databaseOwner);
    struct stat status;
    if (fstat(log.get(), &status) == 0 && !S_ISREG(status.st_mode))
        return log;
    const auto empty = [&] {
        if (ftruncate(log.get(), 0) != 0)
            throw ZOL_FileIOException(path, errno, ZOL_FileIOException::WRITE_FAILED);
    };
    // The owner may have given this name to a private file of root. Others cannot give files away,
    // and a call that is refused does not cost the last log.
    if (ZOL_System::getuid() == 0)
        empty();
    if (fchown(log.get(), databaseOwner, ZOL_System::getGroupID(databaseOwner)) != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6910, "HVT6910E",
                                                      static_cast<int>(databaseOwner), errno,
                                                      zol_errno_text(errno).data()));
    empty();
    return log;
}
