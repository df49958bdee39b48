// The commands of SQL*Plus itself.
#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "platform/oracle/session.h"

namespace oracle {

namespace {

void require(bool condition, const std::string& error) {
    if (!condition)
        throw Refusal(error);
}

std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// Without its quotes, if it has any.
std::string unquoted(const std::string& text) {
    if (text.empty() || text[0] != '\'')
        return text;
    std::string value;
    for (size_t at = 1; at + 1 < text.size(); ++at) {
        at += text[at] == '\'';
        value += text[at];
    }
    return value;
}

}  // namespace

const std::map<std::string, Session::Command> Session::COMMANDS = {
    {"conn", &Session::connectAs},  {"connect", &Session::connectAs},
    {"set", &Session::set},         {"column", &Session::formatColumn},
    {"prompt", &Session::prompt},   {"whenever", &Session::whenever},
    {"exit", &Session::exit},       {"quit", &Session::exit},
    {"startup", &Session::startup}, {"shutdown", &Session::shutdown},
    {"recover", &Session::recover}, {";", &Session::listBuffer},
};

void Session::connectAs(const std::string& arguments) {
    require(lower(arguments.substr(0, 5)) == "/ as ",
            "ORA-01017: invalid username/password; logon denied");
    connect(arguments.substr(5));
    std::ifstream siteProfile(mHome.path() + "/sqlplus/admin/glogin.sql");
    for (std::string line; std::getline(siteProfile, line);)
        set(trimmed(line, " ;").substr(4));
}

void Session::connect(const std::string& role) {
    mIsConnected = false;
    const Database& database = mHome.database();
    const std::string sid = environment("ORACLE_SID");
    mIsAsm = !sid.empty() && sid == database.storage.sid;
    mIsKnown = mIsAsm || sid == database.sid;
    require(
        (lower(role) == "sysdba" || (mIsAsm && lower(role) == "sysasm")) && mHome.belongsToUser(),
        "ORA-01031: insufficient privileges");
    mIsConnected = true;
    const bool isRunning = mIsAsm ? database.storage.running : mIsKnown && database.mode != CLOSED;
    if (!mIsSilent)
        std::cout << (isRunning ? "Connected.\n" : "Connected to an idle instance.\n");
}

void Session::set(const std::string& arguments) {
    std::istringstream words(arguments);
    std::string name, value;
    words >> name >> value;
    name = lower(name);
    if (name == "linesize")
        mLayout.lineSize = std::stoul(value);
    else if (name == "pagesize")
        mLayout.pageSize = std::stoul(value);
    else if (name == "numw")
        mLayout.numberWidth = std::stoul(value);
    else if (name == "feedback")
        mLayout.feedback = lower(value) != "off";
    else if (name == "define")
        mSubstitutes = lower(value) != "off";
    else if (name == "sqlp")
        mPrompt = trimmed(arguments.substr(name.size()), " \"") + ' ';
    else if (name == "timing")
        mTellsTime = lower(value) != "off";
    else if (name != "sqlcase" && name != "flush")
        std::cout << "SP2-0158: unknown SET option \"" << name << "\"\n";
}

// a525 is the width of a text, 99999 that of a number with its sign.
void Session::formatColumn(const std::string& arguments) {
    std::istringstream words(arguments);
    std::string name, word, format;
    words >> name >> word >> format;
    if (word == "noprint")
        mLayout.hidden.insert(name);
    else
        mLayout.widths[name] = format[0] == 'a' ? std::stoul(format.substr(1)) : format.size() + 1;
}

void Session::prompt(const std::string& text) {
    std::cout << text << '\n';
}

void Session::whenever(const std::string& arguments) {
    std::istringstream words(lower(arguments));
    std::string error, exit, code;
    words >> error >> exit >> code;
    if (error == "sqlerror")
        mAtError = code;
}

Database Session::connectedDatabase() const {
    // The ASM instance is started and stopped by its description only.
    require(mIsConnected && !mIsAsm, "ORA-01031: insufficient privileges");
    return mHome.database();
}

void Session::startup(const std::string& arguments) {
    const Database database = connectedDatabase();
    require(!mIsKnown || database.mode == CLOSED,
            "ORA-01081: cannot start already-running ORACLE - shut it down first");
    const size_t pfile = arguments.find("pfile=");
    const std::string file = pfile == arguments.npos ? "init" + environment("ORACLE_SID") + ".ora"
                                                     : unquoted(arguments.substr(pfile + 6));
    if (!mIsKnown || (pfile != arguments.npos && !std::filesystem::exists(file))) {
        std::cout << "LRM-00109: could not open parameter file '" << file << "'\n";
        throw Refusal("ORA-01078: failure in processing system parameters");
    }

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
    mHome.change(std::string("restricted ") + (isRestricted ? "yes" : "no") + "\nmode " + mode);
    std::cout << "ORACLE instance started.\n"
              << (mode == "started" ? "" : "Database mounted.\n")
              << (mode == "open" ? "Database opened.\n" : "");
}

void Session::shutdown(const std::string& arguments) {
    const Database database = connectedDatabase();
    require(mIsKnown && database.mode != CLOSED, "ORA-01034: ORACLE not available");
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
    require(database.damaged, "ORA-00264: no recovery required");
    mHome.change("damaged no");
    std::cout << "Media recovery complete.\n";
}

void Session::listBuffer(const std::string&) {
    std::cout << (mBuffer.empty() ? "SP2-0223: No lines in SQL buffer." : mBuffer) << '\n';
}

}  // namespace oracle
