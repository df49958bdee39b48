#include "library/base/zol-version.h"

#include <string>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-serialization.h"

namespace {

constexpr char SOURCE[] = "zol-version";

}  // namespace

ZOL_PROTOTYPE(ZOL_Version, ZOL_WString(), 0, 0, 0, 0);

ZOL_Version::ZOL_Version(const ZOL_WString& name, unsigned short version, unsigned short release,
                         unsigned short modification, unsigned short fix)
    : mName(name), mVersion(version), mRelease(release), mModification(modification), mFix(fix) {}

ZOL_WString ZOL_Version::getVersionName() const {
    std::wstring name;
    for (const unsigned short part : parts())
        name += (name.empty() ? L"" : L".") + std::to_wstring(part);
    return name.c_str();
}

bool ZOL_Version::operator==(const ZOL_Version& other) const {
    return mName == other.mName && parts() == other.parts();
}

bool ZOL_Version::operator<=(const ZOL_Version& other) const {
    if (mName != other.mName)
        throw ZOL_IllegalParameterException(other.mName, mName, SOURCE, __LINE__);
    return parts() <= other.parts();
}

std::array<unsigned short, 4> ZOL_Version::parts() const {
    return {mVersion, mRelease, mModification, mFix};
}

void ZOL_Version::writeFields(ZOL_Serialization& stream, unsigned int) const {
    stream.pushString(mName);
    for (const unsigned short part : parts())
        stream.pushUInt(part);
}

void ZOL_Version::readFields(ZOL_Serialization& stream, unsigned int) {
    mName = stream.popString();
    for (unsigned short* part : {&mVersion, &mRelease, &mModification, &mFix})
        *part = stream.popUInt();
}
