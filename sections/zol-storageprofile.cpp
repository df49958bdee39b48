#include "sections/zol-storageprofile.h"

#include "library/base/zol-decimal.h"
#include "library/base/zol-nlswrapper.h"

namespace {

constexpr int LONGEST_RECON_INTERVAL = 24;

}  // namespace

ZOL_CopyServicesTypes::CopyServicesType ZOL_StorageProfile::getCopyServicesType(
    const ZOL_CString& word) {
    // The first word only fills the place 0.
    return static_cast<CopyServicesType>(
        1 + findOption(V_COPYSERVICES_TYPE + 1, K_COPYSERVICES_TYPE, word));
}

ZOL_CopyServicesTypes::CopyServicesType ZOL_StorageProfile::getCopyServicesType() {
    return getCopyServicesType(getSingleProperty(K_COPYSERVICES_TYPE, false));
}

ZOL_CString ZOL_StorageProfile::getCopyServicesRemote() {
    if (!hasProperty(K_COPYSERVICES_REMOTE))
        return V_NO;
    const ZOL_CString value = getSingleProperty(K_COPYSERVICES_REMOTE, false);
    if (value != V_YES && value != V_NO)
        throwBadValue(K_COPYSERVICES_REMOTE, value, "YES, NO");
    return value;
}

bool ZOL_StorageProfile::isLvmMirror() {
    if (!hasProperty(K_HARDWARE_ID_LVM_MIRROR))
        return false;
    const ZOL_CString value = getSingleProperty(K_HARDWARE_ID_LVM_MIRROR, false);
    if (value != V_YES && value != V_NO)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8354, "HVT8354E", K_HARDWARE_ID_LVM_MIRROR));
    return value == V_YES;
}

bool ZOL_StorageProfile::isCloneDatabase() {
    return isSwitchedOn(K_CLONE_DATABASE);
}

bool ZOL_StorageProfile::isAllowAllZMTypes() {
    return isSwitchedOn(K_ALLOW_ALL_ZM_TYPES);
}

int ZOL_StorageProfile::readReconInterval() {
    const std::optional<int> hours = ZOL_toDecimal<int>(
        hasProperty(K_RECONCILE_INTERVAL) ? getSingleProperty(K_RECONCILE_INTERVAL, false)
                                          : V_RECON_INTERVAL_DEFAULT);
    if (!hours || *hours < 0 || *hours > LONGEST_RECON_INTERVAL)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(4018, "PXL4018E", K_RECONCILE_INTERVAL, 0,
                                                      LONGEST_RECON_INTERVAL));
    return *hours;
}

bool ZOL_StorageProfile::isSetTo(const char* key, const char* value, bool keepCase) {
    return hasProperty(key) && getSingleProperty(key, keepCase) == value;
}

bool ZOL_StorageProfile::isSwitchedOn(const char* key) {
    return hasProperty(key) && getSingleProperty(key, false) != V_NO;
}

bool ZOL_StorageProfile::hasCopyServicesServer(CopyServicesType type) {
    return type == TYPE_HR5577 || type == TYPE_HR3355 || type == TYPE_KLT455;
}

bool ZOL_StorageProfile::keepsSnapshotsItself(CopyServicesType type) {
    return type == TYPE_NAS_DORSEN || type == TYPE_SAN_DORSEN || type == TYPE_QOR ||
           type == TYPE_ZNRX;
}
