// What the copy-services section tells the storage adapter of the host.
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "sections/zol-cimbivaneprofile.h"

namespace {

constexpr char SOURCE[] = "zol-cimbivaneprofile";

}  // namespace

bool ZOL_CimBivaneProfile::isSCSIPage83LookupEnabled() {
    if (!hasProperty(K_ENABLE_SCSI_PAGE83_LOOKUP))
        return false;
    const ZOL_CString page83LookupParameterValue =
        getSingleProperty(K_ENABLE_SCSI_PAGE83_LOOKUP, true);
    ZOL_TRACE_VALUE(APPLICATION_MIN, page83LookupParameterValue.data());
    return isWord(page83LookupParameterValue, V_YES);
}

void ZOL_CimBivaneProfile::validateNqfVersion(ZOL_CString builtinCommitHash,
                                              ZOL_CString foundCommitHash, ZOL_CString location) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, builtinCommitHash.data());
    ZOL_TRACE_VALUE(APPLICATION_MIN, foundCommitHash.data());
    if (hasProperty(K_NQF)) {
        // The hash, something for people, and the build.
        Values words = getPropertiesForInstance(K_NQF, true, 0);
        while (words.entries() < 3)
            words.append("");
        builtinCommitHash = words.first();
        const ZOL_CString buildNum = words.at(2);
        ZOL_TRACE_VALUE(APPLICATION_MIN, builtinCommitHash.data());
        ZOL_TRACE_VALUE(APPLICATION_MIN, buildNum.data());
        if (buildNum != ZOL_BUILD)
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(1499, "BUILD_NR_MISMATCH", buildNum.data(), ZOL_BUILD));
    }
    if (builtinCommitHash != foundCommitHash)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9009, "HVT9009W", ZOL_System::getArg(0),
                                                      builtinCommitHash.data(), location.data(),
                                                      foundCommitHash.data()));
}
