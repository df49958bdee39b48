// The second step of a relocation: makes the copy reachable under its new names, and lets the tool
// give them to it.
#include <sys/stat.h>

#include <utility>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7partitions.h"
#include "dbcontrol/kv7/zol-kv7relocationfiles.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-file.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

unsigned int numberOf(const ZOL_CString& partition) {
    return ZOL_System::atoUINT64(partition.data(), 10);
}

// The directories must be there, each of them once.
ZOL_List<ZOL_CString> readStoragePaths(ZOL_Serialization& stream, const ZOL_CString& fileName) {
    ZOL_List<ZOL_CString> paths;
    for (int rest = stream.popInt(); rest > 0; --rest) {
        const ZOL_CString line = stream.popPassword().toAscii();
        ZOL_TRACE_VALUE(APPLICATION_MIN, line.data());
        if (line.isNull())
            continue;
        if (!ZOL_File::exists(line, ZOL_File::TYPE_DIRECTORY) || paths.contains(line))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1067, "INVALID_STORAGE_PATH_FILE_ENTRY",
                                                          fileName.data(), line.data()));
        ZOL_TRACE(APPLICATION_MIN, "add storage path directory: " << line);
        paths.append(line);
    }
    return paths;
}

}  // namespace

void ZOL_KV7Ctl::doRelocateDB(ZOL_CString& output) {
    ZOL_OPERATION(APPLICATION_MIN);
    requireNewNames();
    readKv7NodesCfg();
    const ZOL_Kv7Partitions partitions(mPartitionList);
    const ZOL_Kv7RelocationFiles files(mNewDBName, mUser);
    // Before anything changes: the tool would follow every file.
    const auto checked = partitions.forEach([&](const ZOL_CString& partition) {
        files.open(files.ofPartition(numberOf(partition)));
        return true;
    });
    requireNoFailure(checked.failed);
    linkNewNames(files);

    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
        1169, "RELOCATE_DATABASE_PARTITION", partitions.names().data(), mDBName.data()));
    const auto relocate = [&](const ZOL_CString& partition) {
        mPartitionNumber = numberOf(partition);
        return "kv7relocatedb -f " + ZOL_shellWord(files.ofPartition(mPartitionNumber));
    };
    runOnPartitions(partitions, relocate, output);
}

void ZOL_KV7Ctl::linkNewNames(const ZOL_Kv7RelocationFiles& files) {
    const ZOL_CString name = files.ofStoragePaths();
    ZOL_Descriptor descriptor = files.open(name);
    struct stat status;
    ::fstat(descriptor.get(), &status);
    // Whoever has written the file says where links are made: root makes them with his rights.
    const bool isRoot = ZOL_System::geteuid() == 0;
    const ZOL_UidGuard writer =
        ZOL_UidGuard::effective(isRoot ? status.st_uid : ZOL_System::geteuid());
    ZOL_File file;
    file.take(std::move(descriptor), name, "r");
    ZOL_DefaultLog::writeMessage(
        ZOL_NlsWrapper_getMessage(1168, "CREATE_STORAGE_PATH_DIRECTORIES", mDBName.data()));
    const ZOL_CString ret = file.readToEnd();
    ZOL_TRACE_VALUE(APPLICATION_MIN, ret.data());

    ZOL_EncryptedStringSerialization stream(ret);
    const ZOL_CString oldDatabase = stream.popCString();
    const ZOL_CString oldInstance = stream.popCString();
    ZOL_Kv7RelocationFiles::requireNames({oldDatabase, oldInstance}, "old name");
    stream.popCString();  // the new names are known
    stream.popCString();
    const ZOL_CString newDatabasePath = stream.popCString();
    const ZOL_List<ZOL_CString> storagePaths = readStoragePaths(stream, name);

    createSoftLinkForDBPath(newDatabasePath, oldInstance);
    for (long i = 0; i < storagePaths.entries(); ++i)
        createSoftLinkForStoragePath(storagePaths[i], oldDatabase, oldInstance);
}
