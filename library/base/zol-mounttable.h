// The mounted file systems, in the order of the system's table.
//
//     ZOL_MountTable table;
//     while (const mntent* mounted = table.next())
#pragma once

#include <mntent.h>

#include <cstdio>

#include "library/base/zol-raise.h"

class ZOL_MountTable {
public:
    // Raises ZOL_IllegalStateException for a host without the table.
    ZOL_MountTable() : mTable(setmntent("/etc/mtab", "re")) {
        if (!mTable)
            ZOL_throwIllegalState("zol-mounttable", __LINE__);
    }
    ~ZOL_MountTable() { endmntent(mTable); }
    ZOL_MountTable(const ZOL_MountTable&) = delete;
    ZOL_MountTable& operator=(const ZOL_MountTable&) = delete;

    // Null after the last one. The next call overwrites the entry.
    const mntent* next() { return getmntent_r(mTable, &mEntry, mLine, sizeof(mLine)); }

private:
    std::FILE* const mTable;
    mntent mEntry;
    char mLine[4096];
};
