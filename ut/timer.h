// Interval timers, and a wait that a callback fills. Most of it is there for the product's other
// programs.
#pragma once

#include <sys/time.h>

#include <cstdint>
#include <ctime>

#include "cu/date.h"

// Timers are handed around untyped; every function accepts null and then does nothing.
void* dsCreateTimer();
void dsDestroyTimer(void* timer);
void dsStartTimer(void* timer, std::uint32_t seconds);
void* dsStopTimer(void* timer);
double dsElapsedTime(const void* timer);
double dsTimeRemaining(const void* timer);
// 1 once per elapsed interval: the next interval then begins. A timer of 0 seconds never pops.
int dsHasTimerPopped(void* timer);

void dsFormatTime(double seconds, unsigned int* hours, unsigned int* minutes,
                  unsigned int* wholeSeconds);
void GetTod(timeval* now);
// Microseconds from the earlier to the later time; a later time of day that is smaller counts as
// the next day's and is changed so.
double SubTod(timeval* later, const timeval* earlier);
void dsTimerCalcElapsedTime(nfDate* elapsed, timeval* now, const timeval* start);

// What the callback of qrxSleep is told. It answers QRX_STOP to end the wait; the waiting itself is
// its task, normally on QRX_WAIT.
enum qrxEvent_t : std::uint16_t {
    QRX_BEGIN = 0,
    QRX_CHECK = 1,
    QRX_CHECKED = 2,
    QRX_STOPPED = 3,
    QRX_TIME_OUT = 4,
    QRX_WAIT = 5,
};
constexpr int QRX_STOP = 101;
using qrxCallback_t = int (*)(std::uint16_t event, void* timer, void* context);

// 1 when the time ran out, 0 when the callback ended the wait.
int qrxSleep(std::uint32_t seconds, qrxCallback_t callback, void* context);
