// One shell command on a pipe: its owner reads what the command prints, or writes what it reads.
// The command line goes to /bin/sh as it is; its values are quoted by ZOL_shellWord. There is no
// time-out, and the destructor waits for the command too.
//
//     while (process.isRunning())
//         output += process.getLine();
//
// The call that meets the end of the output returns what stands behind the last line feed, maybe
// nothing, and waits for the command to end. Processes that the command leaves in the background
// are not waited for, even when they hold its output open.
#pragma once

#include <sys/types.h>

#include <string>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-descriptor.h"

class ZOL_Process {
public:
    enum Mode : int { PROCESS_READ = 0, PROCESS_WRITE = 1 };

    // A system call on the pipe failed.
    class Exception;

    // Starts the command; reportStart announces it in the log.
    ZOL_Process(const ZOL_CString& command, Mode mode, bool reportStart = false,
                bool traceCmd = true);
    virtual ~ZOL_Process();
    ZOL_Process(const ZOL_Process&) = delete;
    ZOL_Process& operator=(const ZOL_Process&) = delete;

    // The next line with its line feed, however long.
    ZOL_CString getLine();
    // Adds the line feed.
    void putLine(const ZOL_CString& line);
    bool isRunning() const { return mHandle.isValid(); }

    // Reading, after the end of the output: the exit code, or the number of the signal that ended
    // the command. Writing: closes the pipe and gives the wait status as it is.
    int getRc();

private:
    void start();
    void requireOpen(Mode mode) const;
    // False at the end of the output.
    bool readMore();
    void close();
    [[noreturn]] void fail(int errorNumber, int line) const;

    ZOL_CString mCommand;
    Mode mMode;
    ZOL_Descriptor mHandle;
    // Read from the pipe, but not by our owner yet.
    std::string mText;
    pid_t mPid = -1;
    bool mHasEnded = false;
    int mRc = -1;
};

class ZOL_Process::Exception : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(Exception)
    Exception(const ZOL_CString& command, const ZOL_ErrnoException& cause);
};
