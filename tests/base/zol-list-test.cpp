/*
 * Covers the linked list and the containers that offer the same interface, along with the
 * iterators that walk them. An iterator begins outside the elements, can remove the one it stands
 * on, and refuses to go on once the list has lost an element by other means. Copying an iterator
 * transfers its position and its lock, which leaves the source unusable. The typed test at the end
 * runs the same check for the four containers.
 */
#include "library/base/zol-list.h"

#include <gtest/gtest.h>

#include "library/base/zol-arraylist.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-set.h"
#include "library/base/zol-vector.h"
#include "tests/base/elements.h"

namespace {

TEST(List, findsEveryPositionFromBothEndsAndRefusesOthers) {
    ZOL_List<int> list;
    EXPECT_THROW(list.first(), ZOL_IllegalAccessException);
    EXPECT_THROW(list.last(), ZOL_IllegalAccessException);
    for (int i = 0; i < 10; ++i) {
        list.append(i);
        // Reading each position after each append covers lists of every length up to ten, with
        // positions near both ends.
        for (int position = 0; position <= i; ++position)
            EXPECT_EQ(list[position], position);
    }
    EXPECT_EQ(list.last(), 9);
    EXPECT_EQ(list.index(7), 7);
    EXPECT_THROW(list[-1], ZOL_IllegalAccessException);
    EXPECT_THROW(list[10], ZOL_IllegalAccessException);
    EXPECT_THROW(list.removeAt(10), ZOL_IllegalAccessException);
    // Position 10 would still be allowed here, as inserting at the length appends. 11 is the first
    // one refused.
    EXPECT_THROW(list.insertAt(11, 0), ZOL_IllegalAccessException);
    EXPECT_EQ(elements(list), "0 1 2 3 4 5 6 7 8 9");
}

TEST(List, insertsAndRemovesAtBothEndsAndBetween) {
    ZOL_List<int> list;
    // The list grows from 2 to 1 2, then 1 2 4, then 1 2 3 4, so the start, the end and the middle
    // are each used.
    list.insertAt(0, 2);
    list.insertAt(0, 1);
    list.insertAt(2, 4);
    list.insertAt(2, 3);
    EXPECT_EQ(elements(list), "1 2 3 4");
    EXPECT_EQ(list.removeAt(3), 4);
    EXPECT_TRUE(list.remove(1));
    EXPECT_FALSE(list.remove(1));
    EXPECT_EQ(elements(list), "2 3");
    list.clear();
    EXPECT_TRUE(list.isEmpty());
    // Appending after clear() fails if the list still remembers its former last element.
    list.append(5);
    EXPECT_EQ(elements(list), "5");
}

TEST(List, iteratorGoesOnBehindTheElementItRemoved) {
    // The removed element is in turn the first, the middle and the last one, where different links
    // have to be mended.
    for (int removed = 0; removed < 3; ++removed) {
        ZOL_List<int> list;
        fill(list, 0, 1, 2);
        std::string seen;
        ZOL_UnsafeCollectionIterator<int> element(list);
        while (element()) {
            seen += std::to_string(element.key());
            if (element.key() == removed)
                element.remove();
        }
        EXPECT_EQ(seen, "012");
        EXPECT_EQ(list.entries(), 2);
        EXPECT_FALSE(list.contains(removed));
        // Behind the last element it can turn back.
        EXPECT_TRUE(--element);
        EXPECT_EQ(element.key(), list.last());
    }
}

TEST(List, iteratorNoticesWhenAnElementWasRemovedInAnotherWay) {
    ZOL_List<int> list;
    fill(list, 1, 2, 3);
    ZOL_UnsafeCollectionIterator<int> element(list);
    EXPECT_THROW(element.key(), ZOL_NullPointerException);
    ASSERT_TRUE(element());
    // Appending does not disturb a running iterator; it goes on to 2.
    list.append(4);
    ASSERT_TRUE(element());

    ZOL_UnsafeCollectionIterator<int> other(list);
    ASSERT_TRUE(other());
    // This takes out 1 while the first iterator stands on 2. Its own element still exists, but any
    // removal elsewhere in the list makes it invalid. The iterator that did the removing goes on.
    other.remove();
    EXPECT_TRUE(other());
    EXPECT_THROW(element(), ZOL_IllegalAccessException);
    EXPECT_THROW(element.peek(), ZOL_IllegalAccessException);
    EXPECT_THROW(element.remove(), ZOL_IllegalAccessException);

    // reset() makes the iterator usable again, here from behind the last element.
    element.reset(false);
    std::string backward;
    while (--element)
        backward += std::to_string(element.key());
    EXPECT_EQ(backward, "432");
}

TEST(List, copyingAnIteratorMovesIt) {
    ZOL_List<int> list;
    fill(list, 1, 2);
    // An iterator without a list can be created and assigned to, but not moved.
    ZOL_CollectionIterator<int> target;
    EXPECT_THROW(target(), ZOL_NullPointerException);
    ZOL_UnsafeCollectionIterator<int> source = list.getUnsafeCollectionIterator();
    source();
    // The target takes over the position on 1, so its next step yields 2.
    target = source;
    EXPECT_TRUE(target());
    EXPECT_EQ(target.key(), 2);
    EXPECT_THROW(source(), ZOL_NullPointerException);
}

// It would walk through freed memory.
static_assert(!std::is_constructible_v<ZOL_UnsafeCollectionIterator<int>, ZOL_List<int>>);

TEST(List, isLockedWhileALockedIteratorWalksIt) {
    ZOL_List<int> list;
    list.append(1);
    ZOL_LockedCollectionIterator<int> element(list);
    EXPECT_TRUE(isHeld(list));
    {
        // The lock moves into the copy and is released with it at the end of this block, although
        // the first iterator still lives.
        ZOL_LockedCollectionIterator<int> copy = element;
        EXPECT_TRUE(copy());
        EXPECT_TRUE(isHeld(list));
    }
    EXPECT_FALSE(isHeld(list));
}

TEST(List, staysAsItWasWhenAnElementCannotBeCopied) {
    {
        // The inner block destroys both lists before the surviving elements are counted.
        ZOL_List<Fragile> list, fragile;
        fill(list, 1, 2, 3);
        list.last().number = 13;
        EXPECT_THROW(fragile = list, std::runtime_error);
        EXPECT_TRUE(fragile.isEmpty());
        EXPECT_THROW(list.append(list.last()), std::runtime_error);
        EXPECT_THROW(list.insertAt(1, list.last()), std::runtime_error);
        // removeAt() returns the element by value. As that copy fails, the element has to stay in
        // the list, or it would be lost to both sides.
        EXPECT_THROW(list.removeAt(2), std::runtime_error);
        EXPECT_EQ(list.entries(), 3);
        EXPECT_EQ(list.last().number, 13);
    }
    EXPECT_EQ(Fragile::alive, 0);
}

TEST(Set, replacesEqualElementsInPlaceAlsoWhenItIsCopied) {
    ZOL_List<int> list;
    fill(list, 3, 1, 3, 2, 1);
    // The second 3 and the second 1 take the places of the first ones instead of going to the end.
    ZOL_Set<int> set(list);
    EXPECT_EQ(elements(set), "3 1 2");
    set.insert(1);
    const ZOL_Set<int> copy = set;
    EXPECT_EQ(elements(copy), "3 1 2");
    // Duplicates do not matter to equals(): the list has five elements, the copy three.
    EXPECT_TRUE(copy.equals(list));
    // A position cannot be chosen in a set, so the calls inherited for that purpose throw.
    EXPECT_THROW(set.insertAt(0, 4), ZOL_IllegalAccessException);
    EXPECT_THROW(set.removeAt(0), ZOL_IllegalAccessException);
}

TEST(Set, holdsEveryTextOnceAlsoWhenItIsLong) {
    ZOL_Set<ZOL_CString> set;
    // In the first round "99" is removed and appended again, which keeps 100 entries. Later rounds
    // remove "0", and appending "99" merely replaces the one at the end, which leaves 99.
    // Assigning the copy restores all 100 for the next round.
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 100; ++i)
            set.append(std::to_string(i).c_str());
        EXPECT_EQ(set.entries(), 100);
        const ZOL_Set<ZOL_CString> copy = set;
        EXPECT_TRUE(set.remove(round == 0 ? "99" : "0"));
        set.append("99");
        EXPECT_EQ(set.entries(), round == 0 ? 100 : 99);
        EXPECT_EQ(set.last(), "99");
        set = copy;
    }
}

