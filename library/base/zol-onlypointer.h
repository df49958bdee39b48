// The single owner of an object. Copying or assigning an owning pointer moves the object: the
// source is empty afterwards.
#pragma once

#include "library/base/zol-protecteddelete.h"
#include "library/base/zol-raise.h"

template <class T>
class ZOL_OnlyPointer {
public:
    ZOL_OnlyPointer() = default;
    explicit ZOL_OnlyPointer(T* body) : mpBody(body) {}
    ZOL_OnlyPointer(const ZOL_OnlyPointer& other) : mpBody(other.pop()) {}
    // A pointer to a derived class hands its object over too.
    template <class Derived>
    ZOL_OnlyPointer(const ZOL_OnlyPointer<Derived>& other) : mpBody(other.pop()) {}
    ~ZOL_OnlyPointer() noexcept(false) { ZOL_protectedDelete(mpBody); }

    ZOL_OnlyPointer& operator=(const ZOL_OnlyPointer& other) {
        if (this != &other)
            *this = other.pop();
        return *this;
    }

    // Assigning the object it already owns raises ZOL_IllegalStateException.
    ZOL_OnlyPointer& operator=(T* body) {
        if (body && body == mpBody)
            ZOL_throwIllegalState(L"pBody == mpBody", "library/base/zol-onlypointer", __LINE__);
        T* old = mpBody;
        mpBody = body;
        ZOL_protectedDelete(old);
        return *this;
    }

    bool isValid() const { return mpBody != nullptr; }
    T* peek() const { return mpBody; }

    // A copy of the object, for its own owner; empty for an empty pointer.
    ZOL_OnlyPointer clone() const { return ZOL_OnlyPointer(mpBody ? mpBody->clone() : nullptr); }

    // Gives up ownership.
    T* pop() const {
        T* body = mpBody;
        mpBody = nullptr;
        return body;
    }

    T& operator*() const { return *operator->(); }
    T* operator->() const {
        if (!mpBody)
            ZOL_throwNullPointer("library/base/zol-onlypointer", __LINE__);
        return mpBody;
    }

private:
    mutable T* mpBody = nullptr;
};
