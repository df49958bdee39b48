/*
 * Gathers the storage layout of a database and reports what is wrong with it. collect stores the
 * database and, unless it is in ASM, a storage collector that it fills; the other methods read
 * their findings from that collector. The two checkFor methods write messages and return whether
 * there was a finding, while reportWaysOut merely adds a warning to a finding made elsewhere.
 */
#include "checker/zol-layoutcheck.h"

#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectororacleasm.h"
#include "collectors/zol-collectoros.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-layoutcheck";

using Os = ZOL_CollectorOs;

}  // namespace

// The database comes first because it decides whether there are file systems to follow. For ASM
// mpOs stays null, and getOs raises until collectAsmDisks has run.
void ZOL_LayoutCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CollectorFactory& factory = ZOL_CollectorFactory::instance();
    // Raises for a user without a database.
    mpApp = factory.createApplication(*getParams());
    if (isOnAsm(*mpApp))
        return;
    mpOs = factory.createOs(*getParams());
    // collectData works on the files handed over here, so the order of the two calls must stay.
    mpOs->loadFiles(mpApp);
    mpOs->collectData();
}

bool ZOL_LayoutCheck::isOnAsm(const ZOL_CollectorApplication& database) {
    return database.instanceOf(ZOL_CollectorOracleASM::className);
}

bool ZOL_LayoutCheck::isLocal(const ZOL_CString& host) {
    return host == Os::LOCALHOST;
}

// Compares the files found for the partition with those that the database names itself, first for
// data files and then for logs, and puts the surplus of both into one warning. Without a surplus
// nothing is written.
void ZOL_LayoutCheck::reportWaysOut(const ZOL_CString& partition, const ZOL_CString& host) {
    ZOL_CString ways;
    for (const Os::FILE_TYPE type : {Os::DATA_FILE, Os::REDOLOG_FILE}) {
        const ZOL_List<ZOL_CString> files = getOs()->getFilesOf(*getApp(), partition, host, type);
        const auto* named = type == Os::DATA_FILE ? getApp()->peekDbFiles(partition)
                                                  : getApp()->peekLogFiles(partition);
        // Relies on getFilesOf listing the files named by the database first. If it returns 5
        // files and the database names 3, those at index 3 and 4 are reported.
        for (long i = named->entries(); i < files.entries(); ++i)
            ways.append(files[i]).append("\n");
    }
    if (!ways.isNull())
        ZOL_DefaultLog::writeWarning(ZOL_NlsWrapper_getMessage(9159, "WAYS_OUT", ways.data()));
}

// Writes one message for each host, with its files together in it. The local host has a message of
// its own that leaves out the host.
bool ZOL_LayoutCheck::checkForOsError() {
    ZOL_OPERATION(APPLICATION_MIN);
    const Os::NameSets& files = getOs()->getOsErrorFileList();
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_Set<ZOL_CString>> host(files);
    while (host()) {
        ZOL_TRACE_VALUE(APPLICATION_MIN, host.key().data());
        const ZOL_CString names = ZOL_linesOf(host.peek().getUnsafeCollectionIterator());
        ZOL_DefaultLog::writeMessage(
            isLocal(host.key())
                ? ZOL_NlsWrapper_getMessage(9021, "PREINSTALL_OS_FOR_FILE_FAILED", names.data())
                : ZOL_NlsWrapper_getMessage(9059, "PREINSTALL_OS_FOR_FILE_FAILED_ON_HOST",
                                            host.key().data(), names.data()));
    }
    return !files.isEmpty();
}

// Unlike checkForOsError this writes one message for each mount point, with the type found there.
bool ZOL_LayoutCheck::checkForUnexpectedFsType() {
    ZOL_OPERATION(APPLICATION_MIN);
    const Os::Map<Os::Names>& hosts = getOs()->getBadFsTypeList();
    ZOL_UnsafeMapIterator<ZOL_CString, Os::Names> host(hosts);
    while (host()) {
        ZOL_TRACE(APPLICATION_MIN, "Bad filesystem type found for host " << host.key());
        ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> mountPoint(host.peek());
        while (mountPoint()) {
            // Kept without the host for the caller's result text, so a path that is bad on two
            // hosts is in the list twice.
            mUnexpectedMountPoints.append(mountPoint.key());
            ZOL_DefaultLog::writeMessage(
                isLocal(host.key())
                    ? ZOL_NlsWrapper_getMessage(9036, "FILESYSTEMTYPE_MISMATCH",
                                                mountPoint.key().data(), mountPoint.peek().data())
                    : ZOL_NlsWrapper_getMessage(9060, "FILESYSTEMTYPE_MISMATCH_ON_HOST",
                                                mountPoint.key().data(), host.key().data(),
                                                mountPoint.peek().data()));
        }
    }
    return !hosts.isEmpty();
}
