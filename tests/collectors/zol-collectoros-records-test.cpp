/*
 * Checks the four records a collector keeps about storage: file system, logical volume, physical
 * volume and volume group. Each is built from a described adapter object, then asked, copied or
 * written to a stream and read back. The expected texts fix the order of the fields, and the
 * failure cases show that a volume group is refused as a whole when one of its LUNs is missing or
 * unreadable.
 */
#include "collectors/zol-collectoros-records.h"

#include <gtest/gtest.h>

#include "library/base/zol-stringserialization.h"
#include "tests/catalogue.h"
#include "tests/collectors/layout.h"

namespace {

using FileSystem = ZOL_CollectorOs_FileSystem;
using LogicalVolume = ZOL_CollectorOs_LogicalVolume;
using PhysicalVolume = ZOL_CollectorOs_PhysicalVolume;
using VolumeGroup = ZOL_CollectorOs_VolumeGroup;

// The record as it comes out of a stream.
template <class Record>
ZOL_OnlyPointer<Record> transferred(const Record& record) {
    ZOL_StringSerialization written;
    written.push(&record);
    ZOL_StringSerialization read(written.getData());
    // The popped pointer is owned at once, and cast passes that ownership on as the concrete type.
    return Record::cast(ZOL_OnlyPointer<ZOL_Serializable>(read.pop()));
}

class CollectorOsRecords : public testing::Test {
protected:
    VolumeGroup volumeGroup(const char* name) const {
        // This adapter object ends with the function, so the returned record must not depend on
        // it.
        DescribedGroup group({storage, name, {}});
        return VolumeGroup(&group);
    }

