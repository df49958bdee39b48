#include "report/xml/zol-ilvo-exception.h"

#include <cstdarg>
#include <cstdio>

cTextException::cTextException(const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(m_Text, sizeof m_Text - 1, format, arguments);
    va_end(arguments);
}
