/*
 * Checks what ZOL_OracleCtl reads from a described database and how it moves the database between
 * closed, started, mounted and open. Tests describe or change the database, call the control, and
 * compare its answers, the messages it raises or logs, and the mode that is left. Many also count
 * the sessions that were started, because answers are kept and must be asked anew only when the
 * database may have become another one. Faults are written into the description as answers of the
 * tool, so a test decides which question fails and how often.
 */
#include "dbcontrol/oracle/zol-oraclectl.h"

#include "library/base/zol-exceptionfamily.h"
#include "tests/catalogue.h"
#include "tests/oracle/described-oracle.h"

namespace {

class OracleCtl : public DescribedOracle {};

}  // namespace

TEST_F(OracleCtl, readsWhereTheDatabaseLiesInOneSession) {
    // With false nothing is read yet, and dbInitData() has to follow before getVersion() can
    // answer. With true the constructor reads everything, so its errors come from there.
    ZOL_OracleCtl control("orcl", false);
    EXPECT_TRUE(control.isRunning());
    EXPECT_THROW(control.getVersion(), ZOL_NullPointerException);
    EXPECT_EQ(control.getTempfiles().entries(), 1);
    // Sets the count back, so that the next one covers dbInitData() alone.
    starts();
    control.dbInitData();
    EXPECT_EQ(starts(), 2) << "one for the mode, one for everything else";
    EXPECT_EQ(joined(control.getFilenameIterator()),
              "/db/system01.dbf /db/system02.dbf /db/users.dbf /db/temp.dbf");
    EXPECT_EQ(joined(control.getControlfileIterator()), "/db/control.ctl");
    EXPECT_EQ(joined(control.getOnlineRedoLogIterator()), "/db/redo.log");
    const ZOL_OracleCtl::Names tempfiles = control.getTempfiles();
    EXPECT_EQ(joined(ZOL_OracleCtl::NameIterator(tempfiles)), "/db/temp.dbf");
    EXPECT_EQ(control.getDbId(), 1234567890u);
    EXPECT_EQ(control.getDatabaseName(), "ORCL");
    EXPECT_EQ(control.getVersion()->getVersionName(), L"19.3.0.0");
    EXPECT_FALSE(control.isAsm());
    EXPECT_EQ(starts(), 0) << "all of it is known";
    // Reading a second time is refused once it has succeeded. After a failure it may be repeated,
    // as the test of the stopped database shows.
    EXPECT_THROW(control.dbInitData(), ZOL_IllegalAccessException);

    change("database ORCL sid orcl unique ORCL_B\nparameter spfile /db/spfile.ora");
    // The second round must be answered from memory: three questions in two rounds make three
    // sessions, not six.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(control.getInstanceName(), "orcl");
        EXPECT_EQ(control.getDatabaseUniqueName(), "ORCL_B");
        EXPECT_TRUE(control.isUsingSPFile());
    }
    EXPECT_EQ(starts(), 3);
    EXPECT_EQ(control.getParameter("unknown"), "");
}

TEST_F(OracleCtl, readsNamesOfAnyLengthAndNumber) {
    // The name has 323 characters, with two blanks in a row. It comes back unchanged only if no
    // line is wrapped and no blanks are squeezed on the way.
    const std::string longName = "/db/my files  of " + std::string(300, 'x') + " y.dbf";
    std::string description =
        "database ORCL sid orcl\ntablespace 'MY USERS'\nfile '" + longName + "'";
    std::string names = longName;
    // Enough rows to bring page breaks and repeated headings into an answer if these were not
    // switched off.
    for (int i = 0; i < 300; ++i) {
        const std::string name = "+DATA/ORCL/f" + std::to_string(i);
        description += "\nfile " + name;
        names += ' ' + name;
    }
    std::string controlFiles;
    for (int i = 0; i < 7; ++i)
        description += "\ncontrolfile /db/c" + std::to_string(i);
    describe(description + "\nredolog '" + longName + "'\nredolog /db/redo.log\n");
    ZOL_OracleCtl control("orcl", true);
    EXPECT_EQ(joined(control.getFilenameIterator()), names);
    EXPECT_EQ(joined(control.getOnlineRedoLogIterator()), longName + " /db/redo.log");
    // One file in a disk group is enough, although the first file has an ordinary path.
    EXPECT_TRUE(control.isAsm());

    // This control has read nothing before, so the iterator has to ask for the control files by
    // itself.
    ZOL_OracleCtl other("orcl", false);
    EXPECT_EQ(joined(other.getControlfileIterator()),
              "/db/c0 /db/c1 /db/c2 /db/c3 /db/c4 /db/c5 /db/c6");
}

