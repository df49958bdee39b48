/*
 * Walks a tree of files depth first and hands its objects to a visitor. ZOL_walkTree looks up the
 * start; walk then recurses through ZOL_openDirectory and ZOL_namesIn. Below the start, lookups go
 * by the parent's open descriptor and a bare name. A failed lookup, open or read ends the walk
 * with a ZOL_FileIOException.
 */
#include "library/base/zol-directory.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

#include "library/base/zol-descriptor.h"
#include "library/base/zol-errnoexception.h"

namespace {

ZOL_TreeObject look(int directory, const char* name, const ZOL_CString& path,
                    ZOL_FileIOException::ErrorCase errorCase) {
    struct stat status;
    // A symbolic link is reported as itself, so walk does not descend through one.
    if (::fstatat(directory, name, &status, AT_SYMLINK_NOFOLLOW) != 0)
        throw ZOL_FileIOException(path, errno, errorCase);
    return {directory, name, path, status.st_mode};
}

void walk(const ZOL_TreeObject& object, const ZOL_TreeVisitor& visit) {
    if (S_ISDIR(object.mode)) {
        // O_NOFOLLOW makes the open fail if a link has taken the directory's place since look.
        const auto directory = ZOL_openDirectory(object.directory, object.name, O_NOFOLLOW);
        if (!directory)
            throw ZOL_FileIOException(object.path, errno, ZOL_FileIOException::OPEN_FAILED);
        // Keeps the slash single below the root: "/etc", not "//etc".
        const ZOL_CString prefix = object.path == "/" ? "/" : object.path + "/";
        for (const std::string& name : ZOL_namesIn(directory, object.path))
            walk(look(::dirfd(directory.get()), name.c_str(), prefix + name.c_str(),
                      ZOL_FileIOException::READ_FAILED),
                 visit);
    }
    // A directory comes after its contents, so a visitor may remove what it is given.
    visit(object);
}

}  // namespace

ZOL_OpenDirectory ZOL_openDirectory(int parent, const char* name, int flags) {
    ZOL_Descriptor descriptor(
        ::openat(parent, name, O_RDONLY | O_DIRECTORY | O_CLOEXEC | O_NONBLOCK | flags));
    ZOL_OpenDirectory result(descriptor.isValid() ? ::fdopendir(descriptor.get()) : nullptr,
                             ::closedir);
    // After success the stream owns the descriptor and closedir closes it; without the release it
    // would be closed twice.
    if (result)
        descriptor.release();
    return result;
}

// All names at once: a directory may skip some when it changes between two reads.
std::vector<std::string> ZOL_namesIn(const ZOL_OpenDirectory& directory, const ZOL_CString& path) {
    std::vector<std::string> names;
    // readdir returns null at the end and on failure alike; only an errno cleared before each call
    // tells them apart.
    for (errno = 0; const dirent* entry = ::readdir(directory.get()); errno = 0) {
        const std::string name = entry->d_name;
        if (name != "." && name != "..")
            names.push_back(name);
    }
    if (errno != 0)
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::RESOLVE_FAILED);
    return names;
}

void ZOL_walkTree(const ZOL_CString& start, const ZOL_TreeVisitor& visit) {
    walk(look(AT_FDCWD, start.data(), start, ZOL_FileIOException::OPEN_FAILED), visit);
}
