/*
 * Wraps pthread mutexes and conditions and turns some of their errors into result codes, while
 * others pass through unchanged. While getGlobalInSignal() holds, locking, unlocking and
 * destroying report success without touching the object, so a 0 from psMutexLock then does not
 * mean that the mutex is held. Both waits need the caller to hold the mutex, which pthread gives
 * up during the wait and takes again before returning.
 */
#include "unx/psmutex.h"

#include <sched.h>
#include <sys/time.h>

#include <cerrno>

#include "cu/rc.h"
#include "unx/psthread.h"
#include "ut/instrument.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/psmutex";

int reportFailure(const char* operation, int error) {
    if (error != 0)
        trLogDiagMsg(SOURCE, __LINE__, TR_THREAD, "%s condition failed: %d.\n", operation, error);
    return error;
}

timespec deadlineIn(unsigned int milliseconds) {
    constexpr long NANOSECONDS = 1000000000;
    timespec deadline;
    // Conditions made by psCreateCondition have default attributes and measure their deadlines by
    // this clock.
    clock_gettime(CLOCK_REALTIME, &deadline);
    deadline.tv_sec += milliseconds / 1000;
    deadline.tv_nsec += milliseconds % 1000 * 1000000L;
    // Nanoseconds must stay below one second, or the wait is refused. At 10.7 s, 1500 ms first
    // give 11 s and 1200000000 ns, then 12 s and 200000000 ns. One carry is enough, as both parts
    // are below a second.
    if (deadline.tv_nsec >= NANOSECONDS) {
        ++deadline.tv_sec;
        deadline.tv_nsec -= NANOSECONDS;
    }
    return deadline;
}

}  // namespace

int psMutexInit(pthread_mutex_t* mutex, const pthread_mutexattr_t* attributes, const char*) {
    return qrxMutexInit(mutex, attributes);
}

int qrxMutexInit(pthread_mutex_t* mutex, const pthread_mutexattr_t* attributes) {
    // Attributes from the caller are used as they are, so such a mutex is recursive only if they
    // say so.
    if (attributes)
        return pthread_mutex_init(mutex, attributes);
    pthread_mutexattr_t recursive;
    pthread_mutexattr_init(&recursive);
    pthread_mutexattr_settype(&recursive, PTHREAD_MUTEX_RECURSIVE);
    const int rc = pthread_mutex_init(mutex, &recursive);
    // The mutex does not need the attributes once it is initialized.
    pthread_mutexattr_destroy(&recursive);
    return rc;
}

int psMutexLock(pthread_mutex_t* mutex, int) {
    if (getGlobalInSignal())
        return 0;
    const int rc = pthread_mutex_lock(mutex);
    if (rc == 0)
        return 0;
    const bool deadlock = rc == EDEADLK;
    TRACE(TR_THREAD, "psMutexLock : %s\n", deadlock ? "D E A D L O C K" : "OUT OF MEMORY");
    return deadlock ? RC_DEADLOCK : RC_NO_MEMORY;
}

int psMutexTryLock(pthread_mutex_t* mutex) {
    if (getGlobalInSignal())
        return 0;
    const int rc = pthread_mutex_trylock(mutex);
    return rc == 0 ? 0 : rc == EBUSY ? RC_MUTEX_BUSY : -1;
}

int psMutexUnlock(pthread_mutex_t* mutex) {
    return getGlobalInSignal() ? 0 : pthread_mutex_unlock(mutex);
}

int psMutexDestroy(pthread_mutex_t* mutex) {
    const int rc = getGlobalInSignal() ? 0 : pthread_mutex_destroy(mutex);
    if (rc == EBUSY)
        TRACE(TR_THREAD, "%s: The mutex is busy\n", "psMutexDestroy()");
    else if (rc == EINVAL)
        TRACE(TR_THREAD, "%s: Invalid mutex\n", "psMutexDestroy()");
    else if (rc != 0)
        TRACE(TR_THREAD, "%s: pthread_mutex_destroy() returned %d\n", "psMutexDestroy()", rc);
    return rc;
}

void psDestroyAllMutex() {}

int psCreateCondition(pthread_cond_t* condition) {
    return reportFailure("Create", pthread_cond_init(condition, nullptr));
}

int psSignalCondition(pthread_cond_t* condition) {
    return reportFailure("Signal", pthread_cond_signal(condition));
}

int psWaitCondition(pthread_cond_t* condition, pthread_mutex_t* mutex) {
    instrObj.beginCategory(INSTR_WAIT);
    // May return 0 without a signal, so callers must check what they wait for and wait again.
    const int rc = pthread_cond_wait(condition, mutex);
    instrObj.endCategory(INSTR_WAIT);
    if (rc == 0)
        return 0;
    TRACE(TR_THREAD, "Condition wait failed: error %d\n", rc);
    return RC_SYSTEM_ERROR;
}

int psTimedWaitCondition(pthread_cond_t* condition, pthread_mutex_t* mutex,
                         unsigned int milliseconds, const int* flag) {
    // Computed once as a point in time, so early wake-ups do not lengthen the wait.
    const timespec deadline = deadlineIn(milliseconds);
    int rc;
    do {
        rc = pthread_cond_timedwait(condition, mutex, &deadline);
    } while (rc == 0 && !*flag);
    // The flag has the last word at the deadline: if it was set without a signal, the result is
    // still 0. It should be changed under the mutex, which is held here.
    return rc != ETIMEDOUT ? rc : *flag ? 0 : RC_TIMED_OUT;
}

int psDestroyCondition(pthread_cond_t* condition) {
    if (getGlobalInSignal())
        return 0;
    int rc;
    // While threads still wait, they are woken and given the processor so that they can leave.
    while ((rc = pthread_cond_destroy(condition)) == EBUSY) {
        pthread_cond_broadcast(condition);
        sched_yield();
    }
    return reportFailure("Destroy", rc);
}
