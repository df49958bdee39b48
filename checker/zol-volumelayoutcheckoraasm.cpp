/*
 * Judges an Oracle database in ASM by its disk groups and LUNs; the volume group rules of the base
 * class are not run. The inherited validate() resets the findings and calls doValidate(), which
 * first sets mIsWholeInAsm and compares the disk groups of data and log files. Only when all files
 * lie in ASM does it map the database's disks to LUNs with traceLuns() and hand that map to
 * validateSharing() and validateContents(). In the end mIsWholeInAsm can override the status.
 */
#include "checker/zol-volumelayoutcheckoraasm.h"

#include "collectors/zol-collectororacleasm.h"
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-lines.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-volumelayoutcheckoraasm";

using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;
using Os = ZOL_CollectorOs;

// Empty for a file outside ASM.
ZOL_CString diskGroupOf(const ZOL_CString& file) {
    return ZOL_OracleUtilFunctions::isAsmPath(file) ? ZOL_CollectorOracleASM::getDiskGroup(file)
                                                    : ZOL_CString();
}

}  // namespace

ZOL_CString ZOL_VolumeLayoutCheckOraASM::validate() {
    // This must run first, as doValidate() sets mIsWholeInAsm on the way. ERROR then replaces even
    // FAILED, though the messages have been written.
    const ZOL_CString result = ZOL_VolumeLayoutCheckOra::validate();
    return mIsWholeInAsm ? result : ERROR;
}

void ZOL_VolumeLayoutCheckOraASM::doValidate() {
    ZOL_OPERATION(APPLICATION_MIN);
    mIsWholeInAsm = true;
    // &= does not short-circuit, so each list is checked and reports its first file outside ASM:
    // one stray control file and two stray data files give two messages.
    for (const NameIterator& files :
         {getApp()->getControlFiles(), getApp()->getDbFiles(), getApp()->getLogFiles()})
        mIsWholeInAsm &= checkASMFiles(files);

    Names dataDiskGroups;
    for (NameIterator file = getApp()->getDbFiles(); file();)
        dataDiskGroups.insert(diskGroupOf(file.peek()));
    for (NameIterator file = getApp()->getLogFiles(); file();) {
        const ZOL_CString diskGroup = diskGroupOf(file.peek());
        // A data file outside ASM puts a null name into dataDiskGroups; without the isNull() test
        // a log file outside ASM would match it.
        if (diskGroup.isNull() || !dataDiskGroups.contains(diskGroup))
            continue;
        mFindings.append(true);
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(6577, "PREINSTALL_ASM_LOGINDATA",
                                                             file.peek().data(), diskGroup.data()));
    }
    if (mIsWholeInAsm) {
        const DisksByLun luns = traceLuns();
        validateSharing(luns, dataDiskGroups);
        validateContents(luns);
    }
}

// A disk that fails does not stop the others: attempt() keeps the text of the exception and the
// loop goes on. If collectAsmDisks() throws, there are no fail groups to walk and the map stays
// empty.
ZOL_VolumeLayoutCheckOraASM::DisksByLun ZOL_VolumeLayoutCheckOraASM::traceLuns() {
    DisksByLun luns;
    ZOL_CString failures;
    const auto addFailure = [&failures](const ZOL_Exception& e) {
        const ZOL_CString text = e.getMessage().toAscii();
        if (!failures.contains(text))
            failures.append(text);
    };
    const auto attempt = [&addFailure](const auto& work) {
        try {
            work();
        } catch (const ZOL_Exception& e) {
            addFailure(e);
        }
    };
    auto& database = ZOL_CollectorOracleASM::cast(*getApp());
    const Names judged = database.getDiskGroups({database.getDbFiles(), database.getLogFiles()});
    FailGroups failGroups;
    attempt([&] {
        collectAsmDisks();
        failGroups = database.getKnownFailGroups(
            database.getDiskGroups(
                {database.getDbFiles(), database.getLogFiles(), database.getControlFiles()}),
            addFailure);
    });
    ZOL_UnsafeMapIterator<ZOL_CString, FailGroup> group(failGroups);
    while (group())
        for (NameIterator disk(group.peek().getDisks()); disk();)
            attempt([&] {
                // Disks on the same LUN share one entry. getLun() is evaluated before the entry is
                // made, so a failure there leaves no empty one behind.
                OwnDisks& own = luns[getLun(group.peek(), disk.peek())->getBlockDevicePath()];
                own.names.insert(group.peek().getAsmName(disk.peek()));
                // A disk group with control files alone is not in judged: its disk is named, but
                // diskGroups gets nothing from it.
                if (judged.contains(group.key()))
                    own.diskGroups.insert(group.key());
            });
    if (!failures.isNull())
        ZOL_DefaultLog::writeWarning(
            ZOL_NlsWrapper_getMessage(9089, "LUNS_UNKNOWN", failures.data()));
    return luns;
}

