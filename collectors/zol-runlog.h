// The log of a recursive run. It stays in memory and travels back to the run that has started this
// one, which passes the messages on to its own logs: with the facts, or, when there are none, as
// the output of the failed run.
#pragma once

#include "library/base/zol-msgstring.h"

// From now on the default log keeps the messages of this run.
void ZOL_keepRunLog();
// All of them so far; empty in a run with logs of its own.
ZOL_CString ZOL_runLog();

// Writes every message of the other run's log as one of this run.
void ZOL_passOnRunLog(const ZOL_CString& log);
// The same for the log of a run that has failed: its last message is the reason and is raised as
// ZOL_Exception. A log without messages does nothing.
void ZOL_raiseFailureOf(const ZOL_CString& log);

// What stands around the log of a run on another host or partition. The start has the log as an
// insert, and there is one for each return code: success, warnings, errors.
struct ZOL_RunLogFrame {
    ZOL_MsgString starts[3];
    ZOL_MsgString end;
};
// A run with errors that has sent no log raises ZOL_Exception.
void ZOL_passOnRunLog(const ZOL_CString& log, int returnCode, const ZOL_RunLogFrame& frame);
