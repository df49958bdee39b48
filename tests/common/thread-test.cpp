// Threads, mutexes, conditions, signals and shared memory.
#include <sys/shm.h>
#include <unistd.h>

#include <atomic>

#include "tests/common/trace.h"
#include "unx/psmutex.h"
#include "unx/psshm.h"
#include "unx/psthread.h"
#include "ut/trace-output.h"

namespace {

// Starts a thread without attributes of its own. A failure is only noted, because an assertion
// that returns cannot stand in a function with a result.
pthread_t start(void* (*routine)(void*), void* argument) {
    pthread_t thread;
    ThreadCreate request = {&thread, nullptr, routine, nullptr, nullptr, argument, 1 << 20};
    EXPECT_EQ(psThreadCreate(&request), 0);
    return thread;
}

// Polls until the thread is no longer known as alive, for threads that are not joined. Callers
// rely on it before variables that the thread uses go out of scope.
void waitForEnd(pthread_t thread) {
    while (psIsThreadAlive(thread, 0))
        psThreadDelay(1);
}

// Each test writes a trace with the thread and communication classes on. Prefix and timestamp are
// off, so that traced text can be compared as it stands.
class Threads : public TraceFixture {
protected:
    Threads() {
        trBegin(file.c_str(), 0);
        trEnable("THREAD COMM -PREFIX -TIMESTAMP", 1);
    }
    // Reads the trace anew on each call, so it also finds what was written since the last one.
    bool wasTraced(const char* text) const { return traced().find(text) != std::string::npos; }
};

TEST_F(Threads, areKnownAsLongAsTheyLive) {
    std::atomic<bool> mayEnd = false;
    // Without captures the lambda converts to a plain function pointer, so the flag has to come
    // through the argument.
    const auto wait = [](void* flag) -> void* {
        while (!*static_cast<std::atomic<bool>*>(flag))
            psThreadYield();
        return nullptr;
    };
    const pthread_t waiting = start(wait, &mayEnd);
    EXPECT_EQ(psIsThreadAlive(waiting, 0), 1);
    EXPECT_EQ(psIsThreadAlive(psGetMainThreadId(), 0), 1);
    mayEnd = true;
    waitForEnd(waiting);
    // Telling a thread that has already ended is no error for the caller; only the trace mentions
    // it.
    EXPECT_EQ(psThreadKill(waiting, 0), 0);
    EXPECT_TRUE(wasTraced("has exited already or never existed!"));
    EXPECT_EQ(psThreadCreate(nullptr), 109);
}

// The address of the attributes serves as the exit value merely because it is easy to recognise.
// Default attributes make a thread joinable, which pthread_join below depends on.
TEST_F(Threads, giveTheirExitValueToWhoeverJoinsThem) {
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_t thread;
    int joinable = 1;
    const auto exit = [](void* value) -> void* { psThreadExit(value, 0); };
    ThreadCreate request = {&thread, &attributes, exit, &joinable, nullptr, &attributes, 0};
    ASSERT_EQ(psThreadCreate(&request), 0);
    // The creation has written through the pointer in the request, as the variable was 1 before.
    EXPECT_EQ(joinable, 0);
    void* value;
    pthread_join(thread, &value);
    EXPECT_EQ(value, &attributes);
    EXPECT_EQ(psIsThreadAlive(thread, 0), 0);
    pthread_attr_destroy(&attributes);
}

// The routine takes an integer and returns nothing, unlike a POSIX thread routine. It is cast to
// fit the request, and its number 42 travels in the pointer argument. The variable is static so
// that the lambda needs no capture.
TEST_F(Threads, takeOneNumberFromProgrammingInterfaces) {
    static std::atomic<unsigned long> received;
    void (*const routine)(unsigned long) = [](unsigned long number) { received = number; };
    pthread_t thread;
    ThreadCreate request = {
        &thread, nullptr, reinterpret_cast<void* (*)(void*)>(reinterpret_cast<void (*)()>(routine)),
        nullptr, nullptr, reinterpret_cast<void*>(42),
        0};
    // The second round uses the same request again, so the first must leave it fit for use.
    // Setting the number to 0 keeps the first result from passing for the second.
    for (unsigned long round = 0; round < 2; ++round) {
        received = 0;
        ASSERT_EQ(psAPIthreadCreate(&request, "counter"), 0);
        waitForEnd(thread);
        EXPECT_EQ(received, 42u);
    }
}

// What the holder and the test share: "locked" tells the test that the mutex is taken, "told" lets
// the holder go on. Both are atomic because the two threads read and write them without the mutex.
struct Held {
    pthread_mutex_t mutex = PTHREAD_MUTEX_INITIALIZER;
    std::atomic<bool> locked = false;
    std::atomic<bool> told = false;
};

// Kept apart from its caller so that the hold ends, and the mutex with it, when this function
// returns.
void holdUntilTold(Held& shared) {
    const psMutexHold hold(&shared.mutex);
    shared.locked = true;
    while (!shared.told)
        psThreadDelay(1);
}

// Does not return of its own accord, so the thread is seen to end only if the signal ends it.
void* holdAndPause(void* shared) {
    holdUntilTold(*static_cast<Held*>(shared));
    for (;;)
        pause();
}

// A thread that is told to end gives back what it holds.
TEST_F(Threads, endWhenTheyAreToldTo) {
    Held shared;
    // Needed before the signal is sent, since the default action of SIGUSR1 would end the whole
    // process.
    ASSERT_EQ(pkInstallSignalHandler(SIGUSR1, psTrapHandler), 0);
    const pthread_t thread = start(holdAndPause, &shared);
    // Without this wait the test could take the mutex before the thread does.
    while (!shared.locked)
        psThreadYield();
    // The value 932 reports that another thread has the mutex.
    EXPECT_EQ(psMutexTryLock(&shared.mutex), 932);
    EXPECT_EQ(psThreadKill(thread, 0), 0);
    shared.told = true;
    waitForEnd(thread);
    // Succeeds only if the ended thread has released the mutex.
    EXPECT_EQ(psMutexTryLock(&shared.mutex), 0);
    psMutexUnlock(&shared.mutex);
    pkInstallSignalHandler(SIGUSR1, SIG_DFL);
}

// Nobody signals the condition. With the flag at 0 the wait runs out and gives 964; with the flag
// already set it returns 0 at once. The mutex is held around both waits and released before it is
// destroyed, as POSIX demands.
TEST_F(Threads, waitForAFlagAndNoLonger) {
    pthread_mutex_t mutex;
    pthread_cond_t condition;
    psMutexInit(&mutex, nullptr, "");
    psCreateCondition(&condition);
    psMutexLock(&mutex);
    int flag = 0;
    EXPECT_EQ(psTimedWaitCondition(&condition, &mutex, 5, &flag), 964);
    flag = 1;
    EXPECT_EQ(psTimedWaitCondition(&condition, &mutex, 5, &flag), 0);
    psMutexUnlock(&mutex);
    EXPECT_EQ(psDestroyCondition(&condition), 0);
    EXPECT_EQ(psMutexDestroy(&mutex), 0);
}

TEST_F(Threads, shareMemoryThatIsTheirs) {
    int id;
    void* const address = pkShmMalloc(100, &id);
    ASSERT_NE(address, nullptr);
    shmid_ds status;
    EXPECT_EQ(shmctl(id, IPC_STAT, &status), 0);
    // Whoever gives the wrong address removes nothing.
    pkReleaseShrMem(id, nullptr);
    EXPECT_EQ(shmctl(id, IPC_STAT, &status), 0);
    EXPECT_EQ(pkReleaseShrMem(id, address), 0);
    // The segment no longer exists once the right address was given, so asking for its status
    // fails.
    EXPECT_EQ(shmctl(id, IPC_STAT, &status), -1);

    // A size of zero is refused by the system; the caller gets null and an identifier of 0, and
    // the trace gets the reason.
    EXPECT_EQ(pkShmMalloc(0, &id), nullptr);
    EXPECT_EQ(id, 0);
    EXPECT_TRUE(wasTraced("errno(EINVAL), reason(Invalid argument), shmflg(1600)\n"));
}

class Signals : public testing::Test {
protected:
    // Makes a death test run the test program anew in the child instead of going on in a bare
    // fork, which would carry over only the calling thread.
    Signals() { GTEST_FLAG_SET(death_test_style, "threadsafe"); }

