// The commands of SQL*Plus itself.
#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <sstream>

#include "platform/oracle/session.h"

namespace oracle {

namespace {

// A failed condition leaves the command by an exception, which Session::runCommand hands to
// refuse. Commands therefore make their checks before they change the description.
void require(bool condition, const std::string& error) {
    if (!condition)
        throw Refusal(error);
}

std::string environment(const char* name) {
    // getenv gives null for an unset variable, from which no string may be made. Unset and empty
    // thus look the same to the callers.
    const char* value = std::getenv(name);
    return value ? value : "";
}

// Without its quotes, if it has any.
std::string unquoted(const std::string& text) {
    if (text.empty() || text[0] != '\'')
        return text;
    std::string value;
    // Runs from behind the first quote to before the last character. Of a doubled quote the first
    // is skipped and the second kept, so 'it''s' becomes it's.
    for (size_t at = 1; at + 1 < text.size(); ++at) {
        at += text[at] == '\'';
        value += text[at];
    }
    return value;
}

}  // namespace

// The keys are in small letters because runLines lowers the first word before it looks here. A
// word that is not found begins an SQL statement, so a new command or a short form of one needs
// its own entry.
const std::map<std::string, Session::Command> Session::COMMANDS = {
    {"conn", &Session::connectAs},  {"connect", &Session::connectAs},
    {"set", &Session::set},         {"column", &Session::formatColumn},
    {"prompt", &Session::prompt},   {"whenever", &Session::whenever},
    {"exit", &Session::exit},       {"quit", &Session::exit},
    {"startup", &Session::startup}, {"shutdown", &Session::shutdown},
    {"recover", &Session::recover}, {";", &Session::listBuffer},
    {"clear", &Session::clear},     {"define", &Session::ignore},
    {"rem", &Session::ignore},      {"--", &Session::ignore},
};

void Session::connectAs(const std::string& arguments) {
    try {
        // The five characters of "/ as " are compared without regard to case, and what follows is
        // the role. A match also proves that the text is long enough for the substr below.
        require(lower(arguments.substr(0, 5)) == "/ as ",
                "ORA-01017: invalid username/password; logon denied");
        connect(arguments.substr(5));
    } catch (const Refusal&) {
        // Printed ahead of the message, which refuse adds once the exception arrives there. The
        // site profile runs after a successful connection only.
        std::cout << "ERROR:\n";
        throw;
    }
    runSiteProfile();
}

void Session::connect(const std::string& role) {
    // Cleared first, so that a failed attempt also ends the connection that stood before.
    mIsConnected = false;
    const Database& database = mHome.database();
    const std::string sid = environment("ORACLE_SID");
    // An empty SID must not count as ASM, or it would match a description that names no ASM
    // instance.
    mIsAsm = !sid.empty() && sid == database.storage.sid;
    mIsKnown = mIsAsm || sid == database.sid;
    // sysdba is accepted for both kinds of instance, sysasm for ASM alone. An unknown SID is no
    // error here: the session is connected, but to an idle instance.
    require(
        (lower(role) == "sysdba" || (mIsAsm && lower(role) == "sysasm")) && mHome.belongsToUser(),
        "ORA-01031: insufficient privileges");
    mIsConnected = true;
    const bool isRunning = mIsAsm ? database.storage.running : mIsKnown && database.mode != CLOSED;
    if (!mIsSilent)
        std::cout << (isRunning ? "Connected.\n" : "Connected to an idle instance.\n");
}

// One command may set several options.
void Session::set(const std::string& arguments) {
    const std::vector<std::string> words = described::Line(arguments).rest();
    // Words are taken in pairs of name and value: "pages 0 feed off" sets the page size to 0 and
    // the feedback to 0. A last name without a value is passed over.
    for (size_t i = 0; i + 1 < words.size(); i += 2)
        setOption(lower(words[i]), words[i + 1]);
}

void Session::setOption(const std::string& name, const std::string& value) {
    static const std::set<std::string> WITHOUT_EFFECT_HERE = {
        "autotrace",    "echo",    "escape",  "flush", "newpage", "numformat", "pause", "recsep",
        "serveroutput", "sqlcase", "termout", "time",  "trimout", "underline", "verify"};
    // Names may be cut.
    const auto is = [&](const std::string& option) {
        // At least three letters are needed, and they must begin the option: "lin" and "lines"
        // both mean linesize. "time" does not begin "timing" and so reaches the set above, where
        // names are looked up in full.
        return name.size() >= 3 && option.compare(0, name.size(), name) == 0;
    };
    // Any value but "off" switches on. For feedback a number is the least count of rows to report,
    // while "on" stands for 6 and "off" for 0.
    const bool isOn = lower(value) != "off";
    if (is("linesize"))
        mLayout.lineSize = std::stoul(value);
    else if (is("pagesize"))
        mLayout.pageSize = std::stoul(value);
    else if (is("numwidth"))
        mLayout.numberWidth = std::stoul(value);
    else if (is("feedback"))
        mLayout.feedback = std::isdigit(value[0]) ? std::stoul(value) : isOn ? 6 : 0;
    else if (is("heading"))
        mLayout.headings = isOn;
    else if (is("wrap"))
        mLayout.wraps = isOn;
    else if (is("colsep"))
        mLayout.separator = value;
    else if (is("null"))
        mLayout.null = value;
    else if (is("define"))
        mSubstitutes = isOn;
    else if (is("sqlprompt"))
        mPrompt = value;
    else if (is("timing"))
        mTellsTime = isOn;
    else if (WITHOUT_EFFECT_HERE.count(name) == 0)
        std::cout << "SP2-0158: unknown SET option \"" << name << "\"\n";
}

// a525 is the width of a text, 99999 that of a number with its sign.
void Session::formatColumn(const std::string& arguments) {
    described::Line words(arguments);
    // In capitals, because the printing of a result compares this name exactly with the column's
    // heading.
    const std::string name = upper(words.next());
    for (const std::string& format : words.options("format"))
        mLayout.widths[name] = format[0] == 'a' ? std::stoul(format.substr(1)) : format.size() + 1;
    for (const std::string& word : words.rest())
        if (word == "noprint")
            mLayout.hidden.insert(name);
}

void Session::clear(const std::string& what) {
    // Other things to clear have no state here and are just confirmed.
    if (what == "columns") {
        mLayout.widths.clear();
        mLayout.hidden.clear();
    }
    std::cout << what << " cleared\n";
}

void Session::prompt(const std::string& text) {
    std::cout << text << '\n';
}

void Session::whenever(const std::string& arguments) {
    // Lowered because refuse compares the code with "sql.sqlcode". "sqlerror exit 3" stores "3";
    // "sqlerror continue" has no third word, so the stored code becomes empty and the session goes
    // on after errors.
    std::istringstream words(lower(arguments));
    std::string error, exit, code;
    words >> error >> exit >> code;
    if (error == "sqlerror")
        mAtError = code;
}

Database Session::connectedDatabase() const {
    // The ASM instance is started and stopped by its description only.
    require(mIsConnected && !mIsAsm, "ORA-01031: insufficient privileges");
    // Returned by value, so the caller keeps the state from before its own change.
    return mHome.database();
}

void Session::startup(const std::string& arguments) {
    const Database database = connectedDatabase();
    // The described mode says nothing about an instance of another name; that one fails below for
    // want of a parameter file.
    require(!mIsKnown || database.mode == CLOSED,
            "ORA-01081: cannot start already-running ORACLE - shut it down first");
    // Searched in the text as given, since lowering it would spoil the path. The path reaches to
    // the end of the arguments, so pfile= has to come last.
    const size_t pfile = arguments.find("pfile=");
    const std::string file = pfile == arguments.npos ? "init" + environment("ORACLE_SID") + ".ora"
                                                     : unquoted(arguments.substr(pfile + 6));
    if (!mIsKnown || (pfile != arguments.npos && !std::filesystem::exists(file))) {
        std::cout << "LRM-00109: could not open parameter file '" << file << "'\n";
        throw Refusal("ORA-01078: failure in processing system parameters");
    }

    // Without pfile= the position is npos and substr takes everything. "restrict mount
    // pfile='/tmp/a.ora'" leaves "restrict mount", which gives a restricted database in mode
    // "mounted".
    std::istringstream words(lower(arguments.substr(0, pfile)));
    std::string mode = "open";
    bool isRestricted = false;
    for (std::string word; words >> word;) {
        if (word == "restrict")
            isRestricted = true;
        else if (word == "mount" || word == "nomount")
            mode = word == "mount" ? "mounted" : "started";
        else
            throw Refusal("SP2-0714: invalid combination of STARTUP options");
    }
    // The restriction is written at every start, also as "no", so that one from an earlier start
    // does not last.
    mHome.change(std::string("restricted ") + (isRestricted ? "yes" : "no") + "\nmode " + mode);
    std::cout << "ORACLE instance started.\n"
              << (mode == "started" ? "" : "Database mounted.\n")
              << (mode == "open" ? "Database opened.\n" : "");
}

void Session::shutdown(const std::string& arguments) {
    const Database database = connectedDatabase();
    require(mIsKnown && database.mode != CLOSED, "ORA-01034: ORACLE not available");
    // Abort passes over tablespaces in backup mode and leaves them in it. Any other argument is
    // treated like a plain shutdown.
    const bool isAborted = lower(arguments) == "abort";
    for (const Tablespace& tablespace : database.tablespaces)
        require(isAborted || !tablespace.inBackup,
                "ORA-01149: cannot shutdown - file 1 has online backup set");
    mHome.change("mode closed\nsuspended no");
    std::cout << "ORACLE instance shut down.\n";
}

void Session::recover(const std::string& arguments) {
    const Database database = connectedDatabase();
    require(lower(arguments) == "database", "ORA-00905: missing keyword");
    require(database.mode == MOUNTED, "ORA-01124: cannot recover data file 1 - file is in use");
    // Success clears this mark, so a second recovery is refused.
    require(database.damaged, "ORA-00264: no recovery required");
    mHome.change("damaged no");
    std::cout << "Media recovery complete.\n";
}

void Session::listBuffer(const std::string&) {
    // The buffer holds the last SQL statement, without its semicolon; commands of SQL*Plus leave
    // it alone.
    std::cout << (mBuffer.empty() ? "SP2-0223: No lines in SQL buffer." : mBuffer) << '\n';
}

}  // namespace oracle
