// Keeps the calling thread from being ended by others (psThreadKill) while the scope lasts: for
// scopes that hold a lock, for destructors that close something, and wherever every exception is
// caught. The end of a thread is an exception as well, and where it is stopped the whole process
// ends.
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
