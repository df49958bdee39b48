// Target sets that a file lists with their volumes:
//
//     >>> TARGET_SET SET1
//     DEVICE_CLASS STANDARD                       # only for this device class
//     TARGET_VOLUME target1 source1
//     TARGET_VOLUME target2                       # for any source
//     <<<
//     >>> TARGET_SET SET2
//     DEVICE_CLASS STANDARD USE_FOR_CLONING QAS   # only for clones of this database
//     >>> PARTITION NODE0000
//     TARGET_VOLUME target3 -
//     <<<
//     <<<
//
// An object is made for one device class and one database partition, and knows only their volumes.
#pragma once

#include "library/base/zol-hashmap.h"
#include "library/base/zol-owningmap.h"
#include "profile/zol-profilekeyword.h"
#include "repository/zol-targetset.h"

class ZOL_ZptFileTargetSet : public ZOL_TargetSet {
    ZOL_SERIALIZABLE(ZOL_ZptFileTargetSet, ZOL_TargetSet, L"ZOL_ZptFileTargetSet", 2)

public:
    // The volumes of one target set.
    class Element;

    // Whether volumes may stand directly in a target set, outside the sections of partitions.
    enum TargetSetType : int { PARTITIONS_OPTIONAL = 0, PARTITIONS_REQUIRED = 1 };

    static constexpr const char* K_TARGET_SET = "TARGET_SET";
    static constexpr const char* K_PARTITION = "PARTITION";
    static constexpr const char* K_DEVICE_CLASS = "DEVICE_CLASS";
    static constexpr const char* K_USE_FOR_CLONING = "USE_FOR_CLONING";

    ZOL_ZptFileTargetSet();
    // Reads and checks the whole file. The message of an error ends with a line and the file.
    ZOL_ZptFileTargetSet(const ZOL_CString& file, const ZOL_CString& partition,
                         const ZOL_CString& deviceClass, TargetSetType type);
    ZOL_ZptFileTargetSet(const ZOL_ZptFileTargetSet& other);
    ~ZOL_ZptFileTargetSet() noexcept(false) override;
    ZOL_REFUSE_ASSIGNMENT(ZOL_ZptFileTargetSet)

    static void registerSerializable();
    // The identifier of a target set with these words behind its section type: the only one.
    static ZOL_CString createId(ZOL_List<ZOL_CString>& words);

    ZOL_List<ZOL_CString> getTargetSetNames(ZOL_CString cloneName) override;
    void selectTargetSet(ZOL_CString id, Recommendation& recommendation) override;
    ZOL_CString getTargetSetName() override { return *mpSelected; }
    MatchingList getMatchingList(ZOL_List<ZOL_CString>& sources) override;
    ZOL_CString getDeviceClass() override { return mDeviceClass; }
    ZOL_CString getHumanReadableTargetSetName(ZOL_CString id) override { return id; }
    void validateTargetSetsForRestore(ZOL_DataContainer& container) override;

    ZOL_CString getPartition() const { return mPartition; }

private:
    class Reader;

    Element& elementOf(const ZOL_CString& id);
    [[noreturn]] void throwNoTargetSet(const ZOL_CString& cloneName) const;

    // By identifier.
    ZOL_OwningMap<ZOL_CString, Element> mElements;
    ZOL_OnlyPointer<ZOL_CString> mpSelected;
    ZOL_CString mPartition;
    ZOL_CString mDeviceClass;
    TargetSetType mType = PARTITIONS_OPTIONAL;
    // The databases whose clones a set is reserved for.
    ZOL_HashMap<ZOL_CString, ZOL_CString> mCloneNames;
};

class ZOL_ZptFileTargetSet::Element : public ZOL_Profile {
    ZOL_SERIALIZABLE(Element, ZOL_Profile, L"ZOL_ZptFileTargetSet::Element", 1)

public:
    static constexpr const char* K_TARGET = "TARGET_VOLUME";

    Element();

    Values getKeywords(KeywordType type, KeywordMode mode) override;
    void validateData(ZOL_CString key) override;
    virtual MatchingList getMatchingList(ZOL_List<ZOL_CString>& sources);

    void setTargetSourceRecomendation(const Recommendation& recommendation) {
        mRecommendation = recommendation;
    }

private:
    static const ZOL_ProfileKeywords<Element> KEYWORDS;

    Match findMatch(const ZOL_CString& target, const ZOL_CString& source);

    Recommendation mRecommendation;
};
