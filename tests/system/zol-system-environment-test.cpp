/*
 * Checks reading and changing environment variables, and sleeping for a given time or for one
 * taken from a variable. Environment sets the variables for a scope, with nullptr for unset, and
 * sleeps are measured on the steady clock, which changes of the system time do not affect.
 */
#include <gtest/gtest.h>
#include <sys/time.h>

#include <chrono>
#include <csignal>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-system.h"
#include "tests/environment.h"

using namespace std::chrono_literals;

namespace {

TEST(SystemEnvironment, distinguishesUnsetFromEmptyOnlyInHasenv) {
    const Environment environment({{"KDR_EMPTY", ""}, {"KDR_UNSET", nullptr}});
    EXPECT_EQ(ZOL_System::getenv("KDR_EMPTY"), "");
    EXPECT_EQ(ZOL_System::getenv(L"KDR_UNSET"), L"");
    EXPECT_TRUE(ZOL_System::hasenv(L"KDR_EMPTY"));
    EXPECT_FALSE(ZOL_System::hasenv("KDR_UNSET"));
}

TEST(SystemEnvironment, isChanged) {
    const Environment environment({{"KDR_VALUE", "0"}});
    ZOL_System::setenv("KDR_VALUE", "1");
    ZOL_System::setenv("KDR_VALUE", "a=b");
    EXPECT_EQ(ZOL_System::getenv(L"KDR_VALUE"), L"a=b");
    EXPECT_TRUE(ZOL_System::dumpenv().contains(L"KDR_VALUE=a=b\n"));
    // An equals sign may stand in a value but not in a name.
    EXPECT_THROW(ZOL_System::setenv("KDR=VALUE", "1"), ZOL_ErrnoException);
}

template <class Function>
auto durationOf(Function function) {
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::steady_clock::now() - start;
}

TEST(SystemHost, sleepsThroughSignals) {
    // An empty handler is needed: the default action would end the process, and an ignored signal
    // would not interrupt the sleep.
    const auto previous = std::signal(SIGALRM, [](int) {});
    // Fires once after 10 ms, so the sleep must go on for the remaining 40.
    const itimerval soon = {{0, 0}, {0, 10000}};
    setitimer(ITIMER_REAL, &soon, nullptr);
    EXPECT_GE(durationOf([] { ZOL_System::sleep(50); }), 50ms);
    std::signal(SIGALRM, previous);
}

TEST(SystemHost, sleepsAsTheVariableTells) {
    constexpr unsigned long LONGER_THAN_ANY_TEST = 1000000000;
    {
        const Environment environment({{"KDR_PAUSE", nullptr}});
        EXPECT_GE(durationOf([] { ZOL_System::sleepDependentOnEnvVar(30, "KDR_PAUSE"); }), 30ms);
    }
    // A set variable overrides the argument, even if it is no number; otherwise this test would
    // hang for days.
    for (const char* value : {"30", "none"}) {
        const Environment environment({{"KDR_PAUSE", value}});
        ZOL_System::sleepDependentOnEnvVar(LONGER_THAN_ANY_TEST, "KDR_PAUSE");
    }
}

}  // namespace
