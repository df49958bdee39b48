/*
 * Picks the check for the kind of database and judges on each host how its files are spread over
 * volume groups. getInstance() creates the variant; validate() traces the surroundings, empties
 * the state of an earlier run, lets doValidate() apply the rules and turns their answers into a
 * status. A rule returns true for a problem, and doValidate() collects the answers in mFindings.
 * What cannot be read is no finding but clears mIsAllReadable, and compileOverallStatus() weighs
 * both.
 */
#include "checker/zol-volumelayoutcheck.h"

#include "checker/zol-volumelayoutcheckkv7.h"
#include "checker/zol-volumelayoutcheckora.h"
#include "checker/zol-volumelayoutcheckoraasm.h"
#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectorfactory.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-volumelayoutcheck";

using Os = ZOL_CollectorOs;
using NameIterator = ZOL_UnsafeCollectionIterator<ZOL_CString>;

template <class Variant>
ZOL_OnlyPointer<ZOL_VolumeLayoutCheck> make(ZOL_CheckerCmdline& params) {
    return ZOL_OnlyPointer<ZOL_VolumeLayoutCheck>(new Variant(params));
}

}  // namespace

// The first match decides, so ASM is asked about only for a database that is neither KV7 nor in
// the ORACLE_SAP environment. What matches nothing is treated as Oracle on file systems.
ZOL_OnlyPointer<ZOL_VolumeLayoutCheck> ZOL_VolumeLayoutCheck::getInstance(
    ZOL_CheckerCmdline& params) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CollectorFactory& factory = ZOL_CollectorFactory::instance();
    // Raises for a user without a database.
    const ZOL_CollectorApplication* database = factory.createApplication(params);
    if (factory.isKv7Environment(params))
        return make<ZOL_VolumeLayoutCheckKv7>(params);
    if (factory.getAppEnvironment(params) ==
        ZOL_CollectorFactory::APPENVIRONMENT_NAME[ZOL_CollectorFactory::ORACLE_SAP])
        return make<ZOL_VolumeLayoutCheckOraSap>(params);
    if (isOnAsm(*database))
        return make<ZOL_VolumeLayoutCheckOraASM>(params);
    return make<ZOL_VolumeLayoutCheckOraPlain>(params);
}

ZOL_CString ZOL_VolumeLayoutCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    traceEnv();
    // Both members outlive a run: without the reset a second validate() would still count the
    // findings of the first.
    mFindings.clear();
    mIsAllReadable = true;
    doValidate();
    return compileOverallStatus();
}

// A finding outweighs something unreadable. The answers false and true give FAILED in either case;
// false and false give ERROR if something was unreadable and PASSED if not, as does an empty list.
ZOL_CString ZOL_VolumeLayoutCheck::compileOverallStatus() const {
    const ZOL_CString status = mFindings.contains(true) ? FAILED : mIsAllReadable ? PASSED : ERROR;
    ZOL_TRACE(APPLICATION_MIN, "Set overall status to " << status);
    return status;
}

void ZOL_VolumeLayoutCheck::doValidate() {
    ZOL_OPERATION(APPLICATION_MIN);
    mFindings.append(checkForOsError());
    mFindings.append(checkForUnexpectedFsType());
    auto host = getApp()->getHosts();
    while (host()) {
        const Names listVgData = getOs()->getVgList(Os::DATA_FILE, host.key());
        const Names listVgLog = getOs()->getVgList(Os::REDOLOG_FILE, host.key());
        const bool isShared = validateDataLogVG(listVgData, listVgLog, host.key());
        mFindings.append(isShared);
        mFindings.append(validateRootVG(listVgData, listVgLog, host.key()));
        mFindings.append(checkForBadFileSystems(host.key()));
        const bool isForbidden = validateForbiddenFolders(listVgData, listVgLog, host.key());
        mFindings.append(isForbidden);
        // Both flags are fixed by now, so the loop either visits all partitions of the host or
        // does not start. Findings about the root volume group or foreign file systems do not lead
        // here by themselves.
        for (NameIterator partition(host.peek()); (isShared || isForbidden) && partition();)
            reportWaysOut(partition.peek(), host.key());
    }
}

