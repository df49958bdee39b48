// The wide string: texts meant for people, and class names. Its operations are those of ZOL_CString
// with these differences: a slice past the end raises, remove(length()) raises, strip at the end
// keeps one character of a text made of nothing else, and ignoreCase folds all letters.
//
// Widening an 8-bit text copies each byte with its sign, narrowing keeps the low byte; no code page
// is involved.
#pragma once

#include "library/base/zol-cstring.h"

class ZOL_WString : public ZOL_StringBase<ZOL_WString, wchar_t> {
public:
    enum ascii_ { ascii };

    using ZOL_StringBase::ZOL_StringBase;
    using ZOL_StringBase::operator=;
    using ZOL_StringBase::operator();
    using ZOL_StringBase::remove;

    explicit ZOL_WString(char c) { appendAscii(&c, 1); }
    ZOL_WString(wchar_t c, unsigned long count);
    ZOL_WString(char c, unsigned long count);
    ZOL_WString(const char* text, ascii_);
    ZOL_WString(const char* bytes, unsigned long count, ascii_) : ZOL_StringBase(count) {
        appendAscii(bytes, count);
    }
    ZOL_WString(const ZOL_CString& text, ascii_)
        : ZOL_WString(text.asConstData(), text.length(), ascii) {}

    ZOL_CString toAscii() const;

    ZOL_WString operator()(unsigned long start, unsigned long count) const;
    // Keeps only the first length elements.
    ZOL_WString& remove(unsigned long length);
    ZOL_WString strip(stripType where, wchar_t c) const { return stripElement(where, c, true); }
};

// 0 for a null text.
unsigned long wstrlen(const wchar_t* text);
int strcmpignorecase(const wchar_t* left, const wchar_t* right, unsigned long count);
