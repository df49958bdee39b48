/*
 * Runs the hash set and the hash map against a simple model, then checks their special cases one
 * by one. The set keeps one value per key, the map several; both are walked bucket by bucket and,
 * within a bucket, in order of insertion. Several tests choose the number of buckets so that int
 * keys fall into known chains, which works because such a key lands in the bucket given by key
 * modulo bucket count. Iterators start outside the entries, so they have to be moved once before
 * they are read.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <random>
#include <vector>

#include "library/base/zol-cstring.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-hashmap.h"
#include "library/base/zol-hashset.h"
#include "tests/base/elements.h"

namespace {

using Numbers = ZOL_BasicType<int>;
using Set = ZOL_HashSet<int, int, Numbers>;
using Map = ZOL_HashMap<int, int, Numbers>;

// The tables as a plain sequence of pairs.
class Model {
public:
    // With oneValuePerKey the model acts like the set, otherwise like the map.
    Model(bool oneValuePerKey, int buckets) : mOneValuePerKey(oneValuePerKey), mBuckets(buckets) {}

    // Replacing a value leaves the pair at its old place, so a second insert of a key does not
    // move it to the end of its bucket.
    void insert(int key, int value) {
        auto pair = find(key);
        if (mOneValuePerKey && pair != mPairs.end())
            pair->second = value;
        else
            mPairs.emplace_back(key, value);
    }
    // Of several pairs with the same key, the oldest one goes.
    bool remove(int key) {
        auto pair = find(key);
        if (pair == mPairs.end())
            return false;
        mPairs.erase(pair);
        return true;
    }
    std::string elements() const {
        auto sorted = mPairs;
        // The sort must be stable, as the order within a bucket is the order of insertion. With 47
        // buckets, the keys 50, 3, 1 come out as 1, 50, 3, because 50 and 3 share bucket 3.
        std::stable_sort(sorted.begin(), sorted.end(), [this](auto& a, auto& b) {
            return a.first % mBuckets < b.first % mBuckets;
        });
        std::string text;
        for (auto& [key, value] : sorted)
            text += (text.empty() ? "" : " ") + std::to_string(key) + "=" + std::to_string(value);
        return text;
    }

private:
    std::vector<std::pair<int, int>>::iterator find(int key) {
        return std::find_if(mPairs.begin(), mPairs.end(), [=](auto& p) { return p.first == key; });
    }

    std::vector<std::pair<int, int>> mPairs;
    bool mOneValuePerKey;
    int mBuckets;
};

template <class Table>
class HashTable : public testing::Test {};
using Tables = testing::Types<Set, Map>;
TYPED_TEST_SUITE(HashTable, Tables);

TYPED_TEST(HashTable, isWalkedByBucketAndThenInTheOrderOfInsertion) {
    TypeParam table(47);
    Model model(std::is_same_v<TypeParam, Set>, 47);
    // The generator starts from its default seed, so a failure comes back on the next run.
    std::minstd_rand random;
    for (int i = 0; i < 3000; ++i) {
        const int key = random() % 700;
        // Two of three steps insert on average. With 700 keys in 47 buckets the chains get long
        // enough for removals at their start, middle and end.
        if (random() % 3) {
            table.insert(key, i);
            model.insert(key, i);
        } else {
            ASSERT_EQ(table.remove(key), model.remove(key));
        }
        if (i % 100 == 0) {
            ASSERT_EQ(elements(table), model.elements());
        }
    }
    EXPECT_EQ(elements(table), model.elements());
    EXPECT_EQ(elements(TypeParam(table)), model.elements());

    std::vector<int> forward, backward;
    for (ZOL_UnsafeMapIterator entry(table); entry();)
        forward.push_back(entry.key());
    // Passing false places the iterator behind the last entry, from where -- walks back. Both
    // walks must meet the same entries in opposite order.
    for (ZOL_UnsafeMapIterator entry(table, false); --entry;)
        backward.push_back(entry.key());
    std::reverse(backward.begin(), backward.end());
    EXPECT_EQ(forward, backward);
    EXPECT_EQ((long)forward.size(), table.entries());
}

TYPED_TEST(HashTable, keepsItsEntriesWhenItIsAssignedToItself) {
    TypeParam table;
    table.insert(1, 2);
    // A table that emptied itself before copying would have nothing left to copy.
    table.setContent(table);
    EXPECT_EQ(elements(table), "1=2");
}

TEST(HashSet, isEmptyWhenAnEntryCannotBeCopied) {
    ZOL_HashSet<int, Fragile, Numbers> source, target;
    source.insert(1, 1);
    source.insert(2, 2);
    // The number 13 makes copying fail, so it is set once the entry is in the table.
    source.peekValue(2)->number = 13;
    target.insert(3, 3);
    EXPECT_THROW(target = source, std::runtime_error);
    // Not even the old entry 3 is left: a failed assignment ends in an empty table, not in the
    // former or a partial content. A failed insert, in contrast, leaves the table as it was.
    EXPECT_TRUE(target.isEmpty());
    EXPECT_THROW(source.insert(3, *source.peekValue(2)), std::runtime_error);
    EXPECT_EQ(source.entries(), 2);
}

TEST(HashSet, createsMissingEntriesOnlyWhenAsked) {
    // A bucket count of 0 is raised to 1, as an index modulo 0 could not be computed.
    ZOL_HashSet<ZOL_CString, int> table(0);
    EXPECT_EQ(table.getBucketSize(), 1);
    EXPECT_THROW(table("a", ZOL_MapCreationType::MUST_EXIST), ZOL_IllegalAccessException);
    EXPECT_EQ(table.peekValue("a"), nullptr);
    // CREATE adds the missing entry with the value 0 and returns a reference into the table, so
    // the assignment below changes the stored value.
    EXPECT_EQ(table("a", ZOL_MapCreationType::CREATE), 0);
    table("a", ZOL_MapCreationType::MUST_EXIST) = 5;
    int value = 0;
    EXPECT_TRUE(table.findValue("a", value));
    EXPECT_EQ(value, 5);
    // A search without success leaves the caller's variable alone.
    EXPECT_FALSE(table.findValue("b", value));
    EXPECT_EQ(value, 5);
}

TEST(HashMap, keepsSeveralValuesOfAKey) {
    // All in one bucket.
    Map table(1);
    // The keys alternate in the chain, so a walk over key 7 has to step over the entries of key 8.
    for (int value = 1; value <= 3; ++value) {
        table.insert(7, value);
        table.insert(8, -value);
    }
    EXPECT_EQ(table(7, ZOL_MapCreationType::MUST_EXIST), 1);

    ZOL_UnsafeMapIterator entry(table);
    // After reset() with a key the iterator stops at entries of that key only. Once the walk is
    // over it stands on no entry, and reading or removing throws.
    const auto walk = [&](bool forward) {
        std::string values;
        entry.reset(7, forward);
        while (forward ? entry() : --entry)
            values += std::to_string(entry.value());
        EXPECT_THROW(entry.value(), ZOL_NullPointerException);
        EXPECT_THROW(entry.remove(), ZOL_IllegalStateException);
        return values;
    };
    EXPECT_EQ(walk(true), "123");
    EXPECT_EQ(walk(false), "321");

    int value = 0;
    // This form removes the oldest value and hands it out; removeAll() then takes the remaining
    // two.
    EXPECT_TRUE(table.remove(7, value));
    EXPECT_EQ(value, 1);
    table.removeAll(7);
    EXPECT_EQ(elements(table), "8=-1 8=-2 8=-3");
}

TEST(HashMap, iteratorGoesOnBehindTheEntryItRemoved) {
    // One bucket puts the ten entries in a single chain, two buckets make two chains, and 47 give
    // each key its own. Thus the step after a removal leads both within a chain and on to another
    // bucket.
    for (int buckets : {1, 2, 47}) {
        Map table(buckets);
        for (int key = 0; key < 10; ++key)
            table.insert(key, key);
        int seen = 0;
        ZOL_UnsafeMapIterator entry(table);
        while (entry()) {
            ++seen;
            // Only 1, 4 and 7 leave the remainder 1 and stay.
            if (entry.key() % 3 != 1)
                entry.remove();
        }
        EXPECT_EQ(seen, 10);
        EXPECT_EQ(table.entries(), 3);
        for (int key : {1, 4, 7})
            EXPECT_TRUE(table.contains(key));
    }
}

TEST(HashMap, isLockedWhileALockedIteratorOrAGuardLives) {
    Map table;
    table.insert(1, 2);
    {
        ZOL_LockedMapIterator entry(table);
        EXPECT_TRUE(entry());
        EXPECT_TRUE(isHeld(table));
    }
    EXPECT_FALSE(isHeld(table));
    {
        ZOL_MapIteratorGuard guard(table);
        // The iterator borrows the lock of the guard, which therefore has to be declared first and
        // live longer.
        ZOL_MapIterator entry(guard);
        EXPECT_TRUE(entry());
        EXPECT_TRUE(isHeld(table));
    }
    EXPECT_FALSE(isHeld(table));
}

// It would walk through freed memory.
static_assert(!std::is_constructible_v<ZOL_UnsafeMapIterator<int, int>, ZOL_HashMap<int, int>>);

TEST(HashMap, iteratorNoticesChangesOfTheTable) {
    Map table(2);
    for (int key = 0; key < 6; ++key)
        table.insert(key, key);
    // Two buckets separate even from odd keys. The first iterator stands on 0, the second on 5,
    // and the third removes 0, which spoils bucket 0 for the first but not for itself.
    ZOL_UnsafeMapIterator even(table), odd(table, false), remover(table);
    even();
    --odd;
    remover();
    remover.remove();
    // Only the bucket in which an entry went is no longer safe.
    EXPECT_THROW(even.peek(), ZOL_IllegalAccessException);
    EXPECT_THROW(even(), ZOL_IllegalAccessException);
    EXPECT_EQ(odd.key(), 5);
    EXPECT_TRUE(remover());

    // Nothing is removed, but 99 belongs to the odd bucket, and the attempt alone makes iterators
    // there invalid until they are reset.
    EXPECT_FALSE(table.remove(99));
    EXPECT_THROW(odd.key(), ZOL_IllegalAccessException);
    odd.reset(true);
    EXPECT_TRUE(odd());
}

TYPED_TEST(HashTable, comparesPairsByTheirKeys) {
    using Pair = typename TypeParam::tagTypePair;
    // A pair built without arguments has no key yet. Until setKey() is called, comparing it or
    // assigning from it throws; afterwards it equals the other pair although their values are 0
    // and 2.
    Pair pair, other(1, 2);
    EXPECT_THROW(pair.keyRef(), ZOL_NullPointerException);
    EXPECT_THROW((void)(other == pair), ZOL_NullPointerException);
    EXPECT_THROW(pair = Pair(), ZOL_NullPointerException);
    pair.setKey(1);
    EXPECT_TRUE(other == pair);
    EXPECT_EQ(pair.value(), 0);
}

TEST(HashMap, refusesMoreBucketsThanMemoryHolds) {
    EXPECT_THROW(Map(LONG_MAX), ZOL_OutOfMemoryException);
}

// Equal names must have equal hashes, so both functions use the text and nothing else.
struct Name {
    unsigned int hash() const { return text.hash(); }
    bool operator==(const Name& other) const { return text == other.text; }
    ZOL_CString text;
};

TEST(HashSet, takesEqualObjectsBehindPointersForTheSameKey) {
    // Two objects with equal text at different addresses: contains() compares what the pointers
    // point to.
    Name name{"a"}, same{"a"};
    ZOL_HashSet<const Name*, int, ZOL_PtrHash<Name>> table;
    table.insert(&name, 1);
    EXPECT_TRUE(table.contains(&same));
    int value = 0;
    // Handing a value out asks for the very same pointer.
    EXPECT_FALSE(table.remove(&same, value));
    EXPECT_TRUE(table.remove(&name, value));
    EXPECT_EQ(value, 1);
}

}  // namespace
