// The kinds of storage that a device class can drive. The numbers stand in serialized records.
//
// Records and sections know them as ZOL_ZephmarkProfileDevice::CopyServicesType: that class
// inherits them from here, so that the records need not know the section.
#pragma once

class ZOL_CopyServicesTypes {
public:
    enum CopyServicesType : int {
        TYPE_NAS_DORSEN = 1,
        TYPE_SAN_DORSEN = 2,
        TYPE_HR5577 = 3,
        TYPE_HR3355 = 4,
        TYPE_KLT455 = 5,
        TYPE_MVR = 6,
        TYPE_GENERIC = 7,
        TYPE_QOR = 8,
        TYPE_MOUNT = 9,
        TYPE_RQV4NTR = 10,
        TYPE_ZNRX = 11
    };
};
