// Whether backups of a device class use writable snapshots: its storage adapter may know.
#include "library/base/zol-stacktracemark.h"
#include "sections/zol-gendevprofile.h"
#include "sections/zol-zephmarkprofiledevice.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofiledevice";

}  // namespace

ZOL_CString ZOL_ZephmarkProfileDevice::getUseWritableSnapshots() {
    if (getCopyServicesType() != TYPE_GENERIC)
        return ZOL_SnapshotBackup::BivaneReference::WRITABLE_SNAPS_UNDEFINED;
    if (hasProperty(K_USE_WRITABLE_SNAPSHOTS))
        return getSingleProperty(K_USE_WRITABLE_SNAPSHOTS, false);

    // A section of the same adapter has the adapter's defaults.
    ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device(new ZOL_ZephmarkProfileDevice(""));
    for (const char* keyword : {K_COPYSERVICES_TYPE, K_COPYSERVICES_ADAPTERNAME})
        device->replaceProperties(keyword, getSingleProperty(keyword, true));
    ZOL_GenericDeviceProfile adapter("", false, device, {});
    ZOL_CString answer = ZOL_CimBivaneProfile::V_AUTO;
    if (adapter.hasProperty(K_USE_WRITABLE_SNAPSHOTS))
        answer = adapter.getSingleProperty(K_USE_WRITABLE_SNAPSHOTS, false);
    else
        ZOL_TRACE(APPLICATION_MIN,
                  "Parameter USE_WRITABLE_SNAPSHOTS not present, fallback to AUTO!");
    ZOL_TRACE_VALUE(APPLICATION_MIN, answer);
    return answer;
}
