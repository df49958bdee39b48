#include "checker/zol-volumeforcloningcheck.h"

#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectoros.h"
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
    using Os = ZOL_CollectorOs;
    const ZOL_Set<ZOL_CString> listVgControl = getOs()->getVgList(Os::CONTROL_FILE, Os::LOCALHOST);
    ZOL_UnsafeCollectionIterator<ZOL_CString> volumeGroup(listVgControl);
    while (volumeGroup())
        if (getOs()->getVgList(Os::REDOLOG_FILE, Os::LOCALHOST).contains(volumeGroup.peek()))
            return false;
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(getOs()->isNFSInstance() ? 9077 : 9076,
                                                           "PREINSTALL_NO_CONTROLFILE_IN_LOG_VG",
                                                           getApp()->getDbName().data()));
    return true;
}
