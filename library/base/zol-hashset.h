// A map, in spite of its name: a hash table with one value for each key. Inserting replaces the
// value of a key that is there.
#pragma once

#include "library/base/zol-hashtable.h"
#include "library/base/zol-hashtableiterator.h"

struct ZOL_HashSetFacts {
    static constexpr bool ONE_VALUE_PER_KEY = true;
    static constexpr char SOURCE_NAME[] = "library/base/zol-hashset";
    // Which check raised an exception: the lines stay the same in every release, whatever becomes
    // of this file.
    enum Line {
        NEW_PAIR = 173,
        EQUALS_PAIR = 190,
        EQUALS_KEY = 199,
        CONST_KEY_REF = 277,
        KEY_REF = 286,
        VALUE = 351,
        PEEK = 363,
        KEY = 376,
        STEP_BACK = 397,
        STEP = 467,
        REMOVE = 522,
        MISSING_KEY = 688
    };
};

template <class K, class V, class H = ZOL_ValHash<K>>
class ZOL_HashSet : public ZOL_HashTable<K, V, H, ZOL_HashSetFacts> {
    using Table = ZOL_HashTable<K, V, H, ZOL_HashSetFacts>;

public:
    using HashSetIterator = typename Table::Iterator;
    using Table::Table;

    // The key's value inside the table, or null.
    V* peekValue(const K& key) const {
        auto* entry = this->find(key);
        return entry ? &entry->pair.valueRef() : nullptr;
    }
    long getBucketSize() const { return this->bucketCount(); }
};
