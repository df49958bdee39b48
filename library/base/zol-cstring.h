// The 8-bit string of the whole system. It holds bytes of any kind, NUL included, and is passed by
// value: copies share one buffer until one of them is changed.
//
// Most operations stand in ZOL_StringBase. In comparisons bytes from 128 on come last with exact,
// first with ignoreCase, which folds the letters a to z only.
#pragma once

#include "library/base/zol-stringbase.h"

class ZOL_CString : public ZOL_StringBase<ZOL_CString, char> {
public:
    using ZOL_StringBase::ZOL_StringBase;
    using ZOL_StringBase::operator=;
    using ZOL_StringBase::operator();
    using ZOL_StringBase::last;
    using ZOL_StringBase::remove;

    // A count that passes the end is cut.
    ZOL_CString operator()(unsigned long start, unsigned long count) const;
    // Keeps only the first length bytes.
    ZOL_CString& remove(unsigned long length);

    // The last of the occurrences that a search from the left finds without overlaps.
    long last(const ZOL_CString& text) const;
    long last(const char* text) const { return last(ZOL_CString(text)); }

    // "*" and "?" are wildcards; all other characters keep their meaning in a regular expression.
    bool match(ZOL_CString pattern) const;
    // Whether the POSIX extended expression matches anywhere; false when it is malformed.
    bool matchRegEx(ZOL_CString expression) const;

    ZOL_CString strip(stripType where, char c) const { return stripElement(where, c, false); }
    // Exactly width bytes, for a column of a table: filled with blanks, or cut and ended by one.
    ZOL_CString formatStringLengthForTable(unsigned short width) const;
};

// These fold the letters a to z, whatever the locale.
char upperCase(char c);
char lowerCase(char c);
int strcmpignorecase(const char* left, const char* right, unsigned long count);

std::ostream& operator<<(std::ostream& stream, const ZOL_CString& text);
