// The growable array beneath ZOL_Vector. Elements keep their place in memory: growing, inserting
// and removing move only pointers to them.
//
// Positions that reshape added hold no value until they are read, and then a default one; after a
// shorter length and a longer one again the old values are back. Every change invalidates the
// vector's iterators, except a removal through the iterator itself.
#pragma once

#include <utility>
#include <vector>

#include "library/base/zol-collection.h"
#include "library/base/zol-policies.h"

template <class T, class Equality>
class ZOL_VectorBase : public ZOL_Collection<T> {
public:
    class VectorIterator;

    // A full vector grows by growthStep positions.
    ZOL_VectorBase(long initialLength, long growthStep) : mGrowthStep(growthStep) {
        check(growthStep > 0, 382);
        reshape(initialLength);
    }

    void append(const T& value) override;
    void insertAt(long position, const T& value) override;
    bool remove(const T& value) override;
    T removeAt(long position) override;
    // Keeps the room for the elements; clear gives it back.
    void removeAll() override;
    void clear() override;
    // After a failure the vector holds the elements copied so far.
    void setContent(const ZOL_Collection<T>& other) override;

    // Sets the length.
    void reshape(long length);
    // Makes room for so many elements.
    void recreateArray(long capacity);

    long entries() const override { return mLength; }
    long index(const T& value) const override;
    bool isInitialized(long position) const { return node(position, 463)->isInitialized(); }

    const T& operator[](long position) const { return node(position, 516)->getElement(); }
    T& operator[](long position) { return node(position, 509)->getElement(); }
    const T& at(long position) const override { return (*this)[position]; }
    T& at(long position) override { return (*this)[position]; }
    const T& first() const override { return (*this)[0]; }
    T& first() override { return (*this)[0]; }
    const T& last() const override { return node(mLength - 1, 161)->getElement(); }
    T& last() override { return node(mLength - 1, 170)->getElement(); }

    ZOL_OnlyPointer<ZOL_CollectionIterator<T>> getIterator() override {
        return ZOL_OnlyPointer<ZOL_CollectionIterator<T>>(new VectorIterator(this));
    }

private:
    using Node = ZOL_Element<T>;
    // Every check has its fixed line: see zol-raise.h.
    static constexpr char VECTOR_SOURCE[] = "library/base/zol-vectorbase";

    Node* node(long position, int line) const {
        check(position >= 0 && position < mLength, line);
        return mNodes[position];
    }
    static void check(bool condition, int line) {
        if (!condition)
            ZOL_throwIllegalAccess(VECTOR_SOURCE, line);
    }
    // The node behind the last element.
    Node* spareNode();
    void move(long from, long to);

    // As many as there is room for; those from the length on are spare.
    std::vector<Node*> mNodes;
    long mLength = 0;
    long mGrowthStep;
};

template <class T, class Equality>
class ZOL_VectorBase<T, Equality>::VectorIterator : public ZOL_CollectionIterator<T> {
public:
    explicit VectorIterator(ZOL_VectorBase* vector) : mpVector(vector) {}

    T key() override { return current(241, 243); }
    T& peek() override { return current(253, 255); }

    bool operator()() override { return step(1, 270); }
    bool operator--() override { return step(-1, 286); }

    void remove() override {
        current(297, 300);
        mpVector->removeAt(mPosition);
        --mPosition;
        this->mSnapshot = mpVector->mModifications;
    }

    void reset(bool toStart) override {
        mPosition = toStart ? -1 : mpVector->entries();
        mStarted = false;
    }
    bool isConsistentWithCollection() const override {
        return !mStarted || this->mSnapshot == mpVector->mModifications;
    }

private:
    bool step(int distance, int line) {
        if (!mStarted)
            this->mSnapshot = mpVector->mModifications;
        mStarted = true;
        check(isConsistentWithCollection(), line);
        mPosition += distance;
        return isOnElement();
    }
    T& current(int inconsistentLine, int noElementLine) const {
        check(isConsistentWithCollection(), inconsistentLine);
        check(isOnElement(), noElementLine);
        return (*mpVector)[mPosition];
    }
    bool isOnElement() const { return mPosition >= 0 && mPosition < mpVector->entries(); }

    ZOL_VectorBase* mpVector;
    long mPosition = -1;
    bool mStarted = false;
};

template <class T, class Equality>
void ZOL_VectorBase<T, Equality>::append(const T& value) {
    ++this->mModifications;
    *spareNode() = value;
    ++mLength;
}

template <class T, class Equality>
void ZOL_VectorBase<T, Equality>::insertAt(long position, const T& value) {
    check(position >= 0 && position <= mLength, 440);
    ++this->mModifications;
    if (position == mLength) {
        this->append(value);
        return;
    }
    *spareNode() = value;
    move(mLength, position);
    ++mLength;
}

template <class T, class Equality>
bool ZOL_VectorBase<T, Equality>::remove(const T& value) {
    const long position = index(value);
    if (position < 0)
        return false;
    ++this->mModifications;
    this->removeAt(position);
    return true;
}

template <class T, class Equality>
T ZOL_VectorBase<T, Equality>::removeAt(long position) {
    Node* removed = node(position, 492);
    T value = removed->getElement();
    ++this->mModifications;
    --mLength;
    move(position, mLength);
    removed->free();
    return value;
}

template <class T, class Equality>
void ZOL_VectorBase<T, Equality>::removeAll() {
    ++this->mModifications;
    while (mLength > 0)
        mNodes[--mLength]->free();
}

template <class T, class Equality>
void ZOL_VectorBase<T, Equality>::clear() {
    ++this->mModifications;
    mLength = 0;
    for (Node* node : std::exchange(mNodes, {}))
        this->mAllocator.freeElement(node);
}

template <class T, class Equality>
void ZOL_VectorBase<T, Equality>::setContent(const ZOL_Collection<T>& other) {
    if (&other == this)
        return;
    ZOL_VectorBase::removeAll();
    recreateArray(other.entries() + mGrowthStep);
    ZOL_UnsafeCollectionIterator<T> element(other);
    while (element()) {
        *spareNode() = element.key();
        ++mLength;
    }
}

template <class T, class Equality>
void ZOL_VectorBase<T, Equality>::reshape(long length) {
    check(length >= 0, 382);
    ++this->mModifications;
    recreateArray(length);
    mLength = length;
}

template <class T, class Equality>
void ZOL_VectorBase<T, Equality>::recreateArray(long capacity) {
    const long old = mNodes.size();
    if (capacity <= old)
        return;
    this->mAllocator.reserveElements(capacity - old);
    ZOL_allocate([&] { mNodes.resize(capacity); }, VECTOR_SOURCE, 566);
    for (long i = old; i < capacity; ++i)
        mNodes[i] = this->mAllocator.getUnusedElement();
}

template <class T, class Equality>
long ZOL_VectorBase<T, Equality>::index(const T& value) const {
    for (long i = 0; i < mLength; ++i)
        if (mNodes[i]->isInitialized() && Equality::equals(mNodes[i]->getElement(), value))
            return i;
    return -1;
}

template <class T, class Equality>
ZOL_Element<T>* ZOL_VectorBase<T, Equality>::spareNode() {
    if (mLength == (long)mNodes.size())
        recreateArray(mLength + mGrowthStep);
    return mNodes[mLength];
}

template <class T, class Equality>
void ZOL_VectorBase<T, Equality>::move(long from, long to) {
    Node* node = mNodes[from];
    mNodes.erase(mNodes.begin() + from);
    mNodes.insert(mNodes.begin() + to, node);
}
