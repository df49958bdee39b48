// A file system of an unsuitable type; whoever catches it reads the type.
#pragma once

#include "library/base/zol-exception.h"

class ZOL_FSTypeException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_FSTypeException)
    static const ZOL_WString className;
    static constexpr unsigned int mSerializableVersion = 2;

    ZOL_FSTypeException(const ZOL_CString& name, const ZOL_CString& fsType, int line);
    explicit ZOL_FSTypeException(const ZOL_MsgString& message);
    ZOL_FSTypeException(const ZOL_FSTypeException&) = default;
    ZOL_FSTypeException& operator=(const ZOL_FSTypeException& other);

    ZOL_WString getClassName() const override;
    bool instanceOf(const ZOL_WString& name) const override;
    void serialize(ZOL_Serialization& stream) const override;
    void deserialize(ZOL_Serialization& stream) override;

    ZOL_CString getFSType() const { return mFSType; }

private:
    ZOL_CString mName;
    ZOL_CString mFSType;
};
