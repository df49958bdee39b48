// Directories: made and removed.
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <string>

#include "unx/pserrno.h"
#include "unx/psfile.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/psfile";

// Creates it unless it is there; false with errno.
bool makeDirectory(const char* path) {
    constexpr mode_t ALL_RIGHTS = 0777;
    if (mkdir(path, ALL_RIGHTS) == 0)
        return true;
    if (errno != EEXIST)
        return false;
    // EEXIST is also the answer when a plain file has the name. is_directory follows links, so a
    // link to a directory counts as one.
    std::error_code error;
    const bool exists = std::filesystem::is_directory(path, error);
    // Set again because the check may have changed errno. ENOTDIR makes TransErrno answer
    // RC_ACCESS_DENIED for a file in the way.
    errno = exists ? EEXIST : ENOTDIR;
    return exists;
}

}  // namespace

int psFileCreateDir(const char* path, int) {
    TRACE(TR_ENTER, "psFileCreateDir(%s): Entry.\n", path);
    // A successful mkdir leaves errno alone, so an old EEXIST would have a new directory traced as
    // existing.
    errno = 0;
    const bool exists = makeDirectory(path);
    const int error = errno;
    if (exists && error == EEXIST)
        TRACE(TR_EXIT, "psFileCreateDir, Directory exists\n");
    else
        TRACE(TR_EXIT, "psFileCreateDir, mkdir rc = %d, errno = %d.\n", exists ? 0 : -1, error);
    return exists ? 0 : TransErrno(error, "psFileCreateDir:mkdir");
}

int psMakePath(const char* filePath) {
    const std::string path = filePath;
    // Each search starts behind the last slash, which also passes over a leading one: "/a/b/c.txt"
    // makes "/a" and "/a/b", but neither "/" nor "c.txt".
    for (std::size_t slash = 0; (slash = path.find('/', slash + 1)) != path.npos;) {
        const std::string directory = path.substr(0, slash);
        if (makeDirectory(directory.c_str()))
            continue;
        TRACE(TR_VMGEN, "vmMakePath: mkdir failed for %s because %s\n", directory.c_str(),
              std::strerror(errno));
        return 0;
    }
    return 1;
}

int psFileRemoveDir(const char* path) {
    return path && *path ? rmdir(path) : 0;
}

int psFileRemoveDirEx(const char* path) {
    // "dir/link//" becomes "dir/link". Of slashes alone nothing is left, as npos + 1 is 0, so "/"
    // is not removed.
    std::string directory = path ? path : "";
    // A slash at the end would lead through a link.
    directory.erase(directory.find_last_not_of('/') + 1);
    std::error_code error;
    const auto type = std::filesystem::symlink_status(directory, error).type();
    // Type none means that the lookup itself failed; a missing path has a type of its own and
    // gives 0.
    if (type == std::filesystem::file_type::directory)
        std::filesystem::remove_all(directory, error);
    else if (type != std::filesystem::file_type::none)
        return 0;
    if (!error)
        return 0;
    TRACE(TR_ERROR, "psFileRemoveDir: error %d\n", error.value());
    return TransErrno(error.value(), "unlink");
}
