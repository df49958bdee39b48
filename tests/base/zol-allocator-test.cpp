/*
 * Checks how nodes are reserved in whole pages, handed out and taken back. A test reserves nodes,
 * draws them until getUnusedElement() answers null and compares the count; without a reservation
 * there is nothing to draw. Freed nodes come back last in, first out, with their value reset.
 */
#include "library/base/zol-allocator.h"

#include <gtest/gtest.h>

#include <climits>

#include "library/base/zol-exceptionfamily.h"

namespace {

template <class T>
long takeAll(ZOL_Allocator<T>& allocator) {
    long count = 0;
    while (allocator.getUnusedElement())
        ++count;
    return count;
}

struct Pair {
    long a, b;
};

TEST(Allocator, fillsWholePages) {
    const struct {
        unsigned long pageSize;
        long reserved;
        long small, large;
    } cases[] = {{80, 1, 3, 2}, {80, 2, 3, 2}, {80, 4, 6, 4}, {4096, 1, 170, 102}, {16, 5, 5, 5}};
    // The expected counts rest on these sizes: a page of 80 holds 80 / 24 = 3 small nodes or 80 /
    // 40 = 2 large ones. A page of 16 holds none, so just the 5 asked for are made.
    static_assert(sizeof(ZOL_Element<char>) == 24 && sizeof(ZOL_Element<Pair>) == 40);
    for (const auto& c : cases) {
        ZOL_Allocator<char> small;
        ZOL_Allocator<Pair> large;
        small.setPageSize(c.pageSize);
        large.setPageSize(c.pageSize);
        EXPECT_EQ(small.getUnusedElement(), nullptr);
        small.reserveElements(c.reserved);
        // Enough nodes are free already, so this adds none.
        small.reserveElements(c.reserved);
        large.reserveElements(c.reserved);
        EXPECT_EQ(takeAll(small), c.small);
        EXPECT_EQ(takeAll(large), c.large);
    }
}

TEST(Allocator, refusesANumberOfNodesWhoseSizeNobodyCanCount) {
    ZOL_Allocator<Pair> allocator;
    EXPECT_THROW(allocator.reserveElements(LONG_MAX), ZOL_OutOfMemoryException);
    // Times 40 bytes this passes LONG_MAX but still fits an unsigned long.
    EXPECT_THROW(allocator.reserveElements(LONG_MAX / 32), ZOL_OutOfMemoryException);
    EXPECT_EQ(allocator.getUnusedElement(), nullptr);
}

TEST(Allocator, handsOutFreedNodesFirstAndEmpty) {
    ZOL_Allocator<int> allocator;
    allocator.reserveElements(2);
    auto* first = allocator.getUnusedElement();
    auto* second = allocator.getUnusedElement();
    *first = 1;
    *second = 2;
    allocator.freeElement(first);
    allocator.freeElement(second);
    ASSERT_EQ(allocator.getUnusedElement(), second);
    EXPECT_EQ(second->getElement(), 0);
    EXPECT_EQ(allocator.getUnusedElement(), first);
}

}  // namespace
