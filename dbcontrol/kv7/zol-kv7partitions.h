// The partitions of a database, for work that goes from one to the next and ends at the first that
// fails:
//
//     const ZOL_Kv7Partitions partitions(mPartitionList);
//     const auto [done, failed] = partitions.forEach([&](const ZOL_CString& partition) {
//         return prepare(partition);
//     });
#pragma once

#include "library/base/zol-cstring.h"
#include "library/base/zol-list.h"

class ZOL_Kv7Partitions {
public:
    // Numbers separated by commas, as messages show them; empty for none.
    struct Outcome {
        ZOL_CString done;
        ZOL_CString failed;
    };

    // As the nodes file tells them. A database without that file has the one partition 0.
    explicit ZOL_Kv7Partitions(const ZOL_List<ZOL_CString>& numbers);

    ZOL_CString names() const;

    // Whether this is all of the database, so that its tools need no partition runner.
    bool isWhole(const ZOL_CString& partition) const;

    // The work takes a partition's number and tells whether it succeeded. Numbers become parts of
    // commands and names: when one is none, it counts as failed, and nothing is done at all.
    template <class Work>
    Outcome forEach(Work work) const {
        Outcome outcome = {"", findWrongNumber()};
        for (long i = 0; i < mNumbers.entries() && outcome.failed.isNull(); ++i)
            if (work(mNumbers[i]))
                add(outcome.done, mNumbers[i]);
            else
                outcome.failed = mNumbers[i];
        return outcome;
    }

private:
    // Empty when all are numbers.
    ZOL_CString findWrongNumber() const;
    static void add(ZOL_CString& names, const ZOL_CString& partition);

    ZOL_List<ZOL_CString> mNumbers;
};

// Runs the command on one partition only, through the partition runner.
ZOL_CString ZOL_onKv7Partition(const ZOL_CString& partition, const ZOL_CString& command);

// The partition runner ends well whatever happens on a partition: its output tells.
bool ZOL_hasKv7PartitionFailed(const ZOL_CString& output);
// The return code behind that; 0 when no number ends the output.
int ZOL_getKv7PartitionCode(const ZOL_CString& output);
