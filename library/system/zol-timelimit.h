// The time that an operation has which waits in steps. It runs from the making of the object, and
// setting the system's clock does not move its end.
#pragma once

#include <algorithm>
#include <chrono>
#include <climits>

class ZOL_TimeLimit {
public:
    // 0 is no limit.
    explicit ZOL_TimeLimit(long milliseconds) : mLimit(milliseconds) {}
    static ZOL_TimeLimit ofSeconds(unsigned long seconds) {
        return ZOL_TimeLimit(std::min(seconds, LONG_MAX / 1000UL) * 1000);
    }

    bool hasPassed() const { return mLimit != 0 && elapsed() >= mLimit; }
    // Rounded up, and never 0 when there is a limit.
    unsigned long secondsLeft() const {
        return mLimit == 0 ? 0 : (std::max(mLimit - elapsed(), 1L) - 1) / 1000 + 1;
    }

private:
    using Clock = std::chrono::steady_clock;

    long elapsed() const {
        return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - mStart).count();
    }

    const long mLimit;
    const Clock::time_point mStart = Clock::now();
};
