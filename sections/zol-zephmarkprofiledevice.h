// The DEVICE_CLASS section: a storage device, where its snapshots go, and how they are mounted,
// reconciled and used for clones. Whoever reads a profile tells it that these sections have this
// class:
//
//     profile.addSegment("DEVICE_CLASS",
//                        ZOL_OnlyPointer<ZOL_Profile>(new ZOL_ZephmarkProfileDevice("")));
//
// A backup reads the section through the class that knows the keywords of the storage:
//
//     ZOL_MvrDtaDeviceProfile    GENERIC with the adapter for an MVR: see isMvrDtaDeviceClass
//     ZOL_GenericDeviceProfile   GENERIC with any other adapter
//     ZOL_QorBivaneProfile       QOR, where it is not turned into a GENERIC type
//     ZOL_CimBivaneProfile       all others
//
// Programs attach more to the section than its keywords: the transfer attributes of the current
// run, passwords, the target set, and the sections of the application. All this travels with the
// section in streams, the passwords masked in traces. Do not trace the text of a section.
#pragma once

#include "profile/zol-zephmarkprofileclient.h"
#include "sections/zol-storageprofile.h"

class ZOL_DataContainer;
class ZOL_HvtFile;
class ZOL_StorageDeviceCapabilities;
class ZOL_TargetSet;
class ZOL_ZephmarkProfileOracle;
class ZOL_ZephmarkProfileVmware;

class ZOL_ZephmarkProfileDevice : public ZOL_StorageProfile {
    ZOL_SERIALIZABLE(ZOL_ZephmarkProfileDevice, ZOL_StorageProfile, L"ZOL_ZephmarkProfileDevice", 5)

public:
    // What the storage side must know about the volume manager and about clones.
    struct Lvm {
        // As fields of a section: whether there are attributes, and all that the version knows.
        static void write(ZOL_Serialization& stream, const Lvm* attributes, unsigned int version);
        // Changes nothing when there are none.
        static void read(ZOL_Serialization& stream, ZOL_OnlyPointer<Lvm>& attributes,
                         unsigned int version);

        ZOL_CString externalLvmPlugin;
        // AUTO, YES or NO.
        ZOL_CString lvmFreezeThaw = ZOL_ZephmarkProfileClient::V_AUTO_FREEZE;
        bool automaticFreezePolicy = true;
        // Seconds, as text.
        ZOL_CString lvmFreezeTimeout;
        ZOL_CString diskMapperScript;
        ZOL_CString ignoreLvmMirrorCheckError;
        ZOL_CString originalDatabaseName;
        // Empty unless a database is cloned.
        ZOL_CString cloneDatabaseName;
        ZOL_CString originalInstance;
        ZOL_CString cloneInstance;
        bool isForceClone = false;
        // LVM or ASM.
        ZOL_CString volumeManager;
    };

    static constexpr const char* K_GRACE_PERIOD = "GRACE_PERIOD";
    static constexpr const char* K_STORAGE_SYSTEM_ID = "STORAGE_SYSTEM_ID";
    // Hours, and what makes seconds of them.
    static constexpr int RECON_INTERVAL_DEFAULT = 12;
    static constexpr int RECON_INTERVAL_IN_SEC_MULTIPLIER = 3600;
    static constexpr int GRACE_PERIOD_DEFAULT = 24;
    static constexpr int GRACE_PERIOD_IN_SEC_MULTIPLIER = 3600;

    // Sections of the type QOR become GENERIC ones with the adapter for QOR, unless a program sets
    // this before it reads them.
    static bool smSuppressAutomaticQORtoGenericConversion;

    explicit ZOL_ZephmarkProfileDevice(ZOL_CString sectionTypeName);
    ZOL_ZephmarkProfileDevice(const ZOL_ZephmarkProfileDevice& other);
    ~ZOL_ZephmarkProfileDevice() noexcept(false) override;
    ZOL_REFUSE_ASSIGNMENT(ZOL_ZephmarkProfileDevice)

    using ZOL_Profile::addProperties;
    void addProperties(ZOL_CString key, const Values& values) override;
    Values getKeywords(KeywordType type, KeywordMode mode) override;
    void validateData(ZOL_CString key) override;
    // Accepts keywords that are not its own: the sections built on this one know them.
    void validate() override;

    bool isCopyServicesRemote() { return getCopyServicesRemote() == V_YES; }
    bool isRestoreForce() { return isSwitchedOn(K_RESTORE_FORCE); }
    // As written, or empty.
    ZOL_CString getMountOptions();

    // What programs attach.

