// The facts of the instance owner's database: name, version, partitions and their hosts, and the
// data, log, control and extra files. The collectors of each kind of database derive from it and
// fill it on demand; it answers from what is there and travels in the state file and between
// recursive runs.
//
// A database without partitions has the one partition "0" on "localhost". A collector read from a
// stream must be bound with setParams before anything asks for the command line.
#pragma once

#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/base/zol-serializable.h"
#include "library/base/zol-set.h"

class ZOL_CheckerCmdline;

class ZOL_CollectorApplication : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_CollectorApplication, ZOL_Serializable, L"ZOL_CollectorApplication", 2)

public:
    using Names = ZOL_HashSet<ZOL_CString, ZOL_CString, ZOL_ValHash<ZOL_CString>>;
    using NameLists = ZOL_HashSet<ZOL_CString, ZOL_List<ZOL_CString>, ZOL_ValHash<ZOL_CString>>;
    using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;

    explicit ZOL_CollectorApplication(ZOL_CheckerCmdline& params);
    // The copy starts without the extra files.
    ZOL_CollectorApplication(const ZOL_CollectorApplication& other);
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorApplication)

    virtual bool isParallelProcessing(const ZOL_CString& user);
    virtual bool isPartitioned();
    virtual bool hasMultipleHosts();
    virtual bool isActiveDb();
    virtual ZOL_CString getDbVersion();
    virtual ZOL_CString getDbName();
    virtual ZOL_CString getDBInfo();

    // Without a partition: the files of the only one. Files that are not there raise
    // ZOL_IllegalAccessException.
    virtual NameIterator getDbFiles();
    virtual NameIterator getLogFiles();
    virtual NameIterator getDbFiles(const ZOL_CString& partition);
    virtual NameIterator getLogFiles(const ZOL_CString& partition);
    virtual ZOL_List<ZOL_CString>* peekDbFiles(const ZOL_CString& partition);
    virtual ZOL_List<ZOL_CString>* peekLogFiles(const ZOL_CString& partition);
    virtual NameIterator getControlFiles();

    // Host to partitions, partition to host.
    virtual ZOL_UnsafeMapIterator<ZOL_CString, ZOL_List<ZOL_CString>> getHosts();
    virtual ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> getPartitions();

    // Where recursive runs find their copy of the checker.
    virtual ZOL_CString getSharedPath();
    // Paths whose volume groups must not hold database files.
    virtual ZOL_Set<ZOL_CString> getForbiddenFiles();
    virtual bool hasControlFiles();
    virtual void removeExecutables();
    virtual void recordLog();
    virtual NameIterator getExtraFiles();
    virtual NameIterator getExtraFiles(const ZOL_CString& partition);

    bool hasDbFiles(const ZOL_CString& partition) const;
    bool hasLogFiles(const ZOL_CString& partition) const;
    // For at least one partition, for all of them.
    bool hasDbFiles() const;
    bool hasLogFiles() const;
    bool hasAllDbFiles() const;
    bool hasAllLogFiles() const;

    // In a set-uid run the facts must be those of the user whom the command line names.
    void setParams(ZOL_CheckerCmdline& params);
    ZOL_CheckerCmdline* getParams() const;
    // The owner of the database.
    const ZOL_CString& getUser() const { return mUser; }

    // Ask the host itself, as the named user.
    static bool isKv7Instance(const ZOL_CString& user);
    static bool isOracleInstance(const ZOL_CString& user);
    static bool isSapInstance(const ZOL_CString& user);

protected:
    // To be read from a stream.
    ZOL_CollectorApplication() = default;

    // A list of names behind their number, an int.
    static void writeNames(ZOL_Serialization& stream, const ZOL_Collection<ZOL_CString>& names);
    static void readNames(ZOL_Serialization& stream, ZOL_Collection<ZOL_CString>& names);

    ZOL_CString mUser;
    unsigned int mUserId = 0;
    ZOL_CString mSid;
    ZOL_CString mDbPath;
    bool mDatabaseVersionKnown = false;
    bool mControlFilesKnown = false;
    ZOL_CString mDatabaseVersion;
    ZOL_Set<ZOL_CString> mControlFiles;
    bool mActiveDb = false;
    Names mhsPartition2Host;
    NameLists mhsHost2Partitions;
    NameLists mhsPartition2DbFiles;
    NameLists mhsPartition2LogFiles;
    NameLists mhsPartition2ExtraFiles;

private:
    template <class Collector, class Visitor>
    static void visitPartitions(Collector& collector, const Visitor& visit);

    // The command line of the current run, or null.
    ZOL_CheckerCmdline* mpParams = nullptr;
};
