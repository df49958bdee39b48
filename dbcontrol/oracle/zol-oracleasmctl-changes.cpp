// Mounts and drops disk groups, and changes what they hold.
#include <algorithm>

#include "dbcontrol/oracle/zol-oracleasmctl.h"
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "dbcontrol/oracle/zol-stringutilfunctions.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-oracleasmctl";

// A path with a directory: +DATA/ORCL
bool isBelowDiskGroup(const ZOL_CString& path) {
    return ZOL_OracleUtilFunctions::isAsmPath(path) && path.first('/') >= 0;
}

ZOL_CString alterDiskGroupOf(const ZOL_CString& path, const char* change) {
    return "alter diskgroup " +
           ZOL_sqlName(ZOL_OracleUtilFunctions::extractDiskgroupFromAsmPath(path)) + change +
           ZOL_sqlLiteral(path) + ";";
}

}  // namespace

// sqlplus says nothing when all went well.
void ZOL_OracleAsmCtl::change(const ZOL_CString& sql, const Force& force) {
    const auto [isGood, answer] = runSql(sql, session(120));
    if (isGood && answer.values().empty())
        return;
    const ZOL_CString told = answer.text();
    ZOL_TRACE(APPLICATION_MIN, sql << " failed: " << told);
    if (std::none_of(force.errors.begin(), force.errors.end(),
                     [&](const char* error) { return told.contains(error); }))
        throw sqlFailure(sql, told);
    change(force.sql, {});
}

// By force it works as long as the disks that are there hold everything.
void ZOL_OracleAsmCtl::mountDiskgroupSqlplus(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString sql = "ALTER DISKGROUP " + ZOL_sqlName(diskGroup) + " MOUNT";
    change(sql, {sql + " FORCE", {"ORA-15040", "ORA-15042"}});
    ZOL_TRACE(APPLICATION_MIN, "diskgroup " << diskGroup << " mounted.");
}

void ZOL_OracleAsmCtl::unmountDiskgroupSqlplus(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    change("ALTER DISKGROUP " + ZOL_sqlName(diskGroup) + " DISMOUNT", {});
    ZOL_TRACE(APPLICATION_MIN, "diskgroup " << diskGroup << " dismounted.");
}

void ZOL_OracleAsmCtl::mountDiskgroup(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    mountDiskgroupSqlplus(diskGroup);
    Names nodes, mounted, notMounted;
    if (!getActiveRacClusterNodeNames(nodes, false))
        return;
    getDiskgroupStatePerNode(diskGroup, nodes, mounted, notMounted);
    try {
        mountDiskgroupSrvctl(diskGroup, notMounted);
    } catch (const ZOL_Exception&) {
        ZOL_DefaultLog::writeWarning(ZOL_NlsWrapper_getMessage(
            8809, "RAC_REMOTE_NODE_MOUNT_FAILED", diskGroup.data(),
            ZOL_StringUtilFunctions::concatentateStringListWithSeparator(notMounted, ",").data()));
    }
}

// A disk group that is not mounted is dropped by force, which Oracle 10 does not know.
void ZOL_OracleAsmCtl::dropDiskGroup(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString drop = "DROP DISKGROUP " + ZOL_sqlName(diskGroup);
    Force force;
    if (mVersion->getVersion() >= 11)
        force = {drop + " FORCE INCLUDING CONTENTS", {"ORA-15001"}};
    change(drop + " INCLUDING CONTENTS", force);
    ZOL_TRACE(APPLICATION_MIN, "diskgroup " << diskGroup << " dropped.");
}

void ZOL_OracleAsmCtl::dropDisksInFailuregroup(const ZOL_CString& diskGroup,
                                               const ZOL_CString& failureGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    ask("alter diskgroup " + ZOL_sqlName(diskGroup) + " drop disks in failgroup " +
            ZOL_sqlName(failureGroup) + " force",
        64);
}

void ZOL_OracleAsmCtl::changeDir(const ZOL_CString& path, const char* change) {
    if (!isBelowDiskGroup(path))
        return;
    try {
        ask(alterDiskGroupOf(path, change), 30);
    } catch (const ZOL_Exception& e) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, e.getMessage().toAscii().data());
    }
}

void ZOL_OracleAsmCtl::createDir(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    changeDir(path, " add directory ");
}

void ZOL_OracleAsmCtl::removeDir(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    changeDir(path, " drop directory ");
}

// Nothing is dropped when one of the names is wrong.
void ZOL_OracleAsmCtl::deleteFiles(const Names& files) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString sql;
    for (NameListIterator file(files); file();) {
        if (!isBelowDiskGroup(file.peek()))
            throw ZOL_IllegalParameterException(file.peek(), "ASM file name", SOURCE, __LINE__);
        ZOL_TRACE(APPLICATION_MIN, "delete file: " << file.peek());
        sql += alterDiskGroupOf(file.peek(), " drop file ") + "\n";
    }
    ask(sql, 30);
}
