// The CLIENT section: how the database of one host and partition is backed up by snapshots.
//
// The getters apply the rules of their keywords and raise when a value breaks them, so they are the
// section's validation as well. Some of them ask the environment for what the profile does not say,
// KDR_ and the keyword, and keep the value in the section: all but that of the volume manager.
#pragma once

#include <ctime>
#include <optional>
#include <utility>
#include <vector>

#include "profile/zol-profilekeyword.h"
#include "profile/zol-useatparameter.h"

class ZOL_ZephmarkProfileClient : public ZOL_Profile {
    ZOL_SERIALIZABLE(ZOL_ZephmarkProfileClient, ZOL_Profile, L"ZOL_ZephmarkProfileClient", 2)

public:
    // One DEVICE_CLASS statement.
    class DeviceClassSection;

    // The place of the word in V_APPLICATION_TYPE.
    enum ApplicationType : int {
        AUTO,
        SAP,
        KV7,
        ORACLE,
        SAP_ORACLE,
        GENERIC,
        VMWARE,
        GENERIC_ZNRX
    };
    // The place of the word in V_VOLUME_MGR.
    enum VolumeManager : int { LVM, ASM };
    // One of the first three and any of the others, as bits.
    enum RqvBackupType : int {
        RQV_BACKUP_NO = 0,
        RQV_BACKUP_YES = 1,
        RQV_BACKUP_RQV_ONLY = 2,
        RQV_BACKUP_MANDATE = 4,
        RQV_BACKUP_LATEST = 8
    };

    static constexpr const char* K_APPLICATION_TYPE = "APPLICATION_TYPE";
    static constexpr const char* K_BACKUPIDPREFIX = "BACKUPIDPREFIX";
    static constexpr const char* K_TARGET_DATABASE_SUSPEND = "TARGET_DATABASE_SUSPEND";
    static constexpr const char* K_LVM_FREEZE_THAW = "LVM_FREEZE_THAW";
    static constexpr const char* K_EXTERNAL_LVM_PLUGIN = "EXTERNAL_LVM_PLUGIN";
    static constexpr const char* K_IGNORE_LVM_MIRROR_CHECK_ERROR = "IGNORE_LVM_MIRROR_CHECK_ERROR";
    static constexpr const char* K_DEVICE_TYPE = "DEVICE_CLASS";
    static constexpr const char* K_HA_CLUSTER = "PARTITION_GROUP";
    static constexpr const char* K_DELETE_FORCE = "DELETE_FORCE";
    static constexpr const char* K_NEGATIVE_LIST = "NEGATIVE_LIST";
    static constexpr const char* K_VOLUME_MGR = "VOLUME_MGR";
    static constexpr const char* K_RQV_BACKUP = "RQV_BACKUP";
    static constexpr const char* K_RQV_BACKUP_FROM_SNAPSHOT = "RQV_BACKUP_FROM_SNAPSHOT";
    static constexpr const char* K_USE_FOR = "USE_FOR";
    static constexpr const char* K_OFFLOAD_SECTION_TO_USE = "OFFLOAD_SECTION_TO_USE";
    static constexpr const char* K_MAX_VERSIONS = "MAX_VERSIONS";
    static constexpr const char* K_MAX_SNAPSHOT_VERSIONS = "MAX_SNAPSHOT_VERSIONS";
    static constexpr const char* K_BACKUPID = "BID";
    static constexpr const char* K_ALLOW_FULL_FILE_BACKUP = "ALLOW_FULL_FILE_BACKUP";
    static constexpr const char* K_CALLED_FROM_ERP = "CALLED_FROM_ERP";
    static constexpr const char* K_TIMEOUT_PARTITION = "TIMEOUT_PARTITION";
    static constexpr const char* K_TIMEOUT_PREPARE = "TIMEOUT_PREPARE";
    static constexpr const char* K_TIMEOUT_FLASH = "TIMEOUT_FLASH";
    static constexpr const char* K_TIMEOUT_VERIFY = "TIMEOUT_VERIFY";
    static constexpr const char* K_TIMEOUT_CLOSE = "TIMEOUT_CLOSE";
    static constexpr const char* K_TIMEOUT_FLASHRESTORE = "TIMEOUT_FLASHRESTORE";
    static constexpr const char* K_TIMEOUT_COMPLETERESTORE = "TIMEOUT_COMPLETERESTORE";
    static constexpr const char* K_GLOBAL_SYSTEM_IDENTIFIER = "GLOBAL_SYSTEM_IDENTIFIER";
    static constexpr const char* K_ENHANCED_PARTITIONING = "ENHANCED_PARTITIONING";
    static constexpr const char* K_INFILE = "INFILE";
    static constexpr const char* K_PRE_FLASH_CMD = "PRE_FLASH_CMD";
    static constexpr const char* K_POST_FLASH_CMD = "POST_FLASH_CMD";

