// How many snapshots the CLIENT section keeps, which files it tolerates in them, and which
// partitions it groups.
#include "library/base/zol-decimal.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "profile/zol-statements.h"
#include "profile/zol-zephmarkprofileclient.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofileclient";

using Client = ZOL_ZephmarkProfileClient;

constexpr char ALLOWED_VERSIONS[] = "ADAPTIVE, 1, 2, 3 ...";
constexpr char ALLOWED_LIST[] = "/path/of/list";

ZOL_MsgString describeNoPartitions(const ZOL_CString& group) {
    return ZOL_NlsWrapper_getMessage(8407, "HVT8407E", Client::K_HA_CLUSTER, group.data());
}

}  // namespace

// The limit stands under one of two keywords. Reads and error messages both go through this
// choice, so a message names the keyword that was really read.
ZOL_CString Client::getMaxSnapshotVersionsKeyword() {
    return hasSnapshotKeywords() ? K_MAX_SNAPSHOT_VERSIONS : K_MAX_VERSIONS;
}

ZOL_CString Client::getVersions() {
    const ZOL_CString keyword = getMaxSnapshotVersionsKeyword();
    return hasProperty(keyword) ? getSingleProperty(keyword, false) : V_ADAPTIVE;
}

// Tells the word ADAPTIVE from a number and refuses everything else. The size of the number is
// left to getMaxVersions.
bool Client::hasAdaptiveVersioning() {
    const ZOL_CString versions = getVersions();
    const bool isAdaptive = isWord(versions, V_ADAPTIVE);
    if (!isAdaptive && !ZOL_System::isDecimal(versions))
        throwBadValue(getMaxSnapshotVersionsKeyword(), versions, ALLOWED_VERSIONS);
    return isAdaptive;
}

// Call this only after hasAdaptiveVersioning has returned false; an adaptive section has no
// number, and asking for it throws.
int Client::getMaxVersions() {
    if (hasAdaptiveVersioning())
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    const ZOL_CString versions = getVersions();
    // A text that yields no int counts as 0 and is refused together with a real 0.
    const int number = ZOL_toDecimal<int>(versions).value_or(0);
    if (number <= 0)
        throwBadValue(getMaxSnapshotVersionsKeyword(), versions, ALLOWED_VERSIONS);
    return number;
}

bool Client::isEquivalent(ZOL_ZephmarkProfileClient& other, bool) {
    // The order protects getMaxVersions, which throws for an adaptive section. It runs only when
    // both sides are known to have numbers; two adaptive sections go straight on to the freeze
    // setting.
    return hasAdaptiveVersioning() == other.hasAdaptiveVersioning() &&
           (hasAdaptiveVersioning() || getMaxVersions() == other.getMaxVersions()) &&
           getLvmFreeze() == other.getLvmFreeze();
}

ZOL_CString Client::getNegativeListProperty() {
    return hasProperty(K_NEGATIVE_LIST) ? getSingleProperty(K_NEGATIVE_LIST, true) : V_NO_CHECK;
}

bool Client::hasNegativeNoCheck() {
    return isWord(getNegativeListProperty(), V_NO_CHECK);
}

bool Client::hasNegativeError() {
    return isWord(getNegativeListProperty(), V_ERROR);
}

bool Client::hasNegativeWarning() {
    return isWord(getNegativeListProperty(), V_WARN);
}

bool Client::hasNegativeList() {
    // Whatever is none of the three words is taken for a path, a misspelt word and a null value
    // included.
    return !hasNegativeNoCheck() && !hasNegativeError() && !hasNegativeWarning();
}

ZOL_CString Client::getNegativeList() {
    const ZOL_CString value = getNegativeListProperty();
    if (!hasNegativeList())
        throw ZOL_IllegalAccessException(describeBadValue(K_NEGATIVE_LIST, value, ALLOWED_LIST));
    // A null value is handed back as it is, without a file lookup.
    if (value.isNull())
        return value;
    try {
        return getFileNameProperty(K_NEGATIVE_LIST, ZOL_File::TYPE_FILE, 1, "", "");
    } catch (ZOL_Exception& failure) {
        // A misspelt word such as WARNING arrives here as a file that cannot be used, so the
        // message also lists the words. The exception is caught by reference, and the bare throw
        // passes on the extended object.
        failure.setDescription(
            failure.getPrivateDescription() +
            describeAllowed(ZOL_CString("NO_CHECK, WARN, ERROR, ") + ALLOWED_LIST));
        throw;
    }
}

