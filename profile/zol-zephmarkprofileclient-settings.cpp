// The settings of the CLIENT section that stand for themselves.
#include <climits>
#include <cstdlib>

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "profile/zol-zephmarkprofileclient.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofileclient";

using Client = ZOL_ZephmarkProfileClient;

// Places in V_SUSPEND_TYPE.
enum { SUSPEND_NO, SUSPEND_YES };

// What the application type decides by itself: whether the KV7 rules for suspend and prefix length
// hold, and which prefixes serve when the section names none. The type is the index into the table
// below, so a new type needs its row at the same place.
struct Application {
    bool isKv7;
    const char* systemPrefix;
    const char* backupIdPrefix;
};

// In the order of ApplicationType.
constexpr Application APPLICATIONS[] = {
    {true, "KV7_", "KV7___"},     {true, "KV7_", "KV7___"},  {true, "KV7_", "KV7___"},
    {false, "ORA_", "ORCL__"},    {false, "ORA_", "SAP___"}, {false, "GEN_", "GEN___"},
    {false, "VMWARE_", "VMWARE"}, {false, "GEN_", "GEN___"},
};

ZOL_CString variableOf(const ZOL_CString& keyword) {
    return "KDR_" + keyword;
}

}  // namespace

// Asks the section first and the environment second, so a value in the profile wins. With isKept
// the value from the environment becomes a property of the section, where later calls find it.
// With no value in either place the result is nullopt, and the caller supplies its own default.
std::optional<ZOL_CString> Client::findValue(const ZOL_CString& keyword, bool isKept) {
    if (hasProperty(keyword))
        return getSingleProperty(keyword, false);
    if (!ZOL_System::hasenv(variableOf(keyword)))
        return std::nullopt;
    const ZOL_CString value = ZOL_System::getenv(variableOf(keyword));
    if (isKept)
        addProperties(keyword, value);
    return value;
}

// Older programs kept what the environment says in any section, also in one whose application does
// not know the keyword. That is no mistake of the profile.
void Client::checkKeywords(Values& allowed) {
    // The extra keywords go into a copy, so the caller's list stays as it was while the base class
    // checks against the wider one.
    Values all = allowed;
    for (const char* keyword : {K_VOLUME_MGR, K_ALLOW_FULL_FILE_BACKUP})
        if (ZOL_System::hasenv(variableOf(keyword)))
            all.append(keyword);
    ZOL_Profile::checkKeywords(all);
}

Client::ApplicationType Client::getApplicationType() {
    const ZOL_CString value = getSingleProperty(K_APPLICATION_TYPE, false);
    ZOL_TRACE(APPLICATION_MIN, "getApplicationType: " << value);
    // The place of the word in V_APPLICATION_TYPE becomes the enum value and later the index into
    // APPLICATIONS, so the three must keep one order.
    return static_cast<ApplicationType>(findOption(V_APPLICATION_TYPE, K_APPLICATION_TYPE, value));
}

Client::VolumeManager Client::getVolumeManager() {
    // The environment tells of this host, and the section may go to others.
    const ZOL_CString value = findValue(K_VOLUME_MGR, false).value_or(V_VOLUME_MGR[LVM]);
    return static_cast<VolumeManager>(findOption(V_VOLUME_MGR, K_VOLUME_MGR, value));
}

// VMWARE gives NO and the KV7 types give YES, whatever the section says. For the other types the
// keyword decides, and its absence means YES.
int Client::getSuspendType() {
    const ApplicationType application = getApplicationType();
    if (application == VMWARE)
        return SUSPEND_NO;
    if (APPLICATIONS[application].isKv7 || !hasProperty(K_TARGET_DATABASE_SUSPEND))
        return SUSPEND_YES;
    return findOption(V_SUSPEND_TYPE, K_TARGET_DATABASE_SUSPEND,
                      getSingleProperty(K_TARGET_DATABASE_SUSPEND, false));
}

bool Client::isFreezeAllowed() {
    // GENERIC may freeze whatever its suspend type is. The other types need a suspended database,
    // which VMWARE cannot have.
    return getApplicationType() == GENERIC || getSuspendType() != SUSPEND_NO;
}

ZOL_CString Client::getLvmFreeze() {
    // This has to come before the read: getKeywords removes the freeze keyword, default included,
    // when the volume manager is not LVM.
    if (getVolumeManager() == ASM)
        return V_NO;
    const ZOL_CString value = getSingleProperty(K_LVM_FREEZE_THAW, false);
    const bool isOff = isWord(value, V_NO);
    if (!isOff && !isWord(value, V_YES) && !isWord(value, V_AUTO_FREEZE))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8330, "HVT8330E", K_LVM_FREEZE_THAW) +
                            describeValue(K_LVM_FREEZE_THAW, value));
    if (isOff || isFreezeAllowed())
        return value;
    // Freezing is not allowed at this point. An explicit YES contradicts that and fails, while
    // AUTO gives way: for VMWARE under LVM, YES throws HVT8367E and AUTO returns NO.
    if (isWord(value, V_YES))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8367, "HVT8367E"));
    return V_NO;
}

bool Client::hasAutomaticFreezePolicy() {
    return getLvmFreeze() == V_AUTO_FREEZE;
}

