/*
 * Looks for a volume group, or in ASM a disk group, that holds both a control file and log files;
 * the first one found is enough to pass, otherwise one message is written and the check fails.
 */
#include "checker/zol-volumeforcloningcheck.h"

#include "collectors/zol-collectororacleasm.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-volumeforcloningcheck";

}  // namespace

ZOL_CString ZOL_VolumeForCloningCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    return validateControlFileInLogVg() ? FAILED : PASSED;
}

bool ZOL_VolumeForCloningCheck::validateControlFileInLogVg() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_Set<ZOL_CString> listVgControl = getVolumeGroups(ZOL_CollectorOs::CONTROL_FILE);
    ZOL_UnsafeCollectionIterator<ZOL_CString> volumeGroup(listVgControl);
    // Without any control file the loop body never runs, and the check fails just as it does when
    // no group matches.
    while (volumeGroup())
        if (getVolumeGroups(ZOL_CollectorOs::REDOLOG_FILE).contains(volumeGroup.peek()))
            return false;
    // In ASM the && stops before getOs() is asked.
    const bool isNfs = !isOnAsm(*getApp()) && getOs()->isNFSInstance();
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
        isNfs ? 9077 : 9076, "PREINSTALL_NO_CONTROLFILE_IN_LOG_VG", getApp()->getDbName().data()));
    return true;
}

ZOL_Set<ZOL_CString> ZOL_VolumeForCloningCheck::getVolumeGroups(ZOL_CollectorOs::FILE_TYPE type) {
    if (!isOnAsm(*getApp()))
        return getOs()->getVgList(type, ZOL_CollectorOs::LOCALHOST);
    // Any type but CONTROL_FILE is taken for log files here.
    return ZOL_CollectorOracleASM::getDiskGroups({type == ZOL_CollectorOs::CONTROL_FILE
                                                      ? getApp()->getControlFiles()
                                                      : getApp()->getLogFiles()});
}
