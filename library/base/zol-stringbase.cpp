#include "library/base/zol-stringbase.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <cwctype>
#include <functional>
#include <istream>
#include <string>

#include "library/base/zol-wstring.h"

namespace {

constexpr char SOURCE[] = "library/base/zol-stringbase";

template <class Char>
using Traits = std::char_traits<Char>;

// A count that no memory holds, such as a failed search's -1, must not wrap around in sums.
template <class Char>
unsigned long checked(unsigned long count) {
    if (count > PTRDIFF_MAX / sizeof(Char))
        ZOL_CopyOnWriteMemory::throwOutOfMemoryException(SOURCE, __LINE__);
    return count;
}

// The elements count as signed numbers, whatever the platform makes of them.
long number(char c) {
    return static_cast<signed char>(c);
}
long number(wchar_t c) {
    return static_cast<int>(c);
}

char upper(char c) {
    return upperCase(c);
}
wchar_t upper(wchar_t c) {
    return static_cast<wchar_t>(std::towupper(static_cast<wint_t>(c)));
}
char lower(char c) {
    return lowerCase(c);
}
wchar_t lower(wchar_t c) {
    return static_cast<wchar_t>(std::towlower(static_cast<wint_t>(c)));
}

template <class Char>
bool isBlank(Char c) {
    return c == ' ' || c == '\r' || c == '\n' || c == '\t';
}

// Compares a window only when the sum of its elements is that of the text, so that most windows
// cost one addition, however long they agree with the text.
template <class Char, class Fold, class Equal>
long searchBySum(const Char* begin, unsigned long length, const Char* text, unsigned long count,
                 Fold fold, Equal equal) {
    long difference = 0;
    for (unsigned long i = 0; i < count; ++i)
        difference += fold(begin[i]) - fold(text[i]);
    for (unsigned long i = 0;; ++i) {
        if (difference == 0 && equal(begin + i, text, count))
            return static_cast<long>(i);
        if (i + count == length)
            return -1;
        difference += fold(begin[i + count]) - fold(begin[i]);
    }
}

}  // namespace

template <class String, class Char>
ZOL_StringBase<String, Char>::ZOL_StringBase(unsigned long capacity)
    : ZOL_CopyOnWriteMemory(checked<Char>(capacity) * sizeof(Char)) {}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::operator=(const Char* text) {
    if (holds(text))
        return operator=(String(text).data());
    const unsigned long length = lengthOf(text);
    Char* target = extendTo(length, 0);
    Traits<Char>::copy(target, text, length);
    mLength = length;
    return self();
}

template <class String, class Char>
Char* ZOL_StringBase<String, Char>::extendTo(unsigned long capacity,
                                             unsigned long usedLength) const {
    char* bytes = extend(checked<Char>(capacity) * sizeof(Char), usedLength * sizeof(Char));
    return reinterpret_cast<Char*>(bytes);
}

template <class String, class Char>
Char* ZOL_StringBase<String, Char>::terminated() const {
    Char* text = extendTo(mLength + 1, mLength);
    text[mLength] = Char();
    return text;
}

// The growth rule: a full string doubles its capacity up to 1024 elements, then adds 1024, and more
// only when the added text needs it.
template <class String, class Char>
Char* ZOL_StringBase<String, Char>::makeRoom(unsigned long added) {
    unsigned long capacity = this->capacity() / sizeof(Char);
    if (added > capacity - mLength)
        capacity += std::max(checked<Char>(added), std::min(capacity, 1024UL));
    return extendTo(capacity, mLength);
}

template <class String, class Char>
bool ZOL_StringBase<String, Char>::holds(const Char* text) const {
    const char* address = reinterpret_cast<const char*>(text);
    const char* block = asConstData();
    return !std::less<>()(address, block) && std::less<>()(address, block + capacity());
}

template <class String, class Char>
void ZOL_StringBase<String, Char>::throwBadPosition() {
    throwIllegalParameterException(SOURCE, __LINE__);
}

