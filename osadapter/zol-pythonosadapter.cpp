#include "osadapter/zol-pythonosadapter.h"

#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"
#include "osadapter/zol-pythonmodules.h"
#include "osadapter/zol-pythonosadapter-lists.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

}  // namespace

bool ZOL_PythonOsAdapter::smbEnablePage83Lookup = false;
ZOL_CountedPointer<ZOL_OsAdapterInterface> ZOL_PythonOsAdapter::mcpInstance;

ZOL_CountedPointer<ZOL_OsAdapterInterface> ZOL_PythonOsAdapter::getInstanceExternal() {
    if (!mcpInstance.isValid())
        mcpInstance = new ZOL_PythonOsAdapter;
    return mcpInstance;
}

ZOL_PythonOsAdapter::ZOL_PythonOsAdapter() {
    ZOL_OPERATION(APPLICATION_MIN);
    initNqf();
    mLogBaseDirectory = ZOL_System::getInstallDirectory();
}

ZOL_PythonOsAdapter::~ZOL_PythonOsAdapter() noexcept(false) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_UnsafeMapIterator<ZOL_CString, Interface::VolumeManager*> manager(mVolumeManagers);
    while (manager())
        delete manager.value();
    mIndexedDevices.clear();
    ZOL_PythonApiLoader::release();
}

ZOL_PythonModuleNqf ZOL_PythonOsAdapter::initNqf() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString bundle = ZOL_System::getInstallDirectory() + "/lumv/nqf_bundle/";
    const ZOL_CString nqfEggPath = bundle + "qor_nqf-py2.7.egg";
    ZOL_PythonListBase path = ZOL_PythonSysModule().getPath();
    ZOL_TRACE_VALUE(APPLICATION_MIN, nqfEggPath.data());
    path.append(ZOL_PythonString(nqfEggPath));
    path.append(ZOL_PythonString(bundle));
    ZOL_TRACE(APPLICATION_MIN, "attached eggs");

    ZOL_PythonModuleNqf nqfModule;
    ZOL_TRACE_VALUE(APPLICATION_MIN, nqfModule.getVersion().data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, nqfModule.getCommitHash().data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, nqfModule.getCommitDate().data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, nqfModule.getCommitString().data());
    return nqfModule;
}

void ZOL_PythonOsAdapter::convertMapToDict(Options& map, ZOL_PythonDict& dict) {
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> pair(map);
    while (pair()) {
        const ZOL_CString value = pair.value();
        dict.setItem(ZOL_PythonString(pair.key()), value == ZOL_PythonObj::PYTHON_NONE_STRING
                                                       ? ZOL_PythonObj()
                                                       : ZOL_PythonString(value));
    }
}

void ZOL_PythonOsAdapter::convertDictToMap(ZOL_PythonDict& dict, Options& map) {
    const ZOL_PythonList<ZOL_PythonString> keys(dict.keys());
    for (long position = 0; position < keys.entries(); ++position) {
        const ZOL_PythonString& key = keys.at(position);
        const ZOL_PythonObj value = dict.getItem(key);
        map.insert(key, value.IsNull() ? ZOL_CString(ZOL_PythonObj::PYTHON_NONE_STRING)
                                       : ZOL_PythonString(value).asCString());
    }
}

void ZOL_PythonOsAdapter::setTracing(bool tracing, const ZOL_CString& qualifier) {
    ZOL_OPERATION(APPLICATION_MIN);
    mIsTracing = tracing;
    ZOL_TRACE_VALUE(APPLICATION_MIN, mIsTracing);
    if (!mIsTracing)
        return;
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    ZOL_PythonNqflog(mLogBaseDirectory, qualifier);
}

void ZOL_PythonOsAdapter::rescan() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_PythonModuleHostStorageRescan().rescan();
}

ZOL_OsAdapterInterface::VolumeManagers& ZOL_PythonOsAdapter::getAllVolumeManagers() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_PythonList<VolumeManager> managers(
        ZOL_PythonObj::Create("nqf.host.storage.volume_manager.get_all_volume_managers"));
    for (long position = 0; position < managers.entries(); ++position) {
        VolumeManager manager = managers.at(position);
        if (!mVolumeManagers.contains(manager.getName()))
            mVolumeManagers.insert(manager.getName(), new VolumeManager(manager));
    }
    return mVolumeManagers;
}

