// Where the copies of the copy-services section go.
#include <algorithm>

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "sections/zol-cimbivaneprofile.h"

namespace {

constexpr char SOURCE[] = "zol-cimbivaneprofile";

[[noreturn]] void throwBadNaming(const ZOL_CString& pattern) {
    using Section = ZOL_CimBivaneProfile;
    throw ZOL_Exception(Section::describeBadValue(Section::K_TARGET_NAMING, pattern) +
                        ZOL_NlsWrapper_getMessage(8276, "ALLOWED_TARGET_NAMING"));
}

}  // namespace

// Sorts the copies into no target sets, sets in a file or sets by name. The order of the tests
// matters: a lone VOLUMES_FILE, and the blank value of generic storage, must be settled before the
// loop, which refuses both.
ZOL_StorageProfile::TargetSetType ZOL_CimBivaneProfile::getTargetSetType() {
    ZOL_OPERATION(APPLICATION_MIN);
    const CopyServicesType type = getCopyServicesType();
    const bool canHaveNames = type == TYPE_MVR || type == TYPE_GENERIC;
    if (!canHaveNames && !hasCopyServicesServer(type)) {
        refuseTargetSets(type != TYPE_QOR);
        return NO_TARGET_SETS;
    }

    Values names;
    for (ValueIterator name = peekProperties(K_TARGET_SETS, true); name();)
        names.append(name.key().toUpper());
    if (names.entries() == 1 && names.first() == V_VOLUMES_FILE) {
        if (hasProperty(K_TARGET_NAMING))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8331, "HVT8331E", K_TARGET_NAMING,
                                                          K_TARGET_SETS, V_VOLUMES_FILE));
        return TARGET_SETS_IN_FILE;
    }
    if (names.entries() == 1 && type == TYPE_GENERIC && names.first().trim().isNull())
        return NO_TARGET_SETS;
    // Storage that has a copy-services server but is neither MVR nor GENERIC may use a lone
    // VOLUMES_FILE, which has returned by now.
    if (!canHaveNames)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8399, "HVT8399E", K_TARGET_NAMING,
                                                      K_TARGET_SETS, "MVR/GENERIC"));
    for (ValueIterator name(names); name();) {
        // A lone VOLUMES_FILE never gets here, so this one stands beside other values or is
        // repeated.
        if (name.peek() == V_VOLUMES_FILE)
            throwBadTargetSet(V_VOLUMES_FILE);
        if (!name.peek().matchRegEx("^[a-zA-Z0-9_-]+$"))
            throw ZOL_Exception(describeBadValue(K_TARGET_SETS, name.peek()) +
                                describeTargetSets());
    }
    if (hasProperty(K_VOLUMES_FILE))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8333, "HVT8333E", K_VOLUMES_FILE,
                                                      K_TARGET_SETS, V_VOLUMES_FILE));
    return TARGET_SETS_BY_NAME;
}

ZOL_CString ZOL_CimBivaneProfile::getTargetNaming() {
    const ZOL_CString pattern = readTargetNaming();
    // Called for its exceptions only: a pattern is of no use when the target sets contradict the
    // other keywords.
    getTargetSetType();

    ZOL_CString rest = pattern;
    if (!rest.toUpper().contains(mSource) || !pattern.contains(mTargetSet))
        throwBadNaming(pattern);
    // Just the first of each placeholder is removed, so a second %SOURCE leaves its percent sign
    // behind and fails the test below. The rest may be empty, as with %SOURCE%TARGETSET.
    rest = rest.replaceFirst(mSource, "").replaceFirst(mTargetSet, "");
    if (!rest.matchRegEx("^[a-zA-Z0-9_-]*$"))
        throwBadNaming(pattern);

    unsigned long longestName = 0;
    for (ValueIterator name = peekProperties(K_TARGET_SETS, true); name();)
        longestName = std::max(longestName, name.peek().length());
    // For %SOURCE_%TARGETSET the rest is one character long, so a target set name may have up to
    // 13: 1 + 1 + 13 is 15, the limit. The fixed 1 leaves room for at least one character of the
    // source.
    if (rest.length() + 1 + longestName > mMaxTargetNaming)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(9215, "HVT9215E", K_TARGET_NAMING, mMaxTargetNaming) +
            describeValue(K_TARGET_NAMING, pattern));
    return pattern;
}

// Statements for clones hold more than the pattern: USE_FOR_CLONING, and the databases.
ZOL_CString ZOL_CimBivaneProfile::readTargetNaming() {
    try {
        return getSingleProperty(K_TARGET_NAMING, true);
    } catch (const ZOL_Exception&) {
        bool computed = false;
        // Here the statement is taken as text and split at blanks: %SOURCE_%TARGETSET
        // USE_FOR_CLONING DB1 yields %SOURCE_%TARGETSET. With any other second word the whole
        // statement is reported as a bad value.
        const ZOL_CString statement = createDefaultValueString(K_TARGET_NAMING, 0, computed);
        ZOL_CTokenizer words(statement);
        const ZOL_CString pattern = words(" ");
        if (!isWord(words(" "), K_USE_FOR_CLONING))
            throwBadValue(K_TARGET_NAMING, statement,
                          pattern + " " + K_USE_FOR_CLONING + " DATABASE ...");
        return pattern;
    }
}
