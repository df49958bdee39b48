// Raises the exceptions of the containers, pointers and streamed fields. Everybody compiles those
// templates; with these functions they need no exception header.
//
// The lines that the containers pass do not follow their source: each stands for one check, so that
// a line in a message or a trace means the same in every release.
#pragma once

#include <new>
#include <stdexcept>

[[noreturn]] void ZOL_throwIllegalAccess(const char* file, int line);
[[noreturn]] void ZOL_throwIllegalState(const char* file, int line);
[[noreturn]] void ZOL_throwIllegalState(const wchar_t* text, const char* file, int line);
[[noreturn]] void ZOL_throwNullPointer(const char* file, int line);
[[noreturn]] void ZOL_throwOutOfMemory(const char* file, int line);
[[noreturn]] void ZOL_throwInstantiation(const wchar_t* name, const char* file, int line);

// The result of a function that allocates. Memory that is exhausted, or that nobody could have,
// becomes ZOL_OutOfMemoryException.
template <class Function>
auto ZOL_allocate(Function function, const char* file, int line) {
    try {
        return function();
    } catch (const std::bad_alloc&) {
        ZOL_throwOutOfMemory(file, line);
    } catch (const std::length_error&) {
        ZOL_throwOutOfMemory(file, line);
    }
}
