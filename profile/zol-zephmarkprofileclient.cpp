/*
 * Ties the CLIENT section to one table, KEYWORDS, whose rows hold the group of a keyword, its
 * default, its check and the condition under which it applies. The constructor takes descriptions
 * and defaults from it, getKeywords lists by it and validateData checks by it. The checks mostly
 * call the getters that later deliver the values, so a value is refused by the rules under which
 * it is read. Many conditions need the application type, which therefore has to be readable first.
 * createDefaultValueString turns the values in force back into text, and writeFields and
 * readFields carry the object's own members.
 */
#include "profile/zol-zephmarkprofileclient.h"

#include <algorithm>
#include <iterator>

#include "library/base/zol-streamedfields.h"
#include "library/system/zol-system.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;
using Value = ZOL_ParameterDescriptor;

// Each list of types makes a plain function of its own, which can stand in the table as the
// condition of a keyword. The fold compares the type with the listed ones and is true on the first
// match.
template <Client::ApplicationType... types>
bool isOneOf(Client& section) {
    const Client::ApplicationType application = section.getApplicationType();
    return ((application == types) || ...);
}

template <Client::ApplicationType type>
bool isNot(Client& section) {
    return section.getApplicationType() != type;
}

constexpr auto isOracle = isOneOf<Client::ORACLE, Client::SAP_ORACLE>;
constexpr auto isGeneric = isOneOf<Client::GENERIC, Client::GENERIC_ZNRX>;

// Serves as the condition of the freeze keyword and decides in getKeywords whether that property
// must go, so both follow one rule.
bool isUnderLvm(Client& section) {
    return section.getVolumeManager() == Client::LVM;
}

// Works out the type just for the exceptions that faulty statements cause; the answer is dropped.
void checkTapeBackup(Client& section, const ZOL_CString&) {
    section.isOffloadTapeBackup("");
}

void checkVersions(Client& section, const ZOL_CString&) {
    // The question has to come first, because getMaxVersions throws for ADAPTIVE. It also refuses
    // a text that is neither the word nor a number.
    if (!section.hasAdaptiveVersioning())
        section.getMaxVersions();
}

void checkNegativeList(Client& section, const ZOL_CString&) {
    // The three words need no further check, and getNegativeList would throw for them. A path is
    // checked by looking up the file.
    if (section.hasNegativeList())
        section.getNegativeList();
}

void checkTimeout(Client& section, const ZOL_CString& keyword) {
    // This is the member form, so the lower limit for a flash with freeze is checked as well.
    // Checking can also change the section, since a value from the environment replaces the
    // property.
    section.getTimeoutOfPhase(keyword);
}

// The keywords that createDefaultValueString answers through getTimeoutOfPhase. A new timeout
// needs an entry here besides its row in KEYWORDS.
constexpr const char* TIMEOUTS[] = {
    Client::K_TIMEOUT_PARTITION,      Client::K_TIMEOUT_PREPARE, Client::K_TIMEOUT_FLASH,
    Client::K_TIMEOUT_VERIFY,         Client::K_TIMEOUT_CLOSE,   Client::K_TIMEOUT_FLASHRESTORE,
    Client::K_TIMEOUT_COMPLETERESTORE};

// What is written for keywords that have an answer without being set.
struct Answer {
    const char* keyword;
    ZOL_CString (*text)(Client& section);
};
// The lambdas capture nothing and so convert to the plain function pointer of Answer. Two of them
// state their return type because they yield an entry of a word list, not a ZOL_CString.
constexpr Answer ANSWERS[] = {
    {Client::K_VOLUME_MGR,
     [](Client& section) -> ZOL_CString {
         return Client::V_VOLUME_MGR[section.getVolumeManager()];
     }},
    {Client::K_NEGATIVE_LIST, [](Client& section) { return section.getNegativeListProperty(); }},
    {Client::K_INFILE, [](Client& section) { return section.getInFile(); }},
    {Client::K_PRE_FLASH_CMD, [](Client& section) { return section.getPreFlashCmdFile(); }},
    {Client::K_POST_FLASH_CMD, [](Client& section) { return section.getPostFlashCmdFile(); }},
    {Client::K_TARGET_DATABASE_SUSPEND,
     [](Client& section) -> ZOL_CString {
         return Client::V_SUSPEND_TYPE[section.getSuspendType()];
     }},
    {Client::K_ALLOW_FULL_FILE_BACKUP,
     [](Client& section) { return section.getAllowFullFileBackup(); }},
};

}  // namespace

ZOL_PROTOTYPE(ZOL_ZephmarkProfileClient, -1);