    static constexpr const char* V_APPLICATION_TYPE[] = {
        "AUTO", "SAP", "KV7", "ORACLE", "SAP_ORACLE", "GENERIC", "VMWARE", "GENERIC_ZNRX", nullptr};
    static constexpr const char* V_VOLUME_MGR[] = {"LVM", "ASM", nullptr};
    static constexpr const char* V_SUSPEND_TYPE[] = {"NO", "YES", "OFFLINE", nullptr};
    static constexpr const char* V_RQV_BACKUP_TYPE[] = {"NO",      "YES",    "RQV_ONLY",
                                                        "MANDATE", "LATEST", nullptr};
    static constexpr const char* V_AUTO_FREEZE = "AUTO";
    static constexpr const char* V_NO_CHECK = "NO_CHECK";
    static constexpr const char* V_WARN = "WARN";
    static constexpr const char* V_ERROR = "ERROR";
    static constexpr const char* V_ADAPTIVE = "ADAPTIVE";
    static constexpr const char* V_OFFLOAD = "OFFLOAD";
    static constexpr const char* V_OFFLOAD_KV7STANDBY = "OFFLOAD_KV7STANDBY";
    // Seconds.
    static constexpr const char* DEFAULT_TIMEOUT = "3600";
    static constexpr const char* DEFAULT_FLASH_TIMEOUT = "120";
    static constexpr long BACKUPID_LEN = 6;

    // -1 for a database without partitions.
    explicit ZOL_ZephmarkProfileClient(int partitionNumber);
    ZOL_ZephmarkProfileClient(const ZOL_ZephmarkProfileClient&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_ZephmarkProfileClient)
    void initParameterDescriptors();

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    ParameterDescriptor getParameterDescriptor(const ZOL_CString& key) override;
    ZOL_CString createDefaultValueString(ZOL_CString key, int instance, bool& computed) override;
    void validateData(ZOL_CString key) override;
    void checkKeywords(Values& allowed) override;

    // The device classes that the statements of DEVICE_CLASS or RQV_BACKUP name.
    virtual Values getReferencedDeviceClasses(ZOL_CString keyword);
    // The device classes of the one statement that applies at the time.
    virtual Values getDeviceClass(tm time);
    // Hooks for derived sections: this one keeps no database names.
    virtual ZOL_CString getOriginalDatabaseName() { return ""; }
    virtual void setOriginalDatabaseName(ZOL_CString) {}
    virtual ZOL_CString getCloneDatabaseName() { return ""; }
    virtual void setCloneDatabaseName(ZOL_CString) {}
    virtual ZOL_CString getNegativeListProperty();

    ApplicationType getApplicationType();
    VolumeManager getVolumeManager();
    // The place of the word in V_SUSPEND_TYPE.
    int getSuspendType();
    // "YES", "NO" or "AUTO".
    ZOL_CString getLvmFreeze();
    bool hasAutomaticFreezePolicy();

    // Seconds. The static form serves other sections with such keywords.
    static int getTimeoutOfPhase(ZOL_Profile& profile, ZOL_CString keyword);
    int getTimeoutOfPhase(ZOL_CString keyword);

    ZOL_CString getGlobalSystemIdentifier(ZOL_CString name);
    ZOL_CString getBackupIdPrefix();
    // The partition group that holds the section's partition.
    ZOL_CString getHaClusterName();
    bool isVolumeSharingEnabled();
    ZOL_List<short> getNodesForPartitionGroupName(ZOL_CString groupName);
    bool doCreateConsolidatedPartitionMessage();

    // Existing files, or an empty text.
    ZOL_CString getInFile();
    ZOL_CString getExternalLvmPlugin();
    ZOL_CString getPreFlashCmdFile();
    ZOL_CString getPostFlashCmdFile();

    ZOL_CString getIgnoreLvmMirrorCheckError();
    ZOL_CString getAllowFullFileBackup();
    bool isFullFileBackupAllowed();
    bool isDeleteForce();

    // Raises when two DEVICE_CLASS statements can apply at one time.
    void checkDeviceClassParameterConsistency();
    // Raises for device classes that are referred to, but not among the existing ones.
    void assertDeviceClasses(Values& existing);
    // The same for other sections: keywords, and the device classes that they name.
    using References = std::initializer_list<std::pair<ZOL_CString, Values>>;
    static void assertDeviceClasses(References references, const Values& existing);
    // With the prefix that device sections have in a profile, "DEVICE_CLASS:STANDARD".
    static ZOL_CString withPrefix(const ZOL_CString& deviceClass);

