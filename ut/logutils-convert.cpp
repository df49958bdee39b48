// What opening a log does to a file that was written with other settings.
#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <string>

#include "cu/format.h"
#include "nls/amsgrtrv.h"
#include "unx/regularfile.h"
#include "ut/logparts.h"
#include "ut/logutils.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "ut/logutils";

// Where the first whole record of a part begins. Without any date, as after a change of the date
// format, that is the first whole line.
long firstRecord(std::FILE* log, LogRange part) {
    long wholeLine = part.end;
    for (LogLines lines(log, part); lines.next();) {
        const long begin = lines.range().begin;
        if (lines.date())
            return begin;
        if (wholeLine == part.end && begin > part.begin)
            wholeLine = begin;
    }
    return wholeLine;
}

// The records of a wrapping log, the oldest first: those behind the newest one, then the others.
std::array<LogRange, 2> recordsOf(std::FILE* log, const LogHeader& header) {
    const long size = sizeOf(log);
    const long behindMarker =
        header.nextWrite + static_cast<long>(std::strlen(logMarkers.endOfData)) + 1;
    LogRange older = {std::min(behindMarker, size), size};
    for (LogLines lines(log, older); lines.next();)
        if (logMarkers.isContinued(lines.line()))
            older.end = std::max(lines.range().begin - logMarkers.emptyLines(), older.begin);
    older.begin = firstRecord(log, older);

    LogRange newer = {header.length, header.nextWrite};
    LogLines lines(log, newer);
    if (lines.next() && lines.line() == "\n")
        newer.begin = lines.range().end;
    return {older, newer};
}

void dropOldest(std::FILE* log, std::array<LogRange, 2>& parts, long room) {
    long excess = parts[0].size() + parts[1].size() - room;
    for (LogRange& part : parts) {
        if (excess <= 0)
            return;
        const long dropped = std::min(excess, part.size());
        part.begin = firstRecord(log, {part.begin + dropped, part.end});
        excess -= dropped;
    }
}

}  // namespace

int DLogFile::utWrapFile(const char* path, int newFile) {
    Stream log(openRegularFile(path, "r"));
    if (!log)
        return failedToOpen(path);
    wrapping = maxSize != 0;
    const auto header = LogHeader::read(log.get());
    int rc = 0;
    if (header) {
        TRACE(TR_GENERAL, "utWrapFile(): got offset %d and max %d of <%s>.\n",
              static_cast<int>(header->nextWrite), static_cast<int>(header->maxSize), path);
        const bool tooLarge = maxSize < header->maxSize && sizeOf(log.get()) > maxSize;
        if (!wrapping || tooLarge)
            rc = rewriteWrapping(log.get(), path, *header);
    } else if (wrapping) {
        rc = convertToWrapping(log.get(), path, newFile);
    }
    log.reset();
    if (rc == RECORDS_STAY) {
        wrapping = header.has_value();
        return wrapping ? openWrapping(path, header->maxSize) : openToAppend(path);
    }
    if (rc != 0)
        return -1;
    return wrapping ? openWrapping(path, maxSize) : openPlain(path);
}

int DLogFile::rewriteWrapping(std::FILE* log, const char* path, const LogHeader& header) {
    auto records = recordsOf(log, header);
    if (wrapping)
        dropOldest(
            log, records,
            maxSize - static_cast<long>(LogHeader::make(0, maxSize).size()) - logMarkers.size());
    else
        nlprintf(1529, path);

    TemporaryLog temporary(path);
    if (!temporary.get())
        return failedToOpen(temporary.path());
    unsigned long lines = 0;
    for (const LogRange& part : records)
        if (!copyLines(log, part, temporary.get(), lines, true))
            return failedToWrite(temporary.path(), "error writing to temp file.");
    if (temporary.replace(path, wrapping ? LogHeader::make(sizeOf(temporary.get()), maxSize) : ""))
        return 0;
    TRACE(TR_ERROR, "Couldn't copy from temp file back to <%s>. errno = %d, %s\n", path, errno,
          std::strerror(errno));
    return failedToWrite(path, "error writing to log file.");
}

int DLogFile::convertToWrapping(std::FILE* log, const char* path, bool newFile) {
    if (!newFile) {
        const std::string savePath =
            std::strchr(saveName, '/') ? saveName : besideLog(path, saveName);
        const Stream save = openSaveFile(savePath, log);
        if (!save)
            return failedToOpen(savePath.c_str());
        nlprintf(1528, path);
        unsigned long lines = 0;
        if (!saveLines(log, {0, sizeOf(log)}, save.get(), lines, true))
            return failedToWrite(savePath.c_str(), "error writing to saved pruning recs file.");
    }
    if (!overwriteLog(path, LogHeader::make(0, maxSize), nullptr))
        return failedToWrite(path, "error writing to log file.");
    return 0;
}

int DLogFile::openWrapping(const char* path, long newMaximum) {
    file = openRegularFile(path, "r+");
    if (!file)
        return failedToOpen(path);
    std::setvbuf(file, nullptr, _IONBF, 0);
    maximum = newMaximum;
    if (const auto header = LogHeader::read(file)) {
        if (header->maxSize != maximum)
            LogHeader::writeMaximum(file, maximum);
        std::fseek(file, header->nextWrite, SEEK_SET);
    }
    utSetNextWrite();
    return 0;
}

int DLogFile::openPlain(const char* path) {
    constexpr char SAVE = 'S';
    utPruneFile(path, retentionMode == SAVE ? saveName : nullptr, file, retentionDays);
    return openToAppend(path);
}

int DLogFile::openToAppend(const char* path) {
    file = openRegularFile(path, "a");
    if (!file) {
        TRACE(TR_ERROR, "Couldn't reopen <%s> after pruning. errno = %d, %s\n", path, errno,
              std::strerror(errno));
        return failedToOpen(path);
    }
    std::setvbuf(file, nullptr, _IONBF, 0);
    return 0;
}
