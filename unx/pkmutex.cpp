#include "unx/pkmutex.h"

pkMutex_t* pkCreateMutex() {
    static pkMutex_t descriptor;
    return &descriptor;
}

int pkDestroyMutex(pkMutex_t*) {
    return 0;
}

int pkAcquireMutex(pkMutex_t*) {
    return 0;
}

int pkReleaseMutex(pkMutex_t*) {
    return 0;
}

int pkAcquireMutexNested(pkMutex_t*) {
    return 0;
}

int pkReleaseMutexNested(pkMutex_t*) {
    return 0;
}
