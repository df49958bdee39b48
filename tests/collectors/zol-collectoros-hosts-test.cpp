/*
 * Collects the facts of a partitioned database whose nodes run on two hosts, and checks that each
 * host keeps its own. Cluster replaces the way to another host: it builds a second Layout on that
 * host's description, gives it the files and lets it collect. The collecting Layout takes over the
 * results by host, and counts as collected only when no host is missing.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "library/base/zol-errnoexception.h"
#include "tests/collectors/layout.h"
#include "tests/root-test.h"
#include "tests/scratch.h"
#include "tests/started-as.h"

namespace {

using Os = ZOL_CollectorOs;

// Reaches the other hosts within this process.
class Cluster : public Layout {
public:
    using Layout::Layout;

    ZOL_OnlyPointer<ZOL_CollectorOs> getOsDataFromHost(const ZOL_CString& host,
                                                       ZOL_CollectorOs* input) override {
        auto* result = new Layout(*getParams(), hosts.at(host.data()));
        // Takes ownership at once, so the new Layout is freed if a later step throws. The files
        // must be recorded before collectData can use them.
        ZOL_OnlyPointer<ZOL_CollectorOs> owner(result);
        result->recordInput(input);
        result->recordForbiddenFiles(*input);
        // An unreachable host gives back a collector with its input but without collected facts.
        if (host != unreachable)
            result->collectData();
        return owner;
    }

    std::map<std::string, StorageDescription> hosts;
    ZOL_CString unreachable;
};

class SeveralHosts : public RootTest {
protected:
    ~SeveralHosts() noexcept override {}

    static void SetUpTestSuite() { enterPrivateHost(""); }

    // Describes no volume groups, so the groups seen below must have come through
    // getOsDataFromHost.
    StorageDescription storage;
    const StartedAs program{"/opt/hostready/hostreadybin"};
    ZOL_CheckerCmdline params;
    Cluster layout{params, storage};
};

TEST_F(SeveralHosts, keepTheirFactsApart) {
    const SmallDisk data("/home/db/data", "1m"), log("/home/db/log", "1m");
    for (const char* file : {"/home/db/data/1", "/home/db/data/2", "/home/db/log/1"})
        writeFile(file, "");
    layout.hosts["db1"].groups = {{"vg1", {{{"data", "/home/db/data"}, {"root", "/"}}}},
                                  {"vglog", {{{"log", "/home/db/log"}}}}};
    layout.hosts["db2"].groups = {{"vg2", {{{"data", "/home/db/data"}, {"root", "/"}}}},
                                  {"vglog", {{{"log", "/home/db/log"}}}}};
    KnownDatabase database(params);
    database.partitioned = true;
    database.add("0", "db1", {"/home/db/data/1"}, {"/home/db/log/1"});
    // A second node on db1 names data/1 again; the file must still appear once in the facts of
    // db1.
    database.add("1", "db1", {"/home/db/data/1", "/home/db/data/lost"}, {"/home/db/log/1"});
    database.add("2", "db2", {"/home/db/data/2"}, {"/home/db/log/1"});
    database.forbidden.insert("/");
    layout.loadFiles(&database);

    for (const char* host : {"db1", "db2"}) {
        layout.unreachable = host;
        layout.collectData();
        EXPECT_FALSE(layout.isDataCollected()) << host;
    }
    layout.unreachable = "";
    // Mended between the two attempts.
    layout.hosts["db1"].groups["vg1"] = {{{"data", "/home/db/data"}}};

    EXPECT_EQ(joined(layout.getVgList(Os::DATA_FILE, "db1")), "vg1;");
    EXPECT_EQ(joined(layout.getVgList(Os::DATA_FILE, "db2")), "vg2;");
    EXPECT_THROW(layout.getVgList(Os::DATA_FILE, "db3"), ZOL_IllegalAccessException);
    EXPECT_EQ(joined(*layout.getMhsFile2MountPoint("db1", Os::DATA_FILE)),
              "/home/db/data/1=/home/db/data;/home/db/data/lost=;");
    EXPECT_EQ(joined(*layout.getOsErrorFileList().peekValue("db1")), "/home/db/data/lost;");
    EXPECT_FALSE(layout.getOsErrorFileList().contains("db2"));
    EXPECT_FALSE(layout.hasBadFileSystems("db1"));
    EXPECT_EQ(joined(layout.getBadFileSystemsHash("db2")), "/=vg2;");
    EXPECT_EQ(layout.getRootVg("db1"), nullptr);
    EXPECT_EQ(layout.getRootVg("db2")->getName(), "vg2");
    EXPECT_EQ(layout.getForbiddenVg("/", "db1"), "");
    EXPECT_EQ(layout.getForbiddenVg("/", "db2"), "vg2");
}

}  // namespace
