// Descriptors, and what there is to know about a path.
#include "unx/psfile.h"

#include <fcntl.h>
#include <sys/random.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <optional>
#include <string>

#include "cu/rc.h"
#include "cu/text.h"
#include "cu/wide.h"
#include "unx/pserrno.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/psfile";
// Without the terminating null, so a buffer needs one byte more.
constexpr std::size_t LONGEST_PATH = 4096;

bool isEmpty(const char* text) {
    return !text || !*text;
}

// The end of a read or write: traces it, and takes its result apart.
std::size_t transferred(const char* function, const char* systemCall, int file, ssize_t count,
                        int* rc) {
    // Saved first, because tracing may change errno and the value is needed twice below.
    const int error = errno;
    // A count of 0, as at the end of a file, is a success. Callers tell it from a failure by rc,
    // since both return 0. A short count is passed on; nothing is repeated here.
    if (count >= 0) {
        TRACE(TR_FILEOPS, "%s %zd bytes of data on handle %d\n", function, count, file);
        *rc = 0;
        return static_cast<std::size_t>(count);
    }
    TRACE(TR_FILEOPS, "%s %zd btes of data on handle %d; errno=%d (%s)\n", function, count, file,
          error, std::strerror(error));
    *rc = TransErrno(error, systemCall);
    return 0;
}

// Clearing the structure gives the fields not set here, such as l_pid, a defined value. A length
// of 0 reaches to the end of the file, however far it grows.
struct flock region(short type, off_t start, short whence, off_t length) {
    struct flock lock = {};
    lock.l_type = type;
    lock.l_whence = whence;
    lock.l_start = start;
    lock.l_len = length;
    return lock;
}

// The shell's name for the current directory, which may lead there through links.
std::string currentDirectory() {
    // PWD is only an environment variable and may be out of date, so it counts only if it is
    // absolute and names the same directory as ".".
    const char* const pwd = std::getenv("PWD");
    std::error_code error;
    if (pwd && *pwd == '/' && std::strlen(pwd) <= LONGEST_PATH &&
        std::filesystem::equivalent(pwd, ".", error))
        return pwd;
    // "." still works as a prefix when the real path is unknown or too long: psBuildCurrentPath
    // then yields "./name".
    const std::string path = std::filesystem::current_path(error);
    return error || path.size() > LONGEST_PATH ? "." : path;
}

}  // namespace

int psFileOpen(const char* path, int access, int, int creation, int, int mode, int*) {
    // Both arguments hold flags of open, such as O_RDWR and O_CREAT, and are simply merged. The
    // mode matters only when a file is created.
    const int flags = access | creation;
    const int file = open(path, flags, mode);
    const int error = errno;
    if (file >= 0)
        TRACE(TR_FILEOPS, "psFileOpen(): obtained hande %d for file '%s' with oflag=%d mode=%d\n",
              file, path, flags, mode);
    else
        TRACE(TR_FILEOPS,
              "psFileOpen(): failed to open file '%s' with oflag=%d mode=%d; errno=%d (%s)\n", path,
              flags, mode, error, std::strerror(error));
    return file;
}

int psFileClose(int file) {
    TRACE(TR_FILEOPS, "psFileClose(): closing file handle %d\n", file);
    return close(file);
}

std::size_t psFileRead(int file, void* buffer, std::size_t size, int* rc) {
    // The read is an argument, so it has finished before transferred starts and picks up its
    // errno.
    return transferred("psFileRead(): read", "read", file, read(file, buffer, size), rc);
}

std::size_t psFileWrite(int file, const void* data, std::size_t length, int* rc) {
    return transferred("psFileWrite(): wrote", "write", file, write(file, data, length), rc);
}

int psFileLock(int file, int command, short type, off_t start, short whence, off_t length) {
    // fcntl works on this local copy. What F_GETLK writes into it would be lost, hence
    // psFileLockTest.
    struct flock lock = region(type, start, whence, length);
    return fcntl(file, command, &lock);
}

