#include <sys/wait.h>

#include <cstdlib>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-file.h"
#include "library/system/zol-process.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-system-commands";
constexpr char SUPERUSER[] = "root";
constexpr char OWN_SHELL[] = "/bin/sh -c ";

// The exit code, or the whole wait status of a command that did not exit by itself.
int exitCodeOf(int waitStatus) {
    return WIFEXITED(waitStatus) ? WEXITSTATUS(waitStatus) : waitStatus;
}

void traceUids() {
    ZOL_TRACE_VALUE(APPLICATION_MIN, ZOL_System::getuid());
    ZOL_TRACE_VALUE(APPLICATION_MIN, ZOL_System::geteuid());
}

ZOL_CString commandLine(const ZOL_CString& command, const ZOL_CString& user, bool langC) {
    const ZOL_CString prefix = ZOL_System::getSysCmdPrefix(user);
    const ZOL_CString word = ZOL_shellQuoted(langC ? "LANG=C " + command : command);
    return prefix + (prefix == OWN_SHELL ? word : ZOL_shellQuoted(ZOL_CString(OWN_SHELL) + word));
}

void requireSuccess(int returnCode, const ZOL_CString& command, const ZOL_CString& output) {
    if (returnCode == 0)
        return;
    ZOL_TRACE(APPLICATION_MIN, "'" << output << "'");
    ZOL_TRACE(APPLICATION_MIN, "rc= " << returnCode);
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL",
                                                  command.data(), output.data()));
}

}  // namespace

int ZOL_System::system(const ZOL_CString& command) {
    FILE* input = popen(command.data(), "we");
    return input ? exitCodeOf(pclose(input)) : -1;
}

int ZOL_System::system_unsafe(const ZOL_CString& command) {
    return exitCodeOf(std::system(command.data()));
}

ZOL_CString ZOL_System::getSysCmdPrefix(const ZOL_CString& user) {
    const unsigned int uid = getuid();
    const bool needsSu = uid != geteuid() || (uid == 0 && !user.isNull());
    if (!needsSu)
        return OWN_SHELL;
    const ZOL_CString name = user.isNull() ? getUserNameC(uid) : user;
    // su takes such a name for an option and runs the command as root.
    if (name.first('-') == 0)
        throw ZOL_IllegalParameterException(name, "user", SOURCE, __LINE__);
    return "/bin/su - " + ZOL_shellQuoted(name) + " -c ";
}

int ZOL_System::executeSysCommand(const ZOL_CString& command, ZOL_CString& output,
                                  const ZOL_CString& user, bool langC) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_System::executeSysCommand()");
    return executeCommandLine(commandLine(command, user, langC), output);
}

int ZOL_System::executeCommandLine(const ZOL_CString& line, ZOL_CString& output) {
    ZOL_TRACE(APPLICATION_MIN, "Command is: " << line);
    traceUids();
    int procRc;
    {
        const ZOL_UidGuard guard = ZOL_UidGuard::rootIfPossible();
        ZOL_Process process(line, ZOL_Process::PROCESS_READ);
        while (process.isRunning())
            output += process.getLine();
        procRc = process.getRc();
        ZOL_TRACE_VALUE(APPLICATION_MIN, procRc);
    }
    traceUids();
    ZOL_TRACE(APPLICATION_MIN, "Command result is: " << output);
    return procRc;
}

void ZOL_System::executeSysCommandEvaluateRc(const ZOL_CString& command, ZOL_CString& output,
                                             const ZOL_CString& user, bool langC) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    requireSuccess(executeSysCommand(command, output, user, langC), command, output);
}

int ZOL_System::getEnvForUser(const ZOL_CString& variable, ZOL_CString& output,
                              const ZOL_CString& user, bool langC) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_System::getEnvForUser()");
    if (!ZOL_isShellVariable(variable))
        throw ZOL_IllegalParameterException(variable, "variable", SOURCE, __LINE__);
    const ZOL_CString echo = "echo \"" + variable + "=$" + variable + "\"";
    return executeCommandLine(commandLine(echo, user, langC) + " | grep " +
                                  ZOL_shellQuoted(variable) + " | awk -F= '{print $2}'",
                              output);
}

void ZOL_System::executeAndParseResults(const ZOL_CString& command, const ZOL_CString& separator,
                                        ZOL_List<ZOL_ArrayList<ZOL_CString>>& matrix,
                                        bool skipOtherLines) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString output;
    const int returnCode = executeSysCommand(command, output, SUPERUSER, true);
    if (returnCode != 0)
        throw ZOL_CmdlineException(command, returnCode, output, SOURCE, __LINE__);
    parseStringMatrix(output, separator, matrix, skipOtherLines);
}

int ZOL_System::flushFileSystems() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString output;
    return executeSysCommand("/bin/sync;/bin/sync;/bin/sync", output, SUPERUSER, true);
}

void ZOL_System::unmount(const ZOL_CString& target) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString output;
    executeSysCommandEvaluateRc("/bin/umount " + ZOL_shellPath(target), output, SUPERUSER, true);
}

void ZOL_System::mountNfs(const ZOL_CString& source, const ZOL_CString& mountPoint,
                          const ZOL_CString& mountOptions) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mountOptions.data());
    makeDirHier(mountPoint, false, true, 0, getuid(), getgid());

    ZOL_CString command = "/bin/mount ";
    if (!mountOptions.isNull())
        command += "-o " + ZOL_shellQuoted(mountOptions) + " ";
    command += ZOL_shellPath(source) + " " + ZOL_shellPath(mountPoint);
    ZOL_CString output;
    executeSysCommandEvaluateRc(command, output, SUPERUSER, true);
    ZOL_File::changeOwner(mountPoint, getuid(), getgid());
}

ZOL_List<ZOL_CString> ZOL_System::getGroupsForUser(const ZOL_CString& userName) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, userName.data());
    ZOL_CString output;
    requireSuccess(executeSysCommand("groups", output, userName, false), "groups", output);

    ZOL_List<ZOL_CString> groups;
    ZOL_CTokenizer nextGroup(output);
    for (ZOL_CString group = nextGroup(" "); !group.isNull(); group = nextGroup(" ")) {
        group = group.trim();
        ZOL_TRACE(APPLICATION_MIN, "Found group: '" << group << "'");
        groups.append(group);
    }
    return groups;
}
