/*
 * Answers questions about a KV7 database and carries the facts from one run to the next. setParams
 * ties the collector to a run and tells the command line what is already known. Questions about
 * partitions, files and tablespaces go through goCollect before they read a member, while the name
 * and the activity of the database rest on findDatabase. For the way back from a recursive run,
 * recordLog puts the log beside the facts, writeFields sends both, and readFields takes them in
 * the same order.
 */
#include "collectors/zol-collectorkv7.h"

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-serialization.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-safeframe.h"
#include "run/zol-checkercmdline.h"
#include "run/zol-runlog.h"

namespace {

constexpr char SOURCE[] = "zol-collectorkv7";

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorKv7);

ZOL_CollectorKv7::ZOL_CollectorKv7() {}

ZOL_CollectorKv7::ZOL_CollectorKv7(ZOL_CheckerCmdline& params) : ZOL_CollectorApplication(params) {
    takeRun(params);
}

// Members that are not listed start with their defaults: mHeldCopy, mTools and mKv7Ctl. A new
// member has to be entered here by hand, or a copied collector loses its value.
ZOL_CollectorKv7::ZOL_CollectorKv7(const ZOL_CollectorKv7& other)
    : ZOL_CollectorApplication(other),
      mInstanceKnown(other.mInstanceKnown),
      mInstance(other.mInstance),
      mIsPartitioned(other.mIsPartitioned),
      mIsTessel(other.mIsTessel),
      mExecutable(other.mExecutable),
      mLogFile(other.mLogFile),
      mTraceFile(other.mTraceFile),
      mTracing(other.mTracing),
      mRecursive(other.mRecursive),
      mLogContents(other.mLogContents),
      mSharedPath(other.mSharedPath),
      mInvalidTablespaces(other.mInvalidTablespaces) {}

ZOL_CollectorKv7::~ZOL_CollectorKv7() noexcept(false) {}

// Replaces the executable, log file and trace settings that a stream may have brought from another
// run. mRecursive is not part of the stream and gets its value here.
void ZOL_CollectorKv7::takeRun(const ZOL_CheckerCmdline& params) {
    mExecutable = params.getExecutable();
    mLogFile = params.getLogFile();
    mTraceFile = params.getTraceFile();
    mTracing = params.isTracing();
    mRecursive = params.isRecursive();
}

void ZOL_CollectorKv7::setParams(ZOL_CheckerCmdline& params) {
    ZOL_CollectorApplication::setParams(params);
    takeRun(params);
    // A name that is already known wins over the one on the command line. With "PRD" in mSid and
    // "prd" given, "PRD" stays, and tellKnownFacts writes it back to the command line.
    if (mSid.isNull())
        mSid = params.getDbName();
    tellKnownFacts();
}

// Passes on just what is known, so an empty value does not replace one that the command line
// already has.
void ZOL_CollectorKv7::tellKnownFacts() {
    if (!mDbPath.isNull())
        getParams()->setSharedPath(getSharedPath());
    if (!mSid.isNull())
        getParams()->setDbName(mSid);
}

bool ZOL_CollectorKv7::isKv7Instance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_KV7Ctl::isKv7Instance(user);
}

bool ZOL_CollectorKv7::isSapInstance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_KV7Ctl::isSapInstance(user);
}

bool ZOL_CollectorKv7::isParallelProcessing(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_KV7Ctl::isParallel(user);
}

// An inactive database may have been activated since. The run that has started one for partitions
// knows that it is active.
bool ZOL_CollectorKv7::isActiveDb() {
    ZOL_OPERATION(APPLICATION_MIN);
    findDatabase();
    // A yes is kept, a no is not: while mActiveDb is false, each call asks the instance again,
    // except in a recursive run for partitions.
    if (mActiveDb || (mRecursive && !getParams()->getPartition().isNull()))
        return true;
    const ZOL_CString name = ZOL_KV7Ctl::findActiveDatabase(mUser, mSid);
    mActiveDb = !name.isNull();
    // The name is taken as the instance writes it. When no active database is found, mSid keeps
    // its old value.
    if (mActiveDb)
        mSid = name;
    return mActiveDb;
}

