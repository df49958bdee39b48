// The national-language settings of the process: locale, language and code set, and the formats in
// which numbers, dates and times are written.
//
// They are made with the message catalogue's global object (newDefaultNlsGlobalObject), early in
// the process and before any other thread; afterwards they are only read.
#pragma once

#include <cstddef>

#include "cu/clitype.h"
#include "nls/amsgrtrv.h"

// The catalogue engine and what else the layer keeps beside it.
struct nlsGlobalObject_t {
    nlsObject_t catalogue;
    int schedLineStart = 1;  // 1 when the next record of the schedule log begins a line
    cliType_t clientType = 0;
    int displayFlag = 0;  // 1: severe messages on the console carry date and time
};

nlsGlobalObject_t* getNlsGlobalObjectHandle();
// Start over with these output routines; a missing one, or all nine, write to standard output.
// Environment mode 1 takes the locale from the environment.
nlsGlobalObject_t* newNlsGlobalObject(const nlsOutput_t* routines, int environmentMode);
nlsGlobalObject_t* newDefaultNlsGlobalObject();
void destroyNlsGlobalObject();
void destroyNlsGlobalCache();
void setNlsGlobalObjectMsgPrefix(const char* prefix);
void outDeflt(char* text);

constexpr std::size_t NLS_TEXT_SIZE = 85;
extern char CodePage[NLS_TEXT_SIZE];   // "UTF-8", "ISO-8859-1", ...
extern char Locale[NLS_TEXT_SIZE];     // "de_DE.UTF-8"
extern char Language[NLS_TEXT_SIZE];   // "de_DE"
extern char qrxLocale[NLS_TEXT_SIZE];  // "DE_DE"; empty for a language without catalogue
extern int CodePageId;                 // 819, 850 or 367
extern int actualNLSCode;

// 4 for a supported language, 1 for any other.
int psEnvInit(int environmentMode);

// The user's choices, 0 for the locale's own format, and what follows from them.
extern int number_fmt;
extern int date_fmt;
extern int time_fmt;
extern wchar_t thousand_sep;
extern char decimal_sep;
extern char subsecond_sep;
extern char date_fmt_str[12];  // for strftime
extern char time_fmt_str[12];
extern char date_sep;
extern char time_sep;
extern char am_str[6];
extern char pm_str[6];

void setNumberFmt();
void setNumberFmt(int choice);
void setDateFmt();
void setDateFmt(int choice);
void setTimeFmt();
void setTimeFmt(int choice);
// Whether a locale's format can be read back, and the separator that it uses.
int validateDateFmtStr(const char* format, char* separator);
int validateTimeFmtStr(const char* format, char* separator);

void getDefaultLangAbbrev(char* out);
void getDefaultLangRepos(char* out, const char* unused = nullptr, int alsoUnused = 0);
int queryRegistryForLanguages();