void ZOL_VolumeLayoutCheckOraASM::validateSharing(const DisksByLun& luns,
                                                  const Names& dataDiskGroups) {
    ZOL_OPERATION(APPLICATION_MIN);
    for (const auto& [lun, own] : luns) {
        Names data, logs;
        // own.diskGroups holds only groups with data or log files, so whatever is not in
        // dataDiskGroups must hold logs. DATA and RECO on one LUN, with data files just in DATA,
        // become {DATA} and {RECO}: a finding.
        for (NameIterator diskGroup(own.diskGroups); diskGroup();)
            (dataDiskGroups.contains(diskGroup.peek()) ? data : logs).insert(diskGroup.peek());
        if (data.isEmpty() || logs.isEmpty())
            continue;
        mFindings.append(true);
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(
            9088, "DISK_GROUPS_SHARE_LUN", logs.first().data(), data.first().data(), lun.data()));
    }
}

void ZOL_VolumeLayoutCheckOraASM::validateContents(const DisksByLun& luns) {
    ZOL_OPERATION(APPLICATION_MIN);
    Os::Names foreign;
    std::set<ZOL_CString> volumeGroups;
    for (const auto& [lun, own] : luns) {
        if (own.diskGroups.isEmpty())
            continue;
        Names asmDisks;
        const Os::Names fileSystems = getOs()->getFileSystemsOnLun(lun, volumeGroups);
        ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> fileSystem(fileSystems);
        while (fileSystem())
            if (fileSystem.peek() == "oracleasm")
                asmDisks.insert(fileSystem.key());
            else
                foreign.insert(fileSystem.key(), fileSystem.peek());
        // ASM may know a disk by another path to the LUN, so only their number tells.
        if (asmDisks.entries() <= own.names.entries())
            continue;
        // Three ASM disks on the LUN against two of the database's own arrive here; two against
        // two do not, whatever their names.
        mFindings.append(true);
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(
            9148, "FOREIGN_ASM_DISKS", ZOL_linesOf(asmDisks.getUnsafeCollectionIterator()).data(),
            ZOL_linesOf(own.names.getUnsafeCollectionIterator()).data()));
    }
    // The group serves as its own place, because reportBadFileSystems() takes an entry with a null
    // place for an unreadable one.
    for (const ZOL_CString& volumeGroup : volumeGroups)
        foreign.insert(volumeGroup, volumeGroup);
    mFindings.append(reportBadFileSystems(foreign, Os::LOCALHOST));
}

// An empty list counts as lying in ASM.
bool ZOL_VolumeLayoutCheckOraASM::checkASMFiles(NameIterator files) {
    ZOL_OPERATION(APPLICATION_MIN);
    while (files()) {
        if (ZOL_OracleUtilFunctions::isAsmPath(files.peek()))
            continue;
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(6575, "PREINSTALL_NON_ASMFILE", files.peek().data()));
        return false;
    }
    return true;
}
