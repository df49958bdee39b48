// Target sets whose volumes are named after their sources, by a pattern such as
// "%SOURCE_%TARGETSET".
//
// The identifier of a set holds its pattern. So a backup knows how its target volumes were named,
// also when the device class has another pattern by now.
#pragma once

#include "repository/zol-targetset.h"

class ZOL_TargetNamingTargetSet : public ZOL_TargetSet {
    ZOL_SERIALIZABLE(ZOL_TargetNamingTargetSet, ZOL_TargetSet, L"ZOL_TargetNamingTargetSet", 1)

public:
    class Id;

    // The first of each is replaced; letter case counts.
    static constexpr const char* TARGETSET = "%TARGETSET";
    static constexpr const char* SOURCE = "%SOURCE";

    ZOL_TargetNamingTargetSet();
    // The qualifier tells identifiers of different owners apart. A pattern without both
    // placeholders is refused.
    ZOL_TargetNamingTargetSet(const ZOL_CString& qualifier, const ZOL_CString& deviceClass,
                              ZOL_UnsafeCollectionIterator<ZOL_CString> names,
                              const ZOL_CString& pattern);
    ZOL_TargetNamingTargetSet(const ZOL_TargetNamingTargetSet& other);
    ~ZOL_TargetNamingTargetSet() noexcept(false) override;
    ZOL_REFUSE_ASSIGNMENT(ZOL_TargetNamingTargetSet)

    static void registerSerializable();

    ZOL_List<ZOL_CString> getTargetSetNames(ZOL_CString cloneName) override;
    void selectTargetSet(ZOL_CString id, Recommendation& recommendation) override;
    ZOL_CString getTargetSetName() override;
    MatchingList getMatchingList(ZOL_List<ZOL_CString>& sources) override;
    ZOL_CString getDeviceClass() override { return mDeviceClass; }
    ZOL_CString getHumanReadableTargetSetName(ZOL_CString id) override;
    // Leaves the container's target set selected.
    void validateTargetSetsForRestore(ZOL_DataContainer& container) override;

private:
    // The identifier of a set with the same volumes. Old backups have identifiers without a name.
    ZOL_CString findOffered(const ZOL_CString& id) const;

    // The texts of an Id each.
    ZOL_List<ZOL_CString> mIds;
    ZOL_OnlyPointer<Id> mpSelected;
    ZOL_CString mDeviceClass;
};

// One target set.
class ZOL_TargetNamingTargetSet::Id : public ZOL_Serializable {
    ZOL_SERIALIZABLE(Id, ZOL_Serializable, L"ZOL_TargetNamingTargetSet::Id", 2)

public:
    Id() = default;
    Id(const ZOL_CString& qualifier, const ZOL_CString& pattern, const ZOL_CString& name);

    ZOL_CString getTargetFor(const ZOL_CString& source) const;
    bool namesVolumesLike(const Id& other) const {
        return mQualifier == other.mQualifier && mTargetPattern == other.mTargetPattern;
    }
    // The name of the target set.
    ZOL_CString toCString() const override { return mName; }

private:
    ZOL_CString mName;
    ZOL_CString mQualifier;
    // With the name filled in.
    ZOL_CString mTargetPattern;
};
