#include "library/base/zol-stacktracemark.h"
#include "osadapter/zol-pythonosadapter-objects.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

}  // namespace

ZOL_PythonOsAdapter::FileSystem::FileSystem(const ZOL_PythonObj& fileSystem)
    : ZOL_PythonObj(fileSystem), mIsMounted(ZOL_PythonBoolean(getAttr("is_mounted")).IsTrue()) {
    ZOL_OPERATION(APPLICATION_MIN);
    commonConstructor();
}

// A file system found by its path may tell in any way that it is mounted.
ZOL_PythonOsAdapter::FileSystem::FileSystem(const ZOL_CString& filePath)
    : ZOL_PythonObj(Create("nqf.host.storage.volume_manager.FileSystem.init_by_path",
                           ZOL_PythonTuple::Create(ZOL_PythonString(filePath)))),
      mIsMounted(getAttr("is_mounted").IsTrue()) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, filePath.data());
    commonConstructor();
}

void ZOL_PythonOsAdapter::FileSystem::commonConstructor() {
    if (mIsMounted)
        mMountPoint = ZOL_PythonString(getAttr("mount_point"));
    ZOL_TRACE_VALUE(APPLICATION_MIN, mMountPoint.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, mIsMounted);
}

void ZOL_PythonOsAdapter::FileSystem::freeze(int timeout) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, timeout);
    call("freeze", ZOL_PythonTuple::Create(ZOL_PythonInteger(timeout)));
}

void ZOL_PythonOsAdapter::FileSystem::thaw() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("thaw");
}

void ZOL_PythonOsAdapter::FileSystem::flushBuffers() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("flush_buffers");
}

void ZOL_PythonOsAdapter::FileSystem::fsck() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("fsck");
}

void ZOL_PythonOsAdapter::FileSystem::mount(const ZOL_CString& mountPoint, Options& options) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_PythonDict dict;
    convertMapToDict(options, dict);
    call("mount", ZOL_PythonTuple::Create(ZOL_PythonString(mountPoint), dict));
    mMountPoint = mountPoint;
    mIsMounted = true;
}

void ZOL_PythonOsAdapter::FileSystem::unmount() {
    ZOL_OPERATION(APPLICATION_MIN);
    call("umount");
    mMountPoint = "";
    mIsMounted = false;
}

auto ZOL_PythonOsAdapter::FileSystem::getLogicalVolume()
    -> ZOL_OnlyPointer<Interface::LogicalVolume> {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::LogicalVolume>(new LogicalVolume(call("get_logical_volume")));
}

bool ZOL_PythonOsAdapter::FileSystem::isFreezable() {
    const bool isFreezable = ZOL_PythonBoolean(getAttr("is_freeze_supported")).IsTrue();
    ZOL_TRACE_VALUE(APPLICATION_MIN, isFreezable);
    return isFreezable;
}

bool ZOL_PythonOsAdapter::FileSystem::isMounted() {
    ZOL_TRACE_VALUE(APPLICATION_MIN, mIsMounted);
    return mIsMounted;
}

auto ZOL_PythonOsAdapter::FileSystem::getMetadata() -> Options& {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_PythonDict metadata(getAttr("metadata"));
    mMetadata.clear();
    convertDictToMap(metadata, mMetadata);
    return mMetadata;
}

ZOL_CString ZOL_PythonOsAdapter::FileSystem::getMountPoint() {
    ZOL_TRACE_VALUE(APPLICATION_MIN, mMountPoint.data());
    return mMountPoint;
}

ZOL_CString ZOL_PythonOsAdapter::FileSystem::getFsType() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString fsType = ZOL_PythonString(getAttr("fs_type"));
    ZOL_TRACE_VALUE(APPLICATION_MIN, fsType.data());
    return fsType;
}
