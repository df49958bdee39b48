#include "library/system/zol-lentfile.h"

#include <fcntl.h>

#include <cerrno>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"
#include "library/system/zol-trustedfile.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-lentfile";

void require(int result) {
    if (result != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
}

}  // namespace

ZOL_LentFile::ZOL_LentFile(const ZOL_CString& name)
    : mDescriptor(ZOL_openInput(name)), mName(name) {
    constexpr int RULE = ZOL_TrustRule::ANY_OWNER | ZOL_TrustRule::OTHERS_MAY_WRITE;
    if (!ZOL_isTrusted(mDescriptor, {{}, RULE}))
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    require(fstat(mDescriptor.get(), &mStatus));
}

void ZOL_LentFile::giveTo(const ZOL_CString& user) const {
    require(fchmod(mDescriptor.get(), 0660));
    if (user == "root")
        return;
    const unsigned int uid = ZOL_System::getUserID(user);
    // This is how su would fail, but in its own words. A process that is not root needs no su:
    // its commands are its own, whether its uid has a name or not.
    if (uid == -1U && ZOL_System::geteuid() == 0)
        throw ZOL_CmdlineException(ZOL_NlsWrapper_getMessage(6576, "UNKNOWN_USER", user.data()),
                                   "su", 1, "", SOURCE, __LINE__);
    if (fchown(mDescriptor.get(), uid, ZOL_System::getGroupID(uid)) != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6910, "HVT6910E", static_cast<int>(uid),
                                                      errno, zol_errno_text(errno).data()));
}

void ZOL_LentFile::giveToEverybody() const {
    require(fchmod(mDescriptor.get(), 0666));
}

void ZOL_LentFile::takeBack() const {
    require(fchmod(mDescriptor.get(), 0600));
    require(fchown(mDescriptor.get(), mStatus.st_uid, mStatus.st_gid));
}

// The disk is full where the file would need its next block, which its owner does not get.
void ZOL_LentFile::requireRoom() const {
    struct stat status;
    require(fstat(mDescriptor.get(), &status));
    const ZOL_UidGuard asOwner = ZOL_UidGuard::effective(status.st_uid);
    const ZOL_Descriptor file(open(path().data(), O_WRONLY | O_CLOEXEC));
    if (fallocate(file.get(), FALLOC_FL_KEEP_SIZE, status.st_size, 1) != 0 &&
        (errno == ENOSPC || errno == EDQUOT))
        throw ZOL_FileIOException(mName, errno, ZOL_FileIOException::WRITE_FAILED);
}
