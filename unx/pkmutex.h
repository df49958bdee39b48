// The mutexes of the message catalogue and the return-code keeper. They keep no lock: both are used
// by one thread at a time.
#pragma once

struct pkMutex_t {};

pkMutex_t* pkCreateMutex();
int pkDestroyMutex(pkMutex_t* mutex);
int pkAcquireMutex(pkMutex_t* mutex);
int pkReleaseMutex(pkMutex_t* mutex);
// For a thread that may hold the mutex already.
int pkAcquireMutexNested(pkMutex_t* mutex);
int pkReleaseMutexNested(pkMutex_t* mutex);
