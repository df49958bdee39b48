// The hash table beneath ZOL_HashSet and ZOL_HashMap.
//
// Serialized tables, messages and reports follow the order in which a table is walked, so that
// order is fixed: by bucket, which is the key's hash modulo the bucket count, and within a bucket
// as first inserted. The bucket count never changes; searching goes through an index beside the
// buckets that grows with the entries. Lookups change nothing and may run side by side.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "library/base/zol-cstring.h"
#include "library/base/zol-map.h"

// Facts tells in what the two tables differ: whether a key has one value only, the source name and
// the lines of the checks.
template <class K, class V, class H, class Facts>
class ZOL_HashTable : public ZOL_Map<K, V, H> {
public:
    class tagTypePair;
    class Iterator;

    explicit ZOL_HashTable(long bucketCount = 47) {
        ZOL_allocate([&] { mBuckets.resize(bucketCount > 0 ? bucketCount : 1); },
                     "library/base/zol-hashtable", __LINE__);
    }
    ZOL_HashTable(const ZOL_HashTable& other, long bucketCount) : ZOL_HashTable(bucketCount) {
        this->setContent(other);
    }
    ZOL_HashTable(const ZOL_HashTable& other) : ZOL_HashTable(other, other.bucketCount()) {}
    ZOL_HashTable& operator=(const ZOL_HashTable& other) {
        this->setContent(other);
        return *this;
    }
    ~ZOL_HashTable() noexcept(false) override { ZOL_HashTable::clear(); }

    long entries() const override { return mEntries; }
    bool contains(const K& key) const override { return find(key) != nullptr; }
    bool findValue(const K& key, V& value) const override;
    // The key's value, the first one if it has several.
    V& operator()(const K& key, ZOL_MapCreationType::Type type);

    void insert(const K& key, const V& value) override;
    bool remove(const K& key) override;
    bool remove(const K& key, V& value) override;
    void removeAll(const K& key) override;
    void clear() override;

    ZOL_OnlyPointer<ZOL_MapIterator<K, V, H>> getIterator() override {
        return ZOL_OnlyPointer<ZOL_MapIterator<K, V, H>>(new Iterator(this));
    }

protected:
    struct Entry;

    // The key's first entry, or null.
    Entry* find(const K& key) const { return find<H>(key, searchHash(key)); }
    long bucketCount() const { return mBuckets.size(); }

private:
    struct Links {
        Entry* previous = nullptr;
        Entry* next = nullptr;
    };
    // A chain of entries through one of their pairs of links.
    template <Links Entry::*links>
    struct Chain {
        Entry* first = nullptr;
        Entry* last = nullptr;

        // Behind null is the first place.
        void insertBehind(Entry* previous, Entry* entry) {
            Entry* next = previous ? (previous->*links).next : first;
            entry->*links = {previous, next};
            (previous ? (previous->*links).next : first) = entry;
            (next ? (next->*links).previous : last) = entry;
        }
        void append(Entry* entry) { insertBehind(last, entry); }
        void remove(Entry* entry) {
            const auto [previous, next] = entry->*links;
            (previous ? (previous->*links).next : first) = next;
            (next ? (next->*links).previous : last) = previous;
        }
    };
    struct Bucket {
        // Null while the bucket is empty.
        Entry* last = nullptr;
        long removals = 0;
    };

    long bucketOf(const K& key) const { return H::hash(key) % mBuckets.size(); }
    // What the index works with: for strings a faster hash than the one that fixes the order.
    static unsigned long searchHash(const K& key) {
        if constexpr (std::is_same_v<H, ZOL_ValHash<ZOL_CString>>)
            return std::hash<std::string_view>()({key.asConstData(), key.length()});
        else
            return H::hash(key);
    }

    template <class Equality>
    Entry* find(const K& key, unsigned long hash) const;
    void add(const K& key, const V& value, unsigned long hash);
    void drop(Entry* entry);
    void growIndex();
    // The last entry in the buckets before this one.
    Entry* lastBefore(long bucket) const;
    // Similar texts have hashes with the same low bits; the product's high bits depend on all.
    unsigned long slot(unsigned long hash) const { return hash * 0x9E3779B97F4A7C15 >> mSlotShift; }
    // Empty for a table without entries, which may have no index yet.
    Chain<&Entry::inSlot> slotOf(unsigned long hash) const {
        return mEntries > 0 ? mSlots[slot(hash)] : Chain<&Entry::inSlot>();
    }

    long mEntries = 0;
    std::vector<Bucket> mBuckets;
    Chain<&Entry::inOrder> mOrder;
    // The index: one chain for each slot, and at least as many slots as entries.
    std::vector<Chain<&Entry::inSlot>> mSlots;
    int mSlotShift = 64 - 3;
};

// A key with its value. Two pairs are equal when their keys are.
template <class K, class V, class H, class Facts>
class ZOL_HashTable<K, V, H, Facts>::tagTypePair {
public:
    tagTypePair() : mValue() {}
    // A value that refuses to be assigned is refused here already, not when it is replaced.
    tagTypePair(const K& key, const V& value) : mKey(key), mValue() { mValue = value; }
    tagTypePair(const tagTypePair& other) : mValue() { *this = other; }
    tagTypePair& operator=(const tagTypePair& other) {
        mKey = other.keyRef();
        mValue = other.mValue;
        return *this;
    }

    bool operator==(const K& key) const { return H::equals(this->key(Facts::EQUALS_KEY), key); }
    bool operator==(const tagTypePair& other) const {
        return H::equals(key(Facts::EQUALS_PAIR), other.key(Facts::EQUALS_PAIR));
    }

