#include "library/base/zol-stacktracemark.h"
#include "osadapter/zol-pythonosadapter-lists.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

}  // namespace

ZOL_PythonOsAdapter::LogicalVolume::LogicalVolume(const ZOL_PythonObj& logicalVolume)
    : ZOL_PythonObj(logicalVolume),
      mName(ZOL_PythonString(getAttr("name"))),
      mPath(ZOL_PythonString(getAttr("device"))) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mName.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, mPath.data());
}

ZOL_PythonOsAdapter::LogicalVolume::LogicalVolume(const char* text)
    : LogicalVolume(Create("nqf.host.storage.volume_manager.LogicalVolume",
                           ZOL_PythonTuple::Create(ZOL_PythonString(text)))) {}

void ZOL_PythonOsAdapter::LogicalVolume::rename(const ZOL_CString& newName) {
    ZOL_OPERATION(APPLICATION_MIN);
    call("rename", ZOL_PythonTuple::Create(ZOL_PythonString(newName)));
}

auto ZOL_PythonOsAdapter::LogicalVolume::getFileSystem() -> ZOL_OnlyPointer<Interface::FileSystem> {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::FileSystem>(new FileSystem(call("get_filesystem")));
}

auto ZOL_PythonOsAdapter::LogicalVolume::getVolumeGroup()
    -> ZOL_OnlyPointer<Interface::VolumeGroup> {
    ZOL_OPERATION(APPLICATION_MIN);
    return ZOL_OnlyPointer<Interface::VolumeGroup>(new VolumeGroup(call("get_volume_group")));
}

ZOL_CString ZOL_PythonOsAdapter::LogicalVolume::getPath() {
    return mPath;
}

ZOL_CString ZOL_PythonOsAdapter::LogicalVolume::getName() {
    return mName;
}

bool ZOL_PythonOsAdapter::LogicalVolume::isActive() {
    const bool isActive = ZOL_PythonBoolean(getAttr("is_active")).IsTrue();
    ZOL_TRACE_VALUE(APPLICATION_MIN, isActive);
    return isActive;
}

void ZOL_PythonOsAdapter::LogicalVolume::start() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mName.data());
    call("start");
}

void ZOL_PythonOsAdapter::LogicalVolume::stop() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mName.data());
    call("stop");
}

ZOL_List<ZOL_CString> ZOL_PythonOsAdapter::LogicalVolume::getOrigins() {
    ZOL_OPERATION(APPLICATION_MIN);
    return textsOf(call("get_origins"));
}

void ZOL_PythonOsAdapter::LogicalVolume::drop() {
    ZOL_OPERATION(APPLICATION_MIN);
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}
