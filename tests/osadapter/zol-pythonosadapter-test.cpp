/*
 * Checks the storage adapter against the Python framework on the described host: the road from a
 * path to its LUNs, lookup by device number, mounting, import of volume groups, serial numbers,
 * tracing and the settings of a device class. Tests change that host through the adapter or by
 * Python statements, and the fixture resets it before the next test. Small Python classes stand in
 * for framework objects where a test needs special answers. Static settings of the adapter and log
 * files lie outside that reset, so the tests concerned clean up themselves.
 */
#include "osadapter/zol-pythonosadapter.h"

#include <filesystem>
#include <fstream>
#include <regex>

#include "osadapter/zol-pythondevicemapper.h"
#include "osadapter/zol-pythonluninfo.h"
#include "osadapter/zol-pythonosadapter-objects.h"
#include "sections/zol-cimbivaneprofile.h"
#include "tests/failure.h"
#include "tests/osadapter/described-host.h"
#include "tests/profile/statements.h"

namespace {

using Storage = ZOL_OsAdapterInterface;

class PythonOsAdapter : public DescribedHost {
protected:
    // The text of the metadata with this name.
    static ZOL_CString metadata(Storage::Options& texts, const char* name) {
        return texts(name, ZOL_MapCreationType::MUST_EXIST);
    }

    // The group is looked up again at each call, so that changes made through other objects in the
    // meantime can show.
    ZOL_OnlyPointer<Storage::VolumeGroup> group(const char* name) {
        return adapter->getVolumeManagerByName("LVM")->getVolumeGroup(name);
    }
};

}  // namespace

TEST_F(PythonOsAdapter, findsTheRoadFromAPathToItsLuns) {
    const auto fileSystem = adapter->getFileSystem("/db/data/some/file");
    EXPECT_EQ(fileSystem->getMountPoint(), "/db/data");
    EXPECT_EQ(fileSystem->getFsType(), "xfs");
    EXPECT_TRUE(fileSystem->isFreezable());
    EXPECT_EQ(metadata(fileSystem->getMetadata(), "device"), "/dev/datavg/data");
    EXPECT_EQ(fileSystem->getMetadata().entries(), 2);

    const auto volume = fileSystem->getLogicalVolume();
    EXPECT_EQ(volume->getName(), "data");
    EXPECT_EQ(volume->getPath(), "/dev/datavg/data");
    EXPECT_EQ(volume->getFileSystem()->getMountPoint(), "/db/data");

    const auto group = volume->getVolumeGroup();
    EXPECT_EQ(metadata(group->getMetadata(), "owner"), "kv7");
    // A Python None in the metadata does not drop the entry; it arrives as the text that stands
    // for None.
    EXPECT_EQ(metadata(group->getMetadata(), "comment"), ZOL_PythonObj::PYTHON_NONE_STRING);
    EXPECT_EQ(ZOL_takeObjects(group->getLogicalVolumes()).size(), 3u);

    const auto luns = ZOL_takeObjects(group->getPhysicalVolumes());
    ASSERT_EQ(luns.size(), 2u);
    EXPECT_EQ(luns[1]->getVolumeGroup()->getName(), "datavg");
    EXPECT_EQ(luns[1]->getBlockDevicePath(), "/dev/sdc");
    EXPECT_EQ(luns[1]->getStorageSystemType(), "DISK-9000");
    EXPECT_EQ(luns[1]->getLunSerial(), "75xy123");
    // The identifier is put together from the name of the group, a hyphen and the device path.
    EXPECT_EQ(luns[1]->getId(), "datavg-/dev/sdc");
}

