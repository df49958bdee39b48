// Where the snapshots of a device class go.
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "profile/zol-hvtfile.h"
#include "profile/zol-multisegmentprofile.h"
#include "profile/zol-statements.h"
#include "repository/zol-datacontainer.h"
#include "repository/zol-targetnamingtargetset.h"
#include "repository/zol-zptfiletargetset.h"
#include "sections/zol-zephmarkprofiledevice.h"
#include "sections/zol-zephmarkprofileoracle.h"
#include "sections/zol-zephmarkprofilevmware.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofiledevice";

using Section = ZOL_ZephmarkProfileDevice;
using Values = ZOL_Profile::Values;

// The words of a TARGET_NAMING statement for clones: a pattern, USE_FOR_CLONING, and databases.
enum { PATTERN, USE_FOR_CLONING, FIRST_DATABASE };

ZOL_CString firstTwoParts(const ZOL_CString& text) {
    ZOL_CTokenizer parts(text);
    const ZOL_CString first = parts(".", true);
    return first + "." + parts(".", true);
}

// Of "DEVICE_CLASS:STANDARD" the name alone.
ZOL_CString withoutType(const ZOL_CString& deviceClass) {
    const ZOL_CString& separator = ZOL_MultiSegmentProfile::K_TYPE_INSTANCE_SEPARATOR;
    if (!deviceClass.contains(separator))
        return deviceClass;
    ZOL_CTokenizer parts(deviceClass);
    parts(separator, true);
    return parts(separator, true);
}

void assertNamedOnce(const std::vector<Values>& statements) {
    Values databases;
    for (const Values& words : statements)
        for (long i = FIRST_DATABASE; i < words.entries(); ++i) {
            if (databases.contains(words[i]))
                throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6286, "CLONE_DB_NAME_MULTIPLE_TIMES",
                                                              words[i].data(),
                                                              Section::K_TARGET_NAMING));
            databases.append(words[i]);
        }
}

void assertIsForCloning(const Values& words, const ZOL_CString& deviceClass) {
    if (words.entries() <= USE_FOR_CLONING)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1051, "NO_TARGET_NAMING_FOR_CLONING_DEVICE_CLASS",
                                      Section::K_USE_FOR_CLONING, deviceClass.data()));
    if (!Section::isWord(words[USE_FOR_CLONING], Section::K_USE_FOR_CLONING))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
            6287, "WRONG_USE_FOR_CLONING_KEYWORD", Section::K_USE_FOR_CLONING,
            words[USE_FOR_CLONING].data(), Section::K_TARGET_NAMING));
}

// The TARGET_NAMING statement that names the database.
Values findNamingFor(const ZOL_CString& database, const ZOL_CString& deviceClass,
                     const std::vector<Values>& statements) {
    assertNamedOnce(statements);
    for (const Values& words : statements) {
        if (words.isEmpty())
            continue;
        assertIsForCloning(words, deviceClass);
        for (long i = FIRST_DATABASE; i < words.entries(); ++i)
            if (words[i] == database)
                return words;
    }
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1052, "DEVICE_CLASS_NOT_CONFIGURED_FOR_CLONING",
                                                  deviceClass.data(), database.data()));
}

}  // namespace

ZOL_StorageProfile::TargetSetType ZOL_ZephmarkProfileDevice::getTargetSetType() {
    const CopyServicesType type = getCopyServicesType();
    if (type == TYPE_MOUNT || type == TYPE_RQV4NTR)
        throw ZOL_Exception(describeBadType(V_COPYSERVICES_TYPE[type]));
    if (!keepsSnapshotsItself(type))
        return hasProperty(K_TARGET_SETS) ? getTypeOfNamedTargetSets(type) : NO_TARGET_SETS;
    refuseTargetSets(type == TYPE_NAS_DORSEN || type == TYPE_ZNRX);
    return NO_TARGET_SETS;
}

