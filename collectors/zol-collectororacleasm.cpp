/*
 * Works out which physical disks stand behind the failure groups of a database in ASM, and which
 * files in its disk groups the database does not name. Both start from the inherited file lists,
 * whose names are reduced to disk groups; a connection to the ASM instance then tells what these
 * hold, and the answers are joined in memory. Each connection takes its user and instance from
 * mAsmInfo, which a -g overwrites first, and the user is checked before any command is built with
 * it. Root rights are held by a guard while ASM is asked.
 */
#include "collectors/zol-collectororacleasm.h"

#include <map>
#include <vector>

#include "dbcontrol/oracle/zol-oracleasmctl.h"
#include "dbcontrol/oracle/zol-oracleutilfunctions.h"
#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-serialization.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-collectororacleasm";

using NameIterator = ZOL_CollectorApplication::NameIterator;
using FailGroup = ZOL_CollectorOracleASM::FailGroup2Disk;

// Whoever has started the program with the rights of root names this user, and must not work as
// just anybody. All owners of Oracle software on a host have the same primary group.
void requireOwnerOfAsm(const ZOL_CString& user, unsigned int databaseOwner) {
    // Only a set-uid run lends the caller rights that he does not have himself; in other runs the
    // name is taken as given.
    if (!ZOL_isSetUidRun())
        return;
    const unsigned int uid = ZOL_System::getUserID(user);
    // Uid 0 is refused on its own, because root could otherwise pass where its primary group
    // equals that of the database owner.
    if (uid == 0 || ZOL_System::getGroupID(uid) != ZOL_System::getGroupID(databaseOwner))
        throw ZOL_IllegalParameterException(user, "-g", SOURCE, __LINE__);
}

// Of all disks at once, and where that fails, of those that have one.
std::map<ZOL_CString, ZOL_CString> identifiersOf(
    const std::vector<ZOL_CString>& disks, const std::function<void(const ZOL_Exception&)>& tell) {
    std::map<ZOL_CString, ZOL_CString> identifiers;
    try {
        // When this throws, nothing has been assigned, so the loop below starts with an empty map.
        identifiers = ZOL_OracleAsmCtl::getUniqueDiskIdentifiersforASM(disks);
    } catch (const ZOL_Exception&) {
        for (const ZOL_CString& disk : disks)
            try {
                // The right side is evaluated first, so a failing disk leaves no empty entry
                // behind. The callers rely on that: they take a disk that is not in the map as
                // unknown.
                identifiers[disk] = ZOL_OracleAsmCtl::getUniqueDiskIdentifierforASM(disk);
            } catch (const ZOL_Exception& e) {
                // Runs inside the handler, so that a bare throw in tell raises e again and ends
                // the search. When tell returns, the disk is merely absent from the result.
                tell(e);
            }
    }
    return identifiers;
}

// The files of disk groups. One file can have several names.
class AsmFiles {
public:
    explicit AsmFiles(const ZOL_OracleAsmCtl& asmInstance) {
        for (auto file = asmInstance.getUniqueKey2FileNameIter(); file();) {
            mFiles[file.peek()] = file.key();
            mNames[file.key()].push_back(file.peek());
        }
    }

    // With all its names.
    void remove(const ZOL_CString& name) {
        // Names from disk groups that were not asked for are not found here and change nothing.
        const auto file = mFiles.find(name);
        if (file != mFiles.end())
            mNames.erase(file->second);
    }

    bool isEmpty() const { return mNames.empty(); }

    ZOL_List<ZOL_CString> list() const {
        ZOL_List<ZOL_CString> files;
        for (const auto& [file, names] : mNames) {
            ZOL_CString text;
            for (const ZOL_CString& name : names)
                text.append(text.isNull() ? "" : " <-> ").append(name);
            files.append(text);
        }
        return files;
    }

private:
    // From each name to the key of its file. Entries stay after a removal, so a second name of the
    // same file still finds the key and then erases nothing.
    std::map<ZOL_CString, ZOL_CString> mFiles;
    // From the key of a file to all its names. One name used by the database is enough to drop the
    // whole entry.
    std::map<ZOL_CString, std::vector<ZOL_CString>> mNames;
};

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorOracleASM);

// A null -g is fine here: askAsm() then falls back on the default user and instance.
ZOL_CollectorOracleASM::ZOL_CollectorOracleASM(const ZOL_CollectorOraclePlain& database)
    : ZOL_CollectorOraclePlain(database), mAsmInfo(database.getParams()->getASMInfo()) {}

ZOL_CString ZOL_CollectorOracleASM::getDiskGroup(const ZOL_CString& file) {
    return ZOL_OracleUtilFunctions::extractDiskgroupFromAsmPath(file).toUpper();
}

ZOL_Set<ZOL_CString> ZOL_CollectorOracleASM::getDiskGroups(
    std::initializer_list<NameIterator> files) {
    ZOL_Set<ZOL_CString> diskGroups;
    // The iterator is copied, since the elements of an initializer list are const and cannot be
    // advanced.
    for (NameIterator file : files)
        while (file()) {
            // One file outside ASM fails the whole call, so that no caller goes on with only some
            // of the disk groups.
            if (!ZOL_OracleUtilFunctions::isAsmPath(file.peek()))
                throw ZOL_IllegalStateException(
                    ZOL_NlsWrapper_getMessage(6575, "PREINSTALL_NON_ASMFILE", file.peek().data()));
            diskGroups.insert(getDiskGroup(file.peek()));
        }
    return diskGroups;
}

