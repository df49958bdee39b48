// The keywords of the copy-services section, and how they depend on the storage.
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "sections/zol-cimbivaneprofile.h"
#include "sections/zol-zephmarkprofilentrd.h"

namespace {

constexpr char SOURCE[] = "zol-cimbivaneprofile";

using Client = ZOL_ZephmarkProfileClient;
using Ntrd = ZOL_ZephmarkProfileNtrd;
using Section = ZOL_CimBivaneProfile;
using Types = ZOL_CopyServicesTypes;
using Value = ZOL_ParameterDescriptor;

// Sets of storage types, as bits.
constexpr unsigned SAN_DORSEN = 1u << Types::TYPE_SAN_DORSEN;
constexpr unsigned DORSEN = SAN_DORSEN | 1u << Types::TYPE_NAS_DORSEN;
constexpr unsigned MVR = 1u << Types::TYPE_MVR;
constexpr unsigned QOR = 1u << Types::TYPE_QOR;
constexpr unsigned GENERIC = 1u << Types::TYPE_GENERIC;
constexpr unsigned ADAPTER = QOR | GENERIC;
// With a copy-services server; an MVR has most of their keywords.
constexpr unsigned SERVER =
    1u << Types::TYPE_HR5577 | 1u << Types::TYPE_HR3355 | 1u << Types::TYPE_KLT455;

template <unsigned types>
bool isIn(Section& section) {
    return types >> section.getCopyServicesType() & 1;
}

template <unsigned types>
bool isRemoteIn(Section& section) {
    return isIn<types>(section) && section.getCopyServicesRemote() == Section::V_YES;
}

// Virtual machines are not taken over.
template <unsigned types>
bool hasTakeoverIn(Section& section) {
    const Section::BivaneReference* reference = section.peekBivaneReference();
    return isRemoteIn<types>(section) &&
           !(reference && reference->getApplicationType() == Client::VMWARE);
}

bool clonesMvr(Section& section) {
    return isIn<MVR>(section) && section.isCloneDatabase();
}

template <Section::TargetSetType type>
bool hasTargetSetsOf(Section& section) {
    return isIn<SERVER | MVR>(section) && section.getTargetSetType() == type;
}

// Other storage accepts any value.
template <unsigned types, auto getter>
void checkIn(Section& section, const ZOL_CString&) {
    if (isIn<types>(section))
        (section.*getter)();
}

template <auto getter>
void checkRemote(Section& section, const ZOL_CString&) {
    if (isRemoteIn<MVR | ADAPTER>(section))
        (section.*getter)();
}

void requireValue(Section& section, const ZOL_CString& keyword) {
    section.peekPropertiesForMultiKey(keyword, true);
}

void checkTargetNaming(Section& section, const ZOL_CString& keyword) {
    if (isIn<MVR | GENERIC>(section)) {
        section.getTargetNaming();
    } else if (isIn<SERVER>(section)) {
        requireValue(section, keyword);
        section.getTargetSetType();
    }
}

void checkNocopy(Section& section, const ZOL_CString& keyword) {
    if (isIn<SERVER | MVR>(section) && section.hasProperty(keyword))
        section.isAllowNocopyZephmark();
}

void checkControlDir(Section& section, const ZOL_CString&) {
    if (section.peekBivaneReference())
        section.getQpmControlDir();
}

constexpr char TRACE_FLAGS[] = "ENTER EXIT OSKH OSKH_DETAIL HCI HCI_DETAIL UTIL LSM GENERAL";

}  // namespace

