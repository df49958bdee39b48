// The common layer's text logs: the error log, the schedule log and the web log.
//
// A log is kept bounded in one of two ways, chosen when it is opened. A wrapping log has a fixed
// size and a header that tells where the next record goes; a pruned log grows, and opening it
// removes the records that are older than the retention period. The records themselves are written
// by ut/msglog.h, which calls utCheckWrap before and utSetNextWrite after each.
#pragma once

#include <cstdio>
#include <string>

#include "cu/date.h"

// Retention that keeps every record.
constexpr unsigned int KEEP_ALL_DAYS = 10000;

class DLogFile {
public:
    // The settings for the next opening. A maximum size of 0 selects pruning; the mode 'S' appends
    // pruned records to the save file. The binary flag opens the file in the binary modes.
    void InitializeLogFile(unsigned int maxSize, const char* saveName, unsigned int retentionDays,
                           char retentionMode, unsigned int callerValue, int binary);

    // Opens the log for writing, after converting and pruning it as the settings ask; null on
    // failure, with errno kept in lastError.
    std::FILE* utOpenOutputFile(const char* path);
    std::FILE* utOpenOutputFile(const wchar_t* path);

    void utCheckWrap(unsigned long recordLength);
    void utSetNextWrite();

    int utWrapFile(const char* path, int newFile);
    // Closes the stream; the caller opens the log again.
    int utPruneFile(const char* path, const char* saveName, std::FILE*& stream,
                    unsigned int retentionDays);

    void SetTimeOfLastMsg(const nfDate& time) { timeOfLastMsg = time; }
    nfDate GetTimeOfLastMsg() const { return timeOfLastMsg; }

    // Records are written only while the log is open and active.
    bool isOpen() const { return file != nullptr; }
    std::FILE* stream() const { return file; }
    unsigned int loggingActive() const { return active; }
    void setLoggingActive(unsigned int mode) { active = mode; }

    int lastError() const { return error; }
    void setLastError(int errorNumber) { error = errorNumber; }
    bool pruneFailed() const { return pruningFailed; }

private:
    std::string name;
    int headerLength = 0;
    nfDate timeOfLastMsg = {};
    unsigned int maxSize = 0;
    unsigned int active = 0;
    bool wrapping = false;
    unsigned long nextWrite = 0;
    std::string saveName;
    unsigned int retentionDays = 0;
    char retentionMode = 0;
    int error = 0;
    std::FILE* file = nullptr;
    bool pruningFailed = false;
    unsigned int callerValue = 0;
    bool binary = false;
};

extern DLogFile errorLogFile;
extern DLogFile schedLogFile;
extern DLogFile webLogFile;

// A temporary file beside the log, open for reading and writing; its path goes into the name.
std::FILE* openTemp(const char* logPath, std::string& name);
void SetCloseOnExec(std::FILE* stream);
// Creates a directory with its missing parents; 0 when it exists afterwards.
int utBuildPath(const char* directory);