void Client::setNegativeList(ZOL_CString value) {
    replaceProperties(K_NEGATIVE_LIST, value);
}

bool Client::isVolumeSharingEnabled() {
    return hasProperty(K_HA_CLUSTER);
}

// Each is its name and the numbers of its partitions.
std::vector<ZOL_Profile::Values> Client::getPartitionGroups() {
    if (!isVolumeSharingEnabled())
        return {};
    return ZOL_statementsOf(*this, K_HA_CLUSTER, false);
}

// Goes through all groups even after a match, to find a partition that is named twice. With the
// groups "A 0 1" and "B 1", partition 0 gives A and partition 1 throws HVT8406E. A word that is
// not a number fails when it is reached, even in a group of other partitions. The result is null
// if no group names the partition.
ZOL_CString Client::findPartitionGroup() {
    ZOL_CString found;
    for (const Values& group : getPartitionGroups())
        for (long i = 1; i < group.entries(); ++i) {
            const std::optional<int> partition = ZOL_toDecimal<int>(group[i]);
            if (!partition)
                throw ZOL_Exception(describeNoPartitions(group[0]) +
                                    describeValue(K_HA_CLUSTER, quote(group)));
            if (*partition != mPartitionNumber)
                continue;
            if (!found.isNull())
                throw ZOL_Exception(
                    ZOL_NlsWrapper_getMessage(8406, "HVT8406E", K_HA_CLUSTER, mPartitionNumber));
            found = group[0];
        }
    return found;
}

// An explicit partition group comes first. Otherwise the name follows from the application type:
// the KV7-like types use NODE and the partition number, a generic standby for KV7 uses NODE0000,
// and types without a case of their own use their word from V_APPLICATION_TYPE.
ZOL_CString Client::getHaClusterName() {
    const ZOL_CString group = findPartitionGroup();
    if (!group.isNull())
        return group;
    const ApplicationType application = getApplicationType();
    switch (application) {
        case AUTO:
        case SAP:
        case KV7:
            return "NODE" + ZOL_System::toCString(mPartitionNumber, 4);
        case GENERIC:
            return mKv7Standby ? "NODE0000" : "GENERIC";
        default:
            return V_APPLICATION_TYPE[application];
    }
}

// Collects the numbers that follow the name, from several groups if the name occurs in them. Words
// that are no number of type short are passed over here, whereas findPartitionGroup refuses words
// it cannot convert.
ZOL_List<short> Client::getNodesForPartitionGroupName(ZOL_CString groupName) {
    ZOL_TRACE(APPLICATION_MIN,
              "ZOL_ZephmarkProfileClient::getNodesForNodeGrpName(" << groupName << ")");
    ZOL_List<short> partitions;
    for (const Values& group : getPartitionGroups()) {
        const long name = group.index(groupName);
        // The test of name skips a group that does not contain it; without it the loop would start
        // at the group's first word.
        for (long i = name + 1; name >= 0 && i < group.entries(); ++i)
            if (const std::optional<short> partition = ZOL_toDecimal<short>(group[i])) {
                ZOL_TRACE(APPLICATION_MIN,
                          "appending node " << group[i] << " for partition group: " << groupName);
                partitions.append(*partition);
            }
    }
    // An unknown group and a group without usable numbers end in the same exception, so a caller
    // never gets an empty list.
    if (partitions.isEmpty())
        throw ZOL_Exception(describeNoPartitions(groupName));
    return partitions;
}

bool Client::doCreateConsolidatedPartitionMessage() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString value = getSingleProperty(K_ENHANCED_PARTITIONING, false);
    ZOL_TRACE(APPLICATION_MIN,
              "getSingleProperty(K_ENHANCED_PARTITIONING, false ).data()=" << value);
    return isWord(value, V_YES);
}
