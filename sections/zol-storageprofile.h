// What the DEVICE_CLASS section and the sections built on it have in common: the words that
// describe a storage device, and the questions that both answer alike.
//
// The questions read the section and its defaults. Sections without the keyword say no.
#pragma once

#include "profile/zol-copyservicestype.h"
#include "profile/zol-profilekeyword.h"

class ZOL_StorageProfile : public ZOL_Profile, public ZOL_CopyServicesTypes {
public:
    // How a section names the volumes that snapshots are written to.
    enum TargetSetType {
        NO_TARGET_SETS,
        // In a file.
        TARGET_SETS_IN_FILE,
        // By the names of the sets and a pattern.
        TARGET_SETS_BY_NAME,
        // Not at all: the storage adapter decides.
        TARGET_SETS_OF_ADAPTER
    };

    static constexpr const char* K_COPYSERVICES_TYPE = "COPYSERVICES_HARDWARE_TYPE";
    static constexpr const char* K_COPYSERVICES_REMOTE = "COPYSERVICES_REMOTE";
    static constexpr const char* K_COPYSERVICES_ADAPTERNAME = "COPYSERVICES_ADAPTERNAME";
    static constexpr const char* K_RECONCILE_INTERVAL = "RECON_INTERVAL";
    static constexpr const char* K_TARGET_SETS = "TARGET_SETS";
    static constexpr const char* K_VOLUMES_FILE = "VOLUMES_FILE";
    static constexpr const char* K_TARGET_NAMING = "TARGET_NAMING";
    static constexpr const char* K_USE_FOR_CLONING = "USE_FOR_CLONING";
    static constexpr const char* K_HARDWARE_ID_LVM_MIRROR = "LVM_MIRRORING";
    static constexpr const char* K_RESTORE_FORCE = "RESTORE_FORCE";
    static constexpr const char* K_BACKUP_HOST_NAME = "BACKUP_HOST_NAME";
    static constexpr const char* K_TAKEOVER_HOST_NAME = "TAKEOVER_HOST_NAME";
    static constexpr const char* K_CLONE_DATABASE = "CLONE_DATABASE";
    static constexpr const char* K_ALLOW_ALL_ZM_TYPES = "ALLOW_ALL_ZEPHMARK_TYPES";
    static constexpr const char* K_ALLOW_NOCOPY_ZEPHMARK = "ALLOW_NOCOPY_ZEPHMARK";
    static constexpr const char* K_MOUNT_OPTIONS = "MOUNT_OPTIONS";
    static constexpr const char* K_USE_WRITABLE_SNAPSHOTS = "USE_WRITABLE_SNAPSHOTS";

    // The place of a word is its CopyServicesType.
    static constexpr const char* V_COPYSERVICES_TYPE[] = {
        "dont use", "NAS_DORSEN", "SAN_DORSEN", "HR5577",  "HR3355", "KLT455", "MVR",
        "GENERIC",  "QOR",        "MOUNT",      "RQV4NTR", "ZNRX",   nullptr};
    static constexpr const char* V_VOLUMES_FILE = "VOLUMES_FILE";
    static constexpr const char* K_OPTION_LISTOFTARGETNAMES = "<list of target set names>";
    static constexpr const char* V_PREASSIGNED_VOLUMES = "PREASSIGNED_VOLUMES";
    static constexpr const char* V_NONE = "NONE";
    // Hours.
    static constexpr const char* V_RECON_INTERVAL_DEFAULT = "12";

    using ZOL_Profile::ZOL_Profile;
    ZOL_StorageProfile* clone() const override = 0;

    static CopyServicesType getCopyServicesType(const ZOL_CString& word);
    // HR5577, HR3355 and KLT455: their copies go to volumes that exist already.
    static bool hasCopyServicesServer(CopyServicesType type);
    // NAS_DORSEN, SAN_DORSEN, QOR and ZNRX: their snapshots need no target volumes.
    static bool keepsSnapshotsItself(CopyServicesType type);
    CopyServicesType getCopyServicesType();
    // YES or NO.
    ZOL_CString getCopyServicesRemote();
    bool isLvmMirror();
    // Any word but NO says yes.
    bool isCloneDatabase();
    bool isAllowAllZMTypes();

protected:
    // For a word that is no type, and for one that no backup can be made with.
    static ZOL_MsgString describeBadType(const ZOL_CString& word);
    // What TARGET_SETS accepts, for the end of messages.
    static ZOL_WString describeTargetSets();
    // For storage without target sets: raises when the section has keywords for them, or, where
    // that is refused too, mirrors with LVM.
    void refuseTargetSets(bool isMirrorRefused);
    // Says that TARGET_SETS accepts the word only alone, or not at all.
    [[noreturn]] static void throwBadTargetSet(const ZOL_CString& word);
    // Hours, up to a day; 0 never reconciles.
    int readReconInterval();
    bool isSetTo(const char* key, const char* word, bool keepCase);
    // Whether the keyword is set, to another word than NO.
    bool isSwitchedOn(const char* key);
};
