// A file system of an unsuitable type; whoever catches it reads the type.
#pragma once

#include "library/base/zol-exception.h"

class ZOL_FSTypeException : public ZOL_Exception {
    ZOL_EXCEPTION_CLASS(ZOL_FSTypeException)
    ZOL_SERIALIZABLE_RECORD(ZOL_FSTypeException, ZOL_Exception, L"ZOL_FSTypeException", 2)

public:
    ZOL_FSTypeException(const ZOL_CString& name, const ZOL_CString& fsType, int line);
    explicit ZOL_FSTypeException(const ZOL_MsgString& message);
    ZOL_FSTypeException(const ZOL_FSTypeException&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_FSTypeException)

    ZOL_CString getFSType() const { return mFSType; }

private:
    ZOL_CString mName;
    ZOL_CString mFSType;
};
