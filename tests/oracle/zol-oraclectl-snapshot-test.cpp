/*
 * Drives the backup steps of a ZOL_OracleCtl against a described database and compares the mode,
 * suspension and backup marks that result. The cases give step numbers, run() takes a range of
 * them in order, and state() condenses the description into one string. Most tests describe a
 * database, run the steps before the interesting one, change the description to inject a fault or
 * the act of somebody else, and then look at the message and at the state after restoring. Where
 * the end of a process matters, a forked child takes the steps, and the test follows it only
 * through what it leaves in files.
 */
#include <sys/wait.h>

#include <csignal>
#include <functional>

#include "tests/oracle/described-oracle.h"

namespace {

class OracleSnapshot : public OracleBackup {
protected:
    // These number the entries of steps[] in run(), so both have to keep the same order. The tests
    // also calculate with them: step - 1 means everything that comes before a step.
    enum { CHECK, QUIESCE, SUSPEND, RESUME, RESTORE };

    static void run(ZOL_OracleCtl& oracle, int firstStep, int lastStep) {
        const std::function<void()> steps[] = {
            [&] { oracle.checkForBackup(); }, [&] { oracle.dbQuiesce(); },
            [&] { oracle.dbSuspend(); }, [&] { oracle.dbResume(); },
            [&] { oracle.dbRestoreOriginalState(); }};
        // Both ends are included. A lastStep below firstStep runs nothing: for a case with step
        // CHECK, run(oracle, CHECK, step - 1) gets 0 and -1.
        for (int number = firstStep; number <= lastStep; ++number)
            steps[number]();
    }

