// The wide string: texts meant for people, and class names. Its operations are those of ZOL_CString
// with these differences: a slice past the end raises, remove(length()) raises, strip at the end
// keeps one character of a text made of nothing else, and ignoreCase folds all letters.
//
// Widening an 8-bit text copies each byte with its sign, narrowing keeps the low byte; no code page
// is involved.
#pragma once

#include <cstddef>
#include <iosfwd>

#include "library/base/zol-cstring.h"

class ZOL_WString : public ZOL_CopyOnWriteMemory {
public:
    enum compareType { exact = 0, ignoreCase = 1 };
    enum stripType { leading = 1, trailing = 2, both = 4 };
    enum ascii_ { ascii };

    ZOL_WString();
    explicit ZOL_WString(unsigned long capacity);
    explicit ZOL_WString(wchar_t c);
    explicit ZOL_WString(char c);
    ZOL_WString(wchar_t c, unsigned long count);
    ZOL_WString(char c, unsigned long count);
    ZOL_WString(const wchar_t* text);
    ZOL_WString(const wchar_t* elements, unsigned long count);
    ZOL_WString(const char* text, ascii_);
    ZOL_WString(const char* bytes, unsigned long count, ascii_);
    ZOL_WString(const ZOL_CString& text, ascii_);
    ZOL_WString(const ZOL_WString& other) = default;
    ZOL_WString& operator=(const ZOL_WString& other) = default;
    ZOL_WString& operator=(const wchar_t* text);

    ZOL_CString toAscii() const;

    unsigned long length() const { return mLength; }
    bool isNull() const { return mLength == 0; }
    const wchar_t* data() const;
    wchar_t* data();

    wchar_t operator[](unsigned long position) const;
    wchar_t& operator[](unsigned long position);
    ZOL_WString operator()(unsigned long start, unsigned long count) const;
    ZOL_WString operator()(unsigned long start) const;

    ZOL_WString& append(const wchar_t* text);
    ZOL_WString& append(const wchar_t* elements, unsigned long count);
    ZOL_WString& append(const ZOL_WString& other);
    ZOL_WString& append(wchar_t c);
    [[nodiscard]] ZOL_WString append(long number) const;
    [[nodiscard]] ZOL_WString append(long number);
    void append(int) = delete;
    ZOL_WString& operator+=(const wchar_t* text) { return append(text); }
    ZOL_WString& operator+=(const ZOL_WString& other) { return append(other); }
    ZOL_WString operator+(const wchar_t* text) const;
    ZOL_WString operator+(const ZOL_WString& other) const;

    ZOL_WString& prepend(const wchar_t* text);
    ZOL_WString& prepend(const ZOL_WString& other);
    ZOL_WString& insert(unsigned long position, const wchar_t* text);
    ZOL_WString& insert(unsigned long position, const ZOL_WString& text);
    ZOL_WString& remove(unsigned long length);
    ZOL_WString& remove(unsigned long position, unsigned long count);

    long first(wchar_t c) const;
    long last(wchar_t c) const;
    long index(const wchar_t* text, unsigned long start = 0, compareType type = exact) const;
    long index(const ZOL_WString& text, unsigned long start = 0, compareType type = exact) const;
    bool contains(const wchar_t* text, compareType type = exact) const;
    bool contains(const ZOL_WString& text, compareType type = exact) const;
    int compareTo(const wchar_t* text, compareType type = exact) const;
    int compareTo(const ZOL_WString& other, compareType type = exact) const;
    unsigned long hash() const;

    ZOL_WString trim(stripType where = both);
    ZOL_WString strip(stripType where, wchar_t c) const;
    ZOL_WString replaceFirst(const ZOL_WString& from, const ZOL_WString& to) const;
    ZOL_WString replaceAll(const ZOL_WString& from, const ZOL_WString& to) const;
    ZOL_WString& toUpper();
    ZOL_WString& toLower();

    std::istream& readFile(std::istream& stream);
    std::istream& readLine(std::istream& stream);

private:
    void initAscii(const char* bytes, unsigned long count);

    unsigned long mLength;
};

unsigned long wstrlen(const wchar_t* text);
int strcmpignorecase(const wchar_t* left, const wchar_t* right, unsigned long count);

ZOL_WString operator+(const wchar_t* left, const ZOL_WString& right);

inline bool operator==(const ZOL_WString& a, const ZOL_WString& b) {
    return a.compareTo(b) == 0;
}
inline bool operator!=(const ZOL_WString& a, const ZOL_WString& b) {
    return a.compareTo(b) != 0;
}
inline bool operator<(const ZOL_WString& a, const ZOL_WString& b) {
    return a.compareTo(b) < 0;
}
inline bool operator>(const ZOL_WString& a, const ZOL_WString& b) {
    return a.compareTo(b) > 0;
}
inline bool operator==(const ZOL_WString& a, const wchar_t* b) {
    return a.compareTo(b) == 0;
}
inline bool operator!=(const ZOL_WString& a, const wchar_t* b) {
    return a.compareTo(b) != 0;
}
inline bool operator<(const ZOL_WString& a, const wchar_t* b) {
    return a.compareTo(b) < 0;
}
inline bool operator>(const ZOL_WString& a, const wchar_t* b) {
    return a.compareTo(b) > 0;
}
inline bool operator==(const wchar_t* a, const ZOL_WString& b) {
    return b == a;
}
inline bool operator!=(const wchar_t* a, const ZOL_WString& b) {
    return b != a;
}
inline bool operator<(const wchar_t* a, const ZOL_WString& b) {
    return b > a;
}
inline bool operator>(const wchar_t* a, const ZOL_WString& b) {
    return b < a;
}
