/*
 * Checks the functions that turn names, statements and passwords into text for SQL*Plus, RMAN and
 * the shell. The quoting functions run side by side on the same names, and then on names that they
 * must refuse. Scripts are compared whole: logon, beginning with the settings, statement and exit.
 * The expected logon and beginning come from the tested library itself, so the tests fix the order
 * of the parts and the settings passed in, not the wording of those two.
 */
#include "dbcontrol/oracle/zol-sqltext.h"

#include <gtest/gtest.h>

#include "library/base/zol-exceptionfamily.h"

TEST(SqlText, keepsEveryNameOneName) {
    // A single quote is doubled inside single quotes but not inside double ones, as it's shows. A
    // pfile stays bare while its characters are plain, as in /u01/init.ora; the final hyphen of a-
    // needs quotes because SQL*Plus takes it for a continued line.
    const struct {
        const char* name;
        const char* literal;
        const char* identifier;
        const char* pfile;
    } cases[] = {
        {"DATA_1", "'DATA_1'", "DATA_1", " pfile=DATA_1"},
        {"/u01/init.ora", "'/u01/init.ora'", "\"/u01/init.ora\"", " pfile=/u01/init.ora"},
        {"it's", "'it''s'", "\"it's\"", " pfile='it''s'"},
        {"a; drop x", "'a; drop x'", "\"a; drop x\"", " pfile='a; drop x'"},
        {"a-", "'a-'", "\"a-\"", " pfile='a-'"},
        {"&x", "'&x'", "\"&x\"", " pfile='&x'"},
    };
    for (const auto& [name, literal, identifier, pfile] : cases) {
        EXPECT_EQ(ZOL_sqlLiteral(name), literal);
        EXPECT_EQ(ZOL_sqlName(name), identifier);
        EXPECT_EQ(ZOL_sqlPfile(name), pfile);
    }
    EXPECT_EQ(ZOL_sqlQuotedName("DATA"), "\"DATA\"");
    EXPECT_EQ(ZOL_sqlPfile(""), "");
}

TEST(SqlText, refusesWhatNoQuotesCanHold) {
    for (const char* name : {"a\nb", "a\rb", "a\n\nshutdown abort", "\x1b"})
        for (auto quote :
             {ZOL_sqlLiteral, ZOL_sqlName, ZOL_sqlQuotedName, ZOL_sqlPfile, ZOL_onInstance})
            EXPECT_THROW(quote(name), ZOL_IllegalParameterException) << name;
    // A double quote would end the quoted name early; ZOL_sqlName refuses it instead of doubling
    // it.
    EXPECT_THROW(ZOL_sqlName("a\" x"), ZOL_IllegalParameterException);
    EXPECT_THROW(ZOL_sqlName(""), ZOL_IllegalParameterException);
    EXPECT_THROW(ZOL_sqlScript(ZOL_ASM_SCRIPT, "sysasm;\nhost id", 0, true, "select 1 from dual"),
                 ZOL_IllegalParameterException);
}

TEST(SqlText, writesTheScriptsOfDatabasesAndOfAsm) {
    EXPECT_EQ(ZOL_sqlScript(ZOL_DATABASE_SCRIPT, "sysdba", 0, false, "shutdown"),
              ZOL_sqlLogon("sysdba") + ZOL_sqlBeginning() + "shutdown\n;\nexit\n");
    // Without set define off, SQL*Plus would take &a for a substitution variable and ask for its
    // value.
    EXPECT_EQ(ZOL_sqlScript(ZOL_DATABASE_SCRIPT, "sysdba", 128, true, "select '&a'\nfrom dual"),
              ZOL_sqlLogon("sysdba") +
                  ZOL_sqlBeginning("set linesize 128;\nset pagesize 0;\nset feedback off;\n"
                                   "set define off\n") +
                  "select '&a'\nfrom dual\n;\nexit\n");
    EXPECT_EQ(
        ZOL_sqlScript(ZOL_ASM_SCRIPT, "SYSASM", 60, true, "select 1 from dual"),
        ZOL_sqlLogon("SYSASM") +
            ZOL_sqlBeginning("WHENEVER SQLERROR EXIT SQL.SQLCODE;\nWHENEVER OSERROR  EXIT 2;\n"
                             "set linesize 60;\nset pagesize 0;\nset feedback off;\n") +
            "select 1 from dual\n;\nexit\n");
    EXPECT_EQ(ZOL_sqlplusCommand("or cl", "-s /nolog"),
              "ORACLE_SID='or cl' NLS_LANG=AMERICAN_AMERICA.US7ASCII sqlplus -s /nolog");
    EXPECT_EQ(ZOL_sqlplusCommand("", "/nolog"),
              "NLS_LANG=AMERICAN_AMERICA.US7ASCII sqlplus /nolog");
}

TEST(SqlText, hidesTheCatalogPasswordInItsQuotes) {
    EXPECT_EQ(ZOL_rmanConnectCatalog("rman", "a b'@/;", "cat.site:1521/CAT"),
              "connect catalog rman/\"a b'@/;\"@cat.site:1521/CAT;");
    EXPECT_EQ(ZOL_rmanConnectCatalog("r m", "x", "a; host id"),
              "connect catalog \"r m\"/\"x\"@\"a; host id\";");
    // Both passwords are refused, and the message of the exception must not repeat them.
    for (const char* password : {"a\"b", "a\nb"}) {
        try {
            ZOL_rmanConnectCatalog("rman", password, "CAT");
            ADD_FAILURE() << password;
        } catch (const ZOL_IllegalParameterException& failure) {
            EXPECT_FALSE(failure.getMessage().toAscii().contains(password));
        }
    }
}
