/*
 * Calls to start and stop count as one run however often they repeat, and a watch constructed with
 * true does not run at all. Durations begin with the largest unit they fill: 3'723'004 ms is 1 h,
 * 2 min, 3 s and 4 ms.
 */
#include "library/base/zol-stopwatch.h"

#include <gtest/gtest.h>

namespace {

TEST(StopWatch, countsRunsAndNotCalls) {
    ZOL_StopWatch watch;
    watch.stop();
    watch.start();
    watch.start();
    watch.stop();
    EXPECT_EQ(watch.getHits(), 1);
    ZOL_StopWatch frozen(true);
    frozen.start();
    EXPECT_EQ(frozen.getHits(), 0);
    EXPECT_EQ(frozen.getTestDuration(), 0);
}

TEST(StopWatch, showsDurationsWithTheLargestUnitThatCounts) {
    const struct {
        long milliseconds;
        const wchar_t* text;
    } cases[] = {
        {999, L"00.999 s"},
        {61'001, L"01 m 01.001 s"},
        {3'723'004, L"01 h 02 m 03.004 s"},
        {90'061'001, L"01 day 01 h 01 m 01.001 s"},
        {172'800'000, L"02 days 00 h 00 m 00.000 s"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ZOL_StopWatch::durationToString(c.milliseconds), c.text) << c.milliseconds;
}

}  // namespace
