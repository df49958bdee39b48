#include "sections/zol-qorbivaneprofile.h"

#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-qorbivaneprofile";
constexpr char MAIN_CLASS[] = "QorAdapter";

using Section = ZOL_QorBivaneProfile;
using Value = ZOL_ParameterDescriptor;

}  // namespace

ZOL_PROTOTYPE(ZOL_QorBivaneProfile);

const ZOL_ProfileKeywords<Section> ZOL_QorBivaneProfile::KEYWORDS = {
    {K_PATH_TO_QCLI, KEYWORDS_MANDATORY, Value::TYPE_DIRECTORY, "", nullptr,
     ZOL_checkBy<&Section::getPathToQcli>},
    {K_COPYSERVICES_SERVERNAME, KEYWORDS_MANDATORY, Value::TYPE_HOST, "", nullptr,
     ZOL_checkBy<&Section::getCopyServicesServerName>},
    {K_COPYSERVICES_USERNAME, KEYWORDS_MANDATORY, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Section::getCopyServicesUserName>},
    {K_BACKUP_HOST_NAME, KEYWORDS_MANDATORY, Value::TYPE_HOST, "<hostname>|NONE", V_NONE,
     ZOL_checkBy<&Section::getCopyServicesBackupHostName>},
    {K_RECONCILE_INTERVAL, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, "", V_RECON_INTERVAL_DEFAULT,
     ZOL_checkBy<&Section::getReconInterval>},
    {K_USE_WRITABLE_SNAPSHOTS, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_USE_WRITABLE_SNAPSHOTS,
     V_AUTO, ZOL_checkBy<&Section::getUseWriteableSnapshots>},
    {ZOL_ZephmarkProfileClient::K_VOLUME_MGR, KEYWORDS_ADVANCED, Value::TYPE_TEXT},
    {K_QCLI_EXECUTION_MODE, KEYWORDS_ADVANCED, Value::TYPE_OPTION, V_QCLI_EXECUTION_MODE, "CLI",
     ZOL_checkBy<&Section::getQcliExecutionMode>},
    {K_COPYSERVICES_PASSWORD, KEYWORDS_ADVANCED},
    {K_COPYSERVICES_REMOTE_PASSWORD, KEYWORDS_ADVANCED},
    {K_QOR_SNAPSHOT_PRIORITY, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", "",
     ZOL_checkBy<&Section::getSnapshotPriority>},
};

ZOL_QorBivaneProfile::ZOL_QorBivaneProfile(ZOL_CString ntrDir, bool trace,
                                           ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
                                           ZOL_OnlyPointer<BivaneReference> reference)
    : ZOL_ScriptedProfileInterface(ntrDir, trace, device, reference) {
    ZOL_describeKeywords(KEYWORDS, *this);
    ZOL_replaceDefaults(KEYWORDS, *this, builtInDefaults());
}

void ZOL_QorBivaneProfile::writeFields(ZOL_Serialization&, unsigned int) const {}

void ZOL_QorBivaneProfile::readFields(ZOL_Serialization&, unsigned int) {}

ZOL_Profile::Values ZOL_QorBivaneProfile::getKeywords(KeywordType type, KeywordMode mode) {
    Values keywords = ZOL_CimBivaneProfile::getKeywords(type, mode);
    const Values own = ZOL_listKeywords(KEYWORDS, *this, type, mode);
    for (ValueIterator keyword(own); keyword();)
        keywords.append(keyword.peek());
    return keywords;
}

void ZOL_QorBivaneProfile::validateData(ZOL_CString key) {
    ZOL_CimBivaneProfile::validateData(key);
    ZOL_checkKeyword(KEYWORDS, *this, key);
}

ZOL_CString ZOL_QorBivaneProfile::composeCommand() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString adapter =
        ZOL_System::getFullPathName(QOR_ADAPTER_NAME, ZOL_System::getInstallDirectory());
    if (!ZOL_File::exists(adapter, ZOL_File::TYPE_FILE))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9318, "ADAPTER_NOT_FOUND", adapter.data()));
    return composeJavaCommand("-classpath " + ZOL_shellWord(adapter) + " " + MAIN_CLASS + "  -x " +
                              ZOL_shellWord(getPathToQcli() + "/"));
}

ZOL_CString ZOL_QorBivaneProfile::getPathToQcli() {
    const ZOL_CString directory =
        getFileNameProperty(K_PATH_TO_QCLI, ZOL_File::TYPE_DIRECTORY, 1, "", "");
    const ZOL_CString tool = directory + "/" + K_QCLI_FILENNAME;
    if (!ZOL_File::exists(tool, ZOL_File::TYPE_FILE))
        throwNoSuchFile(K_PATH_TO_QCLI, tool, ZOL_File::TYPE_FILE);
    return directory;
}

ZOL_CString ZOL_QorBivaneProfile::getCopyServicesServerName() {
    return getSingleProperty(K_COPYSERVICES_SERVERNAME, true);
}

ZOL_CString ZOL_QorBivaneProfile::getCopyServicesUserName() {
    return getSingleProperty(K_COPYSERVICES_USERNAME, true);
}

ZOL_CString ZOL_QorBivaneProfile::getCopyServicesBackupHostName() {
    const ZOL_CString host = getSingleProperty(K_BACKUP_HOST_NAME, true);
    if (isWord(host, V_PREASSIGNED_VOLUMES))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
            1213, "PROFILE_VALUE_NOT_ALLOWED", V_PREASSIGNED_VOLUMES, K_BACKUP_HOST_NAME,
            K_COPYSERVICES_TYPE, V_COPYSERVICES_TYPE[TYPE_QOR]));
    return host;
}

ZOL_CString ZOL_QorBivaneProfile::getQcliExecutionMode() {
    return readOptionForAdapter(K_QCLI_EXECUTION_MODE);
}

ZOL_CString ZOL_QorBivaneProfile::getUseWriteableSnapshots() {
    return readUseWriteableSnapshots();
}

ZOL_CString ZOL_QorBivaneProfile::getSnapshotPriority() {
    return getSingleProperty(K_QOR_SNAPSHOT_PRIORITY, false);
}
