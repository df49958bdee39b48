// What the sources of ut/logutils.h share: the lines of a log, the marks in a wrapping one, and
// moving records from one file to another.
//
// A wrapping log of 1000 bytes whose next record goes to offset 327:
//
//     LOGHEADERREC 327         1000       Snapshot backup for databases, version 1.0 ...
//     (records, the newest one last)
//     ----- end of the log; older records may follow -----
//     (what is left of the oldest records)
//     ----- the log continues at its beginning -----
//     (blanks up to the last byte)                                                             *
#pragma once

#include <cstdio>
#include <optional>
#include <string>
#include <string_view>

#include "cu/date.h"
#include "unx/stream.h"

// Not for other programs, like all of this layer's helpers.
#pragma GCC visibility push(hidden)

// A part of a log, by its offsets.
struct LogRange {
    long begin;
    long end;
    long size() const { return end - begin; }
};

// The first line of a wrapping log. An empty line follows it, until the log goes on at its start.
struct LogHeader {
    long length;  // of the line
    long nextWrite;
    long maxSize;

    // None for a log without a header.
    static std::optional<LogHeader> read(std::FILE* log);
    // A new one with the empty line, for a log with that many bytes of records.
    static std::string make(long recordsSize, long maxSize);
    // Change one field in its place; false with errno.
    static bool writeNextWrite(std::FILE* log, long nextWrite);
    static bool writeMaximum(std::FILE* log, long maxSize);
};

// Two lines of a wrapping log: one follows the newest record; the other tells that the log goes on
// at its start, and has an empty line before it. Both are empty without a catalogue.
struct LogMarkers {
    char endOfData[128];
    char continued[128];

    void load();
    bool isContinued(std::string_view line) const;
    // Those in front of the second marker.
    long emptyLines() const;
    // What a record must leave free behind it.
    long size() const;
};
extern LogMarkers logMarkers;

// The lines in a part of a log. The last one ends with the part.
class LogLines {
public:
    LogLines(std::FILE* log, LogRange range);
    ~LogLines();
    LogLines(const LogLines&) = delete;
    LogLines& operator=(const LogLines&) = delete;

    bool next();
    // False after a line that could not be read.
    bool atEnd() const { return offset >= end; }
    // With its line end, if it has one.
    std::string_view line() const { return {text, length}; }
    LogRange range() const { return {offset, offset + static_cast<long>(length)}; }
    // The date of a record's first line, in the current format.
    std::optional<nfDate> date() const;

private:
    std::FILE* log;
    long offset;
    long end;
    char* text = nullptr;
    std::size_t length = 0;
    std::size_t capacity = 0;
};

long sizeOf(std::FILE* file);
std::string besideLog(const std::string& logPath, const std::string& name);

// The file beside the log from which the log is rewritten.
class TemporaryLog {
public:
    explicit TemporaryLog(const char* logPath);
    // Removes the file.
    ~TemporaryLog();
    TemporaryLog(const TemporaryLog&) = delete;
    TemporaryLog& operator=(const TemporaryLog&) = delete;

    std::FILE* get() const { return stream.get(); }
    const char* path() const { return name.c_str(); }

    // Puts the records over the log. When that fails the file stays, for it may hold what the log
    // has lost.
    bool replace(const char* logPath, const std::string& header);

private:
    std::string name;
    Stream stream;
    bool kept = false;
};

// Writes a log anew in its place, and only then cuts the rest off: so even a full disk has room for
// it. Without content, only the header. False with errno.
bool overwriteLog(const char* path, const std::string& header, std::FILE* content);

// Copies lines and counts them; false with errno when not all could be copied. The user can be told
// how far it has come.
bool copyLines(std::FILE* log, LogRange range, std::FILE* to, unsigned long& lines,
               bool tellUser = false);
// Appends lines to a save file: all of them or, on a full disk, none.
bool saveLines(std::FILE* log, LogRange range, std::FILE* save, unsigned long& lines,
               bool tellUser = false);
// Opens a save file; null with errno, also when it is the log itself.
Stream openSaveFile(const std::string& path, std::FILE* log);

#pragma GCC visibility pop
