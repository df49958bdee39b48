/*
 * Checks how a data container finds its counterpart on a device, and how containers and groups
 * write and read the records of their earlier versions. For the records, a stream is told which
 * version of the base class to write, and the text is compared and then read into an empty object.
 * The last test covers questions that a plain group answers with an exception.
 */
#include "repository/zol-datacontainer.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "repository/zol-groupinformation.h"
#include "tests/releases.h"
#include "tests/repository/volumes.h"

namespace {

TEST(DataContainer, isFoundOnItsDeviceByItsIdentifier) {
    Volumes onDevice("v1");
    Volumes::FoundContainers found;
    // The map holds a pointer to the container, which must outlive it. The value true means that
    // it is still free to be claimed.
    found.insert(&onDevice, true);

    EXPECT_FALSE(Volumes("v2").reconcile(found, false));
    // Force makes the answer true without a match, and so claims nothing. Only the match by
    // identifier further down turns the value to false.
    EXPECT_TRUE(Volumes("v2").reconcile(found, true)) << "by force";
    EXPECT_TRUE(*found.peekValue(&onDevice)) << "nobody has claimed it yet";
    EXPECT_TRUE(Volumes("v1").reconcile(found, false));
    EXPECT_FALSE(*found.peekValue(&onDevice));
}

// Their derived classes write behind them.
TEST(DataContainer, readsTheRecordsOfEachRelease) {
    const char* const fields[] = {"", "\nint=0", "\nint=0\nint=1"};
    for (unsigned int version = 1; version <= 3; ++version) {
        ZOL_StringSerialization stream;
        // Only the base class is set back. The derived part keeps its own version and starts with
        // the next version line.
        stream.setVersionForSerializable(ZOL_DataContainer::className, version);
        Volumes("v1").serialize(stream);
        const std::string text = stream.getData().data();
        // Position 0 means that the text starts with the expected record.
        EXPECT_EQ(
            text.find(recordOf<ZOL_DataContainer>(version, fields[version - 1]) + "\nversion"), 0);
        Volumes read("");
        readRecord(read, text);
        // Version 3 brought this field, so a record of version 1 or 2 must read as 0.
        EXPECT_EQ(read.getVolumeManager(), version >= 3);
        EXPECT_STREQ(read.getId().data(), "v1");
    }
}

TEST(GroupInformation, readsTheRecordsOfEachRelease) {
    ZOL_EmptyGroupInformation group("G1");
    // True differs from what a record without the field gives, so reading version 1 must turn it
    // to false.
    group.setKeepGroupAttached(true);
    const char* const fields[] = {"", "\nint=1"};
    for (unsigned int version = 1; version <= 2; ++version) {
        ZOL_StringSerialization stream;
        stream.setVersionForSerializable(ZOL_GroupInformation::className, version);
        group.serialize(stream);
        EXPECT_EQ(stream.getData().data(),
                  recordOf<ZOL_GroupInformation>(version, fields[version - 1]) +
                      "\nversion=25,ZOL_EmptyGroupInformation,1\nstring=2,G1");
        ZOL_EmptyGroupInformation read("");
        readRecord(read, stream.getData().data());
        EXPECT_EQ(read.getKeepGroupAttached(), version >= 2);
        EXPECT_STREQ(read.getIdForExternalization().data(), "G1");
    }
}

TEST(GroupInformation, refusesWhatItDoesNotKnow) {
    ZOL_EmptyGroupInformation group("G1");
    EXPECT_THROW(group.getUsedSpace(), ZOL_IllegalStateException);
    EXPECT_THROW(group.getPartitioningId(), ZOL_IllegalAccessException);
    EXPECT_THROW(group.getClusterId(ZOL_CopyServicesTypes::TYPE_MVR), ZOL_IllegalAccessException);
    // Assignment compiles, but it is refused when it runs.
    EXPECT_THROW(group = ZOL_EmptyGroupInformation("G2"), ZOL_IllegalAccessException);
}

}  // namespace
