// The VMWARE section: how virtual machines are protected, through which vCenter server, and which
// hosts do the work.
//
//     HOST_NAME_MAPPING    esx1.example.com:backup1.example.com
//     HOST_NAME_MAPPING    esx2.example.com:backup2.example.com USE_FOR STANDARD
//     QN_DATAMOVER_AUXHOST datamover1:esx3.example.com
//
// The first mapping holds for all device classes, the second for those behind USE_FOR. Data movers
// without an auxiliary host of their own use the one that is named alone, or AUXILIARY_ESX_HOST.
//
// Besides its keywords the section carries what is known about the virtual machines of the current
// run, by their instance UUIDs, and a password. Do not trace the text of a section.
#pragma once

#include "library/base/zol-concurrentobject.h"
#include "library/base/zol-hashmap.h"
#include "library/base/zol-set.h"
#include "profile/zol-profilekeyword.h"

class ZOL_ZephmarkProfileDevice;

class ZOL_ZephmarkProfileVmware : public ZOL_Profile, public ZOL_ConcurrentObject {
    ZOL_SERIALIZABLE(ZOL_ZephmarkProfileVmware, ZOL_Profile, L"ZOL_ZephmarkProfileVmware", 9)

public:
    // Numbers that the programs agree on; the section only keeps them.
    enum PostMountAction : int { POST_MOUNT_NONE };
    enum PreUnmountAction : int { PRE_UNMOUNT_NONE };

    using Texts = ZOL_HashSet<ZOL_CString, ZOL_CString>;
    using Flags = ZOL_HashSet<ZOL_CString, bool>;
    using DiskKeys = ZOL_HashMap<ZOL_CString, unsigned int>;

    static constexpr const char* K_VCENTER_SERVER_HOSTNAME = "VCENTER_SERVER";
    static constexpr const char* K_VCENTER_SERVER_USERNAME = "VCENTER_SERVER_USER";
    static constexpr const char* K_VCENTER_SERVER_VM_NAME = "VCENTER_SERVER_VM_NAME";
    static constexpr const char* K_KDR_VM_NAME = "KDR_VM_NAME";
    static constexpr const char* K_PROXY_ESX_HOST = "AUXILIARY_ESX_HOST";
    static constexpr const char* K_QN_DATAMOVER_AUXHOST = "QN_DATAMOVER_AUXHOST";
    static constexpr const char* K_MOUNT_VM_FOLDER = "MOUNT_VM_FOLDER";
    static constexpr const char* K_CREATE_VM_SNAPSHOT = "VM_BACKUP_MODE";
    static constexpr const char* V_CREATE_VM_SNAPSHOT[] = {"SNAPSHOT_INCL_MEM", "SNAPSHOT_EXCL_MEM",
                                                           "SUSPEND", "ASIS", nullptr};
    static constexpr const char* K_NUMBER_TASKS_IN_PARALLEL = "NUMBER_CONCURRENT_VM_TASKS";
    static constexpr int NUMBER_TASKS_IN_PARALLEL_DEFAULT = 1;
    static constexpr const char* K_MAX_VERSIONS = "MAX_VERSIONS";
    static constexpr const char* K_RESTORE_CTK_FILES = "RESTORE_CTK_FILES";
    static constexpr const char* K_HOST_NAME_MAPPING = "HOST_NAME_MAPPING";
    static constexpr const char* K_USE_FOR = "USE_FOR";
    static constexpr const char* K_DEVICE_TYPE = "DEVICE_CLASS";
    static constexpr const char* K_MAP_SEPARATOR = ":";
    // Seconds.
    static constexpr const char* DEFAULT_FLASH_TIMEOUT = "300";

    ZOL_ZephmarkProfileVmware();
    ZOL_ZephmarkProfileVmware(const ZOL_ZephmarkProfileVmware&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_ZephmarkProfileVmware)

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    ZOL_CString createDefaultValueString(ZOL_CString key, int instance, bool& computed) override;
    void validateData(ZOL_CString key) override;

    ZOL_CString getVcenterServerName();
    ZOL_CString getVcenterServerUser();
    ZOL_CString getProxyEsxHost();
    ZOL_CString getMountVmFolder();
    // The virtual machines that run the vCenter server and this product. May be empty.
    ZOL_CString getVCenterServerVmName();
    ZOL_CString getKdrVmName();
    bool restoreCtkFiles();
    // The place of the word in V_CREATE_VM_SNAPSHOT.
    int getCreateVmSnapshot();
    int getNumberTasksInParallel();
    // ADAPTIVE or a number.
    ZOL_CString getMaxVersions();

    // Raises for a virtual machine that runs the vCenter server or this product, or seems to: it
    // cannot be suspended for its own backup.
    void validateVmNameIsUncritial(ZOL_CString displayName);

