/*
 * Gathers the names of the database's files from the application and ties them to mount points.
 * loadFiles comes first: it stores the names under their host, or under LOCALHOST where the
 * database is not partitioned, with no mount point yet. The addFiles overloads without a host, and
 * resolve, then pass names to addFileToListOfFs and take the mount point from its result. The
 * lists filled here are also the ones that collectHosts later hands to the other hosts.
 */
#include "collectors/zol-collectorapplication.h"
#include "collectors/zol-collectoros.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

using Files = ZOL_UnsafeCollectionIterator<ZOL_CString>;

// The test moves the iterator onto the first file, so whoever reads the list afterwards has to
// reset it, as addFiles does.
bool isEmpty(Files& files) {
    files.reset(true);
    return !files();
}

// A host can hold several partitions, and their files end up in one list: partitions 0 and 1 on
// one host share its entry. A partition without files only causes a message. addFiles still runs
// for it and creates the host's entry, which later lookups demand.
void loadFilesOfPartitions(ZOL_CollectorOs& layout, ZOL_CollectorApplication& application) {
    const ZOL_CString database = layout.getParams()->getDbName();
    auto host = application.getHosts();
    while (host()) {
        ZOL_UnsafeCollectionIterator<ZOL_CString> partition(host.peek());
        while (partition()) {
            const ZOL_CString number = partition.key();
            Files dataFiles = application.getDbFiles(number);
            if (isEmpty(dataFiles))
                ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
                    9051, "PREINSTALL_NO_DATAFILES_FOR_PARTITION", number.data(), database.data()));
            Files logFiles = application.getLogFiles(number);
            if (isEmpty(logFiles))
                ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
                    9052, "PREINSTALL_NO_LOGFILES_FOR_PARTITION", number.data(), database.data()));
            layout.addFiles(host.key(), dataFiles, ZOL_CollectorOs::DATA_FILE);
            layout.addFiles(host.key(), logFiles, ZOL_CollectorOs::REDOLOG_FILE);
        }
        // One partition, the first, stands for the host. collectHosts walks the keys of this map,
        // so a host with several partitions is still asked once.
        layout.addPartitionForHost(host.key(), host.peek().first());
    }
}

void loadFilesOfDatabase(ZOL_CollectorOs& layout, ZOL_CollectorApplication& application) {
    const ZOL_CString database = layout.getParams()->getDbName();
    Files dataFiles = application.getDbFiles();
    if (isEmpty(dataFiles))
        ZOL_DefaultLog::writeMessage(
            ZOL_NlsWrapper_getMessage(9053, "PREINSTALL_NO_DATAFILES_FOR_DB", database.data()));
    Files logFiles = application.getLogFiles();
    if (isEmpty(logFiles))
        ZOL_DefaultLog::writeMessage(
            ZOL_NlsWrapper_getMessage(9054, "PREINSTALL_NO_LOGFILES_FOR_DB", database.data()));
    layout.addFiles(ZOL_CollectorOs::LOCALHOST, dataFiles, ZOL_CollectorOs::DATA_FILE);
    layout.addFiles(ZOL_CollectorOs::LOCALHOST, logFiles, ZOL_CollectorOs::REDOLOG_FILE);
}

}  // namespace

void ZOL_CollectorOs::loadFiles(ZOL_CollectorApplication* application) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mIsFileListLoaded)
        return;
    // The first question collects the database, and the others need no login of its owner.
    const bool isPartitioned = application->isPartitioned();
    mForbiddenFiles = application->getForbiddenFiles();
    if (application->hasControlFiles()) {
        Files controlFile = application->getControlFiles();
        while (controlFile())
            mhsControlFile2MountPoint(controlFile.peek(), ZOL_MapCreationType::CREATE);
    }
    if (isPartitioned)
        loadFilesOfPartitions(*this, *application);
    else
        loadFilesOfDatabase(*this, *application);
    // Set last: when a question above throws, the flag stays false and the next call asks again.
    mIsFileListLoaded = true;
}

void ZOL_CollectorOs::addFiles(const ZOL_CString& host, Files& files, FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    Names& mountPoints = mhsHost2FileList[perHost(type)](host, ZOL_MapCreationType::CREATE);
    files.reset(true);
    while (files()) {
        ZOL_TRACE(APPLICATION_MIN,
                  "host=" << host << ", file type=" << type << ", file=" << files.peek());
        // A file that is there already keeps its mount point.
        mountPoints(files.peek(), ZOL_MapCreationType::CREATE);
    }
}

void ZOL_CollectorOs::addFiles(Files& files, FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    files.reset(true);
    while (files()) {
        const ZOL_CString mountPoint = addFileToListOfFs(files.peek(), type);
        if (type == CONTROL_FILE)
            mhsControlFile2MountPoint.insert(files.peek(), mountPoint);
    }
}

// The list of LOCALHOST has to be there already, from loadFiles or recordInput.
void ZOL_CollectorOs::addFiles(FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    resolve(mhsHost2FileList[perHost(type)](LOCALHOST, ZOL_MapCreationType::MUST_EXIST), type);
}

// Writes through the iterator into the map: the names stay, and a mount point from an earlier pass
// is overwritten.
void ZOL_CollectorOs::resolve(Names& files, FILE_TYPE type) {
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> file(files);
    while (file())
        file.peek() = addFileToListOfFs(file.key(), type);
}

void ZOL_CollectorOs::addPartitionForHost(const ZOL_CString& host, const ZOL_CString& partition) {
    ZOL_OPERATION(APPLICATION_MIN);
    mhsHost2Partition.insert(host, partition);
}
