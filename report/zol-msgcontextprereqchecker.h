// Tells the XML check log which check and which database partition a message belongs to.
#pragma once

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-msgcontext.h"

class ZOL_MsgContextPrereqChecker : public ZOL_MsgContext {
public:
    static constexpr wchar_t className[] = L"ZOL_MsgContextPrereqChecker";

    ZOL_MsgContextPrereqChecker(int partitionNumber, const ZOL_CString& propertyName)
        : mPropertyName(propertyName), mPartitionNumber(partitionNumber) {}

    // Null for no context and for one of another class. One that only goes by the name raises
    // ZOL_IllegalParameterException.
    static const ZOL_MsgContextPrereqChecker* cast(const ZOL_MsgContext* context, const char* file,
                                                   int line) {
        if (!context || !context->instanceOf(className))
            return nullptr;
        const auto* result = dynamic_cast<const ZOL_MsgContextPrereqChecker*>(context);
        if (!result)
            throw ZOL_IllegalParameterException(context->getClassName(), className, file, line);
        return result;
    }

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
