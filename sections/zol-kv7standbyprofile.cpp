#include "sections/zol-kv7standbyprofile.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-streamedfields.h"
#include "library/system/zol-system.h"

namespace {

using Client = ZOL_ZephmarkProfileClient;
using Section = ZOL_Kv7StandbyProfile;
using Value = ZOL_ParameterDescriptor;

// How the interface of the client library numbers the words of V_AUTH_TYPE.
constexpr unsigned char AUTH_CODES[] = {0, 1, 4, 11, 9};

}  // namespace

ZOL_PROTOTYPE(ZOL_Kv7StandbyProfile);

const ZOL_ProfileKeywords<Section> ZOL_Kv7StandbyProfile::KEYWORDS = {
    {K_KV7_PRODUCTIVE_SERVER, KEYWORDS_MANDATORY, Value::TYPE_HOST, "", nullptr,
     [](Section& section, const ZOL_CString&) {
         section.getProductiveServerHostname();
         section.getProductiveServerPort();
     }},
    {K_DB_ALIAS, KEYWORDS_MANDATORY, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Section::getDBAlias>},
    {K_KV7_PRE_FLASH_SCRIPT, KEYWORDS_MANDATORY, Value::TYPE_FILE, "", nullptr,
     ZOL_checkBy<&Section::getPreFlashScript>},
    {K_KV7_POST_FLASH_SCRIPT, KEYWORDS_MANDATORY, Value::TYPE_FILE, "", nullptr,
     ZOL_checkBy<&Section::getPostFlashScript>},
    {K_DB_USERNAME, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Section::getDBUsername>},
    {K_KV7_AUTH_TYPE, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_AUTH_TYPE, V_SERVER_ENCRYPT,
     ZOL_checkBy<&Section::getAuthType>},
    {K_RQV_BACKUP, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", V_NO, checkAsClient,
     [](Section& section) { return section.mOffloadSupport; }, -1},
    {K_MAX_VERSIONS, KEYWORDS_OPTIONAL, Value::TYPE_NUMBER, V_ADAPTIVE, V_ADAPTIVE, checkAsClient},
    {K_DEVICE_TYPE, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", "STANDARD", checkAsClient, nullptr,
     -1},
    {K_KV7_LIBRARY, KEYWORDS_ADVANCED, Value::TYPE_TEXT, "", nullptr,
     ZOL_checkBy<&Section::getKv7LibraryName>},
    // Allowed, and left to the CLIENT section.
    {Client::K_APPLICATION_TYPE, KEYWORDS_ADVANCED},
    {Client::K_BACKUPIDPREFIX, KEYWORDS_ADVANCED},
};

ZOL_Kv7StandbyProfile::ZOL_Kv7StandbyProfile() : ZOL_Profile(VALIDATE_KEYWORDS, "") {
    ZOL_describeKeywords(KEYWORDS, *this);
    ZOL_OnlyPointer<ZOL_Profile> defaults = ZOL_defaultsOf(KEYWORDS);
    defaults->addProperties(K_DB_USERNAME, ZOL_System::getUserNameC(ZOL_System::getuid()));
    defaults->addProperties(K_KV7_LIBRARY,
                            ZOL_System::getInstallDirectory() + "/../lib64/libkv7.so.1");
    addDefaults(defaults, DEFAULTS_REPLACE);
}

void ZOL_Kv7StandbyProfile::writeFields(ZOL_Serialization& stream, unsigned int) const {
    ZOL_writeField(stream, mOffloadSupport);
}

void ZOL_Kv7StandbyProfile::readFields(ZOL_Serialization& stream, unsigned int) {
    ZOL_readField(stream, mOffloadSupport);
}

ZOL_Profile::Values ZOL_Kv7StandbyProfile::getKeywords(KeywordType type, KeywordMode mode) {
    return ZOL_listKeywords(KEYWORDS, *this, type, mode);
}

ZOL_ParameterDescriptor ZOL_Kv7StandbyProfile::getParameterDescriptor(const ZOL_CString& key) {
    return key == K_DEVICE_TYPE ? asClient(key).getParameterDescriptor(key)
                                : ZOL_Profile::getParameterDescriptor(key);
}

ZOL_CString ZOL_Kv7StandbyProfile::createDefaultValueString(ZOL_CString key, int instance,
                                                            bool& computed) {
    if (key != K_DB_USERNAME && key != K_KV7_AUTH_TYPE)
        return ZOL_Profile::createDefaultValueString(key, instance, computed);
    computed = true;
    return key == K_DB_USERNAME ? getDBUsername() : getSingleProperty(key, false);
}

void ZOL_Kv7StandbyProfile::validateData(ZOL_CString key) {
    ZOL_checkKeyword(KEYWORDS, *this, key);
}

