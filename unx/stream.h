// Streams: closed at the end of their scope, copied, and known as those of the user's console.
#pragma once

#include <cstdio>
#include <memory>

struct CloseStream {
    void operator()(std::FILE* stream) const { std::fclose(stream); }
};
using Stream = std::unique_ptr<std::FILE, CloseStream>;

// For a stream that was written to: false when its last text did not reach the file.
inline bool closeWritten(Stream& stream) {
    return std::fclose(stream.release()) == 0;
}

inline bool isConsole(const std::FILE* stream) {
    return stream == stdout || stream == stderr;
}

// Copies what is left of a stream, in chunks of that many bytes. 0, RC_READ_ERROR or
// RC_WRITE_ERROR.
int copyStream(std::FILE* from, std::FILE* to, std::size_t chunkSize = 65536)
    __attribute__((visibility("hidden")));
