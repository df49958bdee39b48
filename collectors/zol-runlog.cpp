#include "collectors/zol-runlog.h"

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-file.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-system.h"
#include "library/base/zol-trustedfile.h"
#include "library/base/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-runlog";

}  // namespace

ZOL_CString ZOL_takeRunLog(const ZOL_CString& name, unsigned int userid) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    const ZOL_Descriptor log = ZOL_openInput(name);
    if (!ZOL_isTrusted(log, {{userid}, ZOL_TrustRule::OTHERS_MAY_WRITE}))
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    const ZOL_CString text = ZOL_File(log.path(), "r").readToEnd();
    ZOL_File::removeFile(name);
    return text;
}
