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

// The chain of frames of one thread.
struct ZOL_StackTraceMark::ThreadStack {
    // The innermost open frame.
    Element* current;
    // The frame that was opened last; it may have returned.
    Element* latest;
    // Null for most threads.
    Alive* alive;
};

class ZOL_StackTraceMark::Alive {
public:
    // Watches the calling thread.
    explicit Alive(const ThreadStack& stack);
    ~Alive() noexcept(false);
    Alive(const Alive&) = delete;
    Alive& operator=(const Alive&) = delete;

    // The thread has opened a mark.
    void setAlive();

    // Tests replace it, so that they need not wait.
    static inline time_t (*clock)(time_t*) = time;

private:
    using Records = std::list<Alive*>;

    static Records& records();
    static void reportTimeouts();
    bool isSilent() const;

    const ThreadStack& mStack;
    const pthread_t mThread;
    time_t mLastAlive;
    bool mIsReported = false;
    Records::iterator mPosition;
};
