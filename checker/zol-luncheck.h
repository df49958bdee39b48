// The base of the checks that judge the LUNs below a database. On file systems the LUNs of one
// partition belong together: those of all volume groups that hold its data files. In ASM it is the
// disks of one failure group, or of the whole disk group when that does not mirror its files.
#pragma once

#include <functional>

#include "checker/zol-layoutcheck.h"
#include "collectors/zol-collectorfactory.h"

class ZOL_LunCheck : public ZOL_LayoutCheck {
public:
    void collect() override;

protected:
    using ZOL_LayoutCheck::ZOL_LayoutCheck;

    using ValueOf = std::function<ZOL_CString(const Lun&)>;
    using VolumeGroups = ZOL_Set<ZOL_CollectorOs::VolumeGroup*>;

    // The variant of a check for the place where the user's database lies.
    template <class Check, class OnAsm, class OnFileSystems>
    static ZOL_OnlyPointer<Check> makeVariant(ZOL_CheckerCmdline& params) {
        const auto* database = ZOL_CollectorFactory::instance().createApplication(params);
        return ZOL_OnlyPointer<Check>(isOnAsm(*database) ? static_cast<Check*>(new OnAsm(params))
                                                         : new OnFileSystems(params));
    }

    VolumeGroups getVolumeGroups(const ZOL_CString& partition, const ZOL_CString& host);

    // PASSED when the LUNs that belong together agree in the value. Where they differ, the place is
    // reported with the values found, one a line. A place without LUNs fails by a message of its
    // own.
    ZOL_CString compareLuns(
        const ValueOf& valueOf,
        const std::function<void(const ZOL_CString& partition, const ZOL_CString& values)>& report);

    // The same in ASM.
    ZOL_CString compareDisks(
        const ValueOf& valueOf,
        const std::function<void(const ZOL_CString& diskGroup, const FailGroup& failGroup,
                                 const ZOL_CString& values)>& report);
};
