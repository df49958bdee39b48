// The log of a recursive run. It stays in memory and travels back to the run that has started this
// one, which passes the messages on to its own logs: with the facts, or, when there are none, as
// the output of the failed run.
#pragma once

#include "library/base/zol-msgstring.h"

// From now on the default log keeps the messages of this run.
void ZOL_keepRunLog();
// All of them so far; empty in a run with logs of its own.
ZOL_CString ZOL_runLog();

// The log in what a failed run has printed; empty when there is none.
ZOL_CString ZOL_runLogIn(const ZOL_CString& output);

// Writes every message of the other run's log as one of this run.
void ZOL_passOnRunLog(const ZOL_CString& log);
// The same for the log of a run that has failed: its last message is the reason and is raised as
// ZOL_Exception. A log without messages does nothing.
void ZOL_raiseFailureOf(const ZOL_CString& log);

// How a run on another host or partition is told of. The log is an insert of the first three.
struct ZOL_RunLogFrame {
    ZOL_MsgString success;
    ZOL_MsgString warnings;
    ZOL_MsgString errors;
    ZOL_MsgString end;
};
// A run with errors that has sent no log raises ZOL_Exception.
void ZOL_passOnRunLog(const ZOL_CString& log, int returnCode, const ZOL_RunLogFrame& frame);
