// A run of the checker that this run starts as the database owner, and that answers with the facts
// it has collected: only the owner may ask the database, and a partition or a host can only be
// asked in its place.
//
//     ZOL_RecursiveRun run(copy, ZOL_CheckerCmdline::COLLECT_PARTITION_DATA, owner);
//     run.add("-P", partition);
//     const ZOL_RecursiveRun::Answer answer = run.onPartition(partition, host);
//
// There is no time limit: the database's own tools decide when a host does not answer.
#pragma once

#include "library/base/zol-onlypointer.h"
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

    // A run that has failed raises its own reason.
    Facts onThisHost() const;
    // Through the partition runner. A run without facts and log raises all that it has printed.
    Answer onPartition(const ZOL_CString& partition, const ZOL_CString& host) const;

private:
    const ZOL_CString mOwner;
    ZOL_CString mCommand;
};
