/*
 * Holds what is known about one user's database and answers questions about it: version, control
 * files, and data and log files by partition and host. A getter for data or log files throws where
 * there are none, instead of returning an empty list. writeFields() and readFields() carry the
 * facts through a stream, and visitPartitions() gives both the same order for the partition
 * fields. After reading, setParams() has to supply the command line before getParams() works
 * again.
 */
#include "collectors/zol-collectorapplication.h"

#include "collectors/zol-collectorkv7.h"
#include "collectors/zol-collectororacle.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "library/system/zol-system.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-collectorapplication";

using Names = ZOL_CollectorApplication::Names;
using NameLists = ZOL_CollectorApplication::NameLists;

// A partition without an entry and one with an empty list are the same to the callers.
bool hasFiles(const NameLists& lists, const ZOL_CString& partition) {
    const ZOL_List<ZOL_CString>* files = lists.peekValue(partition);
    return files && !files->isEmpty();
}

// Goes by partitions, not by lists: for partitions 0, 1 and 2 with files listed for 0, an empty
// list for 1 and nothing for 2, the count is 1. A list of an unknown partition is not counted.
long countWithFiles(const Names& partitions, const NameLists& lists) {
    long count = 0;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> partition(partitions);
    while (partition())
        count += hasFiles(lists, partition.key());
    return count;
}

// The line comes from the caller, so that the exception tells which getter was refused. The result
// is neither null nor an empty list.
ZOL_List<ZOL_CString>* filesOf(const NameLists& lists, const ZOL_CString& partition, int line) {
    if (!hasFiles(lists, partition))
        throw ZOL_IllegalAccessException(SOURCE, line);
    return lists.peekValue(partition);
}

ZOL_CString onlyPartition(const NameLists& lists, int line) {
    // Lists are counted even when empty: 0 or 2 entries throw alike.
    if (lists.entries() != 1)
        throw ZOL_IllegalAccessException(SOURCE, line);
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_List<ZOL_CString>> partition(lists);
    partition();
    return partition.key();
}

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorApplication);

// mUserId is looked up by mUser, so mUser must be declared before it. The command line is kept by
// address and must outlive its use here.
ZOL_CollectorApplication::ZOL_CollectorApplication(ZOL_CheckerCmdline& params)
    : mUser(params.getUser()),
      mUserId(ZOL_System::getUserID(mUser)),
      mSid(params.getDbName()),
      mpParams(&params) {}

ZOL_CollectorApplication::ZOL_CollectorApplication(const ZOL_CollectorApplication& other)
    : ZOL_Serializable(other),
      mUser(other.mUser),
      mUserId(other.mUserId),
      mSid(other.mSid),
      mDbPath(other.mDbPath),
      mDatabaseVersionKnown(other.mDatabaseVersionKnown),
      mControlFilesKnown(other.mControlFilesKnown),
      mDatabaseVersion(other.mDatabaseVersion),
      mControlFiles(other.mControlFiles),
      mActiveDb(other.mActiveDb),
      mhsPartition2Host(other.mhsPartition2Host),
      mhsHost2Partitions(other.mhsHost2Partitions),
      mhsPartition2DbFiles(other.mhsPartition2DbFiles),
      mhsPartition2LogFiles(other.mhsPartition2LogFiles),
      mpParams(other.mpParams) {}

// The facts of one owner's database are no answer about another's. And missing ones are asked for
// as their user: whoever has written the state file must not become somebody else by it.
void ZOL_CollectorApplication::setParams(ZOL_CheckerCmdline& params) {
    // Refused before anything is changed, so a collector of another user keeps its old state.
    if (mUser != params.getUser())
        throw ZOL_IllegalAccessException(ZOL_NlsWrapper_getMessage(
            6574, "OTHER_DB_EXAMINED", (mSid + " of user " + mUser).trim().data(),
            ("that of user " + params.getUser()).data()));
    mUserId = params.getUserId();
    mpParams = &params;
}

ZOL_CheckerCmdline* ZOL_CollectorApplication::getParams() const {
    if (!mpParams)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return mpParams;
}

// This answer and the two below are fixed and do not look at the partition maps.
bool ZOL_CollectorApplication::isParallelProcessing(const ZOL_CString&) {
    return false;
}

