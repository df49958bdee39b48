/*
 * Leads from the files of a database to their mount points and volume groups, and on to whatever
 * else lies on the same disks. The file lists must be loaded before; what an earlier attempt has
 * found is cleared, and one host is handled here while several go to collectHosts(). For one host
 * the steps build on each other through the maps of mSession, and the data count as collected only
 * after the last step, so an attempt that throws is repeated from the start.
 */
#include "collectors/zol-collectoros-fields.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

}  // namespace

void ZOL_CollectorOs::collectData() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!mIsFileListLoaded)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    if (mIsDataCollected)
        return;
    const long hosts = mhsHost2FileList[DATA_FILE].entries();
    const long hostsOfLogs = mhsHost2FileList[REDOLOG_FILE].entries();
    if (hosts == 0 || hostsOfLogs == 0) {
        ZOL_TRACE(APPLICATION_MIN, "Either no data files or no log files available");
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    }
    if (hosts != hostsOfLogs) {
        ZOL_TRACE(APPLICATION_MIN, "Number of hosts for data and log files do not match");
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    }
    // What an earlier attempt has found, also in another run, may have changed since.
    const auto forget = [](auto use, auto& field) {
        // The use is part of the argument's type, so for a KEPT field no assignment is even
        // compiled.
        if constexpr (use != KEPT)
            field = std::decay_t<decltype(field)>();
    };
    visitFields(forget, *this);
    if (hosts == 1)
        collectLocalHost();
    else
        collectHosts();
}

void ZOL_CollectorOs::collectLocalHost() {
    const ZOL_UidGuard root = ZOL_UidGuard::root();
    // Drops what the host has answered in an earlier attempt, together with the file systems and
    // volume groups below.
    mSession.mAnswers = nullptr;
    for (FILE_TYPE type : {DATA_FILE, REDOLOG_FILE, CONTROL_FILE}) {
        mSession.mhsMountPoint2OsFs[type].clear();
        mSession.mhsVgName2OsVg[type].clear();
    }
    // The later steps look for the files under LOCALHOST, so this comes first.
    moveFilesToLocalhost();
    resolve(mhsControlFile2MountPoint, CONTROL_FILE);
    addFiles(DATA_FILE);
    addFiles(REDOLOG_FILE);
    const FurtherFiles further = addMountsBelow();
    collectVgLists(DATA_FILE);
    collectVgLists(REDOLOG_FILE);
    if (!mSession.mhsMountPoint2OsFs[CONTROL_FILE].isEmpty())
        collectVgLists(CONTROL_FILE);
    collectVgLists(OTHER_FILE);
    // Compares the disks with the volume groups and file systems gathered above and therefore
    // needs all of them.
    findForeignContents();
    // After a failure the next attempt must not look for them: they may be gone by then.
    for (const auto& [type, file, mountPoint] : further)
        mhsHost2FileList[type](LOCALHOST, ZOL_MapCreationType::MUST_EXIST).insert(file, mountPoint);
    mIsDataCollected = true;
}

// An empty place marks an entry whose name is a message, such as why a LUN could not be read or
// that a volume is not active.
bool ZOL_CollectorOs::hasUnreadableContents() const {
    ZOL_UnsafeMapIterator<ZOL_CString, Names> host(mhsBadFS2VgName);
    while (host()) {
        ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> found(host.peek());
        while (found())
            if (found.peek().isNull())
                return true;
    }
    return false;
}

void ZOL_CollectorOs::moveFilesToLocalhost() {
    ZOL_UnsafeMapIterator<ZOL_CString, Names> host(mhsHost2FileList[DATA_FILE]);
    // Steps onto the first host, which is the only one: collectData() has counted the entries.
    host();
    const ZOL_CString name = host.key();
    if (name == LOCALHOST)
        return;
    copyFileList(this, this, name, DATA_FILE);
    copyFileList(this, this, name, REDOLOG_FILE);
}
