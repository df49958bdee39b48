// Watches one thread for the stack-trace marks: a thread that opens no mark for more than four
// seconds is reported in the trace once, with its stack, and again when it goes on. The other
// watched threads report it, whenever they open a mark.
//
// The trace mutex guards everything here, and the frames of watched threads too.
#pragma once

#include <pthread.h>

#include <ctime>
#include <list>

#include "library/base/zol-stacktracemark.h"

class ZOL_StackTraceMark::Alive {
public:
    // Watches the calling thread, whose outermost frame is given.
    explicit Alive(const Element* stackHead);
    ~Alive() noexcept(false);
    Alive(const Alive&) = delete;
    Alive& operator=(const Alive&) = delete;

    // The thread has opened a mark.
    void setAlive();

private:
    using Records = std::list<Alive*>;

    static Records& records();
    static void reportTimeouts();
    bool isSilent() const;

    const Element* mStackHead;
    const pthread_t mThread;
    time_t mLastAlive;
    bool mIsReported = false;
    Records::iterator mPosition;
};
