// How the backups of a device class are reconciled, and what its storage can do for clones.
#include "library/base/zol-decimal.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "repository/zol-usabilitystate.h"
#include "sections/zol-mvrdtadeviceprofile.h"
#include "sections/zol-zephmarkprofiledevice.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofiledevice";

}  // namespace

int ZOL_ZephmarkProfileDevice::getReconInterval() {
    const int hours = readReconInterval();
    if (hours == 0) {
        const CopyServicesType type = getCopyServicesType();
        if (type == TYPE_QOR || type == TYPE_GENERIC)
            ZOL_DefaultLog::writeWarning(
                ZOL_NlsWrapper_getMessage(1571, "HVT1571W", K_RECONCILE_INTERVAL));
    }
    return hours;
}

int ZOL_ZephmarkProfileDevice::getGracePeriod() {
    if (!hasProperty(K_GRACE_PERIOD))
        return GRACE_PERIOD_DEFAULT;
    const ZOL_CString value = getSingleProperty(K_GRACE_PERIOD, false);
    const std::optional<int> hours = ZOL_toDecimal<int>(value);
    if (!hours || *hours < 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8386, "HVT8386E", K_GRACE_PERIOD) +
                            describeValue(K_GRACE_PERIOD, value));
    return *hours;
}

unsigned long ZOL_ZephmarkProfileDevice::getUsabilityStatesOfInterest() {
    return keepsSnapshotsItself(getCopyServicesType())
               ? ZOL_UsabilityState::DELETING
               : ZOL_UsabilityState::DELETING | ZOL_UsabilityState::BACKGROUND_MONITOR_PENDING;
}

bool ZOL_ZephmarkProfileDevice::isAllowNocopyZephmark() {
    if (!isCloneDatabase())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8331, "HVT8331E", K_ALLOW_NOCOPY_ZEPHMARK,
                                                      K_CLONE_DATABASE, V_NO));
    const CopyServicesType type = getCopyServicesType();
    if (type != TYPE_MVR && !hasMvrAdapter())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8331, "HVT8331E", K_ALLOW_NOCOPY_ZEPHMARK,
                                                      K_COPYSERVICES_TYPE,
                                                      V_COPYSERVICES_TYPE[type]));
    return isSwitchedOn(K_ALLOW_NOCOPY_ZEPHMARK);
}

bool ZOL_ZephmarkProfileDevice::hasMvrAdapter() {
    return hasProperty(K_COPYSERVICES_ADAPTERNAME) &&
           getSingleProperty(K_COPYSERVICES_ADAPTERNAME, true) ==
               ZOL_MvrDtaDeviceProfile::K_MVR_ADAPTER_PATH;
}

bool ZOL_ZephmarkProfileDevice::isMvrDtaDeviceClass() {
    return getCopyServicesType() == TYPE_GENERIC && hasMvrAdapter();
}

ZOL_CString ZOL_ZephmarkProfileDevice::getStorageServerNameFromMvrProfile() {
    ZOL_OPERATION(PROLE_MIN);
    const CopyServicesType type = getCopyServicesType();
    if (type != TYPE_MVR && !isMvrDtaDeviceClass()) {
        ZOL_TRACE(PROLE_MIN,
                  "Collecting server names for MVR and MVR DTA only. Given device class "
                  "has type '"
                      << V_COPYSERVICES_TYPE[type] << "'");
        return "";
    }
    if (isCopyServicesRemote())
        return getSingleProperty(ZOL_CimBivaneProfile::K_COPYSERVICES_REMOTE_SERVERNAME, true);
    return getSingleProperty(type == TYPE_MVR
                                 ? ZOL_CimBivaneProfile::K_COPYSERVICES_PRIMARY_SERVERNAME
                                 : ZOL_GenericDeviceProfile::K_COPYSERVICES_SERVERNAME,
                             true);
}
