/*
 * Examines how facts about a database pass from run to run through the state file that
 * KDRXRBENVIRONMENT names. One run is played by asking the single factory instance and then
 * calling saveAndDelete, after which the next question starts from the file again. The recorded
 * calls of the described tools show whether an answer came from the file or had to be asked for.
 * Other tests damage the file, change its owner or mode, or leave no room for it.
 */
#include "collectors/zol-collectorfactory.h"

#include <sys/stat.h>

#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-number.h"
#include "library/base/zol-stringserialization.h"
#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"
#include "tests/run/called-with.h"

namespace {

namespace fs = std::filesystem;

constexpr char ONE_PARTITION[] = "instance kv7prd\nset KV7_PARALLEL_NTR YES\ndatabase PRD\n";

class CollectorFactory : public Kv7Owner {
protected:
    void SetUp() override {
        Kv7Owner::SetUp();
        // A skip in the base's SetUp only returns from that function, so this one has to stop by
        // itself.
        if (IsSkipped())
            return;
        setenv("KDRXRBENVIRONMENT", state.c_str(), 1);
    }
    void TearDown() override {
        // The factory instance would live on into the next test, so it is dropped while the
        // variable still names this test's file.
        CalledWith recursive({"-y"});
        ZOL_CollectorFactory::saveAndDelete(recursive);
        unsetenv("KDRXRBENVIRONMENT");
        Kv7Owner::TearDown();
    }

    // The environment that a run finds in the state file, and whether it says why it finds none.
    std::string restored() {
        // With -y the run leaves the file as it was: in trustsNoPlantedStateFile a refused file is
        // accepted after a mere chmod.
        CalledWith run({"-u", "kv7prd", "-y"});
        const std::string text = ZOL_CollectorFactory::instance().toCString().data();
        ZOL_CollectorFactory::saveAndDelete(run);
        // Only four zeros in a row count as empty. The text for environment "4" has int=4 and then
        // three zeros, so it counts as restored.
        const bool isEmpty = text.find("\nint=0\nint=0\nint=0\nint=0") != text.npos;
        return std::string(isEmpty ? "empty" : "restored") + (logged().empty() ? "" : ", told");
    }

