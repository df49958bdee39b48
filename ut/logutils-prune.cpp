// Removing the records of a log that have outlived their retention period.
#include <cstring>
#include <string>
#include <utility>

#include "unx/regularfile.h"
#include "ut/logparts.h"
#include "ut/logutils.h"
#include "ut/trace.h"

namespace {

const char* const SOURCE = "ut/logutils";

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
    const int rc = log ? removeOldRecords(log.get(), path, saveFile, days) : failedToOpen(path);
    pruningFailed = rc != 0;
    return rc;
}

int DLogFile::removeOldRecords(std::FILE* log, const char* path, const char* saveFile,
                               unsigned int days) {
    const OldRecords old = findOldRecords(log, days);
    if (old.end == 0)
        return 0;
    std::string savePath;
    Stream save;
    if (saveFile) {
        const char* const slash = std::strrchr(saveFile, '/');
        savePath = besideLog(path, slash ? slash + 1 : saveFile);
        save = openSaveFile(savePath, log);
        if (!save)
            return failedToPrune(savePath.c_str());
    }
    TemporaryLog temporary(path);
    if (!temporary.get())
        return failedToPrune(temporary.path());

    unsigned long keptLines = 0;
    unsigned long savedLines = 0;
    if (!copyLines(log, {old.end, sizeOf(log)}, temporary.get(), keptLines))
        return failedToWrite(temporary.path(), "error writing to temp pruning file.");
    if (save && !saveLines(log, {0, old.end}, save.get(), savedLines))
        return failedToWrite(savePath.c_str(), "error writing to saved pruning recs file.");
    if (!temporary.replace(path, ""))
        return failedToWrite(path, "error writing to log file.");
    TRACE(TR_GENERAL, "Log Pruner: %lu lines processed. %lu lines pruned.\nLog Pruner finished.\n",
          old.lines + keptLines, old.lines);
    return 0;
}
