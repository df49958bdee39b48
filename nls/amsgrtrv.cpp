// Opening and closing the catalogues of nls/amsgrtrv.h, and the way out for texts.
#include "nls/amsgrtrv.h"

#include <algorithm>
#include <cerrno>
#include <clocale>
#include <cstdint>
#include <cstdlib>
#include <cstring>

#include "cu/format.h"
#include "cu/rc.h"
#include "cu/text.h"
#include "cu/wide.h"
#include "nls/codeset.h"
#include "nls/settings.h"
#include "ut/trace.h"

// Null before nlInitMutex and after nlDestroyMutex. The lookup functions test it to see whether
// messages are available at all.
pkMutex_t* nls_mutex = nullptr;

namespace {

constexpr char SOURCE[] = "nls/amsgrtrv";
constexpr std::size_t MAX_PATH = 4351;
constexpr std::size_t MAX_DIRECTORY = 4096;
constexpr char ENGLISH[] = "EN_US";

constexpr const char* UNABLE_TO_OPEN =
    "TLV0102W Unable to open the message repository %s. The American English repository will be "
    "used instead.\n";
constexpr const char* NO_CONVERTER =
    "TLV0121W Unable to open the iconv converter for the message repository %s. The American "
    "English repository will be used instead.\n";

// The arrays are just large enough for two and five letters with their terminators.
struct LanguageFolder {
    char language[3];
    char folder[6];
};

constexpr LanguageFolder lang2To5[] = {
    {"CZ", "CS_CZ"}, {"DE", "DE_DE"}, {"EN", "EN_US"}, {"ES", "ES_ES"}, {"FR", "FR_FR"},
    {"HU", "HU_HU"}, {"IT", "IT_IT"}, {"JA", "JA_JP"}, {"KO", "KO_KR"}, {"PL", "PL_PL"},
    {"PT", "PT_BR"}, {"RU", "RU_RU"}, {"ZH", "ZH_CN"},
};

bool isEmpty(const char* text) {
    return !text || !*text;
}

// Turns a language name into a folder name: "de_DE.UTF-8" gives "de_DE", "DE" gives "DE_DE"
// through the table, and an unknown pair such as "XX" gives "EN_US". The table holds capitals and
// the comparison is exact.
std::string folderOf(const std::string& language) {
    if (language == "zh_TW.BIG5")
        return "Zh_TW";
    std::string folder = language.substr(0, language.find('.'));
    if (folder.size() != 2)
        return folder;
    const auto row = std::find_if(std::begin(lang2To5), std::end(lang2To5),
                                  [&](const auto& each) { return folder == each.language; });
    if (row != std::end(lang2To5))
        return row->folder;
    TRACE(TR_NLS, "Language specification \"%s\" not found, substituting US English\n",
          folder.c_str());
    return ENGLISH;
}

// The 2 stands for the slashes between directory, language and file name.
bool isTooLong(const char* directory, const char* language, std::size_t fileNameLength) {
    return std::strlen(directory) + std::strlen(language) + fileNameLength + 2 > MAX_PATH;
}

void storeText(nlsReturnInfo_t* info, const char* text) {
    std::snprintf(info->text, sizeof info->text, "%s", text);
}

void warn(const char* format, const std::string& repository) {
    msgOut(NLS_W, formatText(format, repository.c_str()).c_str());
}

// The locale that the user's messages come in, from the process or its environment.
void chooseLocale(const char* source, nlsReturnInfo_t* info) {
    // Changes the locale of the whole process if the source is "", which takes it from the
    // environment. A null source only queries the current one.
    std::setlocale(LC_ALL, source);
    const char* name = std::setlocale(LC_MESSAGES, source);
    // A locale that cannot be had becomes "C", on which openLocalCatalogue gives up, whereas a
    // real "C" locale means American English.
    if (!name)
        name = "C";
    else if (std::strcmp(name, "C") == 0)
        name = ENGLISH;
    std::snprintf(qrxLocale, sizeof qrxLocale, "%s", name);
    // Only qrxLocale is put in capitals; info keeps the spelling of the locale.
    StrUpper7Bit(qrxLocale);
    storeText(info, name);
}

bool hasUtf8Converter() {
    // Null: nothing needs converting.
    return psNlsInfo && psNlsInfo->utf8ToLocal != reinterpret_cast<iconv_t>(-1);
}

}  // namespace

