// A run of the checker that this run starts as the database owner, and that answers with the facts
// it has collected: only the owner may ask the database, and a partition or a host can only be
// asked in its place.
//
//     ZOL_RecursiveRun run(copy, ZOL_CheckerCmdline::COLLECT_OS_DATA_FROM_HOST, owner);
//     run.add("-c", input);
//     run.startOnHost(host, partition);
//     const ZOL_RecursiveRun::Answer answer = run.answer();
//
// Runs that are all started before one is asked for its answer work at once.
#pragma once

#include <optional>

#include "library/base/zol-exception.h"
#include "library/base/zol-onlypointer.h"
#include "library/system/zol-usercommand.h"
#include "run/zol-checkercmdline.h"

class ZOL_Serializable;

class ZOL_RecursiveRun {
public:
    using Facts = ZOL_OnlyPointer<ZOL_Serializable>;
    struct Answer {
        // None when the run has failed. Then its log tells why.
        Facts facts;
        ZOL_CString log;
        // 1 says that the log, which the facts bring along, has errors or warnings.
        int returnCode;
    };

    ZOL_RecursiveRun(const ZOL_CString& program, ZOL_CheckerCmdline::HOSTREADYUTIL_FCT function,
                     const ZOL_CString& owner);

    void add(const char* option, const ZOL_CString& value);
    void add(const char* flag);

    void start();
    // The others are one of many. What they say must not wait for one that hangs, so they are ended
    // after some minutes, which their log tells. This one works for a partition on this host,
    void startForPartition(const ZOL_CString& partition);
    // and this one on the host where the partition runner reaches the partition.
    void startOnHost(const ZOL_CString& host, const ZOL_CString& partition);

    // Waits for the end. A run without facts and log raises all that it has printed.
    Answer answer();
    // The same for a run that speaks for this one: when it has failed, its reason is raised.
    Facts facts();

private:
    void start(const ZOL_CString& command, int options = 0);
    void startWithin(int minutes, const ZOL_CString& command);
    Answer answerFrom(const ZOL_CString& printed, int returnCode) const;
    ZOL_Exception failure(int returnCode, const ZOL_CString& printed) const;

    const ZOL_CString mOwner;
    ZOL_CString mCommand;
    // Where the partition runner has started it.
    ZOL_CString mHost;
    // The log of a run that had to be ended.
    ZOL_CString mNoAnswer;
    std::optional<ZOL_UserCommand> mStarted;
};
