// The four-part version of a product on the host, such as Oracle 19.3.0.0. Only versions of the
// same product have an order.
#pragma once

#include <array>

#include "library/base/zol-serializable.h"
#include "library/base/zol-wstring.h"

class ZOL_Version : public ZOL_Serializable {
    ZOL_SERIALIZABLE(ZOL_Version, ZOL_Serializable, L"ZOL_Version", 1)

public:
    ZOL_Version(const ZOL_WString& name, unsigned short version, unsigned short release,
                unsigned short modification, unsigned short fix);
    ZOL_Version(const ZOL_Version& other) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_Version)

    // The first part.
    int getVersion() const { return mVersion; }
    // The parts, without the product's name: "19.3.0.0".
    ZOL_WString getVersionName() const;

    // Compares the serialized texts.
    using ZOL_Serializable::operator==;
    virtual bool operator==(const ZOL_Version& other) const;
    // Not later than the other; ZOL_IllegalParameterException for a version of another product.
    virtual bool operator<=(const ZOL_Version& other) const;

private:
    std::array<unsigned short, 4> parts() const;

    ZOL_WString mName;
    unsigned short mVersion;
    unsigned short mRelease;
    unsigned short mModification;
    unsigned short mFix;
};
