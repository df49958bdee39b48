// Files that must not outlive the process. A signal that ends it runs no destructors: these files
// go nevertheless, when main has asked for it.
//
//     const ZOL_RemovedOnSignal removal(name);
//
// Only a few dozen can be remembered at a time; more are simply left behind, as they all are by
// SIGKILL.
#pragma once

#include <sys/types.h>

#include <atomic>

#include "library/base/zol-cstring.h"

class ZOL_RemovedOnSignal {
public:
    explicit ZOL_RemovedOnSignal(const ZOL_CString& path);
    // Forgets the file. The owner of this object removes it himself, or keeps it.
    ~ZOL_RemovedOnSignal();
    ZOL_RemovedOnSignal(const ZOL_RemovedOnSignal&) = delete;
    ZOL_RemovedOnSignal& operator=(const ZOL_RemovedOnSignal&) = delete;

    // From now on INT, TERM, HUP, QUIT, PIPE and ALRM remove the files, end the commands, and then
    // end the process as they always do. Those that the process ignores stay ignored.
    static void begin();

private:
    std::atomic<char*>* mPlace = nullptr;
};

// The same for a command that this process waits for: the signal is passed on to it as TERM. The
// object goes when the command has ended.
class ZOL_EndedOnSignal {
public:
    // Whether main has asked for it. Then nobody else may signal the command, not even the
    // terminal: su kills its user's process at the second signal, before that has ended its own
    // commands.
    static bool isOurWork();

    explicit ZOL_EndedOnSignal(pid_t process);
    ~ZOL_EndedOnSignal();
    ZOL_EndedOnSignal(const ZOL_EndedOnSignal&) = delete;
    ZOL_EndedOnSignal& operator=(const ZOL_EndedOnSignal&) = delete;

private:
    std::atomic<pid_t>* mPlace = nullptr;
};
