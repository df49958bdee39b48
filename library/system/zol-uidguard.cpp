#include "library/system/zol-uidguard.h"

#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-uidguard";
constexpr unsigned int SAME = -1;

// The C library's calls of this kind switch all threads.
bool switchThread(unsigned int realUid, unsigned int effectiveUid) {
    const bool isDone = ::syscall(SYS_setresuid, realUid, effectiveUid, SAME) == 0;
    const int error = errno;
    ZOL_TRACE(APPLICATION_MIN, "real uid = " << ZOL_System::getuid()
                                             << " effective uid = " << ZOL_System::geteuid());
    errno = error;
    return isDone;
}

}  // namespace

ZOL_UidGuard ZOL_UidGuard::effective(unsigned int uid) {
    return ZOL_UidGuard(EFFECTIVE, uid);
}

ZOL_UidGuard ZOL_UidGuard::root() {
    return ZOL_UidGuard(BOTH, 0);
}

ZOL_UidGuard ZOL_UidGuard::rootIfPossible() {
    const bool isPossible = ZOL_System::getuid() == 0 || ZOL_System::geteuid() == 0;
    return ZOL_UidGuard(isPossible ? BOTH : NONE, 0);
}

ZOL_UidGuard::ZOL_UidGuard(Switch kind, unsigned int uid)
    : mKind(kind), mRealUid(ZOL_System::getuid()), mEffectiveUid(ZOL_System::geteuid()) {
    if (mKind == NONE)
        return;
    // The system would take it, which is that of an unknown user, and leave the thread as it is.
    errno = EINVAL;
    if (uid == SAME || !switchThread(mKind == BOTH ? uid : SAME, uid))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6910, "HVT6910E", static_cast<int>(uid),
                                                      errno, zol_errno_text(errno).data()));
}

ZOL_UidGuard::~ZOL_UidGuard() noexcept(false) {
    if (mKind != NONE)
        ZOL_switchThread(mKind == BOTH ? mRealUid : SAME, mEffectiveUid);
}

void ZOL_switchThread(unsigned int realUid, unsigned int effectiveUid) {
    if (!switchThread(realUid, effectiveUid))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6911, "HVT6911E", static_cast<int>(realUid),
                                                      static_cast<int>(effectiveUid), errno,
                                                      zol_errno_text(errno).data()));
}
