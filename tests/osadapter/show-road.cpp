// Prints the road from a path down to the LUNs, as the storage adapter finds it:
//
//     show-road PATH [INSTALL-DIRECTORY]
//
// The directory holds lumv with the Python runtime and the storage framework; without one it is
// that of the build tree, which looks at this machine. A framework that finds a host.json beside it
// shows the road on the host described there.
#include <iostream>

#include "library/base/zol-nlswrapper.h"
#include "library/system/zol-system.h"
#include "osadapter/zol-ownedobjects.h"
#include "osadapter/zol-pythonexception.h"
#include "osadapter/zol-pythonosadapter.h"
#include "tests/places.h"

namespace {

using Storage = ZOL_OsAdapterInterface;

// A physical volume, or a disk without LVM.
template <class Lun>
void showLun(Lun& lun) {
    std::cout << "LUN             " << lun.getBlockDevicePath() << ", "
              << lun.getStorageSystemType() << ", serial number '" << lun.getLunSerial() << "'\n";
}

void showVolumeGroup(Storage::LogicalVolume& volume) {
    const ZOL_OnlyPointer<Storage::VolumeGroup> group = volume.getVolumeGroup();
    std::cout << "logical volume  " << volume.getName() << ", " << volume.getPath() << "\n"
              << "volume group    " << group->getName() << "\n";
    for (const auto& physicalVolume : ZOL_takeObjects(group->getPhysicalVolumes()))
        showLun(*physicalVolume);
}

void showDisk(Storage& adapter, Storage::FileSystem& fileSystem) {
    ZOL_CString device;
    fileSystem.getMetadata().findValue("device", device);
    std::cout << "device          " << device << "\n";
    showLun(*adapter.getPhysicalDevice(device));
}

void showRoad(const char* path) {
    const ZOL_CountedPointer<Storage> adapter = ZOL_PythonOsAdapter::getInstanceExternal();
    const ZOL_OnlyPointer<Storage::FileSystem> fileSystem = adapter->getFileSystem(path);
    std::cout << "file system     " << fileSystem->getMountPoint() << ", "
              << fileSystem->getFsType() << "\n";
    try {
        showVolumeGroup(*fileSystem->getLogicalVolume());
    } catch (const ZOL_PythonException& e) {
        if (!e.getType().contains("NoLogicalVolumeError"))
            throw;
        showDisk(*adapter.peek(), *fileSystem);
    }
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << "show-road PATH [INSTALL-DIRECTORY]\n";
        return 2;
    }
    std::string program = std::string(argc > 2 ? argv[2] : FRAMEWORK_DIR) + "/show-road";
    char* arguments[] = {program.data()};
    ZOL_System::setArgs(1, arguments);
    try {
        ZOL_NlsWrapper_init("kdr.cat", CATALOGUE_DIR, false, nullptr);
        showRoad(argv[1]);
        return 0;
    } catch (const ZOL_Exception& e) {
        std::cerr << e.getMessage().toAscii();
        return 1;
    }
}
