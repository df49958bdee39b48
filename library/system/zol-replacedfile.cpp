#include "library/system/zol-replacedfile.h"

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <utility>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-replacedfile";

ZOL_CString newName() {
    static std::atomic<long> count;
    return "kdr" + ZOL_System::toCString(static_cast<long>(ZOL_System::getpid())) + "." +
           ZOL_System::toCString(++count) + ".new";
}

}  // namespace

ZOL_ReplacedFile::ZOL_ReplacedFile(const ZOL_CString& path, mode_t newMode)
    : mPlace(ZOL_findPlaceOf(path)), mNewPath(mPlace.directory.path() + "/" + newName()) {
    if (!mPlace.directory.isValid())
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
    ZOL_OPERATION(APPLICATION_MIN);
    struct stat old;
    const bool exists =
        ::fstatat(mPlace.directory.get(), mPlace.name.data(), &old, AT_SYMLINK_NOFOLLOW) == 0;
    ZOL_Descriptor file = exists ? createLike(old) : create(newMode);
    if (exists && !file.isValid() && (errno == EACCES || errno == EPERM)) {
        mIsReplaced = false;
        file = ZOL_openOutput(mPlace, O_TRUNC);
    }
    take(std::move(file), path, "wb");
}

ZOL_ReplacedFile::~ZOL_ReplacedFile() {
    if (mRemoval)
        ::unlink(mNewPath.data());
}

ZOL_Descriptor ZOL_ReplacedFile::create(mode_t mode) {
    constexpr int NAMELESS = O_TMPFILE | O_WRONLY | O_CLOEXEC;
    ZOL_Descriptor file(::openat(mPlace.directory.get(), ".", NAMELESS, mode));
    if (file.isValid())
        return file;
    ::unlink(mNewPath.data());
    file = ZOL_Descriptor(::open(mNewPath.data(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode));
    if (file.isValid())
        mRemoval.emplace(mNewPath);
    return file;
}

ZOL_Descriptor ZOL_ReplacedFile::createLike(const struct stat& old) {
    if (!S_ISREG(old.st_mode)) {
        errno = EPERM;
        return ZOL_Descriptor();
    }
    ZOL_Descriptor file = create(0600);
    if (!file.isValid() || (::fchown(file.get(), old.st_uid, old.st_gid) == 0 &&
                            ::fchmod(file.get(), old.st_mode & ACCESSPERMS) == 0))
        return file;
    return ZOL_Descriptor();
}

void ZOL_ReplacedFile::nameNewFile() {
    const ZOL_CString file = ZOL_Descriptor::pathOf(::fileno(stream()));
    ::unlink(mNewPath.data());
    mRemoval.emplace(mNewPath);
    if (::linkat(AT_FDCWD, file.data(), AT_FDCWD, mNewPath.data(), AT_SYMLINK_FOLLOW) != 0)
        throw ZOL_FileIOException(getFileName(), errno, ZOL_FileIOException::WRITE_FAILED);
}

void ZOL_ReplacedFile::close() {
    if (!isValid() || !mIsReplaced)
        return ZOL_File::close();
    const bool isComplete = std::ferror(stream()) == 0;
    sync();
    if (!mRemoval)
        nameNewFile();
    ZOL_File::close();
    if (!isComplete ||
        ::renameat(AT_FDCWD, mNewPath.data(), mPlace.directory.get(), mPlace.name.data()) != 0)
        throw ZOL_FileIOException(getFileName(), errno, ZOL_FileIOException::WRITE_FAILED);
    mRemoval.reset();
}
