// Controls one KV7 instance and its database: which partitions it has and on which hosts, where
// tablespace containers, storage paths and logs lie, and which tablespaces a snapshot backup cannot
// take.
//
// Whatever concerns the instance owner's login, the nodes file and the partition runner needs the
// command-line tools only. The rest goes through the client library of the instance, which belongs
// to its owner: InitializeLib loads it and refuses while the process could still get more rights
// than those of its real user.
//
//     ZOL_KV7Ctl control(binDirectory, owner, database);
//     control.readKv7NodesCfg();
//     ZOL_System::setUID(ZOL_System::getuid());
//     control.InitializeLib();
//     control.getTablespacesLocal();
//
// What the library reports as errors and warnings goes to the log as an error. No operation leaves
// an attachment behind when it fails.
#pragma once

#include <functional>

#include "dbcontrol/kv7/zol-kv7client.h"
#include "dbcontrol/kv7/zol-kv7monitor.h"
#include "library/base/zol-concurrentobject.h"
#include "library/base/zol-exception.h"
#include "library/base/zol-hashmap.h"
#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/base/zol-set.h"

class ZOL_Kv7Partitions;
class ZOL_Kv7RelocationFiles;

class ZOL_KV7Ctl : public ZOL_ConcurrentObject {
public:
    using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;

    static constexpr char START_INSTANCE[] = "start";
    // What the tools print while another start or stop is under way.
    static constexpr char KV7STARTSTOPACTIVE[] = "SQL6036N";

    // What the partition runner takes in front of a partition's number.
    static constexpr char BACKUP_CATALOG_PARTITION[] = "<<+";

    // For the product's other programs.
    static constexpr char STOP_INSTANCE[] = "stop";
    static constexpr char BACKUP_NON_CATALOG_PARTITIONS[] = "<<-";
    static constexpr char KV7ALL_START_DELIMITER[] = "[";
    static constexpr char KV7ALL_PARTITION_DELIMITER[] = "]";
    static constexpr char KV7ALL_HEADER[] = " Backup database partition ";
    static constexpr char KV7NATIVEAGENT[] = "KV7 RQV Agent";
    static constexpr int INVALID = -1;
    static constexpr int OK = 0;
    static constexpr int WARNING = 1;
    static constexpr int ERROR = 2;

    // Takes the library that belongs to the instance's tools; the directory is that of kv7level.
    // This constructor and the next one look up the owner's instance.
    ZOL_KV7Ctl(const ZOL_CString& binDirectory, const ZOL_CString& owner,
               const ZOL_CString& database);
    // Takes the library beside the install directory.
    ZOL_KV7Ctl(const ZOL_CString& owner, const ZOL_CString& database);
    // For a database on another server.
    ZOL_KV7Ctl(const ZOL_CString& libraryPath, const ZOL_CString& server,
               const ZOL_CString& service, const ZOL_CString& owner, const ZOL_CString& password,
               const ZOL_CString& database, unsigned short authentication);
    ZOL_KV7Ctl(const ZOL_KV7Ctl&) = delete;
    // Assigning another object raises ZOL_IllegalAccessException.
    ZOL_KV7Ctl& operator=(const ZOL_KV7Ctl& other);
    ~ZOL_KV7Ctl() noexcept(false) override;

    // The library stays loaded, for all objects, until the process ends or LibUnLoad is called.
    void InitializeLib();
    void LibUnLoad();

    // Questions about the instance of a user. A user whose login fails raises
    // ZOL_CmdlineException.
    static bool isKv7Instance(const ZOL_CString& user);
    // Empty when the user has none.
    static ZOL_CString getDefaultInstance(const ZOL_CString& user);
    static bool isActive(const ZOL_CString& user, const ZOL_CString& database);
    // Names of databases know no case. The result is the name as the instance writes it, or empty
    // when no such database is active.
    static ZOL_CString findActiveDatabase(const ZOL_CString& user, const ZOL_CString& database);
    static bool isSapInstance(const ZOL_CString& user);
    // As the instance is set; without a setting, instances with SAP are parallel.
    static bool isParallel(const ZOL_CString& user);
    // Several databases raise ZOL_MultipleDbsInInstanceException.
    static ZOL_CString getSingleDatabaseOfInstance(const ZOL_CString& user);

    // The words by which KV7 settings are switched on and off, in any letter case.
    static bool isTrueValue(const ZOL_CString& text);
    static bool isFalseValue(const ZOL_CString& text);
    // For programs that prepare these words first: there is nothing to do any more.
    static void setTrueValues() {}
    static void setFalseValues() {}

    // Partitions. The nodes file is read once; before that there are none.
    void readKv7NodesCfg();
    bool isMultiPartition() const { return mIsMultiPartition; }
    bool isTessel() const { return mIsTessel; }
    bool isWWQInstance() const { return mIsWWQ; }
    // From the partition's number to its host.
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> peekPartitions2Host() const;
    // Raises unless the partition runner reaches every partition.
    void isKV7ALLCmdOK();

