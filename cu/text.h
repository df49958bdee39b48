// Texts of the common layer: one name for 8-bit and for wide text, and mixed forms that take one of
// each.
//
// 8-bit text is in the multibyte encoding of the current locale, and the functions respect its
// characters. As in the system's own library, searching an unchanged text gives a pointer through
// which its owner may write. Unless a comment says so, null is no text to give.
#pragma once

#include <cstddef>
#include <string>

// In place; the 7-bit forms change ASCII letters only. Null is left alone.
void StrUpper7Bit(char* text);
void StrUpper7Bit(wchar_t* text);
void StrLower7Bit(char* text);
void StrLower7Bit(wchar_t* text);
void StrUpper(char* text);
void StrUpper(wchar_t* text);
void StrLower(char* text);
void StrLower(wchar_t* text);
void StrnUpper(char* text, std::size_t n);
void StrnUpper(wchar_t* text, std::size_t n);
char ToUpper(char c);
wchar_t ToUpper(wchar_t c);
char ToLower(char c);
wchar_t ToLower(wchar_t c);
int IsStrUpper(const char* text);
int IsStrUpper(const wchar_t* text);
int IsStrLower(const char* text);
int IsStrLower(const wchar_t* text);

// The system's classes of characters; IsDigit(char) is true for 0 to 9 in every locale.
int IsAlpha(char c);
int IsAlpha(wchar_t c);
int IsAlnum(char c);
int IsAlnum(wchar_t c);
int IsCntrl(char c);
int IsCntrl(wchar_t c);
int IsDigit(char c);
int IsDigit(wchar_t c);
int IsGraph(char c);
int IsGraph(wchar_t c);
int IsLower(char c);
int IsLower(wchar_t c);
int IsPrint(char c);
int IsPrint(wchar_t c);
int IsSpace(char c);
int IsSpace(wchar_t c);
int IsUpper(char c);
int IsUpper(wchar_t c);

// The bytes (or wide elements) of the first character; -1 when it is not valid.
int CharSize(const char* text);
int CharSize(const wchar_t* text);
// The next character; null for null and at the end. An invalid byte counts as one character.
char* CharAdv(const char* text);
wchar_t* CharAdv(const wchar_t* text);
// Convert one character; one without a counterpart gives 0.
void CharConv(char* to, char c);
void CharConv(wchar_t* to, wchar_t c);
void CharConv(wchar_t* to, const char* c);
void CharConv(wchar_t* to, char c);
void CharConv(char* to, wchar_t c);
// Columns on a terminal.
int CharWidth(const char* text);
int StrWidth(const char* text, unsigned long n);
int IsSBCSStr(const char* text);
int IsSBCSStr(const wchar_t* text);

// Null has the length 0, except for StrLenInByte.
std::size_t StrLen(const char* text);
std::size_t StrLen(const wchar_t* text);
std::size_t StrLenInByte(const char* text);
std::size_t StrLenInByte(const wchar_t* text);
std::size_t StrLenInChar(const char* text);
std::size_t StrLenInChar(const wchar_t* text);

// These return the destination, and null when either text is null. The areas may overlap. StrnCpy
// fills up with NUL and adds no terminator to a text that takes the whole area.
char* StrCpy(char* to, const char* from);
wchar_t* StrCpy(wchar_t* to, const wchar_t* from);
char* StrCpy(char* to, const wchar_t* from);  // at most 8447 bytes, then without terminator
wchar_t* StrCpy(wchar_t* to, const char* from);
char* StrnCpy(char* to, const char* from, std::size_t n);
wchar_t* StrnCpy(wchar_t* to, const wchar_t* from, std::size_t n);
char* StrnCpy(char* to, const wchar_t* from, std::size_t n);
wchar_t* StrnCpy(wchar_t* to, const char* from, std::size_t n);
char* StrCat(char* to, const char* from);
wchar_t* StrCat(wchar_t* to, const wchar_t* from);
char* StrCat(char* to, const wchar_t* from);
wchar_t* StrCat(wchar_t* to, const char* from);
char* StrnCat(char* to, const char* from, std::size_t n);
wchar_t* StrnCat(wchar_t* to, const wchar_t* from, std::size_t n);
char* StrnCat(char* to, const wchar_t* from, std::size_t n);
wchar_t* StrnCat(wchar_t* to, const char* from, std::size_t n);

