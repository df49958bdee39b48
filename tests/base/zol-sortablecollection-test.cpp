/*
 * Checks a collection that keeps its elements in order while they are added. It works on a list of
 * its own or on one attached to it, and in the second case changes reach that list directly. An
 * attached list keeps its order until sort is called.
 */
#include "library/base/zol-sortablecollection.h"

#include <gtest/gtest.h>

#include "tests/base/elements.h"

namespace {

// Sorted by the tens only, so that equal elements can be told apart.
struct ByTens {
    // 20 and 21 both have the tens digit 2, so neither is less and they count as equal.
    static bool less(int a, int b) { return a / 10 < b / 10; }
};
using Sorted = ZOL_SortableCollection<int, ZOL_List<int>, ByTens>;

TEST(SortableCollection, putsEqualElementsBehindOrBeforeEachOther) {
    Sorted ascending(nullptr, Sorted::ASCENDING), descending(nullptr, Sorted::DESCENDING);
    // 21 is added after 20. It lands behind it in ascending order and before it in descending
    // order.
    for (Sorted* sorted : {&ascending, &descending})
        fill(*sorted, 20, 10, 30, 21, 11);
    EXPECT_EQ(elements(ascending), "10 11 20 21 30");
    EXPECT_EQ(elements(descending), "30 21 20 11 10");
    // The position is not followed: 12 goes behind 11, to index 2 and not to 5.
    ascending.insertAt(5, 12);
    EXPECT_EQ(elements(ascending), "10 11 12 20 21 30");
}

TEST(SortableCollection, mergesOtherCollectionsButNotItself) {
    ZOL_List<int> list;
    fill(list, 30, 10);
    Sorted sorted;
    sorted.append(20);
    // The content is merged into what is there, so 20 stays.
    sorted.setContent(list);
    EXPECT_EQ(elements(sorted), "10 20 30");
    sorted = sorted;
    EXPECT_EQ(elements(sorted), "10 20 30");

    Sorted overList(&list, Sorted::ASCENDING);
    // The source is the attached list itself, so nothing is added twice and nothing is sorted.
    overList.setContent(list);
    EXPECT_EQ(elements(list), "30 10");
}

TEST(SortableCollection, sortsTheAttachedListInPlace) {
    ZOL_List<int> list;
    fill(list, 20, 10, 30);
    Sorted sorted(&list, Sorted::DESCENDING);
    // Sorting comes before append, so that 25 finds its place in a list already in order.
    sorted.sort();
    sorted.append(25);
    EXPECT_EQ(elements(list), "30 25 20 10");
    EXPECT_EQ(elements(sorted), "30 25 20 10");
    EXPECT_EQ(sorted.entries(), 4);
    EXPECT_EQ(sorted.removeAt(0), 30);
    EXPECT_EQ(elements(list), "25 20 10");
}

}  // namespace
