// The two mutexes of the base library and the guard that holds one for a scope.
//
// A mutex in static storage may be used before its constructor has run: it initialises itself on
// first use.
#pragma once

#include <pthread.h>

// May be acquired again by the thread that holds it.
class ZOL_Mutex {
public:
    ZOL_Mutex() { initCtor(); }
    ~ZOL_Mutex();
    ZOL_Mutex(const ZOL_Mutex&) = delete;
    // Assigning another mutex raises ZOL_IllegalAccessException.
    ZOL_Mutex& operator=(const ZOL_Mutex& other);

    void acquire();
    // True when this call gave the mutex free. A thread that does not hold it is refused with
    // ZOL_IllegalStateException.
    bool release();

    void initCtor();
    void initLocked();
    static ZOL_Mutex& getStaticMutex();

private:
    int mState = 0;
    pthread_mutex_t mMutex;
    pthread_mutexattr_t mAttribute;
    int mLockCount = 0;
    pthread_t mOwner = 0;
};

// A plain mutex: acquiring it twice on one thread blocks for ever.
class ZOL_NonRecursiveMutex {
public:
    ZOL_NonRecursiveMutex() { initCtor(); }
    // Destroying a locked mutex raises ZOL_IllegalStateException.
    ~ZOL_NonRecursiveMutex() noexcept(false);
    ZOL_NonRecursiveMutex(const ZOL_NonRecursiveMutex&) = delete;
    ZOL_NonRecursiveMutex& operator=(const ZOL_NonRecursiveMutex& other);

    void acquire();
    bool release();

    void initCtor();
    void initLocked();
    static ZOL_Mutex& getStaticMutex();

private:
    int mState = 0;
    pthread_mutex_t mMutex;
    pthread_mutexattr_t mAttribute;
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
