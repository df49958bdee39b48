#include "cu/format.h"

#include <cstdio>
#include <cstdlib>
#include <cwchar>

std::string vformatText(const char* format, std::va_list args) {
    std::va_list measured;
    va_copy(measured, args);
    const int length = std::vsnprintf(nullptr, 0, format, measured);
    va_end(measured);
    if (length <= 0)
        return {};

    std::string text(static_cast<std::size_t>(length), '\0');
    std::va_list printed;
    va_copy(printed, args);
    std::vsnprintf(text.data(), text.size() + 1, format, printed);
    va_end(printed);
    return text;
}

std::wstring vformatText(const wchar_t* format, std::va_list args) {
    // vswprintf does not tell how long the text would be.
    wchar_t* printed = nullptr;
    std::size_t length = 0;
    std::FILE* const stream = open_wmemstream(&printed, &length);
    if (!stream)
        return {};
    std::va_list copy;
    va_copy(copy, args);
    std::vfwprintf(stream, format, copy);
    va_end(copy);
    std::fclose(stream);
    const std::wstring text(printed, length);
    std::free(printed);
    return text;
}

std::string formatText(const char* format, ...) {
    std::va_list args;
    va_start(args, format);
    std::string text = vformatText(format, args);
    va_end(args);
    return text;
}
