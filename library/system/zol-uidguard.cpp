#include "library/system/zol-uidguard.h"

#include <grp.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-uidguard";
constexpr unsigned int SAME = -1;

// The effective group comes first, then the others.
using Groups = std::vector<unsigned int>;

Groups groupsOfThread() {
    Groups groups(1 + std::max(::getgroups(0, nullptr), 0), ::getegid());
    ::getgroups(groups.size() - 1, groups.data() + 1);
    return groups;
}

// In a set-uid run the user has brought his own, and a uid without a name has none.
Groups groupsOf(unsigned int uid) {
    if (uid == SAME || uid == ZOL_System::geteuid() || ZOL_isSetUidRun())
        return groupsOfThread();
    // Root reaches everything without others, and does not wait for a directory service.
    if (uid == 0)
        return Groups(2, ::getgid());
    const ZOL_CString user = ZOL_System::getUserNameC(uid);
    if (user.isNull())
        return groupsOfThread();
    int count = 32;
    const unsigned int group = ZOL_System::getGroupID(uid);
    Groups groups(1 + count, group);
    while (::getgrouplist(user.data(), group, groups.data() + 1, &count) < 0)
        groups.resize(1 + count);
    groups.resize(1 + count);
    return groups;
}

// Some containers forbid it: then the groups stay as they are.
void setGroups(const Groups& groups) {
    ::syscall(SYS_setresgid, SAME, groups[0], SAME);
    ::syscall(SYS_setgroups, groups.size() - 1, groups.data() + 1);
}

// The C library's calls of this kind switch all threads. Only root may choose groups, so they are
// set on both sides of the switch, and one of the two has no effect.
bool switchThread(unsigned int realUid, unsigned int effectiveUid, const Groups& groups) {
    const Groups formerGroups = groupsOfThread();
    setGroups(groups);
    const bool isDone = ::syscall(SYS_setresuid, realUid, effectiveUid, SAME) == 0;
    const int error = errno;
    setGroups(isDone ? groups : formerGroups);
    ZOL_TRACE(APPLICATION_MIN, "real uid = " << ZOL_System::getuid()
                                             << " effective uid = " << ZOL_System::geteuid());
    errno = error;
    return isDone;
}

void requireSwitch(unsigned int realUid, unsigned int effectiveUid, const Groups& groups) {
    if (!switchThread(realUid, effectiveUid, groups))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6911, "HVT6911E", static_cast<int>(realUid),
                                                      static_cast<int>(effectiveUid), errno,
                                                      zol_errno_text(errno).data()));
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
    : mKind(kind),
      mRealUid(ZOL_System::getuid()),
      mEffectiveUid(ZOL_System::geteuid()),
      mGroups(groupsOfThread()) {
    if (mKind == NONE)
        return;
    // The system would take it, which is that of an unknown user, and leave the thread as it is.
    errno = EINVAL;
    if (uid == SAME || !switchThread(mKind == BOTH ? uid : SAME, uid, groupsOf(uid)))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6910, "HVT6910E", static_cast<int>(uid),
                                                      errno, zol_errno_text(errno).data()));
}

ZOL_UidGuard::~ZOL_UidGuard() noexcept(false) {
    if (mKind != NONE)
        requireSwitch(mKind == BOTH ? mRealUid : SAME, mEffectiveUid, mGroups);
}

void ZOL_switchThread(unsigned int realUid, unsigned int effectiveUid) {
    requireSwitch(realUid, effectiveUid, groupsOf(effectiveUid));
}