// All statements of a keyword that the CLIENT section has too.
ZOL_Profile::Values ZOL_Kv7StandbyProfile::getClientValues(const ZOL_CString& key) {
    Values values;
    for (ValueIterator value = peekPropertiesForMultiKey(key, false); value();) {
        // An RQV_BACKUP without words means the default.
        const bool isWithoutWords = values.isEmpty() && value.peek() == NEXT_KEY();
        if (isWithoutWords && key == K_RQV_BACKUP)
            values.append(peekDefaults().getSingleProperty(key, false));
        values.append(value.peek());
    }
    return values;
}

ZOL_ZephmarkProfileClient ZOL_Kv7StandbyProfile::asClient(const ZOL_CString& key) {
    ZOL_ZephmarkProfileClient client(0);
    client.addProperties(Client::K_APPLICATION_TYPE, ZOL_CString("GENERIC"));
    client.addProperties(key, getClientValues(key));
    return client;
}

void ZOL_Kv7StandbyProfile::checkAsClient(ZOL_Kv7StandbyProfile& section, const ZOL_CString& key) {
    section.asClient(key).validateData(key);
}

void ZOL_Kv7StandbyProfile::setOffloadSupport(bool isSupported) {
    mOffloadSupport = isSupported;
    if (!isSupported)
        removeProperty(K_RQV_BACKUP, false);
    else if (!peekAllNonDefaultProperties().contains(K_RQV_BACKUP))
        addProperties(K_RQV_BACKUP, ZOL_CString("LATEST"));
}

void ZOL_Kv7StandbyProfile::updateClientSection(ZOL_Profile& client) {
    for (const char* script : {K_KV7_PRE_FLASH_SCRIPT, K_KV7_POST_FLASH_SCRIPT})
        if (const Values* values = peekAllNonDefaultProperties().peekValue(script))
            client.replaceProperties(script, *values);
    client.replaceProperties(K_MAX_VERSIONS, getSingleProperty(K_MAX_VERSIONS, false));
    client.replaceProperties(K_DEVICE_TYPE, getClientValues(K_DEVICE_TYPE));
    client.replaceProperties(K_RQV_BACKUP, getClientValues(K_RQV_BACKUP));
    client.replaceProperties(Client::K_OFFLOAD_SECTION_TO_USE,
                             ZOL_CString(Client::V_OFFLOAD_KV7STANDBY));
}

ZOL_CString ZOL_Kv7StandbyProfile::getKv7LibraryName() {
    return getSingleProperty(K_KV7_LIBRARY, true);
}

ZOL_CString ZOL_Kv7StandbyProfile::getDBUsername() {
    return getSingleProperty(K_DB_USERNAME, true);
}

ZOL_CString ZOL_Kv7StandbyProfile::getDBAlias() {
    return getSingleProperty(K_DB_ALIAS, false);
}

ZOL_CString ZOL_Kv7StandbyProfile::getPreFlashScript() {
    return getFileNameProperty(K_KV7_PRE_FLASH_SCRIPT, ZOL_File::TYPE_FILE, 1, "", "");
}

ZOL_CString ZOL_Kv7StandbyProfile::getPostFlashScript() {
    return getFileNameProperty(K_KV7_POST_FLASH_SCRIPT, ZOL_File::TYPE_FILE, 1, "", "");
}

ZOL_Profile::Values ZOL_Kv7StandbyProfile::getProductiveServer() {
    Values words;
    for (ValueIterator word = peekProperties(K_KV7_PRODUCTIVE_SERVER, true); word();)
        words.append(word.peek());
    return words;
}

void ZOL_Kv7StandbyProfile::throwBadServer(const Values& words) {
    throw ZOL_IllegalAccessException(
        ZOL_NlsWrapper_getMessage(8311, "HVT8311E", K_KV7_PRODUCTIVE_SERVER) +
        describeValue(K_KV7_PRODUCTIVE_SERVER, quote(words)) +
        describeAllowed("kv7prd.example.com 50000"));
}

ZOL_CString ZOL_Kv7StandbyProfile::getProductiveServerHostname() {
    const Values words = getProductiveServer();
    if (words.isEmpty())
        throwBadServer(words);
    return words.first();
}

ZOL_CString ZOL_Kv7StandbyProfile::getProductiveServerPort() {
    const Values words = getProductiveServer();
    if (words.entries() != 2)
        throwBadServer(words);
    return words.last();
}

unsigned char ZOL_Kv7StandbyProfile::getAuthType() {
    const ZOL_CString value = getSingleProperty(K_KV7_AUTH_TYPE, false);
    const int place = findWord(V_AUTH_TYPE, value);
    if (place < 0)
        throw ZOL_IllegalAccessException(
            ZOL_NlsWrapper_getMessage(8368, "HVT8368E", K_KV7_AUTH_TYPE) +
            describeValue(K_KV7_AUTH_TYPE, value) + describeAllowed(V_AUTH_TYPE));
    return AUTH_CODES[place];
}
