// Raises the exceptions of the containers and pointers. Everybody compiles those templates; with
// these functions they need no exception header.
//
// The line numbers that the containers pass are no line numbers of today: each names one check for
// good, as it appears in messages and traces.
#pragma once

#include <new>

[[noreturn]] void ZOL_throwIllegalAccess(const char* file, int line);
[[noreturn]] void ZOL_throwIllegalState(const char* file, int line);
[[noreturn]] void ZOL_throwIllegalState(const wchar_t* text, const char* file, int line);
[[noreturn]] void ZOL_throwNullPointer(const char* file, int line);
[[noreturn]] void ZOL_throwOutOfMemory(const char* file, int line);

// The result of a function that allocates; exhausted memory becomes ZOL_OutOfMemoryException.
template <class Function>
auto ZOL_allocate(Function function, const char* file, int line) {
    try {
        return function();
    } catch (const std::bad_alloc&) {
        ZOL_throwOutOfMemory(file, line);
    }
}
