// A copied database, from its relocation to its place in the client's directories.
#include <fcntl.h>

#include <functional>
#include <regex>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-system.h"
#include "tests/failure.h"
#include "tests/kv7/described-kv7.h"
#include "tests/places.h"
#include "tests/working-directory.h"

namespace {

constexpr char THREE_PARTITIONS[] = "partition 0 hosta\npartition 1 hosta\npartition 2 hosta\n";
constexpr char DATABASE[] = R"(
instance kv7prd path /tmp/data/kv7prd/PRD
database PRD
path /tmp/data/kv7prd/PRD
@0 config LOGPATH /tmp/log/kv7prd/PRD/NODE0000/
@1 config LOGPATH /tmp/log/kv7prd/PRD/NODE0001/
@2 config LOGPATH /tmp/log/kv7prd/PRD/NODE0002/
storage /tmp/storage/kv7prd/PRD
tablespace REGULAR
@0 container /tmp/data/kv7prd/PRD/c0
@1 container /tmp/data/kv7prd/PRD/c1
@2 container /tmp/data/kv7prd/PRD/c2
tablespace AUTOMATIC automatic yes
)";
constexpr char STORAGE_FILE[] = "/tmp/relocate_cfg_file_CLN_storagePath";
constexpr char FIRST_FILE[] = "/tmp/relocate_cfg_file_NODE0000_CLN";

class Kv7Copy : public Kv7Owner {
protected:
    void SetUp() override {
        Kv7Owner::SetUp();
        if (IsSkipped())
            return;
        hideTmp();
        // The copy lies under its new paths, in directories that still have the old names.
        for (const char* node : {"NODE0000", "NODE0001", "NODE0002"})
            std::filesystem::create_directories(std::string("/tmp/storage/kv7cln/CLN/kv7prd/") +
                                                node + "/PRD");
        std::filesystem::create_directories("/tmp/data/kv7cln/CLN/kv7prd");
        runCommand("chown -R kv7prd /tmp/data /tmp/storage");
    }

    // The files of a relocation have fixed names in /tmp. What leads to this program stays visible,
    // should it lie there too.
    void hideTmp() {
        const std::string build = PLATFORM_DIR;
        const std::string top = build.substr(0, build.find('/', sizeof "/tmp"));
        const ZOL_Descriptor kept(::open(top.c_str(), O_PATH | O_DIRECTORY));
        mTmp.emplace("/tmp", "64m");
        if (top.rfind("/tmp/", 0) != 0)
            return;
        std::filesystem::create_directory(top);
        ASSERT_EQ(mount(kept.path().data(), top.c_str(), nullptr, MS_BIND | MS_REC, nullptr), 0);
    }

    ZOL_OnlyPointer<ZOL_KV7Ctl> controlOf(const char* database) const {
        ZOL_OnlyPointer<ZOL_KV7Ctl> control(new ZOL_KV7Ctl(file("bin").c_str(), OWNER, database));
        control->setNewNames("CLN", "kv7cln");
        control->InitializeLib();
        return control;
    }

    // One step of the relocation, by a process of the user.
    void workAs(uid_t user, const std::function<void(ZOL_KV7Ctl&)>& step) const {
        if (setgid(ZOL_System::getGroupID(user)) != 0 || setuid(user) != 0)
            _exit(2);
        setenv("KV7INSTANCE", "kv7prd", 1);
        try {
            step(*controlOf("PRD"));
            _exit(0);
        } catch (const ZOL_Exception& failure) {
            std::cerr << failure.getMessage().toAscii();
        }
        _exit(1);
    }

    // The way back to the directory of this program leads through the real /tmp.
    const WorkingDirectory mElsewhere{"/"};
    std::optional<SmallDisk> mTmp;
    ZOL_CString mOutput;
};

}  // namespace

