// What root does for the owner: every command becomes him, and no name becomes anything else.
#include <atomic>
#include <thread>
#include <vector>

#include "dbcontrol/oracle/zol-oracleasmctl.h"
#include "library/base/zol-exceptionfamily.h"
#include "tests/oracle/described-oracle.h"

namespace {

// Runs the database operations as root on behalf of the owner, whose id is UID. SetUp() puts a
// false sqlplus into the path of root, and any command that finds it leaves the file "trapped"
// behind.
class OracleOwner : public OracleBackup {
protected:
    void SetUp() override {
        OracleBackup::SetUp();
        workAsRoot();
        if (geteuid() != 0)
            GTEST_SKIP() << "needs root";
        // What root finds in his own path must not run.
        writeFile(path("sqlplus"), "#!/bin/sh\ntouch " + path("trapped") + "\n");
        std::filesystem::permissions(path("sqlplus"), std::filesystem::perms::all);
        // The test directory comes first in PATH, and ORACLE_SID names another instance. Commands
        // reach the described database only if they take their environment from the owner and not
        // from this process.
        mTrap.emplace(std::initializer_list<Environment::Variable>{
            {"PATH", (path("") + ":/usr/bin:/bin").c_str()}, {"ORACLE_SID", "other"}});
    }
    void TearDown() override {
        // Tests may end with the effective id of the owner, so root is restored before anything is
        // cleaned up.
        setresuid(0, 0, 0);
        mTrap.reset();
        OracleBackup::TearDown();
    }

    // Gives the real and the effective id, such as "0 1600" for root acting as the owner. The
    // saved id is read only because getresuid() demands it.
    static std::string uids() {
        uid_t real, effective, saved;
        getresuid(&real, &effective, &saved);
        return std::to_string(real) + ' ' + std::to_string(effective);
    }

private:
    std::optional<Environment> mTrap;
};

}  // namespace

TEST_F(OracleOwner, isWhoEveryOperationRunsAs) {
    // The order matters: suspend comes before resume, and what quiesce changes is undone by
    // restore. Several entries name a missing file so that the ways out through an exception are
    // covered too.
    const struct {
        const char* name;
        std::function<void(ZOL_OracleCtl&)> run;
    } operations[] = {
        {"read", [](ZOL_OracleCtl& oracle) { oracle.dbInitData(); }},
        {"read again", [](ZOL_OracleCtl& oracle) { oracle.dbInitData(); }},
        {"quiesce", [](ZOL_OracleCtl& oracle) { oracle.dbQuiesce(); }},
        {"suspend", [](ZOL_OracleCtl& oracle) { oracle.dbSuspend(); }},
        {"resume", [](ZOL_OracleCtl& oracle) { oracle.dbResume(); }},
        {"restore", [](ZOL_OracleCtl& oracle) { oracle.dbRestoreOriginalState(); }},
        {"script", [this](ZOL_OracleCtl& oracle) { oracle.runScript(path("template").c_str()); }},
        {"no script", [](ZOL_OracleCtl& oracle) { oracle.runScript("/db/missing"); }},
        {"rman", [](ZOL_OracleCtl& oracle) { oracle.dbRunBackupScript("/db/missing", 0); }},
        {"srvctl", [](ZOL_OracleCtl& oracle) { oracle.shutdownDatabaseSrvctl(); }},
        {"stop", [](ZOL_OracleCtl& oracle) { oracle.dbShutdown(); }},
        {"start", [](ZOL_OracleCtl& oracle) { oracle.dbStartupMount("/db/missing"); }},
    };
    ZOL_OracleCtl oracle(UID, "orcl", false);
    // Making the object already switches the effective id to the owner.
    EXPECT_EQ(uids(), "0 1600");
    // Each operation has to leave the ids as it found them, whether the caller acted as the owner
    // or as root.
    for (const char* before : {"0 1600", "0 0"}) {
        change("mode open");
        for (const auto& [name, run] : operations) {
            // Root is set before every operation, so one that leaves the wrong id can't spoil the
            // check of the next.
            if (before == std::string("0 0"))
                ZOL_System::setUID(0);
            try {
                run(oracle);
            } catch (const ZOL_Exception&) {
                // Some of them fail.
            }
            EXPECT_EQ(uids(), before) << name;
        }
    }
    // A database left suspended would show that resume did not get through.
    EXPECT_TRUE(isDescribedAs("suspended no"));
    EXPECT_FALSE(std::filesystem::exists(path("trapped")));
}

TEST_F(OracleOwner, isNamedInTheCommandsForTheCluster) {
    ZOL_OracleCtl oracle(UID, "orcl", false);
    EXPECT_EQ(oracle.composeSrvctlDbCmd("ORCL", "stop", "abort"),
              "/bin/su - oracle -c \"srvctl stop database -d ORCL -o abort 2>&1\"");
    // The name passes two shells. The backslash keeps the outer one from expanding $(id) within
    // double quotes, and the single quotes then protect it from the inner one. An empty option
    // leaves out -o.
    EXPECT_EQ(oracle.composeSrvctlDbCmd("$(id)", "status", ""),
              "/bin/su - oracle -c \"srvctl status database -d '\\$(id)' 2>&1\"");
    // The command needs a user name, so an id that has none is refused at once.
    EXPECT_THROW(ZOL_OracleCtl(54321, "orcl", false), ZOL_IllegalParameterException);
}

