#include <gtest/gtest.h>

#include "tests/described-home.h"

namespace {

constexpr char DATABASE[] = R"(
database ORCL sid orcl
tablespace SYSTEM
file /db/system.dbf
controlfile /db/control.ctl
)";

class Sqlplus : public testing::Test {
protected:
    std::string run(const std::string& script, const std::string& start = "-s /nolog",
                    const std::string& sid = "orcl") const {
        writeFile(mHome.path() + "/script", script);
        return mHome.run("ORACLE_SID=" + sid + " sqlplus " + start + " <" + mHome.path() +
                         "/script");
    }

    const OracleHome mHome{DATABASE};
};

}  // namespace

TEST_F(Sqlplus, printsAsItsReadersExpect) {
    const std::string names =
        "conn / as sysdba;\ncolumn FILE# format 99999\nset linesize 40\n"
        "select file#, name from v$datafile\n;\nexit\n";
    EXPECT_EQ(run(names), R"(
 FILE#
------
NAME
----------------------------------------
     1
/db/system.dbf


exit 0
)");
    EXPECT_EQ(run("conn / as sysdba;\nset sqlp \"SQL> \";\nselect status, logins from v$instance\n"
                  ";\nexit\n",
                  "/nolog"),
              R"(SQL> Connected.
SQL> SQL>   2  
STATUS       LOGINS
------------ ----------
OPEN         ALLOWED

SQL> Disconnected from Oracle Database
exit 0
)");
    EXPECT_EQ(
        run("set feedback off\nset pagesize 0\nselect dbid from v$database;", "-s / as sysdba"),
        "1234567890\nexit 0\n");
}

TEST_F(Sqlplus, obeysItsSiteAtEveryConnection) {
    std::filesystem::create_directories(mHome.file("sqlplus/admin"));
    writeFile(mHome.file("sqlplus/admin/glogin.sql"),
              "prompt Welcome\nset pagesize 0 feedback off colsep '|' timing on\n"
              "column name format a7\n");
    EXPECT_EQ(run("conn / as sysdba;\nset timing off\nselect file#, name from v$datafile;\n"),
              "Welcome\nWelcome\n         1|/db/sys\n          |tem.dbf\n\nexit 0\n");
}

TEST_F(Sqlplus, refusesWhatTheRealOneWouldRefuse) {
    const std::string quiet = "conn / as sysdba;\nset pagesize 0\nset feedback off\n";
    const struct {
        const char* what;
        std::string output;
        const char* told;
    } cases[] = {
        {"role", run("conn / as sysasm;\nselect dbid from v$database;\n"), "ORA-01031"},
        {"password", run("conn scott/tiger;\n"), "ORA-01017"},
        {"no connection", run("select dbid from v$database;\n"), "SP2-0640"},
        {"SID", run(quiet + "select dbid from v$database;\n", "-s /nolog", "other"), "ORA-01034"},
        {"statement", run(quiet + "select dbid from v$databases;\n"), "ORA-00900"},
        {"open quote", run(quiet + "alter tablespace \"A begin backup;\n"), "ORA-01740"},
        {"argument", run("exit\n", "-x"), "ORA-01017"},
        // The next line is read as the value of the name.
        {"variable", run(quiet + "select '&x' from v$database;\nnext line\n"), "Enter value for x"},
        // A hyphen goes on with the next line.
        {"startup", run(quiet + "shutdown\nstartup pfile=/db/a-\nb\n"), "'/db/ab'"},
    };
    for (const auto& [what, output, told] : cases)
        EXPECT_NE(output.find(told), output.npos) << what << ":\n" << output;
    if (geteuid() == 0) {
        mHome.giveTo(12345);
        EXPECT_NE(run(quiet).find("ORA-01031"), std::string::npos) << "not the owner";
    }
}

TEST_F(Sqlplus, endsAtAnErrorWhenItWasToldTo) {
    const std::string bad = "conn / as sysdba;\nalter tablespace X begin backup;\nprompt on\n";
    EXPECT_NE(run(bad).find("on\nexit 0\n"), std::string::npos);
    EXPECT_NE(run("whenever sqlerror exit 2;\n" + bad).find("exit 2\n"), std::string::npos);
    // 959 modulo 256
    EXPECT_NE(run("WHENEVER SQLERROR EXIT SQL.SQLCODE;\n" + bad).find("exit 191\n"),
              std::string::npos);
}
