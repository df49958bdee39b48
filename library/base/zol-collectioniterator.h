// Walks over the collections.
//
//     ZOL_UnsafeCollectionIterator<ZOL_CString> name(names);
//     while (name())
//         use(name.key());
//
// An iterator starts before the first element or, with toStart false, behind the last one; each
// step tells whether it has reached an element. When an element is removed in another way than
// through the iterator, its next use raises ZOL_IllegalAccessException until it is reset. Vectors
// are stricter: every change counts.
//
// The collection outlives its iterators: the result of a function needs a name first.
#pragma once

#include "library/base/zol-onlypointer.h"
#include "library/base/zol-raise.h"

template <class T>
class ZOL_Collection;

// The interface of the iterators that the collections make, and at the same time the handle through
// which callers use one. Copying a handle moves the iterator: the source is empty afterwards.
template <class T>
class ZOL_CollectionIterator {
public:
    ZOL_CollectionIterator() = default;
    ZOL_CollectionIterator(const ZOL_CollectionIterator&) = default;
    ZOL_CollectionIterator& operator=(const ZOL_CollectionIterator&) = default;
    virtual ~ZOL_CollectionIterator() noexcept(false) {}

    // A copy of the current element, and the element itself.
    virtual T key() { return mpIterator->key(); }
    virtual T& peek() { return mpIterator->peek(); }

    // Forward, forward again, and backward.
    virtual bool operator()() { return mpIterator->operator()(); }
    virtual bool operator++() { return (*this)(); }
    virtual bool operator--() { return mpIterator->operator--(); }

    // Removes the current element; the next step forward reaches the one behind it.
    virtual void remove() { mpIterator->remove(); }
    virtual void reset(bool toStart) { mpIterator->reset(toStart); }
    virtual bool isConsistentWithCollection() const {
        return mpIterator->isConsistentWithCollection();
    }

protected:
    void take(const ZOL_OnlyPointer<ZOL_CollectionIterator>& iterator, bool toStart) {
        mpIterator = iterator;
        reset(toStart);
    }

    // The collection's modification count as the iterator knows it.
    long mSnapshot = 0;

private:
    ZOL_OnlyPointer<ZOL_CollectionIterator> mpIterator;
};

// Takes no lock. It can remove elements also where the caller sees a constant container.
template <class T>
class ZOL_UnsafeCollectionIterator : public ZOL_CollectionIterator<T> {
public:
    explicit ZOL_UnsafeCollectionIterator(const ZOL_Collection<T>& collection,
                                          bool toStart = true) {
        this->take(const_cast<ZOL_Collection<T>&>(collection).getIterator(), toStart);
    }
    explicit ZOL_UnsafeCollectionIterator(const ZOL_Collection<T>&&, bool = true) = delete;
};

// Holds the collection's monitor while it lives.
template <class T>
class ZOL_CollectionIteratorGuard {
public:
    explicit ZOL_CollectionIteratorGuard(const ZOL_Collection<T>& collection)
        : mpCollection(const_cast<ZOL_Collection<T>*>(&collection)) {
        mpCollection->acquire();
    }
    explicit ZOL_CollectionIteratorGuard(const ZOL_Collection<T>&&) = delete;
    ZOL_CollectionIteratorGuard(const ZOL_CollectionIteratorGuard&) = delete;
    ZOL_CollectionIteratorGuard& operator=(const ZOL_CollectionIteratorGuard&) = delete;
    virtual ~ZOL_CollectionIteratorGuard() noexcept(false) { mpCollection->release(); }

    ZOL_OnlyPointer<ZOL_CollectionIterator<T>> getCollectionIterator() {
        return mpCollection->getIterator();
    }

private:
    ZOL_Collection<T>* mpCollection;
};

// Holds the collection's monitor while it lives: keep it for one walk only.
template <class T>
class ZOL_LockedCollectionIterator : public ZOL_CollectionIterator<T> {
public:
    explicit ZOL_LockedCollectionIterator(const ZOL_Collection<T>& collection,
                                          bool toStart = true) {
        mpGuard = ZOL_allocate([&] { return new ZOL_CollectionIteratorGuard<T>(collection); },
                               "zol-lockedcollectioniterator", 102);
        this->take(mpGuard->getCollectionIterator(), toStart);
    }
    explicit ZOL_LockedCollectionIterator(const ZOL_Collection<T>&&, bool = true) = delete;

private:
    ZOL_OnlyPointer<ZOL_CollectionIteratorGuard<T>> mpGuard;
};
