// The only exception of the XML library. Its text is for the trace and for the person who wrote the
// XML; it is not translated.
#pragma once

#include <exception>

class cTextException : public std::exception {
public:
    // Takes a format of printf. The text is cut to 254 bytes.
    explicit cTextException(const char* format, ...) __attribute__((format(printf, 2, 3)));

    const char* what() const noexcept override { return m_Text; }

private:
    char m_Text[256] = {};
};
