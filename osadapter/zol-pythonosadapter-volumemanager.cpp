#include "library/base/zol-stacktracemark.h"
#include "osadapter/zol-pythondevicemapper.h"
#include "osadapter/zol-pythonosadapter-lists.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

void activate(ZOL_PythonOsAdapter::VolumeGroup& group) {
    if (!group.isActive()) {
        ZOL_TRACE(APPLICATION_MIN, "Activating volume group");
        group.start();
    }
    for (const auto& volume : ZOL_takeObjects(group.getLogicalVolumes()))
        if (!volume->isActive()) {
            ZOL_TRACE(APPLICATION_MIN, "Starting logical volume: '" << volume->getName() << "'");
            volume->start();
        }
}

}  // namespace

ZOL_PythonOsAdapter::VolumeManager::VolumeManager(const ZOL_PythonObj& volumeManager)
    : ZOL_PythonObj(volumeManager), mName(ZOL_PythonString(getAttr("name"))) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, mName.data());
}

ZOL_PythonOsAdapter::VolumeManager::VolumeManager(const ZOL_CString& name)
    : VolumeManager(Create("nqf.host.storage.volume_manager.VolumeManager",
                           ZOL_PythonTuple::Create(ZOL_PythonString(name)))) {}

auto ZOL_PythonOsAdapter::VolumeManager::getVolumeGroup(const ZOL_CString& name)
    -> ZOL_OnlyPointer<Interface::VolumeGroup> {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::VolumeGroup>(new VolumeGroup(
        call("get_volume_group_by_name", ZOL_PythonTuple::Create(ZOL_PythonString(name)))));
}

auto ZOL_PythonOsAdapter::VolumeManager::getAllVolumeGroups() -> OwnedList<Interface::VolumeGroup> {
    ZOL_OPERATION(APPLICATION_MIN);
    return newObjects<Interface::VolumeGroup>(
        ZOL_PythonList<VolumeGroup>(call("get_all_volume_groups")));
}

auto ZOL_PythonOsAdapter::VolumeManager::importVolumeGroup(const ZOL_CString& name,
                                                           Options& options,
                                                           ZOL_List<ZOL_CString>& devicePaths,
                                                           const ZOL_CString& newName, bool isClone)
    -> ZOL_OnlyPointer<Interface::VolumeGroup> {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, name.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, newName.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, isClone);
    ZOL_UnsafeCollectionIterator<ZOL_CString> device(devicePaths);
    while (device())
        ZOL_TRACE(APPLICATION_MIN, "Device: " << device.key());

    const bool isRenamed = !newName.isNull() && newName != name;
    ZOL_PythonDict dict;
    convertMapToDict(options, dict);
    const ZOL_PythonTuple arguments = ZOL_PythonTuple::Create(
        ZOL_PythonString(name), isRenamed ? ZOL_PythonString(newName) : ZOL_PythonObj(), dict,
        ZOL_PythonBoolean(isClone));

    ZOL_OnlyPointer<VolumeGroup> group(new VolumeGroup(
        call("get_volume_group_by_name", ZOL_PythonTuple::Create(ZOL_PythonString(name)))));
    const ZOL_OnlyPointer<DeviceMapper> deviceMapper = group->getDeviceMapper();
    if (deviceMapper.isValid())
        deviceMapper->reload_entries();

    if (group->isImported()) {
        ZOL_TRACE(APPLICATION_MIN, "Volume group with name '" << name << "' is already imported");
        if (!isRenamed) {
            activate(*group);
            return group;
        }
        ZOL_TRACE(APPLICATION_MIN,
                  "Volume group is already imported but a new name has been given, so export it "
                  "and import it again with the new name");
        exportVolumeGroup(name);
    }
    return ZOL_OnlyPointer<Interface::VolumeGroup>(
        new VolumeGroup(call("import_volume_group", arguments)));
}

void ZOL_PythonOsAdapter::VolumeManager::exportVolumeGroup(const ZOL_CString& name) {
    ZOL_OPERATION(APPLICATION_MIN);
    getVolumeGroup(name)->exportVolumeGroup();
}

void ZOL_PythonOsAdapter::VolumeManager::destroyVolumeGroup(const ZOL_CString& name) {
    ZOL_OPERATION(APPLICATION_MIN);
    getVolumeGroup(name)->destroy();
}

auto ZOL_PythonOsAdapter::VolumeManager::getAllPhysicalVolumes()
    -> OwnedList<Interface::PhysicalVolume> {
    ZOL_OPERATION(APPLICATION_MIN);
    return newObjects<Interface::PhysicalVolume>(
        ZOL_PythonList<PhysicalVolume>(call("get_all_physical_volumes")));
}

ZOL_CString ZOL_PythonOsAdapter::VolumeManager::getName() {
    return mName;
}

void ZOL_PythonOsAdapter::VolumeManager::rescan() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("rescan");
}
