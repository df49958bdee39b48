// The doubly linked list beneath ZOL_List, ZOL_Set, the array lists and the sorted collections.
//
// Appending and inserting leave iterators valid; one at the end reaches the new elements. Equality
// decides which elements are equal.
#pragma once

#include "library/base/zol-collection.h"
#include "library/base/zol-policies.h"

template <class T, class Equality>
class ZOL_ListBase : public ZOL_Collection<T> {
public:
    class ListIterator;

    ZOL_ListBase() { init(); }
    explicit ZOL_ListBase(const ZOL_Collection<T>& other) : ZOL_ListBase() {
        this->setContent(other);
    }
    ZOL_ListBase(const ZOL_ListBase& other) : ZOL_ListBase() { this->setContent(other); }
    ZOL_ListBase& operator=(const ZOL_ListBase& other) {
        this->setContent(other);
        return *this;
    }

    void append(const T& value) override { insertBefore(nullptr, value); }
    void insertAt(long position, const T& value) override;
    bool remove(const T& value) override;
    T removeAt(long position) override;
    void clear() override;

    long entries() const override { return mEntries; }
    bool isEmpty() const override { return mEntries == 0; }
    long index(const T& value) const override;

    const T& operator[](long position) const { return node(position, 647)->getElement(); }
    T& operator[](long position) { return node(position, 647)->getElement(); }
    const T& at(long position) const override { return (*this)[position]; }
    T& at(long position) override { return (*this)[position]; }
    const T& first() const override { return (*this)[0]; }
    T& first() override { return (*this)[0]; }
    const T& last() const override { return node(mEntries - 1, 112)->getElement(); }
    T& last() override { return node(mEntries - 1, 103)->getElement(); }

    // Lists cannot be compared this way, it always raises: see equals.
    bool operator==(const ZOL_ListBase&) const { ZOL_throwIllegalAccess(LIST_SOURCE, 349); }

    ZOL_OnlyPointer<ZOL_CollectionIterator<T>> getIterator() override {
        return ZOL_OnlyPointer<ZOL_CollectionIterator<T>>(new ListIterator(this));
    }

protected:
    using Node = ZOL_Element<T>;

    // Null for an empty list.
    Node* head() const { return mpSentinel->next; }
    // Only for a list that has elements.
    Node* tail() const { return mpTail; }
    // The node at an existing position, reached from the nearer end.
    Node* seek(long position) const;
    // The first node with an equal element, or null.
    Node* find(const T& value) const;

    // Whether elements came or went since a derived class built its index.
    mutable bool mChanged = false;

private:
    // Every check has its fixed line: see zol-raise.h.
    static constexpr char LIST_SOURCE[] = "library/base/zol-listbase";

    void init();
    Node* node(long position, int line) const {
        if (position < 0 || position >= mEntries)
            ZOL_throwIllegalAccess(LIST_SOURCE, line);
        return seek(position);
    }
    // Null stands for the end of the list.
    void insertBefore(Node* next, const T& value);
    void unlink(Node* node);

    // Stands before the first element and holds no value.
    Node* mpSentinel;
    // The sentinel when the list is empty.
    Node* mpTail;
    long mEntries = 0;
};

template <class T, class Equality>
class ZOL_ListBase<T, Equality>::ListIterator : public ZOL_CollectionIterator<T> {
public:
    explicit ListIterator(ZOL_ListBase* list) : mpList(list), mpCurrent(list->mpSentinel) {}

    T key() override {
        check(196);
        return current(mpCurrent ? 198 : 200)->getElement();
    }
    T& peek() override {
        check(210);
        return current(212)->getElement();
    }

    bool operator()() override {
        start(228);
        if (mpCurrent)
            mpCurrent = mpCurrent->next;
        return mpCurrent != nullptr;
    }
    bool operator--() override {
        start(246);
        if (!mpCurrent)
            mpCurrent = mpList->mpTail;
        else if (mpCurrent != mpList->mpSentinel)
            mpCurrent = mpCurrent->previous;
        return mpCurrent != mpList->mpSentinel;
    }

    void remove() override {
        check(262);
        if (!isOnElement())
            ZOL_throwIllegalState(LIST_SOURCE, 266);
        Node* removed = mpCurrent;
        mpCurrent = removed->previous;
        ++this->mSnapshot;
        mpList->unlink(removed);
    }