// Creates the mutex on the first call and returns the same one afterwards, so repeated
// initialisation does no harm to it.
pkMutex_t* nlInitMutex() {
    if (!nls_mutex)
        nls_mutex = pkCreateMutex();
    return nls_mutex;
}

void nlDestroyMutex() {
    pkDestroyMutex(nls_mutex);
    nls_mutex = nullptr;
}

// Hands the text to the output function registered for its severity. A severity out of range or
// without a function drops the text silently.
void msgOut(int severity, const char* text) {
    if (severity < 0 || severity >= NLS_OUTPUTS)
        return;
    const nlsOutput_t output = getNlsGlobalObjectHandle()->catalogue.output[severity];
    // The output function gets a copy of its own, which is freed as soon as it returns, so it must
    // not keep the pointer.
    char* const copy = output ? StrDup(text) : nullptr;
    if (copy)
        output(copy);
    std::free(copy);
}

// Tries up to three places and returns 0 for the first that opens, otherwise 2. On failure
// repository holds the last path tried, for the caller's warning; if the arguments are too long it
// is left unchanged.
int nlsObject_t::openCat(const char* directory, const char* language, const char* fileName,
                         nl_catd& catalogue) {
    TRACE(TR_NLS, "openCat(): lang: '%s', reposFile: '%s', dsdir: '%s', eitherCatP: %p\n", language,
          fileName, directory, static_cast<void*>(&catalogue));
    const std::string name = isEmpty(fileName) ? NLS_DEFAULT_REPOSITORY : fileName;
    if (isTooLong(directory, language,
                  std::max(name.size(), std::strlen(NLS_DEFAULT_REPOSITORY)))) {
        TRACE(TR_NLS, "openCat(): The passed arguments are too long\n");
        return 2;
    }

    const auto open = [&catalogue](const std::string& path) {
        errno = 0;
        catalogue = catopen(path.c_str(), NL_CAT_LOCALE);
        TRACE(TR_NLS, "catopen() returned %p (%d) errno = %d '%s'\n", catalogue,
              static_cast<int>(reinterpret_cast<std::intptr_t>(catalogue)), errno,
              std::strerror(errno));
        return catalogue != NLS_CLOSED;
    };
    const std::string folder = std::string(directory) + '/';
    // The bare name comes second, and catopen looks it up along NLSPATH as it contains no slash.
    if (open(folder + language + '/' + name) || open(name))
        return 0;
    const std::string path = folder + folderOf(language) + '/' + name;
    if (open(path))
        return 0;
    repository = path;
    return 2;
}

