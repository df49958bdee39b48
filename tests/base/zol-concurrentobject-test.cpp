/*
 * Follows one object through its reference counts and asks its weak body at each stage, which
 * yields the object only while the count is above zero.
 */
#include "library/base/zol-concurrentobject.h"

#include <gtest/gtest.h>

namespace {

TEST(ConcurrentObject, isKnownToItsWeakBodyWhileItIsCounted) {
    auto* object = new ZOL_ConcurrentObject;
    ZOL_WeakReferenceImpl* weak = object->getWeakBody();
    // This reference keeps the weak body usable after the object is deleted.
    weak->addReference();
    EXPECT_EQ(weak->acquireAuthorizedReference(), nullptr);

    object->addReference();
    // A successful call counts a reference itself, hence 2 below.
    EXPECT_EQ(weak->acquireAuthorizedReference(), object);
    EXPECT_EQ(object->getReferenceCount(), 2);

    ZOL_ConcurrentObject copy(*object);
    EXPECT_EQ(copy.getReferenceCount(), 0);
    EXPECT_NE(copy.getWeakBody(), weak);

    EXPECT_EQ(object->removeReference(), 1);
    EXPECT_EQ(object->removeReference(), 0);
    EXPECT_EQ(weak->acquireAuthorizedReference(), nullptr);
    delete object;
    EXPECT_EQ(weak->acquireAuthorizedReference(), nullptr);
    EXPECT_EQ(weak->removeReference(), 0);
    delete weak;
}

}  // namespace
