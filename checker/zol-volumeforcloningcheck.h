// Whether the volumes are suited for cloning the database from its snapshot: at least one of the
// volume groups with log files must hold a control file as well. Only the local host counts. In ASM
// the disk groups are the volume groups.
#pragma once

#include "checker/zol-layoutcheck.h"
#include "collectors/zol-collectoros.h"

class ZOL_VolumeForCloningCheck : public ZOL_LayoutCheck {
public:
    explicit ZOL_VolumeForCloningCheck(ZOL_CheckerCmdline& params) : ZOL_LayoutCheck(params) {}

    ZOL_CString validate() override;
    // True when there is no such volume group.
    bool validateControlFileInLogVg();

private:
    ZOL_Set<ZOL_CString> getVolumeGroups(ZOL_CollectorOs::FILE_TYPE type);
};
