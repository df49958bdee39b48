// A DEVICE_CLASS section for an MVR that is driven by its storage adapter.
//
// The adapter's file names the keywords; this class knows what their values must be. What
// ZEPHMARK_TYPE is by default follows CLONE_DATABASE: a clone needs a complete copy.
#pragma once

#include "sections/zol-gendevprofile.h"

class ZOL_MvrDtaDeviceProfile : public ZOL_GenericDeviceProfile {
    ZOL_SERIALIZABLE_CAST(ZOL_MvrDtaDeviceProfile)

public:
    // The adapter that makes a GENERIC device class one for an MVR.
    static constexpr const char* K_MVR_ADAPTER_PATH = "mvr/MvrAdapter.jar";
    static constexpr const char* K_MVR_HARDWARE_TYPE_MVRDTA = "MVRDTA";
    static constexpr const char* K_MVR_TARGET_VOLUME_SPACE_EFFICIENT =
        "MVR_TARGET_VOLUME_SPACE_EFFICIENT";
    static constexpr const char* K_MVR_TARGET_VOLUME_AUTO_EXPAND = "MVR_TARGET_VOLUME_AUTO_EXPAND";
    static constexpr const char* K_MVR_ZM_AUTODELETE = "MVR_ZM_AUTODELETE";
    static constexpr const char* K_MVR_POOLNAME = "MVR_POOLNAME";
    static constexpr const char* K_MVR_IOGROUP = "MVR_IOGROUP";
    static constexpr const char* K_MVR_MOUNT_POOLNAME = "MVR_MOUNT_POOLNAME";
    static constexpr const char* K_MVR_MOUNT_IOGROUP = "MVR_MOUNT_IOGROUP";
    static constexpr const char* K_MVR_TARGET_VOLUME_REAL_SIZE = "MVR_TARGET_VOLUME_REAL_SIZE";
    static constexpr const char* K_MVR_SSHKEY_FULLPATH = "MVR_SSHKEY_FULLPATH";
    static constexpr const char* K_MVR_REMOTE_SSHKEY_FULLPATH = "MVR_REMOTE_SSHKEY_FULLPATH";
    static constexpr const char* K_SSH_DIR = "SSH_DIR";

    ZOL_MvrDtaDeviceProfile(ZOL_CString ntrDir, bool trace,
                            ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
                            ZOL_OnlyPointer<BivaneReference> reference);
    ZOL_MvrDtaDeviceProfile(const ZOL_MvrDtaDeviceProfile&) = default;
    ~ZOL_MvrDtaDeviceProfile() noexcept(false) override;
    ZOL_REFUSE_ASSIGNMENT(ZOL_MvrDtaDeviceProfile)
    ZOL_MvrDtaDeviceProfile* clone() const override { return new ZOL_MvrDtaDeviceProfile(*this); }

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    ParameterDescriptor getParameterDescriptor(const ZOL_CString& key) override;
    ZOL_CString createDefaultValueString(ZOL_CString key, int instance, bool& computed) override;
    using ZOL_Profile::addProperties;
    void addProperties(ZOL_CString key, const Values& values) override;
    using ZOL_Profile::replaceProperties;
    void replaceProperties(ZOL_CString key, const Values& values) override;
    void validateData(ZOL_CString key) override;
    void checkKeywords(Values& allowed) override;

    // Raise for a bad value. Keywords whose descriptor has another type pass.
    void validateIntegerParameter(ZOL_CString key, int min, int max);
    void validateStringParameter(ZOL_CString key);
    void validateOptionParameter(ZOL_CString key);

private:
    static const ZOL_ProfileKeywords<ZOL_MvrDtaDeviceProfile> KEYWORDS;

    bool isRemote();
    bool isNocopyAllowed();
    bool hasNocopyType();
    void validateCopyRate();
    void validateAllowNocopy();
    void validateZephmarkType();
    void updateZephmarkTypeDefault();
};
