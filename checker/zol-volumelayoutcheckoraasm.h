// Oracle databases in ASM have no volume groups. A snapshot copies disk groups instead: these must
// hold all files of the database, the log files need a disk group without data files, and nothing
// else may lie on the LUNs: these are what a restore rolls back.
#pragma once

#include <map>

#include "checker/zol-volumelayoutcheckora.h"

class ZOL_VolumeLayoutCheckOraASM : public ZOL_VolumeLayoutCheckOra {
public:
    using ZOL_VolumeLayoutCheckOra::ZOL_VolumeLayoutCheckOra;

    // ERROR for a database that lies only partly in ASM: its disk groups tell not all.
    ZOL_CString validate() override;
    void doValidate() override;
    // Whether all files lie in ASM. The first one that does not is reported.
    bool checkASMFiles(ZOL_UnsafeCollectionIterator<ZOL_CString> files);

private:
    // The database's disks on one LUN, by their names in ASM, and those of their disk groups that
    // hold data or log files. Where there are none, only control files lie: a restore spares them.
    struct OwnDisks {
        Names names;
        Names diskGroups;
    };
    using DisksByLun = std::map<ZOL_CString, OwnDisks>;

    // Without the disks that cannot be traced: a warning tells them.
    DisksByLun traceLuns();
    void validateSharing(const DisksByLun& luns, const Names& dataDiskGroups);
    void validateContents(const DisksByLun& luns);

    bool mIsWholeInAsm = false;
};