// Opens the English catalogue first, as the fallback for everything else, and then tries the
// user's own. A missing local catalogue only causes a warning and still returns 0; a missing
// English one is a failure.
int nlsObject_t::initMsgSys(const char* repositoryName, const char* repositoryFile,
                            cliType_t clientType, int limit, const char* directory,
                            nlsReturnInfo_t* info) {
    const std::string given = repositoryName ? repositoryName : "";
    if (given.size() > MAX_PATH || std::strlen(directory) > MAX_DIRECTORY)
        return RC_NO_CATALOGUE;
    localCatalogue = NLS_CLOSED;
    // GetMsg evicts the last entry once the limit is reached, so a limit of 0 would make it look
    // for one in an empty list.
    cacheLimit = std::max(limit, 1);
    nlInitMutex();

    std::string localPath = NLS_DEFAULT_REPOSITORY;
    std::string englishName = NLS_DEFAULT_REPOSITORY;
    if (!given.empty()) {
        // Messages cached from earlier catalogues must not answer lookups in the new ones.
        FlushNLSCache(&localCache);
        FlushNLSCache(&englishCache);
        // Relies on the order of the client types: those from ctUtlAppl to ctGUIUtlAppl use the
        // given names, the others keep the default repository.
        if (clientType >= ctUtlAppl && clientType <= ctGUIUtlAppl) {
            localPath = given;
            englishName = repositoryFile ? repositoryFile : "";
        }
    }

    if (openCat(directory, ENGLISH, englishName.c_str(), englishCatalogue) != 0) {
        warn(UNABLE_TO_OPEN, repository);
        return RC_NO_CATALOGUE;
    }
    // Until a local catalogue opens, both members share one handle, so termMsgSys has to compare
    // them.
    localCatalogue = englishCatalogue;
    if (given.empty() || !repositoryFile)
        return 0;
    repository = given;
    // Null makes chooseLocale query the process's locale, while "" makes it adopt the one of the
    // environment.
    const bool processLocale = clientType == ctCLAPI || clientType == ctUtlAppl;
    if (openLocalCatalogue(directory, localPath, englishName, processLocale ? nullptr : "", info))
        return 0;

    const bool tooLong = isTooLong(directory, Language, localPath.size());
    std::strcpy(qrxLocale, ENGLISH);
    storeText(info, ENGLISH);
    // Has to be set again, because each failed attempt in openCat has overwritten it with
    // NLS_CLOSED.
    localCatalogue = englishCatalogue;
    warn(UNABLE_TO_OPEN, tooLong ? "???" : repository);
    return 0;
}

// Decides on the folder and file of the local catalogue and opens it. False sends initMsgSys back
// to English.
bool nlsObject_t::openLocalCatalogue(const char* directory, const std::string& path,
                                     const std::string& englishName, const char* localeSource,
                                     nlsReturnInfo_t* info) {
    // A qrxLocale that is already filled takes precedence over the locale of the process or
    // environment.
    const bool isChosen = *qrxLocale;
    std::string folder = qrxLocale;
    std::string fileName = path;
    const std::size_t slash = path.rfind('/');
    if (!isChosen) {
        chooseLocale(localeSource, info);
        if (std::strcmp(qrxLocale, "C") == 0)
            return false;
        folder = hasUtf8Converter() ? qrxLocale : ENGLISH;
    } else if (!hasUtf8Converter()) {
        warn(NO_CONVERTER, CodePage);
        folder = ENGLISH;
    } else if (slash != std::string::npos) {
        // "DE_DE/messages.cat" names the language's folder itself.
        fileName = path.substr(slash + 1);
        folder = path.substr(0, slash);
        // Keeps the last folder only: "msgs/DE_DE" becomes "DE_DE". Without a slash, rfind returns
        // npos, and npos + 1 is 0, so the whole name stays.
        folder = folder.substr(folder.rfind('/') + 1);
    }
    // For a locale chosen just now, chooseLocale has stored the name already.
    if (isChosen)
        storeText(info, folder.c_str());
    // The English one is open.
    return (folder == ENGLISH && fileName == englishName) ||
           openCat(directory, folder.c_str(), fileName.c_str(), localCatalogue) == 0;
}

// Closes files and catalogues and destroys the mutex last. Each pair of handles may be one and the
// same, so the second is closed only if it differs.
void nlsObject_t::termMsgSys() {
    if (repositoryFile && repositoryFile != secondRepositoryFile)
        std::fclose(repositoryFile);
    if (secondRepositoryFile)
        std::fclose(secondRepositoryFile);
    repositoryFile = secondRepositoryFile = nullptr;

    if (localCatalogue != NLS_CLOSED)
        catclose(localCatalogue);
    if (englishCatalogue != NLS_CLOSED && englishCatalogue != localCatalogue)
        catclose(englishCatalogue);
    // With both marked as closed, ReadMsg refuses to read instead of using a stale handle.
    localCatalogue = englishCatalogue = NLS_CLOSED;
    nlDestroyMutex();
}