ZOL_OnlyPointer<ZOL_OracleAsmCtl> ZOL_CollectorOracleASM::askAsm() {
    // A given -g is kept in the field and so goes into the stream; a later run without -g connects
    // to the same instance.
    const ZOL_CString given = getParams()->getASMInfo();
    if (!given.isNull())
        setASMInfo(given);
    ZOL_CString user = ASMDEFAULTUSER;
    ZOL_CString instance = ASMDEFAULTINSTANCE;
    if (!mAsmInfo.isNull()) {
        // "grid@+ASM1" gives the user grid and the instance +ASM1.
        ZOL_CTokenizer pieces(mAsmInfo);
        user = pieces("@");
        instance = pieces("@");
    }
    // Compares with the owner as the host knows him, and must come before the name gets into a
    // command for su.
    requireOwnerOfAsm(user, ownerId());
    return ZOL_OnlyPointer<ZOL_OracleAsmCtl>(
        new ZOL_OracleAsmCtl("/bin/su - " + ZOL_shellWord(user) + " -c ", instance, "SYSASM"));
}

ZOL_CollectorOracleASM::FailGroups ZOL_CollectorOracleASM::getFailGroups(
    const ZOL_Collection<ZOL_CString>& diskGroups) {
    // The bare throw is possible because tell is called while the failure is handled. Here one
    // disk without an identifier fails the call, whereas getKnownFailGroups() can leave it out.
    return getKnownFailGroups(diskGroups, [](const ZOL_Exception&) { throw; });
}

ZOL_CollectorOracleASM::FailGroups ZOL_CollectorOracleASM::getKnownFailGroups(
    const ZOL_Collection<ZOL_CString>& diskGroups,
    const std::function<void(const ZOL_Exception&)>& tell) {
    ZOL_OPERATION(APPLICATION_MIN);
    // su changes to another user without a password only for root, so the guard has to exist
    // before ASM is asked.
    const ZOL_UidGuard root = ZOL_UidGuard::root();
    const auto known = askAsm()->getDiskGroups(diskGroups);
    // The paths of all disk groups are gathered first, so that one question can identify them
    // together.
    std::vector<ZOL_CString> paths;
    for (const auto& diskGroup : known)
        for (const auto& [name, disks] : diskGroup.failureGroupToDiskPaths)
            paths.insert(paths.end(), disks.begin(), disks.end());
    const auto identifiers = identifiersOf(paths, tell);

    FailGroups result;
    for (const auto& diskGroup : known) {
        // With external redundancy the failure groups are merged: two of them with one disk each
        // become a single group "external" with two disks.
        const bool isExternal = diskGroup.redundancyType == EXTERNAL_REDUNDANCY;
        FailGroup2Disk all("external");
        all.setIsExternalRedundancy(true);
        for (const auto& [name, disks] : diskGroup.failureGroupToDiskPaths) {
            FailGroup2Disk one(name);
            // Disks without an identifier are skipped, but their failure group still gets into the
            // result, if need be with an empty list of disks.
            for (const ZOL_CString& disk : disks)
                if (const auto known = identifiers.find(disk); known != identifiers.end())
                    (isExternal ? all : one).addDisk(known->second, disk);
            if (!isExternal)
                result.insert(diskGroup.name, one);
        }
        if (isExternal)
            result.insert(diskGroup.name, all);
    }
    return result;
}

ZOL_CollectorOracleASM::FailGroups ZOL_CollectorOracleASM::getLogAndDataFailGroups() {
    ZOL_OPERATION(APPLICATION_MIN);
    // A disk group that holds nothing but control files is not asked about.
    return getFailGroups(getDiskGroups({getDbFiles(), getLogFiles()}));
}

ZOL_CollectorOracleASM::NameIterator ZOL_CollectorOracleASM::getExtraFiles() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_Set<ZOL_CString> diskGroups = getDiskGroups({getDbFiles(), getControlFiles()});

    const ZOL_UidGuard root = ZOL_UidGuard::root();
    const ZOL_OnlyPointer<ZOL_OracleAsmCtl> asmInstance = askAsm();
    for (NameIterator diskGroup(diskGroups); diskGroup();)
        asmInstance->addFilesOfDiskGroupToMaps(diskGroup.peek());
    // Copies what the loop above has gathered, so it must not be built before all disk groups are
    // added.
    AsmFiles files(*asmInstance);
    // Log files do not decide which disk groups are searched, but they may lie in one of them and
    // are no extra files then.
    for (NameIterator ownFiles : {getDbFiles(), getControlFiles(), getLogFiles()})
        while (ownFiles())
            files.remove(ZOL_CString(ownFiles.peek()).toUpper());
    // Asking the database takes its time.
    if (!files.isEmpty()) {
        // The answer can only shorten the list, so it is not needed when nothing is left.
        const ZOL_List<ZOL_CString> furtherFiles = askForFurtherFiles();
        for (NameIterator file(furtherFiles); file();)
            files.remove(ZOL_CString(file.peek()).toUpper());
    }
    // The list has to be in the inherited map before the base class is asked for the iterator.
    mhsPartition2ExtraFiles.insert(ONLY_PARTITION, files.list());
    return ZOL_CollectorOraclePlain::getExtraFiles();
}

ZOL_CString ZOL_CollectorOracleASM::getDBInfo() {
    return headOfInfo() + sectionOfInfo("datafiles: ", getDbFiles()) +
           sectionOfInfo("online redo logs:", getLogFiles()) +
           // Misspelt, but other programs may search for it.
           sectionOfInfo("contolfiles: ", getControlFiles());
}

void ZOL_CollectorOracleASM::writeFields(ZOL_Serialization& stream, unsigned int) const {
    // readFields() must pop the same fields in the same order.
    stream.pushString(mAsmInfo);
}

void ZOL_CollectorOracleASM::readFields(ZOL_Serialization& stream, unsigned int) {
    mAsmInfo = stream.popCString();
}
