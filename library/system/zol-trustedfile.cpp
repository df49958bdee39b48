#include "library/system/zol-trustedfile.h"

#include <fcntl.h>

#include <algorithm>
#include <cerrno>

namespace {

ZOL_Descriptor openAt(int directory, const ZOL_CString& name) {
    constexpr int SAFELY = O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_NOCTTY | O_CLOEXEC;
    return ZOL_Descriptor(::openat(directory, name.data(), SAFELY));
}

}  // namespace

bool ZOL_isTrusted(const struct stat& file, const ZOL_TrustRule& rule) {
    const auto allows = [&](ZOL_TrustRule::Allowance allowance) {
        return (rule.allowances & allowance) != 0;
    };
    if (S_ISCHR(file.st_mode))
        return allows(ZOL_TrustRule::DEVICE);
    const auto& owners = rule.owners;
    return S_ISREG(file.st_mode) && (allows(ZOL_TrustRule::SECOND_NAME) || file.st_nlink <= 1) &&
           (allows(ZOL_TrustRule::OTHERS_MAY_WRITE) || (file.st_mode & (S_IWGRP | S_IWOTH)) == 0) &&
           (allows(ZOL_TrustRule::ANY_OWNER) || file.st_uid == 0 ||
            std::find(owners.begin(), owners.end(), file.st_uid) != owners.end());
}

bool ZOL_isTrusted(const ZOL_Descriptor& file, const ZOL_TrustRule& rule) {
    struct stat status;
    if (!file.isValid() || ::fstat(file.get(), &status) != 0)
        return false;
    if (ZOL_isTrusted(status, rule))
        return true;
    errno = EPERM;
    return false;
}

ZOL_Descriptor ZOL_openInput(const ZOL_CString& path) {
    return openAt(AT_FDCWD, path);
}

ZOL_Descriptor ZOL_openInput(const ZOL_FilePlace& place) {
    return place.directory.isValid() ? openAt(place.directory.get(), place.name) : ZOL_Descriptor();
}
