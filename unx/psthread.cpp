/*
 * Starts threads, records which of them are alive and ends them. psThreadCreate passes a heap
 * record to runThread, which calls the start routine and, through MarkAtEnd, clears the thread's
 * entry in ThreadTable on the way out; psAPIthreadCreate puts apiStartFunc and a second record in
 * between. psIsThreadAlive and psThreadKill look at the same table. Its lock makes a new thread's
 * entry appear before the thread can clear it, and keeps a thread from being marked as ended while
 * it is being signalled.
 */
#include "unx/psthread.h"

#include <execinfo.h>
#include <sched.h>
#include <unistd.h>

#include <chrono>
#include <cstring>
#include <map>
#include <memory>
#include <new>
#include <thread>
#include <utility>

#include "cu/rc.h"
#include "unx/psmutex.h"
#include "ut/instrument.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/psthread";

// Taken while static objects are initialized, so they name the thread that does this. A forked
// child keeps the parent's process number.
const pthread_t mainThread = pthread_self();
const pid_t mainProcess = getpid();

pthread_mutex_t ThreadIDMapMutex = PTHREAD_MUTEX_INITIALIZER;

// Whether the threads of the layer are alive. Holds the lock for as long as the object exists.
class ThreadTable {
public:
    // A thread that was never entered gets an entry with false here, so a lookup needs no check of
    // its own.
    bool& operator[](pthread_t thread) { return ThreadIDMap[thread]; }

private:
    // Never destroyed: threads may end while the process exits.
    static inline auto& ThreadIDMap = *new std::map<pthread_t, bool>{{mainThread, true}};
    psMutexHold hold{&ThreadIDMapMutex};
};

// Thread identifiers as the trace shows them.
unsigned int shown(pthread_t thread) {
    return static_cast<unsigned int>(thread);
}

struct ThreadStart {
    void* (*routine)(void*);
    void* argument;
};

// Marks the thread on every way out: return, exit and cancellation.
struct MarkAtEnd {
    ~MarkAtEnd() { psMarkThreadAsCompleted(nullptr); }
};

void* runThread(void* record) {
    // The temporary owner frees the record at the end of this statement; the routine works from
    // the copy on the stack.
    const ThreadStart start = *std::unique_ptr<ThreadStart>(static_cast<ThreadStart*>(record));
    const MarkAtEnd mark;
    return start.routine(start.argument);
}

// The attributes of threads whose caller gave none.
class DetachedAttributes {
public:
    explicit DetachedAttributes(unsigned long stackSize) {
        pthread_attr_init(&attributes);
        pthread_attr_setdetachstate(&attributes, PTHREAD_CREATE_DETACHED);
        // A size that is refused leaves the default in place: the result is not looked at, and the
        // thread starts all the same.
        if (stackSize != 0)
            psSetThreadStackSize(&attributes, stackSize);
    }
    ~DetachedAttributes() { pthread_attr_destroy(&attributes); }
    DetachedAttributes(const DetachedAttributes&) = delete;
    DetachedAttributes& operator=(const DetachedAttributes&) = delete;

    pthread_attr_t attributes;
};

struct apiThreadstart {
    void (*pCallback)(unsigned long);
    unsigned long mUserData;
};

}  // namespace

int psThreadCreate(ThreadCreate* request) {
    if (!request)
        return RC_INVALID_PARM;
    int state;
    if (request->pAttr && psThread_attr_getdetachstate(request->pAttr, &state) == 0 &&
        state == PTHREAD_CREATE_JOINABLE)
        *request->pJoinableOut = 0;
    std::unique_ptr<ThreadStart> start(new (std::nothrow)
                                           ThreadStart{request->pStartRoutine, request->pArgument});
    if (!start)
        return RC_NO_MEMORY;

    const DetachedAttributes detached(request->pAttr ? 0 : request->mStackSize);
    {
        // A thread that ends at once waits here until it is known.
        ThreadTable threads;
        const int rc = pthread_create(request->pThreadOut,
                                      request->pAttr ? request->pAttr : &detached.attributes,
                                      runThread, start.get());
        if (rc != 0)
            return rc;
        // The new thread owns the record now and may have freed it already; release only forgets
        // the pointer. After a failed pthread_create the owner here still frees it.
        start.release();
        // An identifier can be used again after its thread ended; the assignment turns the old
        // false back to true.
        threads[*request->pThreadOut] = true;
    }
    TRACE(TR_THREAD, "psThreadCreate(): mark thread(%u) as being alive.\n",
          shown(*request->pThreadOut));
    instrObj.newThread(*request->pThreadOut);
    return 0;
}

