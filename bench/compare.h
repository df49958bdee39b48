// Times our way of doing something beside the standard library's way and prints the ratio:
//
//     compare("copy a long text", 1.0, [&] { keep(ours.copy()); }, [&] { keep(theirs.copy()); });
#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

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

// The same in a process of its own, which finds neither caches nor memory that an earlier run has
// left.
template <class Function>
double secondsApart(Function function) {
    int result[2];
    if (pipe(result) != 0)
        std::abort();
    if (fork() == 0) {
        const double seconds = secondsFor(function);
        _exit(write(result[1], &seconds, sizeof seconds) != sizeof seconds);
    }
    double seconds;
    if (read(result[0], &seconds, sizeof seconds) != sizeof seconds)
        std::abort();
    close(result[0]);
    close(result[1]);
    wait(nullptr);
    return seconds;
}

// Both run in turns, so that both meet the same machine; the best run of each counts.
template <class OurTime, class TheirTime>
void compareTimes(const char* what, double limit, OurTime ourTime, TheirTime theirTime,
                  const char* other, int rounds) {
    double ourBest = ourTime();
    double theirBest = theirTime();
    while (rounds-- > 0) {
        ourBest = std::min(ourBest, ourTime());
        theirBest = std::min(theirBest, theirTime());
    }
    const double ratio = ourBest / theirBest;
    std::printf("%-58s %5.2f times the time of %s, limit %.2f%s\n", what, ratio, other, limit,
                ratio > limit ? "  TOO SLOW" : "");
}

template <class Ours, class Theirs>
void compare(const char* what, double limit, Ours ours, Theirs theirs,
             const char* other = "the standard library", int rounds = 20) {
    compareTimes(
        what, limit, [&] { return secondsFor(ours); }, [&] { return secondsFor(theirs); }, other,
        rounds);
}

// For the same work on much and on little.
template <class Large, class Small>
void compareSizes(const char* what, double limit, Large large, Small small, const char* other) {
    compareTimes(
        what, limit, [&] { return secondsApart(large); }, [&] { return secondsApart(small); },
        other, 10);
}