TEST_F(OracleCtl, mountsAStoppedDatabaseForReadingOnly) {
    change("mode closed");
    ZOL_OracleCtl control("orcl", false);
    EXPECT_FALSE(control.isRunning());
    // A plain question does not start the database, it fails. Only dbInitData() mounts it, and
    // closes it again afterwards.
    EXPECT_TRUE(raises("PXL1123E", "ORA-01034", [&] { control.getDbId(); }));
    control.dbInitData();
    EXPECT_EQ(control.getDbId(), 1234567890u);
    EXPECT_TRUE(isDescribedAs("mode closed"));

    // It is stopped again and nothing half read is kept when a part cannot be read.
    change("tool 'select MEMBER' exit 1 once yes");
    ZOL_OracleCtl unlucky("orcl", false);
    EXPECT_THROW(unlucky.dbInitData(), ZOL_Exception);
    EXPECT_TRUE(isDescribedAs("mode closed"));
    EXPECT_EQ(joined(unlucky.getFilenameIterator()), "");
    unlucky.dbInitData();
    EXPECT_NE(joined(unlucky.getFilenameIterator()), "");

    // Without its parameter file the instance cannot be started for reading, so the constructor
    // has to fail.
    std::filesystem::remove(mHome->file("dbs/initorcl.ora"));
    EXPECT_TRUE(raises("PXL8510E", "orcl", [] { ZOL_OracleCtl("orcl", true); }));
}

TEST_F(OracleCtl, asksAnewForTheDatabaseThatItHasStarted) {
    describe(
        "database ORCL sid orcl\ntablespace SYSTEM\nfile /db/system01.dbf\n"
        "controlfile /db/control.ctl\nredolog /db/redo.log\n");
    ZOL_OracleCtl control("orcl", true);
    EXPECT_EQ(control.getDatabaseUniqueName(), "ORCL");
    control.dbShutdown();
    // Changed while the database is closed. The known values stay in use without a new session
    // until the control starts the database itself: the id changes from 1234567890 to 77 only
    // after dbStartupMount().
    change(
        "database ORCL sid orcl unique COPY id 77\ntablespace TEMP temporary yes\n"
        "file /db/temp.dbf");
    starts();
    EXPECT_EQ(control.getDbId(), 1234567890u);
    EXPECT_TRUE(control.getTempfiles().isEmpty());
    EXPECT_EQ(starts(), 0);
    control.dbStartupMount("");
    EXPECT_EQ(control.getDbId(), 77u);
    EXPECT_EQ(control.getDatabaseUniqueName(), "COPY");
    EXPECT_EQ(control.getTempfiles().entries(), 1);
}

TEST_F(OracleCtl, stopsNoDatabaseThatSomebodyElseStarts) {
    // Somebody else is faster either at the startup, which is then refused, or later while the
    // files are being read. In both cases the control must not stop the database at the end,
    // although it found it closed.
    for (const std::string moment :
         {"'startup mount' print 'ORA-01081: cannot start already-running ORACLE'",
          "'column FILE#'"}) {
        describe(DATABASE + std::string("mode closed"));
        change("tool " + moment + " change 'mode open' once yes");
        ZOL_OracleCtl control("orcl", false);
        // Whether reading succeeds depends on the moment, so both outcomes are accepted. What
        // counts is the mode that is left and the warning.
        try {
            control.dbInitData();
        } catch (const ZOL_Exception&) {
            // It comes too late to mount the database.
        }
        EXPECT_TRUE(isDescribedAs("mode open")) << moment;
        EXPECT_NE(logged().find("PXL6217W"), std::string::npos);
    }
}

TEST_F(OracleCtl, saysWhenItCannotStopWhatItHasMounted) {
    // One fault is nested in another: the answer with the id changes the description so that later
    // connections fail. Mounting and reading the id thus succeed, and stopping does not. The
    // constructor logs this but does not throw, since the test would end there otherwise.
    change(
        "mode closed\ntool 'select dbid' print 1234567890 "
        "change 'tool conn print \"ORA-00020: maximum number of processes exceeded\"' once yes");
    ZOL_OracleCtl control("orcl", true);
    EXPECT_NE(logged().find("PXL6224E"), std::string::npos);
}