int psAPIthreadCreate(ThreadCreate* request, const char* name) {
    if (!request)
        return RC_INVALID_PARM;
    TRACE(TR_THREAD, "Starting thread %s\n", name);
    // Over a type that any function converts to and back.
    const auto routine = reinterpret_cast<void (*)()>(request->pStartRoutine);
    std::unique_ptr<apiThreadstart> start(
        new (std::nothrow) apiThreadstart{reinterpret_cast<void (*)(unsigned long)>(routine),
                                          reinterpret_cast<unsigned long>(request->pArgument)});
    if (!start)
        return -1;
    // The copy leaves the caller's request as it was, while pThreadOut and pJoinableOut still
    // point to the caller's variables.
    ThreadCreate wrapped = *request;
    wrapped.pStartRoutine = apiStartFunc;
    wrapped.pArgument = start.get();
    const int rc = psThreadCreate(&wrapped);
    if (rc == 0)
        start.release();
    return rc;
}

void* apiStartFunc(void* record) {
    const apiThreadstart start =
        *std::unique_ptr<apiThreadstart>(static_cast<apiThreadstart*>(record));
    start.pCallback(start.mUserData);
    return nullptr;
}

void psThreadExit(void* exitValue, int) {
    TRACE(TR_THREAD, "Thread %d exit called.\n", static_cast<int>(shown(pthread_self())));
    instrObj.endThread(pthread_self());
    pkTSD_callCleanUps();
    // In glibc pthread_exit unwinds the stack and so destroys this object. That marks also a
    // thread that runThread did not start, such as the main thread.
    const MarkAtEnd mark;
    pthread_exit(exitValue);
}

void psMarkThreadAsCompleted(void*) {
    const KeepThread keepThread;
    const pthread_t self = pthread_self();
    // The table is a temporary: its lock covers the exchange and is free again before the trace
    // line. The old value tells a second mark, as after psThreadExit inside runThread, from the
    // first.
    if (!std::exchange(ThreadTable()[self], false))
        return;
    TRACE(TR_THREAD, "psMarkThreadAsCompleted(%u): done.\n", shown(self));
}

int psIsThreadAlive(pthread_t thread, int) {
    const bool isAlive = ThreadTable()[thread];
    TRACE(TR_THREAD, "psIsThreadAlive(%u): isAlive(%d)\n", shown(thread), isAlive);
    return isAlive;
}

int psThreadKill(pthread_t thread, int) {
    // The first end of a thread loads a library. That must not happen in the signal's handler: the
    // thread may hold the lock of the memory allocator.
    void* frame;
    [[maybe_unused]] static const int loaded = backtrace(&frame, 1);
    // Held until the signal is sent: a thread on its way out waits for this lock in
    // psMarkThreadAsCompleted, so it does not end between the lookup and pthread_kill.
    ThreadTable threads;
    if (!threads[thread]) {
        TRACE(TR_THREAD, "psThreadKill(): tid(%u) has exited already or never existed!\n",
              shown(thread));
        return 0;
    }
    const int rc = pthread_kill(thread, SIGUSR1);
    if (rc != 0)
        TRACE(TR_THREAD,
              "psThreadKill(): pthread_kill() returned rc(%d) for tid(%u) due to errno(%d), "
              "reason:(%s)\n",
              rc, shown(thread), rc, std::strerror(rc));
    return rc;
}

void psThreadDelay(unsigned int milliseconds) {
    // Decided once, so that both lines are written or neither: 999 milliseconds are silent, 1000
    // can be traced.
    const bool told = TR_THREAD_STATUS && milliseconds >= 1000;
    const int self = static_cast<int>(shown(pthread_self()));
    if (told)
        TRACE(1, "Thread %d delaying for %u milliseconds.\n", self, milliseconds);
    instrObj.beginCategory(INSTR_DELAY);
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    instrObj.endCategory(INSTR_DELAY);
    if (told)
        TRACE(1, "Thread %d awakened.\n", self);
}

void psThreadYield() {
    sched_yield();
}

pthread_t psThreadSelf() {
    return pthread_self();
}

int psThreadHandleSelf(void*) {
    return 0;
}

int psThreadEqual(pthread_t one, pthread_t other) {
    return pthread_equal(one, other);
}

int psIsMainThread() {
    return pthread_equal(pthread_self(), mainThread);
}

pthread_t psGetMainThreadId() {
    return mainThread;
}

pid_t psGetMainPID() {
    return mainProcess;
}

int psThread_attr_getdetachstate(const pthread_attr_t* attributes, int* state) {
    return pthread_attr_getdetachstate(attributes, state);
}

int psSetThreadStackSize(pthread_attr_t* attributes, unsigned long size) {
    if (!attributes)
        return RC_INVALID_PARM;
    // The error comes back as the return value; errno is not set.
    const int rc = pthread_attr_setstacksize(attributes, size);
    if (rc == 0)
        TRACE(TR_THREAD, "pthread_attr_setstacksize: new stacksize=%lu\n", size);
    else
        TRACE(TR_THREAD, "pthread_attr_setstacksize failed: errno=%d\n", rc);
    return rc;
}

void psSetThreadAttribs(pthread_attr_t*) {}

void pkTSD_callCleanUps() {}