    // The child builds a trace object of its own and sends the trace to standard error, where
    // EXPECT_EXIT looks for the expected text.
    static void traceToStandardError() {
        new_TraceObject(ctUtlAppl, 0, trTIDProc);
        trBegin("STDERR", 0);
        trEnable("THREAD -PREFIX -TIMESTAMP", 1);
    }
};

TEST_F(Signals, thatEndTheProcessFreeAllMutexes) {
    // Each exit code names the step that failed. The mutex is still locked when it is locked once
    // more at the end, which would normally block for good; success there shows that locking no
    // longer waits after the shutdown. The signal is sent before anyone waits for it, so
    // psWaitShutdown must find it already pending.
    const auto shutDown = [] {
        traceToStandardError();
        pthread_mutex_t mutex = PTHREAD_MUTEX_INITIALIZER;
        pthread_mutex_lock(&mutex);
        psSignalSets* sets;
        if (psSetupSignals(&sets) != 0)
            std::exit(1);
        psSignalProcess(1);
        if (psWaitShutdown(sets) != 0)
            std::exit(2);
        std::exit(psMutexLock(&mutex) == 0 && getGlobalInSignal() ? 0 : 3);
    };
    EXPECT_EXIT(shutDown(), testing::ExitedWithCode(0),
                "shutting down, signal SIGTERM \\(15\\) \n");
}

// Whoever holds the trace when the process fails cannot keep it from ending.
TEST_F(Signals, thatTrapAbortTheProcess) {
    const auto fail = [] {
        traceToStandardError();
        psSignalSets* sets;
        psSetupSignals(&sets);
        // Static, so that the thread's lambda can use them without a capture.
        static std::atomic<bool> started = false;
        static std::atomic<bool> locked = false;
        start(
            [](void*) -> void* {
                // Starting a thread is traced as well.
                while (!started)
                    psThreadYield();
                const TraceLock lock;
                locked = true;
                for (;;)
                    psThreadDelay(60000);
            },
            nullptr);
        // Released only after start has returned. If the thread took the trace lock earlier, the
        // tracing within start would wait for it forever.
        started = true;
        // The failure must come while the other thread has the lock, or the test would prove
        // nothing.
        while (!locked)
            psThreadYield();
        raise(SIGSEGV);
    };
    EXPECT_EXIT(fail(), testing::KilledBySignal(SIGABRT),
                "Unknown thread [0-9]* terminating on signal 11\n");
}

}  // namespace
