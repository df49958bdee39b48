// The base of the checks that judge the LUNs below a database. On file systems the LUNs of one
// partition belong together: those of all volume groups that hold its data files.
#pragma once

#include <functional>

#include "checker/zol-layoutcheck.h"
#include "collectors/zol-collectoros.h"

class ZOL_LunCheck : public ZOL_LayoutCheck {
protected:
    using ZOL_LayoutCheck::ZOL_LayoutCheck;

    using Lun = ZOL_CollectorOs::PhysicalVolume;
    using VolumeGroups = ZOL_Set<ZOL_CollectorOs::VolumeGroup*>;

    VolumeGroups getVolumeGroups(const ZOL_CString& partition, const ZOL_CString& host);

    // PASSED when the LUNs of each partition agree in the value. A partition where they differ, or
    // that has none, is reported with the values found, one a line.
    ZOL_CString compareLuns(
        const std::function<ZOL_CString(const Lun&)>& valueOf,
        const std::function<void(const ZOL_CString& partition, const ZOL_CString& values)>& report);
};
