// The iterator of ZOL_HashSet and ZOL_HashMap.
#pragma once

#include "library/base/zol-hashtable.h"

template <class K, class V, class H, class Facts>
class ZOL_HashTable<K, V, H, Facts>::Iterator : public ZOL_MapIterator<K, V, H> {
public:
    explicit Iterator(ZOL_HashTable* table) : mpTable(table) { reset(true); }

    V value() override { return current(Facts::VALUE)->pair.value(); }
    V& peek() override { return current(Facts::PEEK)->pair.valueRef(); }
    K key() override { return current(Facts::KEY)->pair.keyRef(); }

    bool operator()() override {
        if (!mpEntry && mBucket == mpTable->bucketCount())
            return false;
        start(Facts::STEP);
        if (mKey) {
            Entry* first = mBucket == mFirstBucket ? mpTable->slotOf(mSearchHash).first : nullptr;
            moveTo(wantedFrom(mpEntry ? mpEntry->inSlot.next : first, &Links::next), mEndBucket);
        } else {
            Entry* previous = mpEntry ? mpEntry : mpTable->lastBefore(mBucket);
            moveTo(previous ? previous->inOrder.next : mpTable->mOrder.first, mEndBucket);
        }
        return mpEntry != nullptr;
    }
    bool operator--() override {
        if (!mpEntry && mBucket == 0)
            return false;
        start(Facts::STEP_BACK);
        if (mKey) {
            Entry* last = mBucket == mEndBucket ? mpTable->slotOf(mSearchHash).last : nullptr;
            moveTo(wantedFrom(mpEntry ? mpEntry->inSlot.previous : last, &Links::previous),
                   mFirstBucket);
        } else {
            moveTo(mpEntry ? mpEntry->inOrder.previous : mpTable->lastBefore(mBucket),
                   mFirstBucket);
        }
        return mpEntry != nullptr;
    }

    // Like that of a list, but it leaves the table's other iterators valid, except those in the
    // same bucket.
    void remove() override {
        check(Facts::REMOVE);
        // At the ends of a walk over one key it fails as a list's iterator does.
        if (mKey && !mpEntry)
            ZOL_throwIllegalState(Facts::SOURCE_NAME, Facts::REMOVE);
        Entry* removed = current(Facts::REMOVE);
        Entry* previous = mKey ? wantedFrom(removed->inSlot.previous, &Links::previous)
                               : removed->inOrder.previous;
        mpEntry = previous && previous->bucket == mBucket ? previous : nullptr;
        ++mRemovals;
        mpTable->drop(removed);
    }

    void reset(bool toStart) override {
        mKey.reset();
        mStarted = false;
        walk(0, mpTable->bucketCount(), toStart);
    }
    void reset(const K& key, bool toStart) override {
        mKey = key;
        mStarted = true;
        this->mSnapshot = mpTable->mModifications;
        mSearchHash = searchHash(key);
        const long bucket = mpTable->bucketOf(key);
        walk(bucket, bucket + 1, toStart);
    }
    bool isConsistentWithMap() const override {
        return !mStarted || this->mSnapshot == mpTable->mModifications;
    }

private:
    void walk(long firstBucket, long endBucket, bool toStart) {
        mFirstBucket = firstBucket;
        mEndBucket = endBucket;
        mpEntry = nullptr;
        mBucket = toStart ? firstBucket : endBucket;
    }
    void start(int line) {
        if (!mStarted)
            this->mSnapshot = mpTable->mModifications;
        mStarted = true;
        check(line);
    }
    void check(int line) const {
        const bool bucketChanged = mpEntry && mRemovals != mpTable->mBuckets[mBucket].removals;
        if (!isConsistentWithMap() || bucketChanged)
            ZOL_throwIllegalAccess(Facts::SOURCE_NAME, line);
    }
    Entry* current(int line) const {
        check(line);
        if (!mpEntry)
            ZOL_throwNullPointer(Facts::SOURCE_NAME, line + 3);
        return mpEntry;
    }
    // Outside the walk's buckets it ends at this edge.
    void moveTo(Entry* entry, long edge) {
        const bool inside = entry && entry->bucket >= mFirstBucket && entry->bucket < mEndBucket;
        mpEntry = inside ? entry : nullptr;
        mBucket = inside ? entry->bucket : edge;
        if (inside)
            mRemovals = mpTable->mBuckets[mBucket].removals;
    }
    // A walk over one key follows the index, where it meets few other keys: the first entry of the
    // key from this one on, in this direction.
    Entry* wantedFrom(Entry* entry, Entry* Links::*direction) const {
        while (entry &&
               !(entry->searchHash == mSearchHash && H::equals(entry->pair.keyRef(), *mKey)))
            entry = entry->inSlot.*direction;
        return entry;
    }

    ZOL_HashTable* mpTable;
    // Null while the iterator stands on no entry, but before the first one of mBucket.
    Entry* mpEntry;
    long mBucket;
    // The bucket's count of removals as the iterator knows it.
    long mRemovals = 0;
    // The walk covers these buckets, and only this key if there is one.
    long mFirstBucket;
    long mEndBucket;
    std::optional<K> mKey;
    unsigned long mSearchHash = 0;
    bool mStarted = false;
};
