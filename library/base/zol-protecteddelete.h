// How the owning and the counted pointer delete an object: a failure on the way is traced and goes
// on only when ZOL_ExceptionInDestructorHandler says so, and never while another exception is on
// its way.
#pragma once

#include "unx/keepthread.h"

// To be called inside a catch block.
void ZOL_handleFailedDelete();

template <class T>
void ZOL_protectedDelete(T* object) {
    const KeepThread keepThread;
    try {
        delete object;
    } catch (...) {
        ZOL_handleFailedDelete();
    }
}
