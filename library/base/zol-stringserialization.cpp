#include "library/base/zol-stringserialization.h"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cstdlib>
#include <string>
#include <vector>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-serializable.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-stringserialization";
constexpr std::string_view OBJECT_START = "\n(";
constexpr std::string_view OBJECT_END = "\n)";

// Objects inside objects, over all streams that the thread reads at the moment. A deeper text is
// damaged; reading on would overflow the stack.
constexpr int DEEPEST_NESTING = 500;
thread_local int nesting = 0;

struct Level {
    Level() { ++nesting; }
    ~Level() { --nesting; }
};

[[noreturn]] void fail(const wchar_t* operation, int line) {
    throw ZOL_InstantiationException(operation, SOURCE, line);
}

}  // namespace

ZOL_StringSerialization::ZOL_StringSerialization(const ZOL_CString& text)
    : mText(text), mReading(true), mRest(mText.asConstData(), mText.length()) {}

ZOL_CString ZOL_StringSerialization::getData() const {
    if (mReading)
        throw ZOL_IllegalAccessException(SOURCE, 56);
    return mText;
}

void ZOL_StringSerialization::push(const ZOL_Serializable* object) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    ZOL_TRACE(EXTENDED, "object=" << static_cast<const void*>(object));
    write(OBJECT_START);
    ZOL_Serialization::push(object);
    write(OBJECT_END);
}

ZOL_Serializable* ZOL_StringSerialization::pop() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    Level level;
    if (nesting > DEEPEST_NESTING || mRest.substr(0, OBJECT_START.size()) != OBJECT_START)
        fail(L"pop", 264);
    mRest.remove_prefix(OBJECT_START.size());
    ZOL_OnlyPointer<ZOL_Serializable> object(ZOL_Serialization::pop());
    if (mRest.substr(0, OBJECT_END.size()) != OBJECT_END)
        fail(L"pop", 270);
    mRest.remove_prefix(OBJECT_END.size());
    return object.pop();
}

void ZOL_StringSerialization::pushNumber(unsigned long value) {
    write("\nnum=", value);
}

void ZOL_StringSerialization::pushInt(int value) {
    write("\nint=", value);
}

void ZOL_StringSerialization::pushUInt(unsigned int value) {
    write("\nuint=", static_cast<int>(value));
}

void ZOL_StringSerialization::pushLong(long value) {
    write("\nlong=", value);
}

void ZOL_StringSerialization::pushULong(unsigned long value) {
    write("\nulong=", value);
}

void ZOL_StringSerialization::pushDouble(double value) {
    char digits[320];  // the largest double has 309 digits before the point
    char* end =
        std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed, 6).ptr;
    write("\ndouble=");
    write({digits, static_cast<std::size_t>(end - digits)});
}

void ZOL_StringSerialization::pushString(const ZOL_CString& value) {
    write("\nstring=", value.length(), ",");
    write({value.asConstData(), value.length()});
}

void ZOL_StringSerialization::pushString(const ZOL_WString& value) {
    write("\nstring=", value.length(), ",");
    writeNarrow(value);
}

unsigned long ZOL_StringSerialization::popNumber() {
    return readNumber("\nnum=");
}

int ZOL_StringSerialization::popInt() {
    return readNumber("\nint=");
}

unsigned int ZOL_StringSerialization::popUInt() {
    return readNumber("\nuint=");
}

long ZOL_StringSerialization::popLong() {
    return readNumber("\nlong=");
}

unsigned long ZOL_StringSerialization::popULong() {
    return readNumber("\nulong=");
}

double ZOL_StringSerialization::popDouble() {
    skipTag("\ndouble=", L"_popF", 311);
    std::string_view digits = mRest.substr(0, mRest.find('\n'));
    mRest.remove_prefix(digits.size());
    // Nothing that we write, but a number all the same.
    digits.remove_prefix(std::min(digits.find_first_not_of(' '), digits.size()));
    if (digits.substr(0, 1) == "+" && digits.substr(1, 1) != "-")
        digits.remove_prefix(1);
    double value = 0;  // from_chars leaves it alone where it finds no number
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return value;
}

ZOL_CString ZOL_StringSerialization::popCString() {
    std::string_view bytes = readBytes("\nstring=");
    return ZOL_CString(bytes.data(), bytes.size());
}

ZOL_WString ZOL_StringSerialization::popString() {
    std::string_view bytes = readBytes("\nstring=");
    return ZOL_WString(bytes.data(), bytes.size(), ZOL_WString::ascii);
}

void ZOL_StringSerialization::pushInt(const int* values, unsigned long count) {
    write("\narr=", count);
    std::for_each(values, values + count, [this](int value) { pushInt(value); });
}

