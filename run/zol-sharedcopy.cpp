#include "run/zol-sharedcopy.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <cerrno>
#include <string_view>
#include <utility>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-replacedfile.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-sharedcopy";

// The owner can name any directory of root as the copy to be removed. The sticky bit changes
// nothing here, but no other directory has these rights: neither an installation nor anything else
// is taken for a copy.
constexpr mode_t FOR_ROOT = 01700;
constexpr mode_t FOR_OWNERS_GROUP = 01750;
constexpr mode_t SET_UID_PROGRAM = 04750;

// A file in the copy that only root can open. Whoever makes or removes the copy has it alone, and
// the runs that use the copy share it. Copies of former releases have none.
constexpr const char* LOCK = ZOL_LOCK_OF_COPY;

void require(bool hasSucceeded, const ZOL_CString& path) {
    if (!hasSucceeded)
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::WRITE_FAILED);
}

[[noreturn]] void refuse(const ZOL_CString& directory, int error) {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8715, "FAILED_TO_CREATE_DIR", directory.data(),
                                                  zol_errno_text(error).data()));
}

struct stat statusOf(const ZOL_Descriptor& file, const ZOL_CString& path) {
    struct stat status;
    if (!file.isValid() || ::fstat(file.get(), &status) != 0)
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::OPEN_FAILED);
    return status;
}

// A new directory may inherit the set-gid bit.
mode_t rightsOf(const struct stat& directory) {
    return directory.st_mode & (ACCESSPERMS | S_ISVTX);
}

bool isSameProgram(const ZOL_CString& original, const ZOL_CString& copy) {
    struct stat first, second;
    return ::stat(original.data(), &first) == 0 && ::stat(copy.data(), &second) == 0 &&
           first.st_size == second.st_size && first.st_mtime == second.st_mtime;
}

// Another run has removed it.
bool isGone(const ZOL_Descriptor& file) {
    struct stat status;
    return ::fstat(file.get(), &status) != 0 || status.st_nlink == 0;
}

// The lock goes last: without it others would take the rest for a copy of a former release.
void empty(const ZOL_Descriptor& directory) {
    const ZOL_CString start = directory.path() + "/.";
    ZOL_walkTree(start, [&](const ZOL_TreeObject& object) {
        const bool isKept = object.directory == AT_FDCWD || object.path == start + "/" + LOCK;
        const int flags = S_ISDIR(object.mode) ? AT_REMOVEDIR : 0;
        require(isKept || ::unlinkat(object.directory, object.name, flags) == 0, object.path);
    });
    ::unlinkat(directory.get(), LOCK, 0);
}

}  // namespace

ZOL_SharedCopy::ZOL_SharedCopy(const ZOL_CString& directory, const ZOL_CString& owner)
    : mDirectory(directory),
      mName(ZOL_System::basename(directory, "")),
      mOwner(ZOL_System::getUserID(owner)),
      mGroup(ZOL_System::getGroupID(mOwner)) {}

