// printf into a text that grows with its content. A conversion that the system cannot do gives an
// empty text.
#pragma once

#include <cstdarg>
#include <string>

#pragma GCC visibility push(hidden)

std::string formatText(const char* format, ...) __attribute__((format(printf, 1, 2)));
// The caller's list is left unused.
std::string vformatText(const char* format, std::va_list args);
std::wstring vformatText(const wchar_t* format, std::va_list args);

#pragma GCC visibility pop
