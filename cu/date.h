// Calendar time in the common layer: reading the clock, reading and writing dates in the user's
// formats (nls/settings.h), and counting in days.
//
// An nfDate keeps its year most significant byte first, so that records compare byte by byte. Two
// values are reserved: plus infinity (year 65535, the rest 0) and minus infinity (all bytes 0).
// A buffer for a date or a time takes 16 bytes, one for both takes 32.
#pragma once

#include <cstdint>
#include <ctime>

struct nfDate {
    unsigned char year[2];  // SetTwo, GetTwo
    unsigned char mon;      // 1 to 12
    unsigned char day;      // 1 to 31
    unsigned char hour;
    unsigned char min;
    unsigned char sec;
};

// The same fields for callers outside the layer.
struct dsDate_t {
    std::uint16_t year;
    unsigned char mon;
    unsigned char day;
    unsigned char hour;
    unsigned char min;
    unsigned char sec;
};

// Seconds since the epoch, as the file attributes of the storage layer carry them.
struct psFileAttrib_t {
    std::int64_t time1;
    std::int64_t time2;
    std::int64_t time3;
};

void dateLocal(nfDate* now);
void dateGmt(nfDate* now);
void dateGmt(dsDate_t* now);
void GetTimeOfDay(nfDate* now, std::int64_t* microseconds);
void psGetTimeOfDay(std::int64_t* seconds, std::int64_t* microseconds);
// The local time of a second count; null when the system cannot convert it.
std::tm* psLocalTime(std::int64_t seconds, std::tm* out);

void dateConvert(const std::tm* from, nfDate* to);
// From fourteen digits: year, month, day, hour, minute, second. Nothing is checked.
void dateConvert(const char* digits, nfDate* to);
std::tm dateNFDate2Tm(const nfDate* date);
void dateNfdateToDsdate(const nfDate* from, dsDate_t* to);
void dateDsdateToNfdate(const dsDate_t* from, nfDate* to);
void dateSetPlusInfinite(nfDate* date);
void dateSetMinusInfinite(nfDate* date);

// The parsers set only the fields they read. 0; 2 for a text that is no valid date or time;
// strpTime gives 1 for a format that mixes the 12-hour and the 24-hour clock.
int strpDate(const char* text, const char* format, nfDate* out);
int strpTime(const char* text, const char* format, nfDate* out);
// In the current date format, or "+" and a number of days from today.
int dateParse(const char* text, nfDate* out);
int timeParse(const char* text, nfDate* out);

// Date and time in the current formats; either output may be null.
void dateFmt(const nfDate* date, char* dateText, char* timeText);
void dateFmt(const nfDate* date, wchar_t* dateText, wchar_t* timeText);
void psDateFormat(const nfDate* date, char* dateText, char* timeText);

// These return their output buffer.
char* dateNfDateToString(const nfDate* date, char* out);
char* dateDsdateToString(const dsDate_t* date, char* out);
char* dateNfTimeToString(const nfDate* date, char* out);
wchar_t* dateNfTimeToString(const nfDate* date, wchar_t* out);
char* dateDsdateToISO8601String(const dsDate_t* date, char* out);
char* psDateTimeToString(std::int64_t seconds, char* out);
void psGetFileTimes(const psFileAttrib_t* file, char* first, char* second, char* third);

int dateValidateDsDate(const dsDate_t* date);

// A packed day number has the year in its upper and the day of the year in its lower 16 bits.
std::uint32_t makeday(const nfDate* date);
nfDate* makedate(std::uint32_t packedDay, nfDate* out);
// Whole days from the second date to the first; 0 when the first is earlier.
std::uint16_t dateSub(const nfDate* first, const nfDate* second);
void dateIncr(const nfDate* date, int days, nfDate* out);
// 1, 0 or -1 for a first date that is later, equal or earlier.
int dateCmp(const nfDate* first, const nfDate* second);
