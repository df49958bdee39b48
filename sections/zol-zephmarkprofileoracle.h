// The ORACLE section: how an Oracle database is backed up through rman, and, for a database on ASM,
// as whom its ASM instance is reached.
//
// The password of the recovery catalog belongs to the section in memory and in streams, but never
// to its keywords. Do not trace the text of a section.
#pragma once

#include "profile/zol-hvtfile.h"
#include "profile/zol-zephmarkprofileclient.h"

class ZOL_ZephmarkProfileOracle : public ZOL_Profile {
    ZOL_SERIALIZABLE(ZOL_ZephmarkProfileOracle, ZOL_Profile, L"ZOL_ZephmarkProfileOracle", 4)

public:
    using VolumeManager = ZOL_ZephmarkProfileClient::VolumeManager;

    static constexpr const char* K_ORA_CAT_CONNECT = "CATALOG_DATABASE_CONNECT_STRING";
    static constexpr const char* K_ORA_CAT_USERNAME = "CATALOG_DATABASE_USERNAME";
    static constexpr const char* K_ORA_PARAM_FILE = "TARGET_DATABASE_PARAMETER_FILE";
    static constexpr const char* K_ORA_BACKUP_SCRIPT = "DATABASE_BACKUP_SCRIPT_FILE";
    static constexpr const char* K_ORA_CNTRLFILE_RESTORE = "DATABASE_CONTROL_FILE_RESTORE";
    static constexpr const char* K_ASM_INSTANCE_USER = "ASM_INSTANCE_USER";
    static constexpr const char* K_ASM_INSTANCE_ID = "ASM_INSTANCE_ID";
    static constexpr const char* K_ASM_ROLE = "ASM_ROLE";
    static constexpr const char* V_ASM_ROLE[] = {"SYSDBA", "SYSASM", nullptr};
    static constexpr const char* V_CNTRLFILE_RESTORE[] = {V_YES, V_NO, nullptr};
    static constexpr const char* V_AUTO = "AUTO";
    static constexpr const char* V_OFFLINE = "OFFLINE";
    static constexpr const char* V_ONLINE = "ONLINE";
    static constexpr const char* V_ALL = "ALL";

    explicit ZOL_ZephmarkProfileOracle(VolumeManager volumeManager);
    ZOL_ZephmarkProfileOracle(const ZOL_ZephmarkProfileOracle& other);
    ZOL_REFUSE_ASSIGNMENT(ZOL_ZephmarkProfileOracle)

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    ZOL_CString createDefaultValueString(ZOL_CString key, int instance, bool& computed) override;
    void validateData(ZOL_CString key) override;

    // The ASM keywords exist, and have defaults, only under ASM.
    VolumeManager getVolumeManager() const { return mVolumeManager; }
    void setVolumeManagerType(VolumeManager volumeManager);
    // Whether the section describes the backup server instead of the production host.
    void setIsBackupServerProfile(bool isBackupServer) { mIsBackupServerProfile = isBackupServer; }
    // Whether the section serves cloning and lists the ASM keywords only.
    bool getRequireCloningParametersOnly() const { return mRequireCloningParametersOnly; }
    void setRequireCloningParametersOnly(bool requireCloningParametersOnly);

    // Empty without a password.
    ZOL_CString getCatalogDBPassword() const;
    void setCatalogDBPassword(const ZOL_CString& password);

    ZOL_CString getCatalogUser();
    ZOL_CString getCatalogConnectString();
    // Existing files; the parameter file may be empty.
    ZOL_CString getBackupScript();
    ZOL_CString getParamFile();
    // YES or NO.
    ZOL_CString getControlFileRestore();
    ZOL_CString getAsmInstanceUser();
    // AUTO, whatever the profile says.
    ZOL_CString getAsmInstanceId() { return V_AUTO; }
    ZOL_CString getAsmRole();

private:
    static const ZOL_ProfileKeywords<ZOL_ZephmarkProfileOracle> KEYWORDS;

    ZOL_CString getFile(const char* key);

    VolumeManager mVolumeManager;
    ZOL_OnlyPointer<ZOL_HvtFile> mpPasswordFile;
    bool mIsBackupServerProfile = false;
    bool mRequireCloningParametersOnly = false;
};
