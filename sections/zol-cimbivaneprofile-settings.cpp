// What the keywords of the copy-services section say.
#include "library/base/zol-decimal.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"
#include "sections/zol-cimbivaneprofile.h"

namespace {

constexpr char SOURCE[] = "zol-cimbivaneprofile";

using Section = ZOL_CimBivaneProfile;

ZOL_CString readPercentage(Section& section, const char* key) {
    const ZOL_CString value = section.getSingleProperty(key, true);
    const std::optional<int> percent = ZOL_toDecimal<int>(value);
    if (!percent || *percent < 0 || *percent > 100)
        Section::throwBadValue(key, value, "0, 1 ... 100");
    return value;
}

ZOL_CString readFile(Section& section, const char* key) {
    return section.getFileNameProperty(key, ZOL_File::TYPE_FILE, 1, "", "");
}

ZOL_CString readFileOrNothing(Section& section, const char* key) {
    return section.getSingleProperty(key, true).isNull() ? "" : readFile(section, key);
}

ZOL_CString readIfSet(Section& section, const char* key, bool keepCase) {
    return section.hasProperty(key) ? section.getSingleProperty(key, keepCase) : "";
}

ZOL_CString nameOrDummy(const ZOL_CString& name) {
    return name.isNull() ? "DUMMY" : name;
}

}  // namespace

ZOL_CString ZOL_CimBivaneProfile::getUseWriteableSnapshots() {
    ZOL_OPERATION(APPLICATION_MIN);
    return readIfSet(*this, K_USE_WRITABLE_SNAPSHOTS, false);
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesAdapterName() {
    ZOL_OPERATION(APPLICATION_MIN);
    return readIfSet(*this, K_COPYSERVICES_ADAPTERNAME, true);
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesServerName() {
    return getSingleProperty(K_COPYSERVICES_PRIMARY_SERVERNAME, true);
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesBackupServerName() {
    return getSingleProperty(K_COPYSERVICES_SECONDARY_SERVERNAME, true);
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesUserName() {
    return getSingleProperty(K_COPYSERVICES_USERNAME, true);
}

ZOL_CString ZOL_CimBivaneProfile::getPassword() {
    return ZOL_ZephmarkProfileDevice::cast(peekDefaults()).getPassword();
}

int ZOL_CimBivaneProfile::getCopyServicesProtocol() {
    return findOption(V_PROTOCOL, K_COPYSERVICES_COMMPROTOCOL,
                      getSingleProperty(K_COPYSERVICES_COMMPROTOCOL, false));
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesServerPort() {
    const CopyServicesType type = getCopyServicesType();
    const bool hasPort = hasCopyServicesServer(type) || type == TYPE_MVR;
    if (!hasProperty(K_COPYSERVICES_SERVERPORT)) {
        if (!hasPort)
            return "";
        const bool isEncrypted = getCopyServicesProtocol() == HTTPS;
        if (type == TYPE_HR5577)
            return isEncrypted ? "6989" : "6988";
        return isEncrypted ? "5989" : "5988";
    }

    if (!hasPort)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8331, "HVT8331E", K_COPYSERVICES_SERVERPORT,
                                                      K_COPYSERVICES_TYPE,
                                                      V_COPYSERVICES_TYPE[type]));
    const ZOL_CString port = getSingleProperty(K_COPYSERVICES_SERVERPORT, true);
    if (!ZOL_System::isDecimal(port))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8352, "HVT8352E", K_COPYSERVICES_SERVERPORT) +
                            describeValue(K_COPYSERVICES_SERVERPORT, port));
    const int number = ZOL_leadingNumber(port);
    if (number <= mMinPort || number > mMaxPort)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8460, "HVT8460X", number) +
                            describeValue(K_COPYSERVICES_SERVERPORT, port));
    return port;
}

