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
    // Containers often lack /etc/mtab, which is a link to the other one. Raises ZOL_FileIOException
    // for a host without both.
    ZOL_MountTable() {
        constexpr const char* PATHS[] = {"/etc/mtab", "/proc/self/mounts"};
        for (const char* path : PATHS)
            if ((mTable = setmntent(path, "re")))
                return;
        throw ZOL_FileIOException(PATHS[0], errno, ZOL_FileIOException::OPEN_FAILED);
    }
    ~ZOL_MountTable() { endmntent(mTable); }
    ZOL_MountTable(const ZOL_MountTable&) = delete;
    ZOL_MountTable& operator=(const ZOL_MountTable&) = delete;

    // Null after the last one. The next call overwrites the entry.
    const mntent* next() { return getmntent_r(mTable, &mEntry, mLine, sizeof(mLine)); }

private:
    std::FILE* mTable;
    mntent mEntry;
    char mLine[4096];
};
