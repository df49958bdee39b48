/*
 * Adds up the milliseconds between start and stop on the system clock, beside the whole span from
 * construction to the last stop. All watches share one measured cost per run, zero until
 * tunePrecision sets it. It is subtracted only when getDelta is called, so tuning also changes the
 * results of watches that ran before.
 */
#include "library/base/zol-stopwatch.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <string>
#include <utility>

long ZOL_StopWatch::errorTime = 0;
long ZOL_StopWatch::errorRuns = 1;

ZOL_StopWatch::ZOL_StopWatch(bool frozen)
    : mStartTime(getInitTime()), mLastStart(mStartTime), mStopTime(mStartTime), mFrozen(frozen) {}

void ZOL_StopWatch::start() {
    // A second start during a run neither counts a hit nor moves the beginning of that run.
    if (mFrozen || mRunning)
        return;
    ++mHits;
    mLastStart = getTime();
    mRunning = true;
}

void ZOL_StopWatch::stop() {
    if (mFrozen)
        return;
    // Moves the end of the test even when no run is open; the sum grows only for an open one.
    mStopTime = getTime();
    if (std::exchange(mRunning, false))
        mDelta += mStopTime - mLastStart;
}

long ZOL_StopWatch::getDelta() const {
    return std::max(mDelta - overhead(mHits), 0L);
}

void ZOL_StopWatch::setHitsAndDelta(long hits, long delta) {
    mHits = hits;
    // getDelta takes the same overhead off again: with 5 ms measured over 100 runs, 40 hits store
    // 2 ms more than delta.
    mDelta = delta + overhead(hits);
}

double ZOL_StopWatch::getDeltaOverDuration() const {
    const long duration = getTestDuration();
    return duration == 0 ? 0 : static_cast<double>(getDelta()) / static_cast<double>(duration);
}

long ZOL_StopWatch::getTime() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

long ZOL_StopWatch::adjustTime(long milliseconds) {
    // Worked out once, at the first call, so that later calls shift by the same amount.
    static const long correction = std::time(nullptr) * 1000 - getInitTime();
    return milliseconds + correction;
}

void ZOL_StopWatch::tunePrecision(int runs) {
    runs = std::max(runs, 100);
    ZOL_StopWatch watch;
    for (int i = 0; i < runs; ++i) {
        watch.start();
        watch.stop();
    }
    // Takes the raw sum, since getDelta would already subtract an earlier measurement.
    errorTime = watch.getTestDuration() - watch.mDelta;
    errorRuns = runs;
}

ZOL_WString ZOL_StopWatch::durationToString(long milliseconds) {
    // 90,061,001 ms gives "01 day 01 h 01 m 01.001 s".
    const long days = milliseconds / 86'400'000;
    const long hours = milliseconds / 3'600'000 % 24;
    const long minutes = milliseconds / 60'000 % 60;
    const long seconds = milliseconds / 1000 % 60;
    const long rest = milliseconds % 1000;

    char text[100];
    if (days > 0)
        std::snprintf(text, sizeof(text), "%02ld %s %02ld h %02ld m %02ld.%03ld s", days,
                      days == 1 ? "day" : "days", hours, minutes, seconds, rest);
    else if (hours > 0)
        std::snprintf(text, sizeof(text), "%02ld h %02ld m %02ld.%03ld s", hours, minutes, seconds,
                      rest);
    else if (minutes > 0)
        std::snprintf(text, sizeof(text), "%02ld m %02ld.%03ld s", minutes, seconds, rest);
    else
        std::snprintf(text, sizeof(text), "%02ld.%03ld s", seconds, rest);
    return ZOL_WString(text, ZOL_WString::ascii);
}

ZOL_WString ZOL_StopWatch::dump() const {
    const long resetTime = getResetTime();
    const time_t resetSeconds = resetTime / 1000;
    char made[26];
    ctime_r(&resetSeconds, made);

    // The 24 characters leave out the newline that ctime_r puts at the end.
    ZOL_WString text = L"[started " + ZOL_WString(made, 24, ZOL_WString::ascii) + L", " +
                       std::to_wstring(resetTime % 1000).c_str() + L" ms]: duration = " +
                       durationToString(getTestDuration());
    if (mHits == 0)
        return text + L" (overall)\n";
    const long percent = static_cast<long>(100 * getDeltaOverDuration());
    return text + L" : delta = " + durationToString(getDelta()) + L" , hits = " +
           std::to_wstring(mHits).c_str() + L", ratio = " + std::to_wstring(percent).c_str() +
           L" %\n";
}
