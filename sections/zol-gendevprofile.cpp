/*
 * Lists, checks and reads the keywords of storage that is driven through a Java adapter, and
 * composes the command that starts it. Fixed keywords come from a table, further ones from a
 * parameter file in the adapter's folder. That file can be loaded only once the adapter's name
 * resolves to an existing file, so the constructor tries it, getKeywords() tries again, and
 * checkKeywords() holds back until it has worked.
 */
#include "sections/zol-gendevprofile.h"

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-gendevprofile";

using Section = ZOL_GenericDeviceProfile;
using Value = ZOL_ParameterDescriptor;

constexpr const char* V_HARDWARE_MODE[] = {Section::K_SAN_MODE, Section::K_NAS_MODE, nullptr};

// Only some adapters have the keyword.
void checkWritableSnapshots(Section& section, const ZOL_CString& keyword) {
    if (section.hasProperty(keyword))
        section.getUseWriteableSnapshots();
}

// The keywords that say which storage it is stand first, behind its type.
constexpr int IDENTIFYING_KEYWORDS = 3;

}  // namespace

// Keywords without a group are listed when the adapter's file or the base has them.
const ZOL_ProfileKeywords<Section> ZOL_GenericDeviceProfile::KEYWORDS = {
    {K_COPYSERVICES_ADAPTERNAME, KEYWORDS_MANDATORY, Value::TYPE_FILE, "", nullptr,
     ZOL_checkBy<&Section::getAdapterName>},
    {K_COPYSERVICES_SERVERNAME, KEYWORDS_MANDATORY, Value::TYPE_HOST, "", nullptr,
     ZOL_checkBy<&Section::getCopyServicesServerName>},
    {K_COPYSERVICES_USERNAME, KEYWORDS_MANDATORY, Value::TYPE_TEXT, "", "root"},
    {K_BACKUP_HOST_NAME, KEYWORDS_MANDATORY, Value::TYPE_NONE, "", V_NONE},
    {K_RECONCILE_INTERVAL, KEYWORDS_OPTIONAL, Value::TYPE_NONE, "", V_RECON_INTERVAL_DEFAULT,
     ZOL_checkBy<&Section::getReconInterval>},
    {K_COPYSERVICES_PASSWORD, KEYWORDS_ADVANCED},
    {K_COPYSERVICES_REMOTE_PASSWORD, KEYWORDS_ADVANCED},
    {K_DEBUG_VM_ARGUMENTS, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", nullptr,
     ZOL_checkBy<&Section::getDebugVmParameter>},
    {K_QOR_SNAPSHOT_PRIORITY, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", ""},
    {K_COPYSERVICES_HARDWARE_MODE, KEYWORDS_NONE, Value::TYPE_OPTION, V_HARDWARE_MODE, nullptr,
     ZOL_checkBy<&Section::getCopyServicesHardwareMode>},
    {K_USE_WRITABLE_SNAPSHOTS, KEYWORDS_NONE, Value::TYPE_OPTION, V_USE_WRITABLE_SNAPSHOTS, nullptr,
     checkWritableSnapshots},
};

ZOL_GenericDeviceProfile::ZOL_GenericDeviceProfile(
    ZOL_CString ntrDir, bool trace, ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
    ZOL_OnlyPointer<BivaneReference> reference)
    : ZOL_ScriptedProfileInterface(ntrDir, trace, device, reference) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The order of these steps matters. The parameter file adds descriptors only for names that
    // have none, so the fixed keywords are described first. Its defaults replace those of the
    // table, so it is loaded last: a user name given there displaces root. The result isn't
    // tested, and a section without a usable adapter is still built.
    ZOL_describeKeywords(KEYWORDS, *this);
    ZOL_replaceDefaults(KEYWORDS, *this, builtInDefaults());
    initCustomParameters();
}

ZOL_Profile::Values ZOL_GenericDeviceProfile::getKeywords(KeywordType type, KeywordMode mode) {
    // Tried again, because the adapter may have been named after the section was built.
    initCustomParameters();
    Values keywords = ZOL_CimBivaneProfile::getKeywords(type, mode);
    if (!isSetTo(K_COPYSERVICES_REMOTE_MIRRORING_SUPPORT, V_YES, true)) {
        // Changes the defaults and not just the list: the value from the device class is gone for
        // later lookups too.
        peekDefaults().removeProperty(K_COPYSERVICES_REMOTE, false);
        for (const char* keyword : {K_COPYSERVICES_REMOTE, K_COPYSERVICES_REMOTE_SERVERNAME,
                                    K_COPYSERVICES_REMOTE_USERNAME, K_TAKEOVER_HOST_NAME})
            keywords.remove(keyword);
    }

    const Values own = ZOL_listKeywords(KEYWORDS, *this, type, mode);
    // Index 0 stays with the type from the base list. When mandatory keywords are asked for,
    // adapter, server and user name go to 1, 2 and 3, while the backup host, fourth in the table,
    // is appended. Moving the table's first rows changes this.
    for (int i = 0; i < own.entries(); ++i)
        if ((type & KEYWORDS_MANDATORY) && i < IDENTIFYING_KEYWORDS)
            keywords.insertAt(i + 1, own[i]);
        else
            keywords.append(own[i]);

    try {
        appendTargetSets(type, keywords);
    } catch (const ZOL_Exception&) {
        // Contradictory target sets raise in getTargetSetType(). A tolerant caller still gets
        // TARGET_SETS, which was appended before that, but not the keyword that depends on its
        // value.
        if (mode != KEYWORDS_TOLERANT)
            throw;
    }
    const auto appendAll = [&](KeywordType group, const Values& parameters) {
        // For mandatory and optional parameters appendTargetSets() has already listed TARGET_SETS,
        // so it is skipped here. Undocumented ones are not handled there and keep it.
        for (ValueIterator keyword(parameters); (type & group) && keyword();)
            if (group == KEYWORDS_ADVANCED || keyword.peek() != K_TARGET_SETS)
                keywords.append(keyword.peek());
    };
    appendAll(KEYWORDS_MANDATORY, mMandatoryCustomParameters);
    appendAll(KEYWORDS_OPTIONAL, mOptionalCustomParameters);
    appendAll(KEYWORDS_ADVANCED, mUndocumentedCustomParameters);
    return keywords;
}

