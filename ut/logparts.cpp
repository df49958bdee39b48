/*
 * Reads, builds and rewrites a log file whose first line says where the next record goes and how
 * large the log may grow. LogLines walks a byte range of it, copyLines and saveLines write those
 * lines to another file, and TemporaryLog::replace puts collected lines back through overwriteLog.
 * replace syncs the temporary file before it touches the log, and leaves that file in place when
 * the rewriting fails.
 */
#include "ut/logparts.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "cu/errno-guard.h"
#include "cu/format.h"
#include "cu/text.h"
#include "nls/amsgrtrv.h"
#include "nls/settings.h"
#include "unx/regularfile.h"
#include "ut/banner.h"
#include "ut/logutils.h"
#include "ut/trace.h"

LogMarkers logMarkers;

namespace {

constexpr char SOURCE[] = "ut/logutils";

// Everything written so far lies on the disk.
bool isSafe(std::FILE* file) {
    return std::fflush(file) == 0 && fsync(fileno(file)) == 0;
}

// "LOGHEADERREC " takes 13 bytes and the padded number 12, so the maximum starts at byte 25. The
// fixed widths let either number be rewritten in place.
constexpr long MAXIMUM_AT = 25;

std::string nextWriteField(long nextWrite) {
    return formatText("LOGHEADERREC %-12ld", nextWrite);
}

std::string maximumField(long maxSize) {
    return formatText("%-10ld", maxSize);
}

bool writeAt(std::FILE* log, long offset, const std::string& text) {
    return pwrite(fileno(log), text.data(), text.size(), offset) ==
           static_cast<ssize_t>(text.size());
}

template <std::size_t N>
void store(char (&marker)[N], char* text) {
    std::snprintf(marker, N, "%s", takeText(text).c_str());
}

}  // namespace

std::optional<LogHeader> LogHeader::read(std::FILE* log) {
    char start[4097];
    const ssize_t size = pread(fileno(log), start, sizeof start - 1, 0);
    // A failed read gives -1 and so an empty text, which has no line end and yields no header.
    start[std::max<ssize_t>(size, 0)] = '\0';
    const char* const lineEnd = std::strchr(start, '\n');
    LogHeader header;
    if (!lineEnd ||
        std::sscanf(start, "LOGHEADERREC %ld %ld", &header.nextWrite, &header.maxSize) != 2)
        return std::nullopt;
    header.length = lineEnd + 1 - start;
    // A damaged number must not lead into the header or leave a gap.
    header.nextWrite =
        std::clamp(header.nextWrite, header.length, std::max(header.length, sizeOf(log)));
    return header;
}

std::string LogHeader::make(long recordsSize, long maxSize) {
    const std::string rest = maximumField(maxSize) + ' ' + BANNER + BUILD_DATE + "\n\n";
    // The position counts the header itself: with a maximum of up to ten digits the rest is 80
    // bytes, so 1000 bytes of records give 25 + 80 + 1000 = 1105.
    return nextWriteField(MAXIMUM_AT + static_cast<long>(rest.size()) + recordsSize) + rest;
}

bool LogHeader::writeNextWrite(std::FILE* log, long nextWrite) {
    return writeAt(log, 0, nextWriteField(nextWrite));
}

bool LogHeader::writeMaximum(std::FILE* log, long maxSize) {
    return writeAt(log, MAXIMUM_AT, maximumField(maxSize));
}

void LogMarkers::load() {
    if (*endOfData && *continued)
        return;
    char* text = nullptr;
    nlsprintf(text, 11143);
    store(endOfData, text);
    nlsprintf(text, 11144);
    store(continued, text);
}

bool LogMarkers::isContinued(std::string_view line) const {
    const char* const begin = continued + emptyLines();
    const std::string_view marker(begin, std::strcspn(begin, "\n"));
    // An empty marker would match each line.
    return !marker.empty() && line.substr(0, marker.size()) == marker;
}

long LogMarkers::emptyLines() const {
    return static_cast<long>(std::strspn(continued, "\n"));
}

long LogMarkers::size() const {
    return static_cast<long>(std::strlen(endOfData) + std::strlen(continued) + 2);
}

LogLines::LogLines(std::FILE* log, LogRange range) : log(log), offset(range.begin), end(range.end) {
    std::fseek(log, offset, SEEK_SET);
}

LogLines::~LogLines() {
    std::free(text);
}

bool LogLines::next() {
    offset += static_cast<long>(length);
    const ssize_t read = offset < end ? getline(&text, &capacity, log) : -1;
    // A line that crosses the end is cut: from offset 90 with the end at 100, 15 bytes become 10.
    // A failed read gives length 0, so the offset stays.
    length = static_cast<std::size_t>(std::clamp<long>(read, 0, end - offset));
    return read > 0;
}

