// Comparing texts.
#include <cstring>
#include <cwchar>
#include <string>

#include "cu/text.h"
#include "cu/wide.h"

namespace {

// Null sorts first; for use when one of them is null.
int compareNulls(const void* one, const void* other) {
    // Gives 0 when both are null and 1 when only the other is. Two real texts would give -1, so
    // callers must check first.
    return other ? -1 : one != nullptr;
}

// Without regard to case, over the first n characters; n = 0 stands for all.
int compareCaseless(const wchar_t* one, const wchar_t* other, std::size_t n) {
    if (!one || !other)
        return compareNulls(one, other);
    // Stops on the last character to compare, not behind it: with n = 3, "ABCx" and "abcy" advance
    // twice, and the final comparison of C with c gives 0. With n = 0, n - 1 wraps to the largest
    // size_t, which sets no limit in practice.
    for (std::size_t left = n - 1; left > 0 && *one && ToUpper(*one) == ToUpper(*other); --left) {
        ++one;
        ++other;
    }
    // The text that ended first sorts first; if both ended, they are equal.
    if (!*one || !*other)
        return *one ? 1 : *other ? -1 : 0;
    return static_cast<int>(ToUpper(*one)) - static_cast<int>(ToUpper(*other));
}

// An 8-bit text for the comparison; null stays null.
class Widened {
public:
    // Keeps the original pointer because the converted text alone could not tell null from empty.
    explicit Widened(const char* text) : given(text), wide(text ? widenAnyway(text) : L"") {}
    const wchar_t* text() const { return given ? wide.c_str() : nullptr; }

private:
    const char* given;
    std::wstring wide;
};

}  // namespace

int StrCmp(const char* one, const char* other) {
    return std::strcmp(one, other);
}

int StrCmp(const wchar_t* one, const wchar_t* other) {
    return std::wcscmp(one, other);
}

int StrCmp(const char* one, const wchar_t* other) {
    // The wide side is converted here, so bytes are compared; the opposite order of arguments
    // compares wide elements instead.
    return std::strcmp(one, narrowAnyway(other).c_str());
}

int StrCmp(const wchar_t* one, const char* other) {
    return std::wcscmp(one, widenAnyway(other).c_str());
}

int StrnCmp(const char* one, const char* other, std::size_t n) {
    return std::strncmp(one, other, n);
}

int StrnCmp(const wchar_t* one, const wchar_t* other, std::size_t n) {
    return std::wcsncmp(one, other, n);
}

int StrnCmp(const wchar_t* one, const char* other, std::size_t n) {
    return std::wcsncmp(one, widenAnyway(other).c_str(), n);
}

int StriCmp(const char* one, const char* other) {
    return StrniCmp(one, other, 0);
}

int StriCmp(const wchar_t* one, const wchar_t* other) {
    return StrniCmp(one, other, 0);
}

int StriCmp(const char* one, const wchar_t* other) {
    // The temporary Widened lives until the end of the whole expression, so its pointer stays
    // valid during the comparison.
    return compareCaseless(Widened(one).text(), other, 0);
}

int StriCmp(const wchar_t* one, const char* other) {
    return StrniCmp(one, other, 0);
}

int StrniCmp(const char* one, const char* other, std::size_t n) {
    return compareCaseless(Widened(one).text(), Widened(other).text(), n);
}

int StrniCmp(const wchar_t* one, const wchar_t* other, std::size_t n) {
    return compareCaseless(one, other, n);
}

int StrniCmp(const wchar_t* one, const char* other, std::size_t n) {
    return compareCaseless(one, Widened(other).text(), n);
}

int StrColl(const char* one, const char* other) {
    // strcoll must not see null; compareNulls settles that case, and two nulls are equal.
    return one && other ? std::strcoll(one, other) : compareNulls(one, other);
}

int StrColl(const wchar_t* one, const wchar_t* other) {
    return one && other ? std::wcscoll(one, other) : compareNulls(one, other);
}
