// Whether a backup must be mounted once before it can be used.
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "repository/zol-storagedevicecapabilities.h"
#include "sections/zol-zephmarkprofiledevice.h"
#include "sections/zol-zephmarkprofilevmware.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofiledevice";

using Client = ZOL_ZephmarkProfileClient;

}  // namespace

bool ZOL_ZephmarkProfileDevice::isForcedMountNeeded(
    bool isFreezable, Client::ApplicationType application,
    ZOL_StorageDeviceCapabilities& capabilities,
    ZOL_OnlyPointer<ZOL_ZephmarkProfileVmware> vmware) {
    const Lvm attributes = getLvm();
    ZOL_TRACE(APPLICATION_MIN, "isForcedMountNeeded: freezable " << isFreezable
                                                                 << ", volume manager "
                                                                 << attributes.volumeManager);
    if (isWord(attributes.volumeManager, Client::V_VOLUME_MGR[Client::ASM])) {
        ZOL_TRACE(APPLICATION_MIN, "Found ASM environment, forced mount is not required.");
        return false;
    }
    if (application == Client::VMWARE) {
        if (!vmware.isValid())
            throw ZOL_IllegalStateException(L"VMware section not set", SOURCE, __LINE__);
        return isWord(vmware->getBackupHostNameForAuxEsxHost(vmware->getProxyEsxHost(), *this),
                      V_PREASSIGNED_VOLUMES);
    }
    if (isLvmMirror() && isWord(attributes.volumeManager, Client::V_VOLUME_MGR[Client::LVM])) {
        ZOL_TRACE(APPLICATION_MIN, "Found LVM mirroring environment, forced mount is required.");
        return true;
    }
    const bool isFrozen = isWord(attributes.lvmFreezeThaw, Client::V_AUTO_FREEZE)
                              ? isFreezable
                              : isWord(attributes.lvmFreezeThaw, V_YES);
    ZOL_TRACE(APPLICATION_MIN, "Freeze and thaw activated in the profile: " << isFrozen);
    if (isFrozen && !isFreezable)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1200, "FREEZE_THAW_NOT_SUPPORTED",
                                                      Client::K_LVM_FREEZE_THAW));
    return isForcedMountNeeded(isFrozen, capabilities);
}

// A snapshot of frozen file systems is consistent without a mount.
bool ZOL_ZephmarkProfileDevice::isForcedMountNeeded(
    bool isFrozen, const ZOL_StorageDeviceCapabilities& capabilities) {
    const CopyServicesType type = getCopyServicesType();
    if (keepsSnapshotsItself(type))
        return false;
    if (hasCopyServicesServer(type))
        return !isWord(getBackupHostOrNone(), V_NONE) || !isFrozen;
    if (type == TYPE_MVR)
        return isWord(getBackupHostOrNone(), V_PREASSIGNED_VOLUMES);
    if (type == TYPE_GENERIC)
        return capabilities.hasCapability(
                   ZOL_StorageDeviceCapabilities::CAPKEY_CONSISTENCY_GROUP_SUPPORT) &&
               !capabilities.getConsistencyGroupSupport() && !isFrozen;
    throw ZOL_IllegalStateException(describeBadType(V_COPYSERVICES_TYPE[type]));
}

// The sections built on this one find the answer as a keyword.
ZOL_CString ZOL_ZephmarkProfileDevice::getBackupHostOrNone() {
    if (!hasProperty(K_BACKUP_HOST_NAME))
        addProperties(K_BACKUP_HOST_NAME, ZOL_CString(V_NONE));
    return getSingleProperty(K_BACKUP_HOST_NAME, true);
}
