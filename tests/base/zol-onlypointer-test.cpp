/*
 * Checks two owning pointers: one that moves its object on assignment and one that counts
 * references. A test object counts its living instances and can be told to fail in its destructor.
 * A handler, shared by the whole process, then decides whether that failure leaves the pointer's
 * destructor or is dropped.
 */
#include "library/base/zol-onlypointer.h"

#include <gtest/gtest.h>

#include "library/base/zol-countedpointer.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-exceptionindestructorhandler.h"

namespace {

struct Object : ZOL_ConcurrentObject {
    Object() { ++alive; }
    ~Object() noexcept(false) override {
        // The count goes down before the throw, so that an object with a failing destructor is
        // also counted as gone.
        --alive;
        if (fails)
            throw ZOL_IllegalStateException("object", 1);
    }
    bool fails = false;
    static inline int alive = 0;
};

// Drops the failures of destructors, or passes them on.
class Handler : public ZOL_ExceptionInDestructorHandler {
public:
    explicit Handler(bool passesOn) : mPassesOn(passesOn) {}
    bool onExceptionInDestructor() override { return mPassesOn; }
    static void install(bool passesOn) { setExceptionInDestructorHandler(new Handler(passesOn)); }

private:
    bool mPassesOn;
};

class Pointers : public testing::Test {
protected:
    void TearDown() override {
        // Takes the handler away again, as the next test would otherwise inherit it.
        ZOL_ExceptionInDestructorHandler::setExceptionInDestructorHandler(nullptr);
        EXPECT_EQ(Object::alive, 0);
    }
};

TEST_F(Pointers, onlyPointerMovesItsObject) {
    ZOL_OnlyPointer<Object> empty, source(new Object);
    EXPECT_THROW(empty->fails, ZOL_NullPointerException);
    EXPECT_EQ(empty.pop(), nullptr);

    Object* object = source.peek();
    ZOL_OnlyPointer<Object> target(new Object);
    // Assignment empties the source and deletes the target's former object, so two living objects
    // become one.
    target = source;
    EXPECT_FALSE(source.isValid());
    EXPECT_EQ(Object::alive, 1);
    target = target;
    // A raw pointer to the object it already owns is refused, and the object stays where it is.
    EXPECT_THROW(target = object, ZOL_IllegalStateException);
    EXPECT_EQ(target.peek(), object);
    EXPECT_EQ(Object::alive, 1);
}

TEST_F(Pointers, countedPointerDeletesWithTheLastReference) {
    ZOL_CountedPointer<Object> first(new Object), second(new Object);
    Object* shared = second.peek();
    first = second;
    // Assigning the raw pointer of the object already held changes nothing: the count stays at 2,
    // one for each pointer.
    first = shared;
    EXPECT_EQ(Object::alive, 1);
    EXPECT_EQ(shared->getReferenceCount(), 2);
    // This takes the count from 2 to 1, so the object lives on through the first pointer.
    second = nullptr;
    EXPECT_EQ(Object::alive, 1);
    EXPECT_THROW(second->fails, ZOL_NullPointerException);
}

TEST_F(Pointers, failuresOfDestructorsLeaveOnlyWhenTheHandlerSaysSo) {
    // The pointer goes out of scope at the end of the lambda, and its destructor deletes the
    // failing object.
    const auto deleteFailing = [] {
        ZOL_OnlyPointer<Object> pointer(new Object);
        pointer->fails = true;
    };
    Handler::install(false);
    EXPECT_NO_THROW(deleteFailing());
    // This handler stays in place for the last check as well. Even though it passes failures on,
    // the int already on its way must arrive and the failure of the object is dropped.
    Handler::install(true);
    EXPECT_THROW(deleteFailing(), ZOL_IllegalStateException);
    // Two exceptions on their way would end the process.
    EXPECT_THROW(
        {
            ZOL_OnlyPointer<Object> pointer(new Object);
            pointer->fails = true;
            throw 1;
        },
        int);
}

}  // namespace
