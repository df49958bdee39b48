// The message catalogue engine: finds a message by its number in the user's language, or else in
// American English, fills in its inserts and hands out the text.
//
// There is one engine per process, at the start of the global object of nls/settings.h, which must
// be made first. nlinit opens the catalogues; without it every call here returns at once with
// nothing. One thread at a time may use the engine. Texts handed out are heap blocks, released with
// free.
//
// In a catalogue a message is "PXL0042W ", the identifier whose letter tells the severity, and a
// body (nls/nlsbody.h). The inserts of a call must have the number and types that the body expects.
#pragma once

#include <nl_types.h>

#include <cstdarg>
#include <cstdio>
#include <string>
#include <string_view>

#include "cu/clitype.h"
#include "cu/errno-guard.h"
#include "nls/nlsbody.h"
#include "nls/nlsbuffer.h"
#include "unx/pkmutex.h"

struct eventLog_t;

// What the letter behind the number of an identifier means. K, I, W, E and S show the identifier.
enum nlsSeverity_t : unsigned char {
    NLS_Z = 0,
    NLS_T = 1,
    NLS_R = 2,
    NLS_K = 3,
    NLS_I = 4,
    NLS_W = 5,
    NLS_E = 6,
    NLS_S = 7,
    NLS_L = 8,
    NLS_NO_MESSAGE = 255,
};

// Writes out a text of one severity. The text is the routine's own copy.
using nlsOutput_t = void (*)(char* text);
constexpr int NLS_OUTPUTS = 9;

// The catalogue file of programs that name none.
inline constexpr char NLS_DEFAULT_REPOSITORY[] = "dovudividO3.viz";

// A decoded message in a cache list.
struct nlsMsg {
    nlsMsg* next = nullptr;
    nlsMsg* prev = nullptr;
    unsigned int number = 0;
    unsigned char severity = 0;
    std::string response;              // the answers that a prompting message accepts, such as "yn"
    std::string text;                  // identifier and body, NUL bytes included
    std::size_t identifierLength = 0;  // with the blank; 0 for severities that hide it
    nlsBody body;

    std::string_view identifier() const { return {text.data(), identifierLength}; }
};

// Filled by nlinit; the text is the name of the locale whose catalogue was chosen.
struct nlsReturnInfo_t {
    char text[8744];
    unsigned int dateFormat;
    unsigned int timeFormat;
    unsigned int numberFormat;
};

struct nlsObject_t {
    nlsOutput_t output[NLS_OUTPUTS] = {};
    char msgPrefix[8] = "TLV";
    nlsMsg* localCache = nullptr;  // circular; the head is the message used last
    nlsMsg* englishCache = nullptr;
    std::FILE* repositoryFile = nullptr;  // of ReadIndex
    std::FILE* secondRepositoryFile = nullptr;
    std::string repository;  // after a failed open, the last path tried
    int cacheLimit = 1;
    nl_catd localCatalogue = NLS_CLOSED;
    nl_catd englishCatalogue = NLS_CLOSED;
    bool englishRequested = false;  // for the next GetMsg only
    bool initialised = false;

    static inline const nl_catd NLS_CLOSED = reinterpret_cast<nl_catd>(-1);

    // Opening and closing. 0, or 610 without an English catalogue.
    int initMsgSys(const char* repositoryName, const char* repositoryFile, cliType_t clientType,
                   int cacheLimit, const char* directory, nlsReturnInfo_t* info);
    // Looks in directory/language, along the system's search path, and in the folder of the plain
    // language. 0 when a catalogue is open, else 2.
    int openCat(const char* directory, const char* language, const char* fileName,
                nl_catd& catalogue);
    void termMsgSys();
    // The index of a message in the binary repository; 0 when it has none.
    unsigned int ReadIndex(unsigned int number, int secondFile);

    // Lookup; the caller holds nls_mutex and uses the message only as long. Null when there is
    // none.
    nlsMsg* GetMsg(unsigned int number);
    nlsMsg* ReadMsg(unsigned int number, int english);
    void setEnglishMsg() { englishRequested = true; }
    static void AddList(nlsMsg** head, nlsMsg* message);
    static void DeleteList(nlsMsg** head, nlsMsg* message);
    static void FlushNLSCache(nlsMsg** head);

    // Formatting a body. The lengths are those of the buffer, in bytes, or of the array's text. An
    // array must have room for it.
    unsigned long nlOrderInsert(nlsCharBuffer* to, const nlsBody& body, std::va_list args);
    unsigned long nlOrderInsert(nlsWcharBuffer* to, const nlsBody& body, std::va_list args);
    unsigned long nlOrderInsert(char* to, const nlsBody& body, std::va_list args);
    unsigned long nlOrderInsert(wchar_t* to, const nlsBody& body, std::va_list args);
    // The whole message as a new text, which is also returned; null when there is none.
    char* nlVmessage(int number, char*& text, std::va_list args, unsigned char* severity);
    wchar_t* nlVmessage(int number, wchar_t*& text, std::va_list args, unsigned char* severity);
    // Fills the record of its message number and appends an item for each insert. 0 without a
    // message.
    int nlEventMessage(eventLog_t* event, std::string& items, std::va_list args);

private:
    bool openLocalCatalogue(const char* directory, const std::string& path,
                            const std::string& englishName, const char* localeSource,
                            nlsReturnInfo_t* info);
};

