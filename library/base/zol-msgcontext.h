// What a message carries along within one process; the checker derives the context of its current
// check from it. Messages and exceptions only point to a context: its owner keeps it alive.
#pragma once

#include "library/base/zol-wstring.h"

class ZOL_MsgContext {
public:
    static constexpr wchar_t className[] = L"ZOL_MsgContext";

    virtual ~ZOL_MsgContext() noexcept(false) {}
    virtual ZOL_WString getClassName() const { return className; }
    virtual bool instanceOf(const ZOL_WString& name) const { return name == className; }
};
