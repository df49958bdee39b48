/*
 * Runs the cloning check on described storage and expects its verdict to depend on which volume
 * group holds the second control file. Small mounted disks stand behind the described paths, while
 * the collectors are handed to the check directly. What it complains about goes to a writer in the
 * default log and is examined after both rounds.
 */
#include "checker/zol-volumeforcloningcheck.h"

#include <gmock/gmock.h>

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-defaultlog.h"
#include "sample/private-host.h"
#include "tests/collectors/layout.h"
#include "tests/recording-writer.h"
#include "tests/run/called-with.h"
#include "tests/scratch.h"

namespace {

class KnownLayout : public ZOL_VolumeForCloningCheck {
public:
    // Only the addresses are kept here, so both collectors must outlive the check.
    KnownLayout(ZOL_CheckerCmdline& params, ZOL_CollectorApplication& database, Layout& layout)
        : ZOL_VolumeForCloningCheck(params) {
        mpApp = &database;
        mpOs = &layout;
    }
};

TEST(VolumeForCloningCheck, wantsAControlFileBesideTheLogs) {
    if (geteuid() != 0)
        GTEST_SKIP() << "needs root";
    enterPrivateHost("");
    const SmallDisk data("/home/data", "64k"), logs("/home/log", "64k"), copy("/home/copy", "64k");
    auto* const writer = new RecordingWriter;
    ZOL_DefaultLog::addToDefault(writer);
    CalledWith params({"-d", "ORCL"});
    ZOL_CollectorApplication database(params);
    // The control files lie in /home/data and /home/copy both times, and only the group of
    // /home/copy changes. In vgdata no control file shares a group with the logs, which gives
    // FALSE; in vglog one does, which gives TRUE.
    for (const char* group : {"vgdata", "vglog"}) {
        StorageDescription storage{
            {{"vgdata", {{{"data", "/home/data"}}}}, {"vglog", {{{"log", "/home/log"}}}}}};
        storage.groups[group].volumes.push_back({"copy", "/home/copy"});
        Layout layout(params, storage);
        addControlFiles(layout, {"/home/data", "/home/copy"});
        load(layout, {"/home/data"}, {"/home/log"});
        KnownLayout check(params, database, layout);
        EXPECT_EQ(check.validate(), group == std::string("vglog") ? "TRUE" : "FALSE");
    }
    // The refused round runs first, so its error opens the text.
    EXPECT_THAT(writer->received, testing::StartsWith("error: PXL9076E "));
    EXPECT_THAT(writer->received, testing::HasSubstr("database ORCL "));
    ZOL_DefaultLog::clear();
}

}  // namespace
