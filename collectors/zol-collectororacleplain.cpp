/*
 * Tells whether a database without SAP lies in ASM, and which directories count as forbidden when
 * it does not. isAsm() has the database read first, while hasAsmFiles() looks only at the files
 * known so far, so that writing to a stream never asks the database.
 */
#include "collectors/zol-collectororacleplain.h"

#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "library/base/zol-serialization.h"

ZOL_PROTOTYPE(ZOL_CollectorOraclePlain);

ZOL_Set<ZOL_CString> ZOL_CollectorOraclePlain::getForbiddenFiles() {
    ZOL_Set<ZOL_CString> paths;
    if (isAsm())
        return paths;
    // For the SID PRD this leads to /oracle/PRD and /oracle/PRD/oraarch.
    const ZOL_CString home = "/oracle/" + getDbName().trim();
    paths.append("/oracle");
    paths.append(home);
    paths.append(home + "/oraarch");
    return paths;
}

bool ZOL_CollectorOraclePlain::isAsm() {
    setup();
    return hasAsmFiles();
}

bool ZOL_CollectorOraclePlain::hasAsmFiles() const {
    const ZOL_List<ZOL_CString>* files = mhsPartition2DbFiles.peekValue(ONLY_PARTITION);
    if (!files)
        return false;
    // A single data file in ASM decides for the whole database.
    for (NameIterator file(*files); file();)
        if (ZOL_OracleUtilFunctions::isAsmPath(file.peek()))
            return true;
    return false;
}

// Other releases ask the database for the answer, and write whether they have done so.
void ZOL_CollectorOraclePlain::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushInt(mhsPartition2DbFiles.contains(ONLY_PARTITION));
    stream.pushInt(hasAsmFiles());
}

void ZOL_CollectorOraclePlain::readFields(ZOL_Serialization& stream, unsigned int) {
    // Both values are taken off only to keep the stream in step; isAsm() works out its answer from
    // the file list.
    stream.popInt();
    stream.popInt();
}
