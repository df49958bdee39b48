// A map that owns the objects it points to: it deletes them when they are replaced or when it goes,
// and a copy of the map has clones of its own. Null stands for an object that is known to be
// missing. What goes wrong while an object is deleted is written to the log.
#pragma once

#include <type_traits>

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exception.h"
#include "library/base/zol-hashset.h"
#include "library/base/zol-ignoredexception.h"
#include "library/base/zol-serializable.h"
#include "unx/keepthread.h"

// For containers that delete their objects: a failure on the way is written to the log, or to the
// trace when it has no message.
template <class T>
void ZOL_deleteOwned(T* object) {
    const KeepThread keepThread;
    try {
        try {
            delete object;
        } catch (const ZOL_Exception& e) {
            ZOL_DefaultLog::writeMessage(e.getMessage());
        }
    } catch (...) {
        ZOL_traceIgnoredException("zol-owningmap", __LINE__);
    }
}

template <class Key, class T, class Hash = ZOL_ValHash<Key>>
class ZOL_OwningMap : public ZOL_HashSet<Key, T*, Hash> {
    using Base = ZOL_HashSet<Key, T*, Hash>;
    using Map = ZOL_Map<Key, T*, Hash>;

public:
    ZOL_OwningMap() = default;
    ZOL_OwningMap(const ZOL_OwningMap& other) : Base() { ZOL_OwningMap::setContent(other); }
    ZOL_OwningMap& operator=(const ZOL_OwningMap&) = default;
    ~ZOL_OwningMap() noexcept(false) override { ZOL_OwningMap::clear(); }

    void insert(const Key& key, T* const& object) override {
        T* replaced = nullptr;
        if (this->findValue(key, replaced) && replaced == object)
            return;
        Base::insert(key, object);
        ZOL_deleteOwned(replaced);
    }
    // With a second argument it hands the object out.
    using Base::remove;
    bool remove(const Key& key) override {
        T* removed = nullptr;
        const bool isRemoved = Base::remove(key, removed);
        ZOL_deleteOwned(removed);
        return isRemoved;
    }
    void removeAll(const Key& key) override { remove(key); }
    void clear() override {
        ZOL_UnsafeMapIterator<Key, T*, Hash> entry(*this);
        while (entry())
            ZOL_deleteOwned(entry.value());
        Base::clear();
    }
    // Serializable objects have clones; a map of others cannot be copied and raises
    // ZOL_IllegalAccessException.
    void setContent(const Map& other) override {
        if (&other == this)
            return;
        clear();
        ZOL_UnsafeMapIterator<Key, T*, Hash> entry(other);
        while (entry())
            insert(entry.key(), entry.value() ? cloneOf(*entry.value()) : nullptr);
    }

private:
    static T* cloneOf(const T& object) {
        if constexpr (std::is_base_of_v<ZOL_Serializable, T>)
            return static_cast<T*>(object.clone());
        else
            ZOL_throwIllegalAccess("zol-owningmap", __LINE__);
    }
};
