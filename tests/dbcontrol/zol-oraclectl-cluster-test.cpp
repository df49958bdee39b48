#include "tests/dbcontrol/described-oracle.h"

namespace {

// The second instance runs on a node of its own. Only an abort stops it, if anything does.
class OracleCluster : public OracleBackup {
protected:
    void SetUp() override {
        OracleBackup::SetUp();
        change("mode open");
        writeFile(path("status"),
                  "Instance ORCL1 is running on node rac1\n"
                  "Instance ORCL2 is running on node rac2\n");
        writeFile(mHome->file("bin/srvctl"), R"(#!/bin/sh
cd $ORACLE_HOME
echo "srvctl $*" >>calls.log
case "$*" in
status*) cat ../status ;;
*transactional)
    sed -i 's/is running on node rac1/is not running on node rac1/' ../status
    echo mode closed >>oracle.cfg ;;
*abort) [ -e ../stubborn ] || sed -i 's/is running/is not running/' ../status ;;
esac
)");
        std::filesystem::permissions(mHome->file("bin/srvctl"), std::filesystem::perms::all);
    }
};

}  // namespace

TEST_F(OracleCluster, isStoppedOnEveryNode) {
    const auto oracle = control(false);
    oracle->dbGetMode();
    oracle->dbQuiesce();
    const std::string all = calls();
    for (const char* option : {"transactional", "abort"})
        EXPECT_NE(all.find(std::string("srvctl stop database -d ORCL -o ") + option), all.npos);
    EXPECT_EQ(logged().find("error"), std::string::npos);
}

TEST_F(OracleCluster, isStartedAgainWhenANodeDoesNotStop) {
    writeFile(path("stubborn"), "");
    const auto oracle = control(false);
    oracle->dbGetMode();
    EXPECT_TRUE(raises("PXL6209E", "", [&] { oracle->dbQuiesce(); }));
    EXPECT_NE(logged().find("Nodes where it is down: rac1\n"), std::string::npos);
    oracle->dbRestoreOriginalState();
    EXPECT_TRUE(isDescribedAs("mode open"));
}
