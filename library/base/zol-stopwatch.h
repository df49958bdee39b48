// Measures elapsed milliseconds on the wall clock: any number of runs between start and stop, and
// the whole time since the watch was made.
#pragma once

#include "library/base/zol-wstring.h"

class ZOL_StopWatch {
public:
    // A frozen watch ignores start and stop.
    explicit ZOL_StopWatch(bool frozen = false);

    void start();
    void stop();

    // From the making of the watch to its last stop.
    long getTestDuration() const { return mStopTime - mStartTime; }
    // The sum of all runs without the measured cost of starting and stopping.
    long getDelta() const;
    long getHits() const { return mHits; }
    void setHitsAndDelta(long hits, long delta);
    double getDeltaOverDuration() const;
    // When the watch was made, on the clock that time() reads.
    long getResetTime() const { return adjustTime(mStartTime); }

    // "01 h 02 m 03.004 s"
    static ZOL_WString durationToString(long milliseconds);
    ZOL_WString dump() const;

    // Milliseconds since the epoch.
    static long getTime();
    static long getInitTime() { return getTime(); }
    static long adjustTime(long milliseconds);
    // Measures what starting and stopping costs, with at least 100 runs. All watches correct their
    // results by it from then on.
    static void tunePrecision(int runs);

private:
    static long overhead(long hits) { return hits * errorTime / errorRuns; }

    static long errorTime;
    static long errorRuns;

    long mStartTime;
    long mLastStart;
    long mStopTime;
    long mDelta = 0;
    long mHits = 0;
    bool mFrozen;
    bool mRunning = false;
};
