#include "checker/zol-volumelayoutcheckoraasm.h"

#include "collectors/zol-collectororacleasm.h"
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-volumelayoutcheckoraasm";

using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;

// Empty for a file outside ASM.
ZOL_CString diskGroupOf(const ZOL_CString& file) {
    return ZOL_OracleUtilFunctions::isAsmPath(file) ? ZOL_CollectorOracleASM::getDiskGroup(file)
                                                    : ZOL_CString();
}

}  // namespace

ZOL_CString ZOL_VolumeLayoutCheckOraASM::validate() {
    const ZOL_CString result = ZOL_VolumeLayoutCheckOra::validate();
    return mIsWholeInAsm ? result : ERROR;
}

void ZOL_VolumeLayoutCheckOraASM::doValidate() {
    ZOL_OPERATION(APPLICATION_MIN);
    mIsWholeInAsm = true;
    for (const NameIterator& files :
         {getApp()->getControlFiles(), getApp()->getDbFiles(), getApp()->getLogFiles()})
        mIsWholeInAsm &= checkASMFiles(files);

    Names dataDiskGroups;
    for (NameIterator file = getApp()->getDbFiles(); file();)
        dataDiskGroups.insert(diskGroupOf(file.peek()));
    for (NameIterator file = getApp()->getLogFiles(); file();) {
        const ZOL_CString diskGroup = diskGroupOf(file.peek());
        if (diskGroup.isNull() || !dataDiskGroups.contains(diskGroup))
            continue;
        mFindings.append(true);
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(6577, "PREINSTALL_ASM_LOGINDATA",
                                                             file.peek().data(), diskGroup.data()));
    }
}

bool ZOL_VolumeLayoutCheckOraASM::checkASMFiles(NameIterator files) {
    ZOL_OPERATION(APPLICATION_MIN);
    while (files()) {
        if (ZOL_OracleUtilFunctions::isAsmPath(files.peek()))
            continue;
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(6575, "PREINSTALL_NON_ASMFILE", files.peek().data()));
        return false;
    }
    return true;
}
