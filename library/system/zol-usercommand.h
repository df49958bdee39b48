// A command that runs as a user, as a rule as the owner of a database: in the environment of his
// login, but /bin/sh reads it, whatever his own shell is.
//
//     const ZOL_CString level = ZOL_UserCommand("kv7level", owner).answer(1);
//
// What the command prints goes through a file and stays apart from what his login prints around it.
// Values inside the command are quoted by ZOL_shellWord.
#pragma once

#include "library/base/zol-cstring.h"

class ZOL_LentFile;
class ZOL_TemporaryFile;

class ZOL_UserCommand {
public:
    enum Option {
        LANG_C = 1,
        // Neither trace nor messages show the command. What it prints is traced all the same.
        SECRET = 2,
        // Waits before the start, for runs at once that must not meet; see
        // ZOL_SystemExtended::WAITING_TIME_FOR_PARALLEL_EXECUTION.
        PAUSE = 4,
        // What the command prints may hold a secret, too, and is not traced.
        SECRET_OUTPUT = 8
    };

    // No user is the real user of the process. Only root can run a command as somebody else; that
    // of an ordinary user always is his own.
    ZOL_UserCommand(const ZOL_CString& command, const ZOL_CString& user, int options = 0);

    // The exit code, or the number of the signal that ended the command.
    int run();
    // The output stays in the file, which goes to the user.
    int runInto(const ZOL_CString& outputFile);
    // Runs the command and returns its output. Raises ZOL_CmdlineException for an exit code above
    // the highest that is right.
    const ZOL_CString& answer(int highestCode = 0);

    const ZOL_CString& output() const { return mOutput; }
    // The output behind the marker's line, or all of it when there is none.
    ZOL_CString outputBehind(const ZOL_CString& marker) const;
    const ZOL_CString& loginOutput() const { return mLoginOutput; }

    void writeScript(ZOL_TemporaryFile& script, const ZOL_CString& outputFile) const;

private:
    bool has(Option option) const { return (mOptions & option) != 0; }
    ZOL_CString owner() const;
    int run(const ZOL_LentFile& file);

    const ZOL_CString mCommand;
    const ZOL_CString mUser;
    const int mOptions;
    ZOL_CString mOutput;
    ZOL_CString mLoginOutput;
};
