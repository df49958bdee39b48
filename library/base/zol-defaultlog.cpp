#include "library/base/zol-defaultlog.h"

#include <atomic>
#include <utility>

#include "library/base/zol-logreporter.h"
#include "library/base/zol-multilogwriter.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-defaultlog";

using Writers = ZOL_CountedPointer<ZOL_MultiLogWriter>;

// Threads log while another one replaces the writers: each works with its own share of them, and
// nobody calls them under this lock.
ZOL_Mutex gLogMutex;
// Empty before the first use. Made when it is asked for and never destroyed: constructors and
// destructors of other units write messages.
Writers& sharedWriters() {
    static Writers& writers = *new Writers;
    return writers;
}
std::atomic<bool> hasTimeStamps = false;

ZOL_MultiLogWriter* newWriters() {
    auto* writers = new ZOL_MultiLogWriter;
    writers->doLogTimeStamp(hasTimeStamps);
    return writers;
}

Writers presentWriters() {
    ZOL_LockGuard<ZOL_Mutex> guard(gLogMutex);
    return sharedWriters();
}

Writers replaceWriters(const Writers& writers) {
    ZOL_LockGuard<ZOL_Mutex> guard(gLogMutex);
    return std::exchange(sharedWriters(), writers);
}

Writers defaultLog() {
    Writers writers;
    {
        ZOL_LockGuard<ZOL_Mutex> guard(gLogMutex);
        if (sharedWriters().isValid())
            return sharedWriters();
        writers = sharedWriters() = newWriters();
    }
    if (ZOL_Reporter::isEmpty())
        ZOL_Reporter::setReporter(ZOL_OnlyPointer<ZOL_Reporter::ReporterImpl>(new ZOL_LogReporter));
    return writers;
}

// The trace mutex is free again before the writers are called.
template <class Text>
void write(void (ZOL_LogWriter::*operation)(const Text&), const Text& text) {
    const KeepThread keepThread;
    try {
        ZOL_TRACE(ALL, text.toAscii());
        const Writers writers = defaultLog();
        (writers.peek()->*operation)(text);
    } catch (...) {
    }
}

}  // namespace

ZOL_CountedPointer<ZOL_LogWriter> ZOL_DefaultLog::addToDefault(
    const ZOL_CountedPointer<ZOL_LogWriter>& writer) {
    ZOL_OPERATION(APPLICATION_MIN);
    return defaultLog()->addLogWriter(writer);
}

void ZOL_DefaultLog::clear() {
    defaultLog();
    replaceWriters(newWriters());
}

ZOL_CountedPointer<ZOL_LogWriter> ZOL_DefaultLog::changeLogWriter(
    const ZOL_CountedPointer<ZOL_LogWriter>& newWriter,
    const ZOL_CountedPointer<ZOL_LogWriter>& oldWriter) {
    ZOL_OPERATION(APPLICATION_MIN);
    return defaultLog()->changeLogWriter(newWriter, oldWriter, false);
}

ZOL_CountedPointer<ZOL_LogWriter> ZOL_DefaultLog::getDefault() {
    return defaultLog().peek();
}

ZOL_Mutex& ZOL_DefaultLog::peekMutex() {
    return defaultLog()->peekMutex();
}

ZOL_CString ZOL_DefaultLog::getTarget() {
    const Writers writers = presentWriters();
    return writers.isValid() ? writers->getTarget() : ZOL_CString();
}

void ZOL_DefaultLog::writeMessage(const ZOL_MsgString& message) {
    write(&ZOL_LogWriter::writeMessage, message);
}

void ZOL_DefaultLog::writeInfo(const ZOL_MsgString& message) {
    write(&ZOL_LogWriter::writeInfo, message);
}

void ZOL_DefaultLog::writeWarning(const ZOL_MsgString& message) {
    write(&ZOL_LogWriter::writeWarning, message);
}

void ZOL_DefaultLog::writeError(const ZOL_MsgString& message) {
    write(&ZOL_LogWriter::writeError, message);
}

void ZOL_DefaultLog::writeStackTrace(const ZOL_WString& text) {
    write(&ZOL_LogWriter::writeStackTrace, text);
}

void ZOL_DefaultLog::writeTrace(const ZOL_WString& text) {
    write(&ZOL_LogWriter::writeTrace, text);
}

void ZOL_DefaultLog::stackDump() {
    const KeepThread keepThread;
    try {
        getDefault()->stackDump();
    } catch (...) {
    }
}

void ZOL_DefaultLog::doLogTimeStamp(bool doLog) {
    hasTimeStamps = doLog;
    const Writers writers = presentWriters();
    if (writers.isValid())
        writers->doLogTimeStamp(doLog);
}

void ZOL_DefaultLog::cleanup() {
    replaceWriters({});
}