std::optional<nfDate> LogLines::date() const {
    constexpr std::size_t DATE_LENGTH = 10;
    nfDate date = {};
    if (length < DATE_LENGTH ||
        strpDate(std::string(text, DATE_LENGTH).c_str(), date_fmt_str, &date) != 0)
        return std::nullopt;
    return date;
}

long sizeOf(std::FILE* file) {
    struct stat status;
    return fstat(fileno(file), &status) == 0 ? status.st_size : 0;
}

std::string besideLog(const std::string& logPath, const std::string& name) {
    // Without a slash rfind gives npos, and npos + 1 is 0: the name stands alone, in the current
    // directory.
    return logPath.substr(0, logPath.rfind('/') + 1) + name;
}

std::FILE* openTemp(const char* logPath, std::string& name) {
    name = besideLog(logPath, "qrxprune" + std::to_string(getpid()) + ".log");
    TRACE(TR_GENERAL, "openTemp: tmp file is %s\n", name.c_str());
    // The name can be foretold: whatever lies there is not written to.
    unlink(name.c_str());
    const int file = ::open(name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600);
    std::FILE* const stream = file < 0 ? nullptr : fdopen(file, "w+");
    if (stream)
        TRACE(TR_GENERAL, "Temporary error file <%s> opened.\n", name.c_str());
    else
        TRACE(TR_ERROR, "Couldn't open temp file <%s>.\nerrno = %d, %s\n", name.c_str(), errno,
              std::strerror(errno));
    return stream;
}

// openTemp fills name while stream is being initialized, so name must be declared before stream.
TemporaryLog::TemporaryLog(const char* logPath) : stream(openTemp(logPath, name)) {}

TemporaryLog::~TemporaryLog() {
    const ErrnoGuard keepErrno;
    if (stream && !kept && unlink(path()) != 0)
        TRACE(TR_GENERAL, "Couldn't remove temporary pruning file %s. rc = %d\n", path(), -1);
}

bool TemporaryLog::replace(const char* logPath, const std::string& header) {
    // On failure the log may be half written; kept then tells the destructor to leave the
    // temporary file, which holds the lines.
    kept = !isSafe(get()) || !overwriteLog(logPath, header, get());
    return !kept;
}

bool overwriteLog(const char* path, const std::string& header, std::FILE* content) {
    const Stream log(openRegularFile(path, "r+"));
    if (!log || std::fputs(header.c_str(), log.get()) < 0)
        return false;
    if (content) {
        std::rewind(content);
        if (copyStream(content, log.get()) != 0)
            return false;
    }
    // The old content is overwritten in place, so what reaches beyond the new end must be cut off.
    return std::fflush(log.get()) == 0 &&
           ftruncate(fileno(log.get()), std::ftell(log.get())) == 0 && isSafe(log.get());
}

bool copyLines(std::FILE* log, LogRange range, std::FILE* to, unsigned long& lines, bool tellUser) {
    constexpr unsigned long STEP = 25000;
    LogLines each(log, range);
    while (each.next()) {
        if (std::fwrite(each.line().data(), 1, each.line().size(), to) != each.line().size())
            return false;
        // The count runs on from the caller's value: 24999 on entry brings the message at the
        // first line.
        if (++lines % STEP == 0 && tellUser)
            nlprintf(1530, static_cast<int>(lines));
    }
    return each.atEnd() && std::fflush(to) == 0;
}

bool saveLines(std::FILE* log, LogRange range, std::FILE* save, unsigned long& lines,
               bool tellUser) {
    const long before = sizeOf(save);
    if (copyLines(log, range, save, lines, tellUser) && isSafe(save))
        return true;
    const ErrnoGuard keepErrno;
    // Cut back to the old size, so that saving again does not double the records.
    if (ftruncate(fileno(save), before) != 0)
        TRACE(TR_ERROR, "Couldn't take back saved records. errno = %d\n", errno);
    return false;
}

Stream openSaveFile(const std::string& path, std::FILE* log) {
    Stream save(openRegularFile(path.c_str(), "a"));
    struct stat one;
    struct stat other;
    // Two paths can lead to one file, as with a hard link, hence the comparison of device and
    // inode. errno is set after the closing, which could change it.
    if (save && fstat(fileno(save.get()), &one) == 0 && fstat(fileno(log), &other) == 0 &&
        one.st_dev == other.st_dev && one.st_ino == other.st_ino) {
        save.reset();
        errno = EINVAL;
    }
    return save;
}
