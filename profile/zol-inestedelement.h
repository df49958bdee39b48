// What stands in a section of a nested configuration file: a value, or another section.
#pragma once

#include "library/base/zol-cstring.h"

class ZOL_INestedElement {
public:
    virtual bool isNestedSection() const = 0;
    virtual ZOL_CString getName() const = 0;
    virtual ZOL_CString getComment() const = 0;
    // A deep copy, owned by the caller.
    virtual ZOL_INestedElement* clone() const = 0;
    virtual ~ZOL_INestedElement() noexcept(false) {}
};
