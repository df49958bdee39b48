/*
 * Checks a number that remembers the kind it was made from: int, long, their unsigned forms or
 * double. Conversions return the value if the target can hold it and throw an overflow otherwise,
 * so the tests sit close to the limits on both sides. The kind also takes part in comparison and
 * is kept when the number goes through a stream.
 */
#include "library/base/zol-number.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <functional>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stringserialization.h"

namespace {

// A double holds 2^63 exactly but not LONG_MAX, which would round up to this value. It is
// therefore the first double too large for a long, while its negative is exactly LONG_MIN.
constexpr double TWO_TO_63 = 9223372036854775808.0;

TEST(Number, convertsWhatFits) {
    EXPECT_EQ(static_cast<int>(ZOL_Number(-2147483648L)), INT_MIN);
    // The fraction is cut towards zero, not rounded down.
    EXPECT_EQ(static_cast<int>(ZOL_Number(-2.9)), -2);
    EXPECT_EQ(static_cast<long>(ZOL_Number(static_cast<unsigned long>(LONG_MAX))), LONG_MAX);
    EXPECT_EQ(static_cast<long>(ZOL_Number(-TWO_TO_63)), LONG_MIN);
    EXPECT_EQ(static_cast<unsigned int>(ZOL_Number(4294967295.0)), UINT_MAX);
    // Doubles below 2^64 are 2048 apart here, so 2^64 - 2048 is the largest one that fits. It
    // equals ULONG_MAX - 2047.
    EXPECT_EQ(static_cast<unsigned long>(ZOL_Number(2 * TWO_TO_63 - 2048)), ULONG_MAX - 2047);
    EXPECT_EQ(static_cast<double>(ZOL_Number(ULONG_MAX)), 2 * TWO_TO_63);
    // Not a number converts to 0 and raises no overflow.
    EXPECT_EQ(static_cast<int>(ZOL_Number(std::nan(""))), 0);
}

TEST(Number, refusesWhatDoesNotFit) {
    struct {
        // The source position that the exception's text must name. It tells the branches for each
        // source kind apart, so moving code in zol-number means adapting this table.
        int line;
        // Doubles are compared with the limits before their fraction is cut: 2147483647.5 is
        // refused as an int although it would shorten to INT_MAX, and -0.5 is refused as unsigned
        // although it would become 0.
        std::function<void()> convert;
    } cases[] = {
        {234, [] { static_cast<int>(ZOL_Number(2147483648L)); }},
        {234, [] { static_cast<int>(ZOL_Number(-2147483649L)); }},
        {237, [] { static_cast<int>(ZOL_Number(2147483648U)); }},
        {240, [] { static_cast<int>(ZOL_Number(2147483648UL)); }},
        {243, [] { static_cast<int>(ZOL_Number(2147483647.5)); }},
        {263, [] { static_cast<long>(ZOL_Number(1UL << 63)); }},
        {266, [] { static_cast<long>(ZOL_Number(TWO_TO_63)); }},
        {277, [] { static_cast<unsigned int>(ZOL_Number(-1)); }},
        {280, [] { static_cast<unsigned int>(ZOL_Number(4294967296L)); }},
        {285, [] { static_cast<unsigned int>(ZOL_Number(4294967296UL)); }},
        {288, [] { static_cast<unsigned int>(ZOL_Number(-0.5)); }},
        {299, [] { static_cast<unsigned long>(ZOL_Number(-1)); }},
        {302, [] { static_cast<unsigned long>(ZOL_Number(-1L)); }},
        {309, [] { static_cast<unsigned long>(ZOL_Number(2 * TWO_TO_63)); }},
    };
    for (const auto& each : cases) {
        try {
            each.convert();
            ADD_FAILURE() << "no overflow at " << each.line;
        } catch (const ZOL_OverflowException& failure) {
            // The closing bracket belongs to the text searched for, so that 234 does not match a
            // longer number.
            EXPECT_TRUE(failure.getMessage().toAscii().contains(
                ZOL_CString("(zol-number, line ") + std::to_string(each.line).c_str() + ")"))
                << failure.getMessage().toAscii();
        }
    }
}

TEST(Number, textIsThatOfASigned64BitNumber) {
    // The bits of ULONG_MAX read as a signed number give -1. A double beyond the range, such as
    // 1e300, ends at the largest signed value instead.
    EXPECT_EQ(ZOL_Number(ULONG_MAX).toCString(), "-1");
    EXPECT_EQ(ZOL_Number(UINT_MAX).toCString(), "4294967295");
    EXPECT_EQ(ZOL_Number(-2.9).toCString(), "-2");
    EXPECT_EQ(ZOL_Number(1e300).toCString(), "9223372036854775807");
}

TEST(Number, keepsItsKindThroughAStream) {
    for (const ZOL_Number& number : {ZOL_Number(-1), ZOL_Number(-1L), ZOL_Number(UINT_MAX),
                                     ZOL_Number(ULONG_MAX), ZOL_Number(-0.25)}) {
        ZOL_StringSerialization out;
        number.serialize(out);
        ZOL_Number read(0);
        ZOL_StringSerialization in(out.getData());
        read.deserialize(in);
        EXPECT_TRUE(read == number) << out.getData();
        // Equality lets small differences of doubles pass, so the exact values are compared as
        // well.
        EXPECT_EQ(static_cast<double>(read), static_cast<double>(number));
    }
    EXPECT_TRUE(ZOL_Number(1) != ZOL_Number(1L));
    // The two differ in the seventh decimal place and still count as equal, whereas 1 and 1L
    // differ by their kind.
    EXPECT_TRUE(ZOL_Number(0.1234561) == ZOL_Number(0.1234562));
}

TEST(Number, ofADamagedKindHasNoValue) {
    // A first value of 5 is no known kind. Reading accepts it, and the exception comes when the
    // value is used.
    ZOL_StringSerialization in(
        "\nversion=16,ZOL_Serializable,1\nversion=10,ZOL_Number,1\nint=5\nint=7");
    ZOL_Number number(1);
    number.deserialize(in);
    EXPECT_THROW(static_cast<int>(number), ZOL_IllegalParameterException);
    EXPECT_THROW(number.toCString(), ZOL_IllegalParameterException);
}

TEST(Number, keepsItsValueWhenTheNewOneCannotBeRead) {
    ZOL_StringSerialization in(
        "\nversion=16,ZOL_Serializable,1\nversion=10,ZOL_Number,1\nint=1\nint=7");
    ZOL_Number number(3);
    // Here reading itself fails, so the new value must be complete before it replaces the old 3.
    EXPECT_THROW(number.deserialize(in), ZOL_InstantiationException);
    EXPECT_EQ(static_cast<long>(number), 3);
}

}  // namespace
