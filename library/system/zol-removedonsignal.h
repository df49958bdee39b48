// Files that must not outlive the process. A signal that ends it runs no destructors: these files
// go nevertheless, when main has asked for it.
//
//     const ZOL_RemovedOnSignal removal(name);
//
// Only a few dozen can be remembered at a time; more are simply left behind, as they all are by
// SIGKILL.
#pragma once

#include <atomic>

#include "library/base/zol-cstring.h"

class ZOL_RemovedOnSignal {
public:
    explicit ZOL_RemovedOnSignal(const ZOL_CString& path);
    // Forgets the file. The owner of this object removes it himself, or keeps it.
    ~ZOL_RemovedOnSignal();
    ZOL_RemovedOnSignal(const ZOL_RemovedOnSignal&) = delete;
    ZOL_RemovedOnSignal& operator=(const ZOL_RemovedOnSignal&) = delete;

    // From now on INT, TERM, HUP, QUIT, PIPE and ALRM remove the files, and then end the process as
    // they always do. Those that the process ignores stay ignored.
    static void begin();

private:
    std::atomic<char*>* mPlace = nullptr;
};
