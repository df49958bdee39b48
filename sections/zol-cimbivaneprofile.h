// A DEVICE_CLASS section for a backup: how the copy-services server of the storage is reached, how
// copies are made, and where they go.
//
// The section is built on the ZOL_ZephmarkProfileDevice of the device class, which answers every
// keyword that it does not hold itself. Behind that one lie defaults for the type of the storage.
// The getters apply the rules of their keywords and raise when a value breaks them, so they are the
// section's validation as well.
#pragma once

#include "repository/zol-snapshotbackup.h"
#include "sections/zol-zephmarkprofiledevice.h"

class ZOL_CimBivaneProfile : public ZOL_StorageProfile {
    ZOL_SERIALIZABLE(ZOL_CimBivaneProfile, ZOL_StorageProfile, L"ZOL_CimBivaneProfile", 4)

public:
    using BivaneReference = ZOL_SnapshotBackup::BivaneReference;
    using Lvm = ZOL_ZephmarkProfileDevice::Lvm;

    static constexpr const char* K_COPYSERVICES_PRIMARY_SERVERNAME =
        "COPYSERVICES_PRIMARY_SERVERNAME";
    static constexpr const char* K_COPYSERVICES_SECONDARY_SERVERNAME =
        "COPYSERVICES_SECONDARY_SERVERNAME";
    static constexpr const char* K_COPYSERVICES_SERVERPORT = "COPYSERVICES_SERVERPORT";
    static constexpr const char* K_COPYSERVICES_USERNAME = "COPYSERVICES_USERNAME";
    static constexpr const char* K_COPYSERVICES_USERNAME_DEFAULT = "superuser";
    static constexpr const char* K_COPYSERVICES_COMMPROTOCOL = "COPYSERVICES_COMMPROTOCOL";
    static constexpr const char* K_COPYSERVICES_CERTIFICATEFILE = "COPYSERVICES_CERTIFICATEFILE";
    static constexpr const char* K_COPYSERVICES_TIMEOUT = "COPYSERVICES_TIMEOUT";
    static constexpr const char* K_COPYSERVICES_REMOTE_USERNAME = "COPYSERVICES_REMOTE_USERNAME";
    static constexpr const char* K_COPYSERVICES_REMOTE_SERVERNAME =
        "COPYSERVICES_REMOTE_SERVERNAME";
    static constexpr const char* K_ZEPHMARK_TYPE = "ZEPHMARK_TYPE";
    static constexpr const char* K_QPM_CONTROL_DIR = "QPM_CONTROL_DIR";
    static constexpr const char* K_TRACEFLAGS = "TRACEFLAGS";
    static constexpr const char* K_SPACE_WARNING = "SPACE_WARNING";
    static constexpr const char* K_PROD_IGROUP = "PROD_INITIATOR_GROUP";
    static constexpr const char* K_BACK_IGROUP = "BACK_INITIATOR_GROUP";
    static constexpr const char* K_FRONTEND = "FRONTEND";
    static constexpr const char* K_BACKEND = "BACKEND";
    static constexpr const char* K_IGNORE_PSI = "IGNORE_PSI";
    static constexpr const char* K_MVR_COPY_RATE = "MVR_COPY_RATE";
    static constexpr const char* K_MVR_CLEAN_RATE = "MVR_CLEAN_RATE";
    static constexpr const char* K_MVR_GRAIN_SIZE = "MVR_GRAIN_SIZE";
    static constexpr const char* K_NQF = "NQF";
    // Profiles hold the keyword with this prefix.
    static constexpr const char* K_ENABLE_CHANGE_VOLUMES_FOR_GLOBAL_MIRROR_RELATIONS =
        "K_ENABLE_CHANGE_VOLUMES_FOR_GLOBAL_MIRROR_RELATIONS";
    static constexpr const char* K_ENABLE_SCSI_PAGE83_LOOKUP = "ENABLE_SCSI_PAGE83_LOOKUP";
    static constexpr const char* K_DOWNGRADE_MOUNT_ONLY = "DOWNGRADE_MOUNT_ONLY";
    static constexpr const char* K_DOWNGRADE_MOUNT_AND_RESTORE_ONLY =
        "DOWNGRADE_MOUNT_AND_RESTORE_ONLY";

