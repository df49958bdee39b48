// Writes messages to one stdio stream and trace texts to another; either may be null. The console
// and the log file of a run are such writers. What a log on a full disk cannot take goes to
// standard error.
#pragma once

#include <cstdio>

#include "library/base/zol-logwriter.h"

class ZOL_FileLogWriter : public ZOL_LogWriter {
public:
    // Owns the streams and closes them, but never the standard ones.
    ZOL_FileLogWriter(const ZOL_WString& prefix, unsigned long digits, std::FILE* logFile,
                      std::FILE* traceFile);
    ZOL_FileLogWriter(const ZOL_FileLogWriter&) = delete;
    ZOL_FileLogWriter& operator=(const ZOL_FileLogWriter& other) = default;
    ~ZOL_FileLogWriter() noexcept(false) override;

    bool isTracing() const override { return pTraceFile != nullptr; }
    bool isLogging() const override { return pLogFile != nullptr; }
    ZOL_CString getTarget() const override { return mTarget; }

protected:
    void writeToLog(const ZOL_WString& text) override;
    void writeToTrace(const ZOL_WString& text) override;

    std::FILE* pLogFile;
    std::FILE* pTraceFile;

private:
    bool write(const ZOL_WString& text, std::FILE* file);

    ZOL_CString mTarget = "FILE";
};
