// What recursive runs collect, and how their facts are put together.
#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "run/zol-checkercmdline.h"
#include "run/zol-recursiverun.h"
#include "run/zol-runlog.h"

namespace {

constexpr char SOURCE[] = "zol-collectorkv7";

ZOL_RunLogFrame frameOf(const char* partition, const char* host, const char* log) {
    return {
        ZOL_NlsWrapper_getMessage(9072, "PREINSTALL_LOG_INFO_FOR_PARTITION", partition, host, log),
        ZOL_NlsWrapper_getMessage(9047, "PREINSTALL_LOG_WARNING_FOR_PARTITION", partition, host,
                                  log),
        ZOL_NlsWrapper_getMessage(9048, "PREINSTALL_LOG_ERROR_FOR_PARTITION", partition, host, log),
        ZOL_NlsWrapper_getMessage(9049, "PREINSTALL_LOG_END_FOR_PARTITION", partition, host)};
}

}  // namespace

// This run finds out nothing that the owner's run can tell as well: each question would cost a
// login.
void ZOL_CollectorKv7::collectDbInfoAsDbUser() {
    ZOL_OPERATION(APPLICATION_MIN);
    findPartitions();
    if (mIsPartitioned)
        copyExecutables();
    ZOL_RecursiveRun run(mExecutable, ZOL_CheckerCmdline::COLLECT_DB_DATA, mUser);
    run.add("-l", ZOL_System::getFullPathName(mLogFile));
    if (!mSid.isNull())
        run.add("-d", mSid);
    if (mTracing)
        run.add("-t");
    if (mTracing && !mTraceFile.isNull())
        run.add("-x", mTraceFile);
    const auto child = cast(run.onThisHost());
    ZOL_passOnRunLog(child->mLogContents);
    copyData(&*child);
}

void ZOL_CollectorKv7::collectDbInfoPerPartition(const ZOL_CString& partition) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_RecursiveRun run(getParams()->getSharedExecutable(),
                         ZOL_CheckerCmdline::COLLECT_PARTITION_DATA, mUser);
    run.add("-d", mSid);
    run.add("-P", partition);
    run.add("-l", ZOL_CheckerCmdline::partitionLogFile + partition);
    if (mTracing)
        run.add("-t");
    const ZOL_CString host = mhsPartition2Host(partition, ZOL_MapCreationType::MUST_EXIST);
    const ZOL_RecursiveRun::Answer answer = run.onPartition(partition, host);
    if (!answer.facts.isValid())
        throw ZOL_Exception(frameOf(partition.data(), host.data(), answer.log.data()).errors);
    const auto child = cast(answer.facts);
    copyDataForPartition(partition, &*child, answer.returnCode);
}

void ZOL_CollectorKv7::copyData(ZOL_CollectorKv7* child) {
    ZOL_OPERATION(APPLICATION_MIN);
    mInstanceKnown = child->mInstanceKnown;
    mInstance = child->mInstance;
    mSid = child->mSid;
    mActiveDb = child->mActiveDb;
    mDatabaseVersionKnown = child->mDatabaseVersionKnown;
    mDatabaseVersion = child->mDatabaseVersion;
    mIsPartitioned = child->mIsPartitioned;
    mIsTessel = child->mIsTessel;
    mhsPartition2Host = child->mhsPartition2Host;
    mhsHost2Partitions = child->mhsHost2Partitions;
    if (child->hasDbFiles())
        mhsPartition2DbFiles = child->mhsPartition2DbFiles;
    if (child->hasLogFiles())
        mhsPartition2LogFiles = child->mhsPartition2LogFiles;
    mInvalidTablespaces = child->mInvalidTablespaces;
    tellKnownFacts();
}

void ZOL_CollectorKv7::copyDataForPartition(const ZOL_CString& partition, ZOL_CollectorKv7* child,
                                            int returnCode) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString host = mhsPartition2Host(partition, ZOL_MapCreationType::MUST_EXIST);
    ZOL_passOnRunLog(child->mLogContents, returnCode,
                     frameOf(partition.data(), host.data(), child->mLogContents.data()));
    const auto* dbFiles = child->mhsPartition2DbFiles.peekValue(ONLY_PARTITION);
    const auto* logFiles = child->mhsPartition2LogFiles.peekValue(ONLY_PARTITION);
    if (!dbFiles || !logFiles)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9051, "PREINSTALL_NO_DATAFILES_FOR_PARTITION",
                                                      partition.data(), mSid.data()));
    mhsPartition2DbFiles.insert(partition, *dbFiles);
    mhsPartition2LogFiles.insert(partition, *logFiles);
    ZOL_UnsafeCollectionIterator<ZOL_CString> tablespace(child->mInvalidTablespaces);
    while (tablespace())
        mInvalidTablespaces.append(tablespace.peek());
}