    static constexpr const char* V_NO_CERTIFICATE = "NO_CERTIFICATE";
    static constexpr const char* V_PROTOCOL[] = {"HTTPS", "HTTP", nullptr};
    static constexpr const char* V_ZEPHMARK_TYPE[] = {"INCR", "COPY", "NOCOPY", nullptr};
    static constexpr const char* V_AUTO = "AUTO";
    static constexpr const char* DEFAULT_STORAGE_SYSTEM_ID = "DEFAULT_STORAGE_SYSTEM_ID";
    // What the pattern of TARGET_NAMING must hold.
    static constexpr const char* mSource = "%SOURCE";
    static constexpr const char* mTargetSet = "%TARGETSET";
    // Ports above the first, up to the second.
    static constexpr int mMinPort = 1024;
    static constexpr int mMaxPort = 65535;
    static constexpr int mMaxTargetNaming = 15;

    // An empty section without defaults.
    ZOL_CimBivaneProfile();
    // Takes the device class over, and the reference, which may be empty.
    ZOL_CimBivaneProfile(ZOL_CString ntrDir, bool trace,
                         ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
                         ZOL_OnlyPointer<BivaneReference> reference);
    ZOL_CimBivaneProfile(const ZOL_CimBivaneProfile& other);
    // Keeps its own production host, target set and reference.
    ZOL_CimBivaneProfile& operator=(const ZOL_CimBivaneProfile& other);
    ~ZOL_CimBivaneProfile() noexcept(false) override;

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    ParameterDescriptor getParameterDescriptor(const ZOL_CString& key) override;
    ZOL_CString createDefaultValueString(ZOL_CString key, int instance, bool& computed) override;
    using ZOL_Profile::replaceProperties;
    // Target sets in a file and by name exclude each other: setting one way removes the other.
    void replaceProperties(ZOL_CString key, const Values& values) override;
    void replacePropertiesForInstance(ZOL_CString key, int instance, const Values& values) override;
    void validateData(ZOL_CString key) override;

    // YES, NO or AUTO. Empty when not set.
    virtual ZOL_CString getUseWriteableSnapshots();
    virtual ZOL_CString getCopyServicesAdapterName();

    // The copy-services server.

    ZOL_CString getCopyServicesServerName();
    ZOL_CString getCopyServicesBackupServerName();
    ZOL_CString getCopyServicesUserName();
    ZOL_CString getPassword();
    // The place of the word in V_PROTOCOL.
    enum Protocol { HTTPS, HTTP };
    int getCopyServicesProtocol();
    // Empty for storage without such a server.
    ZOL_CString getCopyServicesServerPort();
    bool hasCertificateFile();
    // NO_CERTIFICATE when there is none.
    ZOL_CString getCopyServicesCertificateFile();
    ZOL_CString getCopyServicesTimeout();
    ZOL_CString getCopyServicesRemoteServerName();
    ZOL_CString getCopyServicesRemoteUserName();

    // The copies.

    // The place of the word in V_ZEPHMARK_TYPE.
    enum ZephmarkType { INCR, COPY, NOCOPY };
    int getZephmarkType();
    bool isAllowNocopyZephmark();
    // Percent.
    ZOL_CString getMvrCopyRate();
    ZOL_CString getMvrCleanRate();
    // Kilobytes.
    ZOL_CString getMvrGrainSize();
    bool isEnableChangeVolumesForGlobalMirrorRelations();
    // Hours; 0 never reconciles.
    unsigned int getReconInterval();
    ZOL_CString getRestoreForce();
    ZOL_CString getSpaceWarning();
    ZOL_CString getSnapshotPolicy() { return "ADAPTIVE"; }
    ZOL_CString getMaxVersions() { return "0"; }

    // Target sets.

