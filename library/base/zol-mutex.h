// The two mutexes of the base library and the guard that holds one for a scope.
//
// A mutex is free in zeroed memory already and nothing tears it down: one in static storage works
// from the first static initialiser to the last static destructor.
#pragma once

#include <pthread.h>

#include <atomic>

// May be acquired again by the thread that holds it.
class ZOL_Mutex {
public:
    constexpr ZOL_Mutex() = default;
    ZOL_Mutex(const ZOL_Mutex&) = delete;
    // Assigning another mutex raises ZOL_IllegalAccessException.
    ZOL_Mutex& operator=(const ZOL_Mutex& other);

    void acquire();
    // True when this call gave the mutex free. A thread that does not hold it is refused with
    // ZOL_IllegalStateException.
    bool release();

private:
    pthread_mutex_t mMutex = PTHREAD_MUTEX_INITIALIZER;
    std::atomic<pthread_t> mOwner{0};
    // Belongs to the owner.
    int mLockCount = 0;
};

// A plain mutex: acquiring it twice on one thread blocks for ever.
class ZOL_NonRecursiveMutex {
public:
    constexpr ZOL_NonRecursiveMutex() = default;
    // Destroying a locked mutex raises ZOL_IllegalStateException.
    ~ZOL_NonRecursiveMutex() noexcept(false);
    ZOL_NonRecursiveMutex(const ZOL_NonRecursiveMutex&) = delete;
    ZOL_NonRecursiveMutex& operator=(const ZOL_NonRecursiveMutex& other);

    void acquire();
    bool release();

private:
    pthread_mutex_t mMutex = PTHREAD_MUTEX_INITIALIZER;
};

template <class Mutex>
class ZOL_LockGuard {
public:
    explicit ZOL_LockGuard(Mutex& mutex) : mMutex(mutex) { mMutex.acquire(); }
    ~ZOL_LockGuard() noexcept(false) { mMutex.release(); }
    ZOL_LockGuard(const ZOL_LockGuard&) = delete;
    ZOL_LockGuard& operator=(const ZOL_LockGuard&) = delete;

private:
    Mutex& mMutex;
};
