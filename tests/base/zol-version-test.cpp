/*
 * Versions are ordered by their four numbers, but only within one product. Comparing different
 * products for equality gives false, while asking for their order throws.
 */
#include "library/base/zol-version.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stringserialization.h"

namespace {

const ZOL_Version oracle11(L"Oracle", 11, 2, 0, 4);

TEST(Version, isOrderedPartByPart) {
    EXPECT_EQ(oracle11.getVersionName(), L"11.2.0.4");
    EXPECT_TRUE(oracle11 <= oracle11);
    EXPECT_TRUE(ZOL_Version(L"Oracle", 11, 2, 0, 3) <= oracle11);
    // The parts compare as numbers: 10 is above 2, although as text it would come first.
    EXPECT_FALSE(ZOL_Version(L"Oracle", 11, 10, 0, 0) <= oracle11);
    EXPECT_FALSE(ZOL_Version(L"Oracle", 12, 1, 0, 1) <= oracle11);
}

TEST(Version, hasNoOrderAmongProducts) {
    const ZOL_Version other(L"KV7", 11, 2, 0, 4);
    EXPECT_FALSE(other == oracle11);
    EXPECT_THROW((void)(other <= oracle11), ZOL_IllegalParameterException);
}

TEST(Version, survivesSerialization) {
    ZOL_StringSerialization written;
    oracle11.serialize(written);
    ZOL_StringSerialization read(written.getData());
    // Starts out different in all parts, so equality can only come from the stream.
    ZOL_Version copy(L"", 0, 0, 0, 0);
    copy.deserialize(read);
    EXPECT_TRUE(copy == oracle11);
}

}  // namespace
