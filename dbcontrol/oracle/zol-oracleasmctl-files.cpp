// The files and volumes of disk groups.
#include "dbcontrol/oracle/zol-oracleasmctl.h"
#include "dbcontrol/oracle/zol-sqlanswer.h"
#include "dbcontrol/oracle/zol-sqltext.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-oracleasmctl";

void trace(ZOL_OracleAsmCtl::NameIterator pair, const char* between) {
    while (ZOL_DefaultTrace::isTraced(APPLICATION_MIN) && pair())
        ZOL_TRACE(APPLICATION_MIN, pair.key() << between << pair.peek());
}

}  // namespace

// Walks from the root of the disk group down through its directories. A row is the number of a
// file, its incarnation and one of its paths, which may hold blanks. It may take several lines.
void ZOL_OracleAsmCtl::addFilesOfDiskGroupToMaps(const ZOL_CString& diskGroup) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_SqlAnswer answer =
        ask("SELECT file_number,file_incarnation,SYS_CONNECT_BY_PATH(name, '/') full_name "
            "FROM (SELECT type,file_number,file_incarnation,system_created,parent_index,name,"
            "reference_index,alias_directory from v$asm_alias left outer join v$asm_file using "
            "(group_number,file_number) where group_number=" +
                ZOL_System::toCString(getGroupNumberOfDiskGroup(diskGroup)) +
                ") where type is not null START WITH (MOD(parent_index, POWER(2, 24)))=0 "
                "CONNECT BY PRIOR reference_index=parent_index",
            10000);
    ZOL_SqlAnswer::Texts numbers;
    for (const ZOL_CString& line : answer.values()) {
        const long path = line.first('/');
        for (const ZOL_CString& number : ZOL_SqlAnswer::wordsOf(path < 0 ? line : line(0, path)))
            numbers.push_back(number);
        if (path < 0 || numbers.size() < 2)
            continue;
        const ZOL_CString fileName = "+" + diskGroup + line(path).toUpper();
        const ZOL_CString uniqueKey = numbers[0] + "." + numbers[1];
        mUniqueKey2FileName.insert(uniqueKey, fileName);
        mFileName2UniqueKey.insert(fileName, uniqueKey);
        numbers.clear();
    }
    trace(getUniqueKey2FileNameIter(), " -> ");
    trace(getFileName2UniqueKeyIter(), " -> ");
}

ZOL_OracleAsmCtl::NameIterator ZOL_OracleAsmCtl::getFileName2UniqueKeyIter() const {
    return NameIterator(mFileName2UniqueKey);
}

ZOL_OracleAsmCtl::NameIterator ZOL_OracleAsmCtl::getUniqueKey2FileNameIter() const {
    return NameIterator(mUniqueKey2FileName);
}

ZOL_OracleAsmCtl::Names ZOL_OracleAsmCtl::getAllFilesOfGroup(unsigned long groupNumber) {
    ZOL_OPERATION(APPLICATION_MIN);
    return askForWords(
        "select NAME from v$asm_alias where GROUP_NUMBER = " + ZOL_System::toCString(groupNumber) +
            " AND ALIAS_DIRECTORY='N' AND SYSTEM_CREATED='Y'",
        48);
}

ZOL_CString ZOL_OracleAsmCtl::getFileNameFromFileNr(unsigned long fileNumber,
                                                    unsigned long groupNumber) {
    ZOL_OPERATION(APPLICATION_MIN);
    return ask("select NAME from v$asm_alias where FILE_NUMBER = " +
                   ZOL_System::toCString(fileNumber) + " and GROUP_NUMBER = " +
                   ZOL_System::toCString(groupNumber) + " and SYSTEM_CREATED='Y'",
               48)
        .lastWord();
}

unsigned long ZOL_OracleAsmCtl::getFileNrForFileInGroup(const ZOL_CString& fileName,
                                                        unsigned long groupNumber) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_SqlAnswer answer =
        ask("select FILE_NUMBER from v$asm_alias where NAME = " + ZOL_sqlLiteral(fileName) +
                " and GROUP_NUMBER = " + ZOL_System::toCString(groupNumber),
            20);
    return ZOL_System::atoUINT64(answer.lastWord().data(), 10);
}

// A mount path that is missing leaves its place behind the device empty. So every line feed stays
// with the word before it, or stands for such a place.
void ZOL_OracleAsmCtl::getVolumeDeviceAndMountPath(unsigned long groupNumber, NameMap& volumes) {
    ZOL_OPERATION(APPLICATION_MIN);
    volumes.clear();
    const ZOL_SqlAnswer answer =
        ask("SELECT volume_device, mountpath from v$asm_volume WHERE group_number = " +
                ZOL_System::toCString(groupNumber),
            256);
    ZOL_CTokenizer places(answer.text().replaceAll("\n", "\n "));
    ZOL_CString device;
    for (ZOL_CString place = places(" "); !place.isNull(); place = places(" ")) {
        const ZOL_CString word = place.trim();
        if (device.isNull()) {
            device = word;
        } else {
            volumes.insert(device, word.isNull() ? "Not registered" : word);
            device = "";
        }
    }
    trace(NameIterator(volumes), " , ");
}
