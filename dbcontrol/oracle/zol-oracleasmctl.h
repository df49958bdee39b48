// Controls one ASM instance: asks for its disk groups, their failure groups, disks and files, and
// mounts, renames and drops disk groups.
//
//     ZOL_OracleAsmCtl control("/bin/su - grid -c ", "+ASM", "SYSASM");
//     control.getFailureGroupsOfGroup(control.getGroupNumberOfDiskGroup("DATA"), true);
//
// An object that exists stands for an instance that has answered. Names are written as ASM tells
// them: a disk group in other letters is another one.
#pragma once

#include <map>
#include <vector>

#include "dbcontrol/oracle/zol-oraclectlbase.h"
#include "library/base/zol-hashmap.h"
#include "library/base/zol-hashset.h"

class ZOL_OracleAsmCtl : public ZOL_OracleCtlBase {
public:
    using Names = ZOL_List<ZOL_CString>;
    using NameListIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;
    using NameMap = ZOL_HashMap<ZOL_CString, ZOL_CString, ZOL_ValHash<ZOL_CString>>;
    using NameIterator = ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString, ZOL_ValHash<ZOL_CString>>;
    using GroupIterator =
        ZOL_UnsafeMapIterator<ZOL_CString, unsigned long, ZOL_ValHash<ZOL_CString>>;

    // The prefix takes one command text for a shell, as "su -c" does.
    ZOL_OracleAsmCtl(const ZOL_CString& switchUserPrefix, const ZOL_CString& asmSid,
                     const ZOL_CString& asmRole);
    // Assigning another object raises ZOL_IllegalAccessException.
    ZOL_OracleAsmCtl& operator=(const ZOL_OracleAsmCtl& other);
    ~ZOL_OracleAsmCtl() noexcept(false) override {}

    // Raises when the instance does not answer any more.
    void checkInstanceAvailability();

    bool isAsm() override { return true; }
    void dbIssueSQLCmd(const ZOL_CString& sql, const ZOL_CString& outputFile, unsigned int lineSize,
                       bool quiet, bool unused, const ZOL_CString& role) override;
    // Quiet, and in the role of this control.
    void asmIssueSQLCmd(const ZOL_CString& sql, const ZOL_CString& outputFile,
                        unsigned int lineSize, bool unused);

    // Disk groups. The numbers are those of the beginning, or of the last update.
    void updateGroupNameToNrMapping();
    unsigned long getGroupNumberOfDiskGroup(const ZOL_CString& diskGroup) const;
    GroupIterator getGroupNameToNrIter() const;
    bool isDiskGroupAvailable(const ZOL_CString& diskGroup);
    bool isDiskGroupMounted(const ZOL_CString& diskGroup);
    // EXTERN, NORMAL or HIGH.
    ZOL_CString getRedundancyType(unsigned long groupNumber);

    // Failure groups and disks.
    Names getFailureGroupsOfGroup(unsigned long groupNumber, bool isOnline);
    Names getFailureGroupNamesWithMissingDisks(const ZOL_CString& diskGroup);
    unsigned int getNumberOfFailureGroups(unsigned long groupNumber);
    Names getDiskPathsOfGroup(unsigned long groupNumber, const ZOL_CString& failureGroup);
    // Ask these two before the disk group is dismounted: ASM cannot tell the disks of several
    // dismounted groups apart, and then they raise ASM_DISKS_UNKNOWN.
    Names getAllDiskPathsforGroup(const ZOL_CString& diskGroup);
    // Replaces what the map has of this disk group.
    void collectAllDiskLabelsforGroup(const ZOL_CString& diskGroup, NameMap& labels);
    // The device numbers of a disk under ASMLIB, as 8_17.
    static ZOL_CString getUniqueDiskIdentifierforASM(const ZOL_CString& diskPath);

    // The same for any number of disk groups and disks, by one session and by one login. Of the
    // failure groups only those with a disk that is online.
    struct DiskGroup {
        ZOL_CString name;
        ZOL_CString redundancyType;
        std::map<ZOL_CString, std::vector<ZOL_CString>> failureGroupToDiskPaths;
    };
    std::vector<DiskGroup> getDiskGroups(const ZOL_Collection<ZOL_CString>& names);
    static std::map<ZOL_CString, ZOL_CString> getUniqueDiskIdentifiersforASM(
        const std::vector<ZOL_CString>& diskPaths);

