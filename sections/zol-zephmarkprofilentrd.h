// The NTRD section: the daemon that keeps the backup repository.
#pragma once

#include "profile/zol-profilekeyword.h"

class ZOL_ZephmarkProfileNtrd : public ZOL_Profile {
    ZOL_SERIALIZABLE(ZOL_ZephmarkProfileNtrd, ZOL_Profile, L"ZOL_ZephmarkProfileNtrd", 1)

public:
    static constexpr const char* K_NTR_REPOSITORY = "NTR_REPOSITORY";
    static constexpr const char* K_ADMIN_ASSISTANT = "ADMIN_ASSISTANT";
    static constexpr const char* K_SNAP_PREFIX = "REPOSITORY_LABEL";
    static constexpr const char* K_REPOSITORYID = "RID";
    static constexpr const char* K_SYNCHRONOUS_RECONCILE = "SYNCHRONOUS_RECONCILE";
    static constexpr const char* V_RECONCILE_REST_AND_DEL = "RESTORE_AND_DELETE";
    static constexpr const char* V_SYNCHRONOUS_RECONCILE[] = {V_YES, V_RECONCILE_REST_AND_DEL, V_NO,
                                                              nullptr};
    static constexpr const char* DEFAULT_PORT = "5191";
    static constexpr const char* SNAP_PREFIX_DEFAULT = "RQV";
    static constexpr int SNAP_PREFIX_LEN = 3;

    // The administration assistant is there for SAP: other types of applications do not know its
    // keyword. Empty for any type.
    explicit ZOL_ZephmarkProfileNtrd(ZOL_CString applicationType);
    ZOL_ZephmarkProfileNtrd(const ZOL_ZephmarkProfileNtrd&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_ZephmarkProfileNtrd)

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    void validateData(ZOL_CString key) override;
    // Writes the path of the repository also when it is the default.
    void saveProfile(ZOL_File& file, KeywordType type, const Values& noDefaultLines) override;

    // A repository, or a directory that can be made.
    ZOL_CString getRepositoryPath();
    // Empty when there is no administration assistant.
    ZOL_CString getAdminAssistantServer();
    ZOL_CString getAdminAssistantPort();
    // Three letters or digits.
    ZOL_CString getSnapPrefix();
    // Whether the operation, "restore" for example, waits for the reconciliation.
    bool isSynchronousReconcile(ZOL_CString operation);

private:
    static const ZOL_ProfileKeywords<ZOL_ZephmarkProfileNtrd> KEYWORDS;

    bool knowsAdminAssistant() const;
    Values getAdminAssistant();
    [[noreturn]] static void throwBadServer(const Values& words);

    ZOL_CString mApplicationType;
};