TEST_F(PythonOsAdapter, findsDisksByTheirDeviceNumbers) {
    // An adapter that has not been prepared finds nothing, not even a disk that exists. Preparing
    // twice, as below, does no harm.
    EXPECT_FALSE(ZOL_PythonOsAdapter().getPVfromASMidentifier("8_16").isValid());
    adapter->prepareGetPVfromASMidentifier();
    adapter->prepareGetPVfromASMidentifier();
    // An identifier is the major and the minor number. 8_2 belongs to a partition, and the answer
    // is the whole disk, /dev/sda, on which it lies.
    const std::pair<const char*, const char*> cases[] = {
        {"8_16", "/dev/sdb"}, {"8_0", "/dev/sda"}, {"8_2", "/dev/sda"}};
    for (const auto& [identifier, path] : cases) {
        Storage::PhysicalDevice* device = adapter->getPVfromASMidentifier(identifier).pop();
        ASSERT_TRUE(device) << identifier;
        EXPECT_EQ(device->getBlockDevicePath(), path);
    }
    // An unknown device number gives an empty pointer and not an exception.
    EXPECT_FALSE(adapter->getPVfromASMidentifier("8_99").isValid());

    const auto partitions =
        ZOL_takeObjects(adapter->getPhysicalDevice("/dev/sda")->getPartitions());
    EXPECT_EQ(partitions.at(1)->getMinorNumber(), 2u);
    EXPECT_EQ(partitions.at(1)->getParentPhysicalDevice()->getMinorNumber(), 0u);
    EXPECT_TRUE(adapter->getPhysicalDevice("/dev/sdb")->isLvm());
    EXPECT_EQ(adapter->getPhysicalDevice("/dev/sdb")->getPhysicalVolume()->getId(),
              "datavg-/dev/sdb");
}

TEST_F(PythonOsAdapter, tellsAllThatLiesOnTheLunOfADevice) {
    // The question names the second partition, but the answer covers the whole disk: /boot lies on
    // /dev/sda1 and is listed too.
    Storage::LunContents contents = adapter->getLunContents("/dev/sda2");
    EXPECT_EQ(contents.volumeGroups.entries(), 1);
    EXPECT_EQ(contents.volumeGroups.first(), "rootvg");
    EXPECT_EQ(contents.fileSystems.entries(), 1);
    EXPECT_EQ(metadata(contents.fileSystems, "/dev/sda1"), "/boot");
}

TEST_F(PythonOsAdapter, showsSerialNumbersAsTheProductsToolsDo) {
    // One object plays both the LUN and its populator, from which page 80 is fetched; page 83 is
    // the volume serial.
    run("class Lun:\n"
        "    def __init__(self, product, page_80, page_83):\n"
        "        self.product_id, self.volume_serial, self.populator = product, page_83, self\n"
        "        self._get_page80 = lambda: page_80");
    // From page 83, 8801QOR keeps the last 23 digits, so 32 digits lose their first nine; 8804QOR
    // keeps the last 8 of 16. Shorter numbers stay whole, and letters become capitals. HR3355 and
    // OTHER use page 80 without the blanks at its end, though a leading blank remains. With the
    // lookup enabled, OTHER tells page 83 instead.
    const std::tuple<const char*, bool, const char*> cases[] = {
        {"b'8801QOR', b'', b'0123456789abcdef0123456789abcdef'", false, "9ABCDEF0123456789ABCDEF"},
        {"b'8804QOR', b'', b'0123456789abcdef'", false, "89ABCDEF"},
        {"b'8801QOR', b'', b'12ab'", false, "12AB"},
        {"b'8801QOR', b'', b'0123456789abcdef01'", false, "0123456789ABCDEF01"},
        {"b'8850MVR', b'', b'0123456789abcdef01'", false, "0123456789ABCDEF01"},
        {"b'HR3355', b' 75ab \\r\\n', b'600a'", false, " 75AB"},
        {"b'OTHER', b'75ab ', b'600a'", false, "75ab"},
        {"b'OTHER', b'75ab ', b'600a'", true, "600a"},
    };
    for (const auto& [lun, enablePage83Lookup, serial] : cases) {
        const ZOL_LunInfo info(value(std::string("Lun(") + lun + ")"));
        EXPECT_EQ(info.getVolumeSerial(enablePage83Lookup), serial) << lun;
    }
}

