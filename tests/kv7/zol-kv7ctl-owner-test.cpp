#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"

namespace {

class Kv7OwnersInstance : public Kv7Owner {
protected:
    ZOL_OnlyPointer<ZOL_KV7Ctl> ownersControl() const {
        return ZOL_OnlyPointer<ZOL_KV7Ctl>(new ZOL_KV7Ctl(file("bin").c_str(), OWNER, "PRD"));
    }

    static std::string show() { return runCommand("'" SHOW_DATABASE "' kv7prd 2>&1").output; }
};

}  // namespace

TEST_F(Kv7OwnersInstance, isShownWhole) {
    describe(R"(
instance kv7prd
database PRD
config LOGPATH /db/log
tablespace USERSPACE automatic yes
container /db/data/PRD/user
tablespace OLDSPACE type 1
container /db/old
)");
    EXPECT_EQ(show(), R"(instance kv7prd, database PRD
partition 0 on localhost
    logs /db/log
    tablespace USERSPACE: Normal
        /db/data/PRD/user
    tablespace OLDSPACE: Normal, UNUSABLE for snapshots
        /db/old
)");

    describe(R"(
instance kv7prd
partition 0 hosta 0
partition 1 hosta 1
partition 2 hostb 0
database PRD
@0 config LOGPATH /db/log0
@1 config LOGPATH /db/log1
@2 config LOGPATH /db/log2
tablespace USERSPACE
@0 container /db/user0
@1 container /db/user1
@2 container /db/user2
tablespace OLDSPACE type 1
@2 container /db/old2
)");
    EXPECT_EQ(show(), R"(instance kv7prd, database PRD
partition 0 on hosta
    logs /db/log0
    tablespace USERSPACE: Normal
        /db/user0
    tablespace OLDSPACE: Normal, UNUSABLE for snapshots
partition 1 on hosta
    logs /db/log1
    tablespace USERSPACE: Normal
        /db/user1
    tablespace OLDSPACE: Normal, UNUSABLE for snapshots
partition 2 on hostb
    logs /db/log2
    tablespace USERSPACE: Normal
        /db/user2
    tablespace OLDSPACE: Normal, UNUSABLE for snapshots
        /db/old2
)");
}

TEST_F(Kv7OwnersInstance, answersThroughItsTools) {
    const std::tuple<const char*, const char*, bool, bool> settings[] = {
        {"", "", false, false},
        {"set KV7_WORKLOAD ' sap '", "", true, true},
        {"set KV7_WORKLOAD SAPHIRE", "", false, false},
        {"set KV7_WORKLOAD SAP", "set KV7_PARALLEL_NTR off", true, false},
        {"", "set KV7_PARALLEL_NTR ' yes '", false, true},
        {"set KV7_WORKLOAD SAP", "set KV7_PARALLEL_NTR Enabled", true, true},
        {"tool kv7set print SAP exit 4", "", false, false},
        {"tool kv7set print ON exit 4", "", false, false},
    };
    for (const auto& [workload, parallel, isSap, isParallel] : settings) {
        SCOPED_TRACE(std::string(workload) + ", " + parallel);
        describe(std::string("instance kv7prd\n") + workload + "\n" + parallel + "\n");
        EXPECT_EQ(ZOL_KV7Ctl::isSapInstance(OWNER), isSap);
        EXPECT_EQ(ZOL_KV7Ctl::isParallel(OWNER), isParallel);
    }
    EXPECT_EQ(ZOL_KV7Ctl::getDefaultInstance(OWNER), "kv7prd");
    EXPECT_FALSE(ZOL_KV7Ctl::isKv7Instance("root"));
    EXPECT_FALSE(ZOL_KV7Ctl::isParallel("root"));
    EXPECT_THROW(ZOL_KV7Ctl::isKv7Instance("nobody-there"), ZOL_CmdlineException);
}

