// Oracle databases in ASM have no volume groups. A snapshot copies disk groups instead: these must
// hold all files of the database, and the log files need a disk group without data files.
#pragma once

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
    bool mIsWholeInAsm = false;
};
