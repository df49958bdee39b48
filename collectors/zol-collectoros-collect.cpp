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
    const auto copyFindings = [](auto use, auto& target, const auto& source) {
        if constexpr (use & FINDING)
            target = source;
    };
    ZOL_CollectorOs before;
    visitFields(copyFindings, before, *this);
    try {
        if (hosts == 1)
            collectLocalHost();
        else
            collectHosts();
    } catch (...) {
        visitFields(copyFindings, *this, before);
        throw;
    }
}

void ZOL_CollectorOs::collectLocalHost() {
    const ZOL_UidGuard root = ZOL_UidGuard::root();
    // An earlier attempt may have failed half-way, also in another run.
    mSession.mAnswers = nullptr;
    for (FILE_TYPE type : {DATA_FILE, REDOLOG_FILE}) {
        mSession.mhsMountPoint2OsFs[type].clear();
        mSession.mhsVgName2OsVg[type].clear();
        mhsMountPoint2Fs[type].clear();
        mhsVgName2Vg[type].clear();
        mhsMountPoint2FileList[type].clear();
    }
    if (mIsNFSInstance)
        switchToNFS();
    moveFilesToLocalhost();
    renewControlFiles();
    addFiles(DATA_FILE);
    addFiles(REDOLOG_FILE);
    addMountsBelow();
    collectVgLists(DATA_FILE);
    collectVgLists(REDOLOG_FILE);
    if (!mSession.mhsMountPoint2OsFs[CONTROL_FILE].isEmpty())
        collectVgLists(CONTROL_FILE);
    findForeignContents();
    collectVgLists(OTHER_FILE);
    mIsDataCollected = true;
}

void ZOL_CollectorOs::moveFilesToLocalhost() {
    ZOL_UnsafeMapIterator<ZOL_CString, Names> host(mhsHost2FileList[DATA_FILE]);
    host();
    const ZOL_CString name = host.key();
    if (name == LOCALHOST)
        return;
    copyFileList(this, this, name, DATA_FILE);
    copyFileList(this, this, name, REDOLOG_FILE);
}

// The adapter's objects of control files that an earlier run has resolved are gone with that run.
// Without them the file systems of these files would count as foreign ones.
void ZOL_CollectorOs::renewControlFiles() {
    if (!mSession.mhsMountPoint2OsFs[CONTROL_FILE].isEmpty() || mhsMountPoint2ControlFs.isEmpty())
        return;
    ZOL_List<ZOL_CString> names;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> file(mhsControlFile2MountPoint);
    while (file())
        names.append(file.key());
    auto files = names.getUnsafeCollectionIterator();
    addFiles(files, CONTROL_FILE);
}