    // Collect where the database lies. Abnormal tablespaces are logged, and raise in the end, when
    // everything has been collected.
    void getTablespacesLocal();
    // Of the current partition, with the storage paths. For a clone these take the place of the
    // containers of automatic storage.
    void getDBPathAndTablespacesLocal(bool isCloning, bool isWorkAroundQFIX);
    // Of the database on the other server.
    void getDBPathAndTablespaces();
    void dbGetLogPath();

    // What has been collected. The iterators stay valid until more is.
    ZOL_CString getDBPath() const { return mDBPathLong; }
    ZOL_CString peekLogPath() const;
    NameIterator peekDBTablespaceContainers() const;
    NameIterator getInvalidTablespacesIterator() const;
    // Those of the last collection only.
    const std::vector<ZOL_Kv7Tablespace>& peekTablespaces() const { return mTablespaces; }
    // Where automatic storage puts its containers, also those of the future.
    const std::vector<ZOL_CString>& peekStoragePaths() const { return mStoragePaths; }

    // The containers as a connection to the database tells them, each with a line feed behind it.
    ZOL_List<ZOL_CString> getDBTablespaceContainers();

    // The instance as a whole. isRunning logs an error when the state is not the expected one.
    bool isRunning(bool isExpected);
    void checkInstance(bool attach);
    // Any action but START_INSTANCE stops the instance. The output is that of the tool.
    void doInstance(const ZOL_CString& action, ZOL_CString& output);
    // The name under which the other server is catalogued.
    ZOL_CString getRemoteNodeName() const;

    void attachToLocalInstance();
    void detachFromInstance();
    void connectToDB();
    void disconnectDB();

    // Log what the library reports about a call of the program itself, which names itself by
    // message, line and file. 1 for an error, 0 otherwise.
    int SqlInfoPrint(const char* appMessage, sqlca* status, int line, const char* file);
    // 0 for success, 1 for an invalid handle, 2 for an error, 3 for anything else.
    int HandleInfoPrint(short handleType, int handle, short returnCode, const char* appMessage,
                        int line, const char* file);
    // All that the library knows about the handle; the code of the last record, or 0.
    int HandleDiagnosticsPrint(short handleType, int handle, const char* appMessage, int line,
                               const char* file);
    // Into the trace only.
    void HandleLocationPrint(short returnCode, const char* appMessage, int line, const char* file);

    void dbSwitchOffLogArchive();
    // The partition that later attachments and connections address, and the current one from then
    // on.
    void dbSetClientNode(short partition);

    // Run SQL statements through the command line processor, as the user of the process. The file
    // gets the output also when a statement fails, which raises with it.
    static void dbIssueSQLCmd(const ZOL_CString& statement, const ZOL_CString& outputFile,
                              const ZOL_CString& database, bool withoutHeadings);
    static bool isTableStmgDbsizeInfoExist(const ZOL_CString& database);
    static unsigned long getProtectSize(const ZOL_CString& database);

    // A copy of the database, on the host that holds it, gets new names and paths. The first step
    // works while the copy still has its old ones, and leaves files for the second, which may run
    // in another process with the same new names:
    //
    //     control.setNewNames("CLN", "kv7cln");
    //     control.doCreateRelocateCfgFile(false);
    //     control.doRelocateDB(output);
    //
    // An output is that of the last run of the tool. Partitions are worked on one after the other,
    // up to the first failure; those before it keep their change. After a failed relocation, begin
    // again with a new copy.
    static constexpr char RELOCATECFGFILE[] = "/tmp/relocate_cfg_file";

    void setNewNames(const ZOL_CString& database, const ZOL_CString& instance);
    void doCreateRelocateCfgFile(bool isWorkAroundQFIX);
    void doRelocateDB(ZOL_CString& output);

    // Parts of the two steps. The first writes the file of the current partition and adds its new
    // storage paths to the list; the others link new names to their siblings with the old ones.
    void createRelocateCfgFile(ZOL_List<ZOL_CString>* newStoragePaths);
    void createSoftLinkForDBPath(ZOL_CString newDatabasePath, ZOL_CString oldInstance);
    void createSoftLinkForStoragePath(ZOL_CString storagePath, ZOL_CString oldDatabase,
                                      ZOL_CString oldInstance);
    // The directory is for messages. A link that is there already stays.
    void createSoftLinkInWorkingDirectory(ZOL_CString directory, ZOL_CString target,
                                          ZOL_CString linkName);
    // Returns the previous one.
    ZOL_CString changeWorkingDirectory(ZOL_CString directory);

    // Initialise the copy as a standby, and make it consistent. The output of a roll-forward is
    // only told when it fails.
    void doIniDB(ZOL_CString& output);
    void doRollforwardDB(ZOL_CString& output);
    // On every partition.
    void doUpdateDbCfg(ZOL_CString parameter, ZOL_CString value);

