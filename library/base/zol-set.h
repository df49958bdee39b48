// A list whose elements differ from each other: appending an equal element replaces the one that is
// there. A long set of texts finds it through an index, so its elements must not be changed in
// place.
#pragma once

#include <string_view>
#include <type_traits>
#include <unordered_map>

#include "library/base/zol-cstring.h"
#include "library/base/zol-listbase.h"

template <class T>
class ZOL_Set : public ZOL_ListBase<T, ZOL_ValEquality<T>> {
    using Base = ZOL_ListBase<T, ZOL_ValEquality<T>>;

public:
    ZOL_Set() = default;
    // The index stays behind: it points into the other set.
    ZOL_Set(const ZOL_Set& other) : Base(other) {}
    // Not the base's constructor: it would let equal elements in.
    explicit ZOL_Set(const ZOL_Collection<T>& other) { this->setContent(other); }
    ZOL_Set& operator=(const ZOL_Set& other) {
        this->setContent(other);
        return *this;
    }

    void append(const T& value) override {
        if constexpr (std::is_same_v<T, ZOL_CString>) {
            if (this->entries() >= LONG)
                return appendToLong(value);
        }
        if (auto* node = this->find(value))
            *node = value;
        else
            Base::append(value);
    }

    // A set decides itself where its elements are: these always raise.
    void insertAt(long, const T&) override { ZOL_throwIllegalAccess("library/base/zol-set", 101); }
    T removeAt(long) override { ZOL_throwIllegalAccess("library/base/zol-set", 105); }

private:
    using Node = ZOL_Element<T>;
    // Shorter ones are searched as fast without an index.
    static constexpr long LONG = 32;

    static std::size_t hash(const T& text) {
        return std::hash<std::string_view>()({text.asConstData(), text.length()});
    }

    void appendToLong(const T& value) {
        if (this->mChanged)
            buildIndex();
        const std::size_t key = hash(value);
        auto [known, end] = mIndex.equal_range(key);
        for (; known != end; ++known)
            if (known->second->getElement() == value) {
                *known->second = value;
                return;
            }
        Base::append(value);
        mIndex.emplace(key, this->tail());
        this->mChanged = false;
    }

    void buildIndex() {
        mIndex.clear();
        for (Node* node = this->head(); node; node = node->next)
            mIndex.emplace(hash(node->getElement()), node);
        this->mChanged = false;
    }

    std::unordered_multimap<std::size_t, Node*> mIndex;
};
