// Threads of the common layer, and the signals that end them and the process.
//
// The layer knows the threads it started, so that one can be asked whether it lives and told to
// end. For an orderly shutdown the main thread calls psSetupSignals before it starts any other
// thread, and one thread waits in psWaitShutdown; from then on the mutex functions (unx/psmutex.h)
// do nothing, so that no thread can block while the process goes down.
#pragma once

#include <pthread.h>
#include <signal.h>
#include <sys/types.h>

// A request to start a thread.
struct ThreadCreate {
    pthread_t* pThreadOut;
    const pthread_attr_t* pAttr;  // null: a detached thread with mStackSize
    void* (*pStartRoutine)(void*);
    int* pJoinableOut;  // set to 0 when pAttr says joinable
    void* reserved;
    void* pArgument;
    unsigned long mStackSize;  // 0 keeps the default
};

int psThreadCreate(ThreadCreate* request);
// For start routines of programming interfaces, which take one unsigned long.
int psAPIthreadCreate(ThreadCreate* request, const char* name);
void* apiStartFunc(void* record);
[[noreturn]] void psThreadExit(void* exitValue, int unused);
void psMarkThreadAsCompleted(void* unused);
int psIsThreadAlive(pthread_t thread, int unused);
// Ends a thread of the layer at its next cancellation point, so that it leaves no lock behind.
// Without psSetupSignals before it, it ends the whole process.
int psThreadKill(pthread_t thread, int unused);

void psThreadDelay(unsigned int milliseconds);
void psThreadYield();
pthread_t psThreadSelf();
int psThreadHandleSelf(void* out);
int psThreadEqual(pthread_t one, pthread_t other);
int psIsMainThread();
pthread_t psGetMainThreadId();
pid_t psGetMainPID();

int psThread_attr_getdetachstate(const pthread_attr_t* attributes, int* state);
int psSetThreadStackSize(pthread_attr_t* attributes, unsigned long size);
void psSetThreadAttribs(pthread_attr_t* attributes);
void pkTSD_callCleanUps();

// The signals that trap a thread, and those that ask the process to end.
struct psSignalSets {
    sigset_t trap;
    sigset_t shutdown;
};

using psSignalHandler_t = void (*)(int);
int pkInstallSignalHandler(int signal, psSignalHandler_t handler);
// Blocks the shutdown signals and catches the traps; the caller releases the sets with free.
int psSetupSignals(psSignalSets** sets);
int psWaitShutdown(psSignalSets* sets);
void psSignalShutdownEvent();
void psSignalProcess(int code);
void psSignalInit();
void psSignalUnload(int number);
void psTrapHandler(int signal);
[[noreturn]] void psAbort();
// 1 once the shutdown has begun.
int getGlobalInSignal();