    void reset(bool toStart) override {
        mpCurrent = toStart ? mpList->mpSentinel : nullptr;
        mStarted = false;
    }
    bool isConsistentWithCollection() const override {
        return !mStarted || this->mSnapshot == mpList->mModifications;
    }

private:
    void start(int line) {
        if (!mStarted)
            this->mSnapshot = mpList->mModifications;
        mStarted = true;
        check(line);
    }
    void check(int line) const {
        if (this->mSnapshot != mpList->mModifications)
            ZOL_throwIllegalAccess(LIST_SOURCE, line);
    }
    bool isOnElement() const { return mpCurrent && mpCurrent != mpList->mpSentinel; }
    Node* current(int line) const {
        if (!isOnElement())
            ZOL_throwNullPointer(LIST_SOURCE, line);
        return mpCurrent;
    }

    ZOL_ListBase* mpList;
    // The sentinel before the first element, null behind the last one.
    Node* mpCurrent;
    bool mStarted = false;
};

template <class T, class Equality>
void ZOL_ListBase<T, Equality>::init() {
    // Many lists are short.
    this->mAllocator.setPageSize(80);
    this->mAllocator.reserveElements(1);
    mpTail = mpSentinel = this->mAllocator.getUnusedElement();
}

template <class T, class Equality>
void ZOL_ListBase<T, Equality>::insertAt(long position, const T& value) {
    if (position < 0 || position > mEntries)
        ZOL_throwIllegalAccess(LIST_SOURCE, 488);
    // A derived class may have its own way to append.
    if (position == mEntries)
        this->append(value);
    else
        insertBefore(seek(position), value);
}

template <class T, class Equality>
void ZOL_ListBase<T, Equality>::insertBefore(Node* next, const T& value) {
    // The small blocks of short lists would cost a long one more than its elements.
    constexpr long LONG_LIST = 16;
    if (mEntries == LONG_LIST)
        this->mAllocator.setPageSize(4096);
    this->mAllocator.reserveElements(1);
    Node* node = this->mAllocator.getUnusedElement();
    try {
        *node = value;
    } catch (...) {
        this->mAllocator.freeElement(node);
        throw;
    }
    Node*& link = next ? next->previous : mpTail;
    node->previous = link;
    node->next = next;
    node->previous->next = node;
    link = node;
    ++mEntries;
    mChanged = true;
}

template <class T, class Equality>
void ZOL_ListBase<T, Equality>::unlink(Node* node) {
    node->previous->next = node->next;
    (node->next ? node->next->previous : mpTail) = node->previous;
    --mEntries;
    ++this->mModifications;
    mChanged = true;
    this->mAllocator.freeElement(node);
}

template <class T, class Equality>
bool ZOL_ListBase<T, Equality>::remove(const T& value) {
    Node* node = find(value);
    if (node)
        unlink(node);
    return node != nullptr;
}

template <class T, class Equality>
T ZOL_ListBase<T, Equality>::removeAt(long position) {
    Node* removed = node(position, 576);
    T value = removed->getElement();
    unlink(removed);
    return value;
}

template <class T, class Equality>
void ZOL_ListBase<T, Equality>::clear() {
    if (mEntries == 0)
        return;
    Node* node = head();
    mpSentinel->next = nullptr;
    mpTail = mpSentinel;
    mEntries = 0;
    ++this->mModifications;
    mChanged = true;
    while (node) {
        Node* next = node->next;
        this->mAllocator.freeElement(node);
        node = next;
    }
}

template <class T, class Equality>
ZOL_Element<T>* ZOL_ListBase<T, Equality>::seek(long position) const {
    if (mEntries / 2 < position) {
        Node* node = mpTail;
        for (long i = mEntries - 1; i > position; --i)
            node = node->previous;
        return node;
    }
    Node* node = head();
    for (long i = 0; i < position; ++i)
        node = node->next;
    return node;
}

template <class T, class Equality>
ZOL_Element<T>* ZOL_ListBase<T, Equality>::find(const T& value) const {
    Node* node = head();
    while (node && !Equality::equals(node->getElement(), value))
        node = node->next;
    return node;
}

template <class T, class Equality>
long ZOL_ListBase<T, Equality>::index(const T& value) const {
    long position = 0;
    for (Node* node = head(); node; node = node->next, ++position)
        if (Equality::equals(node->getElement(), value))
            return position;
    return -1;
}
