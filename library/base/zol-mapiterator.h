// Walks over the hash tables.
//
//     ZOL_UnsafeMapIterator it(table);
//     while (it())
//         use(it.key(), it.value());
//
// They work as the iterators of the collections do. Inserting and removing through the table makes
// the next use of its iterators raise ZOL_IllegalAccessException until they are reset.
#pragma once

#include "library/base/zol-onlypointer.h"
#include "library/base/zol-policies.h"
#include "library/base/zol-raise.h"

template <class K, class V, class H = ZOL_ValHash<K>>
class ZOL_Map;
template <class K, class V, class H = ZOL_ValHash<K>>
class ZOL_MapIteratorGuard;

// The interface of the iterators that the tables make, and at the same time the handle through
// which callers use one. Copying a handle moves the iterator: the source is empty afterwards.
template <class K, class V, class H = ZOL_ValHash<K>>
class ZOL_MapIterator {
public:
    ZOL_MapIterator() = default;
    explicit ZOL_MapIterator(ZOL_MapIteratorGuard<K, V, H>& guard, bool toStart = true) {
        take(guard.getMapIterator(), toStart);
    }
    ZOL_MapIterator(const ZOL_MapIterator&) = default;
    ZOL_MapIterator& operator=(const ZOL_MapIterator&) = default;
    virtual ~ZOL_MapIterator() noexcept(false) {}

    // Copies of the current value and key, and the value itself.
    virtual V value() { return mpIterator->value(); }
    virtual V& peek() { return mpIterator->peek(); }
    virtual K key() { return mpIterator->key(); }

    // Forward, forward again, and backward.
    virtual bool operator()() { return mpIterator->operator()(); }
    virtual bool operator++() { return (*this)(); }
    virtual bool operator--() { return mpIterator->operator--(); }

    // Removes the current entry; the next step forward reaches the one behind it.
    virtual void remove() { mpIterator->remove(); }
    virtual void reset(bool toStart) { mpIterator->reset(toStart); }
    // From now on only the entries of this key.
    virtual void reset(const K& key, bool toStart) { mpIterator->reset(key, toStart); }
    virtual bool isConsistentWithMap() const { return mpIterator->isConsistentWithMap(); }

protected:
    void take(const ZOL_OnlyPointer<ZOL_MapIterator>& iterator, bool toStart) {
        mpIterator = iterator;
        reset(toStart);
    }

    // The map's modification count as the iterator knows it.
    long mSnapshot = 0;

private:
    ZOL_OnlyPointer<ZOL_MapIterator> mpIterator;
};

// Takes no lock. It can remove elements also where the caller sees a constant container.
template <class K, class V, class H = ZOL_ValHash<K>>
class ZOL_UnsafeMapIterator : public ZOL_MapIterator<K, V, H> {
public:
    explicit ZOL_UnsafeMapIterator(const ZOL_Map<K, V, H>& map, bool toStart = true) {
        this->take(const_cast<ZOL_Map<K, V, H>&>(map).getIterator(), toStart);
    }
    explicit ZOL_UnsafeMapIterator(const ZOL_Map<K, V, H>&&, bool = true) = delete;
};

// Holds the map's monitor while it lives.
template <class K, class V, class H>
class ZOL_MapIteratorGuard {
public:
    explicit ZOL_MapIteratorGuard(const ZOL_Map<K, V, H>& map)
        : mpMap(const_cast<ZOL_Map<K, V, H>*>(&map)) {
        mpMap->acquire();
    }
    explicit ZOL_MapIteratorGuard(const ZOL_Map<K, V, H>&&) = delete;
    ZOL_MapIteratorGuard(const ZOL_MapIteratorGuard&) = delete;
    ZOL_MapIteratorGuard& operator=(const ZOL_MapIteratorGuard&) = delete;
    virtual ~ZOL_MapIteratorGuard() noexcept(false) { mpMap->release(); }

    ZOL_OnlyPointer<ZOL_MapIterator<K, V, H>> getMapIterator() { return mpMap->getIterator(); }

private:
    ZOL_Map<K, V, H>* mpMap;
};

// Holds the map's monitor while it lives: keep it for one walk only.
template <class K, class V, class H = ZOL_ValHash<K>>
class ZOL_LockedMapIterator : public ZOL_MapIterator<K, V, H> {
public:
    explicit ZOL_LockedMapIterator(const ZOL_Map<K, V, H>& map, bool toStart = true) {
        mpGuard = ZOL_allocate([&] { return new ZOL_MapIteratorGuard<K, V, H>(map); },
                               "library/base/zol-lockedmapiterator", 75);
        this->take(mpGuard->getMapIterator(), toStart);
    }
    explicit ZOL_LockedMapIterator(const ZOL_Map<K, V, H>&&, bool = true) = delete;

private:
    ZOL_OnlyPointer<ZOL_MapIteratorGuard<K, V, H>> mpGuard;
};
