#include "sections/zol-storageprofile.h"

#include "library/base/zol-decimal.h"
#include "library/base/zol-nlswrapper.h"

namespace {

constexpr int LONGEST_RECON_INTERVAL = 24;
constexpr const char* YES_OR_NO[] = {ZOL_Profile::V_YES, ZOL_Profile::V_NO, nullptr};

}  // namespace

ZOL_CopyServicesTypes::CopyServicesType ZOL_StorageProfile::getCopyServicesType(
    const ZOL_CString& word) {
    // The first word only fills the place 0.
    const int type = findWord(V_COPYSERVICES_TYPE + 1, word) + 1;
    if (type == 0)
        throw ZOL_Exception(describeBadType(word));
    return static_cast<CopyServicesType>(type);
}

// Without the types that no section can be used with.
ZOL_MsgString ZOL_StorageProfile::describeBadType(const ZOL_CString& word) {
    return describeBadValue(
        K_COPYSERVICES_TYPE, word,
        "NAS_DORSEN, SAN_DORSEN, HR5577, HR3355, KLT455, MVR, GENERIC, QOR, ZNRX");
}

ZOL_WString ZOL_StorageProfile::describeTargetSets() {
    return ZOL_NlsWrapper_getMessage(8275, "ALLOWED_TARGET_SETS");
}

void ZOL_StorageProfile::refuseTargetSets(bool isMirrorRefused) {
    const auto refuse = [](const char* keyword) {
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8310, "HVT8310E", keyword));
    };
    for (const char* keyword : {K_TARGET_SETS, K_VOLUMES_FILE, K_TARGET_NAMING})
        if (hasProperty(keyword))
            refuse(keyword);
    if (isMirrorRefused && isLvmMirror())
        refuse(K_HARDWARE_ID_LVM_MIRROR);
}

void ZOL_StorageProfile::throwBadTargetSet(const ZOL_CString& word) {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8408, "HVT8408E", word.data()) +
                        describeTargetSets());
}

ZOL_CopyServicesTypes::CopyServicesType ZOL_StorageProfile::getCopyServicesType() {
    return getCopyServicesType(getSingleProperty(K_COPYSERVICES_TYPE, false));
}

ZOL_CString ZOL_StorageProfile::getCopyServicesRemote() {
    if (!hasProperty(K_COPYSERVICES_REMOTE))
        return V_NO;
    const ZOL_CString value = getSingleProperty(K_COPYSERVICES_REMOTE, false);
    return YES_OR_NO[findOption(YES_OR_NO, K_COPYSERVICES_REMOTE, value)];
}

bool ZOL_StorageProfile::isLvmMirror() {
    if (!hasProperty(K_HARDWARE_ID_LVM_MIRROR))
        return false;
    const ZOL_CString value = getSingleProperty(K_HARDWARE_ID_LVM_MIRROR, false);
    if (findWord(YES_OR_NO, value) < 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8354, "HVT8354E", K_HARDWARE_ID_LVM_MIRROR) +
                            describeValue(K_HARDWARE_ID_LVM_MIRROR, value));
    return isWord(value, V_YES);
}

bool ZOL_StorageProfile::isCloneDatabase() {
    return isSwitchedOn(K_CLONE_DATABASE);
}

bool ZOL_StorageProfile::isAllowAllZMTypes() {
    return isSwitchedOn(K_ALLOW_ALL_ZM_TYPES);
}

int ZOL_StorageProfile::readReconInterval() {
    const ZOL_CString value = hasProperty(K_RECONCILE_INTERVAL)
                                  ? getSingleProperty(K_RECONCILE_INTERVAL, false)
                                  : V_RECON_INTERVAL_DEFAULT;
    const std::optional<int> hours = ZOL_toDecimal<int>(value);
    if (!hours || *hours < 0 || *hours > LONGEST_RECON_INTERVAL)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(4018, "PXL4018E", K_RECONCILE_INTERVAL, 0,
                                                      LONGEST_RECON_INTERVAL) +
                            describeValue(K_RECONCILE_INTERVAL, value));
    return *hours;
}

bool ZOL_StorageProfile::isSetTo(const char* key, const char* word, bool keepCase) {
    return hasProperty(key) && isWord(getSingleProperty(key, keepCase), word);
}

bool ZOL_StorageProfile::isSwitchedOn(const char* key) {
    return hasProperty(key) && !isSetTo(key, V_NO, false);
}

bool ZOL_StorageProfile::hasCopyServicesServer(CopyServicesType type) {
    return type == TYPE_HR5577 || type == TYPE_HR3355 || type == TYPE_KLT455;
}

bool ZOL_StorageProfile::keepsSnapshotsItself(CopyServicesType type) {
    return type == TYPE_NAS_DORSEN || type == TYPE_SAN_DORSEN || type == TYPE_QOR ||
           type == TYPE_ZNRX;
}
