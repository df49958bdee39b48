// The base of the checks that judge where the files of a database lie. collect gathers the files
// and follows them down to their disks on every host; the collectors do so once for a series of
// checks. Databases in ASM lie on no file systems: for them only collectAsmDisks makes a
// storage-layout collector.
#pragma once

#include "checker/zol-check.h"
#include "collectors/zol-collectororacleasm.h"
#include "collectors/zol-collectoros.h"
#include "library/base/zol-list.h"

class ZOL_LayoutCheck : public ZOL_Check {
public:
    void collect() override;
    // Reports the files whose storage could not be found out. True when there are any.
    virtual bool checkForOsError();
    // The same for file systems of another type than the rest of the database needs.
    bool checkForUnexpectedFsType();

protected:
    using ZOL_Check::ZOL_Check;

    static bool isOnAsm(const ZOL_CollectorApplication& database);
    // Behind a finding that names no files: nobody would look for the mounts that lead out of the
    // directories of a partition.
    void reportWaysOut(const ZOL_CString& partition, const ZOL_CString& host);
    // Its messages name no host.
    static bool isLocal(const ZOL_CString& host);

    // In ASM: the storage below its disks, which go by the numbers of their devices.
    using Lun = ZOL_CollectorOs::PhysicalVolume;
    using FailGroup = ZOL_CollectorOracleASM::FailGroup2Disk;
    using FailGroups = ZOL_CollectorOracleASM::FailGroups;
    void collectAsmDisks();
    FailGroups getFailGroups();
    // A disk that the host does not find raises ASM_DISK_UNKNOWN.
    ZOL_OnlyPointer<Lun> getLun(const FailGroup& failGroup, const ZOL_CString& disk);

    // What checkForUnexpectedFsType has reported.
    ZOL_List<ZOL_CString> mUnexpectedMountPoints;
};
