/*
 * Names the directories that count as forbidden for a database under SAP, and refuses questions
 * for RMAN incarnations. For the SID PRD these are /oracle, /oracle/PRD and four directories below
 * it, such as /oracle/PRD/saparch.
 */
#include "collectors/zol-collectororaclesap.h"

#include "library/base/zol-exceptionfamily.h"

namespace {

constexpr char SOURCE[] = "zol-collectororaclesap";

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorOracleSap);

ZOL_Set<ZOL_CString> ZOL_CollectorOracleSap::getForbiddenFiles() {
    const ZOL_CString home = "/oracle/" + getDbName().trim();
    ZOL_Set<ZOL_CString> paths;
    paths.append("/oracle");
    paths.append(home);
    for (const char* directory : {"/sapreorg", "/sapbackup", "/saparch", "/oraarch"})
        paths.append(home + directory);
    return paths;
}

void ZOL_CollectorOracleSap::getRmanIncarnation(Incarnations&) {
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

// The class adds no fields, so readFields() must take nothing off the stream either.
void ZOL_CollectorOracleSap::writeFields(ZOL_Serialization&, unsigned int) const {}

void ZOL_CollectorOracleSap::readFields(ZOL_Serialization&, unsigned int) {}