    StorageDescription storage;
};

TEST_F(CollectorOsRecords, storageSystemIsWhatLeadsTheSerialOfItsLuns) {
    // The product decides how much of the serial is cut off. For 8801QOR, 17 characters lose the
    // last 16 and leave "0", 16 characters lose 4 and leave 12, and the three of "abc" stay whole.
    // The 32 characters of the 8850MVR leave 16. "DISK 8801" is unknown although it contains 8801,
    // because the number does not lead the name.
    const struct {
        const char* product;
        const char* lun;
        const char* system;
    } cases[] = {
        {"8801QOR", "0123456789abcdefg", "0"},
        {"8801QOR", "0123456789abcdef", "0123456789ab"},
        {"8801QOR", "abc", "abc"},
        {"8804QOR", "abcd", ""},
        {"8850MVR", "0123456789abcdef0123456789ABCDEF", "0123456789abcdef"},
        {"5577-941", "75XY1230A0B", "75XY123"},
        {"LUN", "0123456789", "Unknown"},
        {"DISK 8801", "0123456789", "Unknown"},
    };
    for (const auto& [product, lun, system] : cases) {
        DescribedLun adapterVolume({storage, "vgdata", {}}, {product, lun});
        const PhysicalVolume volume(&adapterVolume);
        EXPECT_EQ(volume.getDeviceSerial(), system) << product << " " << lun;
        EXPECT_EQ(transferred(volume)->getDeviceSerial(), system) << product << " " << lun;
    }
}

TEST_F(CollectorOsRecords, volumeGroupListsMountPointsOrDevices) {
    // Four volumes give two entries: data by its mount point and swap, which has no file system,
    // by its device. The volumes old and odd are left out.
    storage.groups["vgdata"] = {
        {{"data", "/db"}, {"old", ""}, {"swap", NO_FILE_SYSTEM}, {"odd", "n/a"}}, {{"LUN", "1"}}};
    const VolumeGroup group = volumeGroup("vgdata");
    EXPECT_EQ(joined(group.getLogcialVolumes()), "data;old;swap;odd;");
    EXPECT_EQ(joined(group.getMountPoints()), "/db;/dev/vgdata/swap;");
}

TEST_F(CollectorOsRecords, areWrittenFieldByField) {
    storage.groups["vg"] = {{{"lv", "/db"}}, {{"8801QOR", "12345"}}};
    DescribedFileSystem fileSystem({storage, "vg", {"lv", "/db"}});
    EXPECT_EQ(FileSystem(&fileSystem).toCString(),
              "\nversion=16,ZOL_Serializable,1\nversion=26,ZOL_CollectorOs_FileSystem,1"
              "\nstring=2,lv\nstring=2,vg\nstring=3,/db\nstring=3,xfs");
    DescribedVolume volume({storage, "vg", {"lv", "/db"}});
    EXPECT_EQ(LogicalVolume(&volume).toCString(),
              "\nversion=16,ZOL_Serializable,1\nversion=29,ZOL_CollectorOs_LogicalVolume,1"
              "\nstring=2,lv\nstring=3,/db\nstring=10,/dev/vg/lv\nstring=2,vg");
    const VolumeGroup group = volumeGroup("vg");
    // The number before a comma is the length of the text after it. Three counted lists follow the
    // group name: volume names, mount points and LUNs, the last as bracketed objects with their
    // class name.
    EXPECT_EQ(group.toCString(),
              "\nversion=16,ZOL_Serializable,1\nversion=27,ZOL_CollectorOs_VolumeGroup,1"
              "\nstring=2,vg\nlong=1\nstring=2,lv\nlong=1\nstring=3,/db\nlong=1"
              "\n(\nstring=30,ZOL_CollectorOs_PhysicalVolume"
              "\nversion=16,ZOL_Serializable,1\nversion=30,ZOL_CollectorOs_PhysicalVolume,1"
              "\nstring=2,vg\nstring=10,/dev/12345\nstring=5,12345\nstring=7,8801QOR\nint=0\n)");
    EXPECT_TRUE(*transferred(group) == group);
}

TEST_F(CollectorOsRecords, copiesOfVolumeGroupsHaveTheirOwnLuns) {
    storage.groups["vgdata"] = {{}, {{"LUN", "1"}, {"LUN", "2"}}};
    ZOL_OnlyPointer<VolumeGroup> original(volumeGroup("vgdata").clone());
    const VolumeGroup copy(*original);
    const ZOL_CString text = original->toCString();
    // Destroys the original first, so LUNs shared with the copy would be gone when the copy is
    // written.
    original = nullptr;
    EXPECT_EQ(copy.toCString(), text);
}

TEST_F(CollectorOsRecords, volumeGroupIsNotReadWithMissingLuns) {
    // No volumes, no mount points and one LUN, whose place holds the mark for a null object.
    ZOL_StringSerialization damaged(
        "\nversion=16,ZOL_Serializable,1\nversion=27,ZOL_CollectorOs_VolumeGroup,1"
        "\nstring=2,vg\nlong=0\nlong=0\nlong=1\n(\nstring=1,-\n)");
    EXPECT_THROW(VolumeGroup(nullptr).deserialize(damaged), ZOL_InstantiationException);
}

// The address sanitizer sees the LUNs that a half-built group would leave behind.
TEST_F(CollectorOsRecords, volumeGroupIsNotBuiltFromUnreadableLuns) {
    // The first LUN is readable, so it already exists when the second one throws.
    storage.groups["vgdata"] = {{}, {{"LUN", "1"}, {"BROKEN", "2"}}};
    storage.failures = {"BROKEN"};
    EXPECT_THROW(volumeGroup("vgdata"), ZOL_Exception);
}

TEST_F(CollectorOsRecords, emptyOnesAnswerNothing) {
    const FileSystem fileSystem(nullptr);
    EXPECT_THROW(fileSystem.getFsType(), ZOL_IllegalAccessException);
    EXPECT_THROW(LogicalVolume(nullptr).getPath(), ZOL_IllegalAccessException);
    const VolumeGroup group(nullptr);
    EXPECT_THROW(group.getMountPoints(), ZOL_IllegalAccessException);
    EXPECT_FALSE(group.getPhysicalVolumes()());
    EXPECT_EQ(PhysicalVolume().getDeviceSerial(), "Unknown");
}

}  // namespace
