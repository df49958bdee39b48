// The interface of all sequences: lists, sets, vectors, array lists and sorted collections.
//
// A collection is a monitor, but no operation takes its lock: threads that share one walk it with a
// locked iterator or hold an iterator guard, and make their changes meanwhile. Positions count from
// 0; one out of range raises ZOL_IllegalAccessException. Elements need a default constructor,
// copies and assignment.
#pragma once

#include "library/base/zol-allocator.h"
#include "library/base/zol-collectioniterator.h"
#include "library/base/zol-monitor.h"

template <class T>
class ZOL_Collection : public ZOL_Monitor {
public:
    virtual void append(const T& value) = 0;
    virtual const T& at(long position) const = 0;
    virtual T& at(long position) = 0;
    // Replaces the elements by copies of the other collection's. Empty when that fails half-way.
    virtual void setContent(const ZOL_Collection& other);
    virtual long entries() const = 0;
    virtual void clear() = 0;
    virtual bool contains(const T& value) const { return index(value) != -1; }
    virtual bool containsAll(const ZOL_Collection& other) const;
    // Whether each contains the elements of the other; order and repetitions do not count.
    virtual bool equals(const ZOL_Collection& other) const {
        return containsAll(other) && other.containsAll(*this);
    }
    virtual const T& first() const = 0;
    virtual T& first() = 0;
    // The position of the first equal element, or -1.
    virtual long index(const T& value) const = 0;
    virtual bool insert(const T& value) {
        append(value);
        return true;
    }
    virtual void insertAt(long position, const T& value) = 0;
    virtual bool isEmpty() const { return entries() == 0; }
    virtual const T& last() const = 0;
    virtual T& last() = 0;
    // Removes the first equal element; false when there is none.
    virtual bool remove(const T& value) = 0;
    virtual void removeAll() { clear(); }
    virtual T removeAt(long position) = 0;
    // For the handles of zol-collectioniterator.h, which reset it before they use it.
    virtual ZOL_OnlyPointer<ZOL_CollectionIterator<T>> getIterator() { return {}; }

    long length() const { return entries(); }
    ZOL_UnsafeCollectionIterator<T> getUnsafeCollectionIterator() const& {
        return ZOL_UnsafeCollectionIterator<T>(*this, true);
    }
    ZOL_UnsafeCollectionIterator<T> getUnsafeCollectionIterator() const&& = delete;

protected:
    ZOL_Allocator<T> mAllocator;
    // Grows when an element under an iterator may have gone.
    long mModifications = 0;
};

template <class T>
void ZOL_Collection<T>::setContent(const ZOL_Collection& other) {
    if (&other == this)
        return;
    clear();
    try {
        mAllocator.reserveElements(other.entries());
        ZOL_UnsafeCollectionIterator<T> element(other);
        while (element())
            append(element.key());
    } catch (...) {
        clear();
        throw;
    }
}

template <class T>
bool ZOL_Collection<T>::containsAll(const ZOL_Collection& other) const {
    ZOL_UnsafeCollectionIterator<T> element(other);
    while (element())
        if (!contains(element.key()))
            return false;
    return true;
}
