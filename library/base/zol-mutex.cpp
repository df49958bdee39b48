#include "library/base/zol-mutex.h"

#include <cerrno>
#include <exception>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"

namespace {

constexpr char SOURCE[] = "library/base/zol-mutex";

// Only a mutex whose memory was overwritten fails here.
void check(int error) {
    if (error == EINVAL)
        throw ZOL_IllegalStateException(L"mutex not initialized", SOURCE, __LINE__);
    if (error != 0)
        throw ZOL_ErrnoException(error, SOURCE, __LINE__);
}

}  // namespace

ZOL_Mutex& ZOL_Mutex::operator=(const ZOL_Mutex& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

void ZOL_Mutex::acquire() {
    // No other thread ever stores this thread's id, so a stale value does no harm.
    const pthread_t self = pthread_self();
    if (mOwner.load(std::memory_order_relaxed) != self) {
        check(pthread_mutex_lock(&mMutex));
        mOwner.store(self, std::memory_order_relaxed);
    }
    ++mLockCount;
}

bool ZOL_Mutex::release() {
    if (mOwner.load(std::memory_order_relaxed) != pthread_self())
        throw ZOL_IllegalStateException(L"mutex to unlock is not owned by this thread", SOURCE,
                                        __LINE__);
    if (--mLockCount > 0)
        return false;
    mOwner.store(0, std::memory_order_relaxed);
    check(pthread_mutex_unlock(&mMutex));
    return true;
}

ZOL_NonRecursiveMutex::~ZOL_NonRecursiveMutex() noexcept(false) {
    if (pthread_mutex_destroy(&mMutex) == EBUSY && std::uncaught_exceptions() == 0)
        throw ZOL_IllegalStateException(L"can not destroy a mutex which is still locked", SOURCE,
                                        __LINE__);
}

ZOL_NonRecursiveMutex& ZOL_NonRecursiveMutex::operator=(const ZOL_NonRecursiveMutex& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

void ZOL_NonRecursiveMutex::acquire() {
    check(pthread_mutex_lock(&mMutex));
}

bool ZOL_NonRecursiveMutex::release() {
    check(pthread_mutex_unlock(&mMutex));
    return true;
}
