/*
 * Each append makes room for the new bytes and a terminator, writes both, but counts only the
 * bytes, so the next append overwrites the terminator. The addToBuffer overloads measure the text,
 * convert it to the buffer's character width where the two differ, and pass it to append.
 */
#include "nls/nlsbuffer.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <string>

#include "cu/wide.h"

namespace {

constexpr unsigned long KB = 1024;

}  // namespace

nlsBuffer::nlsBuffer(unsigned int sizeKb) : capacityKb(std::max(sizeKb, INIT_SIZE_KB)) {
    storage = static_cast<char*>(std::calloc(capacityKb, KB));
    if (!storage)
        capacityKb = 0;
}

nlsBuffer::~nlsBuffer() {
    std::free(storage);
}

void nlsBuffer::checkBuffer(unsigned long needed) {
    if (capacityKb * KB >= needed)
        return;
    // Grows to the next multiple of INC_SIZE_KB above the need: 5000 bytes give (1 + 1) * 4 = 8
    // KB.
    const unsigned long grownKb = (needed / (INC_SIZE_KB * KB) + 1) * INC_SIZE_KB;
    char* const grown = static_cast<char*>(std::realloc(storage, grownKb * KB));
    // A failed realloc leaves the old block allocated, so it is freed here. With all three fields
    // reset, a later append starts afresh.
    if (!grown)
        std::free(storage);
    storage = grown;
    capacityKb = grown ? grownKb : 0;
    length = grown ? length : 0;
}

unsigned long nlsBuffer::append(const void* bytes, unsigned long size, unsigned long terminator) {
    checkBuffer(length + size + terminator);
    if (!storage)
        return 0;
    std::memcpy(storage + length, bytes, size);
    length += size;
    std::memset(storage + length, 0, terminator);
    return length;
}

unsigned long nlsCharBuffer::addToBuffer(const char* text, unsigned long n) {
    return append(text, n ? strnlen(text, n) : std::strlen(text), 1);
}

unsigned long nlsCharBuffer::addToBuffer(const wchar_t* text, unsigned long n) {
    const std::string bytes = narrowAnyway({text, n ? wcsnlen(text, n) : std::wcslen(text)});
    return append(bytes.data(), bytes.size(), 1);
}

unsigned long nlsWcharBuffer::addToBuffer(const char* text, unsigned long n) {
    const std::wstring wide = widenAnyway({text, n ? strnlen(text, n) : std::strlen(text)});
    return append(wide.data(), wide.size() * sizeof(wchar_t), sizeof(wchar_t));
}

unsigned long nlsWcharBuffer::addToBuffer(const wchar_t* text, unsigned long n) {
    const unsigned long characters = n ? wcsnlen(text, n) : std::wcslen(text);
    return append(text, characters * sizeof(wchar_t), sizeof(wchar_t));
}
