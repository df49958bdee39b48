/*
 * Builds the names of the relocation files and opens them for writing or reading. Both steps find
 * the same file because its name depends only on a fixed prefix, the new database and, for a
 * configuration, the partition. Creating replaces whatever has the name, and reading accepts only
 * files that pass the ownership check.
 */
#include "dbcontrol/kv7/zol-kv7relocationfiles.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-directory.h"
#include "library/system/zol-system.h"
#include "library/system/zol-trustedfile.h"

namespace {

constexpr char SOURCE[] = "zol-kv7relocationfiles";

}  // namespace

ZOL_Kv7RelocationFiles::ZOL_Kv7RelocationFiles(const ZOL_CString& newDatabase,
                                               const ZOL_CString& owner)
    : mNewDatabase(newDatabase), mOwner(ZOL_System::getUserID(owner)) {}

ZOL_CString ZOL_Kv7RelocationFiles::ofPartition(unsigned int partition) const {
    return ZOL_KV7Ctl::RELOCATECFGFILE + ("_NODE" + ZOL_System::toCString(partition, 4)) + "_" +
           mNewDatabase;
}

ZOL_CString ZOL_Kv7RelocationFiles::ofStoragePaths() const {
    return ZOL_KV7Ctl::RELOCATECFGFILE + ("_" + mNewDatabase) + "_storagePath";
}

// Unlinking removes a symbolic link itself, not its target, and a name that does not exist is
// fine.
ZOL_Descriptor ZOL_Kv7RelocationFiles::create(const ZOL_CString& name) const {
    if (::unlink(name.data()) != 0 && errno != ENOENT)
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    // O_EXCL makes this fail if something has taken the name again since the unlink.
    ZOL_Descriptor file = ZOL_openOutput(name, O_CREAT | O_EXCL, 0644);
    // Whatever mask this process has.
    if (!file.isValid() || ::fchmod(file.get(), 0644) != 0)
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    return file;
}

ZOL_Descriptor ZOL_Kv7RelocationFiles::open(const ZOL_CString& name) const {
    ZOL_Descriptor file = ZOL_openInput(name);
    // Checks the open descriptor rather than the name, so what is checked is what the caller
    // reads.
    if (!ZOL_isTrusted(file, {{ZOL_System::geteuid(), mOwner}}))
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    return file;
}

// An empty name or one like "a/b" raises. The constructor does not check this itself.
void ZOL_Kv7RelocationFiles::requireNames(std::initializer_list<ZOL_CString> names,
                                          const char* kind) {
    for (const ZOL_CString& name : names)
        if (name.isNull() || name.contains("/"))
            throw ZOL_IllegalParameterException(name, kind, SOURCE, __LINE__);
}