// Sets the code pages and formats, then leaves the catalogues to NlinitSetup. An empty repository
// name is refused before anything is changed.
unsigned int nlinit(const char* repositoryName, int cacheLimit, const char* directory,
                    cliType_t clientType, unsigned int dateFormat, unsigned int timeFormat,
                    unsigned int numberFormat, nlsReturnInfo_t* info, const char* repositoryFile) {
    if (isEmpty(repositoryName))
        return RC_NO_CATALOGUE;
    logMsgCodepage = TEST_OEMLOGMSGS.set;
    msgReposCodepage = TEST_ANSINLSREPOS.set ? 0 : 2;
    displayCodepage = TEST_OEMDISPLAY.set;
    if (TEST_ANSIINPUT.set)
        inputCodepage = 0;

    nlsGlobalObject_t* const object = getNlsGlobalObjectHandle();
    storeText(info, repositoryName);
    object->clientType = clientType;
    date_fmt = static_cast<int>(dateFormat);
    time_fmt = static_cast<int>(timeFormat);
    number_fmt = static_cast<int>(numberFormat);
    const unsigned int rc = NlinitSetup(repositoryName, repositoryFile, cacheLimit, directory,
                                        clientType, dateFormat, timeFormat, numberFormat, info);
    // Opening the catalogues may have changed the locale.
    setDateFmt();
    setTimeFmt();
    setNumberFmt();
    object->catalogue.initialised = true;
    object->displayFlag = 0;
    return rc;
}

// Fills in the formats on every call, but opens the catalogues only if they are not initialised
// yet. A further nlinit therefore changes the formats and keeps the catalogues until nlterm.
unsigned int NlinitSetup(const char* repositoryName, const char* repositoryFile, int cacheLimit,
                         const char* directory, cliType_t clientType, unsigned int dateFormat,
                         unsigned int timeFormat, unsigned int numberFormat,
                         nlsReturnInfo_t* info) {
    info->dateFormat = dateFormat;
    info->timeFormat = timeFormat;
    info->numberFormat = numberFormat;
    setDateFmt();
    setTimeFmt();
    setNumberFmt();
    nlsObject_t& catalogue = getNlsGlobalObjectHandle()->catalogue;
    if (catalogue.initialised) {
        storeText(info, qrxLocale);
        return 0;
    }
    return catalogue.initMsgSys(repositoryName,
                                isEmpty(repositoryFile) ? NLS_DEFAULT_REPOSITORY : repositoryFile,
                                clientType, cacheLimit, directory, info);
}

// Null arguments become empty strings, so a null repository name yields RC_NO_CATALOGUE and a null
// repository file the default one. The narrowed strings last until the inner call returns.
unsigned int nlinit(const wchar_t* repositoryName, int cacheLimit, const wchar_t* directory,
                    cliType_t clientType, unsigned int dateFormat, unsigned int timeFormat,
                    unsigned int numberFormat, nlsReturnInfo_t* info,
                    const wchar_t* repositoryFile) {
    const auto narrowed = [](const wchar_t* text) { return narrowAnyway(text ? text : L""); };
    return nlinit(narrowed(repositoryName).c_str(), cacheLimit, narrowed(directory).c_str(),
                  clientType, dateFormat, timeFormat, numberFormat, info,
                  narrowed(repositoryFile).c_str());
}

nlsObject_t* nlterm() {
    nlsObject_t& catalogue = getNlsGlobalObjectHandle()->catalogue;
    catalogue.termMsgSys();
    // Lets the next nlinit open the catalogues again.
    catalogue.initialised = false;
    return &catalogue;
}
