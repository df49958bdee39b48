// Backup identifiers, the fields of the texts that carry one, and the product's temporary files.
// Most of it is there for the product's other programs.
//
// A backup identifier (BID) names a snapshot backup: a prefix of six characters, the letter A, and
// the creation time in milliseconds as nine digits of base 36. Identifiers of old releases, which
// have the time as YYMMDDhhmm, can still be read.
#pragma once

#include "library/base/zol-cstring.h"
#include "library/base/zol-wstring.h"

// A new identifier, dated by the offset in seconds from now. It takes an eighth of a second: no two
// identifiers are the same.
ZOL_WString CreateBID(const char* prefix, long offset);

constexpr int getBIDPrefixLength() {
    return 6;
}
constexpr int getBIDTimestampLength() {
    return 10;
}

// The local creation time, "20170216120000" or, when it is not to be sortable, "Thu Feb 16 12:00:00
// 2017". The buffer has room for 25 characters; the result is 0. A text of another length than an
// identifier's raises ZOL_IllegalStateException.
int getDateFromBID(const char* bid, char* date, bool isSortable);
ZOL_CString getDateFromBID(const ZOL_CString& bid);
// The same for the time alone: the nine digits, or the old YYMMDDhhmm. The sortable text of an old
// one says 12:00 whatever the hour.
void calcbid_new(const char* digits, char* date, bool isSortable);
void calcbid_old(const char* code, char* date, bool isSortable);
// The two characters of an old field. A letter in the second place goes on counting from 100.
int getNextInt(const char* field);
// 1 for the exponent 0, and the base for a negative one.
long pot(long base, int exponent);

// The fields of a text that begins with an identifier: the server stands from position 17 to the
// "@", the class behind it up to the "#". The copy's number follows the first blank, and is 0 when
// the text has only one.
ZOL_WString GetServerName(const ZOL_WString& text);
ZOL_WString GetMgmtclass(const ZOL_WString& text);
int GetCopyNr(const ZOL_WString& text);
// The number at the end, "#xx0123" or "#xx5123", with its kind in the two top bits. All bits are
// set for a text without "#"; another kind raises ZOL_IllegalStateException.
unsigned int getSortSequenceNumber(const ZOL_WString& text);

// Local times of day, "12:00:00.000" and "12:00:00". The thread's next call overwrites the text.
const char* get_time();
const char* TimeToHHMMSS(long seconds);

// ZOL_File::canon_stat and ZOL_File::trimmFileName under the names that older callers use. The
// output needs as much room as the input, and at least two characters.
int canon_stat(const char* path);
bool getabspathfile(const char* path, char* canonicalPath);
ZOL_CString getabspathfile(const ZOL_CString& path);

class ZOL_Utils {
public:
    // Root works as the owner of the install directory from now on, but may still switch back.
    static void setRealUserIdToInstDirOwner();

    // Beside the program, created when it is missing.
    static ZOL_CString getKdrTempFileDir();
    static ZOL_CString getControlFileListTempFileName(const ZOL_CString& first,
                                                      const ZOL_CString& second);
    static ZOL_CString getCloneBidTempFileName(const ZOL_CString& first, const ZOL_CString& second);

    // The text in double quotes.
    static ZOL_CString addEscapeCharacters(const ZOL_CString& text);
    // Leaves the text as it is.
    static void removeEscapeCharacters(ZOL_CString&) {}
};
