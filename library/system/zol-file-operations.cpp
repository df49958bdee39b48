/*
 * Removes, renames, links, copies and locks files, and turns failures of the system calls into
 * exceptions that carry errno. The bool results are true whenever a method returns. copy leaves
 * the work to the cp command, while copyFile moves the bytes itself. lockFile and unlockFile form
 * a pair: the descriptor returned by the first holds the lock and goes to the second.
 */
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-file-operations";

// Locks or unlocks the whole file.
void setLock(int descriptor, short type) {
    // Start and length stay 0, which covers the file to its end however far it grows. F_SETLKW
    // waits while another process holds a conflicting lock.
    struct flock lock = {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    if (::fcntl(descriptor, F_SETLKW, &lock) != 0)
        throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
}

}  // namespace

void ZOL_File::removeFile(const ZOL_CString& path) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    // std::remove also deletes an empty directory, and of a link it deletes the link, not its
    // target.
    if (std::remove(path.data()) != 0)
        throw ZOL_FileIOException(path, errno, ZOL_FileIOException::WRITE_FAILED);
}

bool ZOL_File::renameFile(const ZOL_CString& oldName, const ZOL_CString& newName) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    if (std::rename(oldName.data(), newName.data()) != 0)
        throw ZOL_FileIOException(oldName + ", " + newName, errno,
                                  ZOL_FileIOException::RENAME_FAILED);
    return true;
}

bool ZOL_File::createSymlink(const ZOL_CString& target, const ZOL_CString& link) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_CString name = link.trim();
    // symlink cannot create a name that ends in a slash, so "/tmp/l/" becomes "/tmp/l".
    if (!name.isNull() && name[name.length() - 1] == '/')
        name.remove(name.length() - 1);
    if (::symlink(target.data(), name.data()) != 0)
        throw ZOL_FileIOException(target + ", " + link, errno, ZOL_FileIOException::WRITE_FAILED);
    return true;
}

void ZOL_File::copy(const ZOL_CString& source, const ZOL_CString& target, bool recursive) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    // cp puts the source into a target directory that exists. Otherwise the target is a new name,
    // and the directory above it must exist.
    const bool hasPlace = exists(target, TYPE_DIRECTORY) ||
                          exists(ZOL_System::dirname(fullPathname(target)), TYPE_DIRECTORY);
    if (!exists(source, TYPE_ANY) || !hasPlace)
        throw ZOL_Exception(SOURCE, __LINE__);
    // -H follows a link that is given as the source itself, but not those found inside a tree. -p
    // keeps mode, owner and times.
    const ZOL_CString command = ZOL_CString(recursive ? "cp -r -H -p " : "cp -H -p ") +
                                ZOL_shellPath(source) + " " + ZOL_shellPath(target);
    const int returnCode = ZOL_System::system(command);
    if (returnCode != 0)
        throw ZOL_CmdlineException(command, returnCode, "", SOURCE, __LINE__);
}

bool ZOL_File::copyFile(const ZOL_CString& source, const ZOL_CString& target) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_File from(source, "rb+");
    // Opening the target would empty the source.
    if (ZOL_isSameFile(source, target))
        throw ZOL_FileIOException(target, EEXIST, ZOL_FileIOException::OPEN_FAILED);
    ZOL_File to(target, "wb+");
    unsigned long copied = 0;
    char buffer[32768];
    while (!from.eof())
        copied += to.write(buffer, from.read(buffer, sizeof buffer));
    to.close();
    ZOL_TRACE(APPLICATION_MAX, "copied " << copied << " bytes");
    return true;
}

int ZOL_File::lockFile(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, path);
    // A write lock needs a descriptor open for writing. Without O_TRUNC, existing content stays.
    ZOL_Descriptor file(::open(path.data(), O_WRONLY | O_CREAT | O_CLOEXEC, 0660));
    if (!file.isValid())
        throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
    setLock(file.get(), F_WRLCK);
    // The caller now owns the descriptor. Such a lock belongs to the process and ends as soon as
    // the process closes any descriptor of the file.
    return file.release();
}

// Takes over the descriptor and closes it even if unlocking fails, so the caller must not use the
// number again.
void ZOL_File::unlockFile(int descriptor) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_Descriptor file(descriptor);
    setLock(file.get(), F_UNLCK);
}
