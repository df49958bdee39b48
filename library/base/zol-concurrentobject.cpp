#include "library/base/zol-concurrentobject.h"

#include <memory>

using Lock = ZOL_LockGuard<ZOL_Mutex>;

ZOL_ConcurrentObject::ZOL_ConcurrentObject() {
    auto mutex = std::make_unique<ZOL_Mutex>();
    mWeakBody = new ZOL_WeakReferenceImpl(mutex.get(), nullptr);
    mMutex = mutex.release();
    mWeakBody->addReference();
}

ZOL_ConcurrentObject::ZOL_ConcurrentObject(const ZOL_ConcurrentObject&) : ZOL_ConcurrentObject() {}

ZOL_ConcurrentObject::~ZOL_ConcurrentObject() noexcept(false) {
    if (mWeakBody->removeReference() == 0)
        delete mWeakBody;
}

int ZOL_ConcurrentObject::addReference() {
    Lock lock(*mMutex);
    mWeakBody->setTarget(this);
    return ZOL_CountableObject::addReference();
}

int ZOL_ConcurrentObject::removeReference() {
    Lock lock(*mMutex);
    const int count = ZOL_CountableObject::removeReference();
    if (count == 0)
        mWeakBody->setTarget(nullptr);
    return count;
}

int ZOL_ConcurrentObject::getReferenceCount() {
    Lock lock(*mMutex);
    return ZOL_CountableObject::getReferenceCount();
}

ZOL_WeakReferenceImpl::ZOL_WeakReferenceImpl(ZOL_Mutex* mutex, ZOL_ConcurrentObject* target)
    : mTarget(target), mMutex(mutex) {}

ZOL_WeakReferenceImpl::~ZOL_WeakReferenceImpl() noexcept(false) {
    delete mMutex;
}

int ZOL_WeakReferenceImpl::addReference() {
    Lock lock(*mMutex);
    return ZOL_CountableObject::addReference();
}

int ZOL_WeakReferenceImpl::removeReference() {
    Lock lock(*mMutex);
    return ZOL_CountableObject::removeReference();
}

ZOL_ConcurrentObject* ZOL_WeakReferenceImpl::acquireAuthorizedReference() {
    Lock lock(*mMutex);
    if (mTarget)
        mTarget->addReference();
    return mTarget;
}