void ZOL_StringSerialization::pushLong(const long* values, unsigned long count) {
    write("\narr=", count);
    std::for_each(values, values + count, [this](long value) { pushLong(value); });
}

void ZOL_StringSerialization::pushDouble(const double* values, unsigned long count) {
    write("\narr=", count);
    std::for_each(values, values + count, [this](double value) { pushDouble(value); });
}

void ZOL_StringSerialization::pushString(const ZOL_WString* values, unsigned long count) {
    write("\narr=", count);
    std::for_each(values, values + count, [this](const ZOL_WString& value) { pushString(value); });
}

int* ZOL_StringSerialization::popInt(unsigned long& count) {
    return readArray(count, &ZOL_StringSerialization::popInt);
}

long* ZOL_StringSerialization::popLong(unsigned long& count) {
    return readArray(count, &ZOL_StringSerialization::popLong);
}

double* ZOL_StringSerialization::popDouble(unsigned long& count) {
    return readArray(count, &ZOL_StringSerialization::popDouble);
}

ZOL_WString* ZOL_StringSerialization::popString(unsigned long& count) {
    return readArray(count, &ZOL_StringSerialization::popString);
}

unsigned int ZOL_StringSerialization::pushAndChooseVersion(const ZOL_WString& name,
                                                           unsigned int version) {
    version = chooseVersion(name, version);
    write("\nversion=", name.length(), ",");
    writeNarrow(name);
    write(",", static_cast<int>(version));
    return version;
}

unsigned int ZOL_StringSerialization::popVersion(const ZOL_WString& name, unsigned int highest) {
    readBytes("\nversion=");
    unsigned int version = readNumber(",");
    if (version > highest) {
        ZOL_WString prefix = name + L" version ";
        throw ZOL_IllegalParameterException(prefix + std::to_wstring(version).c_str(),
                                            prefix + std::to_wstring(highest).c_str(), SOURCE, 382);
    }
    return version;
}

void ZOL_StringSerialization::write(std::string_view bytes) {
    if (mReading)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    mText.append(bytes.data(), bytes.size());
}

void ZOL_StringSerialization::write(std::string_view tag, long value, std::string_view behind) {
    char record[48];
    char* end = std::copy(tag.begin(), tag.end(), record);
    end = std::to_chars(end, record + sizeof record, value).ptr;
    end = std::copy(behind.begin(), behind.end(), end);
    write({record, static_cast<std::size_t>(end - record)});
}

// The low byte of each character, as toAscii gives it.
void ZOL_StringSerialization::writeNarrow(const ZOL_WString& text) {
    const auto* next = reinterpret_cast<const wchar_t*>(text.asConstData());
    const wchar_t* end = next + text.length();
    while (next != end) {
        char bytes[128];
        std::size_t count = 0;
        while (next != end && count < sizeof bytes)
            bytes[count++] = static_cast<char>(*next++);
        write({bytes, count});
    }
}

std::string_view ZOL_StringSerialization::take(unsigned long count) {
    if (count > mRest.size())
        fail(L"_popS", 347);
    std::string_view bytes = mRest.substr(0, count);
    mRest.remove_prefix(count);
    return bytes;
}

void ZOL_StringSerialization::skipTag(std::string_view tag, const wchar_t* operation, int line) {
    if (take(tag.size()) != tag)
        fail(operation, line);
}

unsigned long ZOL_StringSerialization::readNumber(std::string_view tag) {
    skipTag(tag, L"_popD", 292);
    const char* start = mRest.data();
    const char* end = start + mRest.size();
    auto isEnd = [end](const char* p) { return p == end || *p == ',' || *p == '\n'; };

    long value = 0;
    auto [stop, error] = std::from_chars(start, end, value);
    if (error == std::errc() && isEnd(stop)) {
        mRest.remove_prefix(stop - start);
        return value;
    }
    // Nothing that we write: a blank, a plus sign, another character, or a number beyond a long.
    std::string field(mRest.substr(0, mRest.find_first_of(",\n")));
    mRest.remove_prefix(field.size());
    errno = 0;
    const unsigned long number = std::strtoul(field.c_str(), nullptr, 10);
    if (errno != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
    return number;
}

// A length, a separator, and as many bytes.
std::string_view ZOL_StringSerialization::readBytes(std::string_view tag) {
    unsigned long length = readNumber(tag);
    take(1);
    return take(length);
}

// Takes memory only for the elements that are there: the count may be damaged.
template <class Element>
Element* ZOL_StringSerialization::readArray(unsigned long& count,
                                            Element (ZOL_StringSerialization::*read)()) {
    std::vector<Element> elements;
    for (unsigned long missing = readNumber("\narr="); missing > 0; --missing)
        elements.push_back((this->*read)());
    auto* array = new Element[elements.size()];
    std::move(elements.begin(), elements.end(), array);
    count = elements.size();
    return array;
}
