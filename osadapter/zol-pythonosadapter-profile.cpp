// The storage adapter of programs that make backups of a device class.
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "osadapter/zol-pythonmodules.h"
#include "osadapter/zol-pythonosadapter.h"
#include "sections/zol-cimbivaneprofile.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

}  // namespace

ZOL_PythonOsAdapter::ZOL_PythonOsAdapter(ZOL_CimBivaneProfile& profile) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_PythonModuleNqf framework = initNqf();
    profile.validateNqfVersion(NQF_COMMIT_HASH, framework.getCommitHash(),
                               "NQF: " + ZOL_System::getInstallDirectory() + "/lumv/nqf_bundle/");
    smbEnablePage83Lookup = profile.isSCSIPage83LookupEnabled();
    if (smbEnablePage83Lookup)
        ZOL_TRACE(APPLICATION_MIN, "SCSI PAGE 83 lookup enabled.");
    mLogBaseDirectory = profile.getNtrDir();
}
