#include "dbcontrol/oracle/zol-oracleutilfunctions.h"

#include <algorithm>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-oracleutilfunctions";
constexpr unsigned long LONGEST_DISK_GROUP_NAME = 30;
constexpr unsigned long LETTERS_OF_SID = 8;

ZOL_CString upTo(const ZOL_CString& text, long end) {
    return end < 0 ? text : text(0, end);
}

}  // namespace

ZOL_OracleUtilFunctions& ZOL_OracleUtilFunctions::operator=(const ZOL_OracleUtilFunctions& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

bool ZOL_OracleUtilFunctions::isAsmPath(const ZOL_CString& path) {
    return path.first('+') == 0;
}

ZOL_CString ZOL_OracleUtilFunctions::extractDiskgroupFromAsmPath(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!isAsmPath(path))
        throw ZOL_IllegalStateException(L"Path does not start with +", SOURCE, __LINE__);
    return upTo(path, path.first('/'))(1);
}

bool ZOL_OracleUtilFunctions::hasAsmPath(const ZOL_CString& line) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, line.data());
    const long plus = line.first('+');
    if (plus < 0)
        return false;
    const ZOL_CString path = line(plus);
    const ZOL_CString dgName = upTo(path, path.first('/'));
    ZOL_TRACE_VALUE(APPLICATION_MAX, dgName.data());
    const ZOL_CString bare =
        dgName.strip(ZOL_CString::both, '\'').strip(ZOL_CString::both, '"').trim();
    return bare.first(' ') < 0;
}

// What stands in parentheses is no part of the name.
ZOL_CString ZOL_OracleUtilFunctions::generateClonedDiskGroupName(const ZOL_CString& diskGroupName,
                                                                 const ZOL_CString& suffix) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, diskGroupName.data());
    ZOL_CString name = diskGroupName.trim(ZOL_CString::trailing);
    const long open = name.first('(');
    const long closed = name.first(')');
    if (open >= 0 && closed >= 0)
        name = name(0, open) + name(closed + 1);
    const ZOL_CString clonedDiskGroupName = name + "_" + suffix;
    ZOL_TRACE_VALUE(APPLICATION_MIN, clonedDiskGroupName.data());
    return clonedDiskGroupName;
}

// The disk group's name ends at a slash, else at the quote around it.
ZOL_CString ZOL_OracleUtilFunctions::appendSIDtoDGname(const ZOL_CString& sid,
                                                       const ZOL_CString& asmPath) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, asmPath.data());
    const long plus = asmPath.first('+');
    if (plus < 0)
        return asmPath;
    for (const char* end : {"/", "'", "\""}) {
        const long cut = asmPath.index(end, plus);
        if (cut >= 0)
            return generateClonedDiskGroupName(asmPath(0, cut), sid) + asmPath(cut);
    }
    return generateClonedDiskGroupName(asmPath, sid);
}

bool ZOL_OracleUtilFunctions::isDiskGroupNameAllowed(const ZOL_CString& diskGroupName) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, diskGroupName.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, diskGroupName.length());
    return diskGroupName.length() <= LONGEST_DISK_GROUP_NAME;
}

ZOL_CString ZOL_OracleUtilFunctions::generateRenameDGConfigFileName(
    const ZOL_CString& diskGroupName) {
    if (diskGroupName.first('/') >= 0)
        throw ZOL_IllegalParameterException(diskGroupName, "disk group", SOURCE, __LINE__);
    return ZOL_System::getTempDir() + "/renamedg_" + diskGroupName;
}

// Such a directory is recognised by what may stand behind it in a parameter file as well.
ZOL_CString ZOL_OracleUtilFunctions::replaceSidInDirectoryName(const ZOL_CString& oldSid,
                                                               const ZOL_CString& newSid,
                                                               const ZOL_CString& directoryName) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, directoryName.data());
    const ZOL_CString directory = "/" + oldSid;
    for (const char* end : {"/", "'", "\"", " ", ",", "\n", "\t"}) {
        const long found = directoryName.index(directory + end);
        if (found < 0)
            continue;
        ZOL_TRACE(APPLICATION_MIN, "replacing ...");
        return directoryName(0, found) + "/" + newSid + directoryName(found + directory.length());
    }
    return directoryName;
}

ZOL_CString ZOL_OracleUtilFunctions::generateSIDfromDBName(const ZOL_CString& dbName, RACType type,
                                                           unsigned short instanceNumber) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, dbName.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, type);
    ZOL_TRACE_VALUE(APPLICATION_MIN, instanceNumber);
    ZOL_CString sid = dbName;
    for (const char* special : {"_", "#", "$"})
        sid = sid.replaceAll(special, "");
    sid = sid(0, std::min(sid.length(), LETTERS_OF_SID));
    if (instanceNumber != 0)
        sid += (type == POLICY_MANAGED ? "_" : "") + ZOL_System::toCString(instanceNumber);
    return sid;
}

ZOL_OracleUtilFunctions::RACType ZOL_OracleUtilFunctions::getRacType(const ZOL_CString& dbName) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (dbName.isNull())
        return ADMIN_MANAGED;
    const ZOL_CString command =
        "srvctl config database -d " + ZOL_shellWord(dbName) + " | grep \"policy managed\"";
    return ZOL_UserCommand(command, "", ZOL_UserCommand::LANG_C).run() == 0 ? POLICY_MANAGED
                                                                            : ADMIN_MANAGED;
}

ZOL_CString ZOL_OracleUtilFunctions::createDumpedSpFileName(const ZOL_CString& sid) {
    return "init" + sid + DUMPED_SPFILE_FILENAME_SUFFIX;
}

bool ZOL_OracleUtilFunctions::isDumpedSpFileName(const ZOL_CString& fileName) {
    return fileName.contains(DUMPED_SPFILE_FILENAME_SUFFIX);
}

ZOL_CString ZOL_OracleUtilFunctions::getDefaultDbProfilePathForSid(const ZOL_CString& sid) {
    return ZOL_System::getenv("ORACLE_HOME") + "/dbs/init" + sid + ".ora";
}

ZOL_CString ZOL_OracleUtilFunctions::getDefaultDbProfilePath() {
    return getDefaultDbProfilePathForSid(ZOL_System::getenv("ORACLE_SID"));
}