TEST_F(Kv7OwnersInstance, tellsItsDatabase) {
    describe("instance kv7prd\ndatabase SAMPLE\n");
    EXPECT_EQ(ZOL_KV7Ctl::getSingleDatabaseOfInstance(OWNER), "SAMPLE");
    const std::pair<const char*, bool> names[] = {
        {"SAMPLE", true}, {"SAM", false}, {"AMPLE", false}, {"-v", false}, {"x; echo x", false}};
    for (const auto& [name, isActive] : names)
        EXPECT_EQ(ZOL_KV7Ctl::isActive(OWNER, name), isActive) << name;
    EXPECT_EQ(ZOL_KV7Ctl::findActiveDatabase(OWNER, "sample"), "SAMPLE");

    describe("instance kv7prd\ndatabase SAMPLE\nalias OTHER SAMPLE\n");
    EXPECT_THROW(ZOL_KV7Ctl::getSingleDatabaseOfInstance(OWNER),
                 ZOL_MultipleDbsInInstanceException);
    describe("instance kv7prd\n");
    EXPECT_TRUE(raises("PXL6622E", "kv7prd of user kv7prd",
                       [] { ZOL_KV7Ctl::getSingleDatabaseOfInstance(OWNER); }));
    describe("instance kv7prd\ntool 'kv7 list' exit 5");
    EXPECT_THROW(ZOL_KV7Ctl::getSingleDatabaseOfInstance(OWNER), ZOL_CmdlineException);
}

TEST_F(Kv7OwnersInstance, hasThePartitionsOfItsNodesFile) {
    describe("instance kv7prd\n");
    const std::tuple<const char*, const char*, bool, bool> files[] = {
        {"", "", false, false},
        {"0 hosta 0\n", "0=hosta", false, false},
        {"0 hosta 0\n\n  1   hostb 0\r\n", "0=hosta 1=hostb", true, false},
        {"0 hosta 0 neta - MEMBER\n1 hosta 0 neta - CF", "0=hosta 1=hosta", false, true},
        {"0 hosta 0 neta - member\n1", "0=hosta 1=", true, false},
    };
    for (const auto& [text, partitions, isMulti, isTessel] : files) {
        SCOPED_TRACE(text);
        writeFile(file("kv7nodes.cfg"), text);
        const auto control = ownersControl();
        control->readKv7NodesCfg();
        std::string found;
        auto partition = control->peekPartitions2Host();
        while (partition())
            found += std::string(found.empty() ? "" : " ") + partition.key().data() + "=" +
                     partition.value().data();
        EXPECT_EQ(found, partitions);
        EXPECT_EQ(control->isMultiPartition(), isMulti);
        EXPECT_EQ(control->isTessel(), isTessel);
    }

    // Without the file there is one partition, whatever kind of server the instance is.
    describe("instance kv7prd\npartition 0 hosta\npartition 1 hostb\n");
    std::filesystem::remove(file("kv7nodes.cfg"));
    const auto control = ownersControl();
    control->InitializeLib();
    control->checkInstance(true);
    EXPECT_TRUE(control->isWWQInstance());
    control->readKv7NodesCfg();
    EXPECT_FALSE(control->isWWQInstance());

    // The owner must not read through us what only root may read.
    std::filesystem::create_symlink("/etc/shadow", file("kv7nodes.cfg"));
    EXPECT_THROW(ownersControl()->readKv7NodesCfg(), ZOL_FileIOException);
}

TEST_F(Kv7OwnersInstance, reachesEveryPartition) {
    const std::string partitions = R"(
instance kv7prd
partition 0 hosta
partition 1 hostb
database PRD
@0 storage /storage0
@1 storage /storage1
)";
    const auto connect = [this] {
        ZOL_OnlyPointer<ZOL_KV7Ctl> control = ownersControl();
        control->readKv7NodesCfg();
        control->InitializeLib();
        control->dbSetClientNode(1);
        return control;
    };
    describe(partitions);
    auto control = connect();
    control->isKV7ALLCmdOK();
    calls();
    EXPECT_TRUE(control->isRunning(true));
    EXPECT_EQ(calls(), "kv7_all <<+0<kv7pd -edus ; echo KDRRC $? \nkv7pd -edus\n");
    control->getDBPathAndTablespacesLocal(true, false);
    EXPECT_EQ(joined(control->peekDBTablespaceContainers()), "/storage1");

    describe(partitions +
             "tool kv7_all print 'hosta: pwd completed ok' "
             "print 'hostb: pwd completed rc=1'\n"
             "tool kv7pd print 'hostb: kv7pd completed rc=7'\n");
    control = connect();
    EXPECT_TRUE(raises("PXL1220E", "hostb", [&] { control->isKV7ALLCmdOK(); }));
    // Nobody has told a state.
    EXPECT_FALSE(control->isRunning(true));
    EXPECT_TRUE(raises("PXL6572E", "completed rc=7",
                       [&] { control->getDBPathAndTablespacesLocal(true, false); }));
}
