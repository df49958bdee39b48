/*
 * Keeps the watched threads in one shared list ordered by their last sign of life. A thread that
 * gives such a sign moves to the front, then looks from the back for silent ones and traces their
 * stacks.
 */
#include "library/base/zol-stacktracemark-alive.h"

namespace {

constexpr char SOURCE[] = "zol-stacktracemark";
constexpr time_t LONGEST_SILENCE = 4;

}  // namespace

// The most recently alive thread first. Never destroyed: marks are opened until the very end.
ZOL_StackTraceMark::Alive::Records& ZOL_StackTraceMark::Alive::records() {
    static Records& records = *new Records;
    return records;
}

ZOL_StackTraceMark::Alive::Alive(const ThreadStack& stack)
    : mStack(stack), mThread(pthread_self()), mLastAlive(clock(nullptr)) {
    ZOL_LockGuard<ZOL_Mutex> guard(ZOL_DefaultTrace::mTraceMutex);
    mPosition = records().insert(records().begin(), this);
    reportTimeouts();
}

ZOL_StackTraceMark::Alive::~Alive() noexcept(false) {
    ZOL_LockGuard<ZOL_Mutex> guard(ZOL_DefaultTrace::mTraceMutex);
    records().erase(mPosition);
}

// Takes no lock: the caller already holds the trace mutex.
void ZOL_StackTraceMark::Alive::setAlive() {
    records().splice(records().begin(), records(), mPosition);
    // Must be asked before the time is renewed below.
    if (isSilent())
        ZOL_TRACE(ALL, "CONTINUING THREAD " << std::hex << mThread);
    mLastAlive = clock(nullptr);
    mIsReported = false;
    reportTimeouts();
}

bool ZOL_StackTraceMark::Alive::isSilent() const {
    // Last alive at 100, a thread is silent from 105 on.
    return mLastAlive < clock(nullptr) - LONGEST_SILENCE;
}

void ZOL_StackTraceMark::Alive::reportTimeouts() {
    for (auto record = records().rbegin(); record != records().rend(); ++record) {
        Alive& thread = **record;
        // All records further to the front were alive more recently.
        if (!thread.isSilent())
            return;
        if (thread.mIsReported)
            continue;
        // Set first, so that a report that throws is not repeated.
        thread.mIsReported = true;
        DumpImpl stack;
        dump(thread.mStack.latest, stack);
        ZOL_TRACE(ALL, "TIMEOUT FOR THREAD " << std::hex << thread.mThread << std::endl
                                             << stack.text());
    }
}