    // The mappings. Names of device classes are answered and expected with their prefix,
    // "DEVICE_CLASS:STANDARD".

    // True, or it raises. From then on the device classes of the mappings are in upper case.
    bool assertBackupHostNameMappings();
    // Of one mapping, or of all with -1.
    Values getReferencedDeviceClassesOfHostnameMappings(int instance);
    // Raises for device classes that the mappings name but the profile has not.
    void assertDeviceClasses(Values& existing);
    // Without a mapping the host itself, without its domain.
    ZOL_CString getBackupHostNameForAuxEsxHost(ZOL_CString esxHost,
                                               ZOL_ZephmarkProfileDevice& device);
    // Always true; warns of ambiguous data movers.
    bool assertOffloadDatamoverAuxiliaryHostMappings();
    ZOL_CString getOffloadAuxiliaryHost(ZOL_CString dataMover);

    // What is known about the current run. The getters answer the maps themselves.

    ZOL_CString getPassword() const { return mPassword; }
    void setPassword(const ZOL_CString& password) { mPassword = password; }
    PostMountAction getPostMountAction() const { return mPostMountAction; }
    void setPostMountAction(PostMountAction action) { mPostMountAction = action; }
    PreUnmountAction getPreUnmountAction() const { return mPreUnmountAction; }
    void setPreUnmountAction(PreUnmountAction action) { mPreUnmountAction = action; }

    void addIncludedVmInstanceUuid(const ZOL_CString& uuid, const ZOL_CString& value) {
        mIncludedVmInstanceUuids.insert(uuid, value);
    }
    void addSource2TargetInstanceUuid(const ZOL_CString& source, const ZOL_CString& target) {
        mSource2TargetInstanceUuids.insert(source, target);
    }
    void addVmInstanceUuid2TargetName(const ZOL_CString& uuid, const ZOL_CString& name) {
        mInstanceUuid2TargetName.insert(uuid, name);
    }
    void addVmInstanceUuid2TargetDatastoreUrl(const ZOL_CString& uuid, const ZOL_CString& url) {
        mInstanceUuid2TargetDatastore.insert(uuid, url);
    }
    void addVmInstanceUuid2TargetEsx(const ZOL_CString& uuid, const ZOL_CString& host) {
        mInstanceUuid2TargetEsx.insert(uuid, host);
    }
    void addDsUrl2wasAlreadyAttached(const ZOL_CString& url, bool wasAttached) {
        mDsUrl2wasAlreadyAttached.insert(url, wasAttached);
    }
    // A virtual machine has several disks.
    void addVmInstanceUuid2DiskHwKey(const ZOL_CString& uuid, unsigned int key) {
        mInstanceUuid2DiskHwKey.insert(uuid, key);
    }
    void addInstanceUuidToExcludeFromBackupMode(const ZOL_CString& uuid) {
        mInstanceUuidsToExcludeFromBackupMode.append(uuid);
    }
    void addDatastoreUrl(const ZOL_CString& url) { mDatastoreUrls.append(url); }

    Texts& getIncludedVmInstanceUuids() { return mIncludedVmInstanceUuids; }
    Texts& getSource2TargetInstanceUuids() { return mSource2TargetInstanceUuids; }
    Texts& getInstanceUuid2TargetName() { return mInstanceUuid2TargetName; }
    Texts& getInstanceUuid2TargetDatastore() { return mInstanceUuid2TargetDatastore; }
    Texts& getInstanceUuid2TargetEsx() { return mInstanceUuid2TargetEsx; }
    Flags& getDsUrl2wasAlreadyAttached() { return mDsUrl2wasAlreadyAttached; }
    DiskKeys& getInstanceUuid2DiskHwKey() { return mInstanceUuid2DiskHwKey; }
    ZOL_Set<ZOL_CString>& getInstanceUuidsToExcludeFromBackupMode() {
        return mInstanceUuidsToExcludeFromBackupMode;
    }

private:
    static const ZOL_ProfileKeywords<ZOL_ZephmarkProfileVmware> KEYWORDS;

    PostMountAction mPostMountAction = POST_MOUNT_NONE;
    PreUnmountAction mPreUnmountAction = PRE_UNMOUNT_NONE;
    ZOL_CString mPassword;
    Texts mIncludedVmInstanceUuids;
    Texts mSource2TargetInstanceUuids;
    Texts mInstanceUuid2TargetName;
    Texts mInstanceUuid2TargetDatastore;
    Texts mInstanceUuid2TargetEsx;
    // Only streams know it.
    ZOL_List<ZOL_CString> mStringList;
    Flags mDsUrl2wasAlreadyAttached;
    DiskKeys mInstanceUuid2DiskHwKey;
    ZOL_Set<ZOL_CString> mInstanceUuidsToExcludeFromBackupMode;
    ZOL_Set<ZOL_CString> mDatastoreUrls;
};
