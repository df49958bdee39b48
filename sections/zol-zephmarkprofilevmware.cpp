/*
 * Describes the keywords of the VMware section in one table, answers their checked values, and
 * refuses backups of virtual machines that the backup itself depends on. Each keyword has a row
 * with its default and usually a check, which is mostly the getter itself, so validation and later
 * use apply the same rules. Timeouts are left to the client section, both for checking and for
 * their values. The constructor turns the table into descriptors and defaults, and the getters
 * rely on those defaults when the profile is silent.
 */
#include "sections/zol-zephmarkprofilevmware.h"

#include "library/base/zol-decimal.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-socketaddr.h"
#include "library/system/zol-system.h"
#include "profile/zol-zephmarkprofileclient.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofilevmware";

using Client = ZOL_ZephmarkProfileClient;
using Section = ZOL_ZephmarkProfileVmware;
using Value = ZOL_ParameterDescriptor;

// The result is dropped because only the check matters here. The function also serves as a mark:
// createDefaultValueString() recognizes the timeout rows by it.
void checkTimeout(Section& section, const ZOL_CString& keyword) {
    Client::getTimeoutOfPhase(section, keyword);
}

// Virtual machines are seldom named with their domain.
ZOL_CString withoutDomain(const ZOL_CString& host) {
    const long dot = host.first('.');
    return dot < 0 ? host : host(0, dot);
}

// An empty name means that the profile does not tell the virtual machine, so it must not match
// anything, not even an empty display name.
bool isNamed(const ZOL_CString& displayName, const ZOL_CString& vmName) {
    return !vmName.isNull() && displayName == vmName;
}

// For a virtual machine whose name the profile does not tell.
bool isSuspected(const ZOL_CString& displayName, const ZOL_CString& vmName,
                 const ZOL_CString& host) {
    // Without a configured name, the short host name anywhere in the display name is enough. The
    // host "vc1.example.com" makes "prod-vc1" suspicious, and "vc10" too. Once the profile names
    // the virtual machine, this guess is switched off. An empty short name is left out because
    // every text contains it.
    const ZOL_CString name = withoutDomain(host);
    return vmName.isNull() && !name.isNull() && displayName.contains(name);
}

}  // namespace

ZOL_PROTOTYPE(ZOL_ZephmarkProfileVmware);