int psFileLockTest(int file, short type, off_t start, short whence, off_t length) {
    struct flock lock = region(type, start, whence, length);
    // F_GETLK overwrites the structure with a lock that is in the way, or sets only its type to
    // F_UNLCK. Locks of the calling process do not conflict with its own request, so they give 0.
    if (fcntl(file, F_GETLK, &lock) != 0)
        return -1;
    return lock.l_type == F_UNLCK ? 0 : lock.l_pid;
}

int psFileExists(const char* path) {
    std::error_code error;
    // Links are followed, so one whose target is missing does not exist here. A failed lookup
    // counts the same.
    return !isEmpty(path) && std::filesystem::exists(path, error);
}

int psFileExists(const wchar_t* path) {
    const std::optional<std::string> local = narrow(path ? path : L"");
    return local && psFileExists(local->c_str());
}

int psFileGetFileSize(const char* path, std::uint64_t* size, int) {
    // stat follows links, so the size is that of the target. On failure the caller's size stays
    // unchanged.
    struct stat status;
    if (stat(path, &status) != 0) {
        TRACE(TR_FILEOPS,
              "psFileGetFileSize(): Could not get information for file %s, errno(%d) %s\n", path,
              errno, std::strerror(errno));
        return -1;
    }
    *size = static_cast<std::uint64_t>(status.st_size);
    return 0;
}

int psFileRemove(const char* path, int) {
    if (unlink(path) == 0)
        return 0;
    const int error = errno;
    TRACE(TR_FILEOPS, "psFileRemove(): Failed to delete file <%s>, error=<%d>\n", path, error);
    return TransErrno(error, "unlink");
}

int psBuildCurrentPath(char* out, const char* name) {
    // The caller's buffer must hold a directory of up to 4096 characters, the slash, the name and
    // the null.
    if (!std::strchr(name, '/')) {
        while (IsSpace(*name))
            ++name;
        std::strcpy(out, (currentDirectory() + '/' + name).c_str());
    }
    return 0;
}

int psIsFileSymLink(const char* path, char* target) {
    char text[LONGEST_PATH + 1];
    // readlink writes no null. The limit is one less than the buffer, so even a length of 4096
    // leaves room for it.
    const ssize_t length = readlink(path, text, LONGEST_PATH);
    if (length >= 0) {
        text[length] = '\0';
        if (target)
            std::strcpy(target, text);
        return 0;
    }
    const int error = errno;
    // EINVAL is the answer for a path that is no link. These three are ordinary outcomes and are
    // not traced.
    if (error == ENOENT || error == EINVAL || error == EACCES)
        return RC_NOT_FOUND;
    TRACE(TR_GENERAL || TR_FILEOPS, "psIsFileSymLink: Error reading symbolic link%s, errno = %d\n",
          path, error);
    return TransErrno(error, "readlink");
}

int psDeleteSymLink(const char* path) {
    struct stat status;
    // lstat looks at the link itself. Without this check unlink would delete a plain file too.
    if (lstat(path, &status) != 0 || !S_ISLNK(status.st_mode))
        return RC_NOT_FOUND;
    if (unlink(path) == 0)
        return 0;
    const int error = errno;
    // A link that disappeared after the lstat is not worth a trace.
    TRACE(error != ENOENT && (TR_GENERAL || TR_FILEOPS),
          "psDeleteSymLink: Error deleting symbolic link %s, errno = %d\n", path, error);
    return TransErrno(error, "unlink");
}

int psFileTempName(char* out) {
    if (!out)
        return -1;
    struct stat status;
    do {
        unsigned long number;
        if (getrandom(&number, sizeof number, 0) != sizeof number)
            return -1;
        // The remainder has 44 bits, which is 11 hexadecimal digits at most, so each name is
        // equally long: 0x2a gives "tmp", nine zeros and "2a". lstat also finds links without a
        // target, so their names count as taken and another number is drawn.
        std::snprintf(out, L_tmpnam, P_tmpdir "/tmp%011lx", number % (1UL << 44));
    } while (lstat(out, &status) == 0);
    return 0;
}

// Directory and prefix have no influence: the name lies in P_tmpdir and starts with "tmp".
int psFileTempNameEx(const char*, const char*, char* out) {
    return psFileTempName(out);
}

int psGetAccessibleTempName(const char*, const char*, char* out) {
    return psFileTempName(out);
}
