// Everything the checker knows of the storage road of one database: for every host, which file lies
// on which mount point, which file system, volume group and LUNs hold it, where the root volume
// group and those of the forbidden paths are, and what could not be resolved.
//
// The stages, and the sources that hold them (zol-collectoros-<subject>.cpp):
//
//     loadFiles            takes the files from the database's collector      files
//     collectData          resolves them once                                 collect
//       collectHosts         on each of several hosts, and copies the facts   hosts
//       addFiles             from file to mount point and file system         files, resolve
//       addMountsBelow       what is mounted below their directories          mounts
//       collectVgLists       from file system to volume group and LUNs        volumegroups
//       findForeign...       what else lies on the same LUNs                  disks
//     the queries          collect first when nobody has                      queries
//
// What a collector carries on is listed in zol-collectoros-fields.h. The local host's entries
// always stand under "localhost"; with only one host, a query for any host answers for it. Records
// that a query hands out stay the collector's. Where a host, a file type, a mount point or a volume
// group has no answer, ZOL_IllegalAccessException tells so.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <type_traits>
#include <vector>

#include "collectors/zol-collectoros-records.h"
#include "library/base/zol-owningmap.h"

class ZOL_CheckerCmdline;
class ZOL_CollectorApplication;

class ZOL_CollectorOs : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_CollectorOs, ZOL_Serializable, L"ZOL_CollectorOs", 1)

