/*
 * Exercises a mutex that its owner may acquire repeatedly and must release as often. Release
 * answers true when the last acquisition is given back and throws for a thread that is not the
 * owner. A second, non-recursive kind is checked for its refusal to be destroyed while locked.
 */
#include "library/base/zol-mutex.h"

#include <gtest/gtest.h>

#include <memory>
#include <thread>

#include "library/base/zol-exceptionfamily.h"

namespace {

TEST(Mutex, isFreeAfterAsManyReleasesAsAcquisitions) {
    ZOL_Mutex mutex;
    for (int i = 0; i < 3; ++i)
        mutex.acquire();
    EXPECT_FALSE(mutex.release());
    EXPECT_FALSE(mutex.release());
    EXPECT_TRUE(mutex.release());
    // If the count were wrong, this thread would wait for ever in acquire.
    std::thread([&mutex] {
        mutex.acquire();
        EXPECT_TRUE(mutex.release());
    }).join();
}

TEST(Mutex, refusesOtherThreadsWithoutForgettingItsOwner) {
    ZOL_Mutex mutex;
    mutex.acquire();
    mutex.acquire();
    // The refused release must not touch the count: two acquisitions still take two releases,
    // false and then true.
    std::thread([&mutex] { EXPECT_THROW(mutex.release(), ZOL_IllegalStateException); }).join();
    EXPECT_FALSE(mutex.release());
    EXPECT_TRUE(mutex.release());
    EXPECT_THROW(mutex.release(), ZOL_IllegalStateException);
}

TEST(Mutex, excludesOtherThreads) {
    ZOL_Mutex mutex;
    int count = 0;
    const auto work = [&] {
        for (int i = 0; i < 20000; ++i) {
            ZOL_LockGuard<ZOL_Mutex> outer(mutex);
            // The inner guard shows that nesting works under contention. Without exclusion,
            // increments of the plain int could get lost and the sum would miss 2 * 20000.
            ZOL_LockGuard<ZOL_Mutex> inner(mutex);
            ++count;
        }
    };
    std::thread first(work);
    std::thread second(work);
    first.join();
    second.join();
    EXPECT_EQ(count, 40000);
}

TEST(Mutex, worksInZeroedMemory) {
    // No constructor runs here, so all bytes zero must already mean a free mutex.
    alignas(ZOL_Mutex) char memory[sizeof(ZOL_Mutex)] = {};
    ZOL_Mutex& mutex = *reinterpret_cast<ZOL_Mutex*>(memory);
    mutex.acquire();
    mutex.acquire();
    EXPECT_FALSE(mutex.release());
    EXPECT_TRUE(mutex.release());
}

TEST(Mutex, cannotBeAssigned) {
    ZOL_Mutex mutex;
    EXPECT_NO_THROW(mutex = *&mutex);
    EXPECT_THROW(mutex = ZOL_Mutex(), ZOL_IllegalAccessException);
}

TEST(NonRecursiveMutex, refusesToDieLocked) {
    auto* mutex = new ZOL_NonRecursiveMutex;
    mutex->acquire();
    EXPECT_THROW(delete mutex, ZOL_IllegalStateException);
}

}  // namespace
