// Values on their way into SQL, into SQL*Plus commands and into rman, and the scripts that sqlplus
// runs. Whatever a name holds, it stays that name and changes nothing else of its command:
//
//     "alter diskgroup " + ZOL_sqlName(group) + " drop file " + ZOL_sqlLiteral(file)
//
// What no quotes can hold, control characters above all, raises ZOL_IllegalParameterException.
#pragma once

#include <vector>

#include "library/base/zol-cstring.h"

// In single quotes, for SQL and for rman.
ZOL_CString ZOL_sqlLiteral(const ZOL_CString& value);

// The name of a disk group or a tablespace: bare as long as it holds letters, digits and _$# only,
// so that messages stay readable. The second form always has its double quotes.
ZOL_CString ZOL_sqlName(const ZOL_CString& name);
ZOL_CString ZOL_sqlQuotedName(const ZOL_CString& name);

// A file behind "pfile=" in a startup command, or an empty text for an empty name.
ZOL_CString ZOL_sqlPfile(const ZOL_CString& file);

// The command by which rman opens the recovery catalog.
ZOL_CString ZOL_rmanConnectCatalog(const ZOL_CString& user, const ZOL_CString& password,
                                   const ZOL_CString& connectString);

// What the scripts for databases and those for ASM instances do after an error.
struct ZOL_SqlScriptKind {
    const char* atError;
    // Else whoever asked judges the answer.
    bool endsAtError;
};
extern const ZOL_SqlScriptKind ZOL_DATABASE_SCRIPT;
// The error's code modulo 256 is the exit code, and that may be 0.
extern const ZOL_SqlScriptKind ZOL_ASM_SCRIPT;

// The first lines of a script for "sqlplus /nolog".
ZOL_CString ZOL_sqlLogon(const ZOL_CString& role);

// Stands in every script behind the connection: sqlplus then answers as if its site had set up
// nothing. By the last line ZOL_SqlAnswer::ofScript knows where the answer begins.
ZOL_CString ZOL_sqlBeginning(const ZOL_CString& ownSettings = "");

// A script that connects as the role and runs one or more lines of SQL, the last of them without
// its semicolon. Quiet scripts answer with values only; line size 0 keeps that of sqlplus.
ZOL_CString ZOL_sqlScript(const ZOL_SqlScriptKind& kind, const ZOL_CString& role,
                          unsigned int lineSize, bool quiet, const ZOL_CString& sql);

// Several questions for one session: starting sqlplus takes longer than all the answers together.
// ZOL_SqlAnswer::answers takes these apart again.
ZOL_CString ZOL_sqlTogether(const std::vector<ZOL_CString>& questions);

// Stands in front of a shell command for this instance. Without a name it is that of the login.
ZOL_CString ZOL_onInstance(const ZOL_CString& sid);

// The shell command that starts sqlplus with these arguments for the instance. Its messages are in
// English, whatever the environment says.
ZOL_CString ZOL_sqlplusCommand(const ZOL_CString& sid, const ZOL_CString& arguments);