bool ZOL_CollectorApplication::isPartitioned() {
    return false;
}

bool ZOL_CollectorApplication::hasMultipleHosts() {
    return false;
}

bool ZOL_CollectorApplication::isActiveDb() {
    return mActiveDb;
}

// Throws so that a version never determined is not taken for an empty one.
ZOL_CString ZOL_CollectorApplication::getDbVersion() {
    if (!mDatabaseVersionKnown)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return mDatabaseVersion;
}

ZOL_CString ZOL_CollectorApplication::getDbName() {
    return mSid;
}

ZOL_CString ZOL_CollectorApplication::getDBInfo() {
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

bool ZOL_CollectorApplication::hasDbFiles(const ZOL_CString& partition) const {
    return hasFiles(mhsPartition2DbFiles, partition);
}

bool ZOL_CollectorApplication::hasLogFiles(const ZOL_CString& partition) const {
    return hasFiles(mhsPartition2LogFiles, partition);
}

bool ZOL_CollectorApplication::hasDbFiles() const {
    return countWithFiles(mhsPartition2Host, mhsPartition2DbFiles) > 0;
}

bool ZOL_CollectorApplication::hasLogFiles() const {
    return countWithFiles(mhsPartition2Host, mhsPartition2LogFiles) > 0;
}

// Compares with the number of partitions: files for 1 of 3 give false here but true in
// hasDbFiles(). Without any partition 0 equals 0, so this is true while hasDbFiles() is false.
bool ZOL_CollectorApplication::hasAllDbFiles() const {
    return countWithFiles(mhsPartition2Host, mhsPartition2DbFiles) == mhsPartition2Host.entries();
}

bool ZOL_CollectorApplication::hasAllLogFiles() const {
    return countWithFiles(mhsPartition2Host, mhsPartition2LogFiles) == mhsPartition2Host.entries();
}

// For a database with a single partition, whose key the caller need not know. A second entry in
// the map makes it throw even if only one has files.
ZOL_CollectorApplication::NameIterator ZOL_CollectorApplication::getDbFiles() {
    if (!hasDbFiles())
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return getDbFiles(onlyPartition(mhsPartition2DbFiles, __LINE__));
}

ZOL_CollectorApplication::NameIterator ZOL_CollectorApplication::getLogFiles() {
    if (!hasLogFiles())
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return getLogFiles(onlyPartition(mhsPartition2LogFiles, __LINE__));
}

ZOL_CollectorApplication::NameIterator ZOL_CollectorApplication::getDbFiles(
    const ZOL_CString& partition) {
    return NameIterator(*filesOf(mhsPartition2DbFiles, partition, __LINE__));
}

ZOL_CollectorApplication::NameIterator ZOL_CollectorApplication::getLogFiles(
    const ZOL_CString& partition) {
    return NameIterator(*filesOf(mhsPartition2LogFiles, partition, __LINE__));
}

// Gives out the pointer from the map, not a copy: changes through it change this collector.
ZOL_List<ZOL_CString>* ZOL_CollectorApplication::peekDbFiles(const ZOL_CString& partition) {
    return filesOf(mhsPartition2DbFiles, partition, __LINE__);
}

ZOL_List<ZOL_CString>* ZOL_CollectorApplication::peekLogFiles(const ZOL_CString& partition) {
    return filesOf(mhsPartition2LogFiles, partition, __LINE__);
}

// Unlike data and log files, missing control files are no error here; the iterator is then empty.
ZOL_CollectorApplication::NameIterator ZOL_CollectorApplication::getControlFiles() {
    return NameIterator(mControlFiles);
}

ZOL_UnsafeMapIterator<ZOL_CString, ZOL_List<ZOL_CString>> ZOL_CollectorApplication::getHosts() {
    return ZOL_UnsafeMapIterator<ZOL_CString, ZOL_List<ZOL_CString>>(mhsHost2Partitions);
}

ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> ZOL_CollectorApplication::getPartitions() {
    return ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString>(mhsPartition2Host);
}

ZOL_CString ZOL_CollectorApplication::getSharedPath() {
    return "";
}

ZOL_Set<ZOL_CString> ZOL_CollectorApplication::getForbiddenFiles() {
    return {};
}

bool ZOL_CollectorApplication::hasControlFiles() {
    return !mControlFiles.isEmpty();
}

void ZOL_CollectorApplication::removeExecutables() {}

void ZOL_CollectorApplication::recordLog() {}

ZOL_CollectorApplication::NameIterator ZOL_CollectorApplication::getExtraFiles() {
    return getExtraFiles(onlyPartition(mhsPartition2ExtraFiles, __LINE__));
}

ZOL_CollectorApplication::NameIterator ZOL_CollectorApplication::getExtraFiles(
    const ZOL_CString& partition) {
    return NameIterator(mhsPartition2ExtraFiles(partition, ZOL_MapCreationType::MUST_EXIST));
}

bool ZOL_CollectorApplication::isKv7Instance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_CollectorKv7::isKv7Instance(user);
}

