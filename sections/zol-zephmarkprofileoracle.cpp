/*
 * Describes the keywords of the Oracle section in one table and answers their checked values. Each
 * row names its check, a getter of the section, and a condition that decides from the state of the
 * section whether the keyword applies. That state is the volume manager and the flag for cloning,
 * so changing either changes what getKeywords() lists. validateData() runs the checks that fit the
 * host the section describes. The catalog password takes another path: it lies in a password file
 * that the streams carry and the table does not know.
 */
#include "sections/zol-zephmarkprofileoracle.h"

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofileoracle";
constexpr char CATALOG_SERVER[] = "ORACLE_CATDB";

using Section = ZOL_ZephmarkProfileOracle;
using Value = ZOL_ParameterDescriptor;

// Besides being a condition, this function marks the ASM rows: setVolumeManagerType() finds them
// by comparing row.condition with it. An ASM row with a condition of its own would be passed over
// there.
bool isUnderAsm(Section& section) {
    return section.getVolumeManager() == ZOL_ZephmarkProfileClient::ASM;
}

bool isForBackups(Section& section) {
    return !section.getRequireCloningParametersOnly();
}

}  // namespace

ZOL_PROTOTYPE(ZOL_ZephmarkProfileOracle, ZOL_ZephmarkProfileClient::LVM);

// A null default means that the keyword has none, so the getter must cope with its absence, as
// getParamFile() and getControlFileRestore() do. ASM_INSTANCE_ID has no check because its getter
// answers AUTO in any case.
const ZOL_ProfileKeywords<Section> ZOL_ZephmarkProfileOracle::KEYWORDS = {
    {K_ORA_CAT_CONNECT, KEYWORDS_MANDATORY, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Section::getCatalogConnectString>, isForBackups},
    {K_ORA_CAT_USERNAME, KEYWORDS_MANDATORY, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Section::getCatalogUser>, isForBackups},
    {K_ORA_BACKUP_SCRIPT, KEYWORDS_MANDATORY, Value::TYPE_FILE, "", nullptr,
     ZOL_checkBy<&Section::getBackupScript>, isForBackups},
    {K_ORA_PARAM_FILE, KEYWORDS_OPTIONAL, Value::TYPE_FILE, "", nullptr,
     ZOL_checkBy<&Section::getParamFile>, isForBackups},
    {K_ORA_CNTRLFILE_RESTORE, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_CNTRLFILE_RESTORE, nullptr,
     ZOL_checkBy<&Section::getControlFileRestore>, isForBackups},
    {K_ASM_INSTANCE_USER, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "grid", "grid",
     ZOL_checkBy<&Section::getAsmInstanceUser>, isUnderAsm},
    {K_ASM_ROLE, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_ASM_ROLE, "SYSASM",
     ZOL_checkBy<&Section::getAsmRole>, isUnderAsm},
    {K_ASM_INSTANCE_ID, KEYWORDS_ADVANCED, Value::TYPE_TEXT, V_AUTO, V_AUTO, nullptr, isUnderAsm},
};

// The helpers get the section together with the table, and the conditions in the table read
// mVolumeManager. It is therefore set in the initializer list, before the body runs.
ZOL_ZephmarkProfileOracle::ZOL_ZephmarkProfileOracle(VolumeManager volumeManager)
    : ZOL_Profile(SKIP_KEYWORD_CHECK, ""), mVolumeManager(volumeManager) {
    ZOL_describeKeywords(KEYWORDS, *this);
    ZOL_OnlyPointer<ZOL_Profile> defaults(new ZOL_Profile(VALIDATE_KEYWORDS, ""));
    ZOL_replaceDefaults(KEYWORDS, *this, *defaults);
    addDefaults(defaults, DEFAULTS_REPLACE);
}

// The members are listed by hand because the password file has to be cloned. A new member must be
// added here too, or copies silently start with its default.
ZOL_ZephmarkProfileOracle::ZOL_ZephmarkProfileOracle(const ZOL_ZephmarkProfileOracle& other)
    : ZOL_Profile(other),
      mVolumeManager(other.mVolumeManager),
      mpPasswordFile(other.mpPasswordFile.clone()),
      mIsBackupServerProfile(other.mIsBackupServerProfile),
      mRequireCloningParametersOnly(other.mRequireCloningParametersOnly) {}