// New texts, released with free; null when there is no memory.
//
// StrApp releases its first text, which must come from the heap, and gives both in one. When it
// fails, the first text stays the caller's in the plain forms and is released in the mixed ones.
char* StrApp(char* first, const char* second);
wchar_t* StrApp(wchar_t* first, const wchar_t* second);
char* StrApp(char* first, const wchar_t* second);
wchar_t* StrApp(wchar_t* first, const char* second);
// Null gives null. The first of two arguments is not read: its type chooses the result's.
char* StrDup(const char* text);
wchar_t* StrDup(const wchar_t* text);
char* StrDup(char*, const char* text);
wchar_t* StrDup(wchar_t*, const wchar_t* text);
char* StrDup(char*, const wchar_t* text);
wchar_t* StrDup(wchar_t*, const char* text);

// Takes over a new text; null gives an empty one.
std::string takeText(char* text) __attribute__((visibility("hidden")));

void MemMove(char* to, const char* from, std::size_t n);
void MemMove(wchar_t* to, const wchar_t* from, std::size_t n);
// Two digits a byte and a terminator.
void hex2String(const unsigned char* bytes, char* to, std::size_t n);
void hex2String(const unsigned char* bytes, wchar_t* to, std::size_t n);
// A text of 4351 characters or more is cut to that length instead.
void ReplaceChar(char* text, char from, char to);
void ReplaceChar(wchar_t* text, wchar_t from, wchar_t to);

// Negative, 0 or positive. StriCmp, StrniCmp and StrColl accept null, which sorts first.
int StrCmp(const char* one, const char* other);
int StrCmp(const wchar_t* one, const wchar_t* other);
int StrCmp(const char* one, const wchar_t* other);
int StrCmp(const wchar_t* one, const char* other);
int StrnCmp(const char* one, const char* other, std::size_t n);
int StrnCmp(const wchar_t* one, const wchar_t* other, std::size_t n);
int StrnCmp(const wchar_t* one, const char* other, std::size_t n);
int StriCmp(const char* one, const char* other);
int StriCmp(const wchar_t* one, const wchar_t* other);
int StriCmp(const char* one, const wchar_t* other);
int StriCmp(const wchar_t* one, const char* other);
// With n = 0 the whole texts are compared.
int StrniCmp(const char* one, const char* other, std::size_t n);
int StrniCmp(const wchar_t* one, const wchar_t* other, std::size_t n);
int StrniCmp(const wchar_t* one, const char* other, std::size_t n);
int StrColl(const char* one, const char* other);
int StrColl(const wchar_t* one, const wchar_t* other);

// Null when nothing is found; the 8-bit forms also for a text that is not valid in the locale,
// which StrrChr reports as RC_INVALID_TEXT.
char* StrChr(const char* text, int c);
wchar_t* StrChr(const wchar_t* text, wchar_t c);
char* StrrChr(const char* text, int c, int* rc = nullptr);
wchar_t* StrrChr(const wchar_t* text, int c, int* rc = nullptr);
char* StriChr(const char* text, int c);
wchar_t* StriChr(const wchar_t* text, wchar_t c);
char* StrpBrk(const char* text, const char* characters);
wchar_t* StrpBrk(const wchar_t* text, const wchar_t* characters);
char* StrStr(const char* text, const char* part);
wchar_t* StrStr(const wchar_t* text, const wchar_t* part);
std::size_t StrSpn(const char* text, const char* characters);
std::size_t StrSpn(const wchar_t* text, const wchar_t* characters);
std::size_t StrcSpn(const char* text, const char* characters);
std::size_t StrcSpn(const wchar_t* text, const wchar_t* characters);
// Like strtok: one text at a time in the whole process.
char* StrTok(char* text, const char* delimiters);
wchar_t* StrTok(wchar_t* text, const wchar_t* delimiters);

double StrToD(const char* text, char** end);
double StrToD(const wchar_t* text, wchar_t** end);
long StrToL(const char* text, char** end, int base);
long StrToL(const wchar_t* text, wchar_t** end, int base);
unsigned long StrToUl(const char* text, char** end, int base);
unsigned long StrToUl(const wchar_t* text, wchar_t** end, int base);
long long StrToLL(const char* text, char** end, int base);
long long StrToLL(const wchar_t* text, wchar_t** end, int base);
unsigned long long StrToUll(const char* text, char** end, int base);
unsigned long long StrToUll(const wchar_t* text, wchar_t** end, int base);
