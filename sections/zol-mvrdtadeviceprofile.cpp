#include "sections/zol-mvrdtadeviceprofile.h"

#include "library/base/zol-decimal.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-mvrdtadeviceprofile";

using Section = ZOL_MvrDtaDeviceProfile;
using Value = ZOL_ParameterDescriptor;

}  // namespace

// The adapter's file lists them; here stands what they take.
const ZOL_ProfileKeywords<Section> ZOL_MvrDtaDeviceProfile::KEYWORDS = {
    {K_MVR_TARGET_VOLUME_SPACE_EFFICIENT, KEYWORDS_NONE, Value::TYPE_OPTION, "YES|NO"},
    {K_MVR_TARGET_VOLUME_AUTO_EXPAND, KEYWORDS_NONE, Value::TYPE_OPTION, "YES|NO"},
    {K_MVR_ZM_AUTODELETE, KEYWORDS_NONE, Value::TYPE_OPTION, "YES|NO"},
    {K_MVR_POOLNAME, KEYWORDS_NONE, Value::TYPE_TEXT},
    {K_MVR_IOGROUP, KEYWORDS_NONE, Value::TYPE_TEXT},
    {K_MVR_MOUNT_POOLNAME, KEYWORDS_NONE, Value::TYPE_TEXT},
    {K_MVR_MOUNT_IOGROUP, KEYWORDS_NONE, Value::TYPE_TEXT},
    {K_MVR_TARGET_VOLUME_REAL_SIZE, KEYWORDS_NONE, Value::TYPE_NUMBER},
    {K_MVR_SSHKEY_FULLPATH, KEYWORDS_NONE, Value::TYPE_TEXT},
    {K_MVR_REMOTE_SSHKEY_FULLPATH, KEYWORDS_NONE, Value::TYPE_TEXT},
    {K_SSH_DIR, KEYWORDS_NONE, Value::TYPE_TEXT},
};

ZOL_MvrDtaDeviceProfile::ZOL_MvrDtaDeviceProfile(ZOL_CString ntrDir, bool trace,
                                                 ZOL_OnlyPointer<ZOL_ZephmarkProfileDevice> device,
                                                 ZOL_OnlyPointer<BivaneReference> reference)
    : ZOL_GenericDeviceProfile(ntrDir, trace, device, reference) {
    ZOL_TRACE(APPLICATION_MIN, __func__);
    ZOL_describeKeywords(KEYWORDS, *this);
    peekParameterDescriptors().peekValue(K_ZEPHMARK_TYPE)->deactivateOption(V_ZEPHMARK_TYPE[INCR]);
    if (!isRemote())
        removeProperty(K_MVR_REMOTE_SSHKEY_FULLPATH, false);
    updateZephmarkTypeDefault();
}

ZOL_MvrDtaDeviceProfile::~ZOL_MvrDtaDeviceProfile() noexcept(false) {
    ZOL_TRACE(APPLICATION_MIN, __func__);
}

void ZOL_MvrDtaDeviceProfile::updateZephmarkTypeDefault() {
    const bool isCloning =
        hasProperty(K_CLONE_DATABASE) &&
        isWord(getSinglePropertyForMultiKey(K_CLONE_DATABASE, false).first(), V_YES);
    builtInDefaults().replaceProperties(K_ZEPHMARK_TYPE,
                                        ZOL_CString(V_ZEPHMARK_TYPE[isCloning ? COPY : NOCOPY]));
}

void ZOL_MvrDtaDeviceProfile::replaceProperties(ZOL_CString key, const Values& values) {
    ZOL_CimBivaneProfile::replaceProperties(key, values);
    if (isWord(key, K_CLONE_DATABASE))
        updateZephmarkTypeDefault();
}

void ZOL_MvrDtaDeviceProfile::addProperties(ZOL_CString key, const Values& values) {
    ZOL_Profile::addProperties(key, values);
    if (isWord(key, K_CLONE_DATABASE))
        updateZephmarkTypeDefault();
}

bool ZOL_MvrDtaDeviceProfile::isRemote() {
    return isSetTo(K_COPYSERVICES_REMOTE, V_YES, true);
}

bool ZOL_MvrDtaDeviceProfile::isNocopyAllowed() {
    return isSetTo(K_ALLOW_NOCOPY_ZEPHMARK, V_YES, false);
}

bool ZOL_MvrDtaDeviceProfile::hasNocopyType() {
    return isSetTo(K_ZEPHMARK_TYPE, V_ZEPHMARK_TYPE[NOCOPY], false);
}

