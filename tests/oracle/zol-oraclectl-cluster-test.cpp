#include "tests/oracle/described-oracle.h"

namespace {

// A standby database on the cluster of its primary one, whose name it shares. The second instance
// runs on a node of its own. Only an abort stops it, if anything does.
class OracleCluster : public OracleBackup {
protected:
    void SetUp() override {
        OracleBackup::SetUp();
        change(
            "database ORCL sid orcl unique STANDBY\nmode open\n"
            "node rac1\nnode rac2\ninstance ORCL2 node rac2 busy yes");
    }
};

}  // namespace

TEST_F(OracleCluster, isStoppedOnEveryNode) {
    const auto oracle = control(false);
    oracle->dbGetMode();
    oracle->dbQuiesce();
    const std::string all = calls();
    for (const char* option : {"transactional", "abort"})
        EXPECT_NE(all.find(std::string("srvctl stop database -d STANDBY -o ") + option), all.npos);
    EXPECT_EQ(logged().find("error"), std::string::npos);
}

TEST_F(OracleCluster, isStartedAgainWhenANodeDoesNotStop) {
    change("tool \"srvctl stop database -d STANDBY -o abort\"");
    const auto oracle = control(false);
    oracle->dbGetMode();
    EXPECT_TRUE(raises("PXL6209E", "", [&] { oracle->dbQuiesce(); }));
    EXPECT_NE(logged().find("Nodes where it is down: rac1\n"), std::string::npos);
    oracle->dbRestoreOriginalState();
    EXPECT_TRUE(isDescribedAs("mode open"));
    EXPECT_EQ(logged().find("still down"), std::string::npos);
}

TEST_F(OracleCluster, tellsWhichInstancesStayDown) {
    const auto oracle = control(false);
    oracle->dbQuiesce();
    oracle->dbRestoreOriginalState();
    EXPECT_TRUE(isDescribedAs("mode open"));
    EXPECT_NE(logged().find("still down: ORCL2. Start them: srvctl start database -d STANDBY"),
              std::string::npos);
}

// Without srvctl only the local instance could be stopped.
TEST_F(OracleCluster, keepsRunningWhenItCannotBeStoppedAsAWhole) {
    for (const std::string fault :
         {"exit 127", "print 'Instanz ORCL1 wird auf Knoten rac1 ausgeführt'"}) {
        SCOPED_TRACE(fault);
        change("tool 'srvctl status' " + fault);
        EXPECT_TRUE(raises("PXL6219E", "ORCL2", [&] { control(false)->dbQuiesce(); }));
        EXPECT_TRUE(isDescribedAs("mode open"));
    }
    // Nor may an online backup stop the others, because this instance is down.
    change("mode closed");
    EXPECT_TRUE(raises("PXL6223E", "ORCL2", [&] { control()->checkForBackup(); }));
    EXPECT_TRUE(isDescribedAs("mode closed"));
    change("instance ORCL2 running no");
    control()->checkForBackup();
}

TEST_F(OracleCluster, tellsItsNodesToItsOwnerAndToRoot) {
    EXPECT_EQ(control()->getRacLocalNodeName(), "rac1");
    workAsRoot();
    EXPECT_EQ(ZOL_OracleCtl(UID, "orcl", false).getRacLocalNodeName(), "rac1");
}
