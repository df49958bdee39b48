// The mounted file systems, in the order of the system's table.
//
//     ZOL_MountTable table;
//     while (const mntent* mounted = table.next())
#pragma once

#include <mntent.h>

#include <cerrno>
#include <cstdio>

#include "library/base/zol-errnoexception.h"

class ZOL_MountTable {
public:
    // Raises ZOL_FileIOException for a host without the table.
    ZOL_MountTable() : mTable(setmntent(PATH, "re")) {
        if (!mTable)
            throw ZOL_FileIOException(PATH, errno, ZOL_FileIOException::OPEN_FAILED);
    }
    ~ZOL_MountTable() { endmntent(mTable); }
    ZOL_MountTable(const ZOL_MountTable&) = delete;
    ZOL_MountTable& operator=(const ZOL_MountTable&) = delete;

    // Null after the last one. The next call overwrites the entry.
    const mntent* next() { return getmntent_r(mTable, &mEntry, mLine, sizeof(mLine)); }

private:
    static constexpr char PATH[] = "/etc/mtab";

    std::FILE* const mTable;
    mntent mEntry;
    char mLine[4096];
};
