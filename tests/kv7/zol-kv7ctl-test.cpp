#include "dbcontrol/kv7/zol-kv7ctl.h"

#include <regex>

#include "library/base/zol-exceptionfamily.h"
#include "tests/catalogue.h"
#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"

namespace {

constexpr char DATABASE[] = R"(
instance kv7prd path /db
database PRD
path /db/PRD
@0 config LOGPATH /db/log
@2 config LOGPATH /db/log2
storage /storage1
storage /storage2
tablespace REGULAR type 1 content 0
container /db/regular/1
container /db/regular/2
tablespace TEMPORARY type 1 content 2 state 0x20
container /db/temporary
tablespace TEMPORARY_OF_A_USER type 1 content 3
tablespace AUTOMATIC type 1 automatic yes
container /storage1/PRD/c1
container /storage2/PRD/c2
container /storage1/PRD/c3
)";

class Kv7Ctl : public DescribedKv7 {
protected:
    // The database above, with more lines.
    void describe(const std::string& more = "") { DescribedKv7::describe(DATABASE + more); }
};

}  // namespace

TEST_F(Kv7Ctl, collectsWhereTheDatabaseLies) {
    describe();
    const auto control = this->control();
    EXPECT_EQ(control->peekLogPath(), "");
    control->getTablespacesLocal();
    EXPECT_EQ(joined(control->peekDBTablespaceContainers()),
              "/db/regular/1 /db/regular/2 /db/temporary /storage1 /storage2 /db/PRD");
    EXPECT_EQ(joined(control->getInvalidTablespacesIterator()), "REGULAR");
    EXPECT_EQ(control->getDBPath(), "/db/PRD");
    control->dbGetLogPath();
    EXPECT_EQ(control->peekLogPath(), "/db/log");
    EXPECT_EQ(logged(), "");
}

TEST_F(Kv7Ctl, takesStoragePathsForAClone) {
    describe("storage '/storage 3' real /disk3\n");
    const std::string containers = "/db/regular/1 /db/regular/2 /db/temporary ";
    const std::tuple<bool, bool, std::string> cases[] = {
        {false, false, containers + "/storage1 /storage2 /storage /db"},
        {true, false, containers + "/storage1 /storage2 /storage /db"},
        {true, true, "/storage1 /storage2 /storage 3 " + containers + "/storage /db"},
    };
    const auto control = this->control();
    control->checkInstance(true);
    for (const auto& [isCloning, isWorkAroundQFIX, paths] : cases) {
        control->getDBPathAndTablespacesLocal(isCloning, isWorkAroundQFIX);
        EXPECT_EQ(joined(control->peekDBTablespaceContainers()), paths);
    }
}

TEST_F(Kv7Ctl, leavesTheInstanceWhateverFails) {
    using Operation = void (*)(ZOL_KV7Ctl&);
    const Operation collect = [](ZOL_KV7Ctl& control) { control.getTablespacesLocal(); };
    const Operation clone = [](ZOL_KV7Ctl& control) {
        control.getDBPathAndTablespacesLocal(true, false);
    };
    const Operation getLogPath = [](ZOL_KV7Ctl& control) { control.dbGetLogPath(); };
    const Operation check = [](ZOL_KV7Ctl& control) { control.checkInstance(true); };
    const Operation stopArchiving = [](ZOL_KV7Ctl& control) { control.dbSwitchOffLogArchive(); };
    // What goes wrong, what is raised, and what the log tells.
    const std::tuple<const char*, Operation, const char*, const char*> cases[] = {
        {"fail sqledtin_api -1 call 1", collect, "PXL1056E", "error report"},
        {"fail kv7AddSnapshotRequest -1", collect, "PXL6828E", "PXL6819E"},
        {"fail kv7GetSnapshotSize -1", collect, "PXL6828E", "PXL6819E"},
        {"fail kv7GetSnapshot -1", collect, "PXL6828E", "PXL6819E"},
        {"estimate 0", collect, "PXL6828E", "PXL6819E"},
        {"estimate 2147483600\nfail kv7GetSnapshot 1606", collect, "PXL6828E", "PXL6819E"},
        {"database PRD active no", collect, "PXL6828E", "PXL6819E"},
        {"damage element", collect, "PXL6828E", "PXL6819E"},
        {"damage short", collect, "PXL6828E", "PXL6819E"},
        {"damage deep", collect, "PXL6828E", "PXL6819E"},
        {"damage whole", collect, "PXL6828E", "PXL6819E"},
        {"tablespace OLD state 0x100", collect, "PXL6828E", "OLD is in an abnormal state: Restore"},
        {"fail sqle_activate_db_api 1", clone, "PXL6812E", "warning report"},
        {"fail sqle_deactivate_db_api -1 call 1", clone, "PXL6813E", "error report"},
        {"tool kv7pd exit 3", clone, "PXL6572E", ""},
        {"fail kv7CfgGet -1", getLogPath, "PXL1061E", "error report"},
        {"fail kv7CfgGet -1", check, "PXL1055E", "error report"},
        {"fail sqleatin_api 8", check, "PXL1054E", "warning report"},
        {"fail kv7CfgGet -1", stopArchiving, "PXL1061E", "error report"},
        {"fail kv7CfgSet -5", stopArchiving, "PXL1060E", "error report"},
    };
    for (const auto& [failure, operation, message, report] : cases) {
        SCOPED_TRACE(failure);
        describe(std::string(failure) + "\n");
        const auto control = this->control();
        EXPECT_TRUE(raises(message, "", [&, &operation = operation] { operation(*control); }));
        EXPECT_NE(logged().find(report), std::string::npos);
        const std::string made = calls();
        EXPECT_EQ(made.substr(made.rfind("sqledtin_api")), "sqledtin_api  = 0\n");
        if (operation == clone) {
            EXPECT_NE(made.find("sqle_deactivate_db_api PRD = 0"), std::string::npos);
        }
    }
}

