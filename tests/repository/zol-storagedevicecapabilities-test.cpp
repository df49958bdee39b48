/*
 * Checks that capabilities survive being written and read, and how they answer for keys with
 * several values, one, none or no entry at all.
 */
#include "repository/zol-storagedevicecapabilities.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"
#include "tests/failure.h"
#include "tests/releases.h"

namespace {

TEST(StorageDeviceCapabilities, answerWhatTheDeviceReported) {
    using Device = ZOL_StorageDeviceCapabilities;
    Device::Capabilities reported;
    reported(Device::CAPKEY_MOUNT_OPTIONS, ZOL_MapCreationType::CREATE)
        .append(Device::CAPVAL_MO_READ_ONLY);
    // CREATE finds the key that is already there, so the second value joins the first.
    reported(Device::CAPKEY_MOUNT_OPTIONS, ZOL_MapCreationType::CREATE)
        .append(Device::CAPVAL_MO_WRITEABLE_PERSISTENT);
    reported(Device::CAPKEY_CONSISTENCY_GROUP_SUPPORT, ZOL_MapCreationType::CREATE).append("YES");
    // A key without values counts among the three keys and has the single value "", but it gives
    // no line in the text.
    reported(Device::CAPKEY_STORAGE_MODEL, ZOL_MapCreationType::CREATE);
    Device written;
    written.setCapabilities(reported);
    Device device;
    readRecord(device, writtenAs(1, written));

    EXPECT_EQ(device.getKeys().entries(), 3);
    EXPECT_TRUE(device.getConsistencyGroupSupport());
    EXPECT_STREQ(device.getCapabilitySingleValue(Device::CAPKEY_STORAGE_MODEL).data(), "");
    const std::string text = device.toCString().data();
    EXPECT_NE(text.find("MOUNT_OPTIONS=READ_ONLY\nMOUNT_OPTIONS=WRITEABLE_PERSISTENT\n"),
              text.npos);
    EXPECT_EQ(text.find("STORAGE_MODEL"), text.npos);
    // Asking for a single value is an error when there are two.
    EXPECT_TRUE(raises("PXL8308E", "MOUNT_OPTIONS",
                       [&] { device.getCapabilitySingleValue(Device::CAPKEY_MOUNT_OPTIONS); }));
    EXPECT_THROW(device.getCapability("OTHER"), ZOL_IllegalAccessException);
}

}  // namespace
