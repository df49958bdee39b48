// A DEVICE_CLASS section for a QOR. Its storage adapter lies in the install directory itself and
// works through qcli, the command line tool of the storage system.
#pragma once

#include "sections/zol-scriptedprofileinterface.h"

class ZOL_QorBivaneProfile : public ZOL_ScriptedProfileInterface {
    ZOL_SERIALIZABLE(ZOL_QorBivaneProfile, ZOL_ScriptedProfileInterface, L"ZOL_QorBivaneProfile", 1)

public:
    // The directory of the tool, and the tool.
    static constexpr const char* K_PATH_TO_QCLI = "PATH_TO_QCLI";
    static constexpr const char* K_QCLI_FILENNAME = "qcli";
    static constexpr const char* K_QCLI_EXECUTION_MODE = "QCLI_EXECUTION_MODE";
    static constexpr const char* V_QCLI_EXECUTION_MODE[] = {"CLI", "JAVA", nullptr};
    static constexpr const char* QOR_ADAPTER_NAME = "QorAdapter.jar";
    // The adapter of device classes that were turned into GENERIC ones.
    static constexpr const char* QOR_ADAPTER_NAME_GENERIC = "qor/QorAdapter.jar";

    ZOL_QorBivaneProfile(ZOL_CString ntrDir, bool trace,
                         ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
                         ZOL_OnlyPointer<BivaneReference> reference);
    ZOL_QorBivaneProfile(const ZOL_QorBivaneProfile&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_QorBivaneProfile)

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    void validateData(ZOL_CString key) override;
    ZOL_CString getUseWriteableSnapshots() override;
    ZOL_CString composeCommand() override;

    // An existing directory that holds the tool.
    ZOL_CString getPathToQcli();
    ZOL_CString getCopyServicesServerName();
    ZOL_CString getCopyServicesUserName();
    // A host or NONE.
    ZOL_CString getCopyServicesBackupHostName();
    ZOL_CString getQcliExecutionMode();
    ZOL_CString getSnapshotPriority();

private:
    // For streams.
    ZOL_QorBivaneProfile() = default;

    static const ZOL_ProfileKeywords<ZOL_QorBivaneProfile> KEYWORDS;
};