// The -1 at the end of a row marks the two keywords that may be given several times.
// QN_DATAMOVER_AUXHOST has no check, as its odd values are ignored and its duplicates only cause
// warnings. A new timeout needs checkTimeout as its check, or its value will not come from the
// client section.
const ZOL_ProfileKeywords<Section> ZOL_ZephmarkProfileVmware::KEYWORDS = {
    {K_VCENTER_SERVER_HOSTNAME, KEYWORDS_MANDATORY, Value::TYPE_HOST, "", nullptr,
     ZOL_checkBy<&Section::getVcenterServerName>},
    {K_PROXY_ESX_HOST, KEYWORDS_MANDATORY, Value::TYPE_HOST, "", nullptr,
     ZOL_checkBy<&Section::getProxyEsxHost>},
    {K_QN_DATAMOVER_AUXHOST, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", "", nullptr, nullptr, -1},
    {K_VCENTER_SERVER_VM_NAME, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", "",
     ZOL_checkBy<&Section::getVCenterServerVmName>},
    {K_VCENTER_SERVER_USERNAME, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", "Administrator",
     ZOL_checkBy<&Section::getVcenterServerUser>},
    {K_KDR_VM_NAME, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", "",
     ZOL_checkBy<&Section::getKdrVmName>},
    {K_CREATE_VM_SNAPSHOT, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_CREATE_VM_SNAPSHOT,
     "SNAPSHOT_EXCL_MEM", ZOL_checkBy<&Section::getCreateVmSnapshot>},
    {K_NUMBER_TASKS_IN_PARALLEL, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", "1",
     ZOL_checkBy<&Section::getNumberTasksInParallel>},
    {K_MAX_VERSIONS, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, Client::V_ADAPTIVE, Client::V_ADAPTIVE,
     ZOL_checkBy<&Section::getMaxVersions>},
    {K_HOST_NAME_MAPPING, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Section::assertBackupHostNameMappings>, nullptr, -1},
    {Client::K_TIMEOUT_PARTITION, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "",
     Client::DEFAULT_TIMEOUT, checkTimeout},
    {Client::K_TIMEOUT_PREPARE, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", Client::DEFAULT_TIMEOUT,
     checkTimeout},
    {Client::K_TIMEOUT_FLASH, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", DEFAULT_FLASH_TIMEOUT,
     checkTimeout},
    {Client::K_TIMEOUT_VERIFY, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", Client::DEFAULT_TIMEOUT,
     checkTimeout},
    {Client::K_TIMEOUT_CLOSE, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", Client::DEFAULT_TIMEOUT,
     checkTimeout},
    {Client::K_TIMEOUT_FLASHRESTORE, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "",
     Client::DEFAULT_TIMEOUT, checkTimeout},
    {Client::K_TIMEOUT_COMPLETERESTORE, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "",
     Client::DEFAULT_TIMEOUT, checkTimeout},
    {K_MOUNT_VM_FOLDER, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", "KdrVms",
     ZOL_checkBy<&Section::getMountVmFolder>},
    {K_RESTORE_CTK_FILES, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", V_YES,
     ZOL_checkBy<&Section::restoreCtkFiles>},
};

ZOL_ZephmarkProfileVmware::ZOL_ZephmarkProfileVmware() : ZOL_Profile(VALIDATE_KEYWORDS, "") {
    ZOL_describeKeywords(KEYWORDS, *this);
    addDefaults(ZOL_defaultsOf(KEYWORDS), DEFAULTS_REPLACE);
}

// Listing may change the section, since a missing default is added first. It has to happen before
// the table is listed.
ZOL_Profile::Values ZOL_ZephmarkProfileVmware::getKeywords(KeywordType type, KeywordMode mode) {
    // Sections from older programs come with their own defaults, which may lack this one.
    if (!peekDefaults().hasProperty(K_VCENTER_SERVER_VM_NAME))
        peekDefaults().addProperties(K_VCENTER_SERVER_VM_NAME, ZOL_CString());
    return ZOL_listKeywords(KEYWORDS, *this, type, mode);
}

void ZOL_ZephmarkProfileVmware::validateData(ZOL_CString key) {
    ZOL_checkKeyword(KEYWORDS, *this, key);
}

ZOL_CString ZOL_ZephmarkProfileVmware::createDefaultValueString(ZOL_CString key, int instance,
                                                                bool& computed) {
    // For timeouts the client section works out the value, which is then given back as text. All
    // other keywords go to the base class.
    for (const auto& row : KEYWORDS)
        if (key == row.keyword && row.check == checkTimeout)
            return ZOL_System::toCString(Client::getTimeoutOfPhase(*this, key));
    return ZOL_Profile::createDefaultValueString(key, instance, computed);
}

ZOL_CString ZOL_ZephmarkProfileVmware::getVcenterServerName() {
    return getSingleProperty(K_VCENTER_SERVER_HOSTNAME, true);
}

ZOL_CString ZOL_ZephmarkProfileVmware::getVcenterServerUser() {
    return getSingleProperty(K_VCENTER_SERVER_USERNAME, true);
}

// Also the last resort of getOffloadAuxiliaryHost(), when no entry fits a data mover and no host
// is named alone.
ZOL_CString ZOL_ZephmarkProfileVmware::getProxyEsxHost() {
    return getSingleProperty(K_PROXY_ESX_HOST, true);
}

ZOL_CString ZOL_ZephmarkProfileVmware::getMountVmFolder() {
    return getSingleProperty(K_MOUNT_VM_FOLDER, true);
}

// Asks without hasProperty(), unlike getKdrVmName(), and so depends on the empty default from the
// table or from getKeywords().
ZOL_CString ZOL_ZephmarkProfileVmware::getVCenterServerVmName() {
    return getSingleProperty(K_VCENTER_SERVER_VM_NAME, true);
}

ZOL_CString ZOL_ZephmarkProfileVmware::getKdrVmName() {
    return hasProperty(K_KDR_VM_NAME) ? getSingleProperty(K_KDR_VM_NAME, true) : "";
}

// Any word other than YES counts as no; nothing is raised for it.
bool ZOL_ZephmarkProfileVmware::restoreCtkFiles() {
    return isWord(getSingleProperty(K_RESTORE_CTK_FILES, false), V_YES);
}

// Callers get a number, so the order of the words in V_CREATE_VM_SNAPSHOT is part of the contract.
// The default SNAPSHOT_EXCL_MEM gives 1, and ASIS gives 3.
int ZOL_ZephmarkProfileVmware::getCreateVmSnapshot() {
    return findOption(V_CREATE_VM_SNAPSHOT, K_CREATE_VM_SNAPSHOT,
                      getSingleProperty(K_CREATE_VM_SNAPSHOT, false));
}

int ZOL_ZephmarkProfileVmware::getNumberTasksInParallel() {
    const ZOL_CString value = getSingleProperty(K_NUMBER_TASKS_IN_PARALLEL, false);
    // Text that is no number gets a message of its own, so this test comes before the conversion.
    if (!ZOL_System::isDecimal(value))
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(8352, "HVT8352E", K_NUMBER_TASKS_IN_PARALLEL) +
            describeValue(K_NUMBER_TASKS_IN_PARALLEL, value));
    // Digits that cannot be converted to an int count as 0 and fail the range test together with a
    // real 0. The smallest number accepted is 1.
    const int number = ZOL_toDecimal<int>(value).value_or(0);
    if (number < 1)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(8353, "HVT8353E", K_NUMBER_TASKS_IN_PARALLEL) +
            describeValue(K_NUMBER_TASKS_IN_PARALLEL, value));
    return number;
}

