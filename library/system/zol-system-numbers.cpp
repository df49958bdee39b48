#include <cerrno>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "library/base/zol-errnoexception.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "library/base/zol-system";

}  // namespace

ZOL_CString ZOL_System::toCString(long value) {
    char digits[24];
    const char* end = std::to_chars(digits, digits + sizeof(digits), value).ptr;
    return ZOL_CString(digits, end - digits);
}

ZOL_WString ZOL_System::toString(long value) {
    return ZOL_WString(toCString(value), ZOL_WString::ascii);
}

ZOL_CString ZOL_System::toCString(long value, unsigned long width) {
    std::string text = std::to_string(value);
    if (text.length() < width)
        text.insert(value < 0 ? 1 : 0, width - text.length(), '0');
    return ZOL_CString(text.data(), text.length());
}

unsigned long ZOL_System::atoUINT64(const char* text, int base) {
    errno = 0;
    const unsigned long value = std::strtoul(text, nullptr, base);
    if (errno != 0)
        throw ZOL_ErrnoException(SOURCE, __LINE__, errno);
    return value;
}

// A lone "-" counts.
bool ZOL_System::isDecimal(const ZOL_CString& text) {
    const unsigned long sign = text.first('-') == 0 ? 1 : 0;
    for (unsigned long i = sign; i < text.length(); ++i)
        if (text[i] < '0' || text[i] > '9')
            return false;
    return !text.isNull();
}

int ZOL_System::localeC_doubleToString(char* buffer, double value) {
    // Without decimals the locale's separator cannot appear. The text "-0" keeps the sign of -0.5.
    double whole;
    const int thousandths = static_cast<int>(1000 * std::fabs(std::modf(value, &whole)));
    return std::sprintf(buffer, "%.0f.%03i", whole, thousandths);
}
