// A change of an Oracle database that lasts only as long as somebody holds it. One session of
// sqlplus makes the change, waits, and takes it back as soon as we let go: when this object goes,
// and also when this process ends, in whatever way.
//
//     ZOL_HeldChange change(prefix, sid, "alter system suspend;\n", "alter system resume;\n");
//     if (change.answer().hasLineBeginning("System altered"))
//         snapshot();
//
// A change that fails ends the session, and what has been done of it until then stays.
#pragma once

#include <chrono>

#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "library/system/zol-usercommand.h"

class ZOL_HeldChange {
public:
    // The prefix is that of the control. Each of the two texts is one or more whole lines.
    ZOL_HeldChange(const ZOL_CString& switchUserPrefix, const ZOL_CString& sid,
                   const ZOL_CString& change, const ZOL_CString& reversal);

    // Waits until the change is made or has failed, or until the patience ends.
    ZOL_SqlAnswer answer(std::chrono::seconds patience = std::chrono::hours(24)) const;
    // Lets go, and returns what came of the reversal.
    ZOL_SqlAnswer takeBack();

private:
    ZOL_UserCommand mSession;
};
