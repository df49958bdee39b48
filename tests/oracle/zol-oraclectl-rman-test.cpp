/*
 * Checks the work that goes through RMAN, and the scripts and file copies next to it, against a
 * described database. Each test takes its object from control(), lets a tool fail with change()
 * where needed, and reads the script, log or copy that results. A failure marked "once yes" serves
 * a single call, so the next one works normally again.
 */
#include <sstream>

#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-exceptionfamily.h"
#include "tests/oracle/described-oracle.h"

namespace {

class OracleRman : public OracleBackup {
protected:
    void SetUp() override {
        OracleBackup::SetUp();
        // The quote, the dollar sign, the blank and the semicolon would each break a command that
        // doesn't quote the path of the log. It is set before the tests call control().
        mRmanLog = path("it's $HOME/rman; log");
        std::filesystem::create_directory(path("it's $HOME"));
    }
};

}  // namespace

TEST_F(OracleRman, runsTheBackupScriptOfTheTemplate) {
    const auto oracle = control();
    writeFile(path("copy"), "");
    oracle->createDbBackupScript(path("script").c_str(), path("copy").c_str(), 1);
    EXPECT_EQ(readFile(path("script")), "# weekly\nbackup controlfilecopy '" + path("copy") +
                                            "';\n  backup incremental level=1 database;\n");
    // What an earlier run has logged does not count.
    writeFile(mRmanLog, "ERROR\n");
    writeFile(path("template"), "backup\ndatabase;\n");
    oracle->dbRunBackupScript(path("copy").c_str(), 0);

    const auto fails = [&] {
        return raises("PXL6237E", "", [&] { oracle->dbRunBackupScript(path("copy").c_str(), 0); });
    };
    // No output is written in this case, so the exit code has to reveal the failure.
    change("tool rman exit 127 once yes");
    EXPECT_TRUE(fails()) << "rman does not start";
    change("tool rman print failure once yes\nmode closed");
    EXPECT_TRUE(fails());
    writeFile(path("template"), "backup database;\n");
    EXPECT_TRUE(raises("PXL8578E", path("template"),
                       [&] { oracle->dbRunBackupScript(path("copy").c_str(), 0); }));
}

TEST_F(OracleRman, showsThePasswordToNobody) {
    auto trace = new std::ostringstream;
    ZOL_DefaultTrace::setTraceStream(trace, true);
    ZOL_DefaultTrace::setContext(ALL);
    const auto oracle = control();
    // A comment and an empty line part the password from its command, so hiding only the line with
    // "connect" would not be enough.
    writeFile(path("script"), "Connect target  # as SYS;\n\nsys/secret@x;\nlist incarnation;\n");
    oracle->dbIssueRMANCmdScript(path("script").c_str());
    // The text is copied before endTrace(), after which the stream is not used again.
    const std::string traced = trace->str();
    ZOL_DefaultTrace::endTrace();
    // These two checks give the search below its worth: the catalog was really connected, and the
    // script was really traced.
    EXPECT_NE(readFile(mRmanLog).find("connected to recovery catalog"), std::string::npos);
    EXPECT_NE(traced.find("list incarnation"), std::string::npos);
    for (const std::string& text : {traced, calls(), logged()}) {
        EXPECT_EQ(text.find(PASSWORD), std::string::npos);
        EXPECT_EQ(text.find("secret"), std::string::npos);
    }
}

TEST_F(OracleRman, copiesAndRestoresTheControlFile) {
    const auto oracle = control();
    const std::string copy = path("it's a ; \"copy\"");
    // Both ways take the same argument, so member pointers let one loop test them, each with the
    // failure that fits its tool.
    const std::pair<void (ZOL_OracleCtl::*)(const ZOL_CString&), const char*> ways[] = {
        {&ZOL_OracleCtl::dbBackupControlFile, "tool rman exit 0 once yes"},
        {&ZOL_OracleCtl::dbBackupControlFileUsingSQL, "tool 'alter database backup' once yes"}};
    for (const auto& [back, failure] : ways) {
        ((*oracle).*back)(copy.c_str());
        ((*oracle).*back)(copy.c_str());
        EXPECT_TRUE(std::filesystem::exists(copy)) << "an old copy is replaced";
        change(failure);
        // The copy in the capture is needed because C++17 lambdas can't capture a structured
        // binding directly.
        EXPECT_TRUE(raises("PXL6211E", "", [&, back = back] { ((*oracle).*back)(copy.c_str()); }));
    }
    // The file exists, so the failure is due to the mode of the database. The same call works once
    // the instance is started without the database mounted.
    writeFile(copy, "");
    EXPECT_TRUE(raises("PXL6267E", mRmanLog, [&] { oracle->dbRestoreControlFile(copy.c_str()); }));
    change("mode started");
    oracle->dbRestoreControlFile(copy.c_str());
}

TEST_F(OracleRman, copiesTheParametersOnlyWhenTheyAreKnownToExist) {
    const auto oracle = control();
    const std::string copy = path("init.ora");
    // Nobody has asked about the spfile yet, so the copy is refused. It works after
    // isUsingSPFile() has answered true.
    EXPECT_THROW(oracle->createSPFileCopy(copy.c_str()), ZOL_IllegalStateException);
    change("parameter spfile /db/spfile.ora");
    EXPECT_TRUE(oracle->isUsingSPFile());
    oracle->createSPFileCopy(copy.c_str());
    change("tool 'create pfile' print 'ORA-01565: error in identifying file'");
    EXPECT_TRUE(raises("PXL6240E", "ORA-01565", [&] { oracle->createSPFileCopy(copy.c_str()); }));
}

TEST_F(OracleRman, returnsWhatAScriptPrints) {
    const auto oracle = control();
    writeFile(path("script"), "set feedback off\nset pagesize 0\nselect dbid from v$database;\n");
    EXPECT_EQ(oracle->runScript(path("script").c_str()), "1234567890\n");
    // The script chooses its own exit code, yet the Oracle error still has to appear in the
    // message.
    writeFile(path("script"), "whenever sqlerror exit 2;\ndrop everything;\n");
    EXPECT_TRUE(
        raises("PXL6243E", "ORA-00900", [&] { oracle->runScript(path("script").c_str()); }));
}
