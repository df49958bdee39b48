#include "library/base/zol-systemextended.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-file.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-shellword.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-system.h"
#include "library/base/zol-temporaryfile.h"

namespace {

constexpr char SOURCE[] = "zol-systemextended";

bool isSuperuser(const ZOL_CString& user) {
    return user == "root";
}

// The file that a command of another user writes. It is held open from before: that user may put a
// link to any file under its name, and we neither change nor read what the link leads to.
class OutputFile {
public:
    explicit OutputFile(const ZOL_CString& name)
        : mDescriptor(open(name.data(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC)),
          mName(name) {
        if (!mDescriptor.isValid())
            throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
        struct stat status;
        require(fstat(mDescriptor.get(), &status));
        if (!S_ISREG(status.st_mode) || status.st_nlink > 1)
            throw ZOL_FileIOException(name, EPERM, ZOL_FileIOException::OPEN_FAILED);
    }

    void giveTo(const ZOL_CString& user) const {
        require(fchmod(mDescriptor.get(), 0660));
        if (isSuperuser(user))
            return;
        const unsigned int uid = ZOL_System::getUserID(user);
        // This is how su would fail, but it tells the reason to standard error only. A process that
        // is not root needs no su: its commands are its own, whether its uid has a name or not.
        if (uid == -1U && ZOL_System::geteuid() == 0)
            throw ZOL_CmdlineException(
                ZOL_NlsWrapper_getMessage(9206, "HVT9206E", user.data(), "a user of this host",
                                          SOURCE, __LINE__),
                "su", 1, "", SOURCE, __LINE__);
        require(fchown(mDescriptor.get(), uid, ZOL_System::getGroupID(uid)));
    }

    const ZOL_CString& name() const { return mName; }
    ZOL_CString path() const { return mDescriptor.path(); }

private:
    static void require(int result) {
        if (result != 0)
            throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
    }

    const ZOL_Descriptor mDescriptor;
    const ZOL_CString mName;
};

int runIntoFile(const ZOL_CString& command, ZOL_CString& runOutput, const OutputFile& outputFile,
                const ZOL_CString& user, bool langC, bool traceScript, bool pause) {
    runOutput = "";
    const ZOL_CString owner = user.isNull() ? ZOL_System::getUserNameC(ZOL_System::getuid()) : user;
    outputFile.giveTo(owner);
    const ZOL_CString script =
        ZOL_SystemExtended::createTempScript(command, owner, outputFile.name(), langC, traceScript);
    int returnCode;
    try {
        if (pause)
            ZOL_System::sleepDependentOnEnvVar(
                1000, ZOL_SystemExtended::WAITING_TIME_FOR_PARALLEL_EXECUTION);
        returnCode = ZOL_System::executeSysCommand(ZOL_shellQuoted(script) + " 2>&1", runOutput,
                                                   user, false);
    } catch (...) {
        unlink(script.data());
        throw;
    }
    ZOL_File::removeFile(script);
    ZOL_DefaultTrace::addFileToTrace(outputFile.name(), outputFile.path());
    return returnCode;
}

ZOL_CString behindMarker(const ZOL_CString& text, const ZOL_CString& marker) {
    const long position = marker.isNull() ? -1 : text.index(marker);
    if (position < 0)
        return text;
    const ZOL_CString outputFromCmd = text(position + marker.length() + 1);
    ZOL_TRACE_VALUE(APPLICATION_MIN, outputFromCmd.data());
    return outputFromCmd;
}

}  // namespace

ZOL_CString ZOL_SystemExtended::createTempScript(const ZOL_CString& command,
                                                 const ZOL_CString& user,
                                                 const ZOL_CString& outputFile, bool langC,
                                                 bool traceScript) {
    ZOL_OPERATION(EXTENDED);
    ZOL_TemporaryFile script;
    const ZOL_CString name = script.getFileName();
    const ZOL_CString cmd = command + " > " + ZOL_shellQuoted(outputFile) + " 2>&1 ";
    if (traceScript) {
        ZOL_TRACE_VALUE(EXTENDED, command.data());
        ZOL_TRACE_VALUE(EXTENDED, cmd.data());
    }
    script.writeLine("#!/bin/sh");
    if (langC)
        script.writeLine("LANG=C");
    script.writeLine(cmd);
    script.close();
    if (traceScript)
        ZOL_DefaultTrace::addFileToTrace(name);
    ZOL_File::changeMode(0550, name);
    if (!isSuperuser(user)) {
        const unsigned int uid = ZOL_System::getUserID(user);
        ZOL_File::changeOwner(name, uid, ZOL_System::getGroupID(uid));
    }
    script.keep();
    return name;
}

int ZOL_SystemExtended::executeSysCommandFromAndToTempFileReturningFile(
    const ZOL_CString& command, ZOL_CString& runOutput, const ZOL_CString& outputFile,
    const ZOL_CString& user, bool langC, bool traceScript, bool pause) {
    ZOL_OPERATION(APPLICATION_MIN);
    return runIntoFile(command, runOutput, OutputFile(outputFile), user, langC, traceScript, pause);
}

int ZOL_SystemExtended::executeSysCommandFromAndToTempFile(const ZOL_CString& command,
                                                           ZOL_CString& runOutput,
                                                           ZOL_CString& outputFromCmd,
                                                           const ZOL_CString& user, bool langC,
                                                           bool traceScript, bool pause,
                                                           const ZOL_CString& startMarker) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TemporaryFile file;
    file.close();
    const OutputFile outputFile(file.getFileName());
    const int returnCode =
        runIntoFile(command, runOutput, outputFile, user, langC, traceScript, pause);
    outputFromCmd = behindMarker(ZOL_File(outputFile.path(), "r").readToEnd(), startMarker);
    ZOL_TRACE_VALUE(EXTENDED, outputFromCmd.data());
    return returnCode;
}

void ZOL_SystemExtended::checkForMaxRc(int returnCode, int highest, const ZOL_CString& command,
                                       const ZOL_CString& runOutput, const ZOL_CString& output) {
    ZOL_OPERATION(EXTENDED);
    if (returnCode < 0 || returnCode > highest)
        throw ZOL_CmdlineException(
            ZOL_NlsWrapper_getMessage(6572, "ERROR_FROM_SHELL_COMMAND", returnCode, command.data(),
                                      output.data(), runOutput.data()),
            command, returnCode, runOutput + "\n" + output, SOURCE, __LINE__);
}
