// What ZOL_CString and ZOL_WString have in common. Each of them derives from this template with
// itself and its element type, and adds the operations in which they differ.
//
// Positions, lengths and capacities count elements. Searches answer -1 for "not found". A null text
// counts as an empty one. A bad position raises ZOL_IllegalAccessException and changes nothing. A
// text may be changed by parts of itself: s.append(s.data()).
#pragma once

#include <iosfwd>
#include <string_view>
#include <utility>

#include "library/base/zol-copyonwritememory.h"

template <class String, class Char>
class ZOL_StringBase : public ZOL_CopyOnWriteMemory {
public:
    enum compareType { exact = 0, ignoreCase = 1 };
    enum stripType { leading = 1, trailing = 2, both = 4 };

    ZOL_StringBase() : ZOL_StringBase(20UL) {}
    // An empty string with room for that many elements.
    explicit ZOL_StringBase(unsigned long capacity);
    explicit ZOL_StringBase(Char c) : ZOL_StringBase() { append(c); }
    ZOL_StringBase(const Char* text) : ZOL_StringBase(text, lengthOf(text)) {}
    ZOL_StringBase(const Char* elements, unsigned long count) : ZOL_StringBase(count) {
        append(elements, count);
    }
    String& operator=(const Char* text);

    unsigned long length() const { return mLength; }
    bool isNull() const { return mLength == 0; }

    // The elements followed by a terminator. A shared buffer is copied for it, also by a constant
    // string: one that several threads use must not be asked.
    const Char* data() const { return terminated(); }
    Char* data() { return terminated(); }

    // The position length() is that of the terminator.
    Char operator[](unsigned long position) const {
        checkPosition(position);
        return position == mLength ? Char() : elements()[position];
    }
    Char& operator[](unsigned long position) {
        checkPosition(position);
        return data()[position];
    }
    // From the position to the end.
    String operator()(unsigned long start) const {
        checkPosition(start);
        return slice(start, mLength - start);
    }

    String& append(const Char* text) { return append(text, lengthOf(text)); }
    String& append(const Char* elements, unsigned long count);
    String& append(const String& other) { return append(other.elements(), other.length()); }
    String& append(Char c) { return append(&c, 1); }
    // A new string with the decimal number behind this one, which stays as it is.
    [[nodiscard]] String append(long number) const;
    [[nodiscard]] String append(long number) { return std::as_const(*this).append(number); }
    void append(int) = delete;
    String& operator+=(const Char* text) { return append(text); }
    String& operator+=(const String& other) { return append(other); }
    String operator+(const Char* text) const { return String(self()).append(text); }
    String operator+(const String& other) const { return String(self()).append(other); }
    friend String operator+(const Char* left, const String& right) { return String(left) + right; }

    String& prepend(const Char* text);
    String& prepend(const String& other) { return self() = other + self(); }
    String& insert(unsigned long position, const Char* text);
    String& insert(unsigned long position, const String& text);
    // A range that passes the end is cut off as by remove(position).
    String& remove(unsigned long position, unsigned long count);

    long first(Char c) const;
    long last(Char c) const;
    // An empty text is found at the start, wherever that is.
    long index(const Char* text, unsigned long start = 0, compareType type = exact) const {
        return find(text, lengthOf(text), start, type);
    }
    long index(const String& text, unsigned long start = 0, compareType type = exact) const {
        return find(text.elements(), text.length(), start, type);
    }
    bool contains(const Char* text, compareType type = exact) const {
        return index(text, 0, type) >= 0;
    }
    bool contains(const String& text, compareType type = exact) const {
        return index(text, 0, type) >= 0;
    }

    // Negative, 0 or positive.
    int compareTo(const Char* text, compareType type = exact) const {
        return compare(text, lengthOf(text), type);
    }
    int compareTo(const String& other, compareType type = exact) const {
        return compare(other.elements(), other.length(), type);
    }
    friend bool operator==(const String& a, const String& b) { return a.compareTo(b) == 0; }
    friend bool operator!=(const String& a, const String& b) { return a.compareTo(b) != 0; }
    friend bool operator<(const String& a, const String& b) { return a.compareTo(b) < 0; }
    friend bool operator>(const String& a, const String& b) { return a.compareTo(b) > 0; }
    friend bool operator==(const String& a, const Char* b) { return a.compareTo(b) == 0; }
    friend bool operator!=(const String& a, const Char* b) { return a.compareTo(b) != 0; }
    friend bool operator<(const String& a, const Char* b) { return a.compareTo(b) < 0; }
    friend bool operator>(const String& a, const Char* b) { return a.compareTo(b) > 0; }
    friend bool operator==(const Char* a, const String& b) { return b == a; }
    friend bool operator!=(const Char* a, const String& b) { return b != a; }
    friend bool operator<(const Char* a, const String& b) { return b > a; }
    friend bool operator>(const Char* a, const String& b) { return b < a; }

    // Decides the order in hash tables, and so that of serialized maps: it must not change.
    unsigned long hash() const;
    static unsigned long hash(const String& text) { return text.hash(); }

    // Without blanks, tabs, carriage returns and line feeds at the chosen ends.
    String trim(stripType where = both) const;
    String replaceFirst(const String& from, const String& to) const;
    String replaceAll(const String& from, const String& to) const;
    // In place, up to the first element 0.
    String& toUpper();
    String& toLower();

    // Append what the stream holds, or its next line without the line end.
    std::istream& readFile(std::istream& stream);
    std::istream& readLine(std::istream& stream);

protected:
    static unsigned long lengthOf(const Char* text) {
        return text ? std::char_traits<Char>::length(text) : 0;
    }
    const Char* elements() const { return reinterpret_cast<const Char*>(asConstData()); }
    void checkPosition(unsigned long position) const {
        if (position > mLength)
            throwBadPosition();
    }
    [[noreturn]] static void throwBadPosition();

    String& appendAscii(const char* bytes, unsigned long count);
    // The range lies within the string.
    String slice(unsigned long start, unsigned long count) const;
    String& cut(unsigned long length);
    // Of a text made of nothing but c, stripping the end leaves one c when keepsLast is set.
    String stripElement(stripType where, Char c, bool keepsLast) const;

private:
    String& self() { return static_cast<String&>(*this); }
    const String& self() const { return static_cast<const String&>(*this); }

    Char* extendTo(unsigned long capacity, unsigned long usedLength) const;
    Char* terminated() const;
    Char* makeRoom(unsigned long added);
    bool holds(const Char* elements) const;
    String& insert(unsigned long position, const Char* elements, unsigned long count);
    long find(const Char* text, unsigned long count, unsigned long start, compareType type) const;
    int compare(const Char* other, unsigned long otherLength, compareType type) const;
    template <class Predicate>
    String without(stripType where, bool keepsLast, Predicate unwanted) const;

    unsigned long mLength = 0;
};
