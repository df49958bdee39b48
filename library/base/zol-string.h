// Small tools around the two string classes: tokenizers, texts of error numbers, texts built from
// streamed values, and byte arrays for interfaces that want to write into them.
#pragma once

#include <memory>
#include <sstream>

#include "library/base/zol-wstring.h"

// Splits a text at a delimiter, one token per call:
//
//     ZOL_CTokenizer lines(output);
//     for (ZOL_CString line = lines("\n"); !line.isNull(); line = lines("\n"))
//
// A delimiter at the end of the text is followed by no further token. Without a delimiter the rest
// of the text is one token.
class ZOL_CTokenizer {
public:
    explicit ZOL_CTokenizer(const ZOL_CString& text) : mText(text) {}

    // Empty tokens are skipped unless they are asked for; atEnd is returned when no token is left.
    ZOL_CString operator()(const ZOL_CString& delimiter, bool returnsEmptyTokens = false,
                           const ZOL_CString& atEnd = ZOL_CString());

private:
    ZOL_CString mText;
    unsigned long mPosition = 0;
};

// Skips empty tokens and returns an empty text at the end. It steps over one element of the
// delimiter only, so a longer delimiter leaves its rest in front of the next token.
class ZOL_WTokenizer {
public:
    explicit ZOL_WTokenizer(const ZOL_WString& text) : mText(text) {}

    ZOL_WString operator()(const ZOL_WString& delimiter);

private:
    ZOL_WString mText;
    unsigned long mPosition = 0;
};

// The system's text for an errno value.
ZOL_CString zol_errno_text(int error_number);

// For texts built in one expression:
//
//     ZOL_cstringize(ZOL_wrapped_ostringstream().s() << "partition " << number)
class ZOL_wrapped_ostringstream {
public:
    std::ostringstream&& s() { return std::move(mStream); }

private:
    std::ostringstream mStream;
};

ZOL_WString ZOL_stringize(const std::ostringstream& stream);
ZOL_CString ZOL_cstringize(const std::ostringstream& stream);

// Owns an array; null is allowed.
template <class T>
class auto_a_base {
public:
    explicit auto_a_base(T* array) : mArray(array) {}
    virtual ~auto_a_base() {}

    T* get() const { return mArray.get(); }
    void reset(T* array) {
        if (array != mArray.get())
            mArray.reset(array);
    }

private:
    std::unique_ptr<T[]> mArray;
};

// A writable copy of a text up to its first NUL byte, with room for the whole text; a null text
// gives a null array.
class auto_char_array : public auto_a_base<char> {
public:
    explicit auto_char_array(const char* text);
    explicit auto_char_array(const ZOL_CString& text);
    explicit auto_char_array(const ZOL_WString& text) : auto_char_array(text.toAscii()) {}
};
