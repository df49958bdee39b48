// What one snapshot of the KV7 monitor tells about a database.
//
// The monitor answers with a stream of nested binary elements. It comes from another program, so
// nothing in it is taken on trust: whatever the bytes are, reading them gives a snapshot or raises
// HVT6819E.
#pragma once

#include <optional>
#include <vector>

#include "library/base/zol-cstring.h"

struct ZOL_Kv7Tablespace {
    ZOL_CString name;
    unsigned int type = 0;
    unsigned int contentType = 0;
    unsigned int state = 0;
    // 0 without.
    unsigned int automaticStorage = 0;
    std::vector<ZOL_CString> containers;

    // A state that combines several has no name of its own.
    const char* stateName() const;
    bool isAbnormal() const;
    // Managed by the system, with containers of its own and not for temporary data: a snapshot
    // backup cannot take it.
    bool isInvalid() const;
};

struct ZOL_Kv7Snapshot {
    // The stream begins at the start of the buffer and may end before it does.
    ZOL_Kv7Snapshot(const char* buffer, unsigned long size);

    std::optional<ZOL_CString> databasePath;
    std::vector<ZOL_CString> storagePaths;
    std::vector<ZOL_Kv7Tablespace> tablespaces;
};
