/*
 * Gives target sets a base without streamed fields, and refuses a restore from a set that is no
 * longer offered.
 */
#include "repository/zol-targetset.h"

#include "library/base/zol-nlswrapper.h"
#include "repository/zol-datacontainer.h"

void ZOL_TargetSet::writeFields(ZOL_Serialization&, unsigned int) const {}

void ZOL_TargetSet::readFields(ZOL_Serialization&, unsigned int) {}

void ZOL_TargetSet::validateTargetSetsForRestore(ZOL_DataContainer& container) {
    requireOffered(container.getTargetSetId());
}

void ZOL_TargetSet::requireOffered(const ZOL_CString& id) {
    // The full identifier has to match. With no sets at all, getTargetSetNames may raise its own
    // exception first.
    if (!getTargetSetNames("").contains(id))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8564, "TARGET_SET_MISSING_DURING_RESTORE",
                                                      getHumanReadableTargetSetName(id).data()));
}
