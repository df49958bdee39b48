// The groups of target volumes that snapshots can be written to. A device class offers several
// target sets, and one of them is selected for a backup.
//
// A backup records the identifier of the target set that it was written to. Before it is restored,
// validateTargetSetsForRestore checks that the set still exists and has its volumes.
#pragma once

#include "library/base/zol-hashset.h"
#include "library/base/zol-list.h"
#include "library/base/zol-serializable.h"

class ZOL_DataContainer;

class ZOL_TargetSet : public ZOL_Serializable {
    ZOL_SERIALIZABLE_RECORD(ZOL_TargetSet, ZOL_Serializable, L"ZOL_TargetSet", 1)
    ZOL_SERIALIZABLE_CAST(ZOL_TargetSet)

public:
    // The source volume of a target volume, and who chose it.
    struct Match {
        enum Kind {
            // The backup that is restored.
            MATCH_RECOMMENDED = 1,
            // The target set itself.
            MATCH_IMPERATIVE = 2,
            // Nobody: there is no source.
            MATCH_UNMATCHED = 4
        };

        ZOL_CString source;
        Kind kind = MATCH_UNMATCHED;
    };
    // By target volume.
    using MatchingList = ZOL_HashSet<ZOL_CString, Match>;
    // The source that is recommended for each target volume.
    using Recommendation = ZOL_HashSet<ZOL_CString, ZOL_CString>;

    ZOL_TargetSet() = default;
    ZOL_TargetSet(const ZOL_TargetSet&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_TargetSet)
    ZOL_TargetSet* clone() const override = 0;

    // The identifiers of the sets that may be used, for the clone of a database or, when its name
    // is empty, for an ordinary backup. Raises when there is none.
    virtual ZOL_List<ZOL_CString> getTargetSetNames(ZOL_CString cloneName) = 0;
    virtual void selectTargetSet(ZOL_CString id, Recommendation& recommendation) = 0;
    // The identifier of the selected set.
    virtual ZOL_CString getTargetSetName() = 0;
    virtual MatchingList getMatchingList(ZOL_List<ZOL_CString>& sources) = 0;
    virtual ZOL_CString getDeviceClass() = 0;
    virtual ZOL_CString getHumanReadableTargetSetName(ZOL_CString id) = 0;
    // Raises when the container cannot be restored from the target set that it names.
    virtual void validateTargetSetsForRestore(ZOL_DataContainer& container);

protected:
    // Raises unless the set is one that ordinary backups may use.
    void requireOffered(const ZOL_CString& id);
};
