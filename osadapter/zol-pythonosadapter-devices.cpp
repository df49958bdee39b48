#include <tuple>

#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "osadapter/zol-pythonluninfo.h"
#include "osadapter/zol-pythonosadapter-lists.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

// A device that is busy now may be free soon: ten attempts within eight and a half minutes.
void callWithRetries(ZOL_PythonObj& object, const char* method) {
    unsigned long wait = 1;
    for (int retries = 9;; --retries, wait *= 2) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, retries);
        ZOL_TRACE_VALUE(APPLICATION_MIN, wait);
        try {
            object.call(method);
            return;
        } catch (const ZOL_PythonException&) {
            if (retries <= 0)
                throw;
            ZOL_TRACE(APPLICATION_MIN, "Waiting " << wait << " seconds before next retry (retries: "
                                                  << retries << ")...");
        }
        ZOL_System::sleep(wait * 1000);
    }
}

// The major and the minor number of a disk or a partition.
std::pair<unsigned int, unsigned int> deviceNumber(ZOL_PythonObj& device) {
    const ZOL_PythonTuple numbers(device.call("get_unix_device_devno"));
    const long major = ZOL_PythonInteger(numbers.GetItem(0));
    const long minor = ZOL_PythonInteger(numbers.GetItem(1));
    return {major, minor};
}

// Failures of an inquiry that mean a LUN without a serial number, not a host in disorder.
bool tellsNoSerial(const ZOL_CString& exceptionType) {
    for (const char* type : {"IOError", "PhysicalVolumeNotFoundInAnyVolumeManagerError",
                             "AttributeError", "LunInfoUnknownDevice", "CannotOpenDeviceError"})
        if (exceptionType.contains(type))
            return true;
    return false;
}

// Here the framework's disks answer without a PhysicalDevice, which would ask for more.
ZOL_LunInfo lunInfoOf(ZOL_PythonObj disk) {
    return ZOL_LunInfo(disk.call("get_lun_info"));
}

ZOL_CString lunSerialOf(const ZOL_PythonObj& disk, bool enablePage83Lookup) {
    try {
        return lunInfoOf(disk).getVolumeSerial(enablePage83Lookup);
    } catch (const ZOL_PythonException& e) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, e.getType().data());
        if (!tellsNoSerial(e.getType()))
            throw;
    } catch (const ZOL_IllegalPythonParameterException& e) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, e.getMessage().toAscii().data());
    }
    return "";
}

}  // namespace

ZOL_PythonOsAdapter::PhysicalDevice::PhysicalDevice(const ZOL_PythonObj& disk)
    : ZOL_PythonObj(disk) {
    ZOL_OPERATION(APPLICATION_MIN);
    std::tie(mMajorNumber, mMinorNumber) = deviceNumber(*this);
    mBlockDevicePath = ZOL_PythonString(call("get_device_filepath"));
    ZOL_TRACE_VALUE(APPLICATION_MIN, mBlockDevicePath.data());
}

ZOL_PythonOsAdapter::PhysicalDevice::PhysicalDevice(const ZOL_CString& path)
    : PhysicalDevice(Create("nqf.host.storage.disk.find_disk_by_device_path",
                            ZOL_PythonTuple::Create(ZOL_PythonString(path)))) {}

