// Mutexes and conditions of the common layer. Once the process shuts down (unx/psthread.h) the
// mutex functions and psDestroyCondition return 0 and do nothing. Most of it is there for the
// product's other programs.
#pragma once

#include <pthread.h>

#include "unx/keepthread.h"

// Without attributes the mutex is recursive.
int psMutexInit(pthread_mutex_t* mutex, const pthread_mutexattr_t* attributes, const char* name);
int qrxMutexInit(pthread_mutex_t* mutex, const pthread_mutexattr_t* attributes);
// 0, RC_DEADLOCK, or RC_NO_MEMORY for any other failure.
int psMutexLock(pthread_mutex_t* mutex, int unused = 0);
// 0, RC_MUTEX_BUSY, or -1.
int psMutexTryLock(pthread_mutex_t* mutex);
int psMutexUnlock(pthread_mutex_t* mutex);
int psMutexDestroy(pthread_mutex_t* mutex);
void psDestroyAllMutex();

// Holds a mutex for a scope, in which the thread cannot be ended.
class psMutexHold {
public:
    explicit psMutexHold(pthread_mutex_t* mutex) : mutex(mutex) { psMutexLock(mutex); }
    ~psMutexHold() { psMutexUnlock(mutex); }
    psMutexHold(const psMutexHold&) = delete;
    psMutexHold& operator=(const psMutexHold&) = delete;

private:
    KeepThread keepThread;
    pthread_mutex_t* mutex;
};

int psCreateCondition(pthread_cond_t* condition);
int psSignalCondition(pthread_cond_t* condition);
int psWaitCondition(pthread_cond_t* condition, pthread_mutex_t* mutex);
// Waits until the flag is set: 0, or RC_TIMED_OUT when it still is not at the end.
int psTimedWaitCondition(pthread_cond_t* condition, pthread_mutex_t* mutex,
                         unsigned int milliseconds, const int* flag);
int psDestroyCondition(pthread_cond_t* condition);