bool ZOL_CollectorApplication::isOracleInstance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_CollectorOracle::isOraclenstance(user);
}

bool ZOL_CollectorApplication::isSapInstance(const ZOL_CString& user) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_CollectorKv7::isSapInstance(user) || ZOL_CollectorOracle::isSapInstance(user);
}

// The count goes first, as readNames() needs it to know where the names end: a and b become 2, a,
// b.
void ZOL_CollectorApplication::writeNames(ZOL_Serialization& stream,
                                          const ZOL_Collection<ZOL_CString>& names) {
    stream.pushInt(names.entries());
    ZOL_UnsafeCollectionIterator<ZOL_CString> name(names);
    while (name())
        stream.pushString(name.peek());
}

// Names are added to those the collection already holds. A count of zero or less reads nothing.
void ZOL_CollectorApplication::readNames(ZOL_Serialization& stream,
                                         ZOL_Collection<ZOL_CString>& names) {
    for (int missing = stream.popInt(); missing > 0; --missing)
        names.append(stream.popCString());
}

// The one place that fixes which partition fields are stored and in what order. Collector is const
// when writing and not when reading, hence the template.
template <class Collector, class Visitor>
void ZOL_CollectorApplication::visitPartitions(Collector& collector, const Visitor& visit) {
    visit(collector.mDbPath);
    visit(collector.mhsPartition2Host);
    visit(collector.mhsHost2Partitions);
    visit(collector.mhsPartition2DbFiles);
    visit(collector.mhsPartition2LogFiles);
    visit(collector.mActiveDb);
}

// Other releases read these fields: their order is fixed. Two lists of old have become empty.
void ZOL_CollectorApplication::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    stream.pushString(mUser);
    stream.pushInt(mUserId);
    stream.pushString(mSid);
    stream.pushInt(mDatabaseVersionKnown);
    stream.pushString(mDatabaseVersion);
    // Each zero is the flag in front of a former list and says that none follows.
    stream.pushInt(0);
    stream.pushInt(0);
    stream.pushInt(mControlFilesKnown);
    if (mControlFilesKnown)
        writeNames(stream, mControlFiles);
    // Below version 2 the partition fields are left out. readFields() has to apply the same test,
    // or it would read past the end of these fields.
    if (version >= 2)
        visitPartitions(*this, [&stream](const auto& field) { ZOL_writeField(stream, field); });
}

void ZOL_CollectorApplication::readFields(ZOL_Serialization& stream, unsigned int version) {
    // The command line is not part of the stream. With a null pointer getParams() throws until
    // setParams() has supplied one.
    mpParams = nullptr;
    mUser = stream.popCString();
    mUserId = stream.popInt();
    mSid = stream.popCString();
    mDatabaseVersionKnown = stream.popInt() != 0;
    mDatabaseVersion = stream.popCString();
    ZOL_List<ZOL_CString> unused;
    // Lists in older streams are read and dropped to reach the fields behind them: 1, 2, a, b is
    // the flag, the count and two names; a 0 is the flag alone.
    for (int list = 0; list < 2; ++list)
        if (stream.popInt() != 0)
            readNames(stream, unused);
    mControlFilesKnown = stream.popInt() != 0;
    if (mControlFilesKnown)
        readNames(stream, mControlFiles);
    if (version >= 2)
        visitPartitions(*this, [&stream](auto& field) { ZOL_readField(stream, field); });
}
