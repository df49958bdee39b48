// The section of a KV7 standby server, from which backups are taken in place of the production
// server: how that one is reached, and what happens around a snapshot.
//
// Where the CLIENT section has the same keyword, its rules hold here too.
#pragma once

#include "profile/zol-zephmarkprofileclient.h"

class ZOL_Kv7StandbyProfile : public ZOL_Profile {
    ZOL_SERIALIZABLE(ZOL_Kv7StandbyProfile, ZOL_Profile, L"ZOL_Kv7StandbyProfile", 1)

public:
    static constexpr const char* K_KV7_PRE_FLASH_SCRIPT = "PRE_FLASH_CMD";
    static constexpr const char* K_KV7_POST_FLASH_SCRIPT = "POST_FLASH_CMD";
    static constexpr const char* K_KV7_PRODUCTIVE_SERVER = "KV7_PRODUCTIVE_SERVER";
    static constexpr const char* K_DB_ALIAS = "KV7_ALIAS";
    static constexpr const char* K_DB_USERNAME = "KV7_USERNAME";
    static constexpr const char* K_KV7_AUTH_TYPE = "KV7_AUTH_TYPE";
    static constexpr const char* K_KV7_LIBRARY = "KV7_LIBRARY";
    static constexpr const char* V_SERVER = "SERVER";
    static constexpr const char* V_CLIENT = "CLIENT";
    static constexpr const char* V_SERVER_ENCRYPT = "SERVER_ENCRYPT";
    static constexpr const char* V_DATA_ENCRYPT = "DATA_ENCRYPT";
    static constexpr const char* V_GSSPLUGIN = "GSSPLUGIN";
    static constexpr const char* V_AUTH_TYPE[] = {V_SERVER,       V_CLIENT,    V_SERVER_ENCRYPT,
                                                  V_DATA_ENCRYPT, V_GSSPLUGIN, nullptr};
    static constexpr const char* K_DEVICE_TYPE = ZOL_ZephmarkProfileClient::K_DEVICE_TYPE;
    static constexpr const char* K_RQV_BACKUP = ZOL_ZephmarkProfileClient::K_RQV_BACKUP;
    static constexpr const auto& V_RQV_BACKUP_TYPE = ZOL_ZephmarkProfileClient::V_RQV_BACKUP_TYPE;
    static constexpr const char* K_MAX_VERSIONS = ZOL_ZephmarkProfileClient::K_MAX_VERSIONS;
    static constexpr const char* V_ADAPTIVE = ZOL_ZephmarkProfileClient::V_ADAPTIVE;

    ZOL_Kv7StandbyProfile();
    ZOL_Kv7StandbyProfile(const ZOL_Kv7StandbyProfile&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_Kv7StandbyProfile)

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    ParameterDescriptor getParameterDescriptor(const ZOL_CString& key) override;
    ZOL_CString createDefaultValueString(ZOL_CString key, int instance, bool& computed) override;
    void validateData(ZOL_CString key) override;

    // Whether backups of the standby server also go to tape. Without that the section does not know
    // RQV_BACKUP.
    void setOffloadSupport(bool isSupported);
    // Makes the CLIENT section work for backups of the standby server.
    void updateClientSection(ZOL_Profile& client);

    ZOL_CString getKv7LibraryName();
    ZOL_CString getDBUsername();
    ZOL_CString getDBAlias();
    // Existing files.
    ZOL_CString getPreFlashScript();
    ZOL_CString getPostFlashScript();
    ZOL_CString getProductiveServerHostname();
    ZOL_CString getProductiveServerPort();
    // As the KV7 client library counts the types.
    unsigned char getAuthType();

private:
    static const ZOL_ProfileKeywords<ZOL_Kv7StandbyProfile> KEYWORDS;

    // A CLIENT section with the keyword as it stands here.
    ZOL_ZephmarkProfileClient asClient(const ZOL_CString& key);
    static void checkAsClient(ZOL_Kv7StandbyProfile& section, const ZOL_CString& key);
    Values getClientValues(const ZOL_CString& key);
    // The host and its port.
    Values getProductiveServer();
    [[noreturn]] static void throwBadServer(const Values& words);

    bool mOffloadSupport = true;
};
