// A table that gives each object a value. Objects are compared by their content, so that a copy
// finds what the original was given. The table owns its objects, and a copy of it has clones.
#pragma once

#include <algorithm>
#include <limits>

#include "library/base/zol-owningmap.h"
#include "library/base/zol-streamedfields.h"

template <class Object, class Value>
class ZOL_ObjectMap : public ZOL_HashSet<Object*, Value, ZOL_PtrHash<Object>> {
    using Base = ZOL_HashSet<Object*, Value, ZOL_PtrHash<Object>>;
    using Iterator = ZOL_UnsafeMapIterator<Object*, Value, ZOL_PtrHash<Object>>;

public:
    ZOL_ObjectMap() = default;
    ZOL_ObjectMap(const ZOL_ObjectMap& other) : Base() {
        Iterator entry(other);
        while (entry())
            add(*entry.key(), entry.peek());
    }
    ZOL_ObjectMap& operator=(const ZOL_ObjectMap&) = delete;
    ~ZOL_ObjectMap() noexcept(false) override { ZOL_ObjectMap::clear(); }

    // Null for an object that is not there.
    const Value* find(const Object& object) const {
        return this->peekValue(const_cast<Object*>(&object));
    }
    // Keeps a clone.
    void add(const Object& object, const Value& value) {
        insert(static_cast<Object*>(object.clone()), value);
    }
    // The object's value, when values are numbers: a new one gets the number above the highest,
    // from 1 on.
    Value numberOf(const Object& object) {
        if (const Value* known = find(object))
            return *known;
        if (mHighest == std::numeric_limits<Value>::max())
            ZOL_throwIllegalState(L"too many objects", "zol-objectmap", __LINE__);
        add(object, static_cast<Value>(mHighest + 1));
        return mHighest;
    }
    // Takes the object over. When there is an equal one, that one gets the value.
    void insert(Object* const& object, const Value& value) override {
        const ZOL_OnlyPointer<Object> owner(object);
        if constexpr (std::is_arithmetic_v<Value>)
            mHighest = std::max(mHighest, value);
        if (Value* known = this->peekValue(object)) {
            *known = value;
            return;
        }
        Base::insert(object, value);
        owner.pop();
    }
    void clear() override {
        Iterator entry(*this);
        while (entry())
            ZOL_deleteOwned(entry.key());
        Base::clear();
        mHighest = {};
    }

private:
    // The highest number, when values are numbers.
    Value mHighest{};
};

template <class Count = long, class Object, class Value>
void ZOL_readField(ZOL_Serialization& stream, ZOL_ObjectMap<Object, Value>& map) {
    Count missing{};
    for (ZOL_readField(stream, missing); missing > 0; --missing) {
        ZOL_OnlyPointer<Object> object;
        Value value{};
        ZOL_readField(stream, object);
        ZOL_requireObjects(object);
        ZOL_readField(stream, value);
        map.insert(object.pop(), value);
    }
}