    // Raises when the keywords for target sets contradict each other or the type of the storage.
    TargetSetType getTargetSetType();
    // The pattern for the names of target volumes.
    ZOL_CString getTargetNaming();
    bool hasTargetSets() const { return mpoTargetSet.isValid(); }
    // Null when there is none.
    ZOL_TargetSet* peekTargetSet() const { return mpoTargetSet.peek(); }

    // Hosts, users and files.

    // A host, or NONE or PREASSIGNED_VOLUMES.
    ZOL_CString getCopyServicesBackupHostName();
    // Empty when not set.
    ZOL_CString getCopyServicesTakeoverHostName();
    // The production host, and this host, when not set.
    ZOL_CString getProdInitiatorGroup();
    ZOL_CString getBackInitiatorGroup();
    // The owner of the product's files.
    ZOL_CString getDatabaseUser();
    ZOL_CString getBackupUser() { return getDatabaseUser(); }
    // Existing files, or empty.
    ZOL_CString getFrontend();
    ZOL_CString getBackend();
    ZOL_CString getQpmControlDir();
    ZOL_CString getQpmControlFile();
    ZOL_CString getNtrDir() const { return mNtrDir; }
    ZOL_CString getProductionHostname() const { return mProductionHost; }
    ZOL_CString getBackupUserEnv() { return ""; }
    ZOL_CString getInstHome() { return ""; }

    // Switches.

    // YES or NO.
    ZOL_CString getTrace() const { return mTrace ? V_YES : V_NO; }
    ZOL_CString getTraceFlags();
    ZOL_CString getIgnorePsi();
    ZOL_CString getSupportAdminAssistant() { return V_NO; }
    bool isSCSIPage83LookupEnabled();
    // Raises when the storage framework found is another build than the program was made for. The
    // keyword NQF names another one to expect.
    void validateNqfVersion(ZOL_CString builtinCommitHash, ZOL_CString foundCommitHash,
                            ZOL_CString location);

    // The transfer attributes. The getters raise when there are none.

    bool hasTransferAttributes() const { return mpoLvmData.isValid(); }
    void setTransferAttributes(const Lvm& attributes) { mpoLvmData = new Lvm(attributes); }
    ZOL_CString getExternalLvmPlugin() const { return mpoLvmData->externalLvmPlugin; }
    ZOL_CString getLvmFreezeThaw() const { return mpoLvmData->lvmFreezeThaw; }
    bool hasAutomaticFreezePolicy() const { return mpoLvmData->automaticFreezePolicy; }
    // Seconds for the storage, two fewer than the whole freeze may take.
    unsigned long getLvmFreezeTimeout() const;
    ZOL_CString getDiskMapperScript() const { return mpoLvmData->diskMapperScript; }
    ZOL_CString getIgnoreLvmMirrorCheckError() const {
        return mpoLvmData->ignoreLvmMirrorCheckError;
    }
    // DUMMY for a name that is not known.
    ZOL_CString getOriginalDatabaseName() const;
    ZOL_CString getCloneDatabaseName() const;
    ZOL_CString getOriginalInstance() const;
    ZOL_CString getCloneInstance() const;
    // No without transfer attributes.
    bool isForceCloneDatabase() const;

    // Null when there is none.
    BivaneReference* peekBivaneReference() const { return mpoBivaneReference.peek(); }

protected:
    // Those that lie behind the device class.
    ZOL_Profile& builtInDefaults() { return peekDefaults().peekDefaults(); }
    // Tells the descriptor of TARGET_SETS whether the storage knows target sets by name.
    void offerTargetSetNames(bool isOffered);

private:
    static const ZOL_ProfileKeywords<ZOL_CimBivaneProfile> KEYWORDS;

    ZOL_CString readTargetNaming();

    ZOL_CString mNtrDir;
    bool mTrace = false;
    ZOL_OnlyPointer<Lvm> mpoLvmData;
    ZOL_CString mProductionHost;
    ZOL_OnlyPointer<BivaneReference> mpoBivaneReference;
    ZOL_OnlyPointer<ZOL_TargetSet> mpoTargetSet;
};
