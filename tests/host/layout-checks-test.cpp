// What the checks tell about the storage below a database.
#include <gmock/gmock.h>

#include "tests/host/database-host.h"

namespace {

using testing::HasSubstr;

class LayoutChecks : public DatabaseHost {
protected:
    // The finding names what the administrator has to look for.
    static void expect(const std::string& function, const std::string& output,
                       const std::string& finding) {
        EXPECT_EQ(check(function).output, output + "\n") << function << "\n" << log();
        EXPECT_THAT(log(), HasSubstr(finding)) << function;
    }
};

TEST_F(LayoutChecks, passFindTheFaultOrCannotTell) {
    const struct {
        const char* function;
        const char* ofSound;
        const char* ofFaulty;
        const char* finding;
    } cases[] = {
        {"validate_volumegroup_layout", "TRUE", "FALSE", "PXL9018E "},
        {"same_storage_device", "TRUE", "FALSE", "found:\nUnknown\n80A1\n"},
        {"same_storage_type", "TRUE", "FALSE", "found:\nDISK-9000\n8801QOR\n"},
        {"get_storage_type", "VELMOR", "OTHER", ""},
        {"get_fs_type", "xfs", "Unsupported mix of file system types found on VG(s): datavg",
         "PXL9037E "},
        {"check_kv7tablespaces", "TRUE", "FALSE", ":\nOLD\n"},
    };
    describe("sound");
    for (const auto& each : cases)
        expect(each.function, each.ofSound, "");

    describe("sound", R"(
        group datavg
        lun /dev/sdb DISK-9000 1
        volume log /home/db/log ext4
        tablespace OLD type 1
        container /home/db/index/old
    )");
    for (const auto& each : cases)
        expect(each.function, each.ofFaulty, each.finding);

    describe("sound", "database PRD active no");
    for (const auto& each : cases)
        expect(each.function, "ERROR", "PXL9080E ");
}

// The forbidden directories are those of the instance.
TEST_F(LayoutChecks, nameWhatASnapshotWouldMissOrCopyAsWell) {
    const struct {
        const char* changes;
        const char* finding;
    } cases[] = {
        {"config LOGPATH /home/db/data/log",
         "share the file system /home/db/data in volume group datavg"},
        {"group rootvg\nvolume data /home/db/data xfs",
         "data files lie in the root volume group. Move them to a volume group of the "
         "database:\n/home/db/data/user\n/home/db/data/PRD\n"},
        {"group rootvg\nvolume log /home/db/log xfs", "PXL9020E Some redolog files"},
        {"group datavg\nvolume home /home xfs",
         "The file system /home lies in volume group datavg"},
        {"group logvg\nvolume kv7 /kv7 xfs", "PXL9023E Volume group logvg holds "},
        {"group server\nvolume data /home/db/data nfs\nvolume index /home/db/index nfs",
         "The file system /home/db/log is not of type nfs"},
    };
    for (const auto& each : cases) {
        describe("sound", each.changes);
        expect("validate_volumegroup_layout", "FALSE", each.finding);
    }
}

}  // namespace