    // Files. All names of one file share a key; the names begin with "+" and the disk group.
    void addFilesOfDiskGroupToMaps(const ZOL_CString& diskGroup);
    NameIterator getFileName2UniqueKeyIter() const;
    NameIterator getUniqueKey2FileNameIter() const;
    // These three know a file by its short name.
    Names getAllFilesOfGroup(unsigned long groupNumber);
    ZOL_CString getFileNameFromFileNr(unsigned long fileNumber, unsigned long groupNumber);
    unsigned long getFileNrForFileInGroup(const ZOL_CString& fileName, unsigned long groupNumber);
    // From the device of a volume to its mount path, or to "Not registered".
    void getVolumeDeviceAndMountPath(unsigned long groupNumber, NameMap& volumes);

    // Change disk groups on the local instance; mountDiskgroup also on the other nodes of a
    // cluster, where a failure is only a warning.
    void mountDiskgroupSqlplus(const ZOL_CString& diskGroup);
    void unmountDiskgroupSqlplus(const ZOL_CString& diskGroup);
    void mountDiskgroup(const ZOL_CString& diskGroup);
    void dropDiskGroup(const ZOL_CString& diskGroup);
    void dropDisksInFailuregroup(const ZOL_CString& diskGroup, const ZOL_CString& failureGroup);
    // Their failures are only traced.
    void createDir(const ZOL_CString& path);
    void removeDir(const ZOL_CString& path);
    void deleteFiles(const Names& files);

    // Give the disk groups and disks of a clone their own names. renameDiskGroup needs the file
    // that generateRenamedgConfigFile writes, and a disk group that is not mounted.
    void generateRenamedgConfigFile(const Names& diskPaths, const ZOL_CString& diskGroup,
                                    const ZOL_CString& suffix);
    ZOL_CString renameDiskGroup(const ZOL_CString& diskGroup, const ZOL_CString& suffix);
    void relabelDisks(const Names& labels, const ZOL_CString& suffix);

    // Disk groups on the nodes of a cluster, through srvctl.
    ZOL_CString composeSrvctlDiskgroupCmd(const ZOL_CString& diskGroup, const ZOL_CString& nodes,
                                          const ZOL_CString& verb) const;
    bool getDiskgroupStateForNode(const ZOL_CString& diskGroup, const ZOL_CString& node);
    void getDiskgroupStatePerNode(const ZOL_CString& diskGroup, const Names& nodes, Names& mounted,
                                  Names& notMounted);
    void processDiskgroupSrvctl(const ZOL_CString& diskGroup, const Names& nodes,
                                const ZOL_CString& verb);
    void mountDiskgroupSrvctl(const ZOL_CString& diskGroup, const Names& nodes);
    void unmountDiskgroupSrvctl(const ZOL_CString& diskGroup, const Names& nodes);
    void unmountDiskgroupFromMountedNodesSrvctl(const ZOL_CString& diskGroup, const Names& nodes);

private:
    static constexpr char STATUS_QUERY[] = "SELECT status from v$instance";
    static constexpr char GROUP_NUMBERS_QUERY[] =
        "SELECT group_number,name from v$asm_diskgroup WHERE group_number != 0";

    void initAsmInstance();
    void takeGroupNumbers(const ZOL_SqlAnswer& answer);

    SqlSession session(unsigned int lineSize) const;
    ZOL_SqlAnswer ask(const ZOL_CString& sql, unsigned int lineSize);
    // The answer's words, or its lines where values may hold blanks.
    Names askForWords(const ZOL_CString& sql, unsigned int lineSize);
    Names askForLines(const ZOL_CString& sql, unsigned int lineSize);
    // In one session.
    std::vector<ZOL_SqlAnswer> askTogether(const std::vector<ZOL_CString>& questions);
    ZOL_SqlAnswer askForDisks(const char* column, const ZOL_CString& diskGroup);

    // A second form of a change, for the errors that allow it.
    struct Force {
        ZOL_CString sql;
        std::vector<const char*> errors;
    };
    void change(const ZOL_CString& sql, const Force& force);
    void changeDir(const ZOL_CString& path, const char* change);
    static void relabelDisk(const ZOL_CString& label, const ZOL_CString& newLabel);

    ZOL_HashMap<ZOL_CString, unsigned long, ZOL_ValHash<ZOL_CString>> mGroupNameToNr;
    NameMap mUniqueKey2FileName;
    ZOL_HashSet<ZOL_CString, ZOL_CString, ZOL_ValHash<ZOL_CString>> mFileName2UniqueKey;
    ZOL_CString mAsmSid;
    ZOL_CString mAsmRole;
};
