// Keeps the calling thread from being ended by others (psThreadKill) while the scope lasts. For scopes
// that hold a lock, and for those that catch every exception: the end of a thread is one as well, and
// stopping it ends the process.
#pragma once

#include <pthread.h>

class KeepThread {
public:
    KeepThread() { pthread_setcancelstate(PTHREAD_CANCEL_DISABLE, &cancelState); }
    ~KeepThread() { pthread_setcancelstate(cancelState, nullptr); }
    KeepThread(const KeepThread&) = delete;
    KeepThread& operator=(const KeepThread&) = delete;

private:
    int cancelState;
};
