// Puts errno back when the scope ends. Every routine that traces or writes messages holds one, so
// that a caller can trace between a failed call and the look at its errno.
#pragma once

#include <cerrno>

class ErrnoGuard {
public:
    ErrnoGuard() : saved(errno) {}
    ~ErrnoGuard() { errno = saved; }
    ErrnoGuard(const ErrnoGuard&) = delete;
    ErrnoGuard& operator=(const ErrnoGuard&) = delete;

private:
    const int saved;
};
