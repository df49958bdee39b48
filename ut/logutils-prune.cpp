// Removing the records of a log that have outlived their retention period.
#include <cerrno>
#include <cstring>
#include <string>
#include <utility>

#include "unx/regularfile.h"
#include "ut/logparts.h"
#include "ut/logutils.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "ut/logutils";

struct OldRecords {
    long end = 0;
    unsigned long lines = 0;
};

// The lines before the first young record. Those without a date belong to the record before them.
// While no dated one has come nothing is known to be old, as after a change of the date format.
OldRecords findOldRecords(std::FILE* log, unsigned int retentionDays) {
    nfDate today;
    dateLocal(&today);
    OldRecords old;
    bool anyDated = false;
    for (LogLines lines(log, {0, sizeOf(log)}); lines.next(); ++old.lines) {
        const auto date = lines.date();
        if (date && dateSub(&today, &*date) < retentionDays)
            break;
        anyDated = anyDated || date;
        old.end = lines.range().end;
    }
    return anyDated ? old : OldRecords();
}

// It lies beside the log.
std::string saveFileOf(const char* logPath, const char* saveFile) {
    const char* const slash = std::strrchr(saveFile, '/');
    return besideLog(logPath, slash ? slash + 1 : saveFile);
}

}  // namespace

int DLogFile::utPruneFile(const char* path, const char* saveFile, std::FILE*& stream,
                          unsigned int days) {
    TRACE(TR_GENERAL, "Log Pruner started.\nLog Retention Days = %u.\n", days);
    pruningFailed = false;
    if (days == KEEP_ALL_DAYS)
        return 0;
    if (stream)
        std::fclose(std::exchange(stream, nullptr));
    const Stream log(openRegularFile(path, "r"));
    if (!log) {
        TRACE(TR_ERROR, "Couldn't open <%s> for pruning. errno = %d, %s\n", path, errno,
              std::strerror(errno));
        pruningFailed = true;
        return failedToOpen(path);
    }
    const OldRecords old = findOldRecords(log.get(), days);
    unsigned long lines = old.lines;
    if (old.end > 0 && removeStart(log.get(), old.end, path, saveFile, lines) != 0) {
        pruningFailed = true;
        return -1;
    }
    TRACE(TR_GENERAL, "Log Pruner: %lu lines processed. %lu lines pruned.\nLog Pruner finished.\n",
          lines, old.lines);
    return 0;
}

int DLogFile::removeStart(std::FILE* log, long end, const char* path, const char* saveFile,
                          unsigned long& lines) {
    const std::string savePath = saveFile ? saveFileOf(path, saveFile) : "";
    const Stream save = saveFile ? openSaveFile(savePath, log) : nullptr;
    if (saveFile && !save)
        return failedToPrune("save file", savePath.c_str(), "to save pruned log entries");
    TemporaryLog temporary(path);
    TRACE(TR_GENERAL, "utPruneFile: tmp file is %s\n", temporary.path());
    if (!temporary.get())
        return failedToPrune("temp file", temporary.path(), "for pruning");
    TRACE(TR_GENERAL,
          "Log file <%s> opened for pruning.\nTemporary file <%s> opened for pruning.\n", path,
          temporary.path());

    if (!copyLines(log, {end, sizeOf(log)}, temporary.get(), lines))
        return failedToWrite(temporary.path(), "error writing to temp pruning file.");
    unsigned long saved = 0;
    if (save && !saveLines(log, {0, end}, save.get(), saved))
        return failedToWrite(savePath.c_str(), "error writing to saved pruning recs file.");
    if (temporary.replace(path, ""))
        return 0;
    TRACE(TR_ERROR,
          "Couldn't copy from temp file back to <%s> after pruning. errno = %d, %s\n"
          "original log not pruned.",
          path, errno, std::strerror(errno));
    return failedToWrite(path, "error writing to log file.");
}
