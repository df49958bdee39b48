// A DEVICE_CLASS section for the type GENERIC: its storage adapter, a Java archive, lies below
// storageadapters/ in the install directory.
//
// Beside the archive lies customparameters.cfg, which names the further keywords that the adapter
// wants in its section:
//
//     <PARAMETERS>
//       Type = "OPTIONAL"
//       <PARAMETER>
//         Name = "MVR_COPY_RATE"
//         Default = "80"
//       </PARAMETER>
//     </PARAMETERS>
//
// Until the section names an adapter that exists, it accepts any keyword. In streams it goes by the
// name of its base and becomes a plain ZOL_ScriptedProfileInterface there.
#pragma once

#include "sections/zol-scriptedprofileinterface.h"

class ZOL_NestedSection;

class ZOL_GenericDeviceProfile : public ZOL_ScriptedProfileInterface {
    ZOL_SERIALIZABLE_CAST(ZOL_GenericDeviceProfile)

public:
    static constexpr const char* K_COPYSERVICES_REMOTE_MIRRORING_SUPPORT =
        "COPYSERVICES_REMOTE_MIRRORING_SUPPORT";
    static constexpr const char* K_COPYSERVICES_HARDWARE_MODE = "COPYSERVICES_HARDWARE_MODE";
    static constexpr const char* K_NAS_MODE = "NAS";
    static constexpr const char* K_SAN_MODE = "SAN";
    static constexpr const char* K_DEBUG_VM_ARGUMENTS = "DEBUG_VM_ARGUMENTS";
    static constexpr const char* K_PASSWORDLESS_AUTHENTICATION = "PASSWORDLESS_AUTHENTICATION";
    static constexpr const char* K_FOLDERNAME_STORAGEADAPTERS = "storageadapters";

    // The words of the adapter's file.
    static constexpr const char* K_CUSTOM_PARAMETER_SPEC_FILE = "customparameters.cfg";
    static constexpr const char* K_PARAMETERSET_SECTION = "PARAMETERS";
    static constexpr const char* K_SINGLEPARAMETER_SECTION = "PARAMETER";
    static constexpr const char* K_TYPE = "Type";
    static constexpr const char* K_NAME = "Name";
    static constexpr const char* K_DEFAULT_VALUE = "Default";
    static constexpr const char* K_MANDATORY = "MANDATORY";
    static constexpr const char* K_OPTIONAL = "OPTIONAL";
    static constexpr const char* K_UNDOCUMENTED = "UNDOCUMENTED";
    // Instead of a default that the file does not know.
    static constexpr const char* K_DEFAULT_SET_PROGRAMMATICALLY = "%%%SET_PROGRAMMATICALLY%%%";

    ZOL_GenericDeviceProfile(ZOL_CString ntrDir, bool trace,
                             ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
                             ZOL_OnlyPointer<BivaneReference> reference);
    ZOL_GenericDeviceProfile(const ZOL_GenericDeviceProfile&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_GenericDeviceProfile)
    ZOL_GenericDeviceProfile* clone() const override { return new ZOL_GenericDeviceProfile(*this); }

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    void validateData(ZOL_CString key) override;
    void checkKeywords(Values& allowed) override;
    ZOL_CString getUseWriteableSnapshots() override;
    ZOL_CString composeCommand() override;

    // The existing archive, from the install directory on: "storageadapters/mvr/MvrAdapter.jar".
    ZOL_CString getAdapterName();
    ZOL_CString getCopyServicesServerName();
    // SAN or NAS.
    ZOL_CString getCopyServicesHardwareMode();
    // Arguments of the Java runtime and a blank, or empty.
    ZOL_CString getDebugVmParameter();

    // Reads the adapter's file, once. False while there is no adapter.
    bool initCustomParameters();
    void initCustomParameters(const ZOL_CString& file);

protected:
    Values mMandatoryCustomParameters;
    Values mOptionalCustomParameters;
    Values mUndocumentedCustomParameters;

private:
    static const ZOL_ProfileKeywords<ZOL_GenericDeviceProfile> KEYWORDS;

    ZOL_CString getAdapterPath();
    void loadParameters(const ZOL_NestedSection& group, const ZOL_CString& file);
    void appendTargetSets(KeywordType type, Values& keywords);

    bool mCustomParametersInitialized = false;
};