// A keyword can have two rows with opposite conditions: the cluster keyword is optional for SAP
// and advanced for the other types. The two tape keywords, like the two version keywords, exclude
// each other through hasSnapshotKeywords, and a change to one condition needs the same change in
// its partner. Defaults stated here are what getters rely on when they read a property without
// asking hasProperty.
const ZOL_ProfileKeywords<Client> ZOL_ZephmarkProfileClient::KEYWORDS = {
    {K_BACKUPIDPREFIX, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Client::getBackupIdPrefix>},
    // AUTO is understood, but not offered.
    {K_APPLICATION_TYPE, KEYWORDS_MANDATORY, Value::TYPE_OPTION, V_APPLICATION_TYPE + 1, nullptr,
     ZOL_checkBy<&Client::getApplicationType>},
    {K_TARGET_DATABASE_SUSPEND, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_SUSPEND_TYPE, nullptr,
     ZOL_checkBy<&Client::getSuspendType>, isOracle},
    {K_HA_CLUSTER, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr,
     [](Client& section, const ZOL_CString&) {
         // With -1 there is no partition to look for, so the groups are left unchecked.
         if (section.mPartitionNumber != -1)
             section.getHaClusterName();
     },
     isOneOf<SAP>, -1},
    {K_VOLUME_MGR, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_VOLUME_MGR, nullptr,
     ZOL_checkBy<&Client::getVolumeManager>, isOneOf<ORACLE>},
    {K_INFILE, KEYWORDS_OPTIONAL, Value::TYPE_FILE, "", nullptr, ZOL_checkBy<&Client::getInFile>,
     isGeneric},
    {K_PRE_FLASH_CMD, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Client::getPreFlashCmdFile>, isGeneric},
    {K_POST_FLASH_CMD, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Client::getPostFlashCmdFile>, isGeneric},
    {K_RQV_BACKUP, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr, checkTapeBackup,
     [](Client& section) { return section.mOffloadSupport && !section.hasSnapshotKeywords(); }, -1},
    {K_RQV_BACKUP_FROM_SNAPSHOT, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr, checkTapeBackup,
     [](Client& section) { return section.mOffloadSupport && section.hasSnapshotKeywords(); }, -1},
    {K_MAX_VERSIONS, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, V_ADAPTIVE, nullptr, checkVersions,
     [](Client& section) { return !section.hasSnapshotKeywords(); }},
    {K_MAX_SNAPSHOT_VERSIONS, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, V_ADAPTIVE, nullptr,
     checkVersions, [](Client& section) { return section.hasSnapshotKeywords(); }},
    {K_LVM_FREEZE_THAW, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, "YES|NO|AUTO", V_AUTO_FREEZE,
     ZOL_checkBy<&Client::getLvmFreeze>, isUnderLvm},
    {K_NEGATIVE_LIST, KEYWORDS_OPTIONAL, Value::TYPE_FILE, "NO_CHECK|WARN|ERROR", nullptr,
     checkNegativeList, isNot<SAP_ORACLE>},
    {K_ENHANCED_PARTITIONING, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, "YES|NO", V_YES,
     ZOL_checkBy<&Client::doCreateConsolidatedPartitionMessage>},
    {K_TIMEOUT_FLASH, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", DEFAULT_FLASH_TIMEOUT,
     checkTimeout},
    {K_GLOBAL_SYSTEM_IDENTIFIER, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr,
     [](Client& section, const ZOL_CString&) { section.getGlobalSystemIdentifier(""); }},
    {K_DEVICE_TYPE, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", "STANDARD",
     ZOL_checkBy<&Client::checkDeviceClassParameterConsistency>, nullptr, -1},
    {K_OFFLOAD_SECTION_TO_USE, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", V_OFFLOAD},
    {K_HA_CLUSTER, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", nullptr, nullptr, isNot<SAP>},
    {K_EXTERNAL_LVM_PLUGIN, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", "",
     ZOL_checkBy<&Client::getExternalLvmPlugin>},
    {K_IGNORE_LVM_MIRROR_CHECK_ERROR, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", V_NO,
     ZOL_checkBy<&Client::getIgnoreLvmMirrorCheckError>},
    {K_DELETE_FORCE, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", V_NO,
     ZOL_checkBy<&Client::isDeleteForce>},
    {K_CALLED_FROM_ERP, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", nullptr, nullptr,
     isOneOf<SAP_ORACLE>},
    {K_ALLOW_FULL_FILE_BACKUP, KEYWORDS_ADVANCED, Value::TYPE_OPTION, "YES|NO", nullptr, nullptr,
     isOneOf<SAP_ORACLE>},
    {K_TIMEOUT_PARTITION, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", DEFAULT_TIMEOUT, checkTimeout},
    {K_TIMEOUT_PREPARE, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", DEFAULT_TIMEOUT, checkTimeout},
    {K_TIMEOUT_VERIFY, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", DEFAULT_TIMEOUT, checkTimeout},
    {K_TIMEOUT_CLOSE, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", DEFAULT_TIMEOUT, checkTimeout},
    {K_TIMEOUT_FLASHRESTORE, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", DEFAULT_TIMEOUT,
     checkTimeout},
    {K_TIMEOUT_COMPLETERESTORE, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", DEFAULT_TIMEOUT,
     checkTimeout},
    {K_BACKUPID, KEYWORDS_NONE, Value::TYPE_NUMBER},
};

ZOL_ZephmarkProfileClient::ZOL_ZephmarkProfileClient(int partitionNumber)
    : ZOL_Profile(VALIDATE_KEYWORDS, ""), mPartitionNumber(partitionNumber) {
    initParameterDescriptors();
    addDefaults(ZOL_defaultsOf(KEYWORDS), DEFAULTS_REPLACE);
}

void ZOL_ZephmarkProfileClient::initParameterDescriptors() {
    ZOL_describeKeywords(KEYWORDS, *this);
}

// The order of the fields is the format of the stream, and readFields must follow it exactly. A
// new member goes to the end under a higher version, as the tolerated files did with version 2;
// otherwise older streams can no longer be read.
void ZOL_ZephmarkProfileClient::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    ZOL_writeField(stream, mVerifyConfig);
    ZOL_writeField(stream, mZephmarkType);
    ZOL_writeField(stream, mPartitionNumber);
    ZOL_writeField(stream, mOffloadSupport);
    ZOL_writeField(stream, mKv7Standby);
    if (version >= 2)
        ZOL_writeField(stream, mToleratedAdditionalFiles);
}

void ZOL_ZephmarkProfileClient::readFields(ZOL_Serialization& stream, unsigned int version) {
    ZOL_readField(stream, mVerifyConfig);
    ZOL_readField(stream, mZephmarkType);
    ZOL_readField(stream, mPartitionNumber);
    ZOL_readField(stream, mOffloadSupport);
    ZOL_readField(stream, mKv7Standby);
    // The object may already hold entries, and a stream before version 2 brings none to replace
    // them.
    mToleratedAdditionalFiles.clear();
    if (version >= 2)
        ZOL_readField(stream, mToleratedAdditionalFiles);
}

bool ZOL_ZephmarkProfileClient::hasSnapshotKeywords() {
    // True for a SAP_ORACLE section whose object has a class name other than the one of this
    // class. The answer selects both the tape keyword and the version keyword.
    return getApplicationType() == SAP_ORACLE && getClassName() != className;
}

ZOL_Profile::Values ZOL_ZephmarkProfileClient::getKeywords(KeywordType type, KeywordMode mode) {
    try {
        // Called for its exception alone: the conditions in the table ask for the application type
        // too. An unreadable type gives a tolerant caller an empty list, while other callers get
        // the exception.
        getApplicationType();
    } catch (const ZOL_Exception&) {
        if (mode == KEYWORDS_TOLERANT)
            return {};
        throw;
    }
    // ASM cannot freeze: not even the default may stay.
    if ((type & KEYWORDS_OPTIONAL) && !isUnderLvm(*this))
        removeProperty(K_LVM_FREEZE_THAW, false);
    // The mode was needed only for an unreadable type, which is settled above, so the listing
    // itself is strict.
    return ZOL_listKeywords(KEYWORDS, *this, type, KEYWORDS_STRICT);
}

void ZOL_ZephmarkProfileClient::validateData(ZOL_CString key) {
    ZOL_checkKeyword(KEYWORDS, *this, key);
}

ZOL_CString ZOL_ZephmarkProfileClient::createDefaultValueString(ZOL_CString key, int instance,
                                                                bool& computed) {
    // Captures by reference, so the base class can still set the caller's computed flag.
    const auto baseText = [&] {
        return ZOL_Profile::createDefaultValueString(key, instance, computed);
    };
    if (key == K_APPLICATION_TYPE) {
        computed = false;
        return getSingleProperty(key, false);
    }
    if (key == K_BACKUPIDPREFIX) {
        computed = true;
        return getBackupIdPrefix();
    }
    // The comparison is with the keyword in force; the other tape keyword runs through to the base
    // class. The NO given here for a missing statement is what getRqvBackupWords parses as its
    // default.
    if (key == getRqvBackupFromSnapshotKeyword()) {
        computed = true;
        return hasProperty(key) ? baseText() : V_NO;
    }
    if (key == getMaxSnapshotVersionsKeyword()) {
        computed = true;
        return getVersions();
    }
    // These answers leave computed as the caller set it. They come from the getters, so a value
    // from the environment or a built-in default appears in the text too.
    for (const Answer& answer : ANSWERS)
        if (key == answer.keyword)
            return answer.text(*this);
    // The text shows the timeout in force, not the one written: if the profile says 60 and the
    // environment 120, it is 120, and the section holds 120 afterwards.
    if (std::find(std::begin(TIMEOUTS), std::end(TIMEOUTS), key) != std::end(TIMEOUTS))
        return ZOL_System::toCString(getTimeoutOfPhase(key));
    if (key != K_HA_CLUSTER && key != K_GLOBAL_SYSTEM_IDENTIFIER)
        return baseText();

    // Two keywords are left, and both stay blank unless the user has set them, so that no derived
    // value looks like a chosen one. For the system identifier computed follows
    // mAdminAssistanceSupport, set or not; for the cluster keyword it becomes true only when set
    // and otherwise keeps the caller's value.
    const bool isSet = isPropertyUserDefined(key, instance);
    if (key == K_GLOBAL_SYSTEM_IDENTIFIER)
        computed = mAdminAssistanceSupport;
    else if (isSet)
        computed = true;
    return isSet ? baseText() : "";
}
