// Whether the partitions that share a host keep out of each other's volume groups and disks: a
// snapshot of one would copy the files of the other as well. Findings are warnings for an instance
// that processes in parallel and errors for any other; the check fails either way.
#pragma once

#include "checker/zol-layoutcheck.h"
#include "collectors/zol-collectoros.h"

class ZOL_SharedVolumesCheck : public ZOL_LayoutCheck {
public:
    explicit ZOL_SharedVolumesCheck(ZOL_CheckerCmdline& params) : ZOL_LayoutCheck(params) {}

    // Ends with the first host that has a finding.
    ZOL_CString validate() override;
    // The log files are only examined when the data files are without a finding.
    bool validateSharedVGs(const ZOL_CString& host, const ZOL_List<ZOL_CString>& partitions);
    // Reports every two partitions with each volume group that both use.
    bool hasSharedVGsOfType(const ZOL_CString& host, const ZOL_List<ZOL_CString>& partitions,
                            ZOL_CollectorOs::FILE_TYPE type);

private:
    ZOL_Set<ZOL_CString> getVolumeGroups(const ZOL_CString& host, const ZOL_CString& partition,
                                         ZOL_CollectorOs::FILE_TYPE type);
};
