/*
 * Derives the process's code page, locale and language names from its locale, and rebuilds the one
 * global catalogue object. newNlsGlobalObject clears the old state, lets psEnvInit fill the global
 * settings, calls psNlsInit and installs the output routines last. Within psEnvInit the order
 * matters too: chooseLanguage works on the stored Locale, and the search for a supported language
 * on the Language that it leaves.
 */
#include "nls/settings.h"

#include <langinfo.h>
#include <strings.h>

#include <cctype>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string_view>

#include "nls/codeset.h"

char CodePage[NLS_TEXT_SIZE] = "";
char Locale[NLS_TEXT_SIZE] = "";
char Language[NLS_TEXT_SIZE] = "";
char qrxLocale[NLS_TEXT_SIZE] = "";
int CodePageId = 0;
int actualNLSCode = 0;

namespace {

struct LanguageAlias {
    const char* name;
    const char* language;
};

// Matched with exact case. The languages are spelled as in SUPPORTED, which makes psEnvInit set
// CodePage to UTF-8 for them.
constexpr LanguageAlias ALIASES[] = {
    {"C", "EN_US"},        {"POSIX", "EN_US"},  {"ja", "JA_JP"},
    {"japanese", "JA_JP"}, {"zh", "ZH_CN"},     {"chinese", "ZH_CN"},
    {"ko", "KO_KR"},       {"korean", "KO_KR"}, {"tchinese", "ZH_TW"},
};

constexpr const char* SUPPORTED[] = {
    "EN_US", "CS_CZ", "DE_DE", "ES_ES", "FR_FR", "HU_HU", "IT_IT",
    "PL_PL", "PT_BR", "RU_RU", "ZH_CN", "ZH_TW", "KO_KR", "JA_JP",
};

// Those that texts depend on. The others, such as the paper's size, are files to be opened as well:
// they would take a good part of a short run's time.
constexpr int TEXT_CATEGORIES[] = {LC_CTYPE, LC_COLLATE, LC_MESSAGES, LC_NUMERIC, LC_TIME};

void store(char (&setting)[NLS_TEXT_SIZE], std::string_view text) {
    setting[text.copy(setting, NLS_TEXT_SIZE - 1)] = '\0';
}

// The language of the locale's name, by the name under which catalogues know it.
void chooseLanguage(int environmentMode) {
    const std::string_view locale = Locale;
    if (locale == "zh_TW.BIG5") {
        store(Language, "Zh_TW");
        return;
    }
    store(Language, locale.substr(0, locale.find('.')));
    for (const LanguageAlias& alias : ALIASES) {
        if (std::strcmp(Language, alias.name) != 0)
            continue;
        store(Language, alias.language);
        if (environmentMode == 1 && std::strcmp(alias.language, "EN_US") == 0)
            std::setlocale(LC_CTYPE, "en_US");
        return;
    }
}

}  // namespace

int psEnvInit(int environmentMode) {
    const char* const source = environmentMode == 1 ? "" : nullptr;
    for (const int category : TEXT_CATEGORIES)
        std::setlocale(category, source);
    setNumberFmt(0);
    // The code set follows LC_CTYPE, so it can be asked for only after setlocale.
    store(CodePage, nl_langinfo(CODESET));

    // LANG names the locale in either mode; LC_MESSAGES is asked only when LANG is unset or empty.
    const char* name = std::getenv("LANG");
    if (!name || !*name)
        name = std::setlocale(LC_MESSAGES, source);
    store(Locale, name ? name : "C");
    chooseLanguage(environmentMode);

    actualNLSCode = 1;
    for (const char* language : SUPPORTED) {
        if (strcasecmp(Language, language) != 0)
            continue;
        store(qrxLocale, language);
        // de_DE.ISO-8859-1 gives the Language de_DE, which differs from DE_DE in case, so its code
        // set stays; so does that of Zh_TW. C has become EN_US, an exact match, and gets UTF-8.
        if (std::strcmp(CodePage, "UTF8") == 0 || std::strcmp(Language, language) == 0)
            store(CodePage, "UTF-8");
        actualNLSCode = 4;
        break;
    }
    return actualNLSCode;
}

nlsGlobalObject_t* getNlsGlobalObjectHandle() {
    // Never destroyed: messages are still asked for while the process exits.
    static nlsGlobalObject_t* const object = new nlsGlobalObject_t;
    return object;
}

nlsGlobalObject_t* newNlsGlobalObject(const nlsOutput_t* routines, int environmentMode) {
    nlsGlobalObject_t* const object = getNlsGlobalObjectHandle();
    nlsObject_t& catalogue = object->catalogue;
    // The old catalogue is ended and its caches flushed while the object still holds them; the
    // assignment then replaces the whole object by a new one.
    catalogue.termMsgSys();
    nlsObject_t::FlushNLSCache(&catalogue.localCache);
    nlsObject_t::FlushNLSCache(&catalogue.englishCache);
    *object = nlsGlobalObject_t();
    psNlsTerm();
    *qrxLocale = '\0';

    // psEnvInit writes qrxLocale only for a supported language; the clearing above keeps an
    // earlier value from surviving.
    psEnvInit(environmentMode);
    psNlsInit();
    for (int i = 0; i < NLS_OUTPUTS; ++i)
        catalogue.output[i] = routines && routines[i] ? routines[i] : outDeflt;
    return object;
}

nlsGlobalObject_t* newDefaultNlsGlobalObject() {
    return newNlsGlobalObject(nullptr, 1);
}

void destroyNlsGlobalObject() {
    getNlsGlobalObjectHandle()->catalogue.repository.clear();
    psNlsTerm();
}

void destroyNlsGlobalCache() {}

void setNlsGlobalObjectMsgPrefix(const char* prefix) {
    char(&to)[8] = getNlsGlobalObjectHandle()->catalogue.msgPrefix;
    // Keeps seven characters at most; the prefix must not be null.
    to[std::string_view(prefix).copy(to, sizeof to - 1)] = '\0';
}

void outDeflt(char* text) {
    std::fputs(text, stdout);
}

void getDefaultLangAbbrev(char* out) {
    std::strcpy(out, "enu");
}

void getDefaultLangRepos(char* out, const char*, int) {
    // de_DE becomes DE_DE, followed by a slash and the repository's name. The caller provides the
    // room.
    for (const char* c = Language; *c; ++c)
        *out++ = static_cast<char>(std::toupper(static_cast<unsigned char>(*c)));
    std::sprintf(out, "/%s", NLS_DEFAULT_REPOSITORY);
}

int queryRegistryForLanguages() {
    return 0;
}