// TARGET_SETS holds either one word with a meaning of its own or the names of target sets.
ZOL_StorageProfile::TargetSetType ZOL_ZephmarkProfileDevice::getTypeOfNamedTargetSets(
    CopyServicesType type) {
    Values names;
    for (ValueIterator name = peekProperties(K_TARGET_SETS, true); name();)
        names.append(name.key().toUpper());
    if (names.entries() == 1) {
        const ZOL_CString& word = names.first();
        if (word == V_VOLUMES_FILE && hasProperty(K_TARGET_NAMING))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8331, "HVT8331E", K_TARGET_NAMING,
                                                          K_TARGET_SETS, word.data()));
        if (word == V_VOLUMES_FILE)
            return TARGET_SETS_IN_FILE;
        if (word == "VOLUMES_DIR")
            throwBadTargetSet(word);
        if (type == TYPE_GENERIC && word.trim().isNull())
            return TARGET_SETS_OF_ADAPTER;
    }
    if (names.contains(V_VOLUMES_FILE))
        throwBadTargetSet(V_VOLUMES_FILE);
    if (hasProperty(K_VOLUMES_FILE))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8333, "HVT8333E", K_VOLUMES_FILE,
                                                      K_TARGET_SETS, V_VOLUMES_FILE));
    return TARGET_SETS_BY_NAME;
}

void ZOL_ZephmarkProfileDevice::loadTargetSets(const ZOL_CString& prefixSource,
                                               ZOL_CString deviceClass,
                                               const ZOL_CString& partition, bool isPartitioned) {
    ZOL_TRACE(APPLICATION_MIN, "ZOL_ZephmarkProfileDevice::loadTargetSets(" << prefixSource << ")");
    if (hasTargetSets())
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    deviceClass = withoutType(deviceClass);
    const TargetSetType type = getTargetSetType();
    if (type == TARGET_SETS_IN_FILE)
        mpoTargetSet = new ZOL_ZptFileTargetSet(
            getFileNameProperty(K_VOLUMES_FILE, ZOL_File::TYPE_FILE, 1, "", ""), partition,
            deviceClass,
            isPartitioned ? ZOL_ZptFileTargetSet::PARTITIONS_REQUIRED
                          : ZOL_ZptFileTargetSet::PARTITIONS_OPTIONAL);
    else if (type == TARGET_SETS_BY_NAME)
        loadNamedTargetSets(firstTwoParts(prefixSource), deviceClass);
}

void ZOL_ZephmarkProfileDevice::loadNamedTargetSets(const ZOL_CString& prefix,
                                                    const ZOL_CString& deviceClass) {
    const auto load = [&](const ZOL_CString& pattern) {
        mpoTargetSet = new ZOL_TargetNamingTargetSet(prefix, deviceClass,
                                                     peekProperties(K_TARGET_SETS, true), pattern);
    };
    if (!isCloneDatabase())
        return load(getSingleProperty(K_TARGET_NAMING, true));
    if (!hasTransferAttributes())
        throw ZOL_IllegalParameterException(ZOL_CString("NullPointer"), "LvmData", SOURCE,
                                            __LINE__);
    const ZOL_CString database = getLvm().cloneDatabaseName;
    ZOL_TRACE(APPLICATION_MIN, "search for target set for cloning of " << database);
    const Values naming =
        findNamingFor(database, deviceClass, ZOL_statementsOf(*this, K_TARGET_NAMING));
    load(naming[PATTERN]);
    // From now on the section knows only the statement that is used.
    replaceProperties(K_TARGET_NAMING, naming);
}

ZOL_TargetSet& ZOL_ZephmarkProfileDevice::targetSet() const {
    if (!hasTargetSets())
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *mpoTargetSet;
}

ZOL_OnlyPointer<ZOL_TargetSet> ZOL_ZephmarkProfileDevice::getTargetSet() const {
    return ZOL_OnlyPointer<ZOL_TargetSet>(targetSet().clone());
}

ZOL_List<ZOL_CString> ZOL_ZephmarkProfileDevice::getTargetSetNames() {
    const ZOL_CString database = hasTransferAttributes() ? getLvm().cloneDatabaseName : "";
    ZOL_TRACE(APPLICATION_MIN, "clone database name for target selection is: '" << database << "'");
    return targetSet().getTargetSetNames(database);
}

void ZOL_ZephmarkProfileDevice::selectTargetSet(const ZOL_CString& id,
                                                ZOL_HashSet<ZOL_CString, ZOL_CString> sources) {
    const ZOL_CString name = targetSet().getHumanReadableTargetSetName(id);
    ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(1582, "HVT1582I", name.data()));
    targetSet().selectTargetSet(id, sources);
}

void ZOL_ZephmarkProfileDevice::validateTargetSetsForRestore(ZOL_DataContainer& container) {
    ZOL_OPERATION(PROLE_MIN);
    if (!hasTargetSets())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8564, "TARGET_SET_MISSING_DURING_RESTORE",
                                                      container.getTargetSetId().data()));
    mpoTargetSet->validateTargetSetsForRestore(container);
}
