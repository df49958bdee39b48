// The interface of the hash tables. H hashes the keys and decides which of them are equal: see
// zol-policies.h.
//
// A map is a monitor, but no operation takes its lock: threads that share one hold it through a
// locked iterator or an iterator guard.
#pragma once

#include "library/base/zol-mapiterator.h"
#include "library/base/zol-monitor.h"

// What a lookup does about a missing key: insert a default value, or raise
// ZOL_IllegalAccessException.
struct ZOL_MapCreationType {
    enum Type { CREATE = 0, MUST_EXIST = 1 };
};

template <class K, class V, class H>
class ZOL_Map : public ZOL_Monitor {
public:
    virtual void clear() = 0;
    virtual bool contains(const K& key) const = 0;
    virtual long entries() const = 0;
    // Copies the key's value; false when there is none.
    virtual bool findValue(const K& key, V& value) const = 0;
    virtual void insert(const K& key, const V& value) = 0;
    // Removes the key's first entry; false when there is none.
    virtual bool remove(const K& key) = 0;
    // The same, and hands the value out. The key must be the same one under its own ==, also where
    // H takes different keys for equal.
    virtual bool remove(const K& key, V& value) = 0;
    virtual void removeAll(const K& key) = 0;
    // Replaces the entries by copies of the other map's. Empty when that fails half-way.
    virtual void setContent(const ZOL_Map& other);
    virtual bool isEmpty() const { return entries() == 0; }
    // For the handles of zol-mapiterator.h, which reset it before they use it.
    virtual ZOL_OnlyPointer<ZOL_MapIterator<K, V, H>> getIterator() { return {}; }

    ZOL_UnsafeMapIterator<K, V, H> getUnsafeMapIterator() const& {
        return ZOL_UnsafeMapIterator<K, V, H>(*this, true);
    }
    ZOL_UnsafeMapIterator<K, V, H> getUnsafeMapIterator() const&& = delete;
    void insertKeyAndValue(const K& key, const V& value) { insert(key, value); }

protected:
    long mModifications = 0;
};

template <class K, class V, class H>
void ZOL_Map<K, V, H>::setContent(const ZOL_Map& other) {
    if (&other == this)
        return;
    clear();
    try {
        ZOL_LockedMapIterator<K, V, H> entry(other);
        while (entry())
            insert(entry.key(), entry.peek());
    } catch (...) {
        clear();
        throw;
    }
}
