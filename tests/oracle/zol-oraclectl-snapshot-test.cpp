#include "tests/oracle/described-oracle.h"

namespace {

class OracleSnapshot : public OracleBackup {
protected:
    // At the moment of the snapshot.
    bool isReady(bool isOnline) const {
        return isOnline
                   ? isDescribedAs("suspended yes") && isDescribedAs("backup \"SYSTEM\" yes") &&
                         isDescribedAs("backup \"USERS\" yes")
                   : isDescribedAs("mode closed");
    }
    bool isAsBefore(const std::string& mode) const {
        return isDescribedAs(mode) && !isDescribedAs("suspended yes") &&
               !isDescribedAs("backup \"SYSTEM\" yes") && !isDescribedAs("backup \"USERS\" yes");
    }
};

}  // namespace

TEST_F(OracleSnapshot, takesTheDatabaseThereAndBack) {
    const struct {
        const char* mode;
        bool wantsOnline, isOnline;
    } cases[] = {{"mode open", true, true},
                 {"mode open", false, false},
                 {"mode mounted", false, false},
                 {"mode closed", true, false},
                 {"mode started", false, false}};
    for (const auto& [mode, wantsOnline, isOnline] : cases) {
        SCOPED_TRACE(std::string(mode) + (wantsOnline ? " online" : " offline"));
        describe(std::string(DATABASE) + mode + "\n");
        const auto oracle = control(wantsOnline);
        oracle->checkForBackup();
        oracle->dbQuiesce();
        oracle->dbSuspend();
        EXPECT_TRUE(isReady(isOnline));
        oracle->dbResume();
        oracle->dbRestoreOriginalState();
        EXPECT_TRUE(isAsBefore(mode));
        calls();
        oracle->dbResume();
        oracle->dbRestoreOriginalState();
        EXPECT_EQ(calls(), "") << "nothing is left to do";
    }
}

TEST_F(OracleSnapshot, leavesTheDatabaseRunningWhereverItFails) {
    const struct {
        const char* failure;
        const char* message;
    } cases[] = {
        {"tool \"whenever\" print \"ORA-00600: internal error\" exit 2", "PXL6243E"},
        {"tool 'alter tablespace \"USERS\" begin' print \"ORA-01128: offline\" exit 2", "PXL6243E"},
        {"tool \"sqlplus / as\" print \"no memory\" exit 1", "PXL6213E"},
        {"tool \"alter system suspend\" print \"ORA-01031: insufficient privileges\"", "PXL6213E"},
        // The statement has worked, and its session failed.
        {"suspended yes\ntool \"alter system suspend\" exit 3", "PXL6213E"},
    };
    for (const auto& [failure, message] : cases) {
        SCOPED_TRACE(failure);
        // Long enough to see that a session has ended.
        const bool isSessionLost = std::string(failure).find("sqlplus / as") != std::string::npos;
        const Environment patience{{"ORBY_SUSPEND_WAIT_TIME", isSessionLost ? "1500" : nullptr}};
        describe(std::string(DATABASE) + "mode open\n" + failure);
        const auto oracle = control();
        EXPECT_TRUE(raises(message, "", [&] {
            oracle->checkForBackup();
            oracle->dbQuiesce();
            oracle->dbSuspend();
        }));
        oracle->dbRestoreOriginalState();
        EXPECT_TRUE(isAsBefore("mode open"));
    }
}

TEST_F(OracleSnapshot, restartsNoInstanceThatIsInItsModeStill) {
    change("mode mounted\nrestricted yes");
    const auto oracle = control();
    oracle->checkForBackup();
    EXPECT_TRUE(raises("PXL6243E", "ORA-01109", [&] { oracle->dbQuiesce(); }));
    oracle->dbRestoreOriginalState();
    EXPECT_EQ(readFile(mHome->file("oracle.cfg")).find("mode closed"), std::string::npos);
}

TEST_F(OracleSnapshot, noticesThatItReachedNoTablespace) {
    const auto oracle = control();
    oracle->checkForBackup();
    change("tool conn print 'ORA-01031: insufficient privileges'");
    EXPECT_TRUE(raises("PXL6243E", "ORA-01031", [&] { oracle->dbQuiesce(); }));
}

TEST_F(OracleSnapshot, resumesByAllMeans) {
    change("mode open");
    const auto suspended = [this] {
        auto oracle = control();
        oracle->dbSuspend();
        EXPECT_TRUE(isDescribedAs("suspended yes"));
        return oracle;
    };
    suspended();
    EXPECT_TRUE(isDescribedAs("suspended no")) << "a control that goes";

    auto oracle = suspended();
    change("tool \"alter system resume\" signal 9 once yes");
    oracle->dbResume();
    EXPECT_TRUE(isDescribedAs("suspended no")) << "the session is lost";

    oracle = suspended();
    change("tool \"alter system resume\" print \"ORA-00600: internal error\"");
    EXPECT_TRUE(raises("PXL6215E", "ORA-00600", [&] { oracle->dbResume(); }));
    EXPECT_TRUE(isDescribedAs("suspended yes"));
    change("normal \"alter system resume\"");
    oracle->dbResume();
    EXPECT_TRUE(isDescribedAs("suspended no")) << "a second try";

    const Environment injected{{"KDR_XXX_FAIL_SUSPEND", ""}};
    EXPECT_TRUE(raises("", "injected error", [&] { control()->dbSuspend(); }));
    EXPECT_TRUE(isDescribedAs("suspended no")) << "after a failure";
}

TEST_F(OracleSnapshot, refusesDatabasesThatItCannotBackUp) {
    const std::pair<const char*, const char*> cases[] = {{"readonly yes", "PXL6203E"},
                                                         {"container YES", "PXL6296E"}};
    for (const auto& [state, message] : cases) {
        describe(std::string(DATABASE) + state);
        EXPECT_TRUE(raises(message, "", [&] { control()->checkForBackup(); }));
    }
    describe(std::string(DATABASE) + "container unknown");
    control()->checkForBackup();
    change("tool \"select open_mode\" print \"UNKNOWN\"");
    EXPECT_TRUE(raises("PXL6239E", "UNKNOWN", [&] { control()->checkForBackup(); }));
}

TEST_F(OracleSnapshot, abortsAnInstanceThatDoesNotStop) {
    change("tool 'shutdown transactional' print 'ORA-01013: cancelled'");
    control(false)->dbQuiesce();
    EXPECT_TRUE(isDescribedAs("mode closed"));
    change("mode open\ntool shutdown print 'ORA-01013: cancelled'");
    EXPECT_TRUE(raises("PXL6209E", "", [&] { control(false)->dbQuiesce(); }));
}

TEST_F(OracleSnapshot, tellsWhenAStoppedDatabaseDoesNotStartAgain) {
    change("mode open");
    const auto oracle = control(false);
    oracle->checkForBackup();
    oracle->dbQuiesce();
    change("tool startup print \"ORA-00205: error in identifying control file\" once yes");
    logged();
    oracle->dbRestoreOriginalState();
    EXPECT_NE(logged().find("error: PXL1123E"), std::string::npos);
    oracle->dbRestoreOriginalState();
    EXPECT_TRUE(isDescribedAs("mode open")) << "a second try";
}
