// The first step of a relocation: writes down what the paths and names of the copy shall become.
#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7partitions.h"
#include "dbcontrol/kv7/zol-kv7relocationfiles.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

struct Name {
    ZOL_CString old;
    ZOL_CString now;
};

// What a path holds of an old name. A directory of that name counts before one whose name only
// begins so.
struct Renaming {
    Renaming(const ZOL_CString& path, const Name& name) {
        const char* end = path.contains("/" + name.old + "/") ? "/" : "";
        from = "/" + name.old + end;
        to = "/" + name.now + end;
    }

    ZOL_CString from;
    ZOL_CString to;
};

// For the tool a storage path is the real one, in quotes. kv7pd shows that in parentheses behind
// the path when the two differ.
struct StoragePath {
    explicit StoragePath(const ZOL_CString& shown) {
        path = toolsPath = ZOL_CTokenizer(shown)(" ").trim();
        const long begin = shown.first('(') + 1;
        const long end = shown.first(')');
        if (begin > 0 && end > begin)
            toolsPath = "\"" + shown(begin, end - begin).trim() + "\"";
    }

    ZOL_CString path;
    ZOL_CString toolsPath;
};

// The old names of the copy and the new ones, and what they make of its paths.
struct Names {
    ZOL_CString newPath(ZOL_CString path) const {
        for (const Name& name : {database, instance}) {
            const Renaming renaming(path, name);
            path = path.replaceFirst(renaming.from, renaming.to);
        }
        return path;
    }

    // Here the instance is renamed wherever its name occurs.
    StoragePath newPath(StoragePath storage) const {
        const Renaming first(storage.path, database);
        for (ZOL_CString* path : {&storage.path, &storage.toolsPath})
            *path = path->replaceFirst(first.from, first.to);
        const Renaming all(storage.path, instance);
        for (ZOL_CString* path : {&storage.path, &storage.toolsPath})
            *path = path->replaceAll(all.from, all.to);
        return storage;
    }

    Name database;
    Name instance;
};

// The configuration of the tool for one partition.
class ToolFile {
public:
    ToolFile(ZOL_Descriptor created, const ZOL_CString& name) {
        mFile.take(std::move(created), name, "w");
    }

    void write(const char* key, const ZOL_CString& value) {
        const ZOL_CString line = key + value + "\n";
        ZOL_TRACE_VALUE(APPLICATION_MIN, line.data());
        mFile.write(line);
    }
    void write(const char* key, const ZOL_CString& old, const ZOL_CString& now) {
        write(key, old + "," + now);
    }
    void close() { mFile.close(); }

private:
    ZOL_File mFile;
};

}  // namespace

void ZOL_KV7Ctl::setNewNames(const ZOL_CString& database, const ZOL_CString& instance) {
    ZOL_Kv7RelocationFiles::requireNames({database, instance}, "new name");
    mNewDBName = database;
    mNewInstanceName = instance;
}

void ZOL_KV7Ctl::requireNewNames() const {
    if (mNewDBName.isNull())
        throw ZOL_IllegalStateException(L"the copy has got no new names", SOURCE, __LINE__);
}

void ZOL_KV7Ctl::doCreateRelocateCfgFile(bool isWorkAroundQFIX) {
    ZOL_OPERATION(APPLICATION_MIN);
    requireNewNames();
    readKv7NodesCfg();
    requireDefaultDBPath();

    const ZOL_Kv7RelocationFiles files(mNewDBName, mUser);
    ZOL_File storageFile;
    storageFile.take(files.create(files.ofStoragePaths()), files.ofStoragePaths(), "w");
    ZOL_List<ZOL_CString> newStoragePaths;
    const auto outcome = ZOL_Kv7Partitions(mPartitionList).forEach([&](const ZOL_CString& number) {
        dbSetClientNode(ZOL_System::atoUINT64(number.data(), 10));
        ZOL_DefaultLog::writeInfo(
            ZOL_NlsWrapper_getMessage(1166, "SWITCH_OFF_LOG_ARCHIVING", mDBName.data()));
        dbSwitchOffLogArchive();
        dbGetLogPath();
        // Whatever was collected before may count other containers.
        mPartition2Containers.removeAll(mPartitionNumber);
        mPartition2StoragePaths.removeAll(mPartitionNumber);
        getDBPathAndTablespacesLocal(true, isWorkAroundQFIX);
        ZOL_DefaultLog::writeInfo(
            ZOL_NlsWrapper_getMessage(1167, "CREATE_RELOCATE_CFG_FILE", mDBName.data()));
        createRelocateCfgFile(&newStoragePaths);
        return true;
    });
    requireNoFailure(outcome.failed);

    ZOL_EncryptedStringSerialization stream;
    for (const ZOL_CString& name :
         {mDBName, mInstanceName, mNewDBName, mNewInstanceName, mNewDBPath})
        stream.pushString(name);
    stream.pushInt(newStoragePaths.entries());
    for (long i = 0; i < newStoragePaths.entries(); ++i)
        stream.pushPassword(ZOL_WString(newStoragePaths[i], ZOL_WString::ascii));
    ZOL_TRACE(APPLICATION_MIN, stream.getData());
    storageFile.write(stream.getData());
    storageFile.close();
}

void ZOL_KV7Ctl::createRelocateCfgFile(ZOL_List<ZOL_CString>* newStoragePaths) {
    ZOL_OPERATION(APPLICATION_MIN);
    requireNewNames();
    const ZOL_Kv7RelocationFiles files(mNewDBName, mUser);
    const ZOL_CString fileName = files.ofPartition(mPartitionNumber);
    ToolFile file(files.create(fileName), fileName);
    const Names names = {{mDBName, mNewDBName}, {mInstanceName, mNewInstanceName}};
    mNewDBPath = names.newPath(mDefaultDBPath);

    file.write("DB_NAME=", mDBName, mNewDBName);
    file.write("DB_PATH=", mDefaultDBPath, mNewDBPath);
    file.write("INSTANCE=", mInstanceName, mNewInstanceName);
    file.write("NODENUM=", ZOL_System::toCString(mPartitionNumber));
    const ZOL_CString logPath = peekLogPath();
    if (logPath.isNull())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1063, "LOG_PATH_FOR_PARTITION_NOT_DETECTED",
                                                      static_cast<int>(mPartitionNumber)));
    file.write("LOG_DIR=", logPath, names.newPath(logPath));

    auto storage = mPartition2StoragePaths.getUnsafeMapIterator();
    storage.reset(mPartitionNumber, true);
    while (mIsAutoStorageDb && storage()) {
        const StoragePath old(storage.value());
        const StoragePath now = names.newPath(old);
        file.write("STORAGE_PATH=", old.toolsPath, now.toolsPath);
        if (newStoragePaths->contains(now.path))
            continue;
        ZOL_TRACE(APPLICATION_MIN, "storagePathNewConstant.data()=" << now.path);
        newStoragePaths->append(now.path);
    }
    auto container = mPartition2Containers.getUnsafeMapIterator();
    container.reset(mPartitionNumber, true);
    while (container())
        file.write("CONT_PATH=", container.value(), names.newPath(container.value()));
    file.close();
}
