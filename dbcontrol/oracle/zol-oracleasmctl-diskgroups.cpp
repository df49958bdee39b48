// Disk groups, their failure groups and disks.
#include <algorithm>

#include "dbcontrol/oracle/zol-oracleasmctl.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-oracleasmctl";

ZOL_CString number(unsigned long value) {
    return ZOL_System::toCString(value);
}

bool hasInFirstLine(const ZOL_SqlAnswer& answer, const ZOL_CString& wanted) {
    const ZOL_SqlAnswer::Texts words = ZOL_SqlAnswer::wordsOf(answer.firstValue());
    return std::find(words.begin(), words.end(), wanted) != words.end();
}

ZOL_CString disksOf(const ZOL_CString& diskGroup) {
    return " from V$ASM_DISK d, V$ASM_DISKGROUP dg WHERE dg.name=" + ZOL_sqlLiteral(diskGroup) +
           " AND dg.group_number = d.group_number";
}

}  // namespace

// Number 0 stands for disk groups that this instance has not mounted. Each mount may give another
// number: an old one would lead to the disks and files of another disk group.
void ZOL_OracleAsmCtl::updateGroupNameToNrMapping() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_SqlAnswer answer =
        ask("SELECT group_number,name from v$asm_diskgroup WHERE group_number != 0", 60);
    mGroupNameToNr.clear();
    for (const ZOL_SqlAnswer::Texts& row : answer.rows(2))
        mGroupNameToNr.insert(row[1], ZOL_System::atoUINT64(row[0].data(), 10));
    for (GroupIterator group = getGroupNameToNrIter(); group();)
        ZOL_TRACE(APPLICATION_MIN, group.key() << " -> " << group.peek());
}

unsigned long ZOL_OracleAsmCtl::getGroupNumberOfDiskGroup(const ZOL_CString& diskGroup) const {
    ZOL_OPERATION(APPLICATION_MIN);
    unsigned long number;
    if (!mGroupNameToNr.findValue(diskGroup, number))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9227, "HVT9227E", diskGroup.data()));
    return number;
}

ZOL_OracleAsmCtl::GroupIterator ZOL_OracleAsmCtl::getGroupNameToNrIter() const {
    return GroupIterator(mGroupNameToNr);
}

bool ZOL_OracleAsmCtl::isDiskGroupAvailable(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    return hasInFirstLine(
        ask("SELECT name from v$asm_diskgroup WHERE name=" + ZOL_sqlLiteral(diskGroup), 30),
        diskGroup);
}

bool ZOL_OracleAsmCtl::isDiskGroupMounted(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    return hasInFirstLine(
        ask("SELECT state from v$asm_diskgroup where name=" + ZOL_sqlLiteral(diskGroup), 12),
        "MOUNTED");
}

ZOL_CString ZOL_OracleAsmCtl::getRedundancyType(unsigned long groupNumber) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ask("select TYPE from v$asm_diskgroup WHERE GROUP_NUMBER=" + number(groupNumber), 10)
        .lastWordOfFirstLine();
}

ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::getFailureGroupsOfGroup(unsigned long groupNumber,
                                                                  bool isOnline) {
    ZOL_OPERATION(APPLICATION_MIN);
    return askForWords(
        "select distinct FAILGROUP from v$asm_disk where GROUP_NUMBER = " + number(groupNumber) +
            " AND MODE_STATUS" + (isOnline ? "=" : "!=") + "'ONLINE'",
        40);
}

ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::getFailureGroupNamesWithMissingDisks(
    const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    return askForLines(
        "select distinct d.FAILGROUP from v$asm_disk d, v$asm_diskgroup dg "
        "where d.group_number=dg.group_number and dg.name=" +
            ZOL_sqlLiteral(diskGroup) + " and d.MOUNT_STATUS='MISSING'",
        64);
}

unsigned int ZOL_OracleAsmCtl::getNumberOfFailureGroups(unsigned long groupNumber) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_SqlAnswer answer =
        ask("SELECT COUNT(*) FROM (SELECT DISTINCT failgroup from v$asm_disk WHERE group_number=" +
                number(groupNumber) + ")",
            10);
    return ZOL_System::atoUINT64(answer.lastWordOfFirstLine().data(), 10);
}

ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::getDiskPathsOfGroup(unsigned long groupNumber,
                                                              const ZOL_CString& failureGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    return askForWords("select path from v$asm_disk where GROUP_NUMBER = " + number(groupNumber) +
                           " and FAILGROUP = " + ZOL_sqlLiteral(failureGroup),
                       256);
}

// On lines of the usual 80 characters sqlplus would cut a longer path in two.
ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::getAllDiskPathsforGroup(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    return askForLines("select d.PATH" + disksOf(diskGroup), 256);
}

void ZOL_OracleAsmCtl::collectAllDiskLabelsforGroup(const ZOL_CString& diskGroup, NameMap& labels) {
    ZOL_OPERATION(APPLICATION_MIN);
    labels.removeAll(diskGroup);
    for (const ZOL_CString& label : ask("select d.LABEL" + disksOf(diskGroup), 0).values())
        labels.insert(diskGroup, label);
}

// Disk "VOL1" is a valid ASM disk on device [8,17]
ZOL_CString ZOL_OracleAsmCtl::getUniqueDiskIdentifierforASM(const ZOL_CString& diskPath) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (diskPath.index("ORCL:") != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1219, "ASMLIB_NOT_USED"));
    const ZOL_CString command =
        "oracleasm querydisk -d " + ZOL_shellWord(diskPath(diskPath.first(':') + 1));
    ZOL_CString output;
    if (ZOL_System::executeSysCommand(command, output, "root", true) != 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL",
                                                      command.data(), output.data()));

    const long open = output.last('[');
    const long closed = output.last(']');
    const ZOL_CString numbers =
        closed > open ? output(open + 1, closed - open - 1) : output(open + 1);
    const long comma = numbers.first(',');
    if (open < 0 || closed < 0 || comma < 0)
        throw ZOL_IllegalStateException(L"No device numbers in the answer of oracleasm", SOURCE,
                                        __LINE__);
    return numbers(0, comma).trim() + "_" + numbers(comma + 1).trim();
}