public:
    enum FILE_TYPE { DATA_FILE = 0, REDOLOG_FILE = 1, CONTROL_FILE = 2, OTHER_FILE = 3 };
    static const ZOL_CString LOCALHOST;

    using FileSystem = ZOL_CollectorOs_FileSystem;
    using LogicalVolume = ZOL_CollectorOs_LogicalVolume;
    using VolumeGroup = ZOL_CollectorOs_VolumeGroup;
    using PhysicalVolume = ZOL_CollectorOs_PhysicalVolume;

    template <class Value>
    using Map = ZOL_HashSet<ZOL_CString, Value, ZOL_ValHash<ZOL_CString>>;
    using Names = Map<ZOL_CString>;
    using NameSets = Map<ZOL_Set<ZOL_CString>>;
    using FileSystems = Map<FileSystem*>;
    using VolumeGroups = Map<VolumeGroup*>;
    using OsFileSystems = Map<ZOL_OsAdapterInterface::FileSystem*>;
    using OsVolumeGroups = Map<ZOL_OsAdapterInterface::VolumeGroup*>;

    explicit ZOL_CollectorOs(ZOL_CheckerCmdline& params) { setParams(params); }
    // Copies the facts; the copy has neither adapter nor command line.
    ZOL_CollectorOs(const ZOL_CollectorOs&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOs)

    void setParams(ZOL_CheckerCmdline& params) { mSession.mpParams = &params; }
    ZOL_CheckerCmdline* getParams() const;
    bool isNFSInstance() const { return mIsNFSInstance; }
    bool isDataCollected() const { return mIsDataCollected; }
    // Whether something on the disks could not be read. It may be readable when it is asked anew.
    bool hasUnreadableContents() const;
    // Reserved: answers an empty text.
    virtual ZOL_CString testMethod() { return ZOL_CString(); }

    // The adapter: the Python framework's, or the NFS one once the first file is found on NFS.
    virtual void initialize();
    void switchToNFS();
    ZOL_CountedPointer<ZOL_OsAdapterInterface> getOsInterface() const;

    // Loading the database's files.
    virtual void loadFiles(ZOL_CollectorApplication* application);
    virtual void addFiles(FILE_TYPE type);
    virtual void addFiles(const ZOL_CString& host, ZOL_UnsafeCollectionIterator<ZOL_CString>& files,
                          FILE_TYPE type);
    virtual void addFiles(ZOL_UnsafeCollectionIterator<ZOL_CString>& files, FILE_TYPE type);
    virtual void addPartitionForHost(const ZOL_CString& host, const ZOL_CString& partition);

    // Resolving them.
    virtual void collectData();
    virtual void collectVgLists(FILE_TYPE type);
    void createVgList(FILE_TYPE type);
    // Returns the file's mount point, empty when there is none.
    virtual ZOL_CString addFileToListOfFs(const ZOL_CString& file, FILE_TYPE type);
    // New records, owned by the caller; null when the adapter cannot tell.
    virtual VolumeGroup* getLocalVgForFile(const ZOL_CString& path);
    VolumeGroup* getLocalRootVg();
    // Here the adapter's failures pass through.
    virtual ZOL_CString getLocalVgNamefromFile(const ZOL_CString& path);
    virtual ZOL_CString getLocalRootVgName();
    // A file that is neither a data file nor a log file raises ZOL_Exception.
    ZOL_Set<VolumeGroup*> getVgsForFiles(const ZOL_Collection<ZOL_CString>& files,
                                         const ZOL_CString& host);
    virtual void prepareGetPVfromASMidentifier();
    // An unknown identifier gives an empty record.
    virtual ZOL_OnlyPointer<PhysicalVolume> getPVfromASMidentifier(const ZOL_CString& identifier);

    // What lies on a LUN of this host, as getBadFileSystemsHash tells it. The volume groups there
    // join the others.
    Names getFileSystemsOnLun(const ZOL_CString& lun, std::set<ZOL_CString>& volumeGroups) const;

    // Queries.
    // The data or log files of a partition and, behind them, what is mounted below its directories.
    ZOL_List<ZOL_CString> getFilesOf(ZOL_CollectorApplication& application,
                                     const ZOL_CString& partition, const ZOL_CString& host,
                                     FILE_TYPE type);
    bool isHasControlfiles();
    ZOL_Set<ZOL_CString> getVgList(FILE_TYPE type, ZOL_CString host);
    // Replaces the list, but for control files it appends, and only where they were collected.
    virtual void getMountPointsFromVg(const ZOL_CString& volumeGroup, FILE_TYPE type,
                                      ZOL_List<ZOL_CString>& mountPoints, ZOL_CString host);
    virtual FileSystem* getPFsForMountPoint(const ZOL_CString& mountPoint, FILE_TYPE type,
                                            ZOL_CString host);
    virtual VolumeGroup* getPVgForMountPoint(const ZOL_CString& mountPoint, FILE_TYPE type,
                                             ZOL_CString host);
    // Whether a snapshot cannot keep two volume groups with files of these types apart: they are
    // one, or have a disk in common.
    bool areCopiedTogether(const ZOL_CString& volumeGroup, FILE_TYPE type, const ZOL_CString& other,
                           FILE_TYPE otherType, ZOL_CString host);
    // Null when the host's root volume group was not found.
    virtual VolumeGroup* getRootVg(ZOL_CString host);
    // The name of the volume group that holds a forbidden path; empty when there is none.
    virtual ZOL_CString getForbiddenVg(const ZOL_CString& path, ZOL_CString host);
    virtual OsVolumeGroups getVgMaps(FILE_TYPE type);
    Map<Names>& getBadFsTypeList();
    NameSets& getOsErrorFileList();
    FileSystems& getMhsMountPoint2ControlFs();
    NameSets& getMhsMountPoint2ControleFileList();
    OsFileSystems& getMhsMountPoint2DataFileFs();
    // Null for a host that has none.
    FileSystems* getMhsMountPoint2Fs(ZOL_CString host, FILE_TYPE type);
    Names* getMhsFile2MountPoint(ZOL_CString host, FILE_TYPE type);
    NameSets& getMhsMountPoint2FileList(ZOL_CString host, FILE_TYPE type);
    NameSets& getMhsMountPoint2DataFileList();
    // What else lies on the disks of the database: file systems with their volume groups or
    // devices. Where none of its file systems is known, a volume group stands for itself, and so
    // do devices with other data, as "/dev/sdb2 (swap)". What could not be read stands here by the
    // reason, with an empty text. Where the disk holds the system, only the mount points of the
    // database there are told, each with "/".
    bool hasBadFileSystems(ZOL_CString host);
    Names getBadFileSystemsHash(ZOL_CString host);

    // Several hosts: each gets a collector with its own files and sends back what it found.
    virtual void copyFileList(ZOL_CollectorOs* source, ZOL_CollectorOs* target,
                              const ZOL_CString& host, FILE_TYPE type);
    virtual ZOL_OnlyPointer<ZOL_CollectorOs> getOsDataFromHost(const ZOL_CString& host,
                                                               ZOL_CollectorOs* input);
    virtual void copyDataFromHost(const ZOL_CString& host, ZOL_CollectorOs* source);
    static void copyValuesHost2MountPoint(const ZOL_CString& sourceHost, ZOL_CollectorOs* source,
                                          const ZOL_CString& targetHost, ZOL_CollectorOs* target,
                                          FILE_TYPE type);
    static void copyValuesHost2Fs(const ZOL_CString& sourceHost, const ZOL_CollectorOs* source,
                                  const ZOL_CString& targetHost, ZOL_CollectorOs* target,
                                  FILE_TYPE type);
    static void copyValuesHost2Vg(const ZOL_CString& sourceHost, const ZOL_CollectorOs* source,
                                  const ZOL_CString& targetHost, ZOL_CollectorOs* target,
                                  FILE_TYPE type);
    static void copyValuesHost2FileList(const ZOL_CString& sourceHost,
                                        const ZOL_CollectorOs* source,
                                        const ZOL_CString& targetHost, ZOL_CollectorOs* target,
                                        FILE_TYPE type);
    // On the host's side: takes the file lists, and separately the forbidden paths, of the input.
    virtual void recordInput(ZOL_CollectorOs* input);
    void recordForbiddenFiles(const ZOL_CollectorOs& input);
    // Carries the run's log back to the parent.
    virtual void recordLog();
    virtual bool hasLogContents() const { return !mLogContents.isNull(); }
    virtual ZOL_CString getLogContents() const { return mLogContents; }

