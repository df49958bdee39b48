#include "library/base/zol-usercommand.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-file.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-shellword.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/base/zol-system.h"
#include "library/base/zol-systemextended.h"
#include "library/base/zol-temporaryfile.h"
#include "library/base/zol-trustedfile.h"
#include "library/base/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-usercommand";

bool isSuperuser(const ZOL_CString& user) {
    return user == "root";
}

}  // namespace

// The file that a command of another user writes. It is held open from before: that user may put a
// link to any file under its name, and we neither change nor read what the link leads to.
class ZOL_UserCommand::OutputFile {
public:
    explicit OutputFile(const ZOL_CString& name) : mDescriptor(ZOL_openInput(name)), mName(name) {
        constexpr int RULE = ZOL_TrustRule::ANY_OWNER | ZOL_TrustRule::OTHERS_MAY_WRITE;
        if (!ZOL_isTrusted(mDescriptor, {{}, RULE}))
            throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
    }

    void giveTo(const ZOL_CString& user) const {
        require(fchmod(mDescriptor.get(), 0660));
        if (isSuperuser(user))
            return;
        const unsigned int uid = ZOL_System::getUserID(user);
        // This is how su would fail, but in its own words. A process that is not root needs no su:
        // its commands are its own, whether its uid has a name or not.
        if (uid == -1U && ZOL_System::geteuid() == 0)
            throw ZOL_CmdlineException(ZOL_NlsWrapper_getMessage(6576, "UNKNOWN_USER", user.data()),
                                       "su", 1, "", SOURCE, __LINE__);
        if (fchown(mDescriptor.get(), uid, ZOL_System::getGroupID(uid)) != 0)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6910, "HVT6910E", static_cast<int>(uid),
                                                          errno, zol_errno_text(errno).data()));
    }

    // Many tools do not notice that the disk is full, and their output is cut without a word: where
    // the file would need its next block, which its owner does not get.
    void requireRoom() const {
        struct stat status;
        require(fstat(mDescriptor.get(), &status));
        const ZOL_UidGuard asOwner = ZOL_UidGuard::effective(status.st_uid);
        const ZOL_Descriptor file(open(path().data(), O_WRONLY | O_CLOEXEC));
        if (fallocate(file.get(), FALLOC_FL_KEEP_SIZE, status.st_size, 1) != 0 &&
            (errno == ENOSPC || errno == EDQUOT))
            throw ZOL_FileIOException(mName, errno, ZOL_FileIOException::WRITE_FAILED);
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

ZOL_UserCommand::ZOL_UserCommand(const ZOL_CString& command, const ZOL_CString& user, int options)
    : mCommand(command), mUser(user), mOptions(options) {}

int ZOL_UserCommand::run() {
    ZOL_TemporaryFile file;
    file.close();
    const OutputFile outputFile(file.getFileName());
    const int returnCode = run(outputFile);
    mOutput = ZOL_File(outputFile.path(), "r").readToEnd();
    ZOL_TRACE_VALUE(EXTENDED, mOutput.data());
    return returnCode;
}

int ZOL_UserCommand::runInto(const ZOL_CString& outputFile) {
    return run(OutputFile(outputFile));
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
int ZOL_UserCommand::run(const OutputFile& file) {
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
