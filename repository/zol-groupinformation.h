// The storage group that a data container belongs to. Storage adapters derive classes that know
// more than the group's name; ZOL_EmptyGroupInformation knows nothing else.
#pragma once

#include "library/base/zol-serializable.h"
#include "profile/zol-copyservicestype.h"

class ZOL_GroupInformation : public ZOL_Serializable {
    ZOL_SERIALIZABLE_FRAME(ZOL_GroupInformation, ZOL_Serializable, L"ZOL_GroupInformation")
    ZOL_SERIALIZABLE_CAST(ZOL_GroupInformation)

public:
    using CopyServicesType = ZOL_CopyServicesTypes::CopyServicesType;

    // Lowered by a program that writes for readers of an older release.
    static unsigned int mSerializableVersion;

    ZOL_GroupInformation() = default;
    ZOL_GroupInformation(const ZOL_GroupInformation&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_GroupInformation)
    ZOL_GroupInformation* clone() const override = 0;

    virtual ZOL_CString getId() const = 0;
    virtual ZOL_CString getIdForExternalization() const { return getId(); }

    // Refused unless the derived class knows them.
    virtual ZOL_CString getPartitioningId() const;
    virtual ZOL_CString getClusterId(CopyServicesType type);

    virtual bool getKeepGroupAttached() { return mKeepGroupAttached; }
    virtual void setKeepGroupAttached(bool isKept) { mKeepGroupAttached = isKept; }

    // Refused unless the derived class knows it.
    virtual long getUsedSpace();

private:
    bool mKeepGroupAttached = false;
};

class ZOL_EmptyGroupInformation : public ZOL_GroupInformation {
    ZOL_SERIALIZABLE(ZOL_EmptyGroupInformation, ZOL_GroupInformation, L"ZOL_EmptyGroupInformation",
                     1)

public:
    explicit ZOL_EmptyGroupInformation(const ZOL_CString& id) : mId(id) {}
    ZOL_EmptyGroupInformation(const ZOL_EmptyGroupInformation&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_EmptyGroupInformation)

    ZOL_CString getId() const override { return mId; }

private:
    ZOL_CString mId;
};
