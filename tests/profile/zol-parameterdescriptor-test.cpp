/*
 * Checks that a parameter descriptor only hides a deactivated option: the option keeps its index,
 * so adding it again restores it in place.
 */
#include "profile/zol-parameterdescriptor.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/profile/statements.h"

namespace {

TEST(ParameterDescriptor, InactiveOptionsKeepTheirPlace) {
    ZOL_ParameterDescriptor descriptor("K", ZOL_ParameterDescriptor::TYPE_OPTION, "YES||NO", 1);
    EXPECT_EQ(textOf(descriptor.getOptions()), "YES|NO");
    EXPECT_FALSE(descriptor.isValidOption("yes"));

    descriptor.deactivateOption("NO");
    EXPECT_EQ(textOf(descriptor.getOptions()), "YES");
    EXPECT_FALSE(descriptor.isValidOption("NO"));
    EXPECT_EQ(descriptor.getOption(1), "NO");

    // The first call brings the hidden NO back at index 1 and the second adds no duplicate.
    descriptor.addOption("NO");
    descriptor.addOption("NO");
    EXPECT_EQ(textOf(descriptor.getOptions()), "YES|NO");
    EXPECT_EQ(descriptor.getOptionIndex("NO"), 1);
    EXPECT_THROW(descriptor.activateOption("MAYBE"), ZOL_IllegalAccessException);
}

}  // namespace