// The order of the fields is the format, and readFields() must take them in the same order under
// the same version numbers. A new field goes to the end under a higher version, so that older
// streams stay readable. For version 1 nothing is written here.
void ZOL_ZephmarkProfileOracle::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    if (version >= 2) {
        ZOL_writeField(stream, static_cast<int>(mVolumeManager));
        ZOL_writeField(stream, mIsBackupServerProfile);
    }
    if (version >= 3)
        ZOL_writeField(stream, mpPasswordFile);
    if (version >= 4)
        ZOL_writeField(stream, mRequireCloningParametersOnly);
}

void ZOL_ZephmarkProfileOracle::readFields(ZOL_Serialization& stream, unsigned int version) {
    // These values stand for what a stream before version 2 or 3 does not hold: LVM, not a backup
    // server, and no password file. The volume manager travels as an int, hence the local variable
    // and the cast below.
    int volumeManager = ZOL_ZephmarkProfileClient::LVM;
    mIsBackupServerProfile = false;
    mpPasswordFile = nullptr;
    if (version >= 2) {
        ZOL_readField(stream, volumeManager);
        ZOL_readField(stream, mIsBackupServerProfile);
    }
    mVolumeManager = static_cast<VolumeManager>(volumeManager);
    if (version >= 3)
        ZOL_readField(stream, mpPasswordFile);
    if (version >= 4)
        ZOL_readField(stream, mRequireCloningParametersOnly);
}

// Since the conditions are evaluated for this section, the answer depends on both flags. Under ASM
// with cloning parameters only, the rows bound to isForBackups drop out and the three ASM rows
// remain.
ZOL_Profile::Values ZOL_ZephmarkProfileOracle::getKeywords(KeywordType type, KeywordMode mode) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, mRequireCloningParametersOnly);
    return ZOL_listKeywords(KEYWORDS, *this, type, mode);
}

// The files of the database lie on the production host, the script on the backup server.
void ZOL_ZephmarkProfileOracle::validateData(ZOL_CString key) {
    const bool isForProduction = key == K_ORA_PARAM_FILE || key == K_ORA_CNTRLFILE_RESTORE;
    const bool isForServer = key == K_ORA_BACKUP_SCRIPT;
    // Each host skips the check of files that it cannot see. On the backup server the parameter
    // file and the control file option are passed over, on the production host the script is. A
    // keyword in neither group, such as the catalog user, is checked on both.
    if (mIsBackupServerProfile ? !isForProduction : !isForServer)
        ZOL_checkKeyword(KEYWORDS, *this, key);
}

ZOL_CString ZOL_ZephmarkProfileOracle::createDefaultValueString(ZOL_CString key, int instance,
                                                                bool& computed) {
    // These two keywords have no default in the table, so their getters supply one: an empty
    // parameter file and NO. Because the getters also check, a wrong value in the profile raises
    // here as well.
    if (key != K_ORA_PARAM_FILE && key != K_ORA_CNTRLFILE_RESTORE)
        return ZOL_Profile::createDefaultValueString(key, instance, computed);
    computed = true;
    return key == K_ORA_PARAM_FILE ? getParamFile() : getControlFileRestore();
}

void ZOL_ZephmarkProfileOracle::setVolumeManagerType(VolumeManager volumeManager) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The new type must be stored before the loop, since isUnderAsm() reads it from the section.
    mVolumeManager = volumeManager;
    for (const auto& row : KEYWORDS) {
        if (row.condition != isUnderAsm)
            continue;
        // Leaving ASM drops the ASM keywords, so values given for them are gone if the section
        // later returns to ASM. Entering ASM fills in the defaults, such as grid and SYSASM, only
        // where the section has no value yet.
        if (!isUnderAsm(*this))
            removeProperty(row.keyword, false);
        else if (row.defaultValue && !hasProperty(row.keyword))
            peekDefaults().addProperties(row.keyword, ZOL_CString(row.defaultValue));
    }
}

