// The facts of a KV7 database: its partitions and their hosts, where the data and log files of each
// lie, and the tablespaces that a snapshot backup cannot take.
//
// Only the instance owner can ask the database, and only on the host of each partition. So a run
// starts the checker again as the owner, and the facts travel back as text. For a database with
// several partitions it makes a copy of the checker in the instance before, which the owner's run
// starts on every host. The copy stays for the runs that examine the storage there, until
// removeExecutables.
//
// The sources are named after what they hold: zol-collectorkv7-<subject>.cpp.
#pragma once

#include "collectors/zol-collectorapplication.h"
#include "library/system/zol-descriptor.h"
#include "run/zol-recursiverun.h"

class ZOL_KV7Ctl;

class ZOL_CollectorKv7 : public ZOL_CollectorApplication {
    ZOL_SERIALIZABLE(ZOL_CollectorKv7, ZOL_CollectorApplication, L"ZOL_CollectorKv7", 2)

public:
    // The directory of the copy, below the instance path.
    static const ZOL_CString subPath;
    // What goes along with the program; an empty text ends the list.
    static const ZOL_CString FILES2COPY[];

    explicit ZOL_CollectorKv7(ZOL_CheckerCmdline& params);
    // The copy makes its own control of the database.
    ZOL_CollectorKv7(const ZOL_CollectorKv7& other);
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorKv7)
    ~ZOL_CollectorKv7() noexcept(false) override;

    // From now on the collector works for this run. The command line gets to know the shared path
    // and the database's name, as far as they are known.
    void setParams(ZOL_CheckerCmdline& params);

    // Ask the host itself, as the named user.
    static bool isKv7Instance(const ZOL_CString& user);
    static bool isSapInstance(const ZOL_CString& user);
    bool isParallelProcessing(const ZOL_CString& user) override;

    // These do without the database's files.
    bool isActiveDb() override;
    ZOL_CString getDbVersion() override;
    ZOL_CString getDbName() override;
    ZOL_Set<ZOL_CString> getForbiddenFiles() override;

    // All others collect them first, once.
    bool isPartitioned() override;
    bool hasMultipleHosts() override;
    // A cluster instance, which counts as one partition.
    virtual bool isTessel();
    ZOL_Set<ZOL_CString> getInvalidTablespaces();
    using ZOL_CollectorApplication::getDbFiles;
    using ZOL_CollectorApplication::getLogFiles;
    NameIterator getDbFiles(const ZOL_CString& partition) override;
    NameIterator getLogFiles(const ZOL_CString& partition) override;
    ZOL_CString getSharedPath() override;

    virtual void findDatabase();
    virtual void setupWrapper();
    virtual void collectDbInfoFromKv7();
    virtual void collectDbInfoForLocalPartition();
    virtual void collectDbInfoPerPartition(const ZOL_CString& partition);
    virtual void collectDbInfoAsDbUser();
    virtual void goCollect();

    // Take the facts of a recursive run.
    virtual void copyData(ZOL_CollectorKv7* child);
    virtual void copyDataForPartition(const ZOL_CString& partition, ZOL_CollectorKv7* child,
                                      int returnCode);

    virtual void checkFreeSpace();
    // For the runs that this run starts. Other runs for the owner may use the same copy.
    virtual void copyExecutables();
    // What cannot be removed stays, and the trace tells so.
    void removeExecutables() override;

    // The log of a recursive run travels back with the facts.
    void recordLog() override;
    virtual ZOL_CString getLogContents() const { return mLogContents; }
    virtual bool hasLogContents() const { return !mLogContents.isNull(); }
    virtual ZOL_CString getLogFile() const { return mLogFile; }

private:
    // To be read from a stream.
    ZOL_CollectorKv7();

    // Of a database without partitions. A run on one of several partitions calls its own one so,
    // too.
    static constexpr char ONLY_PARTITION[] = "0";

    void takeRun(const ZOL_CheckerCmdline& params);
    void tellKnownFacts();
    void findPartitions();
    void findVersion();
    void addPartition(const ZOL_CString& partition, const ZOL_CString& host);
    void collectPartitions();
    void collectFromHosts(const NameLists& hosts);
    void collectPartitionsHere();
    void addPartitions(ZOL_RecursiveRun& run, const ZOL_CString& partitions) const;
    void takeAnswerOfPartition(const ZOL_CString& partition,
                               const ZOL_RecursiveRun::Answer& answer);
    void takeFactsOfHost(const ZOL_CollectorKv7& child);
    bool isRunningAsCopy() const;
    void findForgottenCopy();
    void requireOwnInstance() const;

    bool mInstanceKnown = false;
    ZOL_CString mInstance;
    bool mIsPartitioned = false;
    bool mIsTessel = false;
    // Of the current run.
    ZOL_CString mExecutable;
    ZOL_CString mLogFile;
    ZOL_CString mTraceFile;
    bool mTracing = false;
    bool mRecursive = false;
    ZOL_CString mLogContents;
    // Empty while there is no copy.
    ZOL_CString mSharedPath;
    // Keeps the copy in its place during this run.
    ZOL_Descriptor mHeldCopy;
    // The directory to which the owner's PATH leads.
    ZOL_CString mTools;
    ZOL_OnlyPointer<ZOL_KV7Ctl> mKv7Ctl;
    ZOL_Set<ZOL_CString> mInvalidTablespaces;
};
