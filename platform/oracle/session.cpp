// Reads the script: which lines are a command or a statement, and what becomes of a failure.
#include "platform/oracle/session.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <fstream>
#include <utility>

namespace oracle {

std::string trimmed(const std::string& text, const char* unwanted) {
    const size_t begin = text.find_first_not_of(unwanted);
    // A text of nothing but unwanted characters has no begin and gives an empty string.
    return begin == text.npos ? ""
                              : text.substr(begin, text.find_last_not_of(unwanted) - begin + 1);
}

int Session::run() {
    // An exit in the profile sets mHasEnded, and then no line of the script is read.
    runSiteProfile();
    runLines();
    if (!mIsSilent)
        std::cout << "Disconnected from Oracle Database\n";
    return mExitCode;
}

void Session::runSiteProfile() {
    std::ifstream profile(mHome.path() + "/sqlplus/admin/glogin.sql");
    // Reading is turned to the profile and must be turned back before the local stream is gone. A
    // missing profile fails at its first line and so has no effect.
    std::istream* const input = std::exchange(mInput, &profile);
    runLines();
    mInput = input;
}

void Session::runLines() {
    std::string line;
    while (!mHasEnded && readLine(mPrompt, line)) {
        if (line.empty())
            continue;
        // The search starts at the second character, so that a lone ";" is a word of its own and
        // finds its command.
        const std::string first = lower(line.substr(0, line.find_first_of(" \t;", 1)));
        const auto command = COMMANDS.find(first);
        if (command != COMMANDS.end())
            runCommand(readCommand(line), command->second);
        else if (const std::string sql = readStatement(line); !sql.empty())
            runStatement(sql);
    }
}

bool Session::readLine(const std::string& prompt, std::string& line) {
    if (!mIsSilent && mInput == &std::cin)
        std::cout << prompt;
    std::cout.flush();
    if (!std::getline(*mInput, line))
        return false;
    // Before trimming, so blanks at the end of an entered value go as well when it closes the
    // line.
    substitute(line);
    line = trimmed(line);
    return true;
}

// Asks for the value of every &name, also within quotes, and so takes the next line for it.
void Session::substitute(std::string& line) {
    size_t at = 0;
    while (mSubstitutes && (at = line.find('&', at)) != line.npos) {
        size_t end = at + 1;
        while (end < line.size() && std::isalnum(static_cast<unsigned char>(line[end])))
            ++end;
        std::cout << "Enter value for " << line.substr(at + 1, end - at - 1) << ": ";
        std::string value;
        // Taken from standard input even while the profile is being read.
        std::getline(std::cin, value);
        line.replace(at, end - at, value);
        // Goes on behind the value, so that an & within it is not asked for in turn.
        at += value.size();
    }
}

// It ends with a semicolon at the end of a line; an empty line takes it back.
std::string Session::readStatement(std::string line) {
    std::string sql = line;
    // The line is never empty here: runLines skips empty ones, and below an empty one returns. A
    // statement that ends on its first line reads nothing more.
    for (int number = 2; sql.back() != ';'; ++number) {
        if (!readLine((number < 10 ? "  " : " ") + std::to_string(number) + "  ", line) ||
            line.empty())
            return "";
        sql += '\n' + line;
    }
    return trimmed(sql, " \t\n;");
}

// A hyphen at the end goes on with the next line.
std::string Session::readCommand(std::string line) {
    // The next line is read before the hyphen is removed, so at the end of the input the hyphen
    // stays. The joined line is tested again and may go on further.
    for (std::string next; line.back() == '-' && readLine("> ", next);) {
        line.pop_back();
        line += next;
    }
    return line;
}

void Session::runStatement(const std::string& sql) {
    // Stored before anything can fail, so ";" also shows a statement that was refused.
    mBuffer = sql;
    if (mInput == &std::cin)
        mHome.record("  " + sql);
    // Answers given by the description need no connection and therefore come first.
    if (play(sql))
        return;
    if (!mIsConnected) {
        std::cout << "SP2-0640: Not connected\n";
        return;
    }
    try {
        if (!mIsKnown)
            throw Refusal("ORA-01034: ORACLE not available");
        Database database = mHome.database();
        // ASM has no modes of its own in the description, just running or not.
        const Mode asmMode = database.storage.running ? OPEN : CLOSED;
        print(mIsAsm ? execute(mHome, database, asmMode, ASM_STATEMENTS, sql)
                     : execute(mHome, database, database.mode, DATABASE_STATEMENTS, sql),
              mLayout);
        if (mTellsTime)
            std::cout << "\nElapsed: 00:00:00.01\n";
    } catch (const Refusal& refusal) {
        std::cout << sql << "\n*\nERROR at line 1:\n";
        refuse(refusal);
    }
}

void Session::runCommand(const std::string& line, Command command) {
    if (play(line))
        return;
    // Cuts at the same place as runLines did to find the command. Without a separator the search
    // gives npos, which substr would not accept as a start.
    const size_t end = std::min(line.find_first_of(" \t;", 1), line.size());
    try {
        (this->*command)(trimmed(line.substr(end), " \t;"));
    } catch (const Refusal& refusal) {
        refuse(refusal);
    }
}

bool Session::play(const std::string& command) {
    const Database& database = mHome.database();
    const described::Played* const played = database.playedTools.find(command);
    if (!played || mInput != &std::cin)
        return false;
    // A played answer with an exit code other than 0 ends the session with that code.
    mExitCode = played->play(mHome);
    mHasEnded = mExitCode != 0;
    return true;
}

void Session::refuse(const Refusal& refusal) {
    std::cout << refusal.what() << "\n\n";
    if (mAtError.empty())
        return;
    // An exit code has room for 0 to 255, so error 1034 ends as 1034 - 4 * 256 = 10. Without a
    // "whenever" code the session has already returned above and goes on.
    mExitCode = mAtError == "sql.sqlcode" ? refusal.code() % 256 : std::atoi(mAtError.c_str());
    mHasEnded = true;
}

}  // namespace oracle