// Every data group is compared with every log group, since areCopiedTogether() can also join
// groups of different names: two data and three log groups make six questions. Equal names are
// looked at more closely, different ones are reported as a pair.
bool ZOL_VolumeLayoutCheck::validateDataLogVG(const Names& listVgData, const Names& listVgLog,
                                              const ZOL_CString& host) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "check if one VG is in the Log and Data VG list");
    bool isErrorFound = false;
    NameIterator volumeGroup(listVgData);
    while (volumeGroup()) {
        NameIterator logVolumeGroup(listVgLog);
        while (logVolumeGroup()) {
            const ZOL_CString data = volumeGroup.peek();
            const ZOL_CString log = logVolumeGroup.peek();
            if (!getOs()->areCopiedTogether(data, Os::DATA_FILE, log, Os::REDOLOG_FILE, host))
                continue;
            isErrorFound = true;
            if (data == log)
                examineSharedVG(data, host);
            else
                reportSharedVG(data + " and " + log, host);
        }
    }
    return isErrorFound;
}

// A file system with both kinds of files is reported by itself. What remains can still hold data
// here and logs there.
void ZOL_VolumeLayoutCheck::examineSharedVG(const ZOL_CString& volumeGroup,
                                            const ZOL_CString& host) {
    ZOL_TRACE(APPLICATION_MIN, "VG Layout check failed. Now try to figure out what's wrong");
    ZOL_TRACE_VALUE(APPLICATION_MIN, volumeGroup.data());
    const Os::NameSets& dataFiles = getOs()->getMhsMountPoint2FileList(host, Os::DATA_FILE);
    const Os::NameSets& logFiles = getOs()->getMhsMountPoint2FileList(host, Os::REDOLOG_FILE);
    ZOL_TRACE_VALUE(APPLICATION_MIN, dataFiles.entries());
    ZOL_TRACE_VALUE(APPLICATION_MIN, logFiles.entries());
    ZOL_List<ZOL_CString> mountPoints;
    getOs()->getMountPointsFromVg(volumeGroup, Os::DATA_FILE, mountPoints, host);
    // Only file systems with one kind of files are counted. With /a holding data, /b logs and /c
    // both, /c is reported by itself and the counters end at 1 and 1, so the group is reported
    // too. With /a and /c alone they end at 1 and 0, and the message about /c suffices.
    int amountOfDataFs = 0;
    int amountOfLogFs = 0;
    NameIterator mountPoint(mountPoints);
    while (mountPoint()) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, mountPoint.peek().data());
        const bool holdsData = dataFiles.contains(mountPoint.peek());
        const bool holdsLogs = logFiles.contains(mountPoint.peek());
        if (holdsData && holdsLogs) {
            reportSharedFileSystem(mountPoint.peek(), volumeGroup, host);
            continue;
        }
        amountOfDataFs += holdsData;
        amountOfLogFs += holdsLogs;
    }
    ZOL_TRACE_VALUE(APPLICATION_MIN, amountOfDataFs);
    ZOL_TRACE_VALUE(APPLICATION_MIN, amountOfLogFs);
    if (amountOfDataFs > 0 && amountOfLogFs > 0)
        reportSharedVG(volumeGroup, host);
}

// There is no early return after the first hit: data, log and control files each get their own
// message. A host without a known root volume group has no finding here.
bool ZOL_VolumeLayoutCheck::validateRootVG(const Names& listVgData, const Names& listVgLog,
                                           const ZOL_CString& host) {
    ZOL_OPERATION(APPLICATION_MIN);
    const Os::VolumeGroup* root = getOs()->getRootVg(host);
    if (!root)
        return false;
    const bool holdsData = listVgData.contains(root->getName());
    if (holdsData) {
        ZOL_TRACE(APPLICATION_MIN, "Data DB files detected that reside in the root VG");
        reportFilesInRootVG(*root, Os::DATA_FILE, host);
    }
    const bool holdsLogs = listVgLog.contains(root->getName());
    if (holdsLogs) {
        ZOL_TRACE(APPLICATION_MIN, "Some Log DB files are resided on the root VG");
        reportFilesInRootVG(*root, Os::REDOLOG_FILE, host);
    }
    // Only databases on the local host have them.
    const bool holdsControlFiles =
        isLocal(host) && getOs()->getVgList(Os::CONTROL_FILE, host).contains(root->getName());
    if (holdsControlFiles)
        reportFilesInRootVG(*root, Os::CONTROL_FILE, host);
    return holdsData || holdsLogs || holdsControlFiles;
}

