// An Oracle database as the test describes it. It belongs to the user oracle, and the test works as
// this user; root's own tests say so.
#pragma once

#include <gtest/gtest.h>

#include <optional>
#include <utility>

#include "dbcontrol/oracle/zol-oraclectl.h"
#include "library/base/zol-defaultlog.h"
#include "library/system/zol-system.h"
#include "sample/private-host.h"
#include "sections/zol-zephmarkprofileoracle.h"
#include "tests/described-home.h"
#include "tests/environment.h"
#include "tests/failure.h"
#include "tests/recording-writer.h"

class DescribedOracle : public testing::Test {
protected:
    static constexpr uid_t UID = 1600;
    static constexpr char DATABASE[] = R"(
database ORCL sid orcl
tablespace SYSTEM
file /db/system01.dbf
file /db/system02.dbf
tablespace USERS
file /db/users.dbf
tablespace TEMP temporary yes
file /db/temp.dbf
controlfile /db/control.ctl
redolog /db/redo.log
)";
    // How the people of the site like to read sqlplus. It must not matter to any test.
    static constexpr char SITE[] = R"(
prompt Welcome to ORCL, the PRIMARY database: OPEN ALLOWED
prompt Questions about ORA-01034: call 1234
select global_name from global_name;
set pagesize 0 linesize 8 numwidth 3 feedback off heading off timing on sqlprompt "&gname> "
set colsep "|" null "-" wrap off
column name format a4
column path format a3
column failgroup format a2
column member noprint
)";

    static void SetUpTestSuite() { enterPrivateHost("oracle:1600"); }
    void SetUp() override {
        ZOL_DefaultLog::addToDefault(mRecorder);
        describe(DATABASE);
        workAsOwner();
    }
    void TearDown() override {
        workAsRoot();
        ZOL_DefaultLog::clear();
    }

    void describe(const std::string& description) {
        const bool isOwner = getuid() == UID;
        workAsRoot();
        mEnvironment.reset();
        mHome.emplace(description);
        writeFile(mHome->file("calls.log"), "");
        std::filesystem::create_directories(mHome->file("sqlplus/admin"));
        writeFile(mHome->file("sqlplus/admin/glogin.sql"), SITE);
        if (geteuid() == 0) {
            mHome->giveTo(UID);
            std::filesystem::remove_all("/home/oracle");
            std::filesystem::create_directory_symlink(mHome->path(), "/home/oracle");
        }
        const std::string searchPath = mHome->searchPath(), home = mHome->file("");
        mEnvironment.emplace(std::initializer_list<Environment::Variable>{
            {"PATH", searchPath.c_str()}, {"ORACLE_HOME", home.c_str()}, {"ORACLE_SID", "orcl"}});
        if (isOwner)
            workAsOwner();
    }
    // Adds to the description.
    void change(const std::string& lines) {
        std::ofstream(mHome->file("oracle.cfg"), std::ios::app) << '\n' << lines << '\n';
    }
    bool isDescribedAs(const std::string& line) const {
        const std::string text = readFile(mHome->file("oracle.cfg"));
        const std::string word = line.substr(0, line.rfind(' '));
        return text.compare(text.rfind('\n' + word + ' ') + 1, line.size(), line) == 0;
    }

    // Root works as the owner from now on, or as root again.
    static void workAsOwner() {
        const gid_t group = ZOL_System::getGroupID(UID);
        if (geteuid() == 0 && (setresgid(group, group, 0) != 0 || setresuid(UID, UID, 0) != 0))
            throw std::runtime_error("cannot become the owner");
    }
    static void workAsRoot() {
        if ((getuid() == UID || geteuid() == UID) &&
            (setresuid(0, 0, 0) != 0 || setresgid(0, 0, 0) != 0))
            throw std::runtime_error("cannot return to root");
    }

    std::string path(const std::string& name) const { return mHome->path() + '/' + name; }
    // The runs of the tools, and below each the statements that it was given.
    std::string calls() const {
        const std::string calls = readFile(mHome->file("calls.log"));
        std::filesystem::resize_file(mHome->file("calls.log"), 0);
        return calls;
    }
    int starts() const {
        const std::string all = '\n' + calls();
        int count = 0;
        for (size_t at = 0; (at = all.find("\nsqlplus", at)) != all.npos; ++at)
            ++count;
        return count;
    }
    std::string logged() { return std::exchange(mRecorder->received, ""); }

    static std::string joined(ZOL_OracleCtl::NameIterator names) {
        std::string text;
        while (names())
            text += std::string(text.empty() ? "" : " ") + names.peek().data();
        return text;
    }

    std::optional<OracleHome> mHome;

private:
    std::optional<Environment> mEnvironment;
    // Belongs to the log.
    RecordingWriter* mRecorder = new RecordingWriter;
};

// With a profile for backups, whose catalog has a password that no shell or SQL may touch.
class OracleBackup : public DescribedOracle {
protected:
    static constexpr char PASSWORD[] = "it's $HOME & `id`; \\";

    void SetUp() override {
        DescribedOracle::SetUp();
        change("catalog RMAN \"" + std::string(PASSWORD) + "\" CAT");
        writeFile(path("template"), "# weekly\n  BackUp \ndatabase;\n");
    }

    ZOL_OnlyPointer<ZOL_OracleCtl> control(bool isOnline = true) const {
        ZOL_OnlyPointer<ZOL_ZephmarkProfileOracle> profile(
            new ZOL_ZephmarkProfileOracle(ZOL_ZephmarkProfileClient::LVM));
        const std::pair<const char*, std::string> values[] = {
            {ZOL_ZephmarkProfileOracle::K_ORA_CAT_USERNAME, "rman"},
            {ZOL_ZephmarkProfileOracle::K_ORA_CAT_CONNECT, "cat"},
            {ZOL_ZephmarkProfileOracle::K_ORA_BACKUP_SCRIPT, path("template")}};
        for (const auto& [key, value] : values)
            profile->addProperties(key, ZOL_CString(value.c_str()));
        return ZOL_OnlyPointer<ZOL_OracleCtl>(
            new ZOL_OracleCtl(profile, isOnline, mRmanLog.c_str(), PASSWORD));
    }

    std::string mRmanLog = "/dev/null";
};