ZOL_OsAdapterInterface::VolumeManager* ZOL_PythonOsAdapter::getVolumeManagerByName(
    const ZOL_CString& name) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!mVolumeManagers.contains(name))
        mVolumeManagers.insert(name, new VolumeManager(name));
    return *mVolumeManagers.peekValue(name);
}

ZOL_OnlyPointer<ZOL_OsAdapterInterface::FileSystem> ZOL_PythonOsAdapter::getFileSystem(
    const ZOL_CString& filePath) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, filePath.data());
    return ZOL_OnlyPointer<Interface::FileSystem>(new FileSystem(filePath));
}

bool ZOL_PythonOsAdapter::isMountPointInUse(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, path.data());
    const ZOL_PythonBoolean isMpInUse(
        ZOL_PythonObj::Create("nqf.host.storage.filesystem.is_mount_point_in_use",
                              ZOL_PythonTuple::Create(ZOL_PythonString(path))));
    ZOL_TRACE_VALUE(APPLICATION_MIN, isMpInUse.IsTrue());
    return isMpInUse.IsTrue();
}

ZOL_OnlyPointer<ZOL_OsAdapterInterface::PhysicalDevice> ZOL_PythonOsAdapter::getPhysicalDevice(
    const ZOL_CString& devicePath) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::PhysicalDevice>(new PhysicalDevice(devicePath));
}

ZOL_OsAdapterInterface::OwnedList<ZOL_OsAdapterInterface::PhysicalDevice>
ZOL_PythonOsAdapter::getAllPhysicalDevices(int) {
    ZOL_OPERATION(APPLICATION_MIN);
    const auto physicalDeviceList = ZOL_PythonModuleHostStorageDisk().getAllStorageDevices();
    ZOL_TRACE_VALUE(APPLICATION_MIN, physicalDeviceList.entries());
    return newObjects<Interface::PhysicalDevice>(physicalDeviceList);
}

ZOL_OsAdapterInterface::LunContents ZOL_PythonOsAdapter::getLunContents(
    const ZOL_CString& devicePath) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, devicePath.data());
    const ZOL_PythonTuple found(
        ZOL_PythonObj::Create("nqf.host.storage.volume_manager.get_lun_contents",
                              ZOL_PythonTuple::Create(ZOL_PythonString(devicePath))));
    LunContents contents;
    contents.volumeGroups = textsOf(found.GetItem(0));
    ZOL_PythonDict fileSystems(found.GetItem(1));
    convertDictToMap(fileSystems, contents.fileSystems);
    return contents;
}

void ZOL_PythonOsAdapter::prepareGetPVfromASMidentifier() {
    ZOL_OPERATION(APPLICATION_MIN);
    mHsMajorMinor2PyvsicalDevice.clear();
    mIndexedDevices = ZOL_takeObjects(getAllPhysicalDevices(0));
    for (const auto& device : mIndexedDevices) {
        indexDevice(device->getMajorNumber(), device->getMinorNumber(), "", device.get());
        ZOL_TRACE(APPLICATION_MIN, "Checking partitions for disk " << device->getBlockDevicePath());
        for (const auto& partition : ZOL_takeObjects(device->getPartitions()))
            indexDevice(partition->getMajorNumber(), partition->getMinorNumber(),
                        " as the partition of the disk", device.get());
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, mHsMajorMinor2PyvsicalDevice.entries());
}

void ZOL_PythonOsAdapter::indexDevice(unsigned int major, unsigned int minor, const char* role,
                                      Interface::PhysicalDevice* device) {
    const ZOL_CString key = ZOL_System::toCString(major) + "_" + ZOL_System::toCString(minor);
    ZOL_TRACE(APPLICATION_MIN, "Adding: " << key << role << " with path: "
                                          << device->getBlockDevicePath() << " to map");
    mHsMajorMinor2PyvsicalDevice.insert(key, device);
}

ZOL_OnlyPointer<ZOL_OsAdapterInterface::PhysicalDevice> ZOL_PythonOsAdapter::getPVfromASMidentifier(
    const ZOL_CString& identifier) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, identifier.data());
    Interface::PhysicalDevice** device = mHsMajorMinor2PyvsicalDevice.peekValue(identifier);
    return ZOL_OnlyPointer<Interface::PhysicalDevice>(device ? *device : nullptr);
}