// Sources are taken from weak to strong: the built-in default, then the profile, then the
// environment. Unlike in findValue, the environment wins here.
int Client::getTimeoutOfPhase(ZOL_Profile& profile, ZOL_CString keyword) {
    ZOL_CString value = keyword == K_TIMEOUT_FLASH ? DEFAULT_FLASH_TIMEOUT : DEFAULT_TIMEOUT;
    if (profile.hasProperty(keyword))
        value = profile.getSingleProperty(keyword, false);
    if (ZOL_System::hasenv(variableOf(keyword))) {
        value = ZOL_System::getenv(variableOf(keyword));
        // The section takes over the text from the environment, so a later read of the property
        // agrees with the timeout in force.
        profile.replaceProperties(keyword, value);
    }
    // What follows the number is ignored.
    const long seconds = std::strtol(value.data(), nullptr, 10);
    // A text without a leading number converts to 0 and is refused here, while "90s" counts as 90.
    // Where long is wider than int, the upper bound keeps the narrowing on return from changing
    // the number.
    if (seconds <= 0 || seconds > INT_MAX)
        throwBadValue(keyword, value, "1, 2, 3 ...");
    ZOL_TRACE(APPLICATION_MIN, "timeout for phase " << keyword << " is: " << seconds);
    return seconds;
}

int Client::getTimeoutOfPhase(ZOL_CString keyword) {
    constexpr int SHORTEST_FREEZE = 5;
    const int seconds = getTimeoutOfPhase(*this, keyword);
    // The lower limit matters only when file systems may be frozen during the flash: 3 seconds
    // pass with a freeze of NO and are refused with YES. The freeze setting is asked last, so its
    // own errors show up here only for a short flash timeout.
    if (keyword == K_TIMEOUT_FLASH && seconds < SHORTEST_FREEZE && getLvmFreeze() != V_NO)
        throwBadValue(keyword, ZOL_System::toCString(seconds), "5, 6, 7 ...");
    return seconds;
}

// An identifier from the section or the environment is returned as it is, and one from the
// environment is kept in the section. Otherwise the prefix of the application type is joined with
// the name in upper case: ORA_ and "prd" give ORA_PRD, and a null name gives ORA_UNDEF.
ZOL_CString Client::getGlobalSystemIdentifier(ZOL_CString name) {
    if (const std::optional<ZOL_CString> identifier = findValue(K_GLOBAL_SYSTEM_IDENTIFIER, true))
        return *identifier;
    return APPLICATIONS[getApplicationType()].systemPrefix +
           (name.isNull() ? ZOL_CString("UNDEF") : name.toUpper());
}

ZOL_CString Client::getBackupIdPrefix() {
    const ApplicationType application = getApplicationType();
    const bool isGeneric = application == GENERIC || application == GENERIC_ZNRX;
    const ZOL_CString prefix = hasProperty(K_BACKUPIDPREFIX)
                                   ? getSingleProperty(K_BACKUPIDPREFIX, false)
                                   : APPLICATIONS[application].backupIdPrefix;
    const bool isAnyLengthAllowed = APPLICATIONS[application].isKv7 || (isGeneric && mKv7Standby);
    // The fixed length is demanded of the table's defaults too, which are padded with underscores
    // for that reason. Whoever changes a default there or BACKUPID_LEN must keep the two in step.
    // KV7 types, and generic ones that serve a KV7 standby, are exempt.
    if (!isAnyLengthAllowed && prefix.length() != BACKUPID_LEN)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1002, "HVT1002E", static_cast<int>(BACKUPID_LEN)) +
            describeValue(K_BACKUPIDPREFIX, prefix));
    return prefix;
}

ZOL_CString Client::getInFile() {
    return hasProperty(K_INFILE) ? getFileNameProperty(K_INFILE, ZOL_File::TYPE_FILE, 1, "", "")
                                 : "";
}

ZOL_CString Client::getExternalLvmPlugin() {
    // A null value means that no plug-in is set. It is answered before the file lookup, which
    // would otherwise be asked for a file without a name.
    return getSingleProperty(K_EXTERNAL_LVM_PLUGIN, true).isNull()
               ? ""
               : getFileNameProperty(K_EXTERNAL_LVM_PLUGIN, ZOL_File::TYPE_FILE, 1, "", "");
}

ZOL_CString Client::getPreFlashCmdFile() {
    return hasProperty(K_PRE_FLASH_CMD) ? getCommandProperty(K_PRE_FLASH_CMD) : "";
}

ZOL_CString Client::getPostFlashCmdFile() {
    return hasProperty(K_POST_FLASH_CMD) ? getCommandProperty(K_POST_FLASH_CMD) : "";
}

ZOL_CString Client::getIgnoreLvmMirrorCheckError() {
    return getSingleProperty(K_IGNORE_LVM_MIRROR_CHECK_ERROR, false);
}

ZOL_CString Client::getAllowFullFileBackup() {
    // A value from the environment may be stored only if the application type knows the keyword;
    // otherwise the section would gain a property that does not belong to it. The tolerant mode
    // gives an empty list when the type cannot be read, so nothing is stored then.
    const bool isKnown =
        getKeywords(KEYWORDS_ADVANCED, KEYWORDS_TOLERANT).contains(K_ALLOW_FULL_FILE_BACKUP);
    return findValue(K_ALLOW_FULL_FILE_BACKUP, isKnown).value_or(V_NO);
}

bool Client::isFullFileBackupAllowed() {
    return isWord(getAllowFullFileBackup(), V_YES);
}

bool Client::isDeleteForce() {
    return isWord(getSingleProperty(K_DELETE_FORCE, false), V_YES);
}
