/*
 * Sends log and trace texts through one common write, which turns them into bytes and flushes them
 * under a mutex.
 */
#include "library/system/zol-filelogwriter.h"

namespace {

void close(std::FILE* file) {
    if (file && file != stdout && file != stderr)
        std::fclose(file);
}

}  // namespace

ZOL_FileLogWriter::ZOL_FileLogWriter(const ZOL_WString& prefix, unsigned long digits,
                                     std::FILE* logFile, std::FILE* traceFile)
    : ZOL_LogWriter(prefix, digits), pLogFile(logFile), pTraceFile(traceFile) {}

ZOL_FileLogWriter::~ZOL_FileLogWriter() noexcept(false) {
    close(pLogFile);
    // One stream may serve for both log and trace; it must not be closed twice.
    if (pTraceFile != pLogFile)
        close(pTraceFile);
}

void ZOL_FileLogWriter::writeToLog(const ZOL_WString& text) {
    // For a null log stream write returns true, so a writer without a log puts nothing on standard
    // error.
    if (!write(text, pLogFile) && pLogFile != stdout)
        std::fputs(text.toAscii().data(), stderr);
}

void ZOL_FileLogWriter::writeToTrace(const ZOL_WString& text) {
    write(text, pTraceFile);
}

// Flushed at once: other processes append to the same file.
bool ZOL_FileLogWriter::write(const ZOL_WString& text, std::FILE* file) {
    if (!file)
        return true;
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    const ZOL_CString bytes = text.toAscii();
    return std::fputs(bytes.data(), file) != EOF && std::fflush(file) == 0;
}