    // The mode, and what else a backup changes: "open suspended SYSTEM USERS".
    std::string state() const {
        // Stays empty when no mode matches, so a description without one fails the comparison
        // instead of passing for some mode.
        std::string state;
        for (const char* mode : {"closed", "started", "mounted", "open"})
            if (isDescribedAs(std::string("mode ") + mode))
                state = mode;
        if (isDescribedAs("suspended yes"))
            state += " suspended";
        // SYSTEM is always named before USERS, and no other tablespace is looked at. Expected
        // strings have to follow this order: "open SYSTEM USERS", never "open USERS SYSTEM".
        for (const std::string tablespace : {"SYSTEM", "USERS"})
            if (isDescribedAs("backup \"" + tablespace + "\" yes"))
                state += ' ' + tablespace;
        return state;
    }
    // Sessions that nobody answers lose their patience soon.
    void hurry() const {
        // The sleep ignores the time it is asked for and takes 0.05 seconds. The timeout drops its
        // first three arguments and gives the remaining command one second before signal 9. Both
        // call the real tools by their full paths, since a bare name could lead a script back to
        // itself.
        const std::pair<const char*, const char*> tools[] = {
            {"bin/sleep", "/bin/sleep .05"},
            {"bin/timeout", "shift 3; /usr/bin/timeout -s 9 1 \"$@\""}};
        for (const auto& [tool, command] : tools) {
            writeFile(mHome->file(tool), std::string("#!/bin/sh\n") + command);
            // A newly written file is usually not executable, and without this the scripts could
            // not be started as programs.
            std::filesystem::permissions(mHome->file(tool), std::filesystem::perms(0755));
        }
    }
    // For every process that has been started for the database, as at the end of a service.
    void signalSessions(int signal) const {
        // In /proc, environ shows the environment that a process got when its program was started,
        // so what a process sets for itself later does not count. The forked child of a test
        // therefore gets its signal separately. Only numbered entries may match here, because
        // stoi() throws for a name such as "self".
        for (const auto& process : std::filesystem::directory_iterator("/proc"))
            if (readFile(process.path() / "environ").find(mHome->path()) != std::string::npos)
                kill(std::stoi(process.path().filename()), signal);
    }
    // Sessions that go on without us need a moment.
    std::string stateInTheEnd(const std::string& expected) const {
        // Looks up to 1000 times with pauses of 10 ms, so it gives up after about ten seconds plus
        // the time for looking.
        for (int i = 0; i < 1000 && state() != expected; ++i)
            usleep(10'000);
        // Read once more instead of returning expected, so a wait that was in vain shows the
        // actual state in the failed comparison.
        return state();
    }
};

}  // namespace

TEST_F(OracleSnapshot, takesTheDatabaseThereAndBack) {
    // In an answer of sqlplus the last two look like USERS.
    constexpr char READ_ONLY[] =
        "tablespace OLD readonly yes\nfile /db/old.dbf\n"
        "tablespace 'USERS ' readonly yes\nfile /db/former-users.dbf\n"
        "tablespace 'USERS  ' readonly yes\nfile /db/first-users.dbf\n";
    // Only an open database that is wanted online stays open and gets suspended. The offline cases
    // end closed from each mode, and a closed database stays closed even when online is wanted.
    // The way back must lead to the mode at the start: "started" goes to "closed" and returns to
    // "started".
    const struct {
        std::string mode;
        bool wantsOnline;
        const char* ready;
    } cases[] = {{"open", true, "open suspended SYSTEM USERS"},
                 {"open", false, "closed"},
                 {"mounted", false, "closed"},
                 {"closed", true, "closed"},
                 {"started", false, "closed"}};
    for (const auto& [mode, wantsOnline, ready] : cases) {
        SCOPED_TRACE(mode + (wantsOnline ? " online" : " offline"));
        describe(std::string(DATABASE) + READ_ONLY + "mode " + mode);
        const auto oracle = control(wantsOnline);
        run(*oracle, CHECK, SUSPEND);
        EXPECT_EQ(state(), ready);
        run(*oracle, RESUME, RESTORE);
        EXPECT_EQ(state(), mode);
        // Drops what the first round has recorded. Otherwise the comparison with "" below would
        // also see the calls that did the real work.
        calls();
        run(*oracle, RESUME, RESTORE);
        EXPECT_EQ(calls(), "") << "nothing is left to do";
    }
}

// Only an open database tells which of its tablespaces are temporary.
TEST_F(OracleSnapshot, beginsAlsoInADatabaseThatWasClosedWhenItWasRead) {
    describe(DATABASE + std::string("mode closed"));
    const auto oracle = control();
    // The order matters: the tablespaces are read before the database is open, so dbQuiesce()
    // cannot build on that first answer and still has to find exactly SYSTEM and USERS.
    oracle->dbInitData();
    oracle->dbStartupMount("");
    oracle->dbOpen(false);
    oracle->dbQuiesce();
    EXPECT_EQ(state(), "open SYSTEM USERS");
}

TEST_F(OracleSnapshot, endsWithTheProcessThatBeganIt) {
    constexpr char SUSPENDED[] = "open suspended SYSTEM USERS";
    const struct {
        // The child stops after this step and waits there for its signal.
        int lastStep;
        const char* moment;
        int signal;
        // Whether the sessions get the signal too, or only the process that started them.
        bool reachesAll;
        const char* fault;
        // In the last case USERS stays in backup mode, because the other backup put it there. Only
        // SYSTEM, which ours began, is taken back.
        const char* inTheEnd;
    } cases[] = {
        {QUIESCE, "open SYSTEM USERS", SIGKILL, false, "", "open"},
        {SUSPEND, SUSPENDED, SIGINT, false, "", "open"},
        {SUSPEND, SUSPENDED, SIGTERM, true, "", "open"},
        {SUSPEND, SUSPENDED, SIGKILL, false,
         "tool 'alter system resume' print 'ORA-00020:' once yes", "open"},
        // Another backup begins at the same time.
        {QUIESCE, "open SYSTEM", SIGKILL, false,
         "tool 'alter tablespace \"USERS\" begin' seconds 1 change 'backup \"USERS\" yes' "
         "print 'ORA-01146: cannot start online backup' exit 2",
         "open USERS"},
    };
    for (const auto& [lastStep, moment, signal, reachesAll, fault, inTheEnd] : cases) {
        SCOPED_TRACE(std::string(moment) + ' ' + strsignal(signal) + ' ' + fault);
        describe(DATABASE + std::string("mode open\n") + fault);
        const pid_t backup = fork();
        // The lambda is noexcept so that an exception ends the child at once. Otherwise it would
        // unwind into the test framework, and a second process would go on with the remaining
        // tests.
        if (backup == 0)
            [&, lastStep = lastStep]() noexcept {
                // Has to live until the signal, which pause() ensures. If its scope ended earlier,
                // it would restore the database itself and the test would not show what the end of
                // the process does.
                const auto oracle = control();
                run(*oracle, CHECK, lastStep);
                pause();
            }();
        EXPECT_EQ(stateInTheEnd(moment), moment);
        if (reachesAll)
            signalSessions(signal);
        kill(backup, signal);
        // The child is gone after this, but sessions that outlive it may still be at work, hence
        // the wait for the final state.
        waitpid(backup, nullptr, 0);
        EXPECT_EQ(stateInTheEnd(inTheEnd), inTheEnd);
    }
}

// Oracle finishes what it has begun, also when its client has lost his patience.
TEST_F(OracleSnapshot, resumesBehindASuspensionThatComesLate) {
    hurry();
    // The suspension takes two seconds, while hurry() leaves a command only one. So the client has
    // given up before the database is suspended.
    change("mode open\ntool 'alter system suspend' seconds 2 change 'suspended yes' once yes");
    // Answers false after about ten seconds instead of ending the test, so the child is still
    // killed and reaped when the line never comes.
    const auto waitFor = [&](const char* line) {
        for (int i = 0; i < 1000; ++i, usleep(10'000))
            if (readFile(mHome->file("oracle.cfg")).find(line) != std::string::npos)
                return true;
        return false;
    };
    const pid_t backup = fork();
    if (backup == 0)
        [&]() noexcept { control()->dbSuspend(); }();
    // The kill has to fall between the beginning of the statement and its late effect. That the
    // fault, meant for one use, is back to normal shows that the statement has been taken.
    EXPECT_TRUE(waitFor("\nnormal \"alter system suspend\""));
    kill(backup, SIGKILL);
    waitpid(backup, nullptr, 0);
    // The newline in front is needed: the tool line above contains 'suspended yes' in quotes as
    // well, and that text must not count as the suspension itself.
    EXPECT_TRUE(waitFor("\nsuspended yes"));
    EXPECT_EQ(stateInTheEnd("open"), "open");
}

// A step that fails says so, and what has been done until then can be undone: by the next call, and
// by the end of the control.
TEST_F(OracleSnapshot, undoesWhatItDidWhereverItFails) {
    constexpr char REFUSED[] = "print ERROR: print 'ORA-01031: insufficient privileges'";
    constexpr char BROKEN[] = "print 'ORA-00600: internal error'";
    // Where a fault has both a change and "signal 9", the statement takes effect but its session
    // dies without an answer, so a missing answer does not prove that nothing happened. The detail
    // tells which tablespaces are concerned: a fault for "alter tablespace" hits both and is
    // reported as "SYSTEM, USERS", one for "USERS" alone only as USERS.
    const struct {
        int step;
        std::string command;
        std::string fault;
        const char* message;
        const char* detail;
    } cases[] = {
        {QUIESCE, "conn", REFUSED, "PXL6239E", "ORA-01031"},
        {QUIESCE, "select tablespace_name", BROKEN, "PXL6243E", "ORA-00600"},
        {QUIESCE, "alter tablespace \"USERS\" begin", BROKEN, "PXL6243E", "ORA-00600"},
        {QUIESCE, "alter tablespace \"USERS\" begin", "change 'backup \"USERS\" yes' signal 9",
         "PXL6243E", "begin backup"},
        {SUSPEND, "conn", REFUSED, "PXL6213E", "ORA-01031"},
        {SUSPEND, "alter system suspend", REFUSED, "PXL6213E", "ORA-01031"},
        {SUSPEND, "alter system suspend", "change 'suspended yes' signal 9", "PXL6213E", ""},
        {SUSPEND, "alter system suspend",
         "change 'suspended yes' print 'ORA-00028: your session has been killed' exit 2",
         "PXL6213E", "ORA-00028"},
        {RESUME, "alter system resume", BROKEN, "PXL6215E", "ORA-00600"},
        {RESTORE, "alter tablespace", BROKEN, "PXL6216E", "SYSTEM, USERS"},
        {RESTORE, "alter tablespace \"USERS\"", "signal 9", "PXL6216E", "mode: USERS"},
    };
    // Each case runs twice: once with an explicit call that restores, and once where only the
    // destruction of the control can do it.
    for (const auto& [step, command, fault, message, detail] : cases)
        for (const bool isRestored : {true, false}) {
            SCOPED_TRACE(std::to_string(step) + ' ' + command + ' ' + fault);
            describe(DATABASE + std::string("mode open"));
            hurry();
            {
                const auto oracle = control();
                run(*oracle, CHECK, step - 1);
                // Injected only after the earlier steps. A fault for "conn" would otherwise strike
                // the first of them instead of the one that is tested.
                change("tool '" + command + "' " + fault);
                EXPECT_TRUE(
                    raises(message, detail, [&, step = step] { run(*oracle, step, step); }));
                // Undoing needs the same commands, a connection for example, so the fault has to
                // go before anything can be restored.
                change("normal '" + command + "'");
                if (isRestored) {
                    oracle->dbRestoreOriginalState();
                    EXPECT_EQ(state(), "open") << "restored";
                }
            }
            EXPECT_EQ(state(), "open") << "the control has gone";
        }
}

TEST_F(OracleSnapshot, leavesToOthersWhatTheyDid) {
    const struct {
        int step;
        bool isOnline;
        const char* others;
        const char* message;
        const char* detail;
        // What must be left after our own changes are undone, including what the others did.
        const char* state;
    } cases[] = {
        {QUIESCE, true, "backup \"USERS\" yes", "PXL6243E", "into backup mode: USERS",
         "open USERS"},
        {QUIESCE, false, "backup \"USERS\" yes", "PXL6220E", "USERS", "open USERS"},
        {SUSPEND, true, "suspended yes", "PXL6213E", "Somebody else", "open suspended"},
    };
    for (const auto& [step, isOnline, others, message, detail, expected] : cases) {
        SCOPED_TRACE(others);
        describe(DATABASE + std::string("mode open"));
        {
            const auto oracle = control(isOnline);
            oracle->checkForBackup();
            // Falls between the check and the step. The check has seen nothing unusual, so the
            // step itself has to notice it.
            change(others);
            EXPECT_TRUE(raises(message, detail, [&, step = step] { run(*oracle, step, step); }));
            oracle->dbRestoreOriginalState();
        }
        EXPECT_EQ(state(), expected);
    }
    // Another backup begins as soon as ours ends.
    describe(DATABASE + std::string("mode open"));
    const auto oracle = control();
    run(*oracle, CHECK, RESUME);
    // The end of the backup of SYSTEM is answered as a success, and yet the tablespace is in
    // backup mode afterwards, as if somebody had begun anew right away. That mark must neither be
    // removed nor cause the warning PXL6251W.
    change(
        "tool 'alter tablespace \"SYSTEM\" end' change 'backup \"SYSTEM\" yes' "
        "print 'Tablespace altered.' once yes");
    oracle->dbRestoreOriginalState();
    EXPECT_EQ(state(), "open SYSTEM");
    EXPECT_EQ(logged().find("PXL6251W"), std::string::npos);
    // What a killed process has left can be taken over.
    describe(DATABASE + std::string("backup \"USERS\" yes\nsuspended yes"));
    // A suspended database is refused before a tablespace is touched, and the message names the
    // statement that helps. Hence "suspended no" has to come before the second call.
    EXPECT_TRUE(raises("PXL6222E", "ALTER SYSTEM RESUME", [&] { control()->EndTableBackup(); }));
    change("suspended no");
    control()->EndTableBackup();
    EXPECT_FALSE(isDescribedAs("backup \"USERS\" yes"));
    // Whatever its name is.
    const std::string names[] = {"'B\\1'", "\"IT'S\""};
    for (const std::string& name : names)
        change("tablespace " + name + "\nfile /db/more.dbf\nbackup " + name + " yes");
    starts();
    control()->EndTableBackup();
    EXPECT_EQ(starts(), 3) << "two questions, and one session that ends it";
    change("mode open\nbackup \"USERS\" yes");
    const auto next = control();
    // Takes over the mark on USERS before the check. So the restore ends it like one of its own,
    // and the result is "open" instead of "open USERS".
    next->initTableSpacesInBackupMode();
    run(*next, CHECK, RESTORE);
    EXPECT_EQ(state(), "open");
}

TEST_F(OracleSnapshot, leavesADatabaseToWhoHasStartedItMeanwhile) {
    // A moment names the command during which the others open the database. Without one they do it
    // between two steps. Without a message the step has to succeed in spite of them.
    const struct {
        const char* mode;
        int firstStep;
        const char* moment;
        const char* message;
    } cases[] = {
        {"closed", CHECK,
         "tool 'startup mount' print 'ORA-01081: cannot start already-running ORACLE'", "PXL1062E"},
        {"started", CHECK,
         "tool 'alter database mount' print 'ORA-01100: database already mounted'", nullptr},
        {"closed", QUIESCE, nullptr, "PXL6218E"},
        {"closed", RESTORE, nullptr, nullptr},
    };
    for (const auto& [mode, step, moment, message] : cases) {
        SCOPED_TRACE(std::string(mode) + ' ' + std::to_string(step));
        describe(DATABASE + std::string("mode ") + mode);
        const auto oracle = control();
        run(*oracle, CHECK, step - 1);
        // For a moment the parts join to one line, such as "tool 'startup mount' print '...'
        // change 'mode open' once yes", so the refusal and the new mode come together.
        change(moment ? moment + std::string(" change 'mode open' once yes") : "mode open");
        if (message) {
            EXPECT_TRUE(raises(message, "", [&, step = step] { run(*oracle, step, step); }));
        } else {
            run(*oracle, step, step);
        }
        oracle->dbRestoreOriginalState();
        // The database was closed or only started at first, but going back there would stop what
        // somebody else is using.
        EXPECT_EQ(state(), "open");
    }
}

TEST_F(OracleSnapshot, tellsWhenOthersMakeTheSnapshotWorthless) {
    const struct {
        bool isOnline;
        const char* others;
        const char* message;
    } cases[] = {{true, "backup \"USERS\" no", "PXL6251W"}, {false, "mode open", "PXL6250W"}};
    for (const auto& [isOnline, others, message] : cases) {
        describe(DATABASE + std::string("mode open"));
        const auto oracle = control(isOnline);
        run(*oracle, CHECK, QUIESCE);
        change(others);
        // Drops earlier messages, so that the warning found below must come from the restore.
        logged();
        oracle->dbRestoreOriginalState();
        EXPECT_NE(logged().find(message), std::string::npos);
        EXPECT_EQ(state(), "open");
    }
}

// With its first process it lets go.
TEST_F(OracleSnapshot, tellsAProgramThatWentIntoTheBackgroundWhatItHasLost) {
    change("mode open");
    const pid_t first = fork();
    if (first == 0)
        [&]() noexcept {
            const auto oracle = control();
            run(*oracle, CHECK, QUIESCE);
            // The first process leaves through _exit(), which runs no destructors. So the control
            // is not restored here by its end, and the second process still has its copy.
            if (fork() != 0)
                _exit(0);
            // Waits until the backup marks have gone with the first process. Only then is there a
            // loss that the following call can report.
            stateInTheEnd("open");
            oracle->dbRestoreOriginalState();
            // The messages are logged in this process, so a file has to carry them to the test.
            writeFile(path("told"), logged());
            _exit(0);
        }();
    waitpid(first, nullptr, 0);
    // waitpid() covers only the direct child. The process in the background is no child of the
    // test, so the file is awaited instead.
    for (int i = 0; i < 1000 && readFile(path("told")).empty(); ++i)
        usleep(10'000);
    EXPECT_NE(readFile(path("told")).find("PXL6251W"), std::string::npos);
}

// For example while all sessions are taken.
TEST_F(OracleSnapshot, triesAgainWhenItCouldNotEvenAskForTheMode) {
    describe(DATABASE + std::string("mode closed"));
    const auto oracle = control();
    oracle->checkForBackup();
    change("tool conn print ERROR: print 'ORA-00020: maximum number of processes exceeded'");
    logged();
    // The failure is logged and not raised. The original mode must stay known, since the same call
    // has to finish the work once connections succeed again.
    oracle->dbRestoreOriginalState();
    EXPECT_NE(logged().find("ORA-00020"), std::string::npos);
    change("normal conn");
    oracle->dbRestoreOriginalState();
    EXPECT_EQ(state(), "closed");
}

TEST_F(OracleSnapshot, resumesInANewSessionWhenItsOwnIsLost) {
    hurry();
    const auto oracle = control();
    // The session is either killed or hangs far beyond the one second that hurry() allows. Both
    // faults hold for one use, so a new session can resume.
    for (const std::string fault : {"signal 9", "seconds 600"}) {
        oracle->dbSuspend();
        change("tool 'alter system resume' " + fault + " once yes");
        oracle->dbResume();
        EXPECT_TRUE(isDescribedAs("suspended no")) << fault;
    }
    oracle->dbSuspend();
    // Without "once" each new session fails too. The suspension is then still to be ended, and
    // even dbSuspend() reports the error of the resume.
    change("tool 'alter system resume' print 'ORA-00600: internal error'");
    EXPECT_TRUE(raises("PXL6215E", "ORA-00600", [&] { oracle->dbResume(); }));
    EXPECT_TRUE(raises("PXL6215E", "ORA-00600", [&] { oracle->dbSuspend(); })) << "not held";
    change("normal 'alter system resume'");
    oracle->dbResume();

    const Environment injected{{"KDR_XXX_FAIL_SUSPEND", ""}};
    EXPECT_TRUE(raises("", "injected error", [&] { control()->dbSuspend(); }));
    EXPECT_TRUE(isDescribedAs("suspended no")) << "after a failure";
}

TEST_F(OracleSnapshot, restartsNoInstanceThatIsInItsModeStill) {
    change("mode mounted\nrestricted yes");
    const auto oracle = control();
    oracle->checkForBackup();
    EXPECT_TRUE(raises("PXL6243E", "ORA-01109", [&] { oracle->dbQuiesce(); }));
    oracle->dbRestoreOriginalState();
    // A restart would also end in mode mounted, so the current mode proves nothing. The text of
    // the description is searched for a trace of the stop instead.
    EXPECT_EQ(readFile(mHome->file("oracle.cfg")).find("mode closed"), std::string::npos);
}

TEST_F(OracleSnapshot, refusesDatabasesThatItCannotBackUp) {
    const std::pair<const char*, const char*> cases[] = {
        {"suspended yes", "PXL6222E"},
        {"readonly yes", "PXL6203E"},
        {"mode closed\ncontainer YES", "PXL6296E"}};
    for (const auto& [state, message] : cases) {
        describe(std::string(DATABASE) + state);
        EXPECT_TRUE(raises(message, "", [&] { control()->checkForBackup(); }));
        // Matters for the closed container database: it has to be refused before it is mounted.
        EXPECT_FALSE(isDescribedAs("mode mounted"));
    }
    describe(std::string(DATABASE) + "container unknown");
    control()->checkForBackup();
    // A failed question must not pass for the answer that this is no container database.
    // "container unknown" above, in contrast, is accepted.
    change("container YES\ntool 'select cdb' print 'ORA-04031: no memory' once yes");
    EXPECT_TRUE(raises("PXL6243E", "ORA-04031", [&] { control()->checkForBackup(); }));
    change("tool \"select open_mode\" print \"UNKNOWN\"");
    EXPECT_TRUE(raises("PXL6239E", "UNKNOWN", [&] { control()->checkForBackup(); }));

    describe(DATABASE);
    const auto oracle = control();
    // Out of order on purpose: tablespaces cannot be put into backup mode while the database is
    // suspended.
    oracle->dbSuspend();
    EXPECT_TRUE(raises("PXL6225E", "", [&] { oracle->dbQuiesce(); }));

    // Comes last, because no session can be started in this home afterwards.
    std::filesystem::remove(mHome->file("bin/sqlplus"));
    EXPECT_TRUE(raises("PXL6213E", "Add its directory to PATH", [&] { control()->dbSuspend(); }));
}

TEST_F(OracleSnapshot, abortsAnInstanceThatDoesNotStop) {
    // Only the transactional shutdown fails here, so a harder one still closes the database. The
    // second fault names just "shutdown" and thus hits each form, which leaves nothing but the
    // error.
    change("tool 'shutdown transactional' print 'ORA-01013: cancelled'");
    control(false)->dbQuiesce();
    EXPECT_TRUE(isDescribedAs("mode closed"));
    change("mode open\ntool shutdown print 'ORA-01013: cancelled'");
    EXPECT_TRUE(raises("PXL6209E", "", [&] { control(false)->dbQuiesce(); }));
}

TEST_F(OracleSnapshot, tellsWhenAStoppedDatabaseDoesNotStartAgain) {
    change("mode open");
    const auto oracle = control(false);
    // Without a check before.
    oracle->dbQuiesce();
    EXPECT_EQ(state(), "closed");
    // The startup fails once and leaves the instance in mode started. The first restore only logs
    // this, and the second has to go on from there to open.
    change(
        "tool startup print 'ORA-00205: error in identifying control file' "
        "change 'mode started' once yes");
    logged();
    oracle->dbRestoreOriginalState();
    EXPECT_NE(logged().find("error: PXL1123E"), std::string::npos);
    oracle->dbRestoreOriginalState();
    EXPECT_EQ(state(), "open") << "a second try";
}
