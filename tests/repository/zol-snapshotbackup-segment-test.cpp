/*
 * Checks the parts a snapshot backup is made of: the reference to a device, the entry of a
 * participant and the segment that joins them with a container. For each of them a filled object
 * is compared with the fields of every release listed, and these fields are read into a fresh
 * object whose answers show what was taken over, filled in or left alone. The remaining tests
 * cover how a segment combines its states with those of its container and what it does without
 * one.
 */
#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-number.h"
#include "repository/zol-snapshotbackup.h"
#include "tests/failure.h"
#include "tests/releases.h"
#include "tests/repository/volumes.h"

namespace {

using Reference = ZOL_SnapshotBackup::BivaneReference;
using DataEntry = ZOL_SnapshotBackup::DataEntry;
using Segment = ZOL_SnapshotBackup::RestoreSegment;

// The text that stands in a record where an object is null, such as the container of an empty
// segment.
const std::string NOTHING = "\n(\nstring=1,-\n)";

// Makes a segment with group id 7 on device 1. One state belongs to the segment itself and the
// other to the container, which the segment takes over.
Segment segment(unsigned long ownState = 0, unsigned long containerState = 0) {
    Segment made(7, 1, ZOL_OnlyPointer<ZOL_DataContainer>(new Volumes("v1", containerState)));
    made.setUsabilityState(ownState, false);
    return made;
}

TEST(BivaneReference, readsAndWritesTheRecordsOfEachRelease) {
    using Type = ZOL_CopyServicesTypes;
    Reference written("DEVICE_CLASS:STD", Type::TYPE_QOR, "prd", "host1", "YES");
    written.setApplicationType(ZOL_ZephmarkProfileClient::ORACLE);
    ZOL_StorageDeviceCapabilities::Capabilities capabilities;
    capabilities("K", ZOL_MapCreationType::CREATE).append("V");
    written.setDeviceCapabilities(capabilities);

    // Releases 1 and 2 store the device as STD, and reading puts DEVICE_CLASS: in front again.
    // From release 3 on the full name of 16 characters is stored.
    const std::string others = "\nint=8\nstring=3,prd\nstring=5,host1";
    const std::string third = "\nstring=16,DEVICE_CLASS:STD" + others;
    const std::string sixth =
        third + "\nstring=3,YES\nint=3" +
        recordOf<ZOL_StorageDeviceCapabilities>(1, "\nint=1\nstring=1,K\nint=1\nstring=1,V");
    const auto answers = [](Reference& read) {
        EXPECT_STREQ(read.getDeviceName().data(), "DEVICE_CLASS:STD");
        EXPECT_STREQ(read.getTakeoverResistentHostAtBackup().data(), "host1");
        return read.getUseWritableSnapshots().data() + std::to_string(read.getApplicationType()) +
               read.peekDeviceCapabilities()->toCString().data();
    };
    expectReleases(written, Reference("", Type::TYPE_MVR, "", "", ""), answers,
                   {{1, "\nstring=3,STD" + others, "NO0"},
                    {2, "\nstring=3,STD" + others, "NO0"},
                    {3, third, "NO0"},
                    {4, third + "\nstring=3,YES", "YES0"},
                    {5, third + "\nstring=3,YES\nint=3", "YES3"},
                    {6, sixth, "YES3K=V\n"}});

    // What is filled in for the missing snapshot setting depends on the type: the TYPE_QOR
    // reference above answers NO, this TYPE_GENERIC one answers undefined.
    Reference other("", Type::TYPE_MVR, "", "", "");
    readRecord(other, writtenAs(3, Reference("STD", Type::TYPE_GENERIC, "prd", "host1", "YES")));
    EXPECT_STREQ(other.getUseWritableSnapshots().data(), Reference::WRITABLE_SNAPS_UNDEFINED);
}

TEST(DataEntry, readsAndWritesTheRecordsOfEachRelease) {
    DataEntry written({}, false);
    written.addFile("/db/a");
    written.addFile("/db/b");
    written.getFileTypeToFile().insert(4, "ctl");
    // The fresh entry is not empty, so that leftovers show. Its file must be gone after each read,
    // while its file type 9 stays until release 3, the first whose record has file types.
    DataEntry fresh;
    fresh.addFile("/db/old");
    fresh.getFileTypeToFile().insert(9, "old");

    // Release 2 puts its new field in front of the older ones, so the later texts wrap this one
    // instead of extending it. Release 1 cannot tell a partial backup, which is why its record
    // reads as full.
    const std::string first = NOTHING + "\nulong=2\nstring=5,/db/a\nstring=5,/db/b";
    const auto answers = [](DataEntry& read) {
        EXPECT_EQ(read.getFiles().entries(), 2);
        ZOL_CString file;
        return (read.isFullBackup() ? "full" : "partial") +
               std::string(read.getFileTypeToFile().findValue(4, file) ? file.data() : "") +
               (read.getFileTypeToFile().contains(9) ? " old" : "");
    };
    expectReleases(written, fresh, answers,
                   {{1, first, "full old"},
                    {2, "\nint=0" + first, "partial old"},
                    {3, "\nint=0" + first + "\nlong=1\nuint=4\nstring=3,ctl", "partialctl"}});
}

TEST(RestoreSegment, readsAndWritesTheRecordsOfEachRelease) {
    const Environment zone{SUMMER_TIME};
    tzset();
    Segment written(7, 1, {});
    written.setUsabilityState(0x20, false);
    written.setTimeOfModification(IN_SUMMER);
    written.setAuxiliaryHostName("aux");
    written.addDataEntry(2, ZOL_OnlyPointer<DataEntry>(new DataEntry));
    // The host name "own" survives reading up to release 4, because only release 5 has a field
    // that replaces it.
    Segment fresh(0, 0, {});
    fresh.setAuxiliaryHostName("own");

    const std::string entries = "\nint=1\nuint=2\n(\nstring=29,ZOL_SnapshotBackup::DataEntry" +
                                writtenAs(3, DataEntry()) + "\n)";
    const std::string second = "\nuint=32\nuint=7\nuint=1" + NOTHING + NOTHING + entries;
    const auto answers = [](Segment& read) {
        EXPECT_TRUE(read.getGroupId() == 7 && read.getBivaneHandle() == 1);
        EXPECT_EQ(read.getUsabilityState(), 0x20);
        EXPECT_TRUE(read.peekDataEntries().contains(2));
        // Release 2 has no time, and the segment then gets one later than IN_SUMMER. Releases 3
        // and 4 hold the same moment, first as local time, then as seconds.
        const long seconds = read.getTimeOfModification().seconds();
        return (seconds == IN_SUMMER  ? "summer "
                : seconds > IN_SUMMER ? "now "
                                      : "") +
               std::string(read.getAuxiliaryHostName().data());
    };
    const std::string fourth = second + "\nulong=" + std::to_string(IN_SUMMER);
    // The first release knew no groups: it has a test of its own.
    expectReleases(written, fresh, answers,
                   {{2, second, "now own"},
                    {3, second + "\nstring=19,2017 06 30 14 00 00", "summer own"},
                    {4, fourth, "summer own"},
                    {5, fourth + "\nstring=3,aux", "summer aux"}});
}

// The record of release 1 has no group, so reading makes one from the id of the container. Without
// a container there is no name to take, and the exchange ends in an exception.
TEST(RestoreSegment, ofTheFirstReleaseHasAGroupNamedAfterItsContainer) {
    Segment read(0, 0, {});
    readRecord(read, writtenAs(1, segment()));
    EXPECT_STREQ(read.peekGroupInformation()->getId().data(), "v1");
    EXPECT_STREQ(read.getContainerId().data(), "v1");
    EXPECT_THROW(readRecord(read, writtenAs(1, Segment(7, 1, {}))), ZOL_NullPointerException);
}

TEST(RestoreSegment, joinsItsStatesWithThoseOfTheContainer) {
    // 0x20 of the segment and 0x40 of the container give 0x60. A test for 0xE0 fails because 0x80
    // is in neither.
    Segment both = segment(0x20, 0x40);
    EXPECT_TRUE(both.hasAllUsabilityStates(0x60));
    EXPECT_FALSE(both.hasAllUsabilityStates(0xE0));
    EXPECT_FALSE(both.hasAnyUsabilityStates(0x80));
    EXPECT_TRUE(segment(0, 0x20000).isInProgress());
    EXPECT_FALSE(segment(0x200000).isInProgress());
    EXPECT_TRUE(segment(0x200000).isCloning());

    // With true the new state is added to the present one, giving 0x21. Removing 0x43 then takes
    // away 0x1 and leaves 0x20, and the container still adds its 0x40.
    both.setUsabilityState(0x1, true);
    both.removeUsabilityState(0x43);
    EXPECT_EQ(both.getUsabilityState(), 0x60) << "0x40 is the container's, 0x2 was never set";
}

TEST(RestoreSegment, worksWithoutContainerAndGroup) {
    Segment empty(7, 1, {});
    Volumes::FoundContainers found;
    // With no container there is nothing to look for, so reconciling succeeds even though nothing
    // was found.
    EXPECT_TRUE(empty.reconcile(found, false));
    EXPECT_STREQ(empty.getClusterId(ZOL_CopyServicesTypes::TYPE_MVR).data(), "");
    EXPECT_THROW(empty.getTargetSetId(), ZOL_NullPointerException);
    // A segment can be copied when it is created, but assigning to an existing one is refused.
    EXPECT_TRUE(raises("PXL9201E", "zol-snapshotbackup", [&] { empty = segment(); }));
}

}  // namespace
