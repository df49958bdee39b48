// Times our way of doing something beside the standard library's way and prints the ratio:
//
//     compare("copy a long text", 1.0, [&] { keep(ours.copy()); }, [&] { keep(theirs.copy()); });
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>

// The compiler must produce the value.
template <class T>
void keep(const T& value) {
    asm volatile("" : : "r"(&value) : "memory");
}

// Freeing what the function returns counts as well.
template <class Function>
double secondsFor(Function function) {
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Both run in turns, so that both meet the same machine; the best run of each counts.
template <class Ours, class Theirs>
void compare(const char* what, double limit, Ours ours, Theirs theirs,
             const char* other = "the standard library", int rounds = 20) {
    double ourBest = secondsFor(ours);
    double theirBest = secondsFor(theirs);
    while (rounds-- > 0) {
        ourBest = std::min(ourBest, secondsFor(ours));
        theirBest = std::min(theirBest, secondsFor(theirs));
    }
    const double ratio = ourBest / theirBest;
    std::printf("%-58s %5.2f times the time of %s, limit %.2f%s\n", what, ratio, other, limit,
                ratio > limit ? "  TOO SLOW" : "");
}
