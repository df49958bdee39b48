// The rules by which names of Oracle and ASM are recognised and formed. A file lies in ASM when its
// name begins with "+"; the disk group follows: +DATA/ORCL/system.dbf lies in DATA.
#pragma once

#include "library/base/zol-cstring.h"

class ZOL_OracleUtilFunctions {
public:
    // How the instances of a cluster database are managed.
    enum RACType { ADMIN_MANAGED = 0, POLICY_MANAGED = 1 };

    // Ends the name of a text file into which a server parameter file was written.
    static constexpr char DUMPED_SPFILE_FILENAME_SUFFIX[] = ".ora_fromSPfile";

    virtual ~ZOL_OracleUtilFunctions() {}
    // Assigning another object raises ZOL_IllegalAccessException.
    ZOL_OracleUtilFunctions& operator=(const ZOL_OracleUtilFunctions& other);

    static bool isAsmPath(const ZOL_CString& path);
    // Raises ZOL_IllegalStateException for a path outside ASM.
    static ZOL_CString extractDiskgroupFromAsmPath(const ZOL_CString& path);
    // Whether a line of a parameter file names a place in ASM.
    static bool hasAsmPath(const ZOL_CString& line);

    // Names for a clone: DATA becomes DATA_CLN, and +DATA/ORCL becomes +DATA_CLN/ORCL.
    static ZOL_CString generateClonedDiskGroupName(const ZOL_CString& diskGroupName,
                                                   const ZOL_CString& suffix);
    static ZOL_CString appendSIDtoDGname(const ZOL_CString& sid, const ZOL_CString& asmPath);
    // ASM takes 30 characters.
    static bool isDiskGroupNameAllowed(const ZOL_CString& diskGroupName);
    // Where renamedg reads how to rename the disks. Raises ZOL_IllegalParameterException for a name
    // that would lead to another directory.
    static ZOL_CString generateRenameDGConfigFileName(const ZOL_CString& diskGroupName);
    // A directory /SID/ below the path gets the new SID.
    static ZOL_CString replaceSidInDirectoryName(const ZOL_CString& oldSid,
                                                 const ZOL_CString& newSid,
                                                 const ZOL_CString& directoryName);

    // The SID of a cluster database's instance; number 0 stands for a single instance.
    static ZOL_CString generateSIDfromDBName(const ZOL_CString& dbName, RACType type,
                                             unsigned short instanceNumber);
    // Asks srvctl. Databases that it does not know count as managed by an administrator.
    static RACType getRacType(const ZOL_CString& dbName);

    static ZOL_CString createDumpedSpFileName(const ZOL_CString& sid);
    static bool isDumpedSpFileName(const ZOL_CString& fileName);
    // In the ORACLE_HOME of the process; the second one for its ORACLE_SID.
    static ZOL_CString getDefaultDbProfilePathForSid(const ZOL_CString& sid);
    static ZOL_CString getDefaultDbProfilePath();
};