TEST_F(Kv7Ctl, givesSnapshotsMoreRoom) {
    describe("estimate 10\n");
    control()->getTablespacesLocal();
    const std::string made = calls();
    EXPECT_NE(made.find("kv7GetSnapshot 10 = 1606\nkv7GetSnapshot 102410 = 0\n"), made.npos);
}

TEST_F(Kv7Ctl, reportsWhatTheLibrarySays) {
    describe("fail sqleatin_api -5 call 1\nfail sqleatin_api 8 call 2\nfail sqlogstt -1 call 2\n");
    const auto control = this->control();
    EXPECT_TRUE(raises("PXL6821E", "", [&] { control->attachToLocalInstance(); }));
    control->attachToLocalInstance();
    const std::string reports =
        std::regex_replace(logged(), std::regex("(line +=) [0-9]+"), "$1 N");
    EXPECT_EQ(reports, R"(error: PXL6825E KV7 reported:

---- error report ----
  app. message      = attach to production instance
  line              = N
  file              = zol-kv7ctl
  SQLCODE           = -5
SQL0005N  sqleatin_api played failure
SQLSTATE HY000
--- end error report ---


error: PXL6825E KV7 reported:

---- warning report ----
  app. message      = attach to production instance
  line              = N
  file              = zol-kv7ctl
  SQLCODE           = 8
SQL0008W  sqleatin_api played failure
--- end warning report ---


)");
}

TEST_F(Kv7Ctl, reportsAboutCallsThatOtherProgramsMake) {
    describe();
    const auto control = this->control();
    sqlca status = {};
    for (const auto& [code, result] : {std::pair(100, 0), {8, 0}, {-1, 1}}) {
        status.sqlcode = code;
        EXPECT_EQ(control->SqlInfoPrint("own call", &status, 7, "own-file"), result);
        EXPECT_EQ(logged().find("  file              = own-file") != std::string::npos,
                  code != 100);
    }
    for (const auto& [code, result] : {std::pair(1, 0), {-2, 1}, {-1, 2}, {5, 3}})
        EXPECT_EQ(control->HandleInfoPrint(2, 0, code, "own call", 7, "own-file"), result);
}

TEST_F(Kv7Ctl, connectsOnce) {
    describe();
    const auto control = this->control();
    control->disconnectDB();
    control->connectToDB();
    control->connectToDB();
    const ZOL_List<ZOL_CString> containers = control->getDBTablespaceContainers();
    ASSERT_EQ(containers.entries(), 6);
    EXPECT_EQ(containers[0], "/db/regular/1\n");
    control->disconnectDB();
    const std::string made = calls();
    EXPECT_EQ(made.find("SQLConnect"), made.rfind("SQLConnect"));
    EXPECT_NE(made.find("SQLDisconnect  = 0\nSQLFreeHandle 2 = 0\nSQLFreeHandle 1 = 0\n"),
              made.npos)
        << made;
}

TEST_F(Kv7Ctl, refusesConnectionsWithInformation) {
    describe(
        "fail SQLConnect 1 call 1\nfail SQLConnect -1 call 2\ncontainer /lost accessible no\n");
    const auto control = this->control();
    EXPECT_TRUE(raises("PXL6812E", "PRD", [&] { control->connectToDB(); }));
    EXPECT_EQ(logged().find("report"), std::string::npos);
    const std::string made = calls();
    EXPECT_NE(made.find("SQLFreeHandle 2 = 0\nSQLFreeHandle 1 = 0\n"), made.npos);
    EXPECT_TRUE(raises("PXL6812E", "PRD", [&] { control->connectToDB(); }));
    EXPECT_NE(logged().find("Native Error Code = -1\nSQL0001N  SQLConnect"), std::string::npos);

    EXPECT_TRUE(raises("PXL6822E", "", [&] { control->getDBTablespaceContainers(); }));
    EXPECT_NE(logged().find("PXL6817E This container"), std::string::npos);
}

TEST_F(Kv7Ctl, worksForTheChosenPartition) {
    describe("fail kv7CfgSet 1663\n");
    const auto control = this->control();
    control->attachToLocalInstance();
    control->connectToDB();
    logged();
    control->dbSetClientNode(2);
    EXPECT_NE(logged().find("PXL6818I Setting the KV7 client to partition 2."), std::string::npos);
    control->dbGetLogPath();
    EXPECT_EQ(control->peekLogPath(), "/db/log2");
    control->dbSwitchOffLogArchive();
    EXPECT_EQ(logged(), "");
    const std::string description = readFile(file("kv7instance.cfg"));
    EXPECT_NE(description.find("\"LOGARCHMETH1\" \"OFF\""), std::string::npos) << description;
}
