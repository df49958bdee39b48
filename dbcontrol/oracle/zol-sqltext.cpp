#include "dbcontrol/oracle/zol-sqltext.h"

#include <algorithm>
#include <string_view>

#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-sqltext";

#define LETTERS "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"
#define DIGITS "0123456789"

// A line feed ends a command, and an empty line a statement, also within quotes.
void refuseControlCharacters(const ZOL_CString& value) {
    const std::string_view text(value.data(), value.length());
    if (std::any_of(text.begin(), text.end(), [](unsigned char c) { return c < ' ' || c == 127; }))
        throw ZOL_IllegalParameterException(value, "name", SOURCE, __LINE__);
}

// Connecting runs glogin.sql, in which sites set up sqlplus as their people like to read it. These
// are the values that sqlplus has without it, also for its own columns in "show parameter".
constexpr char SETTINGS_WITHOUT_SITE[] = R"(whenever sqlerror continue
whenever oserror continue
set echo off
set termout on
set autotrace off
set serveroutput off
clear breaks
clear columns
column name_col_plus_show_param format a36 heading NAME
column value_col_plus_show_param format a30 heading VALUE
set colsep " "
set define on
set escape off
set feedback 6
set heading on
set linesize 80
set newpage 1
set null ""
set numformat ""
set numwidth 10
set pagesize 14
set pause off
set recsep wrapped
set sqlcase MIXED
set sqlp "SQL> ";
set time off
set timing off
set trimout on
set underline "-"
set verify on
set wrap on
)";

}  // namespace

const ZOL_SqlScriptKind ZOL_DATABASE_SCRIPT = {"", false};
const ZOL_SqlScriptKind ZOL_ASM_SCRIPT = {
    "WHENEVER SQLERROR EXIT SQL.SQLCODE;\nWHENEVER OSERROR  EXIT 2;\n", true};

ZOL_CString ZOL_sqlLiteral(const ZOL_CString& value) {
    refuseControlCharacters(value);
    return "'" + value.replaceAll("'", "''") + "'";
}

ZOL_CString ZOL_sqlQuotedName(const ZOL_CString& name) {
    refuseControlCharacters(name);
    if (name.isNull() || name.first('"') >= 0)
        throw ZOL_IllegalParameterException(name, "name", SOURCE, __LINE__);
    return "\"" + name + "\"";
}

ZOL_CString ZOL_sqlName(const ZOL_CString& name) {
    return ZOL_consistsOf(LETTERS DIGITS "_$#", name) ? name : ZOL_sqlQuotedName(name);
}

// A hyphen at the end would go on with the next line.
ZOL_CString ZOL_sqlPfile(const ZOL_CString& file) {
    if (file.isNull())
        return "";
    const bool isPlain =
        ZOL_consistsOf(LETTERS DIGITS "/._+-=:@%", file) && file[file.length() - 1] != '-';
    return " pfile=" + (isPlain ? file : ZOL_sqlLiteral(file));
}

ZOL_CString ZOL_rmanConnectCatalog(const ZOL_CString& user, const ZOL_CString& password,
                                   const ZOL_CString& connectString) {
    // The exceptions of the others tell the value.
    const std::string_view secret(password.data(), password.length());
    if (secret.find_first_of("\"\r\n") != secret.npos)
        throw ZOL_IllegalParameterException("***", "catalog password", SOURCE, __LINE__);
    const ZOL_CString database = ZOL_consistsOf(LETTERS DIGITS "_$#.:/-", connectString)
                                     ? connectString
                                     : ZOL_sqlQuotedName(connectString);
    return "connect catalog " + ZOL_sqlName(user) + "/\"" + password + "\"@" + database + ";";
}

// glogin.sql runs before the connection as well, and may miss the value of a variable there.
// sqlplus then takes the next line for it.
ZOL_CString ZOL_sqlLogon(const ZOL_CString& role) {
    if (!ZOL_consistsOf(LETTERS, role))
        throw ZOL_IllegalParameterException(role, "role", SOURCE, __LINE__);
    return "\n\n\nconn / as " + role + ";\n";
}

ZOL_CString ZOL_sqlBeginning(const ZOL_CString& ownSettings) {
    return SETTINGS_WITHOUT_SITE + ownSettings + "prompt " + ZOL_SqlAnswer::ANSWER_FOLLOWS;
}

ZOL_CString ZOL_sqlScript(const ZOL_SqlScriptKind& kind, const ZOL_CString& role,
                          unsigned int lineSize, bool quiet, const ZOL_CString& sql) {
    ZOL_CString settings = kind.atError;
    if (lineSize != 0)
        settings += "set linesize " + ZOL_System::toCString(lineSize) + ";\n";
    if (quiet)
        settings += "set pagesize 0;\nset feedback off;\n";
    // sqlplus would ask for the value of "&name", also within quotes.
    if (sql.first('&') >= 0)
        settings += "set define off\n";
    return ZOL_sqlLogon(role) + ZOL_sqlBeginning(settings) + sql + "\n;\nexit\n";
}

ZOL_CString ZOL_sqlTogether(const std::vector<ZOL_CString>& questions) {
    const ZOL_CString separator = ZOL_CString("prompt ") + ZOL_SqlAnswer::SEPARATOR;
    ZOL_CString sql = separator;
    for (const ZOL_CString& question : questions)
        sql += question + "\n;\n" + separator;
    return sql;
}

ZOL_CString ZOL_onInstance(const ZOL_CString& sid) {
    refuseControlCharacters(sid);
    return sid.isNull() ? "" : "ORACLE_SID=" + ZOL_shellWord(sid) + " ";
}

ZOL_CString ZOL_sqlplusCommand(const ZOL_CString& sid, const ZOL_CString& arguments) {
    return ZOL_onInstance(sid) + "NLS_LANG=AMERICAN_AMERICA.US7ASCII sqlplus " + arguments;
}