template <class String, class Char>
String ZOL_StringBase<String, Char>::slice(unsigned long start, unsigned long count) const {
    return String(elements() + start, count);
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::append(const Char* text, unsigned long count) {
    if (count == 0)
        return self();
    if (!text)
        throwBadPosition();
    if (holds(text))
        return append(String(text, count));
    Traits<Char>::copy(makeRoom(count) + mLength, text, count);
    mLength += count;
    return self();
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::appendAscii(const char* bytes, unsigned long count) {
    if (count == 0)
        return self();
    if (!bytes)
        throwBadPosition();
    Char* end = makeRoom(count) + mLength;
    std::transform(bytes, bytes + count, end, [](char c) { return static_cast<Char>(number(c)); });
    mLength += count;
    return self();
}

template <class String, class Char>
String ZOL_StringBase<String, Char>::append(long number) const {
    char digits[24];
    const char* end = std::to_chars(digits, digits + sizeof(digits), number).ptr;
    return String(self()).appendAscii(digits, end - digits);
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::prepend(const Char* text) {
    const unsigned long count = lengthOf(text);
    return self() = String(mLength + count).append(text, count).append(self());
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::insert(unsigned long position, const Char* text) {
    checkPosition(position);
    return position == 0 ? prepend(text) : insert(position, text, lengthOf(text));
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::insert(unsigned long position, const String& text) {
    checkPosition(position);
    return position == 0 ? prepend(text) : insert(position, text.elements(), text.length());
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::insert(unsigned long position, const Char* text,
                                             unsigned long count) {
    if (position == mLength)
        return append(text, count);
    if (holds(text))
        return insert(position, String(text, count));
    Char* gap = makeRoom(count) + position;
    Traits<Char>::move(gap + count, gap, mLength - position);
    Traits<Char>::copy(gap, text, count);
    mLength += count;
    return self();
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::remove(unsigned long position, unsigned long count) {
    if (position > mLength || count > mLength - position)
        return self().remove(position);
    Char* range = extendTo(0, mLength) + position;
    mLength -= count;
    Traits<Char>::move(range, range + count, mLength - position);
    return self();
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::cut(unsigned long length) {
    const unsigned long oldLength = std::exchange(mLength, length);
    // A short rest lets go of a long shared text.
    if (2 * length + 20 < oldLength)
        truncate((length + 20) * sizeof(Char));
    return self();
}

template <class String, class Char>
long ZOL_StringBase<String, Char>::first(Char c) const {
    return static_cast<long>(std::basic_string_view<Char>(elements(), mLength).find(c));
}

template <class String, class Char>
long ZOL_StringBase<String, Char>::last(Char c) const {
    return static_cast<long>(std::basic_string_view<Char>(elements(), mLength).rfind(c));
}

template <class String, class Char>
long ZOL_StringBase<String, Char>::find(const Char* text, unsigned long count, unsigned long start,
                                        compareType type) const {
    if (count == 0)
        return static_cast<long>(start);
    if (start > mLength || count > mLength - start)
        return -1;

    const Char* begin = elements() + start;
    const unsigned long length = mLength - start;
    long found;
    if (type != exact) {
        found = searchBySum(
            begin, length, text, count, [](Char c) { return number(upper(c)); },
            [](auto a, auto b, auto n) { return strcmpignorecase(a, b, n) == 0; });
    } else if constexpr (sizeof(Char) == 1) {
        const void* match = memmem(begin, length, text, count);
        found = match ? static_cast<const Char*>(match) - begin : -1;
    } else {
        found = searchBySum(
            begin, length, text, count, [](Char c) { return number(c); },
            [](auto a, auto b, auto n) { return Traits<Char>::compare(a, b, n) == 0; });
    }
    return found < 0 ? -1 : found + static_cast<long>(start);
}

template <class String, class Char>
int ZOL_StringBase<String, Char>::compare(const Char* other, unsigned long otherLength,
                                          compareType type) const {
    const unsigned long common = std::min(mLength, otherLength);
    if (common > 0) {
        const int difference = type == exact ? Traits<Char>::compare(elements(), other, common)
                                             : strcmpignorecase(elements(), other, common);
        if (difference != 0)
            return type != exact ? difference : difference < 0 ? -1 : 1;
    }
    return mLength < otherLength ? -1 : mLength > otherLength;
}

template <class String, class Char>
unsigned long ZOL_StringBase<String, Char>::hash() const {
    unsigned long hash = 0;
    for (unsigned long i = 0; i < mLength; ++i) {
        hash = 16 * hash + static_cast<unsigned long>(number(elements()[i]));
        const unsigned long top = hash & 0xF0000000;
        hash ^= top >> 24 ^ top;
    }
    return hash;
}

template <class String, class Char>
template <class Predicate>
String ZOL_StringBase<String, Char>::without(stripType where, bool keepsLast,
                                             Predicate unwanted) const {
    const Char* begin = elements();
    const Char* end = begin + mLength;
    if (where == leading || where == both) {
        while (begin < end && *begin && unwanted(*begin))
            ++begin;
        // An element 0 in front of the rest ends the text.
        if (begin < end && !*begin)
            return String();
    }
    if (where == trailing || where == both)
        while (end - begin > (keepsLast ? 1 : 0) && unwanted(end[-1]))
            --end;
    return begin == end ? String() : String(begin, end - begin);
}

template <class String, class Char>
String ZOL_StringBase<String, Char>::trim(stripType where) const {
    return without(where, false, isBlank<Char>);
}

template <class String, class Char>
String ZOL_StringBase<String, Char>::stripElement(stripType where, Char c, bool keepsLast) const {
    return without(where, keepsLast, [c](Char element) { return element == c; });
}

template <class String, class Char>
String ZOL_StringBase<String, Char>::replaceFirst(const String& from, const String& to) const {
    const long found = index(from);
    if (found < 0)
        return self();
    return slice(0, found).append(to).append(self()(found + from.length()));
}

template <class String, class Char>
String ZOL_StringBase<String, Char>::replaceAll(const String& from, const String& to) const {
    long found = index(from);
    if (found < 0 || from.isNull())
        return replaceFirst(from, to);
    String result(mLength);
    unsigned long rest = 0;
    for (; found >= 0; found = index(from, rest)) {
        result.append(elements() + rest, found - rest).append(to);
        rest = found + from.length();
    }
    return result.append(elements() + rest, mLength - rest);
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::toUpper() {
    for (Char* c = data(); *c; ++c)
        *c = upper(*c);
    return self();
}

template <class String, class Char>
String& ZOL_StringBase<String, Char>::toLower() {
    for (Char* c = data(); *c; ++c)
        *c = lower(*c);
    return self();
}

template <class String, class Char>
std::istream& ZOL_StringBase<String, Char>::readFile(std::istream& stream) {
    char bytes[4096];
    while (stream.read(bytes, sizeof(bytes)), stream.gcount() > 0)
        appendAscii(bytes, stream.gcount());
    return stream;
}

template <class String, class Char>
std::istream& ZOL_StringBase<String, Char>::readLine(std::istream& stream) {
    std::string line;
    std::getline(stream, line);
    line.erase(std::remove(line.begin(), line.end(), '\r'), line.end());
    return appendAscii(line.data(), line.size()), stream;
}

template class ZOL_StringBase<ZOL_CString, char>;
template class ZOL_StringBase<ZOL_WString, wchar_t>;
