/*
 * Answers questions about a path from one shell pipeline: Mount runs df and mount, and keeps the
 * path's mount point and the first one of its export. FileSystem passes the latter on as path and
 * name of its LogicalVolume, whose name becomes that of the VolumeGroup. Two mounts of one export
 * therefore lead to the same group name.
 */
#include "osadapter/zol-nfsosadapter.h"

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-fstypeexception.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-usercommand.h"
#include "osadapter/zol-nfsosadapter-objects.h"
#include "osadapter/zol-ownedobjects.h"

namespace {

constexpr char SOURCE[] = "zol-nfsosadapter";

// Reads df's two lines and then the mounts. The mount point stands behind df's four numbers. Then
// comes the first place where the same export is mounted.
constexpr char FIND_MOUNT[] = R"(awk '
    NR == 2 { export = $1; sub(/.* [0-9-]+ +[0-9-]+ +[0-9-]+ +([0-9]+%|-) +/, ""); print }
    NR > 2 && $1 == export && sub(/ type nfs4? \(.*/, "") { sub(/^[^ ]+ on /, ""); print; exit }')";

}  // namespace

// From df's line "nas:/db 900 300 600 34% /oracle" the script prints "/oracle". The mount line
// "nas:/db on /data type nfs4 (rw)" has the same first field and gives "/data". Another file
// system type yields no second line, and for a missing path df fails, so mount is not run and both
// fields stay empty.
ZOL_NFSOsAdapter::Mount::Mount(const ZOL_CString& path) {
    const ZOL_CString command =
        "{ df -P " + ZOL_shellWord(path) + " && mount; } 2>/dev/null | " + FIND_MOUNT;
    ZOL_CTokenizer lines(ZOL_UserCommand(command, "", ZOL_UserCommand::LANG_C).answer(1));
    point = lines("\n").trim();
    exportPoint = lines("\n");
}

ZOL_CountedPointer<ZOL_OsAdapterInterface> ZOL_NFSOsAdapter::mcpInstance;

ZOL_CountedPointer<ZOL_OsAdapterInterface> ZOL_NFSOsAdapter::getInstance() {
    if (!mcpInstance.isValid())
        mcpInstance = new ZOL_NFSOsAdapter;
    return mcpInstance;
}

// The default arguments are evaluated at the call, so operation and line are those of the method
// that rejects.
void ZOL_NFSOsAdapter::reject(const char* operation, int line) {
    ZOL_StackTraceMark mark(SOURCE, line, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, operation);
    throw ZOL_IllegalAccessException(SOURCE, line);
}

bool ZOL_NFSOsAdapter::isNFS(const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    const bool isNFS = Mount(path).isNFS();
    ZOL_TRACE(APPLICATION_MIN, "returns " << (isNFS ? "true" : "false"));
    return isNFS;
}

ZOL_CString ZOL_NFSOsAdapter::getLVNameForMountpoint(const ZOL_CString& mountPoint) {
    ZOL_OPERATION(APPLICATION_MIN);
    return Mount(mountPoint).point;
}

ZOL_OnlyPointer<ZOL_OsAdapterInterface::FileSystem> ZOL_NFSOsAdapter::getFileSystem(
    const ZOL_CString& path) {
    ZOL_OPERATION(APPLICATION_MIN);
    const Mount mount(path);
    if (mount.point.isNull())
        throw ZOL_FileIOException(path, 0, ZOL_FileIOException::RENAME_FAILED);
    // Passing the Mount on saves a second run of the command. The constructor raises the exception
    // for a path outside NFS.
    return ZOL_OnlyPointer<Interface::FileSystem>(new FileSystem(mount.point, mount));
}

ZOL_NFSOsAdapter::FileSystem::FileSystem(const ZOL_CString& mountPoint, const Mount& mount)
    : mMountPoint(mountPoint), mLVName(mount.exportPoint) {
    if (!mount.isNFS())
        throw ZOL_FSTypeException(mountPoint, "nfs", __LINE__);
}

ZOL_OnlyPointer<ZOL_OsAdapterInterface::LogicalVolume>
ZOL_NFSOsAdapter::FileSystem::getLogicalVolume() {
    return ZOL_OnlyPointer<Interface::LogicalVolume>(new LogicalVolume(mLVName, mLVName));
}

ZOL_OnlyPointer<ZOL_OsAdapterInterface::FileSystem>
ZOL_NFSOsAdapter::LogicalVolume::getFileSystem() {
    // Runs the command again, so it raises an exception when the path no longer lies on NFS.
    return ZOL_OnlyPointer<Interface::FileSystem>(new FileSystem(mPath));
}

ZOL_OnlyPointer<ZOL_OsAdapterInterface::VolumeGroup>
ZOL_NFSOsAdapter::LogicalVolume::getVolumeGroup() {
    return ZOL_OnlyPointer<Interface::VolumeGroup>(new VolumeGroup(mName));
}

ZOL_OsAdapterInterface::OwnedList<ZOL_OsAdapterInterface::LogicalVolume>
ZOL_NFSOsAdapter::VolumeGroup::getLogicalVolumes() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_OwnedObjects<Interface::LogicalVolume> only;
    // The group's name is a mount point, so getFileSystem of this volume can look it up as a path.
    only.push_back(std::make_unique<LogicalVolume>(mName));
    return ZOL_giveObjects(std::move(only));
}