TEST_F(PythonOsAdapter, takesLunsWithoutASerialNumber) {
    // A disk that gives no LUN information still has an empty serial number, but asking for its
    // storage type is an error.
    const auto silent = adapter->getPhysicalDevice("/dev/sdd");
    EXPECT_EQ(silent->getLunSerial(), "");
    EXPECT_THROW(silent->getStorageSystemType(), ZOL_PythonException);

    run("class Disk:\n"
        "    get_unix_device_devno = lambda self: (8, 0)\n"
        "    get_device_filepath = lambda self: b'/dev/sda'\n"
        "class Odd(Disk):\n"
        "    product_id = 'no byte string'\n"
        "    get_lun_info = lambda self: self\n"
        "class Broken(Disk):\n"
        "    def get_lun_info(self): raise KeyError('lun')");
    // A product name of the wrong type, text instead of bytes, counts as no serial number. An
    // error raised by the framework itself, as in Broken, is passed on.
    EXPECT_EQ(ZOL_PythonOsAdapter::PhysicalDevice(value("Odd()")).getLunSerial(), "");
    EXPECT_THROW(ZOL_PythonOsAdapter::PhysicalDevice(value("Broken()")).getLunSerial(),
                 ZOL_PythonException);
}

TEST_F(PythonOsAdapter, mountsAndUnmounts) {
    const auto fileSystem = group("datavg")->getLogicalVolumeByName("spare")->getFileSystem();
    EXPECT_FALSE(fileSystem->isMounted());
    Storage::Options options;
    // The option ro takes no value, which the text for None expresses; uid carries one.
    options.insert("ro", ZOL_PythonObj::PYTHON_NONE_STRING);
    options.insert("uid", "5");
    fileSystem->mount("/new", options);
    EXPECT_EQ(fileSystem->getMountPoint(), "/new");
    EXPECT_TRUE(adapter->isMountPointInUse("/new"));
    fileSystem->unmount();
    EXPECT_EQ(fileSystem->getMountPoint(), "");
    EXPECT_FALSE(adapter->isMountPointInUse("/new"));

    // The described host now fails to mount. The object must not take itself for mounted after the
    // exception.
    run("nqf.host.host()._failures['mount'] = 'IOError: no medium'");
    EXPECT_THROW(fileSystem->mount("/new", options), ZOL_PythonException);
    EXPECT_FALSE(fileSystem->isMounted());
}

TEST_F(PythonOsAdapter, importsVolumeGroups) {
    Storage::VolumeManager& manager = *adapter->getVolumeManagerByName("LVM");
    // Both ways to the manager must lead to the same object, not to a copy.
    EXPECT_EQ(*adapter->getAllVolumeManagers().peekValue("LVM"), &manager);
    Storage::Options options;
    ZOL_List<ZOL_CString> devices;

    // Before its import the group can be found by name, but it shows no logical volumes.
    EXPECT_TRUE(group("oldvg")->getLogicalVolumes()->isEmpty());
    const auto old = manager.importVolumeGroup("oldvg", options, devices, "oldvg", false);
    EXPECT_EQ(ZOL_takeObjects(old->getLogicalVolumes()).size(), 1u);

    // A second import under another name renames the group, and the old name is no longer found.
    const auto renamed = manager.importVolumeGroup("oldvg", options, devices, "newvg", false);
    EXPECT_EQ(renamed->getName(), "newvg");
    EXPECT_THROW(group("oldvg"), ZOL_PythonException);
    // The function lists which volumes of the group are active. The first assertion makes sure
    // that there is something for the export to switch off; without it, the later check would also
    // pass on an idle group.
    run("states = lambda: [volume.active for volume in\n"
        "                  nqf.host.host().groups()['newvg'].volumes.values()]\n"
        "assert any(states())");
    manager.exportVolumeGroup("newvg");
    run("assert not any(states())");
    EXPECT_TRUE(group("newvg")->getLogicalVolumes()->isEmpty());
    // Exporting a group that is exported already is accepted, and the group can be destroyed in
    // that state.
    manager.exportVolumeGroup("newvg");
    manager.destroyVolumeGroup("newvg");
    EXPECT_EQ(ZOL_takeObjects(manager.getAllVolumeGroups()).size(), 2u);
}