    // The directories of the KV7 client: the database on the other server is catalogued under the
    // alias "R_" and its name, with its server as a node, and the local copy under its own name.
    // From then on, and when the entry is found, this object addresses the server by the node's
    // name, and the database by the alias.
    void doCatalogNode();
    void doCatalogDB();
    void doCatalogLocalDB();
    bool isNodeCataloged();
    bool isDBCataloged();
    // Finds the name of the local database behind the alias that this object was made with.
    ZOL_CString isDBAliasCataloged();

private:
    using PathsOfPartitions = ZOL_HashMap<unsigned int, ZOL_CString, ZOL_BasicType<unsigned int>>;

    class Attachment;
    class Activation;

    void LibLoad();
    int LibSymbols();

    // The same about the last call of our own. False for an error; the status of a warning stays
    // for the caller, who may refuse it.
    bool SqlInfoPrint(const char* appMessage, int line);
    void HandleInfoPrint(short handleType, int handle, short returnCode, const char* appMessage,
                         int line);

    void attachWithoutWarning(const char* appMessage, int line);
    void leaveInstance();
    void freeHandles();
    void activate();
    void deactivate();
    void getDatabaseConfiguration(kv7Configuration request, const char* appMessage, int line);

    void getSnapshots(bool isCloning, bool isWorkAroundQFIX);
    void getSnapshot(unsigned int type, bool isCloning, bool isWorkAroundQFIX);
    void addSnapshot(const ZOL_Kv7Snapshot& snapshot, bool isCloning, bool isWorkAroundQFIX);
    void addTablespace(const ZOL_Kv7Tablespace& tablespace, bool isCloning);
    void getAllStoragePaths();
    void addStoragePaths(const ZOL_CString& output);
    void addStoragePath(const ZOL_CString& line);
    void addUnlessListed(const ZOL_CString& path);
    void requireNormalTablespaces(bool isComplete) const;

    // Asks the instance unless checkInstance has.
    void requireDefaultDBPath();
    void requireNewNames() const;
    void linkNewNames(const ZOL_Kv7RelocationFiles& files);
    void createSoftLinkIn(const ZOL_CString& directory, const ZOL_CString& target,
                          const ZOL_CString& linkName);
    void runOnPartitions(const ZOL_Kv7Partitions& partitions,
                         const std::function<ZOL_CString(const ZOL_CString& partition)>& commandFor,
                         ZOL_CString& output) const;
    // Raises for a partition that has failed; an empty number is none.
    void requireNoFailure(const ZOL_CString& failedPartition) const;

    void requireCatalogued(const ZOL_CString& alias) const;
    bool findNode(const ZOL_CString& name);
    // In the database directory; the type is that of kv7DatabaseEntry. Empty without such an entry.
    ZOL_CString findDatabaseBehind(const ZOL_CString& alias, char type);

    // The outcome of the last call.
    sqlca mSqlca = {};
    unsigned int mPartitionNumber = 0;
    bool mIsWWQ = false;
    bool mIsMultiPartition = false;
    bool mIsTessel = false;
    bool mIsConnected = false;
    bool mIsAttached = false;
    bool mAbnormalTbspState = false;
    bool mNodesCfgRead = false;
    int mEnvHandle = 0;
    int mDbcHandle = 0;

    ZOL_CString mLibraryPath;
    ZOL_CString mDBServer;
    ZOL_CString mInstanceName;
    ZOL_CString mUser;
    ZOL_CString mPassword;
    ZOL_CString mDBName;
    ZOL_CString mDefaultDBPath;
    ZOL_CString mDBPathLong;

    // Partition numbers as the nodes file writes them; the list has them in its order.
    ZOL_List<ZOL_CString> mPartitionList;
    ZOL_HashSet<ZOL_CString, ZOL_CString> mPartitions2Host;

    std::vector<ZOL_Kv7Tablespace> mTablespaces;
    std::vector<ZOL_CString> mStoragePaths;
    ZOL_List<ZOL_CString> mTbspContList;
    ZOL_Set<ZOL_CString> mInvalidTablespaces;
    ZOL_HashSet<unsigned int, ZOL_CString, ZOL_BasicType<unsigned int>> mPartition2LogPath;

    // For relocating and cataloguing a copy of the database.
    unsigned short mAuthentication = 0;
    ZOL_CString mServiceName;
    bool mIsAutoStorageDb = false;
    PathsOfPartitions mPartition2Containers;
    PathsOfPartitions mPartition2StoragePaths;
    ZOL_CString mNewDBName;
    ZOL_CString mNewInstanceName;
    ZOL_CString mNewDBPath;
};

// The instance holds several databases, and nobody said which one is meant.
class ZOL_MultipleDbsInInstanceException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_MultipleDbsInInstanceException)
    explicit ZOL_MultipleDbsInInstanceException(LOGMODE logMode) : ZOL_Exception(logMode) {}
};