    void setKey(const K& key) { mKey = key; }
    // A pair without a key raises ZOL_NullPointerException.
    const K& keyRef() const { return key(Facts::CONST_KEY_REF); }
    K& keyRef() { return key(Facts::KEY_REF), *mKey; }
    V value() const { return mValue; }
    V& valueRef() { return mValue; }

private:
    const K& key(int line) const {
        if (!mKey)
            ZOL_throwNullPointer(Facts::SOURCE_NAME, line);
        return *mKey;
    }

    std::optional<K> mKey;
    V mValue;
};

template <class K, class V, class H, class Facts>
struct ZOL_HashTable<K, V, H, Facts>::Entry {
    Entry(const K& key, const V& value, long bucket, unsigned long searchHash)
        : pair(key, value), bucket(bucket), searchHash(searchHash) {}

    tagTypePair pair;
    long bucket;
    unsigned long searchHash;
    Links inOrder;
    Links inSlot;
};

template <class K, class V, class H, class Facts>
bool ZOL_HashTable<K, V, H, Facts>::findValue(const K& key, V& value) const {
    Entry* entry = find(key);
    if (entry)
        value = entry->pair.valueRef();
    return entry != nullptr;
}

template <class K, class V, class H, class Facts>
V& ZOL_HashTable<K, V, H, Facts>::operator()(const K& key, ZOL_MapCreationType::Type type) {
    if (Entry* entry = find(key))
        return entry->pair.valueRef();
    if (type != ZOL_MapCreationType::CREATE)
        ZOL_throwIllegalAccess(Facts::SOURCE_NAME, Facts::MISSING_KEY);
    this->insert(key, V());
    return (*this)(key, ZOL_MapCreationType::MUST_EXIST);
}

template <class K, class V, class H, class Facts>
void ZOL_HashTable<K, V, H, Facts>::insert(const K& key, const V& value) {
    ++this->mModifications;
    const unsigned long hash = searchHash(key);
    if (Entry* entry = Facts::ONE_VALUE_PER_KEY ? find<H>(key, hash) : nullptr)
        entry->pair = tagTypePair(key, value);
    else
        add(key, value, hash);
}

template <class K, class V, class H, class Facts>
bool ZOL_HashTable<K, V, H, Facts>::remove(const K& key) {
    ++this->mModifications;
    Entry* entry = find(key);
    if (entry)
        drop(entry);
    return entry != nullptr;
}

template <class K, class V, class H, class Facts>
bool ZOL_HashTable<K, V, H, Facts>::remove(const K& key, V& value) {
    ++this->mModifications;
    Entry* entry = find<ZOL_ValEquality<K>>(key, searchHash(key));
    if (!entry)
        return false;
    value = entry->pair.valueRef();
    drop(entry);
    return true;
}

template <class K, class V, class H, class Facts>
void ZOL_HashTable<K, V, H, Facts>::removeAll(const K& key) {
    ++this->mModifications;
    ZOL_LockedMapIterator<K, V, H> entry(*this);
    entry.reset(key, true);
    while (entry())
        entry.remove();
}

template <class K, class V, class H, class Facts>
void ZOL_HashTable<K, V, H, Facts>::clear() {
    ++this->mModifications;
    while (mOrder.first)
        drop(mOrder.first);
}

template <class K, class V, class H, class Facts>
template <class Equality>
auto ZOL_HashTable<K, V, H, Facts>::find(const K& key, unsigned long hash) const -> Entry* {
    Entry* entry = slotOf(hash).first;
    while (entry && !(entry->searchHash == hash && Equality::equals(entry->pair.keyRef(), key)))
        entry = entry->inSlot.next;
    return entry;
}

template <class K, class V, class H, class Facts>
void ZOL_HashTable<K, V, H, Facts>::add(const K& key, const V& value, unsigned long hash) {
    const long bucket = bucketOf(key);
    Entry* entry = ZOL_allocate(
        [&] {
            if (mEntries == (long)mSlots.size())
                growIndex();
            return new Entry(key, value, bucket, hash);
        },
        Facts::SOURCE_NAME, Facts::NEW_PAIR);
    mOrder.insertBehind(lastBefore(bucket + 1), entry);
    mBuckets[bucket].last = entry;
    mSlots[slot(hash)].append(entry);
    ++mEntries;
}

template <class K, class V, class H, class Facts>
void ZOL_HashTable<K, V, H, Facts>::drop(Entry* entry) {
    Bucket& bucket = mBuckets[entry->bucket];
    Entry* previous = entry->inOrder.previous;
    if (bucket.last == entry)
        bucket.last = previous && previous->bucket == entry->bucket ? previous : nullptr;
    ++bucket.removals;
    mOrder.remove(entry);
    mSlots[slot(entry->searchHash)].remove(entry);
    --mEntries;
    delete entry;
}

template <class K, class V, class H, class Facts>
void ZOL_HashTable<K, V, H, Facts>::growIndex() {
    std::vector<Chain<&Entry::inSlot>> slots(mSlots.empty() ? 16 : 2 * mSlots.size());
    mSlots.swap(slots);
    --mSlotShift;
    for (Entry* entry = mOrder.first; entry; entry = entry->inOrder.next)
        mSlots[slot(entry->searchHash)].append(entry);
}

template <class K, class V, class H, class Facts>
auto ZOL_HashTable<K, V, H, Facts>::lastBefore(long bucket) const -> Entry* {
    while (bucket > 0)
        if (Entry* last = mBuckets[--bucket].last)
            return last;
    return nullptr;
}
