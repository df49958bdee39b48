// Changes of an Oracle database that last only as long as somebody holds them. One session of
// sqlplus makes them, waits, and undoes them as soon as we let go: when this object goes, and also
// when this process ends, in whatever way.
//
//     ZOL_HeldChange change(prefix, sid, {"alter system suspend"}, {"alter system resume"}, 1min);
//     if (change.isMade())
//         snapshot();
//     change.undo();
//
// What has been tried is undone also when it seems to have failed, except where Oracle says that
// somebody else has done it before. Where the session fails, hangs or has died, new ones try until
// Oracle confirms or its instance has ended. They go on without this object and this process.
#pragma once

#include <chrono>
#include <vector>

#include "library/system/zol-usercommand.h"

class ZOL_HeldChange {
public:
    using Statements = std::vector<ZOL_CString>;

    // The prefix is that of the control. Each statement is one line, and the one that undoes it
    // stands at the same place. Without changes they have been made already. A session that has not
    // made them within the patience counts as hanging.
    ZOL_HeldChange(const ZOL_CString& switchUserPrefix, const ZOL_CString& sid,
                   const Statements& changes, const Statements& reversals,
                   std::chrono::seconds patience);
    ~ZOL_HeldChange() { mSession.leave(); }

    // Waits until the changes are made or one has failed.
    bool isMade();
    // Lets go, and waits for the end or until nothing seems to help. It may be called again then.
    void undo();
    bool isHeld() const { return mIsHeld; }
    // Whether someone is still there to undo the changes.
    bool isAtWork() const { return mSession.isRunning(); }

    // For a reversal, once undo has been called: whether it is still to be done, as far as we know,
    // and whether somebody else has done it before.
    bool isLeft(const ZOL_CString& reversal) const;
    bool wasUndoneByOthers(const ZOL_CString& reversal) const;
    // What the last session has said besides confirmations, and whether others follow.
    ZOL_CString complaints() const;

private:
    void waitFor(const char* line);
    ZOL_CString answerTo(const char* kind, const ZOL_CString& reversal) const;

    const Statements mReversals;
    ZOL_UserCommand mSession;
    ZOL_CString mOutput;
    bool mIsHeld = true;
};
