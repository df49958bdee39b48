// What recursive runs collect, and how their facts are put together: the run that is asked starts
// one as the owner, that one starts one on every host at once, and those start one for each
// partition.
#include <deque>

#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"
#include "run/zol-attempts.h"
#include "run/zol-checkercmdline.h"
#include "run/zol-recursiverun.h"
#include "run/zol-runlog.h"

namespace {

constexpr char SOURCE[] = "zol-collectorkv7";

// Gives the four texts by position: info, warning, error and end. The first three carry the log of
// the partition's run, the end text names just partition and host.
ZOL_RunLogFrame frameOf(const char* partition, const char* host, const char* log) {
    return {
        ZOL_NlsWrapper_getMessage(9072, "PREINSTALL_LOG_INFO_FOR_PARTITION", partition, host, log),
        ZOL_NlsWrapper_getMessage(9047, "PREINSTALL_LOG_WARNING_FOR_PARTITION", partition, host,
                                  log),
        ZOL_NlsWrapper_getMessage(9048, "PREINSTALL_LOG_ERROR_FOR_PARTITION", partition, host, log),
        ZOL_NlsWrapper_getMessage(9049, "PREINSTALL_LOG_END_FOR_PARTITION", partition, host)};
}

// "0,1,2"
ZOL_CString joined(const ZOL_List<ZOL_CString>& partitions) {
    ZOL_CString text;
    // The comma goes before every entry but the first, so one partition gives "3" and an empty
    // list gives an empty text. collectPartitionsHere splits the text at the commas again.
    for (long i = 0; i < partitions.entries(); ++i)
        text.append(i == 0 ? "" : ",").append(partitions[i]);
    return text;
}

// Goes by the partitions in files alone, so what other hosts have already brought into all stays
// there.
void add(const ZOL_CollectorKv7::NameLists& files, ZOL_CollectorKv7::NameLists& all) {
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_List<ZOL_CString>> partition(files);
    while (partition())
        all.insert(partition.key(), partition.peek());
}

void add(const ZOL_Set<ZOL_CString>& names, ZOL_Set<ZOL_CString>& all) {
    ZOL_UnsafeCollectionIterator<ZOL_CString> name(names);
    while (name())
        all.append(name.peek());
}

}  // namespace

// This run finds out nothing that the owner's run can tell as well: each question would cost a
// login.
void ZOL_CollectorKv7::collectDbInfoAsDbUser() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Has to come first: the next step depends on mIsPartitioned.
    findPartitions();
    // The copy must be in place before the owner's run starts, since that run starts the copy on
    // the hosts.
    if (mIsPartitioned)
        copyExecutables();
    ZOL_RecursiveRun run(mExecutable, ZOL_CheckerCmdline::COLLECT_DB_DATA, mUser);
    run.add("-l", ZOL_System::getFullPathName(mLogFile));
    // Without a name the owner's run gets no -d. The name it has found comes back in copyData.
    if (!mSid.isNull())
        run.add("-d", mSid);
    if (mTracing)
        run.add("-t");
    // The trace file is passed on just when tracing is on as well; a name alone has no effect on
    // the new run.
    if (mTracing && !mTraceFile.isNull())
        run.add("-x", mTraceFile);
    run.start();
    const auto child = cast(run.facts());
    // The log is passed on before the facts are copied, so it is told ahead of whatever copyData
    // does.
    ZOL_passOnRunLog(child->mLogContents);
    copyData(&*child);
}

// Shared by the runs for a host and those for a single partition: partitions is "2,3" for the one
// and "2" for the other. The same text ends the log file's name, so runs for different partitions
// get different log files.
void ZOL_CollectorKv7::addPartitions(ZOL_RecursiveRun& run, const ZOL_CString& partitions) const {
    run.add("-d", mSid);
    run.add("-P", partitions);
    run.add("-l", ZOL_CheckerCmdline::partitionLogFile + partitions);
    if (mTracing)
        run.add("-t");
}

void ZOL_CollectorKv7::collectFromHosts(const NameLists& hosts) {
    // A deque builds its elements in place and does not move them when it grows, so a run that has
    // been started stays where it is while others are added.
    std::deque<ZOL_RecursiveRun> runs;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_List<ZOL_CString>> host(hosts);
    // Every run is started before the first one is asked for its facts, so the hosts work side by
    // side. Asking inside this loop would make them wait for one another.
    while (host()) {
        ZOL_RecursiveRun& run = runs.emplace_back(getParams()->getSharedExecutable(),
                                                  ZOL_CheckerCmdline::COLLECT_DB_DATA, mUser);
        run.add("-H", host.key());
        addPartitions(run, joined(host.peek()));
        // A host with the partitions 2 and 3 gets "-P 2,3" and is started with 2, the first of
        // them. So a host's list must hold at least one partition.
        run.startOnHost(host.key(), host.peek().first());
    }
    ZOL_Attempts attempts;
    for (ZOL_RecursiveRun& run : runs)
        attempts.make([&] { takeFactsOfHost(*cast(run.facts())); });
    // Judged after the loop, when the facts of every host have been asked for.
    attempts.requireSuccess();
}

