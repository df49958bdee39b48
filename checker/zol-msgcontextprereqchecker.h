// Tells the XML check log which check and which database partition a message belongs to.
#pragma once

#include "library/base/zol-msgcontext.h"

class ZOL_MsgContextPrereqChecker : public ZOL_MsgContext {
public:
    static constexpr wchar_t className[] = L"ZOL_MsgContextPrereqChecker";

    ZOL_MsgContextPrereqChecker(int partitionNumber, const ZOL_CString& propertyName)
        : mPropertyName(propertyName), mPartitionNumber(partitionNumber) {}

    ZOL_WString getClassName() const override { return className; }
    bool instanceOf(const ZOL_WString& name) const override { return name == className; }

    virtual int getPartitionNumber() const { return mPartitionNumber; }
    virtual void setPartitionNumber(int number) { mPartitionNumber = number; }
    // "kdr.volume_group_layout", for example; empty outside a check.
    virtual const ZOL_CString& getPropertyName() const { return mPropertyName; }
    virtual void setPropertyName(const ZOL_CString& name) { mPropertyName = name; }

private:
    ZOL_CString mPropertyName;
    int mPartitionNumber;
};