TEST(ArrayList, buildsItsIndexAgainAfterEveryKindOfChange) {
    ZOL_ArrayList<int> list;
    fill(list, 1, 2, 3);
    // Reading by position before the changes matters, since a stale index can only show once one
    // has been built.
    EXPECT_EQ(list[1], 2);
    list.removeAt(0);
    EXPECT_EQ(list[1], 3);
    const ZOL_ArrayList<int> copy = list;
    list.clear();
    EXPECT_THROW(list[0], ZOL_IllegalAccessException);
    EXPECT_EQ(copy.at(0), 2);
    list = copy;
    EXPECT_EQ(list[1], 3);
    list.insertAt(1, 5);
    EXPECT_EQ(list[1], 5);
}

template <class Container>
class AnyCollection : public testing::Test {};

// The typed test creates its container without arguments, so this type supplies those of the
// vector.
struct Vector : ZOL_Vector<int> {
    Vector() : ZOL_Vector(0, 5) {}
};

using Containers = testing::Types<ZOL_List<int>, ZOL_Set<int>, ZOL_ArrayList<int>, Vector>;
TYPED_TEST_SUITE(AnyCollection, Containers);

TYPED_TEST(AnyCollection, keepsItsElementsWhenItIsAssignedToItself) {
    TypeParam container;
    fill(container, 1, 2, 3);
    // Emptying the target first would also empty the source, as they are one object.
    container.setContent(container);
    EXPECT_EQ(elements(container), "1 2 3");
}

}  // namespace