bool ZOL_CimBivaneProfile::hasCertificateFile() {
    const ZOL_CString file = getSingleProperty(K_COPYSERVICES_CERTIFICATEFILE, true);
    return getCopyServicesProtocol() == HTTPS && !isWord(file, V_NO_CERTIFICATE);
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesCertificateFile() {
    return hasCertificateFile() ? readFile(*this, K_COPYSERVICES_CERTIFICATEFILE)
                                : V_NO_CERTIFICATE;
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesTimeout() {
    const ZOL_CString value = getSingleProperty(K_COPYSERVICES_TIMEOUT, true);
    if (!ZOL_System::isDecimal(value))
        throwBadValue(K_COPYSERVICES_TIMEOUT, value, "1, 2, 3 ...");
    return value;
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesRemoteServerName() {
    return getSingleProperty(K_COPYSERVICES_REMOTE_SERVERNAME, true);
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesRemoteUserName() {
    return getSingleProperty(K_COPYSERVICES_REMOTE_USERNAME, true);
}

int ZOL_CimBivaneProfile::getZephmarkType() {
    const ZOL_CString value = getSingleProperty(K_ZEPHMARK_TYPE, false);
    if (isWord(value, V_ZEPHMARK_TYPE[NOCOPY]) && isCloneDatabase()) {
        const CopyServicesType type = getCopyServicesType();
        if (hasCopyServicesServer(type) || (type == TYPE_MVR && !isAllowNocopyZephmark()))
            throw ZOL_Exception(
                ZOL_NlsWrapper_getMessage(1046, "ZEPHMARK_TYPE_NOCOPY_NOT_WITH_CLONING"));
    }
    return findOption(V_ZEPHMARK_TYPE, K_ZEPHMARK_TYPE, value);
}

bool ZOL_CimBivaneProfile::isAllowNocopyZephmark() {
    ZOL_OPERATION(APPLICATION_MIN);
    const auto refuse = [](const char* reason, const char* value) {
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(8331, "HVT8331E", K_ALLOW_NOCOPY_ZEPHMARK, reason, value));
    };
    if (!isCloneDatabase())
        refuse(K_CLONE_DATABASE, V_NO);
    const CopyServicesType type = getCopyServicesType();
    if (type != TYPE_MVR)
        refuse(K_COPYSERVICES_TYPE, V_COPYSERVICES_TYPE[type]);
    return isSwitchedOn(K_ALLOW_NOCOPY_ZEPHMARK);
}

ZOL_CString ZOL_CimBivaneProfile::getMvrCopyRate() {
    return readPercentage(*this, K_MVR_COPY_RATE);
}

ZOL_CString ZOL_CimBivaneProfile::getMvrCleanRate() {
    return readPercentage(*this, K_MVR_CLEAN_RATE);
}

ZOL_CString ZOL_CimBivaneProfile::getMvrGrainSize() {
    const ZOL_CString value = getSingleProperty(K_MVR_GRAIN_SIZE, true);
    const int size = ZOL_leadingNumber(value);
    if (size != 64 && size != 256)
        throwBadValue(K_MVR_GRAIN_SIZE, value, "64, 256");
    return value;
}

bool ZOL_CimBivaneProfile::isEnableChangeVolumesForGlobalMirrorRelations() {
    return isSetTo(K_ENABLE_CHANGE_VOLUMES_FOR_GLOBAL_MIRROR_RELATIONS, V_YES, true);
}

unsigned int ZOL_CimBivaneProfile::getReconInterval() {
    ZOL_OPERATION(APPLICATION_MIN);
    const int hours = readReconInterval();
    if (hours == 0)
        ZOL_DefaultLog::writeWarning(
            ZOL_NlsWrapper_getMessage(1571, "HVT1571W", K_RECONCILE_INTERVAL));
    return hours;
}

ZOL_CString ZOL_CimBivaneProfile::getRestoreForce() {
    return getSingleProperty(K_RESTORE_FORCE, false);
}

ZOL_CString ZOL_CimBivaneProfile::getSpaceWarning() {
    return getSingleProperty(K_SPACE_WARNING, false);
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesBackupHostName() {
    const ZOL_CString host = getSingleProperty(K_BACKUP_HOST_NAME, true);
    if (isWord(host, V_NONE) || isWord(host, V_PREASSIGNED_VOLUMES))
        return getSingleProperty(K_BACKUP_HOST_NAME, false);
    if (hasCopyServicesServer(getCopyServicesType()))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1154, "PROFILE_KEYWORD_INVALID",
                                                      K_BACKUP_HOST_NAME, V_PREASSIGNED_VOLUMES,
                                                      V_NONE) +
                            describeValue(K_BACKUP_HOST_NAME, host));
    return host;
}

ZOL_CString ZOL_CimBivaneProfile::getCopyServicesTakeoverHostName() {
    return readIfSet(*this, K_TAKEOVER_HOST_NAME, true);
}

ZOL_CString ZOL_CimBivaneProfile::getProdInitiatorGroup() {
    return hasProperty(K_PROD_IGROUP) ? getSingleProperty(K_PROD_IGROUP, true) : mProductionHost;
}

ZOL_CString ZOL_CimBivaneProfile::getBackInitiatorGroup() {
    return hasProperty(K_BACK_IGROUP) ? getSingleProperty(K_BACK_IGROUP, true)
                                      : ZOL_System::getHostname();
}

ZOL_CString ZOL_CimBivaneProfile::getDatabaseUser() {
    return ZOL_System::getUserNameC(ZOL_File::getUserid(ZOL_System::getInstallDirectory()));
}

ZOL_CString ZOL_CimBivaneProfile::getFrontend() {
    return readFileOrNothing(*this, K_FRONTEND);
}

ZOL_CString ZOL_CimBivaneProfile::getBackend() {
    return readFileOrNothing(*this, K_BACKEND);
}

ZOL_CString ZOL_CimBivaneProfile::getQpmControlDir() {
    return getSingleProperty(K_QPM_CONTROL_DIR, true);
}

ZOL_CString ZOL_CimBivaneProfile::getQpmControlFile() {
    return ZOL_System::getFullPathName("qpmsave", getQpmControlDir());
}

ZOL_CString ZOL_CimBivaneProfile::getTraceFlags() {
    return getSingleProperty(K_TRACEFLAGS, false);
}

ZOL_CString ZOL_CimBivaneProfile::getIgnorePsi() {
    return getSingleProperty(K_IGNORE_PSI, false);
}

unsigned long ZOL_CimBivaneProfile::getLvmFreezeTimeout() const {
    constexpr unsigned long MARGIN = 2;
    const unsigned long timeout =
        ZOL_System::atoUINT64(ZOL_CString(mpoLvmData->lvmFreezeTimeout).data(), 10);
    return timeout < MARGIN ? 0 : timeout - MARGIN;
}

ZOL_CString ZOL_CimBivaneProfile::getOriginalDatabaseName() const {
    return nameOrDummy(mpoLvmData->originalDatabaseName);
}

ZOL_CString ZOL_CimBivaneProfile::getCloneDatabaseName() const {
    return nameOrDummy(mpoLvmData->cloneDatabaseName);
}

ZOL_CString ZOL_CimBivaneProfile::getOriginalInstance() const {
    return nameOrDummy(mpoLvmData->originalInstance);
}

ZOL_CString ZOL_CimBivaneProfile::getCloneInstance() const {
    return nameOrDummy(mpoLvmData->cloneInstance);
}

bool ZOL_CimBivaneProfile::isForceCloneDatabase() const {
    const bool isForced = hasTransferAttributes() && mpoLvmData->isForceClone;
    ZOL_TRACE_VALUE(APPLICATION_MIN, isForced);
    return isForced;
}
