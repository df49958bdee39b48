// A list with fast access by position: it keeps an index of its elements and builds it again at the
// first such access after a change. Threads that share one need a lock for reading too.
#pragma once

#include <vector>

#include "library/base/zol-listbase.h"

template <class T, class Equality>
class ZOL_ArrayListBase : public ZOL_ListBase<T, Equality> {
    using Base = ZOL_ListBase<T, Equality>;

public:
    using Base::Base;
    ZOL_ArrayListBase() = default;
    // The index stays behind: it points into the other list.
    ZOL_ArrayListBase(const ZOL_ArrayListBase& other) : Base(other) {}
    ZOL_ArrayListBase& operator=(const ZOL_ArrayListBase& other) {
        this->setContent(other);
        return *this;
    }

    const T& operator[](long position) const { return element(position); }
    T& operator[](long position) { return element(position); }
    const T& at(long position) const override { return element(position); }
    T& at(long position) override { return element(position); }

    // Builds the index if the list has changed.
    virtual void recreateArray() const {
        if (!this->mChanged)
            return;
        mIndex.clear();
        for (auto* node = this->head(); node; node = node->next)
            mIndex.push_back(node);
    }

private:
    T& element(long position) const {
        if (position < 0 || position >= this->entries())
            ZOL_throwIllegalAccess("library/base/zol-arraylistbase", 83);
        recreateArray();
        this->mChanged = false;
        return mIndex[position]->getElement();
    }

    mutable std::vector<ZOL_Element<T>*> mIndex;
};