// Rows without a type are described by the section that the keyword comes from, or by the first row
// of the keyword.
const ZOL_ProfileKeywords<Section> ZOL_CimBivaneProfile::KEYWORDS = {
    {K_COPYSERVICES_TYPE, KEYWORDS_MANDATORY},
    {K_COPYSERVICES_PRIMARY_SERVERNAME, KEYWORDS_MANDATORY, Value::TYPE_HOST, "", "localhost",
     ZOL_checkBy<&Section::getCopyServicesServerName>, isIn<~(DORSEN | ADAPTER)>},

    {K_COPYSERVICES_SECONDARY_SERVERNAME, KEYWORDS_OPTIONAL, Value::TYPE_HOST, "", "",
     ZOL_checkBy<&Section::getCopyServicesBackupServerName>, isIn<~(DORSEN | ADAPTER | MVR)>},
    {K_COPYSERVICES_USERNAME, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "",
     K_COPYSERVICES_USERNAME_DEFAULT, ZOL_checkBy<&Section::getCopyServicesUserName>,
     isIn<~(DORSEN | ADAPTER)>},
    {K_CLONE_DATABASE, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, "YES|NO", V_NO},
    {K_HARDWARE_ID_LVM_MIRROR, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", nullptr,
     ZOL_checkBy<&Section::isLvmMirror>, isIn<SAN_DORSEN>},
    {K_HARDWARE_ID_LVM_MIRROR, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", V_NO, nullptr,
     isIn<ADAPTER>},
    {K_MVR_COPY_RATE, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", "80",
     checkIn<MVR, &Section::getMvrCopyRate>, isIn<MVR>},
    {K_MVR_CLEAN_RATE, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", "50",
     checkIn<MVR, &Section::getMvrCleanRate>, isIn<MVR>},
    {K_MVR_GRAIN_SIZE, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", "256",
     checkIn<MVR, &Section::getMvrGrainSize>, isIn<MVR>},
    {K_COPYSERVICES_REMOTE, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", V_NO,
     checkIn<MVR | ADAPTER, &Section::getCopyServicesRemote>, isIn<MVR | ADAPTER>},
    {K_COPYSERVICES_REMOTE_SERVERNAME, KEYWORDS_OPTIONAL, Value::TYPE_HOST, "", "",
     checkRemote<&Section::getCopyServicesRemoteServerName>, isRemoteIn<MVR | QOR>},
    {K_COPYSERVICES_REMOTE_USERNAME, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "",
     K_COPYSERVICES_USERNAME_DEFAULT, checkRemote<&Section::getCopyServicesRemoteUserName>,
     isRemoteIn<MVR | QOR>},
    {K_TAKEOVER_HOST_NAME, KEYWORDS_OPTIONAL, Value::TYPE_HOST, "<hostname>", "",
     checkRemote<&Section::getCopyServicesTakeoverHostName>, hasTakeoverIn<MVR | QOR>},
    {K_COPYSERVICES_REMOTE_SERVERNAME, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", nullptr, nullptr,
     isRemoteIn<GENERIC>},
    {K_COPYSERVICES_REMOTE_USERNAME, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", nullptr, nullptr,
     isRemoteIn<GENERIC>},
    {K_TAKEOVER_HOST_NAME, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", nullptr, nullptr,
     hasTakeoverIn<GENERIC>},
    {K_COPYSERVICES_COMMPROTOCOL, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_PROTOCOL, "HTTPS",
     checkIn<DORSEN | SERVER | MVR, &Section::getCopyServicesProtocol>,
     isIn<DORSEN | SERVER | MVR>},
    {K_COPYSERVICES_CERTIFICATEFILE, KEYWORDS_OPTIONAL, Value::TYPE_FILE, V_NO_CERTIFICATE,
     V_NO_CERTIFICATE, checkIn<SERVER | MVR, &Section::getCopyServicesCertificateFile>,
     isIn<SERVER | MVR>},
    {K_COPYSERVICES_SERVERPORT, KEYWORDS_OPTIONAL, Value::TYPE_PORT, "", nullptr,
     checkIn<SERVER | MVR, &Section::getCopyServicesServerPort>, isIn<SERVER | MVR>},
    {K_ALLOW_NOCOPY_ZEPHMARK, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, "YES|NO", V_NO, checkNocopy,
     clonesMvr},
    {K_ZEPHMARK_TYPE, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_ZEPHMARK_TYPE, "COPY",
     checkIn<SERVER | MVR, &Section::getZephmarkType>, isIn<SERVER | MVR>},
    {K_COPYSERVICES_TIMEOUT, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", "6",
     ZOL_checkBy<&Section::getCopyServicesTimeout>, isIn<SERVER | MVR>},
    {K_RESTORE_FORCE, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", V_NO, nullptr, isIn<SERVER | MVR>},
    {K_HARDWARE_ID_LVM_MIRROR, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", V_NO, nullptr,
     isIn<SERVER | MVR>},
    {K_RECONCILE_INTERVAL, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", V_RECON_INTERVAL_DEFAULT,
     checkIn<SERVER | MVR, &Section::getReconInterval>, isIn<SERVER | MVR>},
    {K_BACKUP_HOST_NAME, KEYWORDS_OPTIONAL, Value::TYPE_HOST, "<hostname>|NONE|PREASSIGNED_VOLUMES",
     V_NONE, ZOL_checkBy<&Section::getCopyServicesBackupHostName>, isIn<SERVER | MVR>},

    {K_TRACEFLAGS, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", TRACE_FLAGS,
     ZOL_checkBy<&Section::getTraceFlags>},
    {K_SPACE_WARNING, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", V_YES,
     ZOL_checkBy<&Section::getSpaceWarning>},
    {K_IGNORE_PSI, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", V_NO,
     ZOL_checkBy<&Section::getIgnorePsi>},
    {K_FRONTEND, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", "", ZOL_checkBy<&Section::getFrontend>},
    {K_BACKEND, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", "", ZOL_checkBy<&Section::getBackend>},
    {K_MOUNT_OPTIONS, KEYWORDS_ADVANCED},
    {Ntrd::K_REPOSITORYID, KEYWORDS_ADVANCED, Value::TYPE_TEXT},
    {Client::K_BACKUPID, KEYWORDS_ADVANCED},
    {Ntrd::K_SNAP_PREFIX, KEYWORDS_ADVANCED},
    {K_DOWNGRADE_MOUNT_ONLY, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", nullptr, nullptr, isIn<MVR>},
    {K_DOWNGRADE_MOUNT_AND_RESTORE_ONLY, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", nullptr, nullptr,
     isIn<MVR>},
    {K_ENABLE_CHANGE_VOLUMES_FOR_GLOBAL_MIRROR_RELATIONS, KEYWORDS_ADVANCED, Value::TYPE_NONE, "",
     nullptr, nullptr, isIn<MVR>},
    {K_ALLOW_ALL_ZM_TYPES, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", V_NO,
     checkIn<MVR, &Section::isAllowAllZMTypes>, isIn<MVR>},
    {K_USE_WRITABLE_SNAPSHOTS, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", nullptr, nullptr,
     isIn<ADAPTER>},
    {K_COPYSERVICES_SECONDARY_SERVERNAME, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", "", nullptr,
     isIn<DORSEN | ADAPTER | MVR>},
    {K_COPYSERVICES_PRIMARY_SERVERNAME, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", "localhost",
     nullptr, isIn<DORSEN | ADAPTER>},
    {K_COPYSERVICES_USERNAME, KEYWORDS_ADVANCED, Value::TYPE_NONE, "",
     K_COPYSERVICES_USERNAME_DEFAULT, nullptr, isIn<DORSEN>},
    {K_QPM_CONTROL_DIR, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", nullptr, checkControlDir,
     isIn<SERVER | MVR>},
    {Client::K_VOLUME_MGR, KEYWORDS_ADVANCED},
    {K_NQF, KEYWORDS_ADVANCED},

    {K_TARGET_SETS, KEYWORDS_MANDATORY, Value::TYPE_NONE, "", V_VOLUMES_FILE,
     checkIn<SERVER | MVR | GENERIC, &Section::getTargetSetType>, isIn<SERVER>},
    {K_TARGET_SETS, KEYWORDS_MANDATORY, Value::TYPE_NONE, "", nullptr, nullptr, isIn<MVR>},
    {K_VOLUMES_FILE, KEYWORDS_MANDATORY, Value::TYPE_NONE, "", nullptr, requireValue,
     hasTargetSetsOf<TARGET_SETS_IN_FILE>},
    {K_TARGET_NAMING, KEYWORDS_MANDATORY, Value::TYPE_NONE, "", nullptr, checkTargetNaming,
     hasTargetSetsOf<TARGET_SETS_BY_NAME>},

    // The section for a QOR lists its user itself.
    {K_COPYSERVICES_USERNAME, KEYWORDS_NONE, Value::TYPE_NONE, "", K_COPYSERVICES_USERNAME_DEFAULT,
     nullptr, isIn<QOR>},
    {K_PROD_IGROUP, KEYWORDS_NONE, Value::TYPE_TEXT},
    {K_BACK_IGROUP, KEYWORDS_NONE, Value::TYPE_TEXT},
};

ZOL_Profile::Values ZOL_CimBivaneProfile::getKeywords(KeywordType type, KeywordMode mode) {
    const Values keywords = ZOL_listKeywords(KEYWORDS, *this, type, mode);
    // Refused also where the storage does not list it.
    if (mode == KEYWORDS_STRICT)
        getCopyServicesRemote();
    if (type & KEYWORDS_MANDATORY)
        offerTargetSetNames(keywords.contains(K_TARGET_SETS) && isIn<MVR>(*this));
    return keywords;
}

void ZOL_CimBivaneProfile::validateData(ZOL_CString key) {
    ZOL_TRACE(APPLICATION_MIN, "ZOL_CimBivaneProfile::validateData " << key);
    getCopyServicesType();
    ZOL_checkKeyword(KEYWORDS, *this, key);
}

void ZOL_CimBivaneProfile::offerTargetSetNames(bool isOffered) {
    // Missing in sections that an older program has passed on.
    ParameterDescriptor* const targetSets = peekParameterDescriptors().peekValue(K_TARGET_SETS);
    if (!targetSets)
        return;
    if (isOffered)
        targetSets->activateOption(K_OPTION_LISTOFTARGETNAMES);
    else
        targetSets->deactivateOption(K_OPTION_LISTOFTARGETNAMES);
}

ZOL_ParameterDescriptor ZOL_CimBivaneProfile::getParameterDescriptor(const ZOL_CString& key) {
    ParameterDescriptor descriptor = ZOL_Profile::getParameterDescriptor(key);
    if (key == K_ZEPHMARK_TYPE && isCloneDatabase() &&
        !(isIn<MVR>(*this) && isAllowNocopyZephmark()))
        descriptor.deactivateOption("NOCOPY");
    if (key == K_TARGET_NAMING && isCloneDatabase()) {
        descriptor.setVariant("CLONING");
        descriptor.setMultiplicity(-1);
    }
    return descriptor;
}

ZOL_CString ZOL_CimBivaneProfile::createDefaultValueString(ZOL_CString key, int instance,
                                                           bool& computed) {
    if (key == K_COPYSERVICES_REMOTE)
        return getCopyServicesRemote();
    if (key == K_COPYSERVICES_SERVERPORT)
        return getCopyServicesServerPort();
    if (key == K_ALLOW_NOCOPY_ZEPHMARK && !hasProperty(key))
        return V_NO;
    if (key == K_COPYSERVICES_CERTIFICATEFILE) {
        if (getCopyServicesProtocol() == HTTPS)
            return getCopyServicesCertificateFile();
        computed = false;
        return "";
    }
    if (key == K_COPYSERVICES_TYPE) {
        computed = false;
        return getSingleProperty(key, false);
    }
    const ZOL_CString text = ZOL_Profile::createDefaultValueString(key, instance, computed);
    if (key == K_CLONE_DATABASE ||
        (key == K_TARGET_SETS && isIn<SERVER>(*this) && isWord(text, V_VOLUMES_FILE)))
        computed = false;
    return text;
}

void ZOL_CimBivaneProfile::replaceProperties(ZOL_CString key, const Values& values) {
    if (isWord(key, K_TARGET_SETS) && !values.isEmpty())
        removeProperty(isWord(values.first(), V_VOLUMES_FILE) ? K_TARGET_NAMING : K_VOLUMES_FILE,
                       false);
    ZOL_Profile::replaceProperties(key, values);
}

void ZOL_CimBivaneProfile::replacePropertiesForInstance(ZOL_CString key, int instance,
                                                        const Values& values) {
    if (isWord(key, K_TARGET_SETS))
        replaceProperties(key, values);
    else
        ZOL_Profile::replacePropertiesForInstance(key, instance, values);
}