// Builds a list of one host with one partition and goes the same way as for all hosts. Other
// partitions on that host are not asked. The partition must have its host in mhsPartition2Host
// already.
void ZOL_CollectorKv7::collectDbInfoPerPartition(const ZOL_CString& partition) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString host = mhsPartition2Host(partition, ZOL_MapCreationType::MUST_EXIST);
    NameLists only;
    only(host, ZOL_MapCreationType::CREATE).append(partition);
    collectFromHosts(only);
}

// Each partition has a run of its own, as one that hangs or dies must not take the others with it.
void ZOL_CollectorKv7::collectPartitionsHere() {
    // The numbers come from the -P option that addPartitions has written, "2,3" for example. They
    // are entered before the lookup below, which demands that the host is known.
    ZOL_CTokenizer numbers(getParams()->getPartition());
    for (ZOL_CString number = numbers(","); !number.isNull(); number = numbers(","))
        addPartition(number, getParams()->getHost());
    const ZOL_List<ZOL_CString>& partitions =
        mhsHost2Partitions(getParams()->getHost(), ZOL_MapCreationType::MUST_EXIST);
    std::deque<ZOL_RecursiveRun> runs;
    // Run and partition belong together by their index: runs[i] works for partitions[i], and the
    // loop that takes the answers relies on it. The list must not change in between.
    for (long i = 0; i < partitions.entries(); ++i) {
        ZOL_RecursiveRun& run =
            runs.emplace_back(mExecutable, ZOL_CheckerCmdline::COLLECT_PARTITION_DATA, mUser);
        addPartitions(run, partitions[i]);
        run.startForPartition(partitions[i]);
    }
    ZOL_Attempts attempts;
    for (long i = 0; i < partitions.entries(); ++i)
        attempts.make([&] { takeAnswerOfPartition(partitions[i], runs[i].answer()); });
    attempts.requireSuccess();
}

void ZOL_CollectorKv7::takeAnswerOfPartition(const ZOL_CString& partition,
                                             const ZOL_RecursiveRun::Answer& answer) {
    // A run can end without facts and still have left a log. Then the log becomes part of the
    // error, and nothing is stored for the partition.
    if (!answer.facts.isValid())
        throw ZOL_Exception(
            frameOf(partition.data(), getParams()->getHost().data(), answer.log.data()).errors);
    const auto child = cast(answer.facts);
    copyDataForPartition(partition, &*child, answer.returnCode);
}

// Adds to what is there, where copyData replaces it, as one host knows the files of its own
// partitions alone. The names, version and hosts are not taken, since this run had to know them to
// start the others.
void ZOL_CollectorKv7::takeFactsOfHost(const ZOL_CollectorKv7& child) {
    ZOL_passOnRunLog(child.mLogContents);
    add(child.mhsPartition2DbFiles, mhsPartition2DbFiles);
    add(child.mhsPartition2LogFiles, mhsPartition2LogFiles);
    add(child.mInvalidTablespaces, mInvalidTablespaces);
}

// Takes over what the owner's run has found out about the database. The executable, the log file
// and the trace settings are left alone, as they belong to the current run.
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
    // Without files in the child, the entries that are already here stay instead of being replaced
    // by nothing.
    if (child->hasDbFiles())
        mhsPartition2DbFiles = child->mhsPartition2DbFiles;
    if (child->hasLogFiles())
        mhsPartition2LogFiles = child->mhsPartition2LogFiles;
    mInvalidTablespaces = child->mInvalidTablespaces;
    // Comes last, so that the command line gets the name that was just copied into mSid.
    tellKnownFacts();
}

void ZOL_CollectorKv7::copyDataForPartition(const ZOL_CString& partition, ZOL_CollectorKv7* child,
                                            int returnCode) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString host = mhsPartition2Host(partition, ZOL_MapCreationType::MUST_EXIST);
    const ZOL_CString& log = child->mLogContents;
    const ZOL_RunLogFrame frame = frameOf(partition.data(), host.data(), log.data());
    // The child has stored its lists under "0", whatever its real number is. For partition 3 they
    // are looked up under "0" here and entered under "3" below.
    const auto* dbFiles = child->mhsPartition2DbFiles.peekValue(ONLY_PARTITION);
    const auto* logFiles = child->mhsPartition2LogFiles.peekValue(ONLY_PARTITION);
    // Both lists are needed; if one is missing, none of the child's facts are taken. With a log
    // the error carries it, without one it names the partition and the database.
    if (!dbFiles || !logFiles)
        throw ZOL_Exception(
            log.isNull() ? ZOL_NlsWrapper_getMessage(9051, "PREINSTALL_NO_DATAFILES_FOR_PARTITION",
                                                     partition.data(), mSid.data())
                         : frame.errors);
    // Passed on after the check, so that the log of a failed partition appears in the exception
    // alone and not a second time here.
    ZOL_passOnRunLog(log, returnCode, frame);
    mhsPartition2DbFiles.insert(partition, *dbFiles);
    mhsPartition2LogFiles.insert(partition, *logFiles);
    // Added and not assigned, because the partitions taken before may have brought tablespaces of
    // their own.
    add(child->mInvalidTablespaces, mInvalidTablespaces);
}
