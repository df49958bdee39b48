#include "library/system/zol-utils.h"

#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-utils";

}  // namespace

int canon_stat(const char* path) {
    return ZOL_File::canon_stat(path);
}

ZOL_CString getabspathfile(const ZOL_CString& path) {
    return ZOL_File::trimmFileName(path);
}

bool getabspathfile(const char* path, char* canonicalPath) {
    const ZOL_CString canonical = ZOL_File::trimmFileName(path);
    if (canonical.isNull())
        return false;
    std::strcpy(canonicalPath, canonical.data());
    return true;
}

void ZOL_Utils::setRealUserIdToInstDirOwner() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    if (ZOL_System::getuid() != 0)
        return;
    const ZOL_CString directory = ZOL_System::getInstallDirectory();
    const unsigned int owner = ZOL_File::getUserid(directory);
    const unsigned int group = ZOL_File::getGroupid(directory);
    ZOL_System::setREUID(owner, 0);
    if (setgid(group) != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
}

ZOL_CString ZOL_Utils::getKdrTempFileDir() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const ZOL_CString program = ZOL_File::realpath(ZOL_System::getInstallPath());
    const ZOL_CString dirForTmpFiles = ZOL_System::dirname(program) + "/tempfiles";
    ZOL_TRACE_VALUE(APPLICATION_MIN, dirForTmpFiles.data());
    // makedir takes any file of that name for success.
    if (!ZOL_System::doesDirExist(dirForTmpFiles) &&
        (ZOL_System::makedir(dirForTmpFiles) != 0 || !ZOL_System::doesDirExist(dirForTmpFiles)))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8760, "HVT8760E", dirForTmpFiles.data()));
    if (ZOL_System::geteuid() == 0 || ZOL_System::getuid() == ZOL_File::getUserid(dirForTmpFiles))
        ZOL_File::changeMode(0775, dirForTmpFiles);
    return dirForTmpFiles;
}

ZOL_CString ZOL_Utils::getControlFileListTempFileName(const ZOL_CString& first,
                                                      const ZOL_CString& second) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const ZOL_CString cntlFileName = getKdrTempFileDir() + "/cntrl_list_" + first + "_" + second;
    ZOL_TRACE_VALUE(APPLICATION_MIN, cntlFileName.data());
    return cntlFileName;
}

ZOL_CString ZOL_Utils::getCloneBidTempFileName(const ZOL_CString& first,
                                               const ZOL_CString& second) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const ZOL_CString bidFileName = getKdrTempFileDir() + "/clone_" + first + "_" + second;
    ZOL_TRACE_VALUE(APPLICATION_MIN, bidFileName.data());
    return bidFileName;
}

ZOL_CString ZOL_Utils::addEscapeCharacters(const ZOL_CString& text) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const ZOL_CString fName = "\"" + text.replaceAll("\"", "\\\"") + "\"";
    ZOL_TRACE_VALUE(APPLICATION_MIN, fName.data());
    return fName;
}
