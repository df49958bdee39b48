// Streams, formatted output and whole files.
#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "cu/rc.h"
#include "cu/text.h"
#include "cu/wide.h"
#include "unx/psfile.h"
#include "unx/stream.h"

namespace {

// A path for the system; none when it would name another file there.
std::optional<std::string> localPath(const wchar_t* path, std::size_t longest = 4096) {
    std::optional<std::string> local = narrow(path);
    if (local && local->size() <= longest)
        return local;
    errno = local ? ENAMETOOLONG : EILSEQ;
    return std::nullopt;
}

int copyFile(const char* from, const char* readMode, const char* to, std::size_t chunkSize) {
    std::error_code ignored;
    if (std::filesystem::equivalent(from, to, ignored))
        return RC_COPY_NOT_OPENED;
    const Stream source(std::fopen(from, readMode));
    Stream target(source ? std::fopen(to, "w") : nullptr);
    if (!target)
        return RC_COPY_NOT_OPENED;
    const int rc = copyStream(source.get(), target.get(), chunkSize);
    const bool written = closeWritten(target);
    return rc != 0 || written ? rc : RC_WRITE_ERROR;
}

}  // namespace

int copyStream(std::FILE* from, std::FILE* to, std::size_t chunkSize) {
    std::vector<char> chunk(chunkSize);
    while (const std::size_t length = std::fread(chunk.data(), 1, chunk.size(), from))
        if (std::fwrite(chunk.data(), 1, length, to) != length)
            return RC_WRITE_ERROR;
    return std::ferror(from) ? RC_READ_ERROR : 0;
}

std::FILE* pkFopen(const char* path, const char* mode) {
    return std::fopen(path, mode);
}

std::FILE* pkFopen(const wchar_t* path, const char* mode) {
    const auto local = localPath(path);
    return local ? std::fopen(local->c_str(), mode) : nullptr;
}

char* pkFgets(char* buffer, int size, std::FILE* stream) {
    return std::fgets(buffer, size, stream);
}

int pkFputs(const char* text, std::FILE* stream) {
    return std::fputs(text, stream);
}

int pkRename(const char* from, const char* to) {
    return std::rename(from, to);
}

int pkRename(const wchar_t* from, const wchar_t* to) {
    constexpr std::size_t LONGEST = 255;
    const auto source = localPath(from, LONGEST);
    const auto target = localPath(to, LONGEST);
    return source && target ? std::rename(source->c_str(), target->c_str()) : -1;
}

int pkRemove(const char* path) {
    return std::remove(path);
}

int pkRemove(const wchar_t* path) {
    const auto local = localPath(path);
    return local ? std::remove(local->c_str()) : -1;
}

int pkCopyFile(const char* from, const char* to) {
    return copyFile(from, "r", to, BUFSIZ) == 0;
}

int pkCopyFile(const wchar_t* from, const wchar_t* to) {
    const auto source = localPath(from);
    const auto target = localPath(to);
    return source && target && pkCopyFile(source->c_str(), target->c_str());
}

int pkBinCopyFile(const char* from, const char* to, unsigned int chunkSize) {
    return copyFile(from, "rb+", to, std::clamp(chunkSize, 1u, 65536u));
}

int pkBinCopyFile(const wchar_t* from, const wchar_t* to, unsigned int chunkSize) {
    constexpr std::size_t LONGEST = 1279;
    const auto source = localPath(from, LONGEST);
    const auto target = localPath(to, LONGEST);
    return source && target ? pkBinCopyFile(source->c_str(), target->c_str(), chunkSize)
                            : RC_COPY_NOT_OPENED;
}

int pkVsprintf(unsigned int, char* buffer, const char* format, std::va_list args) {
    return std::vsprintf(buffer, format, args);
}

int pkSprintf(unsigned int, char* buffer, const char* format, ...) {
    std::va_list args;
    va_start(args, format);
    const int length = std::vsprintf(buffer, format, args);
    va_end(args);
    return length;
}

int pkFprintf(unsigned int, std::FILE* stream, const char* format, ...) {
    if (!stream)
        return -1;
    std::va_list args;
    va_start(args, format);
    const int length = std::vfprintf(stream, format, args);
    va_end(args);
    return length;
}

int pkPrintf(unsigned int, const char* format, ...) {
    std::va_list args;
    va_start(args, format);
    const int length = std::vprintf(format, args);
    va_end(args);
    std::fflush(stdout);
    return length;
}

wchar_t* scanstr(unsigned int mask, const wchar_t* format) {
    const std::wstring text = format;
    std::wstring out;
    std::size_t copied = 0;
    for (std::size_t at; (at = text.find(L'%', copied)) != text.npos;) {
        const std::size_t letter = text.find_first_of(L"cdeEfgGinopsuxX%", at + 1);
        if (letter == text.npos)
            break;
        out += text.substr(copied, letter - copied);
        if ((mask & 1) && (text[letter] == L's' || text[letter] == L'c'))
            out += L'l';
        out += text[letter];
        copied = letter + 1;
        mask >>= 1;
    }
    return StrDup((out + text.substr(copied)).c_str());
}
