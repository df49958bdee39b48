// Other user ids for one scope. The end of the scope switches back, also when an exception leaves
// it.
//
//     const ZOL_UidGuard guard = ZOL_UidGuard::effective(owner);
//     ZOL_File file(name, "r");
//
// The ids belong to the whole process, not to the calling thread. A switch that the system refuses
// raises the exceptions of ZOL_System::setUID and its kin. When switching back is refused while
// another exception is on its way, the process ends: nobody goes on with rights that were lent.
#pragma once

class ZOL_UidGuard {
public:
    // The real uid becomes the effective one. Shells drop an effective uid that differs from the
    // real one, so this stands around every command that is to run with the rights of the process.
    static ZOL_UidGuard realAsEffective();

    // Only the effective uid changes: the process opens files as that user does. Groups stay.
    static ZOL_UidGuard effective(unsigned int uid);

    // All uids are 0, for work that needs root whoever has started the program.
    static ZOL_UidGuard root();

    ~ZOL_UidGuard() noexcept(false);
    ZOL_UidGuard(const ZOL_UidGuard&) = delete;
    ZOL_UidGuard& operator=(const ZOL_UidGuard&) = delete;

private:
    enum Switch { NONE, BOTH, EFFECTIVE };

    ZOL_UidGuard(Switch kind, unsigned int uid);

    const Switch mKind;
    const unsigned int mRealUid;
    const unsigned int mEffectiveUid;
};
