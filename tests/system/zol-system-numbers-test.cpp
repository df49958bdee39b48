/*
 * Checks the conversion of integers to decimal text and back at the limits of 64 bits.
 */
#include <gtest/gtest.h>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-system.h"

namespace {

TEST(SystemNumbers, areWrittenInDecimal) {
    // Written as a difference because 9223372036854775808 alone does not fit a long.
    EXPECT_EQ(ZOL_System::toCString(-9223372036854775807 - 1), "-9223372036854775808");
    EXPECT_EQ(ZOL_System::toString(-42), L"-42");
}

TEST(SystemNumbers, areReadUpToTheFirstStrangeCharacter) {
    const struct {
        const char* text;
        unsigned long value;
    } cases[] = {
        {"18446744073709551615", ~0UL}, {" 12ab", 12}, {"ab", 0}, {"", 0}, {"-1", ~0UL},
    };
    // A minus wraps around instead of failing; only overflow raises.
    for (const auto& c : cases)
        EXPECT_EQ(ZOL_System::atoUINT64(c.text, 10), c.value) << c.text;
    EXPECT_THROW(ZOL_System::atoUINT64("18446744073709551616", 10), ZOL_ErrnoException);
}

}  // namespace
