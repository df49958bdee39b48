#include <grp.h>
#include <pwd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <vector>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-system-users";
constexpr unsigned int NOBODY = -1;

// Asks one of the re-entrant lookups for an entry and answers what field takes from it, or none
// when there is no such entry. A group of a directory service may have thousands of members: the
// buffer grows until the entry fits.
template <class Entry, class Key, class LookupKey, class Value>
Value find(int (*lookup)(LookupKey, Entry*, char*, size_t, Entry**), Key key,
           Value (*field)(const Entry&), Value none) {
    std::vector<char> buffer(std::max(sysconf(_SC_GETPW_R_SIZE_MAX), 1024L));
    Entry entry;
    Entry* found = nullptr;
    int error;
    while ((error = lookup(key, &entry, buffer.data(), buffer.size(), &found)) == ERANGE)
        buffer.resize(2 * buffer.size());
    if (error != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, error);
    return found ? field(entry) : none;
}

unsigned int uidOf(const passwd& user) {
    return user.pw_uid;
}

unsigned int gidOf(const passwd& user) {
    return user.pw_gid;
}

ZOL_CString nameOf(const passwd& user) {
    return user.pw_name;
}

ZOL_CString homeOf(const passwd& user) {
    return user.pw_dir;
}

ZOL_CString groupNameOf(const group& entry) {
    return entry.gr_name;
}

void traceUids(const char* when, const char* call) {
    ZOL_TRACE(APPLICATION_MIN, when << " '" << call << "': real uid = " << ZOL_System::getuid()
                                    << " effective uid = " << ZOL_System::geteuid());
}

// A thread that works as somebody else for root has his groups, and root's files would get them.
void takeRootsGroups(unsigned int newEffectiveUid) {
    if (newEffectiveUid == 0 && ZOL_System::getuid() == 0 && ZOL_System::geteuid() != 0)
        ZOL_switchThread(0, 0);
}

void switchUid(int (*call)(uid_t), const char* name, unsigned int uid) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    traceUids("before", name);
    takeRootsGroups(uid);
    if (call(uid) != 0) {
        const int error = errno;
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6910, "HVT6910E", static_cast<int>(uid),
                                                      error, zol_errno_text(error).data()));
    }
    traceUids("after", name);
}

[[noreturn]] void refuseBothUids(unsigned int uid, unsigned int effectiveUid, int error) {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6911, "HVT6911E", static_cast<int>(uid),
                                                  static_cast<int>(effectiveUid), error,
                                                  zol_errno_text(error).data()));
}

}  // namespace

int ZOL_System::getpid() {
    return ::getpid();
}

unsigned int ZOL_System::getuid() {
    return ::getuid();
}

unsigned int ZOL_System::geteuid() {
    return ::geteuid();
}

unsigned int ZOL_System::getgid() {
    return ::getgid();
}

// A directory service would be asked for the user without a name as well.
unsigned int ZOL_System::getUserID(const ZOL_CString& user) {
    return user.isNull() ? NOBODY : find(getpwnam_r, user.data(), uidOf, NOBODY);
}

// No uid from 2^31 on counts as a user.
bool ZOL_System::isExistingUser(const ZOL_CString& user) {
    return static_cast<int>(getUserID(user)) >= 0;
}

ZOL_WString ZOL_System::getUserName(int uid) {
    return ZOL_WString(getUserNameC(uid), ZOL_WString::ascii);
}

ZOL_CString ZOL_System::getUserNameC(int uid) {
    return find(getpwuid_r, uid, nameOf, ZOL_CString());
}

unsigned int ZOL_System::getGroupID(int uid) {
    return find(getpwuid_r, uid, gidOf, NOBODY);
}

ZOL_CString ZOL_System::getGroupName(unsigned int gid) {
    return find(getgrgid_r, gid, groupNameOf, ZOL_CString());
}

ZOL_CString ZOL_System::getUserGroupName(const ZOL_CString& user) {
    return getGroupName(find(getpwnam_r, user.data(), gidOf, NOBODY));
}

ZOL_WString ZOL_System::getUserHomeDir(const ZOL_WString& user) {
    return ZOL_WString(find(getpwnam_r, user.toAscii().data(), homeOf, ZOL_CString()),
                       ZOL_WString::ascii);
}

void ZOL_System::setUID(unsigned int uid) {
    switchUid(::setuid, "setuid", uid);
}

void ZOL_System::setEUID(unsigned int uid) {
    switchUid(::seteuid, "seteuid", uid);
}

void ZOL_System::setREUID(unsigned int uid, unsigned int effectiveUid) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    traceUids("before", "setreuid");
    takeRootsGroups(effectiveUid);
    errno = 0;
    if (::setreuid(uid, effectiveUid) != 0)
        refuseBothUids(uid, effectiveUid, errno);
    const int error = errno;
    traceUids("after", "setreuid");
    if (geteuid() != 0)
        refuseBothUids(geteuid(), 0, error);
}