TEST_F(OracleCtl, asksAgainForAModeThatItWasNotTold) {
    ZOL_OracleCtl control("orcl", false);
    change("mode open\ntool conn print 'ORA-01031: insufficient privileges'");
    // The refused connection does not make a running instance look stopped, but its exact mode
    // remains unknown.
    EXPECT_TRUE(control.isRunning());
    change("normal conn");
    // The first call that can ask again has to remember "open" as the mode to return to.
    control.dbShutdown();
    control.dbStartupMount("");
    control.dbShutdown();
    control.dbRestoreOriginalState();
    EXPECT_TRUE(isDescribedAs("mode open"));
}

TEST_F(OracleCtl, tellsWhichPartItCannotRead) {
    const struct {
        const char* missing;
        const char* message;
    } cases[] = {{"file", "PXL6207E"}, {"controlfile", "PXL6208E"}, {"redolog", "PXL1162E"}};
    for (const auto& [missing, message] : cases) {
        std::string description = DATABASE;
        // Removes each line that begins with the word. The newline before it and the blank after
        // it keep "file" from matching inside "controlfile". On the last line find() gives npos,
        // and erase() then cuts to the end of the string.
        for (size_t at;
             (at = description.find(std::string("\n") + missing + " ")) != std::string::npos;)
            description.erase(at, description.find('\n', at + 1) - at);
        describe(description);
        EXPECT_TRUE(raises(message, "", [] { ZOL_OracleCtl("orcl", true); })) << missing;
    }

    // An error is no empty answer.
    const std::pair<const char*, const char*> questions[] = {
        {"select file#, name from v$datafile", "PXL6207E"},
        {"select file#, name from v$tempfile", "PXL6207E"},
        {"select status, name from v$controlfile", "PXL6243E"},
        {"SELECT version from v$instance", "PXL6243E"},
        {"select MEMBER from v$logfile", "PXL1162E"},
        {"select value from v$parameter", "PXL6243E"},
        {"select dbid from v$database", "PXL1123E"},
        {"select name from v$tablespace", "PXL6243E"}};
    describe(DATABASE);
    for (const auto& [question, message] : questions) {
        const std::string tool = '"' + std::string(question) + '"';
        change("tool " + tool + " print \"ERROR at line 1:\" print \"ORA-04031: no memory\"");
        EXPECT_TRUE(raises(message, "ORA-04031", [] { ZOL_OracleCtl("orcl", true); })) << question;
        // Only one question may fail at a time, otherwise the next round would report the error of
        // this one.
        change("normal " + tool);
    }
    // A session that ends too early.
    change("tool prompt exit 0");
    EXPECT_TRUE(raises("PXL6207E", "ended here", [] { ZOL_OracleCtl("orcl", true); }));
}