    void setTransferAttributes(const Lvm& attributes, const ZOL_CString& productionHost,
                               const ZOL_CString& repositoryLocation);
    void updateLvm(const Lvm& attributes);
    bool hasTransferAttributes() const { return mpoLvmData.isValid(); }
    // These three raise without transfer attributes.
    Lvm getLvm() const;
    ZOL_CString getProductionHost() const;
    ZOL_CString getRepositoryLocation() const;

    // The master password. Setting it forgets those of the servers.
    void setPassword(const ZOL_CString& password);
    void setPassword(const ZOL_HvtFile& passwords);
    void setServerPassword(const ZOL_CString& server, const ZOL_CString& password);
    // Raise while no password was ever set; a server without one has an empty password.
    ZOL_CString getPassword() const;
    ZOL_CString getServerPassword(const ZOL_CString& server) const;

    // The section keeps copies.
    void setOracleProfileSection(ZOL_ZephmarkProfileOracle& section);
    void setVmwareProfileSection(ZOL_ZephmarkProfileVmware& section);
    bool hasOracleProfileSection() const { return mpoOracleProfile.isValid(); }
    bool hasVmwareProfileSection() const { return mpoVmwareProfile.isValid(); }
    // Null when there is none.
    ZOL_ZephmarkProfileOracle* peekOracleProfileSection() const { return mpoOracleProfile.peek(); }
    ZOL_ZephmarkProfileVmware* peekVmwareProfileSection() const { return mpoVmwareProfile.peek(); }

    // Target sets.

    // Raises when the keywords for target sets contradict each other or the type of the storage.
    TargetSetType getTargetSetType();
    // Makes the target set that the keywords describe, once. Of the prefix source, a text with
    // dots, the first two parts begin the names of target volumes. The device class may stand with
    // its prefix. In a database with partitions each has target volumes of its own.
    void loadTargetSets(const ZOL_CString& prefixSource, ZOL_CString deviceClass,
                        const ZOL_CString& partition, bool isPartitioned);
    bool hasTargetSets() const { return mpoTargetSet.isValid(); }
    // Null when there is none.
    ZOL_TargetSet* peekTargetSet() const { return mpoTargetSet.peek(); }
    // The others raise when there is none. A copy.
    ZOL_OnlyPointer<ZOL_TargetSet> getTargetSet() const;
    ZOL_List<ZOL_CString> getTargetSetNames();
    // With the source that is recommended for each target volume.
    void selectTargetSet(const ZOL_CString& id, ZOL_HashSet<ZOL_CString, ZOL_CString> sources);
    void validateTargetSetsForRestore(ZOL_DataContainer& container);

    // Decisions about backups on this device.

    // Hours; 0 never reconciles.
    int getReconInterval();
    // Hours for which a missing backup is tolerated.
    int getGracePeriod();
    // Bits of ZOL_UsabilityState that this storage can report.
    unsigned long getUsabilityStatesOfInterest();
    // Whether a backup can be used only after it was mounted once.
    bool isForcedMountNeeded(bool isFreezable, ZOL_ZephmarkProfileClient::ApplicationType type,
                             ZOL_StorageDeviceCapabilities& capabilities,
                             ZOL_OnlyPointer<ZOL_ZephmarkProfileVmware> vmware);
    // Whether clones may use snapshots that are never copied completely.
    bool isAllowNocopyZephmark();
    // Whether the storage is an MVR that a storage adapter drives.
    bool isMvrDtaDeviceClass();
    // Empty for other storage.
    ZOL_CString getStorageServerNameFromMvrProfile();
    ZOL_CString getUseWritableSnapshots();

private:
    static const ZOL_ProfileKeywords<ZOL_ZephmarkProfileDevice> KEYWORDS;

    TargetSetType getTypeOfNamedTargetSets(CopyServicesType type);
    void loadNamedTargetSets(const ZOL_CString& prefix, const ZOL_CString& deviceClass);
    ZOL_TargetSet& targetSet() const;
    bool hasMvrAdapter();
    bool isForcedMountNeeded(bool isFrozen, const ZOL_StorageDeviceCapabilities& capabilities);
    ZOL_CString getBackupHostOrNone();

    ZOL_OnlyPointer<ZOL_HvtFile> mpoPasswordFile;
    ZOL_OnlyPointer<Lvm> mpoLvmData;
    ZOL_OnlyPointer<ZOL_TargetSet> mpoTargetSet;
    ZOL_CString mProductionHost;
    ZOL_CString mRepositoryLocation;
    // Only streams know it.
    int mReservedInt = 1;
    ZOL_OnlyPointer<ZOL_ZephmarkProfileOracle> mpoOracleProfile;
    ZOL_OnlyPointer<ZOL_ZephmarkProfileVmware> mpoVmwareProfile;
};
