// The trace in files: plain ones grow; wrapping ones have a header that tells where the newest line
// ends, and go on at their start or in the next segment when they are full.
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <utility>

#include "cu/format.h"
#include "unx/regularfile.h"
#include "unx/stream.h"
#include "ut/banner.h"
#include "ut/trace-output.h"
#include "ut/trace.h"

namespace {

constexpr long MEGABYTE = 1048576;

// The header of a wrapping file: the magic, the offset of the next write, the maximum in MB, and
// who wrote it.
constexpr char MAGIC[] = "RQV Trace   ";
constexpr long NEXT_WRITE_AT = 12;
constexpr long MAXIMUM_AT = 24;

constexpr char END_OF_DATA[] = "\nEND OF DATA\n\n";
// Ends a full file, and may reach beyond the maximum.
constexpr char CONTINUED[] = "\nContinued at beginning of file\n\n";
// What a record must leave free behind it.
constexpr std::size_t ROOM_FOR_MARKER = 17;

void writeMaximum(std::FILE* file) {
    std::fseek(file, MAXIMUM_AT, SEEK_SET);
    std::fprintf(file, "%-10u %s Build date: %s\n\n", traceObj->maxSize, BANNER, BUILD_DATE);
    traceObj->wrapStart = std::ftell(file);
}

// Whether the file is a single trace within the current maximum, which was not lowered since.
bool canContinue(std::FILE* file, long size) {
    const long largest = traceObj->maxSize * MEGABYTE + static_cast<long>(std::strlen(CONTINUED));
    char line[256];
    unsigned long nextWrite;
    unsigned int maximum;
    std::rewind(file);
    return traceObj->segments.count <= 1 && std::fgets(line, sizeof line, file) &&
           std::sscanf(line, "RQV Trace   %lu %u", &nextWrite, &maximum) == 2 && size <= largest &&
           maximum <= traceObj->maxSize;
}

std::FILE* continueFile(const char* name) {
    std::FILE* const file = openRegularFile(name, "r+");
    if (!file)
        return nullptr;
    std::fseek(file, 0, SEEK_END);
    const long size = std::ftell(file);
    if (!canContinue(file, size)) {
        std::fclose(file);
        return nullptr;
    }
    writeMaximum(file);
    traceObj->nextWrite = std::clamp(size, traceObj->wrapStart, traceObj->maxSize * MEGABYTE);
    return file;
}

std::FILE* createFile(const char* name) {
    std::FILE* const file = openRegularFile(name, "w+");
    if (!file)
        return nullptr;
    std::fputs(MAGIC, file);
    std::fputs("123456789012", file);
    writeMaximum(file);
    SetNextWrite(file);
    return file;
}

std::FILE* openWrappingFile(const char* name) {
    std::FILE* const file = continueFile(name);
    return file ? file : createFile(name);
}

std::FILE* appendToFile(const char* name) {
    std::FILE* const file = openRegularFile(name, "a");
    if (file)
        std::fprintf(file, "%s%s\nBuild Date: %s\n", MAGIC, BANNER, BUILD_DATE);
    return file;
}

// In MB; 0 for no limit.
unsigned int limitOfFile() {
    const TraceSegments& segments = traceObj->segments;
    if (segments.count <= 1)
        return traceObj->maxSize;
    return segments.current == segments.count ? segments.lastSize : segments.size;
}

// There is an output all the time: without one, other threads would leave out their lines.
void openNextSegment(unsigned int next) {
    const unsigned int previous = traceObj->segments.current;
    std::FILE* const full = traceObj->output;
    traceObj->segments.current = next;
    nameActiveFile();
    openTraceFile(formatText("Continued from end of segment %u\n\n", previous).c_str());
    std::fclose(full);
}

void wrap() {
    const TraceSegments& segments = traceObj->segments;
    std::fseek(traceObj->output, traceObj->nextWrite, SEEK_SET);
    if (segments.count <= 1) {
        std::fputs(CONTINUED, traceObj->output);
        traceObj->nextWrite = traceObj->wrapStart;
        return;
    }
    const unsigned int next = segments.current % segments.count + 1;
    std::fprintf(traceObj->output, "\nContinued at beginning of segment %u\n\n", next);
    openNextSegment(next);
}

}  // namespace

bool openTraceFile(const char* firstLine) {
    const char* const name = traceObj->activeName.c_str();
    traceObj->outputWraps = traceObj->wrapping;
    traceObj->output = traceObj->wrapping ? openWrappingFile(name) : appendToFile(name);
    if (!traceObj->output) {
        tellUser("Unable to open trace output file %s\n", name);
        trReset(1);
        return false;
    }
    writeToTrace("", firstLine);
    return true;
}

void closeTraceFile() {
    std::FILE* const file = std::exchange(traceObj->output, nullptr);
    if (!file || isConsole(file))
        return;
    if (std::exchange(traceObj->outputWraps, false)) {
        std::fseek(file, traceObj->nextWrite, SEEK_SET);
        std::fputs("\nEND OF DATA - close\n\n", file);
    }
    if (std::fclose(file) != 0)
        tellUser("Unable to close trace output file %s: %s \n", traceObj->activeName.c_str(),
                 std::strerror(errno));
}

void SetNextWrite(std::FILE* stream) {
    traceObj->nextWrite = std::ftell(stream);
    std::fseek(stream, NEXT_WRITE_AT, SEEK_SET);
    std::fprintf(stream, "%-12lu", static_cast<unsigned long>(traceObj->nextWrite));
    std::fseek(stream, traceObj->nextWrite, SEEK_SET);
}

void ckwrap(std::size_t length) {
    const long limit = limitOfFile() * MEGABYTE;
    const std::size_t end = traceObj->nextWrite + length + ROOM_FOR_MARKER;
    if (limit != 0 && end > static_cast<std::size_t>(limit))
        wrap();
    if (traceObj->output)
        std::fseek(traceObj->output, traceObj->nextWrite, SEEK_SET);
}

int writeToTrace(const char* prefix, const char* text) {
    const TraceLock lock;
    if (traceObj->outputWraps)
        ckwrap(std::strlen(prefix) + std::strlen(text));
    std::FILE* const file = traceObj->output;
    if (!file)
        return 0;
    const int written = std::fprintf(file, "%s%s", prefix, text);
    if (written < 0 || std::fflush(file) != 0)
        return -1;
    if (traceObj->outputWraps) {
        SetNextWrite(file);
        std::fputs(END_OF_DATA, file);
        std::fflush(file);
    }
    return written;
}
