/*
 * Length and stored elements are separate matters in this vector: a shorter length only hides
 * elements, and inserting moves them without changing their addresses. A copy that fails must
 * leave the contents as they were. Iterators notice changes made behind their back and throw when
 * they are used next.
 */
#include "library/base/zol-vector.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/base/elements.h"

namespace {

TEST(Vector, showsOldValuesAgainAfterAShorterLength) {
    ZOL_Vector<int> vector(2, 5);
    EXPECT_FALSE(vector.isInitialized(0));
    EXPECT_EQ(elements(vector), "0 0");
    fill(vector, 1, 2, 3, 4, 5, 6);
    // Indexes 2 to 7 hold 1 to 6 by now. Length 1 hides them, and length 5 brings back the first
    // three.
    vector.reshape(1);
    EXPECT_EQ(vector.last(), 0);
    EXPECT_THROW(vector[1], ZOL_IllegalAccessException);
    vector.reshape(5);
    EXPECT_EQ(elements(vector), "0 0 1 2 3");

    // Unlike reshape, this forgets the values, so the longer length afterwards shows uninitialized
    // elements.
    vector.removeAll();
    vector.reshape(2);
    EXPECT_FALSE(vector.isInitialized(1));
    vector.clear();
    EXPECT_THROW(vector.last(), ZOL_IllegalAccessException);
    vector.append(7);
    EXPECT_EQ(elements(vector), "7");

    EXPECT_THROW(ZOL_Vector<int>(-1, 5), ZOL_IllegalAccessException);
    EXPECT_THROW(ZOL_Vector<int>(3, 0), ZOL_IllegalAccessException);
}

TEST(Vector, movesElementsWithoutCopyingThem) {
    ZOL_Vector<int> vector(0, 1);
    fill(vector, 1, 2, 4);
    // The 4 wanders from index 2 to 4 and back to 3, and must still be at this address in the end.
    const int* four = &vector[2];
    vector.insertAt(2, 3);
    vector.insertAt(0, 0);
    vector.insertAt(5, 5);
    EXPECT_EQ(elements(vector), "0 1 2 3 4 5");
    EXPECT_EQ(vector.removeAt(1), 1);
    EXPECT_TRUE(vector.remove(5));
    EXPECT_FALSE(vector.remove(5));
    EXPECT_EQ(elements(vector), "0 2 3 4");
    EXPECT_EQ(&vector[3], four);
    EXPECT_THROW(vector.insertAt(5, 0), ZOL_IllegalAccessException);
    EXPECT_THROW(vector.removeAt(4), ZOL_IllegalAccessException);
}

TEST(Vector, losesNoElementWhenOneCannotBeCopied) {
    ZOL_Vector<Fragile> vector(0, 5);
    fill(vector, 1, 2, 3);
    // An element with 13 refuses to be copied. Inserting it and handing it out of removeAt both
    // need a copy, which must fail before the vector has changed.
    vector[1].number = 13;
    EXPECT_THROW(vector.insertAt(0, vector[1]), std::runtime_error);
    EXPECT_THROW(vector.removeAt(1), std::runtime_error);
    vector[1].number = 2;
    EXPECT_EQ(elements(vector), "1 2 3");
}

TEST(Vector, everyChangeInvalidatesTheOtherIterators) {
    ZOL_Vector<int> vector(0, 5);
    fill(vector, 1, 2, 3);
    ZOL_UnsafeCollectionIterator<int> element(vector), other(vector);
    EXPECT_THROW(element.key(), ZOL_IllegalAccessException);
    ASSERT_TRUE(element());
    ASSERT_TRUE(other());
    // Removing through an iterator keeps this one valid, and it goes on with 2; the other one
    // throws from now on.
    other.remove();
    ASSERT_TRUE(other());
    EXPECT_EQ(other.key(), 2);
    EXPECT_THROW(element(), ZOL_IllegalAccessException);
    vector.append(4);
    EXPECT_THROW(other.peek(), ZOL_IllegalAccessException);
}

}  // namespace
