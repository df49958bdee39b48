// The 8-bit string of the whole system. It holds bytes of any kind, NUL included, and is passed by
// value: copies share one buffer until one of them is changed.
//
// Searches answer -1 for "not found". A null text counts as an empty one.
#pragma once

#include <iosfwd>

#include "library/base/zol-copyonwritememory.h"

class ZOL_CString : public ZOL_CopyOnWriteMemory {
public:
    enum compareType { exact = 0, ignoreCase = 1 };
    enum stripType { leading = 1, trailing = 2, both = 4 };

    ZOL_CString();
    explicit ZOL_CString(unsigned long capacity);
    explicit ZOL_CString(char c);
    ZOL_CString(const char* text);
    ZOL_CString(const char* bytes, unsigned long count);
    ZOL_CString(const ZOL_CString& other) = default;
    ZOL_CString& operator=(const ZOL_CString& other) = default;
    ZOL_CString& operator=(const char* text);

    unsigned long length() const { return mLength; }
    bool isNull() const { return mLength == 0; }

    // The bytes followed by a NUL byte.
    const char* data() const;
    char* data();

    // A position up to the length is allowed, a later one raises ZOL_IllegalAccessException.
    char operator[](unsigned long position) const;
    char& operator[](unsigned long position);
    // A slice; a count past the end is cut, a start past the end raises.
    ZOL_CString operator()(unsigned long start, unsigned long count) const;
    ZOL_CString operator()(unsigned long start) const;

    ZOL_CString& append(const char* text);
    ZOL_CString& append(const char* bytes, unsigned long count);
    ZOL_CString& append(const ZOL_CString& other);
    ZOL_CString& append(char c);
    // A new string with the decimal number behind this one, which stays as it is.
    [[nodiscard]] ZOL_CString append(long number) const;
    [[nodiscard]] ZOL_CString append(long number);
    void append(int) = delete;
    ZOL_CString& operator+=(const char* text) { return append(text); }
    ZOL_CString& operator+=(const ZOL_CString& other) { return append(other); }
    ZOL_CString operator+(const char* text) const;
    ZOL_CString operator+(const ZOL_CString& other) const;

    ZOL_CString& prepend(const char* text);
    ZOL_CString& prepend(const ZOL_CString& other);
    ZOL_CString& insert(unsigned long position, const char* text);
    ZOL_CString& insert(unsigned long position, const ZOL_CString& text);
    // Keeps only the first length bytes.
    ZOL_CString& remove(unsigned long length);
    ZOL_CString& remove(unsigned long position, unsigned long count);

    long first(char c) const;
    long last(char c) const;
    long last(const ZOL_CString& text) const;
    long last(const char* text) const;
    long index(const char* text, unsigned long start = 0, compareType type = exact) const;
    long index(const ZOL_CString& text, unsigned long start = 0, compareType type = exact) const;
    bool contains(const char* text, compareType type = exact) const;
    bool contains(const ZOL_CString& text, compareType type = exact) const;

    // Negative, 0 or positive. Bytes from 128 on come last with exact, first with ignoreCase.
    int compareTo(const char* text, compareType type = exact) const;
    int compareTo(const ZOL_CString& other, compareType type = exact) const;

    unsigned long hash() const;
    static unsigned long hash(const ZOL_CString& text) { return text.hash(); }

    // "*" and "?" are wildcards; all other characters keep their meaning in a regular expression.
    bool match(ZOL_CString pattern) const;
    bool matchRegEx(ZOL_CString expression) const;

    ZOL_CString trim(stripType where = both) const;
    ZOL_CString strip(stripType where, char c) const;
    ZOL_CString replaceFirst(const ZOL_CString& from, const ZOL_CString& to) const;
    ZOL_CString replaceAll(const ZOL_CString& from, const ZOL_CString& to) const;
    ZOL_CString& toUpper();
    ZOL_CString& toLower();
    ZOL_CString formatStringLengthForTable(unsigned short width) const;

    std::istream& readFile(std::istream& stream);
    std::istream& readLine(std::istream& stream);

private:
    unsigned long mLength;
};

char upperCase(char c);
char lowerCase(char c);
int strcmpignorecase(const char* left, const char* right, unsigned long count);

ZOL_CString operator+(const char* left, const ZOL_CString& right);
std::ostream& operator<<(std::ostream& stream, const ZOL_CString& text);

inline bool operator==(const ZOL_CString& a, const ZOL_CString& b) {
    return a.compareTo(b) == 0;
}
inline bool operator!=(const ZOL_CString& a, const ZOL_CString& b) {
    return a.compareTo(b) != 0;
}
inline bool operator<(const ZOL_CString& a, const ZOL_CString& b) {
    return a.compareTo(b) < 0;
}
inline bool operator>(const ZOL_CString& a, const ZOL_CString& b) {
    return a.compareTo(b) > 0;
}
inline bool operator==(const ZOL_CString& a, const char* b) {
    return a.compareTo(b) == 0;
}
inline bool operator!=(const ZOL_CString& a, const char* b) {
    return a.compareTo(b) != 0;
}
inline bool operator<(const ZOL_CString& a, const char* b) {
    return a.compareTo(b) < 0;
}
inline bool operator>(const ZOL_CString& a, const char* b) {
    return a.compareTo(b) > 0;
}
inline bool operator==(const char* a, const ZOL_CString& b) {
    return b == a;
}
inline bool operator!=(const char* a, const ZOL_CString& b) {
    return b != a;
}
inline bool operator<(const char* a, const ZOL_CString& b) {
    return b > a;
}
inline bool operator>(const char* a, const ZOL_CString& b) {
    return b < a;
}
