/*
 * Collects the partitions, hosts, data files and log paths of a KV7 database. goCollect is the
 * gate: it returns if the facts are there, hands the work to a run under the database user, or
 * collects in this process once that user is the real one. The collecting methods fill the maps
 * inherited from the application collector through one ZOL_KV7Ctl, which setupWrapper builds and
 * which must exist before anything is asked of it.
 */
#include "collectors/zol-collectorkv7.h"
#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"
#include "library/system/zol-systemextended.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-collectorkv7";

// The tools directory is the one where kv7level lies in the owner's path. Whatever goes wrong in
// the search is reported as a missing instance path, with the cause in the text.
ZOL_CString findToolsOf(const ZOL_CString& owner) {
    try {
        return ZOL_System::dirname(ZOL_SystemExtended::findExecutableInPath("kv7level", owner));
    } catch (const ZOL_Exception& e) {
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6571, "NO_INSTANCE_PATH", e.getMessage().toAscii().data()));
    }
}

bool holdsOneOf(const ZOL_CString& directory, ZOL_CollectorKv7::NameIterator paths) {
    // The slash on both sides makes whole path components count: "/db/data" holds "/db/data/f" and
    // itself, but not "/db/data1/f".
    while (paths())
        if ((paths.peek() + "/").index(directory + "/") == 0)
            return true;
    return false;
}

}  // namespace

void ZOL_CollectorKv7::findDatabase() {
    ZOL_OPERATION(APPLICATION_MIN);
    // A flag of its own records that the question was asked, so even a null instance is not looked
    // up again. A null mSid, in contrast, is asked for on each call, and one already set is kept.
    if (!mInstanceKnown) {
        mInstance = ZOL_KV7Ctl::getDefaultInstance(mUser);
        mInstanceKnown = true;
    }
    if (!mSid.isNull())
        return;
    try {
        mSid = ZOL_KV7Ctl::getSingleDatabaseOfInstance(mUser);
    } catch (const ZOL_MultipleDbsInInstanceException&) {
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6570, "SEVERAL_DBS_IN_INSTANCE", mInstance.data()));
    }
}

void ZOL_CollectorKv7::goCollect() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Files of one partition are enough to count as collected. On this way out no wrapper is
    // built, so callers that need one call setupWrapper themselves.
    if (mActiveDb && hasDbFiles() && hasLogFiles())
        return;
    const int function = getParams()->getFunctionCode();
    if (!mRecursive && function != ZOL_CheckerCmdline::COLLECT_PARTITION_DATA)
        // Also for the owner himself: this run still needs the rights that his run gives up.
        return collectDbInfoAsDbUser();
    // From here on the owner's client library may be loaded, so the real user must be the owner.
    if (mUserId != ZOL_System::getuid())
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    if (!isActiveDb())
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(9080, "PREINSTALL_DATABASE_NOT_ACTIVATED", mSid.data()));
    // A run for partition data collects just its own files. Otherwise a missing host means the
    // whole instance, and a named one the partitions there.
    if (function == ZOL_CheckerCmdline::COLLECT_PARTITION_DATA)
        collectDbInfoForLocalPartition();
    else if (getParams()->getHost().isNull())
        collectDbInfoFromKv7();
    else
        collectPartitionsHere();
}

// The client library comes later: it is the owner's, and must not run with the rights of root.
void ZOL_CollectorKv7::setupWrapper() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mKv7Ctl.isValid())
        return;
    mTools = findToolsOf(mUser);
    // The parent of the tools directory: tools in "/x/kv7/bin" give "/x/kv7". It must be set
    // before getSharedPath below, which would otherwise start a collection to find it.
    mDbPath = ZOL_System::dirname(mTools);
    getParams()->setSharedPath(getSharedPath());
    // Assigned last, so that a failure above leaves mKv7Ctl empty and the next call tries again.
    mKv7Ctl = new ZOL_KV7Ctl(mTools, mUser, mSid);
}

void ZOL_CollectorKv7::findPartitions() {
    setupWrapper();
    mKv7Ctl->readKv7NodesCfg();
    mIsPartitioned = mKv7Ctl->isMultiPartition();
    mIsTessel = mKv7Ctl->isTessel();
}

void ZOL_CollectorKv7::collectDbInfoFromKv7() {
    ZOL_OPERATION(APPLICATION_MIN);
    findPartitions();
    if (mIsPartitioned) {
        collectPartitions();
    } else {
        addPartition(ONLY_PARTITION, "localhost");
        collectDbInfoForLocalPartition();
    }
    findVersion();
}

// Asked here it costs no login. Whoever needs it and finds none asks again, and learns why.
void ZOL_CollectorKv7::findVersion() {
    // A failure is only traced, so the partitions and files collected before it are kept.
    try {
        getDbVersion();
    } catch (const ZOL_Exception& e) {
        ZOL_TRACE(APPLICATION_MIN, e.getMessage().toAscii());
    }
}

// Keeps both directions in step. With partitions 0 and 1 on host A and 2 on host B, A leads to the
// list 0, 1 and B to 2; the list is created with the first partition of a host.
void ZOL_CollectorKv7::addPartition(const ZOL_CString& partition, const ZOL_CString& host) {
    mhsPartition2Host.insert(partition, host);
    mhsHost2Partitions(host, ZOL_MapCreationType::CREATE).append(partition);
}

void ZOL_CollectorKv7::collectPartitions() {
    auto partition = mKv7Ctl->peekPartitions2Host();
    while (partition())
        addPartition(partition.key(), partition.peek());
    // Where it cannot be loaded here, no partition can do it.
    mKv7Ctl->InitializeLib();
    collectFromHosts(mhsHost2Partitions);
}

void ZOL_CollectorKv7::collectDbInfoForLocalPartition() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Needed because a run for partition data comes here straight from goCollect, without
    // findPartitions.
    setupWrapper();
    mKv7Ctl->InitializeLib();
    mKv7Ctl->getTablespacesLocal();
    NameIterator tablespace = mKv7Ctl->getInvalidTablespacesIterator();
    while (tablespace())
        mInvalidTablespaces.append(tablespace.peek());

    // Holds the containers first, then the storage paths that hold none of the entries so far.
    // With container "/data/c1", the path "/data" is left out and "/spare" is added.
    ZOL_List<ZOL_CString> dbFiles;
    NameIterator container = mKv7Ctl->peekDBTablespaceContainers();
    while (container())
        if (!container.peek().isNull())
            dbFiles.append(container.peek());
    // Automatic storage will also use those that hold nothing yet.
    for (const ZOL_CString& storagePath : mKv7Ctl->peekStoragePaths())
        if (!holdsOneOf(storagePath, NameIterator(dbFiles)))
            dbFiles.append(storagePath);
    mhsPartition2DbFiles.insert(ONLY_PARTITION, dbFiles);

    mKv7Ctl->dbGetLogPath();
    ZOL_List<ZOL_CString> logFiles;
    if (!mKv7Ctl->peekLogPath().isNull())
        logFiles.append(mKv7Ctl->peekLogPath());
    // Stored under ONLY_PARTITION, whichever partition this process serves. Without a log path the
    // list is empty but still entered.
    mhsPartition2LogFiles.insert(ONLY_PARTITION, logFiles);
}
