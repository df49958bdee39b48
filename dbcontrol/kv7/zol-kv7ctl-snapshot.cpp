// Takes snapshots of the database monitor and keeps what they tell.
#include <climits>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7library.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

// Every source of the class defines its own SOURCE; the name is the same in each, so __LINE__
// alone does not tell which of them is meant.
constexpr char SOURCE[] = "zol-kv7ctl";

constexpr int VERSION = 9000000;
constexpr unsigned int MONITOR_VERSION = 8;
constexpr int CURRENT_PARTITION = -1;
constexpr unsigned int OF_DATABASE = 128;
constexpr unsigned int DATABASE_SNAPSHOT = 65538;
constexpr unsigned int TABLESPACE_SNAPSHOT = 65549;
constexpr unsigned long COLLECTED_DATA_SIZE = 240;

constexpr int BUFFER_TOO_SMALL = 1606;
constexpr int NO_DATA = 1611;
// Growth of the buffer from one attempt to the next: an estimate of 300000 leads to attempts with
// 300000, 402400, 504800 bytes and so on.
constexpr unsigned long BUFFER_STEP = 102400;

// The message is the same for every way in which a snapshot can fail; the reason, where the
// library gave one, is in the log by then.
[[noreturn]] void throwNoSnapshot() {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6819, "HVT6819E"));
}

}  // namespace

// Both snapshots append to the two lists cleared here, so that these hold the last collection
// only. The container list, the invalid tablespaces and the flag for abnormal ones are left as
// they are and go on growing. When the first snapshot raises, the second is not taken.
void ZOL_KV7Ctl::getSnapshots(bool isCloning, bool isWorkAroundQFIX) {
    mTablespaces.clear();
    mStoragePaths.clear();
    getSnapshot(DATABASE_SNAPSHOT, isCloning, isWorkAroundQFIX);
    getSnapshot(TABLESPACE_SNAPSHOT, isCloning, isWorkAroundQFIX);
}

// Opens a request, asks how much room the answer needs, then tries with growing buffers until one
// is large enough. The first answer that fits goes to addSnapshot; every other way out raises.
void ZOL_KV7Ctl::getSnapshot(unsigned int type, bool isCloning, bool isWorkAroundQFIX) {
    ZOL_OPERATION(APPLICATION_MIN);
    mSqlca = {};
    kv7SnapshotRequest added = {nullptr, type, 0, OF_DATABASE, mDBName.data()};
    p_kv7AddSnapshotRequest(VERSION, &added, &mSqlca);
    const ZOL_Kv7Memory<void> request(added.request);
    SqlInfoPrint("open kv7 snapshot request", __LINE__);

    unsigned int estimate = 0;
    kv7SnapshotSize wanted = {request.get(), &estimate, MONITOR_VERSION, CURRENT_PARTITION, 0};
    const int failed = p_kv7GetSnapshotSize(VERSION, &wanted, &mSqlca);
    // SqlInfoPrint stands first so that it logs even when the return code alone would decide. A
    // warning gets through. An estimate of 0 is refused, as the loop would start with an empty
    // buffer.
    if (!SqlInfoPrint("get kv7 snapshot size", __LINE__) || failed || estimate == 0)
        throwNoSnapshot();

    char collected[COLLECTED_DATA_SIZE] = {};
    unsigned int format = 0;
    // The estimate may be too small, and the database grows meanwhile.
    for (unsigned long size = estimate; size <= INT_MAX; size += BUFFER_STEP) {
        const auto buffer = ZOL_allocateKv7Memory<char>(size);
        // The size is passed as an int, which is why the loop ends at INT_MAX.
        kv7Snapshot taken = {request.get(),
                             collected,
                             buffer.get(),
                             MONITOR_VERSION,
                             static_cast<int>(size),
                             0,
                             CURRENT_PARTITION,
                             &format,
                             0};
        p_kv7GetSnapshot(VERSION, &taken, &mSqlca);
        // Tested before anything else: the code is positive, and without this branch it would pass
        // as a warning and a cut-off answer would be evaluated.
        if (mSqlca.sqlcode == BUFFER_TOO_SMALL)
            continue;
        if (mSqlca.sqlcode < 0)
            SqlInfoPrint("get kv7 snapshot", __LINE__);
        // NO_DATA is positive too and has to be named beside the test for errors. Any other
        // warning is accepted, and its data is used.
        if (mSqlca.sqlcode < 0 || mSqlca.sqlcode == NO_DATA)
            throwNoSnapshot();
        // The buffer belongs to this round of the loop, so the snapshot is evaluated before the
        // method returns.
        addSnapshot(ZOL_Kv7Snapshot(buffer.get(), size), isCloning, isWorkAroundQFIX);
        return;
    }
    // Reached when no size up to INT_MAX was enough, or the estimate was already above it.
    throwNoSnapshot();
}