ZOL_Profile::Values ZOL_MvrDtaDeviceProfile::getKeywords(KeywordType type, KeywordMode mode) {
    Values keywords = ZOL_GenericDeviceProfile::getKeywords(type, mode);
    if (!isRemote())
        keywords.remove(K_MVR_REMOTE_SSHKEY_FULLPATH);
    const long place = keywords.index(K_ZEPHMARK_TYPE);
    if ((type & KEYWORDS_OPTIONAL) && place >= 0 && isCloneDatabase())
        keywords.insertAt(place, K_ALLOW_NOCOPY_ZEPHMARK);
    return keywords;
}

// A key that the user has set may stay without a remote site.
void ZOL_MvrDtaDeviceProfile::checkKeywords(Values& allowed) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!allowed.contains(K_MVR_REMOTE_SSHKEY_FULLPATH) &&
        hasProperty(K_MVR_REMOTE_SSHKEY_FULLPATH))
        allowed.append(K_MVR_REMOTE_SSHKEY_FULLPATH);
    ZOL_GenericDeviceProfile::checkKeywords(allowed);
}

ZOL_ParameterDescriptor ZOL_MvrDtaDeviceProfile::getParameterDescriptor(const ZOL_CString& key) {
    if (key != K_ZEPHMARK_TYPE)
        return ZOL_CimBivaneProfile::getParameterDescriptor(key);
    ParameterDescriptor descriptor = ZOL_Profile::getParameterDescriptor(key);
    if (isCloneDatabase() && !isNocopyAllowed())
        descriptor.deactivateOption(V_ZEPHMARK_TYPE[NOCOPY]);
    return descriptor;
}

ZOL_CString ZOL_MvrDtaDeviceProfile::createDefaultValueString(ZOL_CString key, int instance,
                                                              bool& computed) {
    if (key == K_MVR_COPY_RATE && hasNocopyType())
        computed = false;
    return ZOL_CimBivaneProfile::createDefaultValueString(key, instance, computed);
}

void ZOL_MvrDtaDeviceProfile::validateData(ZOL_CString key) {
    if (key == K_MVR_COPY_RATE)
        validateCopyRate();
    else if (key == K_MVR_CLEAN_RATE)
        getMvrCleanRate();
    else if (key == K_MVR_GRAIN_SIZE)
        getMvrGrainSize();
    else if (key == K_MVR_TARGET_VOLUME_REAL_SIZE)
        validateIntegerParameter(key, 1, 100);
    else if (key == K_ALLOW_NOCOPY_ZEPHMARK && hasProperty(key))
        validateAllowNocopy();
    else if (key == K_ZEPHMARK_TYPE)
        validateZephmarkType();
    else
        ZOL_GenericDeviceProfile::validateData(key);

    if (mMandatoryCustomParameters.contains(key) || mOptionalCustomParameters.contains(key)) {
        validateOptionParameter(key);
        validateStringParameter(key);
    }
}

// Only snapshots that are never copied can do without a rate.
void ZOL_MvrDtaDeviceProfile::validateCopyRate() {
    const bool isCopied = hasProperty(K_ZEPHMARK_TYPE) && !hasNocopyType();
    validateIntegerParameter(K_MVR_COPY_RATE, isCopied ? 1 : 0, 100);
}

void ZOL_MvrDtaDeviceProfile::validateAllowNocopy() {
    if (!isCloneDatabase())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8331, "HVT8331E", K_ALLOW_NOCOPY_ZEPHMARK,
                                                      K_CLONE_DATABASE, V_NO));
}

void ZOL_MvrDtaDeviceProfile::validateZephmarkType() {
    if (isCloneDatabase() && getZephmarkType() == NOCOPY && !isNocopyAllowed())
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1046, "ZEPHMARK_TYPE_NOCOPY_NOT_WITH_CLONING"));
}

void ZOL_MvrDtaDeviceProfile::validateIntegerParameter(ZOL_CString key, int min, int max) {
    if (getParameterDescriptor(key).getType() != Value::TYPE_NUMBER)
        return;
    const ZOL_CString value = getSingleProperty(key, true);
    const int number = ZOL_leadingNumber(value);
    if (!ZOL_System::isDecimal(value) || value == "-")
        throwBadValue(key, value,
                      ZOL_System::toCString(min) + " ... " + ZOL_System::toCString(max));
    if (number < min || number > max)
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(8465, "HVT8465E", key.data(), number, min, max));
}

void ZOL_MvrDtaDeviceProfile::validateStringParameter(ZOL_CString key) {
    if (getParameterDescriptor(key).getType() == Value::TYPE_TEXT)
        getSingleProperty(key, true);
}

void ZOL_MvrDtaDeviceProfile::validateOptionParameter(ZOL_CString key) {
    if (getParameterDescriptor(key).getType() == Value::TYPE_OPTION)
        readOptionForAdapter(key);
}
