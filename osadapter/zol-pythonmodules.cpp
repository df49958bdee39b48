#include "osadapter/zol-pythonmodules.h"

#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-time.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

}  // namespace

ZOL_PythonSysModule::ZOL_PythonSysModule() : ZOL_PythonModule("sys") {
    const ZOL_CString name = ZOL_PythonApiLoader::instance()->Module_GetName(*this);
    require(name(0, 3).compareTo("sys", ZOL_CString::ignoreCase) == 0, L"ZOL_PythonSysModule",
            __LINE__);
}

ZOL_PythonList<ZOL_PythonOsAdapter::PhysicalDevice>
ZOL_PythonModuleHostStorageDisk::getAllStorageDevices() {
    return ZOL_PythonList<ZOL_PythonOsAdapter::PhysicalDevice>(call("get_all_disks"));
}

void ZOL_PythonModuleHostStorageDisk::refresh() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("refresh_block_storage_devices");
}

void ZOL_PythonModuleHostStorageRescan::rescan() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("rescan_disks_and_lvms");
    ZOL_PythonModuleHostStorageDisk().refresh();
}

ZOL_PythonNqflog::ZOL_PythonNqflog(const ZOL_CString& baseDirectory, const ZOL_CString& qualifier)
    : ZOL_PythonModule("nqf.lib.nqflog") {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString path = baseDirectory + "/logs/nqflog." + ZOL_System::getHostname() + ".";
    if (!qualifier.isNull() && qualifier != "all")
        path += qualifier + ".";
    path += ZOL_Time().asString("%Y%m%d%H%M%S") + ".trace";
    ZOL_TRACE(APPLICATION_MIN, "initializing nqf logging to '" << path << "'.");
    try {
        call("configure_to_file",
             ZOL_PythonTuple::Create(ZOL_PythonString(path), ZOL_PythonInteger(10)));
        ZOL_TRACE(APPLICATION_MIN, "successfully initialized nqf logging.");
    } catch (const ZOL_PythonException&) {
        ZOL_TRACE(APPLICATION_MIN, "initializing nqf logging NOT SUCCESSFUL.");
    }
}
