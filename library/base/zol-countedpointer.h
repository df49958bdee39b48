// Shares an object derived from ZOL_ConcurrentObject; the last pointer to let go deletes it.
#pragma once

#include "library/base/zol-concurrentobject.h"
#include "library/base/zol-protecteddelete.h"
#include "library/base/zol-raise.h"

template <class T>
class ZOL_CountedPointer {
public:
    ZOL_CountedPointer(T* body = nullptr) : mpBody(body) { incrementRefCount(); }
    ZOL_CountedPointer(const ZOL_CountedPointer& other) : mpBody(other.mpBody) {
        incrementRefCount();
    }
    ~ZOL_CountedPointer() noexcept(false) { ZOL_protectedDelete(decrementRefCount()); }

    ZOL_CountedPointer& operator=(const ZOL_CountedPointer& other) {
        updateTarget(other.mpBody);
        return *this;
    }
    ZOL_CountedPointer& operator=(T* body) {
        updateTarget(body);
        return *this;
    }

    void updateTarget(T* body) {
        if (body == mpBody)
            return;
        T* unused = decrementRefCount();
        mpBody = body;
        incrementRefCount();
        ZOL_protectedDelete(unused);
    }

    void incrementRefCount() {
        if (mpBody)
            mpBody->addReference();
    }
    // The object when nobody refers to it any more: the caller deletes it.
    T* decrementRefCount() { return mpBody && mpBody->removeReference() == 0 ? mpBody : nullptr; }

    bool isValid() const { return mpBody != nullptr; }
    T* peek() const { return mpBody; }
    T* operator->() const {
        if (!mpBody)
            ZOL_throwNullPointer("library/base/zol-countedpointer", __LINE__);
        return mpBody;
    }

    bool operator==(const ZOL_CountedPointer& other) const { return mpBody == other.mpBody; }
    bool operator!=(const ZOL_CountedPointer& other) const { return mpBody != other.mpBody; }

private:
    T* mpBody;
};
