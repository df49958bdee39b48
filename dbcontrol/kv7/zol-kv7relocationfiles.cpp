#include "dbcontrol/kv7/zol-kv7relocationfiles.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-file.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-trustedfile.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-kv7relocationfiles";

// Ends the name of a note beside the file.
constexpr char DONE[] = "_done";

// Brought to another host, a file may have kept whole seconds only: then the rest does not count.
ZOL_CString timeOf(const ZOL_CString& name) {
    struct stat file = {};
    ::lstat(name.data(), &file);
    const ZOL_CString second = ZOL_System::toCString(file.st_mtim.tv_sec) + ".";
    return file.st_mtim.tv_nsec == 0 ? second
                                     : second + ZOL_System::toCString(file.st_mtim.tv_nsec, 9);
}

}  // namespace

ZOL_Kv7RelocationFiles::ZOL_Kv7RelocationFiles(const ZOL_CString& newDatabase,
                                               const ZOL_CString& owner)
    : mNewDatabase(newDatabase),
      mOwner(ZOL_System::getUserID(owner)),
      mTimeOfCopy(timeOf(ofStoragePaths())) {}

ZOL_CString ZOL_Kv7RelocationFiles::ofPartition(unsigned int partition) const {
    return ZOL_KV7Ctl::RELOCATECFGFILE + ("_NODE" + ZOL_System::toCString(partition, 4)) + "_" +
           mNewDatabase;
}

ZOL_CString ZOL_Kv7RelocationFiles::ofStoragePaths() const {
    return ZOL_KV7Ctl::RELOCATECFGFILE + ("_" + mNewDatabase) + "_storagePath";
}

ZOL_Descriptor ZOL_Kv7RelocationFiles::create(const ZOL_CString& name) const {
    // The note about the former file. In /tmp that of another user stays, and counts for nothing.
    ::unlink((name + DONE).data());
    if (::unlink(name.data()) != 0 && errno != ENOENT)
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    ZOL_Descriptor file = ZOL_openOutput(name, O_CREAT | O_EXCL, 0644);
    // Whatever mask this process has.
    if (!file.isValid() || ::fchmod(file.get(), 0644) != 0)
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    return file;
}

ZOL_Descriptor ZOL_Kv7RelocationFiles::open(const ZOL_CString& name) const {
    ZOL_Descriptor file = ZOL_openInput(name);
    if (!ZOL_isTrusted(file, {{ZOL_System::geteuid(), mOwner}}))
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    return file;
}

// A link is made at once and as a whole, and follows nothing that has its name already.
ZOL_CString ZOL_Kv7RelocationFiles::commandToSetDone(const ZOL_CString& name) const {
    return "ln -sfT " + mTimeOfCopy + " " + ZOL_shellWord(name + DONE);
}

// It belongs to the owner here too, who may begin anew.
bool ZOL_Kv7RelocationFiles::setDone(const ZOL_CString& name) const {
    const bool isRoot = ZOL_System::geteuid() == 0;
    const ZOL_UidGuard owner = ZOL_UidGuard::effective(isRoot ? mOwner : ZOL_System::geteuid());
    ::unlink((name + DONE).data());
    return ::symlink(mTimeOfCopy.data(), (name + DONE).data()) == 0;
}

bool ZOL_Kv7RelocationFiles::isDone(const ZOL_CString& name) const {
    struct stat note;
    return ::lstat((name + DONE).data(), &note) == 0 &&
           (note.st_uid == mOwner || note.st_uid == ZOL_System::geteuid()) &&
           ZOL_File::symLink(name + DONE).index(mTimeOfCopy) == 0;
}

void ZOL_Kv7RelocationFiles::requireNames(std::initializer_list<ZOL_CString> names,
                                          const char* kind) {
    for (const ZOL_CString& name : names)
        if (name.isNull() || name.contains("/"))
            throw ZOL_IllegalParameterException(name, kind, SOURCE, __LINE__);
}