TEST_F(OracleOwner, isAskedFromSeveralThreads) {
    change("mode open");
    std::vector<std::thread> threads;
    // Four threads ask five times each and every "open" adds 1, so anything below 20 means that an
    // answer was wrong. The counter is atomic because the threads add to it at the same time.
    std::atomic<int> answers = 0;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&answers] {
            ZOL_OracleCtl oracle(UID, "orcl", false);
            for (int j = 0; j < 5; ++j)
                answers += oracle.isOpen();
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(answers, 20);
    EXPECT_EQ(uids(), "0 0");
}

TEST_F(OracleOwner, mayBeGreetedAndSpeakGerman) {
    // A login shell runs this profile first. Its greeting comes before the output of each command,
    // and its locale changes the language of the answers, yet both have to be understood.
    std::ofstream(path(".profile"), std::ios::app)
        << "echo Willkommen\nexport LANG=de_DE.UTF-8 LC_ALL=de_DE.UTF-8\n";
    change("mode open\nnode rac1\nnode rac2\ndiskgroup DATA elsewhere rac2\nasm +ASM");
    ZOL_OracleCtl oracle(UID, "orcl", false);
    EXPECT_EQ(oracle.getRacLocalNodeName(), "rac1");
    ZOL_OracleCtl::Names running, others;
    oracle.statusDbSrvctl("ORCL", running, others);
    // The second node has no running instance and must not be listed.
    EXPECT_EQ(joined(ZOL_OracleCtl::NameIterator(running)), "rac1");
    ZOL_OracleAsmCtl asmInstance("/bin/su - oracle -c ", "+ASM", "SYSASM");
    EXPECT_TRUE(asmInstance.getDiskgroupStateForNode("DATA", "rac2"));

    // A status that can't be understood is raised as an error instead of being taken for "not
    // running".
    change("tool 'srvctl status' print running?");
    EXPECT_TRUE(
        raises("PXL1220E", "running?", [&] { oracle.statusDbSrvctl("ORCL", running, others); }));
    EXPECT_TRUE(raises("PXL1220E", "running?",
                       [&] { asmInstance.getDiskgroupStateForNode("DATA", "rac2"); }));
}

TEST_F(OracleOwner, meetsEveryNameAsItIs) {
    // Besides quotes and expansions there are names that look like an option, "-s", or end in a
    // dash, which continues a line in sqlplus.
    for (const std::string name : {"two  blanks; id &name", "it's '; shutdown abort --",
                                   "$HOME `id` *", "\\n\"$(id)\"\\", "-s", "a-"}) {
        SCOPED_TRACE(name);
        // An Oracle name can't contain a double quote even when it is quoted, so in that case the
        // tablespace is called X.
        describe(std::string(DATABASE) + "mode open\nparameter spfile x\ncatalog RMAN \"" +
                 PASSWORD + "\" CAT\ntablespace " +
                 (name.find('"') == name.npos ? '"' + name + '"' : "X") + "\nfile /db/x\n");
        const std::string directory = path(name);
        std::filesystem::create_directory(directory);
        // The commands run as the owner, so he must be able to write here.
        chown(directory.c_str(), UID, -1);
        // Temporary files go to the same awkward directory, which tests their paths as well.
        const Environment temporary{{"TMPDIR", directory.c_str()}};
        mRmanLog = directory + "/log " + name;
        const std::string file = directory + "/file " + name;
        // Removes the file and the log and then expects an empty directory, so a forgotten
        // temporary file fails the check too. Each call clears the way for the next step.
        const auto exists = [&] {
            const bool existed = std::filesystem::remove(file);
            std::filesystem::remove(mRmanLog);
            return existed && std::filesystem::is_empty(directory);
        };

        ZOL_OracleCtl oracle(UID, "orcl", true);
        oracle.dbQuiesce();
        oracle.dbRestoreOriginalState();
        EXPECT_TRUE(oracle.isUsingSPFile());
        oracle.getParameter(name.c_str());
        oracle.dbBackupControlFileToTrace(file.c_str());
        EXPECT_TRUE(exists());
        oracle.dbBackupControlFileUsingSQL(file.c_str());
        EXPECT_TRUE(exists());
        oracle.createSPFileCopy(file.c_str());
        oracle.dbShutdown();
        // The database starts from the copy just made, so the file may be removed only after this.
        oracle.dbStartupMount(file.c_str());
        EXPECT_TRUE(exists());
        writeFile(file, "select dbid from v$database;\n");
        EXPECT_TRUE(oracle.runScript(file.c_str()).contains("1234567890"));
        EXPECT_TRUE(exists());
    }
}
