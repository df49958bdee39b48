/*
 * Places a copy of the checker and its companion files in a directory below the instance, and
 * removes it when it is no longer needed. copyExecutables finds the instance, tests as the owner
 * whether the place may be used, and only then makes the copy as root, keeping a descriptor to it
 * in mHeldCopy. removeExecutables gives up that descriptor first and removes the directory only if
 * it belongs to this instance and the run is not itself the copy.
 */
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"
#include "library/system/zol-systemextended.h"
#include "library/system/zol-uidguard.h"
#include "run/zol-checkercmdline.h"
#include "run/zol-sharedcopy.h"

namespace {

constexpr char SOURCE[] = "zol-collectorkv7";
constexpr unsigned long RESERVE = 3 * 1024 * 1024;

// A path that does not exist counts as 0, so a language that is not installed does not stop the
// copy.
unsigned long sizeOf(const ZOL_CString& path) {
    if (ZOL_File::exists(path, ZOL_File::TYPE_DIRECTORY))
        return ZOL_SystemExtended::getDirSize(path);
    return ZOL_File::exists(path, ZOL_File::TYPE_FILE) ? ZOL_File::getFileSize(path) : 0;
}

}  // namespace

const ZOL_CString ZOL_CollectorKv7::subPath = "hostreadybin";
// Names relative to the directory of the executable. The same list serves the space check and the
// copy, so a new entry is counted as well.
const ZOL_CString ZOL_CollectorKv7::FILES2COPY[] = {"EN_US", "DE_DE", "ES_ES", "FR_FR",
                                                    "IT_IT", "JA_JP", "KO_KR", "PT_BR",
                                                    "ZH_CN", "ZH_TW", "lumv",  ""};

ZOL_CString ZOL_CollectorKv7::getSharedPath() {
    if (mDbPath.isNull())
        goCollect();
    // goCollect can return without a path, for example when the files are already known.
    // setupWrapper sets mDbPath before it calls back into this method, so the two do not loop.
    if (mDbPath.isNull())
        setupWrapper();
    return mDbPath + "/" + subPath;
}

// Such a run neither makes nor removes a copy.
bool ZOL_CollectorKv7::isRunningAsCopy() const {
    return mExecutable == getParams()->getSharedExecutable();
}

void ZOL_CollectorKv7::checkFreeSpace() {
    ZOL_OPERATION(APPLICATION_MIN);
    const unsigned long free = ZOL_System::getFilesystemFreeSpaceNonPriviledged(mDbPath);
    // The reserve is part of the need: 10 MiB of program and 2 MiB of companions require 15 MiB.
    unsigned long needed = ZOL_File::getFileSize(mExecutable) + RESERVE;
    const ZOL_CString installed = ZOL_System::dirname(mExecutable) + "/";
    for (const ZOL_CString* entry = FILES2COPY; !entry->isNull(); ++entry)
        needed += sizeOf(installed + *entry);
    if (free < needed)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9050, "PREINSTALL_INSUFFICIENT_FREE_SPACE",
                                                      mSharedPath.data(),
                                                      ZOL_System::toCString(needed).data()));
    // The check above keeps this unsigned subtraction from wrapping. The reserve is added back
    // because it is not used up: 20 MiB free and 15 MiB needed leave 8 MiB.
    const unsigned long freeSpaceAfterCopy = free - needed + RESERVE;
    ZOL_TRACE_VALUE(APPLICATION_MIN, freeSpaceAfterCopy);
}

// The owner may have put the tools somewhere himself. Then root makes the copy above them only
// where the owner could do it as well.
void ZOL_CollectorKv7::requireOwnInstance() const {
    // The guard makes the owner the effective user until the method ends. AT_EACCESS below is what
    // makes faccessat test that user; without it the real one would count.
    const ZOL_UidGuard asOwner = ZOL_UidGuard::effective(mUserId);
    const auto mayWrite = [](const ZOL_CString& directory) {
        return ::faccessat(AT_FDCWD, directory.data(), W_OK, AT_EACCESS) == 0;
    };
    // Owning the directory is enough, since an owner can give himself the write permission.
    const bool mayBeHisTools = ZOL_File::getUserid(mTools) == mUserId || mayWrite(mTools);
    // The test of mDbPath is the last one made, so errno gives its reason.
    if (mayBeHisTools && !mayWrite(mDbPath))
        throw ZOL_FileIOException(mDbPath, errno, ZOL_FileIOException::WRITE_FAILED);
}

void ZOL_CollectorKv7::copyExecutables() {
    ZOL_OPERATION(APPLICATION_MIN);
    setupWrapper();
    // A second call while the copy is held changes nothing.
    if (mHeldCopy.isValid() || isRunningAsCopy())
        return;
    // Set before the copy, because checkFreeSpace names it in its message and removeExecutables
    // looks for it.
    mSharedPath = getSharedPath();
    requireOwnInstance();
    // Taken only after the test as the owner has passed, and given back at the end of the method.
    const ZOL_UidGuard root = ZOL_UidGuard::root();
    mHeldCopy = ZOL_SharedCopy(mSharedPath, mUser)
                    .hold(ZOL_System::getInstallDirectory(), ZOL_System::basename(mExecutable, ""),
                          FILES2COPY, [this] { checkFreeSpace(); });
}

void ZOL_CollectorKv7::removeExecutables() {
    ZOL_OPERATION(APPLICATION_MIN);
    mHeldCopy = ZOL_Descriptor();
    // An unpartitioned database whose files are known gives no reason to search for a copy.
    if (mSharedPath.isNull() && (mIsPartitioned || !hasDbFiles()))
        findForgottenCopy();
    // The path may come from another process.
    const bool isOurs = !mDbPath.isNull() && mSharedPath == getSharedPath() && !isRunningAsCopy();
    // The path is cleared only after a successful removal, so a later call can try again.
    if (isOurs && ZOL_SharedCopy(mSharedPath, mUser).remove())
        mSharedPath = "";
}

// A collection that has failed, or a run that was killed, has told nobody about its copy.
void ZOL_CollectorKv7::findForgottenCopy() {
    // The error ends here because cleaning up must also work without an instance. mSharedPath then
    // stays null and nothing is removed.
    try {
        setupWrapper();
        mSharedPath = getSharedPath();
    } catch (const ZOL_Exception&) {
        ZOL_TRACE(APPLICATION_MIN, "Without an instance there is no copy");
    }
}
