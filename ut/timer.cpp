#include "ut/timer.h"

#include <algorithm>
#include <memory>
#include <new>

namespace {

struct Timer {
    double mDuration = 0;  // in seconds
    std::time_t mStart = std::time(nullptr);
    int mRunning = 0;
};

constexpr std::time_t SECONDS_A_DAY = 86400;

double elapsed(const Timer* timer) {
    return std::difftime(std::time(nullptr), timer->mStart);
}

}  // namespace

void* dsCreateTimer() {
    return new (std::nothrow) Timer;
}

void dsDestroyTimer(void* timer) {
    delete static_cast<Timer*>(timer);
}

void dsStartTimer(void* timer, std::uint32_t seconds) {
    if (timer)
        *static_cast<Timer*>(timer) = {static_cast<double>(seconds), std::time(nullptr), 1};
}

void* dsStopTimer(void* timer) {
    if (timer)
        static_cast<Timer*>(timer)->mRunning = 0;
    return timer;
}

double dsElapsedTime(const void* timer) {
    return timer ? elapsed(static_cast<const Timer*>(timer)) : 0;
}

double dsTimeRemaining(const void* given) {
    const auto* const timer = static_cast<const Timer*>(given);
    return timer && timer->mRunning ? std::max(timer->mDuration - elapsed(timer), 0.0) : 0;
}

int dsHasTimerPopped(void* given) {
    auto* const timer = static_cast<Timer*>(given);
    if (!timer || !timer->mRunning || timer->mDuration <= 0 || elapsed(timer) < timer->mDuration)
        return 0;
    timer->mStart = std::time(nullptr);
    return 1;
}

void dsFormatTime(double seconds, unsigned int* hours, unsigned int* minutes,
                  unsigned int* wholeSeconds) {
    const auto whole = static_cast<unsigned int>(seconds);
    *hours = whole / 3600;
    *minutes = whole / 60 % 60;
    *wholeSeconds = whole % 60;
}

void GetTod(timeval* now) {
    gettimeofday(now, nullptr);
}

double SubTod(timeval* later, const timeval* earlier) {
    if (later->tv_sec < earlier->tv_sec)
        later->tv_sec += SECONDS_A_DAY;
    return (later->tv_sec - earlier->tv_sec) * 1e6 + (later->tv_usec - earlier->tv_usec);
}

void dsTimerCalcElapsedTime(nfDate* date, timeval* now, const timeval* start) {
    GetTod(now);
    unsigned int hours;
    unsigned int minutes;
    unsigned int seconds;
    dsFormatTime(SubTod(now, start) / 1e6, &hours, &minutes, &seconds);
    date->hour = static_cast<unsigned char>(hours);
    date->min = static_cast<unsigned char>(minutes);
    date->sec = static_cast<unsigned char>(seconds);
}

int qrxSleep(std::uint32_t seconds, qrxCallback_t callback, void* context) {
    const std::unique_ptr<void, void (*)(void*)> timer(dsCreateTimer(), dsDestroyTimer);
    callback(QRX_BEGIN, timer.get(), context);
    dsStartTimer(timer.get(), seconds);
    int answer = 0;
    int popped;
    do {
        popped = dsHasTimerPopped(timer.get());
        if (!popped)
            answer = callback(QRX_CHECK, timer.get(), context);
        if (answer != QRX_STOP)
            callback(QRX_CHECKED, timer.get(), context);
        if (!popped && answer != QRX_STOP)
            callback(QRX_WAIT, timer.get(), context);
    } while (!popped && answer != QRX_STOP);
    callback(popped ? QRX_TIME_OUT : QRX_STOPPED, timer.get(), context);
    return popped;
}