TEST_F(Kv7Copy, comesUpUnderNewNames) {
    // Each copy takes the place of the one before. Files of root come last: the owner cannot
    // replace them.
    const struct {
        std::string partitions;
        uid_t first, second;
    } copies[] = {
        {"", UID, 0}, {THREE_PARTITIONS, UID, 0}, {"", 0, UID}, {THREE_PARTITIONS, 0, UID}};
    std::filesystem::create_directory("/tmp/closed");
    std::filesystem::permissions("/tmp/closed", std::filesystem::perms::owner_all);
    const WorkingDirectory closed("/tmp/closed");
    for (const auto& [partitions, first, second] : copies) {
        SCOPED_TRACE(partitions + "by " + std::to_string(first));
        describe(partitions + DATABASE);
        const auto begin = [](ZOL_KV7Ctl& control) {
            umask(077);
            control.doCreateRelocateCfgFile(false);
        };
        EXPECT_EXIT(workAs(first, begin), testing::ExitedWithCode(0), "");
        EXPECT_EQ(readFile(FIRST_FILE), R"(DB_NAME=PRD,CLN
DB_PATH=/tmp/data/kv7prd/PRD,/tmp/data/kv7cln/CLN
INSTANCE=kv7prd,kv7cln
NODENUM=0
LOG_DIR=/tmp/log/kv7prd/PRD/NODE0000/,/tmp/log/kv7cln/CLN/NODE0000/
STORAGE_PATH=/tmp/storage/kv7prd/PRD,/tmp/storage/kv7cln/CLN
CONT_PATH=/tmp/data/kv7prd/PRD/c0,/tmp/data/kv7cln/CLN/c0
)");

        const auto goOn = [this](ZOL_KV7Ctl& control) { control.doRelocateDB(mOutput); };
        EXPECT_EXIT(workAs(second, goOn), testing::ExitedWithCode(0), "");

        const auto copy = controlOf("CLN");
        copy->doIniDB(mOutput);
        EXPECT_TRUE(
            raises("PXL6812E", "CLN", [&] { copy->getDBPathAndTablespacesLocal(true, false); }));
        copy->doRollforwardDB(mOutput);
        EXPECT_TRUE(raises("PXL1244E", "KV7_ALIAS", [&] { copy->isDBAliasCataloged(); }));
        copy->doCatalogLocalDB();
        copy->doCatalogLocalDB();
        EXPECT_EQ(copy->isDBAliasCataloged(), "CLN");
        if (!partitions.empty())
            copy->dbSetClientNode(2);
        copy->getDBPathAndTablespacesLocal(true, false);
        EXPECT_EQ(joined(copy->peekDBTablespaceContainers()),
                  std::string("/tmp/data/kv7cln/CLN/c") + (partitions.empty() ? "0" : "2") +
                      " /tmp/storage/kv7cln/CLN /tmp/data/kv7prd/PRD");
    }
}

TEST_F(Kv7Copy, isNotLedByWhatOthersPutInTmp) {
    describe(DATABASE);
    writeFile("/tmp/victim", "precious");
    for (const char* name : {STORAGE_FILE, FIRST_FILE})
        std::filesystem::create_symlink("/tmp/victim", name);
    controlOf("PRD")->doCreateRelocateCfgFile(false);
    EXPECT_EQ(readFile("/tmp/victim"), "precious");

    const std::pair<const char*, const char*> plant[] = {
        {"chown 1600 FILE", "error 1 "},
        {"chmod 666 FILE", "error 1 "},
        {"mv FILE /tmp/moved; ln -s /tmp/moved FILE", "error 40 "},
        {"rm FILE", "error 2 "}};
    for (const std::string name : {STORAGE_FILE, FIRST_FILE})
        for (const auto& [planting, error] : plant) {
            SCOPED_TRACE("FILE=" + name + "; " + planting);
            controlOf("PRD")->doCreateRelocateCfgFile(false);
            runCommand(std::regex_replace(planting, std::regex("FILE"), name));
            calls();
            EXPECT_TRUE(raises("PXL4008E The file or directory " + name, error,
                               [this] { controlOf("PRD")->doRelocateDB(mOutput); }));
            EXPECT_EQ(calls().find("kv7relocatedb"), std::string::npos);
            EXPECT_FALSE(std::filesystem::exists("/tmp/data/kv7cln/CLN/kv7cln"));
        }

    // Whoever has written down the directories gets no links where he could make none.
    const std::pair<const char*, const char*> texts[] = {
        {"sed -i s,kv7prd,/etc/x, FILE", "PXL9206E /etc/x is not acceptable as old name"},
        {"chown 1500 FILE; chown root /tmp/data/kv7cln/CLN", "PXL1066E"}};
    for (const auto& [change, message] : texts) {
        controlOf("PRD")->doCreateRelocateCfgFile(false);
        runCommand(std::regex_replace(change, std::regex("FILE"), STORAGE_FILE));
        EXPECT_TRUE(raises(message, "", [this] { controlOf("PRD")->doRelocateDB(mOutput); }));
    }
}

// The owner of the instance may have written the file, and root reads it.
TEST_F(Kv7Copy, linksToNothingButItsSiblings) {
    describe(DATABASE);
    controlOf("PRD")->doCreateRelocateCfgFile(false);
    for (const auto& [database, instance] :
         {std::pair{"PRD", "/etc/shadow"}, {"../PRD", "kv7prd"}}) {
        ZOL_EncryptedStringSerialization stream;
        for (const char* name : {database, instance, "CLN", "kv7cln", "/tmp/data/kv7cln/CLN"})
            stream.pushString(name);
        stream.pushInt(0);
        writeFile(STORAGE_FILE, stream.getData().data());
        EXPECT_TRUE(
            raises("PXL9206E", "old name", [this] { controlOf("PRD")->doRelocateDB(mOutput); }));
    }
    EXPECT_FALSE(std::filesystem::is_symlink("/tmp/data/kv7cln/CLN/kv7cln"));
}

