// Other user ids for one scope, with the groups of the user whose effective uid it is. The end of
// the scope switches back, also when an exception leaves it.
//
//     const ZOL_UidGuard guard = ZOL_UidGuard::effective(owner);
//     ZOL_File file(name, "r");
//
// Only the calling thread is switched, and with it the files that it opens and the processes and
// threads that it starts; those keep the ids that they began with. The bare switches of ZOL_System
// reach all threads, so no other thread may have a guard while one of them is made.
//
// A switch that the system refuses raises the exceptions of ZOL_System::setUID and its kin. When
// switching back is refused while another exception is on its way, the process ends: nobody goes on
// with rights that were lent.
#pragma once

#include <vector>

class ZOL_UidGuard {
public:
    // Only the effective uid changes: the thread opens files as that user does.
    static ZOL_UidGuard effective(unsigned int uid);

    // Both uids are 0, for work that needs root whoever has started the program.
    static ZOL_UidGuard root();

    // The same if one of them is 0 already, else nothing. This stands around the start of every
    // command: shells drop an effective uid that differs from the real one, and su asks everybody
    // but root for a password.
    static ZOL_UidGuard rootIfPossible();

    ~ZOL_UidGuard() noexcept(false);
    ZOL_UidGuard(const ZOL_UidGuard&) = delete;
    ZOL_UidGuard& operator=(const ZOL_UidGuard&) = delete;

private:
    enum Switch { NONE, BOTH, EFFECTIVE };

    ZOL_UidGuard(Switch kind, unsigned int uid);

    const Switch mKind;
    const unsigned int mRealUid;
    const unsigned int mEffectiveUid;
    const std::vector<unsigned int> mGroups;
};

// The same for good: the calling thread keeps these ids. -1 leaves one as it is.
void ZOL_switchThread(unsigned int realUid, unsigned int effectiveUid);