// For adapters that leave the choice of target volumes to the profile.
void ZOL_GenericDeviceProfile::appendTargetSets(KeywordType type, Values& keywords) {
    const bool isMandatory =
        (type & KEYWORDS_MANDATORY) && mMandatoryCustomParameters.contains(K_TARGET_SETS);
    const bool isOptional =
        (type & KEYWORDS_OPTIONAL) && mOptionalCustomParameters.contains(K_TARGET_SETS);
    if (!isMandatory && !isOptional)
        return;
    offerTargetSetNames(true);
    keywords.append(K_TARGET_SETS);
    // Without a value there is nothing to judge, so neither VOLUMES_FILE nor TARGET_NAMING is
    // listed.
    const TargetSetType targetSets =
        hasProperty(K_TARGET_SETS) ? getTargetSetType() : NO_TARGET_SETS;
    if (targetSets == TARGET_SETS_IN_FILE)
        keywords.append(K_VOLUMES_FILE);
    else if (targetSets == TARGET_SETS_BY_NAME)
        keywords.append(K_TARGET_NAMING);
}

void ZOL_GenericDeviceProfile::validateData(ZOL_CString key) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CimBivaneProfile::validateData(key);
    ZOL_checkKeyword(KEYWORDS, *this, key);
    if (mMandatoryCustomParameters.contains(key))
        peekPropertiesForMultiKey(key, true);
}

// Until the parameter file is loaded, the keywords it adds are unknown and can't be told from
// wrong ones, so the check is left out.
void ZOL_GenericDeviceProfile::checkKeywords(Values& allowed) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_TRACE_VALUE(APPLICATION_MIN, mCustomParametersInitialized);
    if (mCustomParametersInitialized)
        ZOL_Profile::checkKeywords(allowed);
}

ZOL_CString ZOL_GenericDeviceProfile::composeCommand() {
    ZOL_OPERATION(APPLICATION_MIN);
    // The VM arguments are empty or end in a blank, so -jar can follow directly. They stand before
    // it because java passes whatever follows the archive to the program. The path is quoted to
    // remain one word.
    return composeJavaCommand(getDebugVmParameter() + "-jar " + ZOL_shellWord(getAdapterPath()));
}

// Returns the name relative to the install directory; getAdapterPath() makes the full path of it.
ZOL_CString ZOL_GenericDeviceProfile::getAdapterName() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString install = ZOL_System::getInstallDirectory();
    const ZOL_CString folder = ZOL_System::getFullPathName(K_FOLDERNAME_STORAGEADAPTERS, install);
    const ZOL_CString name = ZOL_CString(K_FOLDERNAME_STORAGEADAPTERS) + "/" +
                             getSingleProperty(K_COPYSERVICES_ADAPTERNAME, true);
    const ZOL_CString path = ZOL_System::getFullPathName(name, install);
    // A name with ".." could start any program.
    const bool isInFolder = path.index(folder + "/") == 0;
    // The folder was compared with a slash behind it, since a sibling folder whose name merely
    // begins the same would match otherwise.
    if (!isInFolder || !ZOL_File::exists(path, ZOL_File::TYPE_FILE))
        throwNoSuchFile(K_COPYSERVICES_ADAPTERNAME, path, ZOL_File::TYPE_FILE);
    return name;
}

ZOL_CString ZOL_GenericDeviceProfile::getAdapterPath() {
    return ZOL_System::getFullPathName(getAdapterName(), ZOL_System::getInstallDirectory());
}

ZOL_CString ZOL_GenericDeviceProfile::getCopyServicesServerName() {
    return getSingleProperty(K_COPYSERVICES_SERVERNAME, true);
}

ZOL_CString ZOL_GenericDeviceProfile::getCopyServicesHardwareMode() {
    const ZOL_CString mode = getSingleProperty(K_COPYSERVICES_HARDWARE_MODE, false);
    // The index from findOption() leads back into the list, so callers get the list's own spelling
    // of the mode.
    return V_HARDWARE_MODE[findOption(V_HARDWARE_MODE, K_COPYSERVICES_HARDWARE_MODE, mode)];
}

ZOL_CString ZOL_GenericDeviceProfile::getUseWriteableSnapshots() {
    return readUseWriteableSnapshots();
}

// Several words for the shell, and nothing else that it would act on.
ZOL_CString ZOL_GenericDeviceProfile::getDebugVmParameter() {
    if (!hasProperty(K_DEBUG_VM_ARGUMENTS))
        return "";
    const ZOL_CString arguments = getSingleProperty(K_DEBUG_VM_ARGUMENTS, true);
    if (arguments.matchRegEx("[;&|<>$`\n]"))
        throwBadValue(K_DEBUG_VM_ARGUMENTS, arguments);
    return arguments + " ";
}
