// A list that puts every new element at its sorted place. Meant for short lists: each insertion
// walks the list.
//
// Made over an attached list, which must outlive it, the collection adds, removes, counts and walks
// the elements of that list; everything else still asks the collection's own, empty list.
#pragma once

#include "library/base/zol-list.h"

template <class T, class List = ZOL_List<T>, class Compare = ZOL_ValCompare<T>>
class ZOL_SortableCollection : public List {
public:
    // Equal elements stay in the order of their insertion when ascending, and in the reverse order
    // when descending.
    enum ORDER { ASCENDING = 0, DESCENDING = 1 };

    explicit ZOL_SortableCollection(List* attached = nullptr, ORDER order = ASCENDING)
        : mpAttached(attached), mOrder(order) {}
    ZOL_SortableCollection(const ZOL_SortableCollection&) = delete;
    ZOL_SortableCollection& operator=(const ZOL_SortableCollection& other) {
        setContent(other);
        return *this;
    }

    void append(const T& value) override;
    // Merges the other collection's elements into those that are here.
    void setContent(const ZOL_Collection<T>& other) override;
    // For an attached list whose elements came there in another way.
    virtual void sort();

    long entries() const override { return mpAttached ? mpAttached->entries() : List::entries(); }
    void clear() override { mpAttached ? mpAttached->clear() : List::clear(); }
    void insertAt(long position, const T& value) override {
        mpAttached ? mpAttached->insertAt(position, value) : List::insertAt(position, value);
    }
    bool remove(const T& value) override {
        return mpAttached ? mpAttached->remove(value) : List::remove(value);
    }
    T removeAt(long position) override {
        return mpAttached ? mpAttached->removeAt(position) : List::removeAt(position);
    }
    ZOL_OnlyPointer<ZOL_CollectionIterator<T>> getIterator() override {
        if (!mpAttached)
            return List::getIterator();
        return ZOL_OnlyPointer<ZOL_CollectionIterator<T>>(
            new ZOL_UnsafeCollectionIterator<T>(*mpAttached));
    }

private:
    // Whether a new value belongs before this element.
    bool isBefore(const T& value, const T& element) const {
        return Compare::less(value, element) == (mOrder == ASCENDING);
    }
    List& target() { return mpAttached ? *mpAttached : *this; }
    void appendAll(const ZOL_List<T>& elements);

    List* mpAttached;
    ORDER mOrder;
};

template <class T, class List, class Compare>
void ZOL_SortableCollection<T, List, Compare>::append(const T& value) {
    ZOL_LockedCollectionIterator<T> element(target());
    long position = 0;
    while (element() && !isBefore(value, element.peek()))
        ++position;
    if (mpAttached)
        mpAttached->insertAt(position, value);
    else if (position < List::entries())
        List::insertAt(position, value);
    else
        List::append(value);
}

template <class T, class List, class Compare>
void ZOL_SortableCollection<T, List, Compare>::setContent(const ZOL_Collection<T>& other) {
    if (&other == this || &other == mpAttached)
        return;
    ZOL_CollectionIteratorGuard<T> guard(other);
    appendAll(ZOL_List<T>(other));
}

template <class T, class List, class Compare>
void ZOL_SortableCollection<T, List, Compare>::sort() {
    const ZOL_List<T> elements(target());
    clear();
    appendAll(elements);
}

template <class T, class List, class Compare>
void ZOL_SortableCollection<T, List, Compare>::appendAll(const ZOL_List<T>& elements) {
    ZOL_UnsafeCollectionIterator<T> element(elements);
    while (element())
        append(element.peek());
}
