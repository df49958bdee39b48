// A list whose elements differ from each other: appending an equal element replaces the one that is
// there.
#pragma once

#include "library/base/zol-listbase.h"

template <class T>
class ZOL_Set : public ZOL_ListBase<T, ZOL_ValEquality<T>> {
    using Base = ZOL_ListBase<T, ZOL_ValEquality<T>>;

public:
    ZOL_Set() = default;
    ZOL_Set(const ZOL_Set&) = default;
    // Not the base's constructor: it would let equal elements in.
    explicit ZOL_Set(const ZOL_Collection<T>& other) { this->setContent(other); }
    ZOL_Set& operator=(const ZOL_Set&) = default;

    void append(const T& value) override {
        if (auto* node = this->find(value))
            *node = value;
        else
            Base::append(value);
    }

    // A set decides itself where its elements are: these always raise.
    void insertAt(long, const T&) override { ZOL_throwIllegalAccess("library/base/zol-set", 101); }
    T removeAt(long) override { ZOL_throwIllegalAccess("library/base/zol-set", 105); }
};
