#include "sections/zol-zephmarkprofilentrd.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/system/zol-system.h"

namespace {

using Section = ZOL_ZephmarkProfileNtrd;
using Value = ZOL_ParameterDescriptor;

bool isDirectory(const ZOL_CString& path) {
    return ZOL_File::exists(path, ZOL_File::TYPE_DIRECTORY);
}

// Every repository has this file.
void assertIsRepository(const ZOL_CString& path) {
    try {
        ZOL_File(path + "/root", "r").close();
    } catch (const ZOL_Exception&) {
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9316, "HVT9316E", path.data()));
    }
}

}  // namespace

ZOL_PROTOTYPE(ZOL_ZephmarkProfileNtrd, "");

const ZOL_ProfileKeywords<Section> ZOL_ZephmarkProfileNtrd::KEYWORDS = {
    {K_NTR_REPOSITORY, KEYWORDS_OPTIONAL, Value::TYPE_DIRECTORY, "", nullptr,
     ZOL_checkBy<&Section::getRepositoryPath>},
    {K_ADMIN_ASSISTANT, KEYWORDS_MANDATORY, Value::TYPE_HOST_PORT, V_NO, nullptr,
     ZOL_checkBy<&Section::getAdminAssistantPort>,
     [](Section& section) { return section.knowsAdminAssistant(); }},
    {K_SNAP_PREFIX, KEYWORDS_OPTIONAL, Value::TYPE_TEXT, "", SNAP_PREFIX_DEFAULT,
     ZOL_checkBy<&Section::getSnapPrefix>},
    {K_SYNCHRONOUS_RECONCILE, KEYWORDS_OPTIONAL, Value::TYPE_OPTION, V_SYNCHRONOUS_RECONCILE,
     V_RECONCILE_REST_AND_DEL,
     [](Section& section, const ZOL_CString&) { section.isSynchronousReconcile("backup"); }},
    // Described for tools, but not allowed in profiles.
    {K_REPOSITORYID, KEYWORDS_NONE, Value::TYPE_TEXT},
};

ZOL_ZephmarkProfileNtrd::ZOL_ZephmarkProfileNtrd(ZOL_CString applicationType)
    : ZOL_Profile(VALIDATE_KEYWORDS, ""), mApplicationType(applicationType) {
    ZOL_describeKeywords(KEYWORDS, *this);
    ZOL_OnlyPointer<ZOL_Profile> defaults = ZOL_defaultsOf(KEYWORDS);
    if (knowsAdminAssistant())
        defaults->addProperties(K_ADMIN_ASSISTANT, ZOL_CString(V_NO));
    defaults->addProperties(K_NTR_REPOSITORY,
                            ZOL_System::getFullPathName(ZOL_CString("ntrrepository"),
                                                        ZOL_System::getInstallDirectory()));
    addDefaults(defaults, DEFAULTS_REPLACE);
}

void ZOL_ZephmarkProfileNtrd::writeFields(ZOL_Serialization&, unsigned int) const {}
void ZOL_ZephmarkProfileNtrd::readFields(ZOL_Serialization&, unsigned int) {}

bool ZOL_ZephmarkProfileNtrd::knowsAdminAssistant() const {
    return mApplicationType.isNull() || mApplicationType.contains("SAP", ZOL_CString::ignoreCase);
}

ZOL_Profile::Values ZOL_ZephmarkProfileNtrd::getKeywords(KeywordType type, KeywordMode mode) {
    return ZOL_listKeywords(KEYWORDS, *this, type, mode);
}

void ZOL_ZephmarkProfileNtrd::validateData(ZOL_CString key) {
    ZOL_checkKeyword(KEYWORDS, *this, key);
}

void ZOL_ZephmarkProfileNtrd::saveProfile(ZOL_File& file, KeywordType type,
                                          const Values& noDefaultLines) {
    if (peekDefaults().hasProperty(K_NTR_REPOSITORY) && !isPropertyUserDefined(K_NTR_REPOSITORY, 0))
        replaceProperties(K_NTR_REPOSITORY,
                          peekDefaults().getSingleProperty(K_NTR_REPOSITORY, true));
    ZOL_Profile::saveProfile(file, type, noDefaultLines);
}

ZOL_CString ZOL_ZephmarkProfileNtrd::getRepositoryPath() {
    const ZOL_CString path =
        getFileNameProperty(K_NTR_REPOSITORY, ZOL_File::TYPE_DIRECTORY, 2, "", "");
    if (!isDirectory(path))
        return path;
    const ZOL_CString otherRepository = path + "/qpm";
    if (isDirectory(otherRepository))
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(213, "FOUND_QPM_REPOSITORY", otherRepository.data()));
    assertIsRepository(path);
    return path;
}

void ZOL_ZephmarkProfileNtrd::throwBadServer(const Values& words) {
    throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8311, "HVT8311E", K_ADMIN_ASSISTANT) +
                        describeValue(K_ADMIN_ASSISTANT, quote(words)) +
                        describeAllowed("NO, assistant.example.com, assistant.example.com 5191"));
}

// The server, and a port if one is given. Empty when there is no administration assistant.
ZOL_Profile::Values ZOL_ZephmarkProfileNtrd::getAdminAssistant() {
    if (!hasProperty(K_ADMIN_ASSISTANT))
        return {};
    Values words;
    for (ValueIterator word = peekProperties(K_ADMIN_ASSISTANT, true); word();)
        words.append(word.peek());
    if (words.isEmpty())
        throwBadServer(words);
    return isWord(words.first(), V_NO) ? Values() : words;
}

ZOL_CString ZOL_ZephmarkProfileNtrd::getAdminAssistantServer() {
    const Values words = getAdminAssistant();
    return words.isEmpty() ? "" : words.first();
}

ZOL_CString ZOL_ZephmarkProfileNtrd::getAdminAssistantPort() {
    const Values words = getAdminAssistant();
    if (words.entries() > 2)
        throwBadServer(words);
    if (words.isEmpty())
        return "";
    return words.entries() == 2 ? words.last() : DEFAULT_PORT;
}

ZOL_CString ZOL_ZephmarkProfileNtrd::getSnapPrefix() {
    const ZOL_CString label =
        hasProperty(K_SNAP_PREFIX) ? getSingleProperty(K_SNAP_PREFIX, false) : SNAP_PREFIX_DEFAULT;
    if (!label.matchRegEx("^[a-zA-Z0-9]{3}$"))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1183, "WRONG_PARAMETER_LENGTH", K_SNAP_PREFIX,
                                                      SNAP_PREFIX_LEN) +
                            describeValue(K_SNAP_PREFIX, label));
    return label;
}

bool ZOL_ZephmarkProfileNtrd::isSynchronousReconcile(ZOL_CString operation) {
    const ZOL_CString value = getSingleProperty(K_SYNCHRONOUS_RECONCILE, false);
    if (findWord(V_SYNCHRONOUS_RECONCILE, value) < 0)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8310, "HVT8310E", value.data()) +
                            describeValue(K_SYNCHRONOUS_RECONCILE, value) +
                            describeAllowed(V_SYNCHRONOUS_RECONCILE));
    if (isWord(value, V_RECONCILE_REST_AND_DEL))
        return operation == "restore" || operation == "delete";
    return isWord(value, V_YES);
}
