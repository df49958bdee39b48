#include <chrono>
#include <cstring>
#include <ctime>
#include <string>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-time.h"
#include "library/system/zol-system.h"
#include "library/system/zol-utils.h"

namespace {

constexpr char SOURCE[] = "zol-utils";
constexpr char SORTABLE[] = "%Y%m%d%H%M%S";
constexpr unsigned long BID_LENGTH = getBIDPrefixLength() + getBIDTimestampLength();
constexpr char TIME_MARK = 'A';

ZOL_Mutex bidMutex;

long now() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

// "Thu Feb 16 12:00:00 2017"
ZOL_CString readable(long seconds) {
    char text[26] = "";
    return ctime_r(&seconds, text) ? ZOL_CString(text, 24) : ZOL_CString();
}

ZOL_CString dateFromDigits(const ZOL_CString& digits, bool isSortable) {
    long value = 0;
    for (unsigned long i = 0; i < digits.length(); ++i)
        value = 36 * value + digits[i] - (digits[i] < 'A' ? '0' : 'A' - 10);
    const long seconds = value / 1000;
    return isSortable ? ZOL_Time(seconds).asString(SORTABLE) : readable(seconds);
}

ZOL_CString dateFromCode(const ZOL_CString& code, bool isSortable) {
    const auto field = [&code](unsigned long position) {
        return getNextInt(code(position, 2).data());
    };
    tm day = {};
    day.tm_year = field(0);
    day.tm_mon = field(2) - 1;
    day.tm_mday = field(4);
    day.tm_hour = 12;
    day.tm_isdst = -1;
    const long noon = std::mktime(&day);
    if (isSortable)
        return ZOL_Time(noon).asString(SORTABLE);
    const ZOL_CString text = readable(noon);
    return text(0, 11) + code(6, 2) + ":" + code(8, 2) + ":00" + text(19);
}

ZOL_CString dateFromBid(const ZOL_CString& bid, bool isSortable) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    if (bid.length() != BID_LENGTH) {
        ZOL_TRACE(APPLICATION_MIN,
                  "BID <" << bid << "> is not a valid BID, since it's not 16 char's long.");
        throw ZOL_IllegalStateException(SOURCE, __LINE__);
    }
    const ZOL_CString time = bid(getBIDPrefixLength());
    return time[0] == TIME_MARK ? dateFromDigits(time(1), isSortable)
                                : dateFromCode(time, isSortable);
}

ZOL_WString upTo(const ZOL_WString& text, wchar_t end) {
    const long position = text.first(end);
    return position < 0 ? text : text(0, position);
}

}  // namespace

ZOL_WString CreateBID(const char* prefix, long offset) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, PROLE_MIN);
    ZOL_TRACE(PROLE_MIN, "CreateBID()");
    // Held while it waits, so that the identifiers of other threads keep their distance as well.
    ZOL_LockGuard<ZOL_Mutex> lock(bidMutex);
    std::string digits;
    for (unsigned long rest = now() + 1000 * offset; rest != 0 || digits.length() < 9; rest /= 36)
        digits.insert(digits.begin(), "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[rest % 36]);
    ZOL_System::sleep(125);
    return ZOL_WString(ZOL_System::sprintf("%-6s%c%s", prefix, TIME_MARK, digits.c_str()),
                       ZOL_WString::ascii);
}

ZOL_CString getDateFromBID(const ZOL_CString& bid) {
    return dateFromBid(bid, true);
}

int getDateFromBID(const char* bid, char* date, bool isSortable) {
    std::strcpy(date, dateFromBid(bid, isSortable).data());
    return 0;
}

void calcbid_new(const char* digits, char* date, bool isSortable) {
    std::strcpy(date, dateFromDigits(digits, isSortable).data());
}

void calcbid_old(const char* code, char* date, bool isSortable) {
    std::strcpy(date, dateFromCode(code, isSortable).data());
}

int getNextInt(const char* field) {
    const ZOL_CString digits(field, strnlen(field, 2));
    const char last = digits.length() == 2 ? digits[1] : '\0';
    return last >= 'A' ? 100 + last - 'A'
                       : static_cast<int>(ZOL_System::atoUINT64(digits.data(), 10));
}

long pot(long base, int exponent) {
    long power = exponent == 0 ? 1 : base;
    while (--exponent > 0)
        power *= base;
    return power;
}

ZOL_WString GetServerName(const ZOL_WString& text) {
    return upTo(text(17), L'@');
}

ZOL_WString GetMgmtclass(const ZOL_WString& text) {
    return upTo(text(text.first(L'@') + 1), L'#');
}

int GetCopyNr(const ZOL_WString& text) {
    const long blank = text.first(L' ');
    if (blank < 0)
        return 0;
    const ZOL_CString copy = text(blank + 1).toAscii();
    return copy.first(' ') < 0 ? 0 : ZOL_System::atoUINT64(copy.data(), 10);
}

unsigned int getSortSequenceNumber(const ZOL_WString& text) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, PROLE_MAX);
    ZOL_TRACE(PROLE_MAX, "getSortSequenceNumber()");
    const ZOL_CString bid = text.toAscii();
    ZOL_TRACE_VALUE(PROLE_MAX, bid.data());
    const long start = bid.last('#');
    if (start < 0)
        return 0xFFFFFFFF;
    const ZOL_CString field = bid(start);
    const char kind = field.length() > 3 ? field[3] : '\0';
    if (kind != '0' && kind != '5')
        throw ZOL_IllegalStateException(text, SOURCE, __LINE__);
    const unsigned int number = ZOL_System::atoUINT64(field(4).data(), 10);
    const unsigned int result =
        kind == '0' ? number | 0xC0000000 : (number | 0x40000000) & 0x7FFFFFFF;
    ZOL_TRACE_VALUE(PROLE_MIN, result);
    return result;
}

const char* get_time() {
    static thread_local char text[16];
    const long milliseconds = now();
    const ZOL_CString time = ZOL_Time(milliseconds / 1000).asString("%H:%M:%S");
    std::snprintf(text, sizeof(text), "%s.%03ld", time.data(), milliseconds % 1000);
    return text;
}

const char* TimeToHHMMSS(long seconds) {
    static thread_local char text[16];
    std::strcpy(text, ZOL_Time(seconds).asString("%H:%M:%S").data());
    return text;
}