protected:
    // To be read from a stream.
    ZOL_CollectorOs() = default;

    void useOsInterface(const ZOL_CountedPointer<ZOL_OsAdapterInterface>& adapter);

    // Gives the answer of getOsDataFromHost. A collector that can ask several hosts at once begins
    // to ask this one here, and the result waits for the answer. The input lives until then.
    using HostAnswer = std::function<ZOL_OnlyPointer<ZOL_CollectorOs>()>;
    virtual HostAnswer askHost(const ZOL_CString& host, ZOL_CollectorOs* input);

    // The partition through which each host is reached.
    Names mhsHost2Partition;

private:
    struct Answers;
    // What belongs to this process: it is neither copied nor written. Arrays are indexed by file
    // type.
    struct Session {
        Session() = default;
        Session(const Session&) {}

        ZOL_CheckerCmdline* mpParams = nullptr;
        ZOL_CountedPointer<ZOL_OsAdapterInterface> mOsInterface;
        ZOL_OwningMap<ZOL_CString, ZOL_OsAdapterInterface::FileSystem> mhsMountPoint2OsFs[3];
        ZOL_OwningMap<ZOL_CString, ZOL_OsAdapterInterface::VolumeGroup> mhsVgName2OsVg[3];
        std::shared_ptr<Answers> mAnswers;
        // The logical volumes with database files, by their paths.
        std::set<ZOL_CString> mDatabaseVolumes;
    };

    // Return the type or refuse it. All but OTHER_FILE have files; those of control files are not
    // kept per host.
    static FILE_TYPE ofFiles(FILE_TYPE type);
    static FILE_TYPE perHost(FILE_TYPE type);
    // See zol-collectoros-fields.h.
    enum FieldUse : int;
    template <int use>
    using Use = std::integral_constant<int, use>;
    template <class Visitor, class... Collectors>
    static void visitFields(const Visitor& visit, Collectors&... of);

    void collectLocalHost();
    void collectHosts();
    std::unique_ptr<ZOL_CollectorOs> inputFor(const ZOL_CString& host);
    void moveFilesToLocalhost();
    void resolve(Names& files, FILE_TYPE type);
    // Returns them with their mount points.
    using FurtherFiles = std::vector<std::tuple<FILE_TYPE, ZOL_CString, ZOL_CString>>;
    FurtherFiles addMountsBelow();
    // In the log, once for all files and volume groups that it concerns.
    void report(const ZOL_Exception& failure);
    // Both return the mount point under which the file system is known.
    ZOL_CString resolveMountPoint(const ZOL_CString& mountPoint, FILE_TYPE type);
    ZOL_CString findFileSystem(const ZOL_CString& mountPoint, FILE_TYPE type);
    void addVolumeGroupOf(ZOL_OsAdapterInterface::FileSystem& fileSystem,
                          const ZOL_CString& mountPoint, FILE_TYPE type);
    void findForeignContents();
    // Those on a LUN that holds the system as well.
    void addFilesBesideSystem(const ZOL_CString& lun, const ZOL_CString& rootGroup);
    using GroupsByName = std::map<ZOL_CString, ZOL_OsAdapterInterface::VolumeGroup*>;
    // In the database's own groups, and in the others that lie on its LUNs.
    void findForeignVolumes(const GroupsByName& ownGroups, std::set<ZOL_CString> groupsThere);
    // Returns whether there are any.
    bool findForeignVolumes(ZOL_OsAdapterInterface::VolumeGroup& volumeGroup);
    void addForeign(const ZOL_CString& name, const ZOL_CString& place);
    bool holdsDatabaseFiles(ZOL_OsAdapterInterface::FileSystem& fileSystem) const;
    // It holds the files of former times, and is foreign only while somebody has mounted it.
    bool isSnapshotOfDatabase(ZOL_OsAdapterInterface::LogicalVolume& volume) const;
    bool isUsedByDatabase(const ZOL_CString& mountPoint) const;
    // Where the local host's records and files of a type stand.
    FileSystems& localFileSystems(FILE_TYPE type);
    VolumeGroups& localVolumeGroups(FILE_TYPE type);
    NameSets& localFileLists(FILE_TYPE type);

    // The name under which the host's facts stand; with collectedHost they are collected first.
    ZOL_CString keyOfHost(const ZOL_CString& host) const;
    ZOL_CString collectedHost(const ZOL_CString& host);

    Session mSession;
    bool mIsFileListLoaded = false;
    bool mIsDataCollected = false;
    bool mIsNfsChecked = false;
    bool mIsNFSInstance = false;
    ZOL_CString mLogContents;

    Map<ZOL_OwningMap<ZOL_CString, FileSystem>> mhsMountPoint2Fs[2];
    ZOL_OwningMap<ZOL_CString, FileSystem> mhsMountPoint2ControlFs;
    Map<ZOL_OwningMap<ZOL_CString, VolumeGroup>> mhsVgName2Vg[2];
    ZOL_OwningMap<ZOL_CString, VolumeGroup> mhsControlVgName2Vg;
    Map<Names> mhsHost2FileList[2];
    Names mhsControlFile2MountPoint;
    Map<NameSets> mhsMountPoint2FileList[2];
    NameSets mhsMountPoint2ControlFileList;
    ZOL_OwningMap<ZOL_CString, VolumeGroup> mhsHost2RootVg;
    NameSets mOsErrorFileList;
    Map<Names> mBadFsTypeList;
    Map<Names> mhsBadFS2VgName;
    ZOL_Set<ZOL_CString> mForbiddenFiles;
    Map<ZOL_OwningMap<ZOL_CString, VolumeGroup>> mhsForbiddenFiles2Vg;
};
