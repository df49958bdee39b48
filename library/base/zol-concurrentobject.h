// Reference-counted objects. ZOL_CountedPointer holds objects derived from ZOL_ConcurrentObject and
// deletes them with the last reference.
#pragma once

#include "library/base/zol-mutex.h"

// A bare count without a lock; its user holds one.
class ZOL_CountableObject {
public:
    ZOL_CountableObject() = default;
    ZOL_CountableObject(const ZOL_CountableObject&) {}
    ZOL_CountableObject& operator=(const ZOL_CountableObject&) { return *this; }
    virtual ~ZOL_CountableObject() noexcept(false) {}

    int addReference() { return ++mReferenceCount; }
    int removeReference() { return --mReferenceCount; }
    int getReferenceCount() const { return mReferenceCount; }

private:
    int mReferenceCount = 0;
};

class ZOL_WeakReferenceImpl;

// Its count changes under its own mutex, so references may be held on different threads. A copy is
// a new object with a count, a mutex and a weak body of its own.
class ZOL_ConcurrentObject : ZOL_CountableObject {
public:
    ZOL_ConcurrentObject();
    ZOL_ConcurrentObject(const ZOL_ConcurrentObject&);
    ZOL_ConcurrentObject& operator=(const ZOL_ConcurrentObject&) { return *this; }
    ~ZOL_ConcurrentObject() noexcept(false) override;

    int addReference();
    int removeReference();
    int getReferenceCount();

    // What weak references hold; it outlives the object while they do.
    ZOL_WeakReferenceImpl* getWeakBody() const { return mWeakBody; }

private:
    ZOL_Mutex* mMutex;
    ZOL_WeakReferenceImpl* mWeakBody;
};

// Knows a ZOL_ConcurrentObject without keeping it alive.
class ZOL_WeakReferenceImpl : public ZOL_CountableObject {
public:
    // Takes over the mutex, which it shares with the object.
    ZOL_WeakReferenceImpl(ZOL_Mutex* mutex, ZOL_ConcurrentObject* target);
    ~ZOL_WeakReferenceImpl() noexcept(false) override;

    // The caller holds the mutex.
    void setTarget(ZOL_ConcurrentObject* target) { mTarget = target; }
    int addReference();
    int removeReference();
    // The object with one more reference, or null when it is gone.
    ZOL_ConcurrentObject* acquireAuthorizedReference();

private:
    ZOL_ConcurrentObject* mTarget;
    ZOL_Mutex* mMutex;
};