ZOL_CString ZOL_CollectorKv7::getDbName() {
    if (mSid.isNull())
        findDatabase();
    return mSid;
}

ZOL_Set<ZOL_CString> ZOL_CollectorKv7::getForbiddenFiles() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Only the instance knows how its name is written, which matters in a path.
    isActiveDb();
    // With the name "PRD" the set holds "/kv7", "/kv7/PRD" and "/kv7/PRD/sqllib".
    const ZOL_CString home = "/kv7/" + getDbName().trim();
    ZOL_Set<ZOL_CString> paths;
    paths.append("/kv7");
    paths.append(home);
    paths.append(home + "/sqllib");
    return paths;
}

bool ZOL_CollectorKv7::isPartitioned() {
    // The member is false until the facts are there, which looks the same as the answer no. So
    // they have to be collected before it is read.
    goCollect();
    return mIsPartitioned;
}

bool ZOL_CollectorKv7::hasMultipleHosts() {
    goCollect();
    // Counts hosts and not partitions: four partitions on one host give false.
    return mhsHost2Partitions.entries() > 1;
}

bool ZOL_CollectorKv7::isTessel() {
    goCollect();
    return mIsTessel;
}

ZOL_Set<ZOL_CString> ZOL_CollectorKv7::getInvalidTablespaces() {
    goCollect();
    return mInvalidTablespaces;
}

ZOL_CollectorKv7::NameIterator ZOL_CollectorKv7::getDbFiles(const ZOL_CString& partition) {
    goCollect();
    return ZOL_CollectorApplication::getDbFiles(partition);
}

ZOL_CollectorKv7::NameIterator ZOL_CollectorKv7::getLogFiles(const ZOL_CString& partition) {
    goCollect();
    return ZOL_CollectorApplication::getLogFiles(partition);
}

// Has to be called before the facts are written, since writeFields sends mLogContents as it stands
// then.
void ZOL_CollectorKv7::recordLog() {
    ZOL_OPERATION(APPLICATION_MIN);
    mLogContents = ZOL_runLog();
}

// Other releases read these fields: their order is fixed.
void ZOL_CollectorKv7::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    // The flag goes ahead of the text it governs, so the reader knows whether a text follows. The
    // trace file depends on mTracing in the same way.
    stream.pushInt(mInstanceKnown);
    if (mInstanceKnown)
        stream.pushString(mInstance);
    stream.pushInt(mIsPartitioned);
    stream.pushInt(mIsTessel);
    stream.pushString(mExecutable);
    stream.pushString(mLogFile);
    stream.pushInt(mTracing);
    if (mTracing)
        stream.pushString(mTraceFile);
    // A reader of version 1 expects neither text and would take them for the tablespaces that come
    // next.
    if (version >= 2) {
        stream.pushString(mLogContents);
        stream.pushString(mSharedPath);
    }
    writeNames(stream, mInvalidTablespaces);
}

void ZOL_CollectorKv7::readFields(ZOL_Serialization& stream, unsigned int version) {
    // Must pop exactly what writeFields has pushed, under the same conditions. One field too many
    // or too few shifts all that follow.
    mInstanceKnown = stream.popInt() != 0;
    if (mInstanceKnown)
        mInstance = stream.popCString();
    mIsPartitioned = stream.popInt() != 0;
    mIsTessel = stream.popInt() != 0;
    mExecutable = stream.popCString();
    mLogFile = stream.popCString();
    mTracing = stream.popInt() != 0;
    if (mTracing)
        mTraceFile = stream.popCString();
    // From a stream of version 1 both members keep the values they had.
    if (version >= 2) {
        mLogContents = stream.popCString();
        mSharedPath = stream.popCString();
    }
    // The facts may be the work of the user who has started the program, and root works in there.
    if (ZOL_isSetUidRun())
        mDbPath = mSharedPath = "";
    readNames(stream, mInvalidTablespaces);
}
