// Small parsers: wildcards, abbreviations, blank-separated and quoted tokens, yes and no, the
// meaningful lines of a text file, and bytes written for the eye.
#pragma once

#include <cstddef>
#include <cstdio>

// Longest token that GetQuotedToken hands out; its destination holds one character more.
constexpr std::size_t MAX_TOKEN = 4351;

enum CharForm : int {
    CF_EBCDIC = 0,
    CF_TEXT = 1,
    CF_HEX = 2,
    CF_HEX_GROUPED = 3,
    CF_TEXT_OR_HEX = 4,  // hexadecimal for data that holds multibyte characters
};

// Whether the whole text matches the pattern; lengths in bytes.
int Match(const char* text, std::size_t textLength, const char* pattern, std::size_t patternLength,
          char anyString, char anyCharacter, int ignoreCase);

int Abbrev(const char* candidate, const char* word, std::size_t minimum);
int Abbrev(const wchar_t* candidate, const wchar_t* word, std::size_t minimum);

// The yes value, the no value, or -9999 for a word that means neither.
int utilParseToggle(const char* word, int yes, int no);

// The next blank-separated token; the cursor moves behind it. A longer token is cut to the size,
// and the next call gives its rest.
void GetToken(const char*& cursor, char* token, std::size_t size);
void GetToken(const wchar_t*& cursor, wchar_t* token, std::size_t size);
// RC_MALFORMED_QUOTES and RC_TOKEN_TOO_LONG leave the token empty.
int GetQuotedToken(const char*& cursor, char* token);
int GetQuotedToken(const wchar_t*& cursor, wchar_t* token);

std::FILE* utFileOpen(const char* path, const char* mode, int* rc, int* unused);
// Skips blank lines and those that begin with "*", but counts them; null at the end of the file.
char* utGetNextLine(char* buffer, std::size_t size, std::FILE* stream, int* lines, int, int);

// The text of bytes in a form; bytesTextSize tells the room it takes, with its terminator.
std::size_t bytesTextSize(std::size_t length, CharForm form) __attribute__((visibility("hidden")));
void PrintStrToBuf(char* to, const char* bytes, std::size_t length, CharForm form);
void PrintStr(std::FILE* stream, const char* bytes, std::size_t length, CharForm form);
