// The way from a volume group to the device mapper behind it, whose entries are read again before a
// group is imported.
#pragma once

#include "osadapter/zol-pythonobj.h"

class DeviceMapper : public ZOL_PythonObj {
public:
    explicit DeviceMapper(const ZOL_PythonObj& deviceMapper) : ZOL_PythonObj(deviceMapper) {}
    void reload_entries();
};

class ZOL_VolumeManagerImplementor : public ZOL_PythonObj {
public:
    explicit ZOL_VolumeManagerImplementor(const ZOL_PythonObj& implementor)
        : ZOL_PythonObj(implementor) {}
    // Empty on a host whose volume manager has none.
    ZOL_OnlyPointer<DeviceMapper> getDeviceMapper();
};
