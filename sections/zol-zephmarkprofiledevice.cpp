#include "sections/zol-zephmarkprofiledevice.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "profile/zol-hvtfile.h"
#include "repository/zol-targetset.h"
#include "sections/zol-qorbivaneprofile.h"
#include "sections/zol-zephmarkprofileoracle.h"
#include "sections/zol-zephmarkprofilevmware.h"

namespace {

constexpr char SOURCE[] = "zol-zephmarkprofiledevice";

using Section = ZOL_ZephmarkProfileDevice;
using Value = ZOL_ParameterDescriptor;

void checkType(Section& section, const ZOL_CString&) {
    section.getCopyServicesType();
}

void checkNocopy(Section& section, const ZOL_CString& keyword) {
    if (section.hasProperty(keyword))
        section.isAllowNocopyZephmark();
}

void refuse(Section& section, const ZOL_CString& keyword) {
    section.complainRemovedParameter(keyword);
}

constexpr const char* V_TARGET_SETS[] = {Section::V_VOLUMES_FILE,
                                         Section::K_OPTION_LISTOFTARGETNAMES, nullptr};

bool isForClones(Section& section) {
    return section.isCloneDatabase();
}

}  // namespace

ZOL_PROTOTYPE(ZOL_ZephmarkProfileDevice, "");

bool ZOL_ZephmarkProfileDevice::smSuppressAutomaticQORtoGenericConversion = false;

// The sections built on this one list the keywords without a group. A new keyword needs a row in
// the table of ZOL_CimBivaneProfile too: that section refuses what it does not list itself.
const ZOL_ProfileKeywords<Section> ZOL_ZephmarkProfileDevice::KEYWORDS = {
    {K_COPYSERVICES_TYPE, KEYWORDS_MANDATORY, Value::TYPE_OPTION, "HR5577|MVR|QOR|ZNRX|GENERIC",
     nullptr, checkType},
    {K_COPYSERVICES_REMOTE, KEYWORDS_NONE, Value::TYPE_OPTION, "YES|NO", nullptr,
     ZOL_checkBy<&Section::getCopyServicesRemote>},
    {K_RECONCILE_INTERVAL, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", nullptr,
     ZOL_checkBy<&Section::getReconInterval>},
    {K_GRACE_PERIOD, KEYWORDS_ADVANCED, Value::TYPE_NUMBER, "", nullptr,
     ZOL_checkBy<&Section::getGracePeriod>},
    {K_TARGET_SETS, KEYWORDS_ADVANCED, Value::TYPE_OPTION, V_TARGET_SETS, nullptr,
     ZOL_checkBy<&Section::getTargetSetType>},
    {K_VOLUMES_FILE, KEYWORDS_ADVANCED, Value::TYPE_FILE},
    {K_TARGET_NAMING, KEYWORDS_ADVANCED, Value::TYPE_TEXT},
    {K_HARDWARE_ID_LVM_MIRROR, KEYWORDS_ADVANCED, Value::TYPE_OPTION, "YES|NO", nullptr,
     ZOL_checkBy<&Section::isLvmMirror>},
    {K_RESTORE_FORCE, KEYWORDS_NONE, Value::TYPE_OPTION, "YES|NO"},
    {K_CLONE_DATABASE, KEYWORDS_ADVANCED, Value::TYPE_OPTION, "YES|NO"},
    {K_MOUNT_OPTIONS, KEYWORDS_ADVANCED},
    {K_ALLOW_ALL_ZM_TYPES, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", nullptr,
     ZOL_checkBy<&Section::isAllowAllZMTypes>},
    {K_ALLOW_NOCOPY_ZEPHMARK, KEYWORDS_ADVANCED, Value::TYPE_OPTION, "YES|NO", nullptr, checkNocopy,
     isForClones},
    {K_STORAGE_SYSTEM_ID, KEYWORDS_ADVANCED, Value::TYPE_NONE, "", nullptr, refuse},
};

