// A command that runs as a user, as a rule as the owner of a database: in the environment of his
// login, but /bin/sh reads it, whatever his own shell is.
//
//     const ZOL_CString level = ZOL_UserCommand("kv7level", owner).answer(1);
//
// Values inside the command are quoted by ZOL_shellWord. The command and what it prints go through
// a file without a name, which nobody but the user's own processes can reach, and which keeps both
// apart from what his login prints around them.
//
// Several commands run at once when all are started before one is waited for:
//
//     std::list<ZOL_UserCommand> commands;
//     for (const ZOL_CString& host : hosts)
//         commands.emplace_back(questionFor(host), owner).start();
//     for (ZOL_UserCommand& command : commands)
//         read(command.answer());
//
// A command with OPEN_INPUT can clean up behind us, however we end:
//
//     ZOL_UserCommand lock("touch lock; cat; rm lock", owner, ZOL_UserCommand::OPEN_INPUT);
//     lock.start();
//
// Threads may run commands side by side, each its own. There is no time-out, and the destructor
// waits for a command that has been started as well.
#pragma once

#include <sys/types.h>

#include <optional>

#include "library/base/zol-cstring.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-removedonsignal.h"

class ZOL_FileIOException;

class ZOL_UserCommand {
public:
    enum Option {
        // The command speaks English, whatever the user's login says.
        LANG_C = 1,
        // Neither trace nor messages show the command and its input. What it prints is traced all
        // the same.
        SECRET = 2,
        // Waits before the start, for runs at once that must not meet; see
        // ZOL_SystemExtended::WAITING_TIME_FOR_PARALLEL_EXECUTION.
        PAUSE = 4,
        // What the command prints may hold a secret, too, and is not traced.
        SECRET_OUTPUT = 8,
        // The command finds its input empty, but sees the end of it only when run waits, or when
        // this process has ended. It goes on when the terminal interrupts or leaves this process.
        // What it prints stays in memory, and a full disk does not stop it.
        OPEN_INPUT = 16
    };

    // No user is the real user of the process. Only root can run a command as somebody else; that
    // of an ordinary user always is his own.
    ZOL_UserCommand(const ZOL_CString& command, const ZOL_CString& user, int options = 0);
    // For a caller with a way of his own to become the user: a prefix that hands one command text
    // to a shell, as "/bin/su - grid -c ". The double quote that opens the text may stand at its
    // end.
    static ZOL_UserCommand behind(const ZOL_CString& prefix, const ZOL_CString& command,
                                  int options = 0);
    ~ZOL_UserCommand();
    ZOL_UserCommand(const ZOL_UserCommand&) = delete;
    ZOL_UserCommand& operator=(const ZOL_UserCommand&) = delete;

    // The whole input of the command; there is none without it.
    void setInput(const ZOL_CString& text) { mInput = text; }

    // Does not wait for the end. With OPEN_INPUT, a login that prints much to its errors goes on
    // only while the caller waits in run, or keeps asking one of these two.
    void start();
    bool isRunning() const;
    // Raises as run does.
    ZOL_CString outputSoFar() const;
    // For a command with OPEN_INPUT. Both end its input; after leave, the destructor no longer
    // waits for the command.
    void letGo();
    void leave();

    // Waits for the end, and starts the command before, unless that has been done. The exit code,
    // or the number of the signal that ended the command. Raises when the output was cut by a full
    // disk, or is larger than anybody needs, and when the user's login has not run the command.
    int run();
    // The output stays in this file, which must exist.
    int runInto(const ZOL_CString& outputFile);
    // As run, and returns the output. Raises ZOL_CmdlineException for an exit code above the
    // highest that is right.
    const ZOL_CString& answer(int highestCode = 0);

    const ZOL_CString& output() const { return mOutput; }
    // The output behind the marker's line, or all of it when there is none.
    ZOL_CString outputBehind(const ZOL_CString& marker) const;
    const ZOL_CString& loginOutput() const { return mLoginOutput; }

private:
    // The user's name is empty when only the prefix knows him.
    ZOL_UserCommand(const ZOL_CString& prefix, const ZOL_CString& user, unsigned int userId,
                    const ZOL_CString& command, int options);

    bool has(Option option) const { return (mOptions & option) != 0; }
    ZOL_CString commandToTell() const;
    ZOL_CString script() const;
    void writeFile();
    ZOL_FileIOException diskFull(int error) const;
    void lendFile() const;
    void startShell();
    void closeInput();
    void forgetInput();
    void requireBeginning() const;
    int waitForEnd();
    void requireRoom() const;
    ZOL_CString textOf(const ZOL_Descriptor& file, long begin) const;

    const ZOL_CString mPrefix;
    const ZOL_CString mUser;
    const unsigned int mUserId;
    const ZOL_CString mCommand;
    const int mOptions;
    ZOL_CString mInput;

    pid_t mShell = -1;
    // None for a command with OPEN_INPUT, which knows itself what to do without this process.
    std::optional<ZOL_EndedOnSignal> mEnd;
    // The script, and behind it what the command prints.
    ZOL_Descriptor mFile;
    long mScriptSize = 0;
    ZOL_Descriptor mLoginFile;
    // Of an open input.
    ZOL_Descriptor mInputEnd;
    ZOL_CString mOutput;
    ZOL_CString mLoginOutput;
};
