#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <utility>
#include <vector>

#include "library/base/zol-exception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-raise.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-system-text";

ZOL_WString widened(const ZOL_CString& text) {
    return ZOL_WString(text, ZOL_WString::ascii);
}

ZOL_WString cut(const ZOL_WString& text, unsigned long length) {
    return text(0, std::min(text.length(), length));
}

// The number and the unit's word.
std::pair<ZOL_WString, ZOL_WString> sizeInUnits(long bytes) {
    const auto scaled = [&](int shift) {
        return widened(ZOL_System::sprintf("%.3f", std::ldexp(bytes, -shift)));
    };
    if (bytes > 1L << 41)
        return {scaled(40), ZOL_NlsWrapper_getMessage(1034, "NLS_TERABYTES")};
    if (bytes > 1L << 31)
        return {scaled(30), ZOL_NlsWrapper_getMessage(1035, "NLS_GIGABYTES")};
    if (bytes >= 10000000)
        return {scaled(20), ZOL_NlsWrapper_getMessage(1036, "NLS_MEGABYTES")};
    if (bytes >= 10000)
        return {scaled(10), ZOL_NlsWrapper_getMessage(1037, "NLS_KILOBYTES")};
    return {ZOL_System::toString(bytes), ZOL_NlsWrapper_getMessage(1038, "NLS_BYTES")};
}

}  // namespace

ZOL_WString ZOL_System::sizeToString(long bytes) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const auto [number, unit] = sizeInUnits(bytes);
    return number + L" " + unit;
}

// The number gives way first: a blank and two letters of the unit always stay.
ZOL_WString ZOL_System::sizeToString(long bytes, unsigned short width) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const auto [number, unit] = sizeInUnits(bytes);
    return cut((width < 3 ? number : cut(number, width - 3)) + L" " + unit, width);
}

ZOL_WString ZOL_System::durationToString(long seconds) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    const long days = seconds / 86400;
    const std::pair<long, ZOL_WString> units[] = {
        {days, days == 1 ? ZOL_NlsWrapper_getMessage(1020, "NLS_DAY")
                         : ZOL_NlsWrapper_getMessage(1028, "NLS_DAYS")},
        {seconds / 3600 % 24, ZOL_NlsWrapper_getMessage(1018, "NLS_HOURS")},
        {seconds / 60 % 60, ZOL_NlsWrapper_getMessage(1010, "NLS_MINUTES")},
        {seconds % 60, ZOL_NlsWrapper_getMessage(1005, "NLS_SECONDS")},
    };
    // The seconds are always shown.
    const auto* unit = std::find_if(std::begin(units), std::end(units) - 1,
                                    [](const auto& u) { return u.first >= 1; });
    ZOL_WString text;
    for (; unit != std::end(units); ++unit) {
        if (!text.isNull())
            text += L" ";
        text += widened(sprintf("%02ld ", unit->first)) + unit->second;
    }
    return text;
}

ZOL_CString ZOL_System::timeToString(long seconds, const ZOL_CString& format,
                                     unsigned long bufferSize) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    tm fields = {};
    localtime_r(&seconds, &fields);
    // strftime answers 0 for a small buffer and for an empty text; with one more character no text
    // is empty.
    const ZOL_CString marked = format + ".";
    std::vector<char> buffer;
    unsigned long length = 0;
    for (unsigned long size = std::max(bufferSize, 1UL); length == 0; size *= 2) {
        ZOL_allocate([&] { buffer.resize(size); }, SOURCE, __LINE__);
        length = std::strftime(buffer.data(), size, marked.data(), &fields);
    }
    return ZOL_CString(buffer.data(), length - 1);
}

ZOL_CString ZOL_System::sprintf(ZOL_CString format, ...) {
    va_list arguments;
    va_start(arguments, format);
    ZOL_CString text;
    const bool isDone = vsprintf(text, format, arguments);
    va_end(arguments);
    if (!isDone)
        throw ZOL_Exception(SOURCE, __LINE__);
    return text;
}

bool ZOL_System::vsprintf(ZOL_CString& result, const ZOL_CString& format, va_list arguments) {
    char* text = nullptr;
    if (vasprintf(&text, format.data(), arguments) < 0) {
        ZOL_TRACE(APPLICATION_MIN, "failure with vsnprintf. Format: " << format);
        return false;
    }
    const std::unique_ptr<char, void (*)(void*)> owner(text, std::free);
    try {
        result = text;
    } catch (const ZOL_Exception&) {
        ZOL_TRACE(APPLICATION_MIN, "failure during buffer copy");
        return false;
    }
    return true;
}

// Each line shows 16 bytes and is 69 characters long.
ZOL_CString ZOL_System::hexdump(const char* data, unsigned long length, bool relativeOffsets) {
    constexpr unsigned long BLOCK = 16;
    ZOL_CString dump((length / BLOCK + 1) * 70);
    for (unsigned long offset = 0; offset < length; offset += BLOCK) {
        char block[BLOCK] = {};
        std::copy_n(data + offset, std::min(length - offset, BLOCK), block);
        const unsigned long shownOffset =
            relativeOffsets ? offset : reinterpret_cast<unsigned long>(data + offset);
        char text[12];
        std::snprintf(text, sizeof(text), "%08x: ", static_cast<unsigned int>(shownOffset));
        dump.append(text);
        for (unsigned long i = 0; i < BLOCK; i += 2) {
            std::snprintf(text, sizeof(text), "%02hhx%02hhx ", block[i], block[i + 1]);
            dump.append(text);
        }
        dump.append(ascii(block, block, BLOCK), BLOCK).append("  \n");
    }
    return dump;
}

char* ZOL_System::ascii(char* destination, const char* source, int count) {
    std::transform(source, source + count, destination,
                   [](signed char c) { return c < ' ' ? '.' : c; });
    return destination;
}
