#include "library/system/zol-uidguard.h"

#include "library/system/zol-system.h"

ZOL_UidGuard ZOL_UidGuard::realAsEffective() {
    const unsigned int real = ZOL_System::getuid();
    const unsigned int effective = ZOL_System::geteuid();
    return ZOL_UidGuard(real != effective && real != 0 ? BOTH : NONE, effective);
}

ZOL_UidGuard ZOL_UidGuard::effective(unsigned int uid) {
    return ZOL_UidGuard(EFFECTIVE, uid);
}

ZOL_UidGuard ZOL_UidGuard::root() {
    return ZOL_UidGuard(BOTH, 0);
}

ZOL_UidGuard::ZOL_UidGuard(Switch kind, unsigned int uid)
    : mKind(kind), mRealUid(ZOL_System::getuid()), mEffectiveUid(ZOL_System::geteuid()) {
    if (mKind == EFFECTIVE)
        ZOL_System::setEUID(uid);
    else if (mKind != NONE)
        ZOL_System::setUID(uid);
}

ZOL_UidGuard::~ZOL_UidGuard() noexcept(false) {
    if (mKind == BOTH)
        ZOL_System::setREUID(mRealUid, mEffectiveUid);
    else if (mKind == EFFECTIVE)
        ZOL_System::setEUID(mEffectiveUid);
}