    // Must be declared before the path below, which is built from it.
    const ScratchDirectory scratch;
    const std::string state = scratch / "state";
    CalledWith params{{"-u", "kv7prd"}};
};

// Only the version and the first number vary; the other three facts stay 0.
std::string stateText(const char* environment, const char* version = "2") {
    return std::string(
               "\n(\nstring=20,ZOL_CollectorFactory\nversion=16,ZOL_Serializable,1"
               "\nversion=20,ZOL_CollectorFactory,") +
           version + "\nint=" + environment + "\nint=0\nint=0\nint=0\n)";
}

TEST_F(CollectorFactory, carriesFactsFromRunToRun) {
    describe(ONE_PARTITION);
    EXPECT_EQ(ZOL_CollectorFactory::instance().getAppEnvironment(params), "KV7");
    ZOL_CollectorApplication* database = ZOL_CollectorFactory::instance().createApplication(params);
    EXPECT_EQ(database->getDbName(), "PRD");
    // The factory keeps the collector and hands out the same one again.
    EXPECT_EQ(ZOL_CollectorFactory::instance().createApplication(params), database);
    ZOL_CollectorFactory::saveAndDelete(params);
    EXPECT_EQ(fs::status(state).permissions(), fs::perms(0600));

    // Fetching the calls also empties the record, so the check below sees only what the second run
    // started.
    calls();
    CalledWith next({"-u", "kv7prd"});
    ZOL_CollectorFactory::instance().createApplication(next);
    // No -d was given; the name has come from the state file by way of the collector.
    EXPECT_EQ(next.getDbName(), "PRD");
    EXPECT_EQ(calls(), "");
    // This run has learned nothing new, so the file stays the one that it is.
    fs::create_hard_link(state, scratch / "before");
    ZOL_CollectorFactory::saveAndDelete(next);
    // True only while both names lead to the same file. Had a new file taken the place of the
    // state file, the link would still lead to the old one.
    EXPECT_TRUE(fs::equivalent(state, scratch / "before"));
    // The file holds the facts about PRD of kv7prd, so another database or user is refused with a
    // message that names both.
    CalledWith other({"-u", "kv7prd", "-d", "OTHER"});
    EXPECT_TRUE(raises("PXL6574E", "database PRD, not OTHER",
                       [&] { ZOL_CollectorFactory::instance().createApplication(other); }));
    CalledWith otherUser({"-u", "nobody"});
    EXPECT_TRUE(raises("PXL6574E", "database PRD of user kv7prd, not that of user nobody",
                       [&] { ZOL_CollectorFactory::instance().createApplication(otherUser); }));
}

TEST_F(CollectorFactory, tellsEachUserHisOwnEnvironment) {
    describe(ONE_PARTITION);
    CalledWith other({"-u", "nobody"});
    // Each call is a whole run: it asks, saves and drops the instance, so the next call depends on
    // the file.
    const auto environment = [&](CalledWith& run) {
        const ZOL_CString found = ZOL_CollectorFactory::instance().getAppEnvironment(run);
        ZOL_CollectorFactory::saveAndDelete(run);
        return found;
    };
    EXPECT_EQ(environment(params), "KV7");
    EXPECT_EQ(environment(other), "QEB");
    // With a collector saved for kv7prd, the other user must still get his own answer.
    ZOL_CollectorFactory::instance().createApplication(params);
    EXPECT_EQ(environment(params), "KV7");
    EXPECT_EQ(environment(other), "QEB");
    calls();
    EXPECT_EQ(environment(params), "KV7");
    EXPECT_EQ(calls(), "");
}

TEST_F(CollectorFactory, tellsWhoseDatabaseCannotBeExamined) {
    // Neither an empty profile, nor ORACLE_SID=X, nor XE beside KV7INSTANCE gives an environment
    // that can be examined. XE alone gives Oracle, and there the start of sqlplus fails. The
    // message codes differ, so the check below names only their common beginning.
    const struct {
        const char* profile;
        const char* environment;
        const char* message;
    } cases[] = {
        {"", "QEB", "PXL6573E"},
        {"export ORACLE_SID=X", "QEB", "PXL6573E"},
        {"export ORACLE_SID=XE KV7INSTANCE=kv7prd", "QEB", "PXL6573E"},
        {"export ORACLE_SID=XE", "Oracle", "sqlplus: not found"},
    };
    describe("instance kv7prd\n");
    // It knows the user again once his login has been mended.
    ZOL_CollectorFactory factory;
    // The same factory answers for each profile, so an answer kept from the one before would show
    // up as wrong.
    for (const auto& each : cases) {
        writeFile("/home/kv7prd/.profile", each.profile);
        EXPECT_EQ(factory.getAppEnvironment(params), each.environment) << each.profile;
        EXPECT_TRUE(raises("PXL6", each.message, [&] { factory.createApplication(params); }))
            << each.profile;
    }
}

TEST_F(CollectorFactory, startsAnewWithoutAUsableStateFile) {
    EXPECT_EQ(restored(), "empty");
    const ZOL_Number seven(7);
    ZOL_StringSerialization number;
    number.push(&seven);
    // An empty file means no facts and is passed over silently; whatever else cannot be used is
    // told. The full text has 123 characters, so cutting it at 120 leaves a last "int=" without
    // its number. The serialized number is a proper stream of the wrong class.
    const struct {
        std::string text;
        const char* result;
    } texts[] = {
        {"", "empty"},
        {stateText("4"), "restored"},
        {stateText("4", "3"), "empty, told"},
        {stateText("77"), "empty, told"},
        {stateText("-1"), "empty, told"},
        {stateText("4").substr(0, 120), "empty, told"},
        {"nonsense", "empty, told"},
        {number.getData().data(), "empty, told"},
    };
    for (const auto& each : texts) {
        writeFile(state, each.text);
        EXPECT_EQ(restored(), each.result) << each.text;
    }
}

// Root starts programs that the state file names.
TEST_F(CollectorFactory, trustsNoPlantedStateFile) {
    writeFile(state, stateText("4"));
    // The contents stay the same throughout; only mode, owner and kind of file decide. Write
    // permission for the group, an owner other than root, or a symbolic link is enough for a
    // refusal.
    chmod(state.c_str(), 0664);
    EXPECT_EQ(restored(), "empty, told");
    chmod(state.c_str(), 0644);
    EXPECT_EQ(restored(), "restored");
    chown(state.c_str(), UID, -1);
    EXPECT_EQ(restored(), "empty, told");
    fs::remove(state);
    writeFile(scratch / "elsewhere", stateText("4"));
    fs::create_symlink(scratch / "elsewhere", state);
    EXPECT_EQ(restored(), "empty, told");

    // Nor does it write to where the link leads.
    ZOL_CollectorFactory::instance();
    ZOL_CollectorFactory::saveAndDelete(params);
    EXPECT_EQ(readFile(scratch / "elsewhere"), stateText("4"));
    // symlink_status looks at the name itself. Plain status would follow a link and find a regular
    // file in either case.
    EXPECT_TRUE(fs::is_regular_file(fs::symlink_status(state)));
}

TEST_F(CollectorFactory, keepsTheOldFactsWhenTheNewOnesFindNoRoom) {
    // With blocks of 4 KiB the disk holds two: one goes to the old state file and one to the
    // filler, so nothing is left for a new file.
    const SmallDisk disk(scratch / "small", "8k");
    const std::string file = scratch / "small/state";
    setenv("KDRXRBENVIRONMENT", file.c_str(), 1);
    const std::string old = stateText("4") + "\n";
    writeFile(file, old);
    writeFile(scratch / "small/full", std::string(4096, 'x'));
    ZOL_CollectorFactory::instance();
    EXPECT_TRUE(raises("PXL4", file, [&] { ZOL_CollectorFactory::saveAndDelete(params); }));
    // The old text survives the failed save, so the new facts may not be written over it in place.
    EXPECT_EQ(readFile(file), old);

    // The path is now a directory, which no state file can replace, and the message must name it.
    setenv("KDRXRBENVIRONMENT", scratch.path().c_str(), 1);
    EXPECT_TRUE(
        raises("PXL4", scratch.path(), [&] { ZOL_CollectorFactory::saveAndDelete(params); }));
}

}  // namespace
