// The common layer's text logs: the error log, the schedule log and the web log.
//
// A log is kept bounded in one of two ways, chosen when it is opened. A wrapping log has a fixed
// size and a header that tells where the next record goes; a pruned log grows, and opening it
// removes the records that are older than the retention period. The records themselves come from
// ut/msglog.h.
//
// Opening a log can rewrite it. The log is only touched once its records are safe elsewhere: on a
// full disk it stays as it was.
#pragma once

#include <cstdio>
#include <string>

#include "cu/date.h"

// Retention that keeps every record.
constexpr unsigned int KEEP_ALL_DAYS = 10000;

struct LogHeader;

// Messages are logged until the process is gone, so a log is never closed and has no destructor.
class DLogFile {
public:
    // The settings for the next opening. A maximum size of 0 selects pruning; the mode 'S' appends
    // pruned records to the save file. The save file's name must stay valid. The binary flag gives
    // a new log that is opened by its wide name a byte-order mark.
    void InitializeLogFile(unsigned int maxSize, const char* saveName, unsigned int retentionDays,
                           char retentionMode, unsigned int callerValue, int binary);

    // Opens the log for writing, after converting and pruning it as the settings ask; null on
    // failure, with errno kept in lastError. A log whose path is a link is refused, and the link
    // deleted.
    std::FILE* utOpenOutputFile(const char* path);
    std::FILE* utOpenOutputFile(const wchar_t* path);

    // Writes a record and makes it the newest of a wrapping log. False with lastError.
    bool write(const std::string& record);
    // The two steps around that.
    void utCheckWrap(std::size_t recordLength);
    void utSetNextWrite();

    // The steps of opening. Both return 0 or -1, and the second closes the stream.
    int utWrapFile(const char* path, int newFile);
    int utPruneFile(const char* path, const char* saveFile, std::FILE*& stream, unsigned int days);

    void SetTimeOfLastMsg(const nfDate& time) { timeOfLastMsg = time; }
    nfDate GetTimeOfLastMsg() const { return timeOfLastMsg; }

    // Records are written only while the log is open and active.
    bool isOpen() const { return file != nullptr; }
    std::FILE* stream() const { return file; }
    unsigned int loggingActive() const { return active; }
    void setLoggingActive(unsigned int mode) { active = mode; }

    const char* path() const { return name; }
    unsigned int callerValue() const { return valueOfCaller; }
    int lastError() const { return error; }
    bool pruneFailed() const { return pruningFailed; }

private:
    static constexpr std::size_t LONGEST_PATH = 4096;

    std::FILE* open(const char* path, bool wideName);
    bool create(const char* path, bool wideName);
    int openWrapping(const char* path, long newMaximum);
    int openPlain(const char* path);
    int openToAppend(const char* path);
    int rewriteWrapping(std::FILE* log, const char* path, const LogHeader& header);
    int convertToWrapping(std::FILE* log, const char* path, bool newFile);
    int removeStart(std::FILE* log, long end, const char* path, const char* saveFile,
                    unsigned long& lines);
    void close();

    // These keep errno, tell the user about the file, and return -1.
    int failedToOpen(const char* path);
    int failedToPrune(const char* kind, const char* path, const char* purpose);
    // Old records stay in the log then, and it goes on as it is: returns RECORDS_STAY.
    int failedToWrite(const char* path, const char* traced);
    static constexpr int RECORDS_STAY = 1;

    char name[LONGEST_PATH + 1] = "";
    std::FILE* file = nullptr;
    unsigned int active = 0;
    int error = 0;
    nfDate timeOfLastMsg = {};

    unsigned int maxSize = 0;
    const char* saveName = "";
    unsigned int retentionDays = 0;
    char retentionMode = 0;
    unsigned int valueOfCaller = 0;
    bool binary = false;

    // Of the open log.
    bool wrapping = false;
    long maximum = 0;
    long nextWrite = 0;
    bool pruningFailed = false;
    bool cutRecord = false;  // a full disk took only the beginning of the last one
};

extern DLogFile errorLogFile;
extern DLogFile schedLogFile;
extern DLogFile webLogFile;

// A temporary file beside the log, open for reading and writing; its path goes into the name.
std::FILE* openTemp(const char* logPath, std::string& name);
void SetCloseOnExec(std::FILE* stream);
// Creates a directory with its missing parents; 0 when it exists afterwards.
int utBuildPath(const char* directory);