ZOL_ZephmarkProfileDevice::ZOL_ZephmarkProfileDevice(ZOL_CString sectionTypeName)
    : ZOL_StorageProfile(VALIDATE_KEYWORDS, sectionTypeName) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_describeKeywords(KEYWORDS, *this);
    addDefaults(ZOL_defaultsOf(KEYWORDS), DEFAULTS_REPLACE);
}

ZOL_ZephmarkProfileDevice::ZOL_ZephmarkProfileDevice(const ZOL_ZephmarkProfileDevice& other)
    : ZOL_StorageProfile(other),
      mpoPasswordFile(other.mpoPasswordFile.clone()),
      mpoLvmData(other.hasTransferAttributes() ? new Lvm(other.getLvm()) : nullptr),
      mpoTargetSet(other.mpoTargetSet.clone()),
      mProductionHost(other.mProductionHost),
      mRepositoryLocation(other.mRepositoryLocation),
      mReservedInt(other.mReservedInt),
      mpoOracleProfile(other.mpoOracleProfile.clone()),
      mpoVmwareProfile(other.mpoVmwareProfile.clone()) {}

ZOL_ZephmarkProfileDevice::~ZOL_ZephmarkProfileDevice() noexcept(false) = default;

void ZOL_ZephmarkProfileDevice::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    if (version >= 2)
        ZOL_writeField(stream, mpoTargetSet);
    ZOL_writeField(stream, mpoPasswordFile);
    Lvm::write(stream, mpoLvmData.peek(), version);
    ZOL_writeField(stream, mProductionHost);
    ZOL_writeField(stream, mRepositoryLocation);
    ZOL_writeField(stream, mReservedInt);
    if (version >= 2) {
        ZOL_writeField(stream, mpoOracleProfile);
        ZOL_writeField(stream, mpoVmwareProfile);
    }
}

void ZOL_ZephmarkProfileDevice::readFields(ZOL_Serialization& stream, unsigned int version) {
    if (version >= 2)
        ZOL_readField(stream, mpoTargetSet);
    ZOL_readField(stream, mpoPasswordFile);
    Lvm::read(stream, mpoLvmData, version);
    ZOL_readField(stream, mProductionHost);
    ZOL_readField(stream, mRepositoryLocation);
    ZOL_readField(stream, mReservedInt);
    if (version >= 2) {
        ZOL_readField(stream, mpoOracleProfile);
        ZOL_readField(stream, mpoVmwareProfile);
    }
}

// The adapter for QOR drives this storage, as any other adapter does for a GENERIC type.
void ZOL_ZephmarkProfileDevice::addProperties(ZOL_CString key, const Values& values) {
    const bool isQor = isWord(key, K_COPYSERVICES_TYPE) && !values.isEmpty() &&
                       isWord(values.first(), V_COPYSERVICES_TYPE[TYPE_QOR]);
    if (smSuppressAutomaticQORtoGenericConversion || !isQor)
        return ZOL_Profile::addProperties(key, values);
    addProperties(key, ZOL_CString(V_COPYSERVICES_TYPE[TYPE_GENERIC]));
    addProperties(K_COPYSERVICES_ADAPTERNAME,
                  ZOL_CString(ZOL_QorBivaneProfile::QOR_ADAPTER_NAME_GENERIC));
}

ZOL_Profile::Values ZOL_ZephmarkProfileDevice::getKeywords(KeywordType type, KeywordMode mode) {
    return ZOL_listKeywords(KEYWORDS, *this, type, mode);
}

void ZOL_ZephmarkProfileDevice::validateData(ZOL_CString key) {
    ZOL_checkKeyword(KEYWORDS, *this, key);
}

void ZOL_ZephmarkProfileDevice::validate() {
    try {
        const Values keywords = getKeywords(KEYWORDS_ALL, KEYWORDS_STRICT);
        for (ValueIterator keyword(keywords); keyword();)
            validateData(keyword.peek());
    } catch (ZOL_Exception& failure) {
        updateExceptionDescription(failure);
        throw;
    }
}

ZOL_CString ZOL_ZephmarkProfileDevice::getMountOptions() {
    return hasProperty(K_MOUNT_OPTIONS) ? getSingleProperty(K_MOUNT_OPTIONS, true) : "";
}
