// The element nodes of the collections. Each collection takes its nodes from an allocator of its
// own, which obtains them in blocks of whole pages, hands out freed nodes first and gives memory
// back only when the collection is destroyed.
#pragma once

#include <climits>

#include "library/base/zol-raise.h"

// One node with room for one value.
template <class T>
class ZOL_Element {
public:
    ZOL_Element() = default;
    ZOL_Element(const ZOL_Element&) = delete;
    ~ZOL_Element() noexcept(false) { free(); }

    // An empty node gets a default value first.
    T& getElement() {
        if (!mInitialized) {
            ::new (static_cast<void*>(mStorage)) T();
            mInitialized = true;
        }
        return value();
    }

    // Assigns to the value of the node, or copies into an empty one.
    T& operator=(const T& other) {
        if (mInitialized) {
            value() = other;
        } else {
            ::new (static_cast<void*>(mStorage)) T(other);
            mInitialized = true;
        }
        return value();
    }

    void free() {
        if (!mInitialized)
            return;
        mInitialized = false;
        value().~T();
    }

    bool isInitialized() const { return mInitialized; }

    ZOL_Element* next = nullptr;
    ZOL_Element* previous = nullptr;

private:
    T& value() { return *std::launder(reinterpret_cast<T*>(mStorage)); }

    alignas(T) unsigned char mStorage[sizeof(T)];
    bool mInitialized = false;
};

// A block of nodes, handed out in order.
template <class T>
class ZOL_ElementArray {
public:
    explicit ZOL_ElementArray(unsigned long count) : mCount(count) {
        static constexpr char SOURCE[] = "library/base/zol-elementarray";
        if (count == 0)
            ZOL_throwIllegalAccess(SOURCE, 106);
        mElements = ZOL_allocate([&] { return new ZOL_Element<T>[count]; }, SOURCE, 110);
    }
    ZOL_ElementArray(const ZOL_ElementArray&) = delete;
    ZOL_ElementArray& operator=(const ZOL_ElementArray&) = delete;
    ~ZOL_ElementArray() noexcept(false) { delete[] mElements; }

    // Null when all have been handed out.
    ZOL_Element<T>* getUnusedElement() { return mUsed < mCount ? &mElements[mUsed++] : nullptr; }
    unsigned long getUnusedElements() const { return mCount - mUsed; }

    ZOL_ElementArray* next = nullptr;

private:
    unsigned long mCount;
    unsigned long mUsed = 0;
    ZOL_Element<T>* mElements;
};

template <class T>
class ZOL_Allocator {
public:
    ZOL_Allocator() = default;
    ZOL_Allocator(const ZOL_Allocator&) = delete;
    ZOL_Allocator& operator=(const ZOL_Allocator&) = delete;
    ~ZOL_Allocator() noexcept(false) {
        while (mFirst) {
            ZOL_ElementArray<T>* array = mFirst;
            mFirst = array->next;
            delete array;
        }
    }

    void setPageSize(unsigned long bytes) { mPageSize = bytes; }

    // Sees to it that so many nodes can be taken.
    void reserveElements(long count) {
        if (count <= mAvailable)
            return;
        const unsigned long size = wholePages(count - mAvailable);
        auto* array = ZOL_allocate([&] { return new ZOL_ElementArray<T>(size); }, SOURCE, 168);
        (mLast ? mLast->next : mFirst) = array;
        mLast = array;
        if (!mCurrent)
            mCurrent = array;
        mAvailable += size;
    }

    // Null when none is available: reserve first.
    ZOL_Element<T>* getUnusedElement() {
        if (mAvailable == 0)
            return nullptr;
        if (!mFree && !mCurrent)
            ZOL_throwIllegalState(SOURCE, 209);
        ZOL_Element<T>* element = mFree;
        if (element) {
            mFree = element->next;
        } else {
            element = mCurrent->getUnusedElement();
            if (mCurrent->getUnusedElements() == 0)
                mCurrent = mCurrent->next;
        }
        --mAvailable;
        return element;
    }

    // Destroys the node's value and keeps the node for later.
    void freeElement(ZOL_Element<T>* element) {
        element->free();
        element->next = mFree;
        mFree = element;
        ++mAvailable;
    }

private:
    static constexpr char SOURCE[] = "library/base/zol-allocator";

    // The number of nodes that fill the pages which so many nodes begin.
    unsigned long wholePages(unsigned long count) const {
        const unsigned long size = sizeof(ZOL_Element<T>);
        if (count > (LONG_MAX - mPageSize) / size)
            ZOL_throwOutOfMemory(SOURCE, 168);
        if (mPageSize <= size)
            return count;
        return (count * size + mPageSize - 1) / mPageSize * mPageSize / size;
    }

    ZOL_Element<T>* mFree = nullptr;
    long mAvailable = 0;
    ZOL_ElementArray<T>* mFirst = nullptr;
    ZOL_ElementArray<T>* mLast = nullptr;
    // Where the next fresh node comes from.
    ZOL_ElementArray<T>* mCurrent = nullptr;
    unsigned long mPageSize = 4096;
};
