#include "library/system/zol-systemextended.h"

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-temporaryfile.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-systemextended";

int optionsOf(bool langC, bool traceScript, bool pause) {
    return (langC ? ZOL_UserCommand::LANG_C : 0) | (traceScript ? 0 : ZOL_UserCommand::SECRET) |
           (pause ? ZOL_UserCommand::PAUSE : 0);
}

}  // namespace

ZOL_CString ZOL_SystemExtended::createTempScript(const ZOL_CString& command,
                                                 const ZOL_CString& user,
                                                 const ZOL_CString& outputFile, bool langC,
                                                 bool traceScript) {
    ZOL_OPERATION(EXTENDED);
    ZOL_TemporaryFile script;
    const ZOL_CString name = script.getFileName();
    script.writeLine("#!/bin/sh");
    if (langC)
        script.writeLine("LANG=C");
    script.writeLine(command + " > " + ZOL_shellQuoted(outputFile) + " 2>&1 ");
    script.close();
    if (traceScript)
        ZOL_DefaultTrace::addFileToTrace(name);
    ZOL_File::changeMode(0500, name);
    if (ZOL_System::geteuid() == 0)
        ZOL_File::changeOwner(
            name, user.isNull() ? ZOL_System::getuid() : ZOL_System::getUserID(user), -1);
    script.keep();
    return name;
}

int ZOL_SystemExtended::executeSysCommandFromAndToTempFileReturningFile(
    const ZOL_CString& command, ZOL_CString& runOutput, const ZOL_CString& outputFile,
    const ZOL_CString& user, bool langC, bool traceScript, bool pause) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_UserCommand userCommand(command, user, optionsOf(langC, traceScript, pause));
    const int returnCode = userCommand.runInto(outputFile);
    runOutput = userCommand.loginOutput();
    return returnCode;
}

int ZOL_SystemExtended::executeSysCommandFromAndToTempFile(const ZOL_CString& command,
                                                           ZOL_CString& runOutput,
                                                           ZOL_CString& output,
                                                           const ZOL_CString& user, bool langC,
                                                           bool traceScript, bool pause,
                                                           const ZOL_CString& startMarker) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_UserCommand userCommand(command, user, optionsOf(langC, traceScript, pause));
    const int returnCode = userCommand.run();
    runOutput = userCommand.loginOutput();
    output = userCommand.outputBehind(startMarker);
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
