/*
 * Checks 64-bit arithmetic on numbers kept as two 32-bit halves, the higher one first. The values
 * lie where a carry, a borrow or an overflow passes between the halves or out of the upper one.
 */
#include "library/base/zol-int64.h"

#include <gtest/gtest.h>

// It stands outside the unnamed namespace so that the comparison inside EXPECT_EQ can find it
// through its argument type.
static bool operator==(zolInt64 a, zolInt64 b) {
    return a.high == b.high && a.low == b.low;
}

namespace {

constexpr unsigned int MAX = 0xFFFFFFFF;

TEST(Int64, carriesBetweenTheHalves) {
    EXPECT_EQ(zolAdd64({0, MAX}, {0, 1}), (zolInt64{1, 0}));
    EXPECT_EQ(zolSub64({1, 0}, {0, 1}), (zolInt64{0, MAX}));
    EXPECT_EQ(zolIncr64({MAX, MAX}, 1), (zolInt64{0, 0}));
    EXPECT_EQ(zolDecr64({0, 0}, 1), (zolInt64{MAX, MAX}));
    EXPECT_TRUE(zolGreater64({1, 0}, {0, MAX}));
    EXPECT_EQ(zolI64toInt64({1, 2}), 0x100000002);
    EXPECT_EQ(zolI64toDouble({MAX, 0}), MAX * 4294967296.0);
}

TEST(Int64, keepsTheLowerHalfOfNegativeNumbersOnly) {
    EXPECT_EQ(zolint64_tTo64(4294967296), (zolInt64{1, 0}));
    EXPECT_EQ(zolint64_tTo64(-1), (zolInt64{0, MAX}));
    EXPECT_EQ(zolint64_tTo64(-4294967296), (zolInt64{0, 0}));
}

TEST(Int64, multipliesAndDivides) {
    const struct {
        zolInt64 a, b, product;
        int overflow;
    } products[] = {
        {{0, 3}, {0, 5}, {0, 15}, 0},
        {{1, 0}, {1, 0}, {0, 0}, 1},
        {{0x80000000, 0}, {0, 1}, {0x80000000, 0}, 0},
        {{0x80000000, 0}, {0, 2}, {0, 0}, 1},
        // The sum overflows, no shift does.
        {{0x7FFFFFFF, MAX}, {0, 3}, {0x7FFFFFFF, MAX - 2}, 0},
    };
    for (const auto& p : products) {
        // Starting from -1 shows that the flag is also written when nothing overflows.
        int overflow = -1;
        EXPECT_EQ(zolMul64(p.a, p.b, &overflow), p.product);
        EXPECT_EQ(overflow, p.overflow);
    }
    zolInt64 rest;
    EXPECT_EQ(zolDiv64({0, 100}, {0, 7}, &rest), (zolInt64{0, 14}));
    EXPECT_EQ(rest, (zolInt64{0, 2}));
    // Division by zero yields zero instead of trapping.
    EXPECT_EQ(zolDiv64({0, 5}, {0, 0}, &rest), (zolInt64{0, 0}));
}

TEST(Int64, readsAndWritesDigits) {
    EXPECT_EQ(zolChtoI64("4294967297", 10), (zolInt64{1, 1}));
    // One invalid digit makes the whole result zero, not just the rest; 8 is no octal digit.
    EXPECT_EQ(zolChtoI64("12a", 10), (zolInt64{0, 0}));
    EXPECT_EQ(zolChtoI64("18", 8), (zolInt64{0, 0}));
    // The largest number has 20 digits, plus the terminating zero.
    char text[21];
    EXPECT_STREQ(zolI64toCh({MAX, MAX}, text, 10), "18446744073709551615");
    EXPECT_STREQ(zolI64toCh({0, 0}, text, 10), "0");
    EXPECT_EQ(zolI64toCh({0, 0}, text, 16), nullptr);
}

}  // namespace