// Null while the engine is not initialised.
extern pkMutex_t* nls_mutex;
pkMutex_t* nlInitMutex();
void nlDestroyMutex();

// Holds the engine for one lookup and the use of what it found, and keeps errno over both.
class CatalogueHold {
public:
    CatalogueHold() { pkAcquireMutex(nls_mutex); }
    ~CatalogueHold() { pkReleaseMutex(nls_mutex); }
    CatalogueHold(const CatalogueHold&) = delete;
    CatalogueHold& operator=(const CatalogueHold&) = delete;

private:
    ErrnoGuard keepErrno;
};

// Opens the catalogue directory/EN_US/repositoryFile and that of the user's language, which may be
// the same. 0, or 610 without an English catalogue. Format codes of 0 choose the locale's formats.
unsigned int nlinit(const char* repositoryName, int cacheLimit, const char* directory,
                    cliType_t clientType, unsigned int dateFormat, unsigned int timeFormat,
                    unsigned int numberFormat, nlsReturnInfo_t* info, const char* repositoryFile);
unsigned int nlinit(const wchar_t* repositoryName, int cacheLimit, const wchar_t* directory,
                    cliType_t clientType, unsigned int dateFormat, unsigned int timeFormat,
                    unsigned int numberFormat, nlsReturnInfo_t* info,
                    const wchar_t* repositoryFile);
unsigned int NlinitSetup(const char* repositoryName, const char* repositoryFile, int cacheLimit,
                         const char* directory, cliType_t clientType, unsigned int dateFormat,
                         unsigned int timeFormat, unsigned int numberFormat, nlsReturnInfo_t* info);
nlsObject_t* nlterm();

// Passes a text to the output routine of a severity.
void msgOut(int severity, const char* text);

// The message's severity; 255 when there is no such message, 6 before nlinit.
int nlGetMsgSev(int number);
// The answers that a message accepts, into 16 bytes; -1 when there is no such message.
int nlresponse(int number, char* response);

// Format a message into a new text, null when there is none, and return its length: in characters,
// for nlvsprintf and nlsprintf of wide text in bytes. The names with Eng give the English text.
int nlvsprintf(char*& text, int number, std::va_list args);
int nlvsprintf(wchar_t*& text, int number, std::va_list args);
int nlsprintf(char*& text, int number, ...);
int nlsprintf(wchar_t*& text, int number, ...);
int nlEngvsprintf(char*& text, int number, std::va_list args);
int nlEngvsprintf(wchar_t*& text, int number, std::va_list args);
int nlEngsprintf(char*& text, int number, ...);
int nlEngsprintf(wchar_t*& text, int number, ...);
// The same, returning the text.
char* nlMessage(char*& text, int number, ...);
wchar_t* nlMessage(wchar_t*& text, int number, ...);
char* nlEngMessage(char*& text, int number, ...);
wchar_t* nlEngMessage(wchar_t*& text, int number, ...);
// For a number that was not chosen by the program: every insert is left empty.
int nlsprintfNoInserts(char*& text, int number);

// Print a message, and log it when it is severe. Always 0.
int nlprintf(int number, ...);
int nlfprintf(std::FILE* stream, int number, ...);
int nlvfprintf(std::FILE* stream, int number, std::va_list args);

// The message with "*" for each insert; a missing message leaves the destination alone.
void nlapimsg(int number, char* to, unsigned char english);

// Steps of the functions above.
std::string nlAPIOrderInsert(const nlsBody& body);
// A wide insert, padded to the width and cut to the precision; 0 for neither. The conversion tells
// the alignment, and by a final "c" that only one character is meant.
std::wstring ParseFmt(std::string_view conversion, unsigned int width, unsigned int precision,
                      const wchar_t* text);
// Puts "_" for every character that the locale cannot write.
void scrubChars(wchar_t* text);

enum nlsItem_t : short { NLS_CHAR = 1, NLS_SHORT = 2, NLS_LONG = 3, NLS_STRING = 5 };
// Appends one item to those of an event. The value is an int, or an 8-bit or wide text.
void nlInsertItem(std::string& items, short type, int wide, const void* value);

// Our own lookups are compared with the catalogue (messages/lookup.h). Only the files that define
// these functions leave that out.
#ifdef COMPARED_LOOKUPS
#include "messages/lookup.h"

#define nlsprintf(text, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), nlsprintf(text, number, ##__VA_ARGS__))
#define nlEngsprintf(text, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), nlEngsprintf(text, number, ##__VA_ARGS__))
#define nlMessage(text, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), nlMessage(text, number, ##__VA_ARGS__))
#define nlEngMessage(text, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), nlEngMessage(text, number, ##__VA_ARGS__))
#define nlprintf(number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), nlprintf(number, ##__VA_ARGS__))
#define nlfprintf(stream, number, ...) \
    (COMPARE_LOOKUP(#number, __VA_ARGS__), nlfprintf(stream, number, ##__VA_ARGS__))
#endif
