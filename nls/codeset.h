// Conversions between the code set of the locale, UTF-8, wide characters and UCS-2. Most of it is
// there for the product's other programs.
#pragma once

#include <iconv.h>

#include <cstddef>
#include <cstdint>

// Which code page a kind of text is in, by test flags; on Linux all of them are the locale's.
extern int logMsgCodepage;
extern int msgReposCodepage;
extern int displayCodepage;
extern int inputCodepage;

// The open converters. A handle of -1 could not be opened; a null one is not needed.
struct psNlsInfo_t {
    iconv_t localToUcs;
    iconv_t ucsToLocal;
    iconv_t unused[2];
    iconv_t utf8ToLocal;
};
extern psNlsInfo_t* psNlsInfo;

// -1 when there is no memory for the record.
int psNlsInit();
int psNlsTerm();

// Converts UTF-8 for the locale; a character that its code set lacks becomes "_". -1 when the
// output is too small for all of it. Only for use while the converter is open.
int psUTF8ToLocal(const char* text, std::size_t length, char* out, std::size_t size,
                  std::size_t* written);

// The four built-in code pages, 367, 437, 819 and 850, as UCS-2 values by byte, -1 for none.
const std::int16_t* nlsGetUCSTable(int codePage);
// Lengths in bytes. -1 for another code page, -2 for a value without counterpart. The output needs
// a byte for each value and a terminator.
int nlsUcsToLocal(int codePage, const void* ucs, std::size_t length, char* out, std::size_t size,
                  std::size_t* written);
int nlsLocalToUcs(int codePage, const char* text, std::size_t length, void* out, std::size_t size,
                  std::size_t* written);

// Wide texts and texts of the locale. Sizes count the output's elements.
int psUcsToLocal(const wchar_t* text, wchar_t* out, std::size_t size);
int psUcsToLocal(const wchar_t* text, std::size_t length, wchar_t* out, std::size_t unused);
int psUcsToLocal(const wchar_t* text, char* out, std::size_t size);
int psUcsToLocal(const wchar_t* text, std::size_t unused, char* out, std::size_t size);
int psLocalToUcs(const wchar_t* text, std::size_t length, wchar_t* out, std::size_t unused,
                 std::size_t* bytes);
int psLocalToUcs(const char* text, std::size_t unused, wchar_t* out, std::size_t size,
                 std::size_t* bytes);

// In place, by the locale's mapping. A text that is invalid or would grow stays as it is.
void psStrLower(char* text);
void psStrUpper(char* text);

unsigned long long psStrToUll(const char* text, char** end, int base);
unsigned long long psStrToUll(const wchar_t* text, wchar_t** end, int base);
long long psStrToLL(const char* text, char** end, int base);
long long psStrToLL(const wchar_t* text, wchar_t** end, int base);
unsigned long psStrToUl(const char* text, char** end, int base);
unsigned long psStrToUl(const wchar_t* text, wchar_t** end, int base);

// What only other platforms convert. Texts stay as they are.
int psSetCodePage(int codePage);
void psInputCPToAnsi(char* text, int codePage);
char* psConvertOemString(char* text);
int psDoesWcsMapToMbs(const wchar_t* text);
int psUcsToLocalIconv(const wchar_t* text, char* out, std::size_t size);
int psLocalToUcsIconv(const char* text, wchar_t* out, std::size_t size);
int psNlsInitOldConverters();
int cvtFromWide(const wchar_t* text, char* out, std::size_t size);
int cvtToWide(const char* text, wchar_t* out, std::size_t size);
