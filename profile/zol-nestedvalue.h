// A named value of a nested configuration file.
#pragma once

#include "profile/zol-inestedelement.h"

class ZOL_NestedValue : public ZOL_INestedElement {
public:
    ZOL_NestedValue(const ZOL_CString& name, const ZOL_CString& value, const ZOL_CString& comment)
        : mName(name), mComment(comment), mValue(value) {}
    ~ZOL_NestedValue() noexcept(false) override;

    bool isNestedSection() const override { return false; }
    ZOL_CString getName() const override { return mName; }
    ZOL_CString getComment() const override { return mComment; }
    ZOL_NestedValue* clone() const override { return new ZOL_NestedValue(*this); }

    ZOL_CString getAsString() const { return mValue; }
    void setString(const ZOL_CString& value, const ZOL_CString& comment);

private:
    ZOL_CString mName;
    ZOL_CString mComment;
    ZOL_CString mValue;
};
