/*
 * Slots are set in one thread and looked at in another. A new thread finds them null until it
 * takes over a snapshot of the inherited keys, which its creator makes beforehand.
 */
#include "library/base/zol-threadlocal.h"

#include <gtest/gtest.h>

#include <memory>
#include <thread>

#include "library/base/zol-exceptionfamily.h"
#include "tests/catalogue.h"

namespace {

using Helper = ZOL_ThreadLocalHelper;

TEST(ThreadLocal, everyThreadHasItsOwnValue) {
    ZOL_ThreadLocal<std::string> slot(Helper::PLAIN);
    // The arrow throws on a slot without a value instead of following a null pointer.
    EXPECT_THROW(slot->size(), ZOL_NullPointerException);
    std::string value = "here";
    slot = &value;
    EXPECT_EQ(slot->size(), 4u);
    std::string* other = &value;
    std::thread([&] { other = slot; }).join();
    EXPECT_EQ(other, nullptr);
}

TEST(ThreadLocal, inheritedValuesAreHandedOverWhileTheirKeyLives) {
    int value = 0;
    ZOL_ThreadLocal<int> plain(Helper::PLAIN);
    ZOL_ThreadLocal<int> inherited(Helper::INHERITED);
    auto deleted = std::make_unique<ZOL_ThreadLocal<int>>(Helper::INHERITED);
    plain = &value;
    inherited = &value;
    *deleted = &value;

    auto* snapshot = Helper::createInheritedKeyMap();
    // The snapshot still holds this key, and its value must not turn up in the slot that takes
    // over the number.
    deleted.reset();
    // Gets the deleted key's number.
    ZOL_ThreadLocal<int> later(Helper::PLAIN);
    std::thread([&] {
        Helper::updateInheritedKeyMap(snapshot);
        EXPECT_EQ(inherited, &value);
        EXPECT_EQ(plain, nullptr);
        EXPECT_EQ(later, nullptr);
    }).join();
    EXPECT_EQ(snapshot, nullptr);
    // A snapshot that no thread takes over has to be withdrawn by its creator.
    Helper::withdrawInheritedKeyMap(Helper::createInheritedKeyMap());
}

TEST(ThreadLocal, refusesUnknownKeyTypes) {
    EXPECT_THROW(Helper(static_cast<Helper::KeyType>(2)), ZOL_IllegalStateException);
}

}  // namespace
