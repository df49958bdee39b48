// A Python list as a collection of handles of type T, for example ZOL_PythonString or one of the
// adapter's object classes. It shares the Python list with everything else that refers to it.
//
// T derives from ZOL_PythonObj and is made from a ZOL_PythonObj; an element that T refuses raises
// T's exception where it is read. References to elements stay valid as long as this object lives.
// Iterators notice what other iterators remove, but not what the list's own operations change.
#pragma once

#include <set>
#include <utility>

#include "library/base/zol-collection.h"
#include "osadapter/zol-pythonobj.h"

template <class T>
class ZOL_PythonList : public ZOL_PythonListBase, public ZOL_Collection<T> {
public:
    class ListIterator;

    // A new, empty list.
    ZOL_PythonList() = default;
    explicit ZOL_PythonList(const ZOL_PythonListBase& list) : ZOL_PythonListBase(list) {}
    explicit ZOL_PythonList(const ZOL_PythonObj& object) : ZOL_PythonListBase(object) {}

    long length() const { return ZOL_PythonListBase::length(); }
    long entries() const override { return length(); }

    const T& at(long position) const override;
    T& at(long position) override { return const_cast<T&>(std::as_const(*this).at(position)); }
    const T& first() const override;
    T& first() override { return const_cast<T&>(std::as_const(*this).first()); }
    const T& last() const override;
    T& last() override { return const_cast<T&>(std::as_const(*this).last()); }
    long index(const T& value) const override;

    void append(const T& value) override { ZOL_PythonListBase::append(value); }
    void insertAt(long position, const T& value) override {
        ZOL_PythonListBase::insertAt(position, value);
    }
    bool remove(const T& value) override;
    T removeAt(long position) override { return T(ZOL_PythonListBase::removeAt(position)); }
    void clear() override { ZOL_PythonListBase::clear(); }

    ZOL_OnlyPointer<ZOL_CollectionIterator<T>> getIterator() override {
        return ZOL_OnlyPointer<ZOL_CollectionIterator<T>>(new ListIterator(this));
    }

private:
    static constexpr char LIST_SOURCE[] = "zol-pythonobj";

    void requireEntries(int line) const {
        if (length() <= 0)
            ZOL_throwIllegalAccess(LIST_SOURCE, line);
    }

    // Everything that was handed out, once for each Python object.
    mutable std::set<T, ZOL_PythonObj::PtrLess> mElements;
};

template <class T>
const T& ZOL_PythonList<T>::at(long position) const {
    return *mElements.emplace(ZOL_PythonApiLoader::instance()->List_GetItem(*this, position)).first;
}

template <class T>
const T& ZOL_PythonList<T>::first() const {
    requireEntries(__LINE__);
    return at(0);
}

template <class T>
const T& ZOL_PythonList<T>::last() const {
    requireEntries(__LINE__);
    return at(length() - 1);
}

template <class T>
long ZOL_PythonList<T>::index(const T& value) const {
    const ZOL_PythonObj& wanted = value;
    for (long position = 0; position < length(); ++position)
        if (wanted == at(position))
            return position;
    return -1;
}

template <class T>
bool ZOL_PythonList<T>::remove(const T& value) {
    const long position = index(value);
    if (position >= 0)
        removeAt(position);
    return position >= 0;
}

template <class T>
class ZOL_PythonList<T>::ListIterator : public ZOL_CollectionIterator<T> {
public:
    explicit ListIterator(ZOL_PythonList* list) : mpList(list) {}

    bool operator()() override {
        start();
        if (!mIsAhead && mPosition != NONE)
            ++mPosition;
        mIsAhead = false;
        if (mPosition >= mpList->entries())
            mPosition = NONE;
        return mPosition != NONE;
    }
    // From the first element it goes on to none, and from there to the last one.
    bool operator--() override {
        start();
        mIsAhead = false;
        mPosition = mPosition == NONE ? mpList->entries() - 1 : mPosition - 1;
        return mPosition != NONE;
    }

    T key() override {
        positionOk();
        return mpList->at(mPosition);
    }
    // The list has no elements of its own to point to.
    T& peek() override { ZOL_throwIllegalAccess(LIST_SOURCE, __LINE__); }

    void remove() override {
        positionOk();
        ++mpList->mModifications;
        ++this->mSnapshot;
        mpList->removeAt(mPosition);
        mIsAhead = true;
    }

    void reset(bool toStart) override {
        mPosition = toStart ? 0 : NONE;
        mIsAhead = toStart;
        mStarted = false;
    }
    bool isConsistentWithCollection() const override {
        return !mStarted || this->mSnapshot == mpList->mModifications;
    }
    // Raises an exception when there is no current element.
    bool positionOk() const {
        checkModifications(__LINE__);
        if (mPosition < 0 || mPosition >= mpList->entries())
            ZOL_throwNullPointer(LIST_SOURCE, __LINE__);
        return true;
    }

private:
    static constexpr long NONE = -1;

    void start() {
        if (!mStarted)
            this->mSnapshot = mpList->mModifications;
        mStarted = true;
        checkModifications(__LINE__);
    }
    void checkModifications(int line) const {
        if (this->mSnapshot != mpList->mModifications)
            ZOL_throwIllegalAccess(LIST_SOURCE, line);
    }

    ZOL_PythonList* mpList;
    long mPosition = NONE;
    // Whether the position is already that of the next element.
    bool mIsAhead = false;
    bool mStarted = false;
};
