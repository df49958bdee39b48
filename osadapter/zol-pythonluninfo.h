// What a LUN tells of itself: the storage product that it comes from and its serial number.
#pragma once

#include "osadapter/zol-pythonobj.h"

class ZOL_LunInfo : public ZOL_PythonObj {
public:
    class ZOL_Populator;

    explicit ZOL_LunInfo(const ZOL_PythonObj& lunInfo) : ZOL_PythonObj(lunInfo) {}

    ZOL_CString getProductId() const;
    // In the form in which the product's own tools show it. It comes from the LUN's page 0x80 or,
    // for some products and when the look-up is enabled for all, from page 0x83.
    ZOL_CString getVolumeSerial(bool enablePage83Lookup) const;
};

// Reads the LUN's inquiry pages.
class ZOL_LunInfo::ZOL_Populator : public ZOL_PythonObj {
public:
    explicit ZOL_Populator(const ZOL_PythonObj& populator) : ZOL_PythonObj(populator) {}
    ZOL_CString getPage80();
};