// Only the flag changes here. Properties stay in the section, and the rows bound to isForBackups
// come back once the flag is cleared.
void ZOL_ZephmarkProfileOracle::setRequireCloningParametersOnly(bool requireCloningParametersOnly) {
    ZOL_TRACE_VALUE(APPLICATION_MIN, requireCloningParametersOnly);
    mRequireCloningParametersOnly = requireCloningParametersOnly;
}

// The file keeps passwords by server name, and this section uses one fixed name for reading and
// writing. The name also ends up in streams with the file, so changing it would leave passwords
// stored earlier unfound.
ZOL_CString ZOL_ZephmarkProfileOracle::getCatalogDBPassword() const {
    return mpPasswordFile.isValid() ? mpPasswordFile->getPassword(CATALOG_SERVER) : ZOL_CString();
}

void ZOL_ZephmarkProfileOracle::setCatalogDBPassword(const ZOL_CString& password) {
    // The file is created with the first password. Until then the pointer is empty, which the
    // getter answers with an empty string.
    if (!mpPasswordFile.isValid())
        mpPasswordFile = new ZOL_HvtFile;
    mpPasswordFile->updatePassword(CATALOG_SERVER, password);
}

ZOL_CString ZOL_ZephmarkProfileOracle::getCatalogUser() {
    return getSingleProperty(K_ORA_CAT_USERNAME, true);
}

ZOL_CString ZOL_ZephmarkProfileOracle::getCatalogConnectString() {
    return getSingleProperty(K_ORA_CAT_CONNECT, true);
}

ZOL_CString ZOL_ZephmarkProfileOracle::getFile(const char* key) {
    return getFileNameProperty(key, ZOL_File::TYPE_FILE, 1, "", "");
}

ZOL_CString ZOL_ZephmarkProfileOracle::getBackupScript() {
    return getFile(K_ORA_BACKUP_SCRIPT);
}

ZOL_CString ZOL_ZephmarkProfileOracle::getParamFile() {
    // A keyword that is absent and one that is present but empty both count as no parameter file.
    // Only a real name goes on to getFile(), which would otherwise have to judge an empty one.
    const bool isSet =
        hasProperty(K_ORA_PARAM_FILE) && !getSingleProperty(K_ORA_PARAM_FILE, true).isNull();
    return isSet ? getFile(K_ORA_PARAM_FILE) : ZOL_CString();
}

ZOL_CString ZOL_ZephmarkProfileOracle::getControlFileRestore() {
    if (!hasProperty(K_ORA_CNTRLFILE_RESTORE))
        return V_NO;
    const ZOL_CString value = getSingleProperty(K_ORA_CNTRLFILE_RESTORE, false);
    // The answer is taken from the table and not from the profile, so callers can rely on its
    // spelling: place 0 gives YES, place 1 gives NO. A word outside the table raises.
    const int place = findWord(V_CNTRLFILE_RESTORE, value);
    if (place < 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8354, "HVT8354E", K_ORA_CNTRLFILE_RESTORE) +
                            describeValue(K_ORA_CNTRLFILE_RESTORE, value));
    return V_CNTRLFILE_RESTORE[place];
}

// AUTO is refused for the user although it is the fixed answer for the instance ID. The user must
// be named, or left to the default grid.
ZOL_CString ZOL_ZephmarkProfileOracle::getAsmInstanceUser() {
    const ZOL_CString user = getSingleProperty(K_ASM_INSTANCE_USER, true);
    if (isWord(user, V_AUTO))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(862, "ASM_INSTANCE_USER_AUTO_NOT_SUPPORTED"));
    return user;
}

ZOL_CString ZOL_ZephmarkProfileOracle::getAsmRole() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString role = getSingleProperty(K_ASM_ROLE, false);
    // findOption() yields the place of the word, and the table turns it back into the spelling
    // used there. The default SYSASM, for example, is at place 1.
    return V_ASM_ROLE[findOption(V_ASM_ROLE, K_ASM_ROLE, role)];
}