void ZOL_PythonOsAdapter::PhysicalDevice::drop() {
    ZOL_OPERATION(APPLICATION_MIN);
    callWithRetries(*this, "eject");
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalDevice::getLunSerial() {
    ZOL_OPERATION(APPLICATION_MIN);
    return lunSerialOf(*this, smbEnablePage83Lookup);
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalDevice::getStorageSystemType() {
    ZOL_OPERATION(APPLICATION_MIN);
    return lunInfoOf(*this).getProductId();
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalDevice::getBlockDevicePath() {
    return mBlockDevicePath;
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalDevice::getCharacterDevicePath() {
    return ZOL_PythonString(call("get_raw_device_filepath"));
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalDevice::getNativeDevicePath() {
    return ZOL_PythonString(call("get_native_device_path"));
}

unsigned int ZOL_PythonOsAdapter::PhysicalDevice::getMajorNumber() {
    return mMajorNumber;
}

unsigned int ZOL_PythonOsAdapter::PhysicalDevice::getMinorNumber() {
    return mMinorNumber;
}

bool ZOL_PythonOsAdapter::PhysicalDevice::isLvm() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_PythonString name(call("get_device_name"));
    return ZOL_PythonBoolean(
               Create("nqf.host.storage.volume_manager.is_device_an_lvm_physical_volume",
                      ZOL_PythonTuple::Create(name)))
        .IsTrue();
}

auto ZOL_PythonOsAdapter::PhysicalDevice::getPhysicalVolume()
    -> ZOL_OnlyPointer<Interface::PhysicalVolume> {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_PythonObj partition = call("as_partition");
    return ZOL_OnlyPointer<Interface::PhysicalVolume>(new PhysicalVolume(Create(
        "nqf.host.storage.volume_manager.PhysicalVolume", ZOL_PythonTuple::Create(partition))));
}

auto ZOL_PythonOsAdapter::PhysicalDevice::getPartitions() -> OwnedList<Interface::DiskPartition> {
    ZOL_OPERATION(APPLICATION_MIN);
    return newObjects<Interface::DiskPartition>(
        ZOL_PythonList<DiskPartition>(call("get_partitions")));
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalDevice::getLunPath() {
    return ZOL_PythonString(call("get_lun_path"));
}

ZOL_PythonOsAdapter::DiskPartition::DiskPartition(const ZOL_PythonObj& partition)
    : ZOL_PythonObj(partition) {
    ZOL_OPERATION(APPLICATION_MIN);
    std::tie(mMajorNumber, mMinorNumber) = deviceNumber(*this);
}

unsigned int ZOL_PythonOsAdapter::DiskPartition::getMajorNumber() {
    return mMajorNumber;
}

unsigned int ZOL_PythonOsAdapter::DiskPartition::getMinorNumber() {
    return mMinorNumber;
}

auto ZOL_PythonOsAdapter::DiskPartition::getParentPhysicalDevice()
    -> ZOL_OnlyPointer<Interface::PhysicalDevice> {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::PhysicalDevice>(new PhysicalDevice(call("get_parent")));
}

ZOL_PythonOsAdapter::PhysicalVolume::PhysicalVolume(const ZOL_PythonObj& physicalVolume)
    : ZOL_PythonObj(physicalVolume),
      mBlockDevicePath(PhysicalDevice(getAttr("disk")).getBlockDevicePath()) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mBlockDevicePath.data());
}

void ZOL_PythonOsAdapter::PhysicalVolume::drop() {
    ZOL_OPERATION(APPLICATION_MIN);
    callWithRetries(*this, "prepare_for_removal");
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalVolume::getLunSerial() {
    ZOL_OPERATION(APPLICATION_MIN);
    return lunSerialOf(getAttr("disk"), smbEnablePage83Lookup);
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalVolume::getStorageSystemType() {
    ZOL_OPERATION(APPLICATION_MIN);
    return lunInfoOf(getAttr("disk")).getProductId();
}

void ZOL_PythonOsAdapter::PhysicalVolume::resign() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("resignature");
}

auto ZOL_PythonOsAdapter::PhysicalVolume::getVolumeGroup()
    -> ZOL_OnlyPointer<Interface::VolumeGroup> {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::VolumeGroup>(new VolumeGroup(call("get_volume_group")));
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalVolume::getBlockDevicePath() {
    return mBlockDevicePath;
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalVolume::getId() {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_PythonString(call("get_id"));
}

ZOL_CString ZOL_PythonOsAdapter::PhysicalVolume::getLunPath() {
    return ZOL_PythonString(getAttr("disk").call("get_lun_path"));
}
