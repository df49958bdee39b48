// The storage adapter of every host whose databases do not lie on NFS. It starts the storage
// framework, which is written in Python, in an embedded runtime, and hands out objects that are
// thin views of the framework's own: see zol-pythonosadapter-objects.h.
//
// Whatever the framework raises arrives as ZOL_PythonException, a value of another type than the
// agreed one as ZOL_IllegalPythonParameterException.
#pragma once

#include "osadapter/zol-osadapterinterface.h"
#include "osadapter/zol-ownedobjects.h"

class ZOL_CimBivaneProfile;
class ZOL_PythonDict;
class ZOL_PythonModuleNqf;

class ZOL_PythonOsAdapter : public ZOL_OsAdapterInterface {
public:
    using Interface = ZOL_OsAdapterInterface;
    class VolumeManager;
    class VolumeGroup;
    class LogicalVolume;
    class DiskPartition;
    class PhysicalDevice;
    class PhysicalVolume;
    class FileSystem;

    // The build of the framework that this program was made for.
    static constexpr char NQF_COMMIT_HASH[] = "1473247217";
    // Whether serial numbers come from page 0x83 for all storage systems.
    static bool smbEnablePage83Lookup;

    // The one adapter of the process.
    static ZOL_CountedPointer<ZOL_OsAdapterInterface> getInstanceExternal();

    ZOL_PythonOsAdapter();
    // For a backup: raises unless the framework is the build that the section expects. The
    // framework's log goes to the section's directory.
    explicit ZOL_PythonOsAdapter(ZOL_CimBivaneProfile& profile);
    ~ZOL_PythonOsAdapter() noexcept(false) override;

    VolumeManagers& getAllVolumeManagers() override;
    Interface::VolumeManager* getVolumeManagerByName(const ZOL_CString& name) override;
    ZOL_OnlyPointer<Interface::FileSystem> getFileSystem(const ZOL_CString& path) override;
    void rescan() override;
    // Switches on the framework's own log; it cannot be switched off again.
    void setTracing(bool tracing, const ZOL_CString& qualifier) override;
    OwnedList<Interface::PhysicalDevice> getAllPhysicalDevices(int unused) override;
    bool isMountPointInUse(const ZOL_CString& path) override;
    ZOL_OnlyPointer<Interface::PhysicalDevice> getPhysicalDevice(
        const ZOL_CString& devicePath) override;

    // An identifier is the device number of a disk or of one of its partitions, "8_17". Devices
    // found earlier are gone after the next preparation.
    void prepareGetPVfromASMidentifier() override;
    ZOL_OnlyPointer<Interface::PhysicalDevice> getPVfromASMidentifier(
        const ZOL_CString& identifier) override;

    LunContents getLunContents(const ZOL_CString& devicePath) override;

    // Without it the framework's log goes to the install directory.
    void setLogDirectory(const ZOL_CString& directory) override { mLogBaseDirectory = directory; }

    // Makes the framework known to the runtime and starts it.
    virtual ZOL_PythonModuleNqf initNqf();

    // The value ZOL_PythonObj::PYTHON_NONE_STRING stands for None.
    static void convertMapToDict(Options& map, ZOL_PythonDict& dict);
    // Adds to what the map holds.
    static void convertDictToMap(ZOL_PythonDict& dict, Options& map);

private:
    // The role is for the trace.
    void indexDevice(unsigned int major, unsigned int minor, const char* role,
                     Interface::PhysicalDevice* device);

    static ZOL_CountedPointer<ZOL_OsAdapterInterface> mcpInstance;

    VolumeManagers mVolumeManagers;
    ZOL_OwnedObjects<Interface::PhysicalDevice> mIndexedDevices;
    ZOL_HashSet<ZOL_CString, Interface::PhysicalDevice*> mHsMajorMinor2PyvsicalDevice;
    bool mIsTracing = false;
    ZOL_CString mLogBaseDirectory;
};
