#include "osadapter/zol-pythonluninfo.h"

#include "library/base/zol-defaulttrace.h"
#include "osadapter/zol-storageproducts.h"

namespace {

constexpr char SOURCE[] = "zol-pythonosadapter";

// Products whose own tools show other serial numbers than their LUNs tell on page 0x80.
struct Product {
    const char* identification;
    bool usesPage83;
    bool showsEndOnly;
};
constexpr Product PRODUCTS[] = {
    {ZOL_ProductIdentification::QOR, true, true},
    {ZOL_ProductIdentification::QORG4, true, true},
    {ZOL_ProductIdentification::MVR, true, false},
    {ZOL_ProductIdentification::HR3355, false, false},
};

const Product* find(const ZOL_CString& identification) {
    for (const Product& product : PRODUCTS)
        if (identification == product.identification)
            return &product;
    return nullptr;
}

// The part that tells the LUN. A serial number that is shorter is kept whole.
ZOL_CString endOf(const ZOL_CString& serial) {
    const unsigned long length = serial.length() <= 16 ? 8 : 23;
    return serial.length() > length ? serial(serial.length() - length) : serial;
}

}  // namespace

ZOL_CString ZOL_LunInfo::getProductId() const {
    return ZOL_PythonString(getAttr("product_id"));
}

ZOL_CString ZOL_LunInfo::getVolumeSerial(bool enablePage83Lookup) const {
    const ZOL_CString identification = getProductId();
    const Product* product = find(identification);

    ZOL_CString serial = enablePage83Lookup || (product && product->usesPage83)
                             ? ZOL_PythonString(getAttr("volume_serial")).asCString()
                             : ZOL_Populator(getAttr("populator")).getPage80();
    if (product && product->showsEndOnly)
        serial = endOf(serial);
    if (product)
        serial.toUpper();
    ZOL_TRACE(APPLICATION_MIN,
              "Found " << identification << " volume with serial: '" << serial << "'");
    return serial;
}

ZOL_CString ZOL_LunInfo::ZOL_Populator::getPage80() {
    return ZOL_PythonString(call("_get_page80")).asCString().trim(ZOL_CString::trailing);
}
