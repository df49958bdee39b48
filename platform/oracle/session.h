// One run of sqlplus. It reads a script from standard input as the real one does: what it does not
// understand it refuses, and what the real one would ask back it asks. The site's glogin.sql runs
// at the start, and again behind each connection.
#pragma once

#include <iostream>
#include <map>

#include "platform/oracle/statement.h"

namespace oracle {

std::string trimmed(const std::string& text, const char* unwanted = " \t\r");

class Session {
public:
    explicit Session(bool isSilent) : mIsSilent(isSilent) {}

    // To the instance of ORACLE_SID, by the rights of the user.
    void connect(const std::string& role);
    // Reads to the end of the input or to an exit. The result is the exit code.
    int run();

private:
    using Command = void (Session::*)(const std::string& arguments);
    static const std::map<std::string, Command> COMMANDS;

    void runSiteProfile();
    void runLines();
    bool readLine(const std::string& prompt, std::string& line);
    void substitute(std::string& line);
    std::string readStatement(std::string line);
    std::string readCommand(std::string line);
    void runStatement(const std::string& sql);
    void runCommand(const std::string& line, Command command);
    // False when the description has no answer of its own for it.
    bool play(const std::string& command);
    void refuse(const Refusal& refusal);

    // The commands of SQL*Plus.
    void connectAs(const std::string& arguments);
    void set(const std::string& arguments);
    void setOption(const std::string& name, const std::string& value);
    void formatColumn(const std::string& arguments);
    void clear(const std::string& what);
    void ignore(const std::string&) {}
    void prompt(const std::string& text);
    void whenever(const std::string& arguments);
    void exit(const std::string&) { mHasEnded = true; }
    void startup(const std::string& arguments);
    void shutdown(const std::string& arguments);
    void recover(const std::string& arguments);
    void listBuffer(const std::string&);
    Database connectedDatabase() const;

    const Home mHome;
    const bool mIsSilent;
    std::istream* mInput = &std::cin;
    bool mIsConnected = false;
    // The SID is that of the described instance. An instance of another name can only be idle.
    bool mIsKnown = false;
    // The instance is not the database's, but that of ASM.
    bool mIsAsm = false;
    bool mHasEnded = false;
    bool mSubstitutes = true;
    int mExitCode = 0;
    bool mTellsTime = false;
    std::string mAtError;
    std::string mPrompt = "SQL> ";
    std::string mBuffer;
    Layout mLayout;
};

}  // namespace oracle
