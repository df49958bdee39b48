// A map with several values for a key: a hash table that keeps every pair inserted. Lookups and
// removals act on the key's first pair; a map iterator reset to a key visits them all.
#pragma once

#include "library/base/zol-hashtable.h"
#include "library/base/zol-hashtableiterator.h"

struct ZOL_HashMapFacts {
    static constexpr bool ONE_VALUE_PER_KEY = false;
    static constexpr char SOURCE_NAME[] = "library/base/zol-hashmap";
    // Which check raised an exception: the lines stay the same in every release, whatever becomes
    // of this file.
    enum Line {
        NEW_PAIR = 161,
        EQUALS_PAIR = 178,
        EQUALS_KEY = 187,
        CONST_KEY_REF = 265,
        KEY_REF = 274,
        VALUE = 339,
        PEEK = 351,
        KEY = 364,
        STEP_BACK = 385,
        STEP = 455,
        REMOVE = 511,
        MISSING_KEY = 663
    };
};

template <class K, class V, class H = ZOL_ValHash<K>>
class ZOL_HashMap : public ZOL_HashTable<K, V, H, ZOL_HashMapFacts> {
    using Table = ZOL_HashTable<K, V, H, ZOL_HashMapFacts>;

public:
    using HashMapIterator = typename Table::Iterator;
    using Table::Table;
};
