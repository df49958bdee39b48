/*
 * Opens the file first and checks with fstat what was really opened, then empties it if asked and
 * wraps it in a stream; a check of the path beforehand could be outdated by the time of the
 * opening.
 */
#include "unx/regularfile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>

#include "cu/errno-guard.h"

namespace {

// O_TRUNC is left out for "w", because emptying must wait for isRegular. "a+" gives O_RDWR,
// O_CREAT and O_APPEND.
int accessFlags(const char* mode) {
    const int creation = *mode == 'a' ? O_CREAT | O_APPEND : *mode == 'w' ? O_CREAT : 0;
    if (std::strchr(mode, '+'))
        return O_RDWR | creation;
    return (*mode == 'r' ? O_RDONLY : O_WRONLY) | creation;
}

// Sets errno when it is none.
bool isRegular(int file) {
    struct stat status;
    if (fstat(file, &status) != 0)
        return false;
    if (S_ISREG(status.st_mode))
        return true;
    errno = EINVAL;
    return false;
}

}  // namespace

std::FILE* openRegularFile(const char* path, const char* mode) {
    // O_NONBLOCK: a pipe without a reader would make the opening wait.
    const int flags = accessFlags(mode) | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC;
    const int file = open(path, flags, 0666);
    if (file < 0)
        return nullptr;
    std::FILE* stream = nullptr;
    if (isRegular(file) && (*mode != 'w' || ftruncate(file, 0) == 0))
        stream = fdopen(file, mode);
    if (!stream) {
        const ErrnoGuard keepErrno;
        close(file);
    }
    return stream;
}
