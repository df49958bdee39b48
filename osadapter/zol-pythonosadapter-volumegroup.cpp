#include "library/base/zol-stacktracemark.h"
#include "osadapter/zol-pythondevicemapper.h"
#include "osadapter/zol-pythonosadapter-lists.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

}  // namespace

ZOL_PythonOsAdapter::VolumeGroup::VolumeGroup(const ZOL_PythonObj& volumeGroup)
    : ZOL_PythonObj(volumeGroup), mName(ZOL_PythonString(getAttr("name"))) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, mName.data());
    if (isImported()) {
        ZOL_PythonDict metadata(getAttr("metadata"));
        convertDictToMap(metadata, mMetadata);
    }
}

void ZOL_PythonOsAdapter::VolumeGroup::destroy() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("delete");
}

void ZOL_PythonOsAdapter::VolumeGroup::exportVolumeGroup() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!isImported())
        return;
    for (const auto& volume : ZOL_takeObjects(getLogicalVolumes()))
        if (volume->isActive()) {
            ZOL_TRACE(APPLICATION_MIN, "Stopping logical volume");
            volume->stop();
        }
    call("export_volume_group");
}

void ZOL_PythonOsAdapter::VolumeGroup::rename(const ZOL_CString& newName) {
    ZOL_OPERATION(APPLICATION_MIN);
    call("rename", ZOL_PythonTuple::Create(ZOL_PythonString(newName)));
}

void ZOL_PythonOsAdapter::VolumeGroup::resign() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("resignature");
}

auto ZOL_PythonOsAdapter::VolumeGroup::getPhysicalVolumes()
    -> OwnedList<Interface::PhysicalVolume> {
    ZOL_OPERATION(APPLICATION_MIN);
    return newObjects<Interface::PhysicalVolume>(
        ZOL_PythonList<PhysicalVolume>(call("get_all_physical_volumes")));
}

auto ZOL_PythonOsAdapter::VolumeGroup::getLogicalVolumes() -> OwnedList<Interface::LogicalVolume> {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!isImported()) {
        ZOL_TRACE(APPLICATION_MIN, "Volume group is not imported, returning empty list");
        return ZOL_giveObjects<Interface::LogicalVolume>({});
    }
    ZOL_TRACE(APPLICATION_MIN,
              "Volume group is imported but it may be inactive because some LVs are inactive. "
              "Inactive LVs aren't returned.");
    auto volumes = newObjects<Interface::LogicalVolume>(
        ZOL_PythonList<LogicalVolume>(call("get_all_logical_volumes")));
    for (long i = 0; i < volumes->entries(); ++i)
        ZOL_TRACE(APPLICATION_MIN, "pLogVol->getName().data()=" << (*volumes)[i]->getName());
    return volumes;
}

auto ZOL_PythonOsAdapter::VolumeGroup::getInactiveVolumes() -> OwnedList<Interface::LogicalVolume> {
    ZOL_OPERATION(APPLICATION_MIN);
    return newObjects<Interface::LogicalVolume>(
        ZOL_PythonList<LogicalVolume>(call("get_inactive_logical_volumes")));
}

ZOL_CString ZOL_PythonOsAdapter::VolumeGroup::getName() {
    return mName;
}

auto ZOL_PythonOsAdapter::VolumeGroup::getVolumeManager()
    -> ZOL_OnlyPointer<Interface::VolumeManager> {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::VolumeManager>(new VolumeManager(call("get_volume_manager")));
}

auto ZOL_PythonOsAdapter::VolumeGroup::getMetadata() -> Options& {
    return mMetadata;
}

auto ZOL_PythonOsAdapter::VolumeGroup::getLogicalVolumeByName(const ZOL_CString& name)
    -> ZOL_OnlyPointer<Interface::LogicalVolume> {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::LogicalVolume>(new LogicalVolume(
        call("get_logical_volume_by_name", ZOL_PythonTuple::Create(ZOL_PythonString(name)))));
}

bool ZOL_PythonOsAdapter::VolumeGroup::isActive() {
    const bool isActive = ZOL_PythonBoolean(getAttr("is_active")).IsTrue();
    ZOL_TRACE_VALUE(APPLICATION_MIN, isActive);
    return isActive;
}

bool ZOL_PythonOsAdapter::VolumeGroup::isImported() {
    const bool isImported = ZOL_PythonBoolean(getAttr("is_imported")).IsTrue();
    ZOL_TRACE_VALUE(APPLICATION_MIN, isImported);
    return isImported;
}

void ZOL_PythonOsAdapter::VolumeGroup::start() {
    call("start");
}

void ZOL_PythonOsAdapter::VolumeGroup::stop() {
    call("stop");
}

ZOL_OnlyPointer<DeviceMapper> ZOL_PythonOsAdapter::VolumeGroup::getDeviceMapper() {
    return ZOL_VolumeManagerImplementor(getAttr("_volume_manager_implementor")).getDeviceMapper();
}

ZOL_OnlyPointer<DeviceMapper> ZOL_VolumeManagerImplementor::getDeviceMapper() {
    ZOL_OPERATION(APPLICATION_MIN);
    try {
        return ZOL_OnlyPointer<DeviceMapper>(new DeviceMapper(getAttr("_device_mapper")));
    } catch (const ZOL_PythonException& pex) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, pex.getType().data());
        if (!pex.getType().contains("AttributeError"))
            throw;
        ZOL_TRACE(APPLICATION_MIN, "if we are on NOT on linux you can ignore this Exception");
        return {};
    }
}

void DeviceMapper::reload_entries() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("reload_entries");
}