ZOL_CString ZOL_ZephmarkProfileVmware::getMaxVersions() {
    const ZOL_CString value = getSingleProperty(K_MAX_VERSIONS, false);
    // ADAPTIVE is tested first, because as a word it would convert to 0 and be refused. The value
    // is returned as text, since it may be the word or a number; "0" and "abc" both raise.
    if (!isWord(value, Client::V_ADAPTIVE) && ZOL_toDecimal<int>(value).value_or(0) < 1)
        throwBadValue(K_MAX_VERSIONS, value, "ADAPTIVE, 1, 2, 3 ...");
    return value;
}

// Checks the vCenter server first and then the machine this program runs on. For each, a
// configured name is compared exactly, and the host name serves for a guess only where no name is
// configured. The messages name the keyword with which the user can settle a wrong guess.
void ZOL_ZephmarkProfileVmware::validateVmNameIsUncritial(ZOL_CString displayName) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, displayName);
    const char* const vm = displayName.data();

    const ZOL_CString server = getVcenterServerName();
    const ZOL_CString serverVm = getVCenterServerVmName();
    if (isNamed(displayName, serverVm))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(512, "VCENTER_SERVER_IN_BACKUP", vm,
                                                      K_VCENTER_SERVER_VM_NAME));
    // An IP address is kept out of the guess: cut at its first dot it would leave a bare number,
    // which many harmless display names contain.
    if (!ZOL_SocketAddr::isValidIPAddress(server) && isSuspected(displayName, serverVm, server))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(513, "VCENTER_SERVER_SUSPECTED_IN_BACKUP", vm,
                                                      K_VCENTER_SERVER_VM_NAME));

    const ZOL_CString ownVm = getKdrVmName();
    if (isNamed(displayName, ownVm))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(514, "KDR_VM_IN_BACKUP", vm, K_KDR_VM_NAME));
    // The host name comes from the system and not from the profile, so this guess works without
    // any configuration.
    if (isSuspected(displayName, ownVm, ZOL_System::getHostname()))
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(508, "KDR_VM_SUSPECTED_IN_BACKUP", vm, K_KDR_VM_NAME));
}
