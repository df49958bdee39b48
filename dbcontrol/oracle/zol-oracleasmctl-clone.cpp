// New names for the disk groups and disks of a clone.
#include <unistd.h>

#include <cerrno>

#include "dbcontrol/oracle/zol-oracleasmctl.h"
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-trustedfile.h"

namespace {

constexpr char SOURCE[] = "zol-oracleasmctl";

// What the shell answers for a command that it does not find.
constexpr int NO_SUCH_COMMAND = 127;

// The file's name is known to everybody, and so is its directory open to everybody: whoever puts a
// file there decides which disks get new names.
void requireOwnFile(const ZOL_CString& name) {
    const ZOL_Descriptor file = ZOL_openInput(name);
    if (!file.isValid() && errno == ENOENT)
        throw ZOL_IllegalStateException(
            ZOL_WString("Configuration file " + name + " does not exist.", ZOL_WString::ascii),
            SOURCE, __LINE__);
    if (!ZOL_isTrusted(file, {{ZOL_System::geteuid()}}))
        throw ZOL_FileIOException(name, errno, ZOL_FileIOException::OPEN_FAILED);
}

}  // namespace

void ZOL_OracleAsmCtl::generateRenamedgConfigFile(const Names& diskPaths,
                                                  const ZOL_CString& diskGroup,
                                                  const ZOL_CString& suffix) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (diskPaths.isEmpty())
        return;
    const ZOL_CString name = ZOL_OracleUtilFunctions::generateRenameDGConfigFileName(diskGroup);
    const ZOL_CString names =
        " " + diskGroup + " " +
        ZOL_OracleUtilFunctions::generateClonedDiskGroupName(diskGroup, suffix);
    ZOL_CString text;
    for (NameListIterator path(diskPaths); path();)
        text += (text.isNull() ? "" : "\n") + path.peek() + names;

    ::unlink(name.data());
    ZOL_File file;
    file.open(name, "w", true);
    file.write(text);
    file.close();
    // The owner of the ASM instance reads it.
    ZOL_File::changeMode(0644, name);
    ZOL_DefaultTrace::addFileToTrace(name);
}

ZOL_CString ZOL_OracleAsmCtl::renameDiskGroup(const ZOL_CString& diskGroup,
                                              const ZOL_CString& suffix) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (isDiskGroupMounted(diskGroup)) {
        ZOL_TRACE(APPLICATION_MIN, "diskgroup: " << diskGroup
                                                 << " is still mounted. Can not rename mounted "
                                                    "diskgroup!");
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(6293, "ASM_DISKGROUP_IS_MOUNTED", diskGroup.data()));
    }
    const ZOL_CString newName =
        ZOL_OracleUtilFunctions::generateClonedDiskGroupName(diskGroup, suffix);
    const ZOL_CString config = ZOL_OracleUtilFunctions::generateRenameDGConfigFileName(diskGroup);
    requireOwnFile(config);
    answerTo("renamedg phase=TWO dgname=" + ZOL_shellWord(diskGroup) + " newdgname=" +
             ZOL_shellWord(newName) + " config=" + ZOL_shellQuoted(config) + " verbose=FALSE");
    return newName;
}

void ZOL_OracleAsmCtl::relabelDisks(const Names& labels, const ZOL_CString& suffix) {
    ZOL_OPERATION(APPLICATION_MIN);
    for (NameListIterator label(labels); label();) {
        ZOL_TRACE(APPLICATION_MIN, "ASM disk label = " << label.peek());
        if (!label.peek().isNull())
            relabelDisk(label.peek(),
                        ZOL_OracleUtilFunctions::generateClonedDiskGroupName(label.peek(), suffix));
    }
}

// The disk may be busy for a while: nine attempts with longer and longer waits.
void ZOL_OracleAsmCtl::relabelDisk(const ZOL_CString& label, const ZOL_CString& newLabel) {
    ZOL_TRACE(APPLICATION_MIN, "newDiskName = " << newLabel);
    const ZOL_CString command = "/usr/sbin/oracleasm renamedisk -f -v -l /dev/oracleasm " +
                                ZOL_shellWord(label) + " " + ZOL_shellWord(newLabel);
    ZOL_UserCommand rename(command, "root", ZOL_UserCommand::LANG_C);
    int rc = 0;
    for (unsigned long wait = 1000; wait <= 256000; wait *= 2) {
        rc = rename.run();
        if (rc == 0 || rc == 2)
            return;
        if (rc == NO_SUCH_COMMAND)
            break;
        ZOL_TRACE(APPLICATION_MIN, "The rename operation could not be completed. Retrying...");
        ZOL_System::sleep(wait);
    }
    ZOL_TRACE(APPLICATION_MIN, "rc = " << rc);
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL",
                                                  command.data(), rename.output().data()));
}