// A clone gets its automatic storage under new paths: there the storage paths count, which kv7pd
// tells unless isWorkAroundQFIX takes them from the snapshot, and no containers below them.
void ZOL_KV7Ctl::addSnapshot(const ZOL_Kv7Snapshot& snapshot, bool isCloning,
                             bool isWorkAroundQFIX) {
    // A snapshot without a path leaves mDBPathLong alone, so the value that the other one brought
    // is kept.
    if (snapshot.databasePath) {
        mDBPathLong = *snapshot.databasePath;
        ZOL_TRACE_VALUE(APPLICATION_MIN, mDBPathLong.data());
    }
    if (isCloning)
        for (const ZOL_CString& path : snapshot.storagePaths) {
            ZOL_TRACE(APPLICATION_MAX, (isWorkAroundQFIX ? "mTbspContList" : "Ignoring")
                                           << " (AutoStorage) <" << path << ">");
            if (!isWorkAroundQFIX)
                continue;
            mTbspContList.append(path);
            mPartition2StoragePaths.insert(mPartitionNumber, path);
        }
    for (const ZOL_Kv7Tablespace& tablespace : snapshot.tablespaces)
        addTablespace(tablespace, isCloning);
    // Appended, not assigned, because this runs once for each of the two snapshots of a
    // collection.
    mTablespaces.insert(mTablespaces.end(), snapshot.tablespaces.begin(),
                        snapshot.tablespaces.end());
    mStoragePaths.insert(mStoragePaths.end(), snapshot.storagePaths.begin(),
                         snapshot.storagePaths.end());
}

void ZOL_KV7Ctl::addTablespace(const ZOL_Kv7Tablespace& tablespace, bool isCloning) {
    const bool isAutomatic = tablespace.automaticStorage != 0;
    // One tablespace with automatic storage is enough to mark the database, and later ones without
    // it do not take the mark away.
    mIsAutoStorageDb |= isAutomatic;
    ZOL_TRACE(APPLICATION_MAX, "AutoStorage " << (isAutomatic ? "enabled" : "disabled"));
    for (const ZOL_CString& container : tablespace.containers) {
        if (isAutomatic && isCloning)
            break;
        // Many containers lie below one storage path, each two levels down.
        const ZOL_CString path =
            isAutomatic ? ZOL_System::dirname(ZOL_System::dirname(container)) : container;
        // The containers /db/sp1/a/c0 and /db/sp1/b/c1 both become /db/sp1: the first adds it, the
        // second ends here. Containers outside automatic storage are added without this look at
        // the list.
        if (isAutomatic && mTbspContList.contains(path))
            continue;
        mTbspContList.append(path);
        mPartition2Containers.insert(mPartitionNumber, path);
        ZOL_TRACE(APPLICATION_MAX, "mTbspContList<" << path << ">");
    }

    // Only noted and logged here, so that each abnormal tablespace gets its message;
    // requireNormalTablespaces raises after the collection.
    if (tablespace.isAbnormal()) {
        mAbnormalTbspState = true;
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(
            6827, "HVT6827E", tablespace.name.data(), tablespace.stateName()));
    }
    // Independent of the check above. An invalid tablespace is listed for the caller and does not
    // make the operation fail.
    if (tablespace.isInvalid()) {
        mInvalidTablespaces.insert(tablespace.name);
        ZOL_TRACE(APPLICATION_MIN, "added invalid tablespace: " << tablespace.name);
    }
}