    // Whether and how a backup of the device class goes to tape. The class stands with its prefix,
    // "DEVICE_CLASS:STANDARD".
    RqvBackupType getRqvBackupType(ZOL_CString deviceClass, ZOL_CString& offloadSection);
    static ZOL_CString getRqvBackupTypeAsString(RqvBackupType type);
    bool isOffloadTapeBackup(ZOL_CString deviceClass);
    // Ends one RQV_BACKUP statement; the one without USE_FOR holds for all other device classes.
    void finalizeRqvBackupTypeStatement(Values& options, Values& globalOptions, bool& hasUseFor);
    ZOL_CString getRqvBackupFromSnapshotKeyword();
    void setOffloadSupport(bool isSupported);
    void setOffloadSectionName(ZOL_CString name);

    // How many snapshots are kept: as many as there is room for, or a number.
    ZOL_CString getMaxSnapshotVersionsKeyword();
    bool hasAdaptiveVersioning();
    int getMaxVersions();
    // Whether both sections keep versions and freeze alike. The flag decides nothing.
    bool isEquivalent(ZOL_ZephmarkProfileClient& other, bool unused);

    // What is done about files that a snapshot would catch by accident: a level of checks, or the
    // file that lists the expected ones.
    bool hasNegativeNoCheck();
    bool hasNegativeError();
    bool hasNegativeWarning();
    bool hasNegativeList();
    ZOL_CString getNegativeList();
    void setNegativeList(ZOL_CString value);

    ZOL_CString getZephmarkType() const { return mZephmarkType; }
    void setZephmarkType(ZOL_CString type) { mZephmarkType = type; }
    void setVerifyConfig(bool isVerifying) { mVerifyConfig = isVerifying; }
    void setAdminAssistanceSupport(bool isSupported) { mAdminAssistanceSupport = isSupported; }
    bool isKv7Standby() const { return mKv7Standby; }
    Values& peekToleratedAdditionalFiles() { return mToleratedAdditionalFiles; }
    void setToleratedAdditionalFiles(Values& files) { mToleratedAdditionalFiles = files; }
    void addToleratedAdditionalFile(ZOL_CString file) { mToleratedAdditionalFiles.append(file); }

private:
    static const ZOL_ProfileKeywords<ZOL_ZephmarkProfileClient> KEYWORDS;

    // Whether a derived section has keywords of its own for snapshots of SAP on Oracle.
    bool hasSnapshotKeywords();
    // The value of a keyword without default, or that of its environment variable, which the
    // section may keep.
    std::optional<ZOL_CString> findValue(const ZOL_CString& keyword, bool isKept);
    // Whether the file systems can be frozen without harm to the database.
    bool isFreezeAllowed();
    // The PARTITION_GROUP statements.
    std::vector<Values> getPartitionGroups();
    // Empty when none of them holds the partition.
    ZOL_CString findPartitionGroup();
    DeviceClassSection getDeviceClassSection(int instance);
    ZOL_CString getDeviceClassText(int instance);
    // Runs what reads the values of the statement, and adds it to the message about a wrong one.
    template <class Read>
    auto readDeviceClass(int instance, Read read);
    // The words of all statements, or of the default.
    Values getRqvBackupWords(const ZOL_CString& keyword);
    ZOL_CString getVersions();

    int mPartitionNumber;
    bool mVerifyConfig = false;
    ZOL_CString mZephmarkType;
    bool mOffloadSupport = true;
    bool mAdminAssistanceSupport = false;
    bool mKv7Standby = false;
    Values mToleratedAdditionalFiles;
};

class ZOL_ZephmarkProfileClient::DeviceClassSection : public ZOL_UseatParameter {
    ZOL_SERIALIZABLE(DeviceClassSection, ZOL_UseatParameter,
                     L"ZOL_ZephmarkProfileClient::DeviceClassSection", 1)

public:
    static constexpr const char* K_DEVICE_CLASS = K_DEVICE_TYPE;
    static constexpr const char* K_ON_DBPARTITIONNUMS = "ON_DBPARTITIONNUMS";

    DeviceClassSection() : ZOL_UseatParameter(K_DEVICE_CLASS) {}
    DeviceClassSection(const DeviceClassSection&) = default;
    ZOL_REFUSE_ASSIGNMENT(DeviceClassSection)

    // With their prefix, "DEVICE_CLASS:STANDARD".
    Values getDeviceClasses();
    // Empty for all partitions.
    ZOL_List<int> getPartitions();
    bool match(tm time, int partition);
    bool overlaps(DeviceClassSection& other);
};