TEST_F(Kv7Copy, getsItsPathsByWholeNamesFirst) {
    describe(R"(
instance kv7prd path /PRDX/log
database PRD
config LOGPATH /PRDX/PRD/log
storage /kv7prd/s1/kv7prd/x
storage /PRD/link real "/PRD/real path"
tablespace REGULAR automatic yes
tablespace REGULAR
container /kv7prd/c1/kv7prd/x
)");
    const auto control = controlOf("PRD");
    // What was collected before does not count.
    control->getTablespacesLocal();
    control->doCreateRelocateCfgFile(false);
    control->doCreateRelocateCfgFile(false);
    EXPECT_EQ(readFile(FIRST_FILE), R"(DB_NAME=PRD,CLN
DB_PATH=/PRDX/log,/CLNX/log
INSTANCE=kv7prd,kv7cln
NODENUM=0
LOG_DIR=/PRDX/PRD/log,/PRDX/CLN/log
STORAGE_PATH=/kv7prd/s1/kv7prd/x,/kv7cln/s1/kv7cln/x
STORAGE_PATH="/PRD/real path","/CLN/real path"
CONT_PATH=/kv7prd/c1/kv7prd/x,/kv7cln/c1/kv7prd/x
)");
    EXPECT_TRUE(raises("PXL1067E", "/kv7cln/s1", [&] { control->doRelocateDB(mOutput); }));

    describe("instance kv7prd\ndatabase PRD\n");
    EXPECT_TRUE(raises("PXL1063E", "partition 0",
                       [this] { controlOf("PRD")->doCreateRelocateCfgFile(false); }));
    EXPECT_THROW(control->setNewNames("../CLN", "kv7cln"), ZOL_IllegalParameterException);
}

TEST_F(Kv7Copy, stopsAtThePartitionThatFails) {
    describe(std::string(THREE_PARTITIONS) + DATABASE + R"(
@1 tool kv7relocatedb print 'disk full' exit 4
@1 tool kv7inidb print 'disk full' exit 4
@1 tool 'kv7 update' print 'disk full' exit 4
)");
    const auto control = controlOf("PRD");
    control->doCreateRelocateCfgFile(false);
    const std::pair<const char*, std::function<void()>> operations[] = {
        {"PXL6509E", [&] { control->doIniDB(mOutput); }},
        {"PXL6624E", [&] { control->doUpdateDbCfg("LOGARCHMETH1", "OFF"); }},
        {"PXL6509E", [&] { control->doRelocateDB(mOutput); }},
    };
    const std::string directory = std::filesystem::current_path();
    for (const auto& [message, operation] : operations) {
        calls();
        logged();
        EXPECT_TRUE(raises(message, "artition 1 ", operation));
        const std::string log = logged();
        EXPECT_NE(log.find("disk full"), log.npos) << log;
        EXPECT_TRUE(std::regex_search(log, std::regex("artitions 0 "))) << log;
        EXPECT_EQ(calls().find("<<+2<"), std::string::npos);
    }
    EXPECT_EQ(std::filesystem::current_path(), directory);

    // A partition's number becomes part of commands.
    writeFile(file("kv7nodes.cfg"), "0 hosta\n1<;reboot hosta\n");
    EXPECT_TRUE(raises("PXL6509E", "1<;reboot", [this] { controlOf("PRD")->doIniDB(mOutput); }));
    EXPECT_EQ(calls().find("kv7inidb"), std::string::npos);
}

TEST_F(Kv7Copy, isRolledForwardAsFarAsItsLogsReach) {
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        // What the first and the second command print, the output, and the message.
        {"SQL1260N", "", "", ""},
        {"SQL1273N", "SQL1261N", "", ""},
        {"SQL1268N", "no", "SQL1268N\n\nno\n", "PXL1059E"},
        {"no", "", "no\n", "PXL1059E"},
    };
    for (const auto& [first, second, output, message] : cases) {
        SCOPED_TRACE(first);
        describe(std::string("instance kv7prd\ntool 'kv7 rollforward db PRD stop' exit 4 print '") +
                 second +
                 "'\ntool 'kv7 rollforward db PRD to end of logs and stop' exit 4 print '" + first +
                 "'\n");
        mOutput = "";
        const auto rollForward = [this] { controlOf("PRD")->doRollforwardDB(mOutput); };
        if (*message)
            EXPECT_TRUE(raises(message, "PRD", rollForward));
        else
            rollForward();
        EXPECT_EQ(mOutput, output);
    }
}

TEST_F(Kv7Copy, getsSettingsAsTheyAre) {
    const std::string command =
        "kv7 update db cfg for PRD using LOGARCHMETH1 DISK:/a b/$HOME/'\"`x`";
    const std::pair<const char*, const char*> cases[] = {
        {"", ""}, {"partition 3 hosta\n", "kv7_all <<+3<"}, {THREE_PARTITIONS, "kv7_all <<+2<"}};
    for (const auto& [partitions, runner] : cases) {
        SCOPED_TRACE(partitions);
        describe(std::string("instance kv7prd\ntool 'kv7 update'\n") + partitions);
        controlOf("PRD")->doUpdateDbCfg("LOGARCHMETH1", "DISK:/a b/$HOME/'\"`x`");
        const std::string made = calls();
        EXPECT_EQ(made.substr(made.rfind("kv7 update")), command + "\n");
        EXPECT_EQ(made.substr(0, 7) == "kv7_all", *runner != '\0');
        EXPECT_NE(made.find(runner), made.npos) << made;
    }
}