TEST_F(OracleCtl, knowsTheModesAndTheWaysBetweenThem) {
    const struct {
        const char* mode;
        bool isRunning, isOpen;
    } modes[] = {{"mode closed", false, false},
                 {"mode started", true, false},
                 {"mode mounted\nrestricted yes", true, false},
                 {"mode open\nrestricted yes", true, true},
                 {"mode open\nrestricted no", true, true}};
    // One control serves all modes, so isRunning() and isOpen() have to ask each time and must not
    // keep an earlier answer.
    ZOL_OracleCtl control("orcl", false);
    for (const auto& one : modes) {
        change(one.mode);
        EXPECT_EQ(control.isRunning(), one.isRunning) << one.mode;
        EXPECT_EQ(control.isOpen(), one.isOpen) << one.mode;
    }

    using Ctl = ZOL_OracleCtl;
    // From here each call starts in the mode that the one before has left. The database is open,
    // which already counts as started, so nothing changes and it is not taken back to a lower
    // mode.
    EXPECT_EQ(control.dbProdStartupNoMount(), Ctl::MODE_WAS_SO);
    EXPECT_EQ(control.dbShutdown(), Ctl::MODE_CHANGED);
    EXPECT_EQ(control.dbShutdown(), Ctl::MODE_WAS_SO);
    EXPECT_EQ(control.dbProdStartupNoMount(), Ctl::MODE_CHANGED);
    EXPECT_EQ(control.dbAlterMount(), Ctl::MODE_CHANGED);
    EXPECT_EQ(control.dbAlterMount(), Ctl::MODE_WAS_SO);
    change("damaged yes");
    // The failed opening leaves the database mounted, which the recovery needs. The same
    // dbRecover() fails further below because the database is open by then.
    EXPECT_TRUE(raises("PXL1123E", "ORA-01113", [&] { control.dbOpen(false); }));
    control.dbRecover();
    // A second recovery with nothing left to recover must not fail.
    control.dbRecover();
    control.dbArchiveLogOff();
    EXPECT_FALSE(control.isArchiveLogMode());
    control.dbOpen(true);
    EXPECT_TRUE(control.isOpen());
    EXPECT_TRUE(raises("PXL1161E", "ORA-01124", [&] { control.dbRecover(); }));
    EXPECT_TRUE(raises("PXL6238E", "ORA-00258", [&] { control.switchLogfile(); }));
    control.setNoRecoveryThroughResetlogs(true);
    // 3u << 20 is 3145728, that is 3 MiB in bytes.
    EXPECT_EQ(control.getProtectSize(), 3u << 20);

    // An open instance with files in backup mode does not stop.
    change("archived yes\nbackup USERS yes");
    // This is reported as a result and not as an exception. The instance goes on running, which is
    // why the startup below is refused.
    EXPECT_EQ(control.dbShutdown(), Ctl::MODE_NOT_REACHED);
    EXPECT_TRUE(raises("PXL1062E", "ORA-01081", [&] { control.dbStartupMount(""); }));
}

TEST_F(OracleCtl, returnsToTheModeBeforeARecovery) {
    change("mode mounted\nrestricted yes");
    ZOL_OracleCtl control("orcl", false);
    // The mode to return to is the one found before this call. Neither the later opening nor the
    // shutdown may replace it.
    control.dbRecover();
    control.dbOpen(false);
    control.dbShutdown();
    control.dbRestoreOriginalState();
    EXPECT_TRUE(isDescribedAs("mode mounted"));
}

TEST_F(OracleCtl, startsWithTheParameterFileThatItIsGiven) {
    // The apostrophe and the blanks need quoting, and a hyphen at the end of a line means in
    // SQL*Plus that the command continues on the next one.
    const std::string name = path("it's a -");
    writeFile(name, "");
    change("mode closed");
    ZOL_OracleCtl control("orcl", false);
    control.dbStartupMount(name.c_str());
    EXPECT_TRUE(isDescribedAs("mode mounted"));
    control.dbShutdown();
    EXPECT_EQ(control.dbBackStartupNoMount(name.c_str()), ZOL_OracleCtl::MODE_CHANGED);
    control.dbShutdown();
    EXPECT_TRUE(
        raises("PXL1086E", "LRM-00109", [&] { control.dbBackStartupNoMount("/db/missing.ora"); }));
}

TEST_F(OracleCtl, makesAStandbyThePrimaryDatabase) {
    // Starting in mode started, the one call below has to mount the database, change its role and
    // open it.
    change("role 'PHYSICAL STANDBY'\nmode started");
    ZOL_OracleCtl control("orcl", false);
    control.dbRecoverDataGuard();
    EXPECT_TRUE(control.isPrimaryDatabase());
    EXPECT_TRUE(control.isOpen());
    EXPECT_FALSE(control.isArchiveLogMode());
    change("role 'LOGICAL STANDBY'");
    EXPECT_FALSE(control.isPrimaryDatabase());
    change("role 'SNAPSHOT STANDBY'");
    // A role that is not known to be primary or standby in this sense raises an error instead of
    // being answered with false.
    EXPECT_TRUE(raises("PXL6243E", "SNAPSHOT", [&] { control.isPrimaryDatabase(); }));
}

TEST_F(OracleCtl, tellsOnlyHowAFloodBegins) {
    // A million bytes are far more than a pipe usually holds, so the output has to be read to the
    // end while only its beginning is kept for the message.
    writeFile(mHome->file("bin/sqlplus"),
              "#!/bin/sh\necho first\nyes | head -c 1000000\necho last\nexit 1\n");
    ZOL_OracleCtl control("orcl", false);
    EXPECT_TRUE(raises("PXL6243E", "first", [&] { control.isRunning(); }));
    EXPECT_FALSE(raises("PXL6243E", "last", [&] { control.isRunning(); }));
}
