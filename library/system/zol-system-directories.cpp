#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-system-directories";

// From the first directory on, new files and directories get exactly the permissions that their
// creators ask for.
int createDirectory(int parent, const char* name) {
    const mode_t previousMask = ::umask(0);
    return ::mkdirat(parent, name, ~previousMask);
}

[[noreturn]] void failToCreate(const ZOL_CString& path, int errorNumber) {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8715, "FAILED_TO_CREATE_DIR", path.data(),
                                                  zol_errno_text(errorNumber).data()));
}

struct Level {
    ZOL_Descriptor directory;
    bool isNew;
};

// Goes down from an open directory; without a valid descriptor errno tells why. A level that is
// there may be reached through a link, a new one never: somebody might have put it there.
Level enterOrCreate(int parent, const char* name) {
    constexpr int ANY = O_PATH | O_CLOEXEC;
    constexpr int DIRECTORY_ITSELF = O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC;
    ZOL_Descriptor existing(::openat(parent, name, ANY));
    if (existing.isValid() || errno != ENOENT)
        return {std::move(existing), false};
    if (createDirectory(parent, name) == 0)
        return {ZOL_Descriptor(::openat(parent, name, DIRECTORY_ITSELF)), true};
    const bool wasOtherFaster = errno == EEXIST;
    return {ZOL_Descriptor(wasOtherFaster ? ::openat(parent, name, ANY) : -1), false};
}

bool isDirectory(const ZOL_Descriptor& file) {
    struct stat status;
    return ::fstat(file.get(), &status) == 0 && S_ISDIR(status.st_mode);
}

void removeObject(const ZOL_TreeObject& object) {
    const bool isDirectory = S_ISDIR(object.mode);
    ZOL_TRACE(APPLICATION_MIN, (isDirectory ? "Removing directory: " : "Removing file: ")
                                   << object.path);
    if (::unlinkat(object.directory, object.name, isDirectory ? AT_REMOVEDIR : 0) == 0)
        return;
    if (isDirectory)
        throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
    throw ZOL_FileIOException(object.path, errno, ZOL_FileIOException::WRITE_FAILED);
}

}  // namespace

bool ZOL_System::doesDirExist(const ZOL_CString& path) {
    struct stat status;
    return ::stat(path.data(), &status) == 0 && S_ISDIR(status.st_mode);
}

bool ZOL_System::doesDirExist(const ZOL_WString& path) {
    return doesDirExist(path.toAscii());
}

int ZOL_System::makeDirUnix(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    if (createDirectory(AT_FDCWD, path.data()) == 0)
        return 0;
    if (errno != EEXIST)
        return -1;
    ZOL_TRACE(APPLICATION_MIN, "Directory is already there, ignoring error");
    return 0;
}

void ZOL_System::makeDirHier(const ZOL_CString& name, bool doChangeMode, bool doChangeOwner,
                             unsigned int fileMode, unsigned int userid, unsigned int groupid) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, name.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, doChangeMode);
    ZOL_TRACE_VALUE(APPLICATION_MIN, doChangeOwner);
    ZOL_TRACE_VALUE(APPLICATION_MIN, fileMode);
    ZOL_TRACE_VALUE(APPLICATION_MIN, userid);
    ZOL_TRACE_VALUE(APPLICATION_MIN, groupid);
    if (name.first('/') != 0)
        throw ZOL_IllegalParameterException("'" + name + "'", "absolute path", SOURCE, __LINE__);

    Level level = {ZOL_Descriptor(::open("/", O_PATH | O_CLOEXEC)), false};
    ZOL_CString current;
    ZOL_CTokenizer components(name);
    for (ZOL_CString component = components("/"); !component.isNull();
         component = components("/")) {
        current += "/" + component;
        level = enterOrCreate(level.directory.get(), component.data());
        if (!level.directory.isValid())
            failToCreate(current, errno);
        if (level.isNew && doChangeMode && ::fchmod(level.directory.get(), fileMode) != 0)
            throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
        if (level.isNew && doChangeOwner && ::fchown(level.directory.get(), userid, groupid) != 0)
            throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
    }
    if (!isDirectory(level.directory))
        failToCreate(current, ENOTDIR);
}

int ZOL_System::rmdir(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    return ::rmdir(path.data());
}

void ZOL_System::rmDirHier(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, path.data());
    // Blanks around the path do not count, unless they belong to the directory's name.
    const ZOL_CString directory = doesDirExist(path) ? path : path.trim();
    if (!ZOL_File::exists(directory, ZOL_File::TYPE_DIRECTORY))
        return;
    const ZOL_CString fullPath = ZOL_File::fullPathname(directory);
    if (fullPath == "/")
        throw ZOL_IllegalStateException(L"I will not delete /", SOURCE, __LINE__);
    ZOL_walkTree(fullPath, removeObject);
}
