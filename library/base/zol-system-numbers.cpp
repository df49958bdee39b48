#include <cerrno>
#include <charconv>
#include <cstdlib>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-system.h"

static const char SOURCE[] = "library/base/zol-system";

ZOL_CString ZOL_System::toCString(long value) {
    char digits[24];
    const char* end = std::to_chars(digits, digits + sizeof(digits), value).ptr;
    return ZOL_CString(digits, end - digits);
}

ZOL_WString ZOL_System::toString(long value) {
    return ZOL_WString(toCString(value), ZOL_WString::ascii);
}

unsigned long ZOL_System::atoUINT64(const char* text, int base) {
    errno = 0;
    const unsigned long value = std::strtoul(text, nullptr, base);
    if (errno != 0)
        throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
    return value;
}
