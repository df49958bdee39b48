// How the owning and the counted pointer delete an object: a failure on the way is traced and goes
// on only when ZOL_ExceptionInDestructorHandler says so, and never while another exception is on
// its way.
#pragma once

class ZOL_WString;

// To be called inside a catch block.
void ZOL_handleFailedDelete();
[[noreturn]] void ZOL_throwNullPointer(const char* file, int line);
[[noreturn]] void ZOL_throwIllegalState(const wchar_t* text, const char* file, int line);

template <class T>
void ZOL_protectedDelete(T* object) {
    try {
        delete object;
    } catch (...) {
        ZOL_handleFailedDelete();
    }
}