TEST_F(PythonOsAdapter, doesWithoutADeviceMapper) {
    run("class Implementor:\n"
        "    def __init__(self, error): self.error = error\n"
        "    @property\n"
        "    def _device_mapper(self): raise self.error");
    // A missing attribute means that there is no device mapper, told by an empty pointer. Other
    // errors, such as the KeyError below, are passed on.
    ZOL_VolumeManagerImplementor without(value("Implementor(AttributeError())"));
    EXPECT_FALSE(without.getDeviceMapper().isValid());
    ZOL_VolumeManagerImplementor broken(value("Implementor(KeyError())"));
    EXPECT_THROW(broken.getDeviceMapper(), ZOL_PythonException);
}

TEST_F(PythonOsAdapter, triesAgainToRemoveABusyDevice) {
    adapter->getPhysicalDevice("/dev/sdd")->drop();
    // With /dev/sdd gone, three devices are left.
    EXPECT_EQ(ZOL_takeObjects(adapter->getAllPhysicalDevices(0)).size(), 3u);
}

TEST_F(PythonOsAdapter, givesEveryPythonObjectBack) {
    // Goes through successful calls as well as failing ones, because a reference is easily lost on
    // the way out of an exception.
    const auto ask = [&] {
        const auto volume = adapter->getFileSystem("/db/data")->getLogicalVolume();
        for (const auto& lun : ZOL_takeObjects(volume->getVolumeGroup()->getPhysicalVolumes()))
            lun->getLunSerial();
        EXPECT_THROW(adapter->getFileSystem("/boot")->getLogicalVolume(), ZOL_PythonException);
        EXPECT_THROW(ZOL_PythonBoolean{value("[0]")}, ZOL_IllegalPythonParameterException);
    };
    // Without what the runtime itself keeps for speed.
    const auto livingObjects = [&] {
        run("import gc, sys; gc.collect(); sys._clear_type_cache()");
        // The collector's list holds containers such as lists and instances; the allocated blocks
        // also count strings and numbers, which it does not track.
        return long(ZOL_PythonInteger(value("len(gc.get_objects()) + sys.getallocatedblocks()")));
    };
    // Twenty rounds multiply a leak: one object lost per round adds twenty to the sum.
    const auto askOften = [&] {
        for (int round = 0; round < 20; ++round)
            ask();
        return livingObjects();
    };
    // The first series also fills caches and loads modules on first use, so the count is taken
    // after it. The second series must not raise it.
    const long before = askOften();
    EXPECT_LE(askOften(), before);
}

// A framework that answers in another way than agreed must not be taken at its word.
TEST_F(PythonOsAdapter, refusesWrongAnswers) {
    run("class Answers:\n"
        "    def __init__(self, **answers): self.__dict__.update(answers)");
    using Object = ZOL_PythonOsAdapter;
    // These lambdas capture nothing, so they convert to the plain function pointers of the table.
    // The constructors read the answers of the object; the adapter object itself is dropped at
    // once.
    const auto fileSystem = [](const ZOL_PythonObj& object) { Object::FileSystem{object}; };
    const auto volume = [](const ZOL_PythonObj& object) { Object::LogicalVolume{object}; };
    const auto group = [](const ZOL_PythonObj& object) { Object::VolumeGroup{object}; };
    const auto device = [](const ZOL_PythonObj& object) { Object::PhysicalDevice{object}; };
    const auto answers = [&](const char* list) {
        return value(std::string("Answers(") + list + ")");
    };
    // The last column names what complains: the handle class that refuses a type, or the Python
    // error for a missing part. The tuple (8,) lacks the minor number and ends in an IndexError,
    // while the list [8, 0] has both numbers but is no tuple.
    const std::tuple<void (*)(const ZOL_PythonObj&), const char*, const char*> cases[] = {
        {fileSystem, "is_mounted=1, mount_point=b'/'", "ZOL_PythonBoolean"},
        {fileSystem, "is_mounted=True, mount_point='/'", "ZOL_PythonString"},
        {fileSystem, "is_mounted=True", "AttributeError"},
        {volume, "name=b'data', device=None", "ZOL_PythonSequence"},
        {group, "name=b'vg', is_imported=True, metadata={b'size': 5}", "ZOL_PythonSequence"},
        {group, "name=b'vg', is_imported=True, metadata=[]", "ZOL_PythonMapping"},
        {device, "get_unix_device_devno=lambda: (8,)", "IndexError"},
        {device, "get_unix_device_devno=lambda: [8, 0]", "ZOL_PythonTuple"},
    };
    // The lambda copies make and list into captures of its own, because C++17 does not let a
    // lambda capture structured bindings directly.
    for (const auto& [make, list, complaint] : cases)
        EXPECT_TRUE(raises("PXL", complaint, [&, make = make, list = list] {
            make(answers(list));
        })) << list;
    // The mount point is asked for only when the file system is mounted, and the metadata only
    // when the group is imported, so neither may be missed here.
    EXPECT_NO_THROW(fileSystem(answers("is_mounted=False")));
    EXPECT_NO_THROW(group(answers("name=b'vg', is_imported=False")));
    EXPECT_THROW(adapter->getFileSystem("/db/data")
                     ->getLogicalVolume()
                     ->getVolumeGroup()
                     ->getLogicalVolumeByName("lost"),
                 ZOL_PythonException);
}