bool ZOL_VolumeLayoutCheck::checkForBadFileSystems(const ZOL_CString& host) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!getOs()->hasBadFileSystems(host))
        return false;
    Os::Names fileSystems = getOs()->getBadFileSystemsHash(host);
    const bool isSystemFound = takeOutSystem(fileSystems, host);
    // reportBadFileSystems() must stand on the left: behind a true isSystemFound it would be
    // skipped, and its messages with it.
    return reportBadFileSystems(fileSystems, host) || isSystemFound;
}

// Where files of the database lie with the system, they have to move, not the system. Those in the
// root volume group are told already.
bool ZOL_VolumeLayoutCheck::takeOutSystem(Os::Names& fileSystems, const ZOL_CString& host) {
    const Os::VolumeGroup* root = getOs()->getRootVg(host);
    const ZOL_CString rootGroup = root ? root->getName() : "";
    Names besideSystem;
    // The loop walks a copy because it removes entries from fileSystems.
    const Os::Names all = fileSystems;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> fileSystem(all);
    while (fileSystem()) {
        // An entry placed at / is removed and remembered for one common message. One in the root
        // group, by its place or by a name that begins with the group's device directory, is
        // removed silently. With vg00 as root group, /dev/vg00/lv1 matches at position 0, while
        // /dev/vg001/lv1 does not because of the closing slash. All others stay for
        // reportBadFileSystems().
        if (fileSystem.peek() == "/")
            besideSystem.insert(fileSystem.key());
        else if (!root || (fileSystem.peek() != rootGroup &&
                           fileSystem.key().index("/dev/" + rootGroup + "/") != 0))
            continue;
        fileSystems.remove(fileSystem.key());
    }
    if (!besideSystem.isEmpty())
        reportFilesBesideSystem(besideSystem, host);
    return !besideSystem.isEmpty();
}

bool ZOL_VolumeLayoutCheck::reportBadFileSystems(const Os::Names& fileSystems,
                                                 const ZOL_CString& host) {
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> fileSystem(fileSystems);
    bool isErrorFound = false;
    while (fileSystem()) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, fileSystem.key().data());
        // A null place marks a key that is the reason for a failure, not a file system. It is
        // reported but does not make the result true, so alone it leads to ERROR, not FAILED.
        if (fileSystem.peek().isNull()) {
            mIsAllReadable = false;
            reportUnreadable(fileSystem.key(), host);
            continue;
        }
        isErrorFound = true;
        reportBadFileSystem(fileSystem.key(), fileSystem.peek(), host);
    }
    return isErrorFound;
}

// Each forbidden path is traced to its volume group on this host and compared with both lists. An
// empty set of paths, the answer of ZOL_CollectorApplication itself, gives no finding.
bool ZOL_VolumeLayoutCheck::validateForbiddenFolders(const Names& listVgData,
                                                     const Names& listVgLog,
                                                     const ZOL_CString& host) {
    ZOL_OPERATION(APPLICATION_MIN);
    const Names forbiddenFiles = getApp()->getForbiddenFiles();
    ZOL_TRACE_VALUE(APPLICATION_MIN, listVgData.entries());
    ZOL_TRACE_VALUE(APPLICATION_MIN, listVgLog.entries());
    ZOL_TRACE_VALUE(APPLICATION_MIN, forbiddenFiles.entries());
    bool isErrorFound = false;
    NameIterator path(forbiddenFiles);
    while (path()) {
        const ZOL_CString forbiddenVg = getOs()->getForbiddenVg(path.peek(), host);
        ZOL_TRACE_VALUE(APPLICATION_MIN, forbiddenVg.data());
        if (!listVgData.contains(forbiddenVg) && !listVgLog.contains(forbiddenVg))
            continue;
        ZOL_TRACE(APPLICATION_MIN, "File or folder resides on data or log VG");
        isErrorFound = true;
        reportForbiddenFolder(path.peek(), forbiddenVg, host);
    }
    return isErrorFound;
}
