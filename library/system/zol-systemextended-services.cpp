// What ZOL_SystemExtended builds on its command runner, and the list of open descriptors.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <iostream>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-keptlogins.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-systemextended.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-systemextended";

// What cannot be looked at does not end the search of a PATH, just as in the shell: the directories
// of another user may stand in it.
bool isProgram(const ZOL_CString& path) {
    struct stat status;
    return stat(path.data(), &status) == 0 && !S_ISDIR(status.st_mode);
}

}  // namespace

long ZOL_SystemExtended::getDirSize(const ZOL_CString& directory) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_UserCommand du("du -skL " + ZOL_shellPath(directory), "", ZOL_UserCommand::LANG_C);
    const ZOL_CString size = ZOL_CTokenizer(du.answer())(" ").trim();
    return 1024 * ZOL_System::atoUINT64(size.data(), 10);
}

int ZOL_SystemExtended::getEnvForUserToTempFile(const ZOL_CString& variable, ZOL_CString& value,
                                                const ZOL_CString& user, bool) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_SystemExtended::getEnvForUserToTempFile()");
    if (!ZOL_isShellVariable(variable))
        throw ZOL_IllegalParameterException(variable, "variable", SOURCE, __LINE__);
    value = ZOL_KeptLogins::expand("$" + variable, user);
    return 0;
}

ZOL_CString ZOL_SystemExtended::findExecutableInPath(const ZOL_CString& program,
                                                     const ZOL_CString& user) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN,
              "ZOL_SystemExtended::findExecutableInPath(" << program << ", " << user << ")");
    if (program.isNull() || program.first('/') >= 0)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);

    ZOL_CString path;
    getEnvForUserToTempFile("PATH", path, user);
    ZOL_CTokenizer nextDirectory(path.strip(ZOL_CString::trailing, '\n'));
    for (ZOL_CString directory = nextDirectory(":"); !directory.isNull();
         directory = nextDirectory(":")) {
        const ZOL_CString resultString = ZOL_System::getFullPathName(program, directory);
        if (directory.first('/') == 0 && isProgram(resultString)) {
            ZOL_TRACE_VALUE(APPLICATION_MIN, resultString.data());
            return resultString;
        }
    }
    throw ZOL_BinaryNotFoundException(program, user);
}

void ZOL_SystemExtended::executeAndParseResults(const ZOL_CString& command,
                                                const ZOL_CString& separator,
                                                ZOL_List<ZOL_ArrayList<ZOL_CString>>& matrix,
                                                bool skipOtherLines) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_UserCommand asRoot(command, "root", ZOL_UserCommand::LANG_C);
    const int returnCode = asRoot.run();
    if (returnCode != 0)
        throw ZOL_CmdlineException(command, returnCode, asRoot.output(), SOURCE, __LINE__);
    ZOL_System::parseStringMatrix(asRoot.output(), separator, matrix, skipOtherLines);
}

void ZOL_SystemExtended::traceOpenFileDescriptorsOfSelf() {
    ZOL_OPERATION(APPLICATION_MIN);
    for (int descriptor = 0; descriptor < getdtablesize(); ++descriptor)
        if (fcntl(descriptor, F_GETFD) != -1)
            traceFileDescriptor(descriptor);
}

void ZOL_SystemExtended::traceFileDescriptor(unsigned int descriptor) {
    const int descriptorFlags = fcntl(descriptor, F_GETFD);
    const int status = fcntl(descriptor, F_GETFL);
    if (descriptorFlags == -1 || status == -1)
        return;
    const ZOL_CString link = ZOL_Descriptor::pathOf(descriptor);
    char target[256] = {};
    if (readlink(link.data(), target, sizeof target - 1) == -1) {
        std::cerr << " (" << link << "): not available";
        return;
    }
    ZOL_TRACE(APPLICATION_MIN,
              "Found open file: " << target << " with fileDescriptor: " << descriptor);
    const struct {
        bool isSet;
        const char* name;
    } flags[] = {
        {(descriptorFlags & FD_CLOEXEC) != 0, "cloexec "},
        {(status & O_APPEND) != 0, "append "},
        {(status & O_NONBLOCK) != 0, "nonblock "},
        {(status & O_ACCMODE) == O_RDWR, "read-write "},
        {(status & O_ACCMODE) == O_WRONLY, "write-only "},
        {(status & O_DSYNC) != 0, "dsync "},
        {(status & O_DSYNC) != 0, "rsync "},
        {(status & O_DSYNC) != 0, "sync "},
    };
    for (const auto& flag : flags)
        if (flag.isSet)
            ZOL_TRACE(APPLICATION_MIN, flag.name);
}
