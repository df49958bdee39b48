#include "library/system/zol-usercommand.h"

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-lentfile.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-systemextended.h"
#include "library/system/zol-temporaryfile.h"

namespace {

constexpr char SOURCE[] = "zol-usercommand";

bool isSuperuser(const ZOL_CString& user) {
    return user == "root";
}

}  // namespace

ZOL_UserCommand::ZOL_UserCommand(const ZOL_CString& command, const ZOL_CString& user, int options)
    : mCommand(command), mUser(user), mOptions(options) {}

int ZOL_UserCommand::run() {
    ZOL_TemporaryFile file;
    file.close();
    const ZOL_LentFile outputFile(file.getFileName());
    const int returnCode = run(outputFile);
    mOutput = ZOL_File(outputFile.path(), "r").readToEnd();
    if (!has(SECRET_OUTPUT))
        ZOL_TRACE_VALUE(EXTENDED, mOutput.data());
    return returnCode;
}

int ZOL_UserCommand::runInto(const ZOL_CString& outputFile) {
    return run(ZOL_LentFile(outputFile));
}

const ZOL_CString& ZOL_UserCommand::answer(int highestCode) {
    const int returnCode = run();
    ZOL_SystemExtended::checkForMaxRc(returnCode, highestCode, has(SECRET) ? "********" : mCommand,
                                      mLoginOutput, mOutput);
    return mOutput;
}

ZOL_CString ZOL_UserCommand::outputBehind(const ZOL_CString& marker) const {
    const long position = marker.isNull() ? -1 : mOutput.index(marker);
    if (position < 0)
        return mOutput;
    const ZOL_CString outputFromCmd = mOutput(position + marker.length() + 1);
    ZOL_TRACE_VALUE(APPLICATION_MIN, outputFromCmd.data());
    return outputFromCmd;
}

ZOL_CString ZOL_UserCommand::owner() const {
    return mUser.isNull() ? ZOL_System::getUserNameC(ZOL_System::getuid()) : mUser;
}

// The script is named to /bin/sh, not run itself: the directory of temporary files may allow no
// programs.
int ZOL_UserCommand::run(const ZOL_LentFile& file) {
    file.giveTo(owner());
    ZOL_TemporaryFile script;
    writeScript(script, file.name());
    if (has(PAUSE))
        ZOL_System::sleepDependentOnEnvVar(1000,
                                           ZOL_SystemExtended::WAITING_TIME_FOR_PARALLEL_EXECUTION);
    mLoginOutput = "";
    const ZOL_CString start = "/bin/sh " + ZOL_shellQuoted(script.getFileName());
    const int returnCode = ZOL_System::executeCommandLine(
        ZOL_System::getSysCmdPrefix(mUser) + ZOL_shellQuoted(start) + " 2>&1", mLoginOutput);
    if (!has(SECRET_OUTPUT))
        ZOL_DefaultTrace::addFileToTrace(file.name(), file.path());
    file.requireRoom();
    return returnCode;
}

void ZOL_UserCommand::writeScript(ZOL_TemporaryFile& script, const ZOL_CString& outputFile) const {
    const ZOL_CString name = script.getFileName();
    const ZOL_CString cmd = mCommand + " > " + ZOL_shellQuoted(outputFile) + " 2>&1 ";
    script.writeLine("#!/bin/sh");
    if (has(LANG_C))
        script.writeLine("LANG=C");
    script.writeLine(cmd);
    script.close();
    if (!has(SECRET)) {
        ZOL_TRACE_VALUE(EXTENDED, mCommand.data());
        ZOL_TRACE_VALUE(EXTENDED, cmd.data());
        ZOL_DefaultTrace::addFileToTrace(name);
    }
    ZOL_File::changeMode(0550, name);
    if (isSuperuser(owner()))
        return;
    const unsigned int uid = ZOL_System::getUserID(owner());
    ZOL_File::changeOwner(name, uid, ZOL_System::getGroupID(uid));
}
