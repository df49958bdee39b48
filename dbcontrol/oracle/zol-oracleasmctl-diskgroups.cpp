// Disk groups, their failure groups and disks.
#include <algorithm>

#include "dbcontrol/oracle/zol-oracleasmctl.h"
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

ZOL_CString onlineFailureGroups(unsigned long groupNumber, const char* isOnline = "=") {
    return "select distinct FAILGROUP from v$asm_disk where GROUP_NUMBER = " + number(groupNumber) +
           " AND MODE_STATUS" + isOnline + "'ONLINE'";
}

ZOL_CString redundancyType(unsigned long groupNumber) {
    return "select TYPE from v$asm_diskgroup WHERE GROUP_NUMBER=" + number(groupNumber);
}

// An answer of oracleasm: Disk "VOL1" is a valid ASM disk on device [8,17]
ZOL_CString deviceNumbers(const ZOL_CString& answer) {
    const long open = answer.last('[');
    const long closed = answer.last(']');
    const ZOL_CString numbers =
        closed > open ? answer(open + 1, closed - open - 1) : answer(open + 1);
    const long comma = numbers.first(',');
    if (open < 0 || closed < 0 || comma < 0)
        throw ZOL_IllegalStateException(L"No device numbers in the answer of oracleasm", SOURCE,
                                        __LINE__);
    return numbers(0, comma).trim() + "_" + numbers(comma + 1).trim();
}

}  // namespace

// Number 0 stands for disk groups that this instance has not mounted. Each mount may give another
// number: an old one would lead to the disks and files of another disk group.
void ZOL_OracleAsmCtl::updateGroupNameToNrMapping() {
    ZOL_OPERATION(APPLICATION_MIN);
    takeGroupNumbers(ask(GROUP_NUMBERS_QUERY, 60));
}

void ZOL_OracleAsmCtl::takeGroupNumbers(const ZOL_SqlAnswer& answer) {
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
    return ask(redundancyType(groupNumber), 10).lastWordOfFirstLine();
}

ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::getFailureGroupsOfGroup(unsigned long groupNumber,
                                                                  bool isOnline) {
    ZOL_OPERATION(APPLICATION_MIN);
    return askForWords(onlineFailureGroups(groupNumber, isOnline ? "=" : "!="), 40);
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

std::vector<ZOL_OracleAsmCtl::DiskGroup> ZOL_OracleAsmCtl::getDiskGroups(
    const ZOL_Collection<ZOL_CString>& names) {
    ZOL_OPERATION(APPLICATION_MIN);
    std::vector<ZOL_CString> questions;
    for (NameListIterator name(names); name();) {
        const unsigned long groupNumber = getGroupNumberOfDiskGroup(name.peek());
        questions.push_back(redundancyType(groupNumber));
        questions.push_back(onlineFailureGroups(groupNumber));
        questions.push_back("select FAILGROUP, path from v$asm_disk where GROUP_NUMBER = " +
                            number(groupNumber));
    }
    const std::vector<ZOL_SqlAnswer> answers = askTogether(questions);
    auto answer = answers.begin();
    std::vector<DiskGroup> diskGroups;
    for (NameListIterator name(names); name();) {
        DiskGroup& diskGroup = diskGroups.emplace_back();
        diskGroup.name = name.peek();
        diskGroup.redundancyType = (answer++)->lastWord();
        for (const ZOL_CString& failureGroup : (answer++)->words())
            diskGroup.failureGroupToDiskPaths[failureGroup];
        for (const ZOL_CString& disk : (answer++)->values()) {
            const ZOL_CString failureGroup = ZOL_SqlAnswer::wordsOf(disk).front();
            const ZOL_CString path = disk(failureGroup.length()).trim();
            const auto found = diskGroup.failureGroupToDiskPaths.find(failureGroup);
            // A disk that is missing has no path.
            if (found != diskGroup.failureGroupToDiskPaths.end() && !path.isNull())
                found->second.push_back(path);
        }
    }
    return diskGroups;
}

// Number 0 stands for all disk groups that are not mounted, and so it does for their disks.
ZOL_SqlAnswer ZOL_OracleAsmCtl::askForDisks(const char* column, const ZOL_CString& diskGroup) {
    const std::vector<ZOL_SqlAnswer> answers = askTogether(
        {"SELECT name from v$asm_diskgroup WHERE group_number = 0",
         ZOL_CString("select d.") + column +
             " from V$ASM_DISK d, V$ASM_DISKGROUP dg WHERE dg.name=" + ZOL_sqlLiteral(diskGroup) +
             " AND dg.group_number = d.group_number"});
    const ZOL_SqlAnswer::Texts dismounted = answers[0].values();
    if (dismounted.size() > 1 &&
        std::find(dismounted.begin(), dismounted.end(), diskGroup) != dismounted.end())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9086, "ASM_DISKS_UNKNOWN", diskGroup.data()));
    return answers[1];
}

ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::getAllDiskPathsforGroup(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    Names paths;
    for (const ZOL_CString& path : askForDisks("PATH", diskGroup).values())
        paths.append(path);
    return paths;
}

void ZOL_OracleAsmCtl::collectAllDiskLabelsforGroup(const ZOL_CString& diskGroup, NameMap& labels) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_SqlAnswer answer = askForDisks("LABEL", diskGroup);
    labels.removeAll(diskGroup);
    for (const ZOL_CString& label : answer.values())
        labels.insert(diskGroup, label);
}

ZOL_CString ZOL_OracleAsmCtl::getUniqueDiskIdentifierforASM(const ZOL_CString& diskPath) {
    return getUniqueDiskIdentifiersforASM({diskPath}).at(diskPath);
}

std::map<ZOL_CString, ZOL_CString> ZOL_OracleAsmCtl::getUniqueDiskIdentifiersforASM(
    const std::vector<ZOL_CString>& diskPaths) {
    ZOL_OPERATION(APPLICATION_MIN);
    const auto question = [](const ZOL_CString& label) {
        return "oracleasm querydisk -d " + label;
    };
    const ZOL_CString separator = "printf " + ZOL_shellQuoted(ZOL_SqlAnswer::SEPARATOR);
    ZOL_CString labels;
    for (const ZOL_CString& path : diskPaths) {
        if (path.index("ORCL:") != 0)
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1219, "ASMLIB_NOT_USED"));
        labels += " " + ZOL_shellWord(path(path.first(':') + 1));
    }
    if (labels.isNull())
        return {};
    ZOL_UserCommand tool("for label in" + labels + "; do " + separator + "; " +
                             question("\"$label\"") + " || echo \"ERROR: exit code $?\"; done; " +
                             separator,
                         "root", ZOL_UserCommand::LANG_C);

    std::map<ZOL_CString, ZOL_CString> identifiers;
    const std::vector<ZOL_SqlAnswer> answers =
        ZOL_SqlAnswer(tool.answer()).answers(diskPaths.size());
    for (size_t i = 0; i < answers.size(); ++i) {
        if (answers[i].tellsError())
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
                1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL",
                question(diskPaths[i](diskPaths[i].first(':') + 1)).data(),
                answers[i].text().data()));
        identifiers[diskPaths[i]] = deviceNumbers(answers[i].text());
    }
    return identifiers;
}
