// Changes of an Oracle database that last only as long as somebody holds them. One session of
// sqlplus makes them, waits, and undoes them as soon as we let go: when this object goes, and also
// when this process ends, in whatever way.
//
//     ZOL_HeldChange change(prefix, sid, {"alter system suspend"}, {"alter system resume"}, 1min);
//     if (change.isMade())
//         snapshot();
//     change.undo();
//
// Where this session fails, dies or hangs, new ones undo what it has done, again and again until
// Oracle confirms it, its instance has ended, or a day has passed. They need neither this object
// nor this process.
#pragma once

#include <chrono>
#include <vector>

#include "library/system/zol-usercommand.h"

class ZOL_HeldChange {
public:
    using Statements = std::vector<ZOL_CString>;

    // The prefix is that of the control. Each statement is one line, and the one that undoes it
    // stands at the same place. Without changes, others have made them. The patience is for the way
    // back: a session hangs when it says nothing for so long, or is not over by then. Making a
    // change may take a quarter of an hour, also after we have let go.
    ZOL_HeldChange(const ZOL_CString& switchUserPrefix, const ZOL_CString& sid,
                   const Statements& changes, const Statements& reversals,
                   std::chrono::seconds patience);
    ~ZOL_HeldChange() { mSession.leave(); }

    // Waits until all changes are made, or one has failed.
    bool isMade();
    // Whether they are made, and we have not let go.
    bool isHeld() const { return mIsHeld; }
    // Lets go, and waits for the end, or until some sessions have tried in vain; it may be called
    // again then. Returns the reversals that are done, or were not needed.
    Statements undo();
    // Whether someone is still there to undo the changes.
    bool isAtWork() const { return mSession.isRunning(); }

    // Behind undo: whether somebody else has done the reversal before.
    bool wasUndoneByOthers(const ZOL_CString& reversal) const;
    // What the last session has said besides confirmations, and whether others follow.
    ZOL_CString complaints() const;

private:
    void waitFor(const char* mark, std::chrono::seconds patience);
    ZOL_CString lastSession() const;

    const Statements mReversals;
    const std::chrono::seconds mPatience;
    ZOL_UserCommand mSession;
    ZOL_CString mOutput;
    bool mIsHeld = false;
};