TEST_F(PythonOsAdapter, switchesOnTheFrameworksLog) {
    const std::filesystem::path logs = DESCRIBED_HOST "/logs";
    // Logs of an earlier run would spoil both the check for no directory and the look at the first
    // file.
    std::filesystem::remove_all(logs);
    adapter->setTracing(false, "");
    EXPECT_FALSE(std::filesystem::exists(logs));
    adapter->setTracing(true, "db");
    adapter->getFileSystem("/db/data");
    // The logger is a global of the framework's module and would otherwise outlive this test.
    run("import nqf.lib.nqflog; nqf.lib.nqflog._logger = None");

    const std::filesystem::directory_iterator log(logs);
    EXPECT_GT(log->file_size(), 0u);
    // The word given to setTracing, here db, stands in the file name just before 14 digits.
    EXPECT_TRUE(std::regex_match(log->path().filename().string(),
                                 std::regex("nqflog\\..+\\.db\\.[0-9]{14}\\.trace")))
        << log->path();
    std::filesystem::remove_all(logs);
    // A plain file now takes the place of the directory, so no log can be written there. Tracing
    // must not make the adapter fail.
    std::ofstream(logs) << "no directory";
    EXPECT_NO_THROW(adapter->setTracing(true, "all"));
    std::filesystem::remove_all(logs);
}

TEST_F(PythonOsAdapter, servesADeviceClassThatExpectsThisFramework) {
    // The number 1473247217 with 821A is accepted. One more, 1473247218, raises the warning
    // PXL9009W; another last field, 820A, or missing fields raise PXL1499E. The word yes counts in
    // small and in capital letters.
    const struct {
        const char* statement;
        const char* message;
        bool hasPage83Lookup;
    } cases[] = {
        {"", "", false},
        {"ENABLE_SCSI_PAGE83_LOOKUP yes", "", true},
        {"ENABLE_SCSI_PAGE83_LOOKUP YES", "", true},
        {"NQF 1473247217 x 821A", "", false},
        {"NQF 1473247218 x 821A", "PXL9009W", false},
        {"NQF 1473247217 x 820A", "PXL1499E", false},
        {"NQF 1473247217", "PXL1499E", false},
    };
    for (const auto& [statement, message, hasPage83Lookup] : cases) {
        ZOL_CimBivaneProfile section;
        parse(statement, section);
        // The new capture named section refers to the profile of this round; the constructor does
        // the checking, so building the adapter is the whole test.
        const auto start = [&section = section] { ZOL_PythonOsAdapter adapter(section); };
        if (*message)
            EXPECT_TRUE(raises(message, "", start)) << statement;
        else
            EXPECT_NO_THROW(start()) << statement;
        // The flag is static and outlives the adapter. Reading it and setting it back to false in
        // one step keeps one case from deciding the next, or the serial numbers of other tests.
        EXPECT_EQ(std::exchange(ZOL_PythonOsAdapter::smbEnablePage83Lookup, false), hasPage83Lookup)
            << statement;
    }
}
