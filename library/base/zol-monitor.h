// The lockable base of the collections: a recursive mutex that several monitors may share.
#pragma once

#include "library/base/zol-mutex.h"

class ZOL_Monitor {
public:
    ZOL_Monitor() : mMutexInUse(&mOwnMutex) {}
    virtual ~ZOL_Monitor() noexcept(false) {}
    ZOL_Monitor(const ZOL_Monitor&) = delete;
    // Assigning another monitor raises ZOL_IllegalAccessException.
    ZOL_Monitor& operator=(const ZOL_Monitor& other) {
        mOwnMutex = other.mOwnMutex;
        return *this;
    }

    void acquire() const { mMutexInUse->acquire(); }
    bool release() const { return mMutexInUse->release(); }

protected:
    ZOL_Mutex* mMutexInUse;

private:
    ZOL_Mutex mOwnMutex;
};