// A link can lead from the owner's files to a directory that is not his, and so can his PATH, from
// which the directory's name comes.
ZOL_Descriptor ZOL_SharedCopy::openInstance() const {
    const ZOL_CString path = ZOL_System::dirname(mDirectory);
    ZOL_Descriptor instance(::open(path.data(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    const unsigned int owner = statusOf(instance, path).st_uid;
    const bool isTrusted =
        owner == mOwner || (owner == 0 && ZOL_File::symLink(instance.path()) == path);
    if (!isTrusted)
        throw ZOL_FileIOException(path, EPERM, ZOL_FileIOException::OPEN_FAILED);
    return instance;
}

bool ZOL_SharedCopy::isCopy(const struct stat& status) const {
    const mode_t mode = rightsOf(status);
    return S_ISDIR(status.st_mode) && status.st_uid == 0 &&
           (mode == FOR_ROOT || (mode == FOR_OWNERS_GROUP && status.st_gid == mGroup));
}

ZOL_Descriptor ZOL_SharedCopy::open(const ZOL_Descriptor& instance) const {
    return ZOL_Descriptor(
        ::openat(instance.get(), mName.data(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW));
}

ZOL_Descriptor ZOL_SharedCopy::openCopy() const {
    ZOL_Descriptor copy = open(openInstance());
    if (!isCopy(statusOf(copy, mDirectory)))
        throw ZOL_FileIOException(mDirectory, EPERM, ZOL_FileIOException::OPEN_FAILED);
    return copy;
}

ZOL_Descriptor ZOL_SharedCopy::lock(const ZOL_Descriptor& copy, int kind) const {
    ZOL_Descriptor file(::openat(copy.get(), LOCK, O_RDWR | O_NOFOLLOW | O_CLOEXEC));
    // The owner can stop a run that holds it.
    const auto isLocked = [&] {
        return (kind & LOCK_NB) != 0 ? ::flock(file.get(), kind) == 0
                                     : ZOL_Descriptor::lock(file.get(), 60, kind);
    };
    if (file.isValid() && !isLocked())
        ZOL_ReplacedFile::throwNotLocked(file, mDirectory + "/" + LOCK, errno);
    return file;
}

// Waits for a run that is making the copy. The result is not valid when there is none to be used.
ZOL_Descriptor ZOL_SharedCopy::join(const ZOL_CString& original) const {
    const ZOL_Descriptor copy = open(openInstance());
    if (!copy.isValid() || !isCopy(statusOf(copy, mDirectory)))
        return ZOL_Descriptor();
    ZOL_Descriptor held = lock(copy, LOCK_SH);
    const bool isUsable =
        held.isValid() && !isGone(held) && (statusOf(copy, mDirectory).st_mode & S_IRGRP) != 0 &&
        isSameProgram(original, copy.path() + "/" + ZOL_System::basename(original, ""));
    if (!isUsable)
        return ZOL_Descriptor();
    // For another day it lends the rights of root.
    require(::futimens(held.get(), nullptr) == 0, mDirectory);
    return held;
}

ZOL_Descriptor ZOL_SharedCopy::hold(const ZOL_CString& installed, const ZOL_CString& program,
                                    const ZOL_CString* entries,
                                    const std::function<void()>& requireRoom) const {
    ZOL_OPERATION(APPLICATION_MIN);
    // A copy that its owner has moved away would make others, also for members of his group.
    if (rightsOf(statusOf(ZOL_Descriptor(::open(installed.data(), O_PATH)), installed)) ==
        FOR_OWNERS_GROUP)
        refuse(mDirectory, EPERM);
    for (;;) {
        ZOL_Descriptor held = join(installed + "/" + program);
        if (held.isValid())
            return held;
        // An old copy gives its room to the new one, as soon as nobody uses it any more.
        discard(0);
        requireRoom();
        make(installed, program, entries);
    }
}

// Both directories may lie among the owner's files. The command that copies inherits them.
void ZOL_SharedCopy::make(const ZOL_CString& installed, const ZOL_CString& program,
                          const ZOL_CString* entries) const {
    const ZOL_Descriptor source(::open(installed.data(), O_PATH | O_DIRECTORY));
    require(source.isValid(), installed);
    ZOL_Descriptor held = begin();
    if (!held.isValid())
        return;
    try {
        const ZOL_Descriptor copy = openCopy();
        fill(copy.path() + "/", source.path() + "/", program, entries);
        // Until now the directory was for root alone.
        require(::fchown(copy.get(), 0, mGroup) == 0 && ::fchmod(copy.get(), FOR_OWNERS_GROUP) == 0,
                mDirectory);
    } catch (...) {
        held = ZOL_Descriptor();
        remove();
        throw;
    }
}

// Runs on other hosts do the same, and killed ones may have left theirs.
ZOL_CString ZOL_SharedCopy::makeNewDirectory(const ZOL_Descriptor& instance) const {
    for (int number = 0;; ++number) {
        const ZOL_CString name = mName + "." + ZOL_System::toCString(number);
        if (::mkdirat(instance.get(), name.data(), FOR_ROOT) == 0)
            return name;
        if (errno != EEXIST)
            refuse(mDirectory, errno);
    }
}

// Makes the directory. It gets its name together with the lock: a copy that is not finished and
// that nobody has locked belongs to a run that was killed. The result is not valid when another run
// was quicker.
ZOL_Descriptor ZOL_SharedCopy::begin() const {
    const ZOL_Descriptor instance = openInstance();
    const ZOL_CString name = makeNewDirectory(instance);
    const ZOL_Descriptor copy(
        ::openat(instance.get(), name.data(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    require(isCopy(statusOf(copy, mDirectory)), mDirectory);
    ZOL_Descriptor held(::openat(copy.get(), LOCK, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    require(held.isValid() && ::flock(held.get(), LOCK_EX) == 0, mDirectory);
    if (::renameat(instance.get(), name.data(), instance.get(), mName.data()) == 0)
        return held;
    const int error = errno;
    ::unlinkat(copy.get(), LOCK, 0);
    ::unlinkat(instance.get(), name.data(), AT_REMOVEDIR);
    if (error != ENOTEMPTY && error != EEXIST)
        refuse(mDirectory, error);
    return ZOL_Descriptor();
}

void ZOL_SharedCopy::fill(const ZOL_CString& copy, const ZOL_CString& installed,
                          const ZOL_CString& program, const ZOL_CString* entries) const {
    add(installed + program, copy + program);
    require(::chmod((copy + program).data(), SET_UID_PROGRAM) == 0, mDirectory);
    for (; !entries->isNull(); ++entries)
        if (ZOL_File::exists(installed + *entries, ZOL_File::TYPE_ANY))
            add(installed + *entries, copy + *entries);
}

// Whoever may change the original must not change the copy.
void ZOL_SharedCopy::add(const ZOL_CString& source, const ZOL_CString& target) const {
    ZOL_File::copy(source, target, true);
    ZOL_walkTree(target, [this](const ZOL_TreeObject& object) {
        constexpr mode_t NOT_FOR_OTHERS = S_IWGRP | S_IWOTH;
        require(::fchownat(object.directory, object.name, 0, mGroup, AT_SYMLINK_NOFOLLOW) == 0 &&
                    (S_ISLNK(object.mode) ||
                     ::fchmodat(object.directory, object.name,
                                object.mode & ACCESSPERMS & ~NOT_FOR_OTHERS, 0) == 0),
                object.path);
    });
}

bool ZOL_SharedCopy::remove() const {
    return discard(LOCK_NB);
}

// Other runs may remove the same copy at the same time.
bool ZOL_SharedCopy::discard(int waiting) const {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_Descriptor copy;
    try {
        const ZOL_Descriptor instance = openInstance();
        copy = open(instance);
        if (!copy.isValid() && errno == ENOENT)
            return true;
        if (copy.isValid() && isCopy(statusOf(copy, mDirectory))) {
            const ZOL_Descriptor held = lock(copy, LOCK_EX | waiting);
            // Whoever finds the rest of it, should this run be killed, takes it for unfinished.
            require(::fchmod(copy.get(), FOR_ROOT) == 0, mDirectory);
            empty(copy);
            require(::unlinkat(instance.get(), mName.data(), AT_REMOVEDIR) == 0, mDirectory);
        } else {
            // Former releases gave the directory to the owner, who may put anything into it.
            const ZOL_UidGuard asOwner = ZOL_UidGuard::effective(mOwner);
            ZOL_System::rmDirHier(instance.path() + "/" + mName);
        }
        return true;
    } catch (const ZOL_Exception&) {
        ZOL_TRACE(APPLICATION_MIN, "Problem removing path " << mDirectory);
        const bool isDone = copy.isValid() && isGone(copy);
        // Whoever has waited in vain needs to know for whom.
        if (!isDone && waiting == 0)
            throw;
        return isDone;
    }
}

void ZOL_SharedCopy::writeFile(const ZOL_CString& name, const ZOL_CString& text) const {
    ZOL_OPERATION(APPLICATION_MIN);
    if (name.first('/') >= 0)
        throw ZOL_IllegalParameterException(name, "file name", SOURCE, __LINE__);
    const ZOL_CString path = mDirectory + "/" + name;
    const ZOL_Descriptor copy = openCopy();
    ::unlinkat(copy.get(), name.data(), 0);
    constexpr int NEW = O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC;
    const ZOL_Descriptor file(::openat(copy.get(), name.data(), NEW, 0600));
    require(file.isValid() && ::fchown(file.get(), mOwner, mGroup) == 0, path);
    std::string_view rest(text.data(), text.length());
    while (!rest.empty()) {
        const ssize_t written = ::write(file.get(), rest.data(), rest.length());
        require(written > 0, path);
        rest.remove_prefix(written);
    }
}

void ZOL_SharedCopy::removeFile(const ZOL_CString& name) const noexcept {
    try {
        ::unlinkat(openCopy().get(), name.data(), 0);
    } catch (const ZOL_Exception&) {
        ZOL_TRACE(APPLICATION_MIN, "Problem removing file " << name);
    }
}
